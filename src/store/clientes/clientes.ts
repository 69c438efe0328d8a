/*
 * Keeps the client list: saves a form, finds or registers the client that a lawsuit names, and
 * deletes one that no lawsuit or attached paper holds. Forms go through `limpar`, which turns
 * unknown input into checked fields before the list is touched. `vincular` writes only by way of
 * `salvar`, so its clients meet the same checks on number and duplicates. Each write replaces the
 * whole list with one built from the list just read.
 */
import { randomUUID } from 'node:crypto';
import { agoraIso } from '../../shared/datas.js';
import { documentoLimpo, validoDocumento } from '../../shared/identificadores.js';
import type { Sucesso } from '../../shared/pedidos.js';
import { campoLongo, recusaDe } from '../../shared/recusa-de-campo.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { comoRegistro, comoTexto, emailValido, nomeComparavel } from '../../shared/texto.js';
import { documentosDe } from '../arquivos/repositorio.js';
import { COLECOES } from '../colecoes.js';

/**
 * The type and the copying both follow this list: a text field missing here is neither limited in
 * length nor taken from the form. `satisfies` stops names that `Cliente` lacks.
 */
const CAMPOS = [
  'endereco',
  'cep',
  'numero',
  'complemento',
  'bairro',
  'cidade',
  'uf',
  'email',
  'telefone',
  'nacionalidade',
  'estadoCivil',
  'profissao',
  'rg',
  'orgaoEmissor',
  'representante',
  'representanteCargo',
  'representanteCpf',
  'representanteRg',
  'representantePoderes',
  'observacoes',
] as const satisfies readonly (keyof Cliente)[];

type Ficha = Pick<Cliente, 'nome' | 'documento' | (typeof CAMPOS)[number]>;

function limpar(entrada: unknown): Ficha {
  // A request that is no record goes on as an empty one and is refused for its name.
  const dados = comoRegistro(entrada) ?? {};
  const nome = comoTexto(dados.nome || dados.razaoSocial).trim();
  if (!nome || nome.length > 200) throw recusaDe('nome', 'Informe o nome, com até 200 caracteres');
  const documento = documentoLimpo(dados.documento || dados.cpfCnpj);
  // An empty document has to pass, since a client may be saved without one.
  if (!validoDocumento(documento)) throw recusaDe('documento', 'Este CPF ou CNPJ não existe. Confira os números');

  const textos = Object.fromEntries(CAMPOS.map((campo) => [campo, comoTexto(dados[campo]).trim()])) as Pick<
    Cliente,
    (typeof CAMPOS)[number]
  >;
  // Lengths are measured after trimming.
  for (const campo of CAMPOS) {
    const limite = campo === 'observacoes' ? 2000 : 300;
    if (textos[campo].length > limite) throw campoLongo(campo, limite);
  }
  if (textos.email && !emailValido(textos.email)) throw recusaDe('email', 'Confira o e-mail');
  return { nome, documento, ...textos };
}

/** Saves a whole client: a field left out is emptied. */
export function salvar(pasta: string, entrada: unknown): Cliente {
  const ficha = limpar(entrada);
  const id = comoRegistro(entrada)?.id;
  const lista = COLECOES.clientes.ler(pasta);
  const agora = agoraIso();
  // Clients without a document never clash, and the record being updated is not its own duplicate.
  if (ficha.documento && lista.some((cliente) => cliente.documento === ficha.documento && cliente.id !== id)) {
    throw recusaDe('documento', 'Já existe um cliente com este CPF ou CNPJ');
  }
  if (!id) {
    const novo = { id: randomUUID(), ...ficha, criadoEm: agora, atualizadoEm: agora };
    COLECOES.clientes.gravar(pasta, [...lista, novo]);
    return novo;
  }
  const antigo = lista.find((cliente) => cliente.id === id);
  if (!antigo) throw new Error('Cliente não encontrado');
  // What the form does not cover, such as `criadoEm`, stays from the old record.
  const salvo = { ...antigo, ...ficha, atualizadoEm: agora };
  COLECOES.clientes.gravar(
    pasta,
    lista.map((cliente) => (cliente === antigo ? salvo : cliente)),
  );
  return salvo;
}

/**
 * The client that a lawsuit names: by document first, then by name, registered now when nobody fits.
 * Namesakes with different documents are different people and never become one.
 */
export function vincular(pasta: string, nomeInformado: unknown, documentoInformado?: unknown): Cliente {
  const nome = comoTexto(nomeInformado).trim();
  if (!nome) throw recusaDe('nome', 'Informe o cliente');
  const procurado = nomeComparavel(nome);
  const documento = documentoLimpo(documentoInformado);
  const lista = COLECOES.clientes.ler(pasta);

  // An empty document must not search, or it would match the first client who has none.
  const dono = documento && lista.find((cliente) => cliente.documento === documento);
  if (dono) {
    if (nomeComparavel(dono.nome) !== procurado) {
      throw recusaDe('documento', `Este CPF ou CNPJ é de ${dono.nome}. Confira o nome ou o número.`);
    }
    return dono;
  }

  // Given document B, namesakes who all hold other documents lead to a new client. A single one
  // without a document receives B; several, one of them without, are refused as ambiguous.
  const homonimos = lista.filter((cliente) => nomeComparavel(cliente.nome) === procurado);
  const [homonimo, outro] = homonimos;
  // Whoever has another document is somebody else.
  if (!homonimo || (documento && homonimos.every((cliente) => cliente.documento))) {
    return salvar(pasta, { nome, documento });
  }
  if (outro) throw recusaDe('nome', 'Há mais de um cliente com este nome. Escolha-o na lista');
  // The whole record goes along because `salvar` empties what is left out; its id makes this an
  // update.
  return documento ? salvar(pasta, { ...homonimo, documento }) : homonimo;
}

export function excluir(pasta: string, id: unknown): Sucesso {
  const lista = COLECOES.clientes.ler(pasta);
  const cliente = lista.find((item) => item.id === id);
  if (!cliente) throw new Error('Cliente não encontrado');
  const nome = nomeComparavel(cliente.nome);
  // The name counts only for a lawsuit without `clienteId`, so one tied to a namesake by id does
  // not hold this client.
  const emUso = COLECOES.processos
    .ler(pasta)
    .some((processo) => (processo.clienteId ? processo.clienteId === id : nomeComparavel(processo.cliente) === nome));
  if (emUso) {
    throw new Error('Este cliente tem processos e não pode ser excluído.');
  }
  const papeis = documentosDe(pasta, id);
  if (papeis.length) {
    throw new Error(`Este cliente tem documentos anexados (${papeis.join(', ')}) e não pode ser excluído.`);
  }
  COLECOES.clientes.gravar(
    pasta,
    lista.filter((item) => item !== cliente),
  );
  return { sucesso: true };
}
