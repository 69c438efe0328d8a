import { randomUUID } from 'node:crypto';
import { agoraIso } from '../../shared/datas.js';
import { documentoLimpo } from '../../shared/identificadores.js';
import type { Colaborador } from '../../shared/store/cadastros.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { abrevia, acharPessoa } from '../../shared/store/equipe.js';
import type { ClienteReunido, LinhaImportada } from '../../shared/store/migracao.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto, nomeComparavel, somenteDigitos } from '../../shared/texto.js';

/** An imported client has only these members; the office fills in the rest. */
type ClienteNovo = Pick<Cliente, 'id' | 'nome' | 'documento' | 'criadoEm' | 'atualizadoEm'>;

/** Nor does an imported lawsuit have fees or a court yet. */
type ProcessoNovo = Pick<
  Processo,
  | 'id'
  | 'numeroInterno'
  | 'clienteId'
  | 'cliente'
  | 'numero'
  | 'area'
  | 'responsavelId'
  | 'responsavel'
  | 'status'
  | 'abertura'
  | 'observacoes'
  | 'criadoEm'
  | 'origemMigracao'
>;

interface Plano {
  /** All clients as they are to be. */
  clientes: readonly ClienteNovo[];
  /** The new lawsuits only, in the order of their rows. */
  processos: readonly ProcessoNovo[];
}

/** Companies are written with and without their dots: "Vale Ltda." is "Vale Ltda". */
const nomeSemPontos = (nome: string): string => nomeComparavel(comoTexto(nome).replace(/[.,]/g, ''));

function acrescentar(clientes: Map<string, ClienteNovo[]>, nome: string, cliente: ClienteNovo): void {
  const homonimos = clientes.get(nome);
  if (homonimos) homonimos.push(cliente);
  else clientes.set(nome, [cliente]);
}

export const HOMONIMOS = 'Há mais de um cliente com este nome: informe o CPF ou o CNPJ';

const contido = (um: string, outro: string): boolean => ` ${outro} `.includes(` ${um} `);

/**
 * Finds the client of each row, by document first and then by name, among the registered ones and those of earlier
 * rows. Namesakes with different documents are different people and never become one.
 */
export function criarVinculos(cadastrados: readonly Cliente[], agora = agoraIso()) {
  const antigos = new Set(cadastrados.map(({ id }) => id));
  const jaComDocumento = new Set(cadastrados.filter(({ documento }) => documento).map(({ id }) => id));
  const clientes: ClienteNovo[] = [];
  const porDocumento = new Map<string, ClienteNovo>();
  /** By the name without its dots, and by the name as it is written. */
  const porNome = new Map<string, ClienteNovo[]>();
  const porNomeInteiro = new Map<string, ClienteNovo[]>();
  const ligados = new Map<ClienteNovo, { processos: number; peloNome: boolean }>();

  function incluir(cliente: ClienteNovo, chave: string): ClienteNovo {
    clientes.push(cliente);
    const documento = documentoLimpo(cliente.documento);
    if (documento) porDocumento.set(documento, cliente);
    acrescentar(porNome, chave, cliente);
    acrescentar(porNomeInteiro, nomeComparavel(cliente.nome), cliente);
    return cliente;
  }

  function localizar(nome: string, chave: string, documento: string): ClienteNovo | undefined {
    const dono = porDocumento.get(documento);
    if (dono) {
      const dele = nomeSemPontos(dono.nome);
      if (contido(dele, chave) || contido(chave, dele)) return dono;
      throw new Error(`Este CPF ou CNPJ é de ${dono.nome}. Confira o nome`);
    }

    // An earlier import may have made two clients of "Vale Ltda" and "Vale Ltda.": each keeps his own rows.
    const homonimos = porNomeInteiro.get(nomeComparavel(nome)) ?? porNome.get(chave) ?? [];
    // Whoever has another document is somebody else.
    if (documento && homonimos.every((cliente) => cliente.documento)) return undefined;
    const [homonimo, outro] = homonimos;
    if (outro) {
      throw new Error(
        documento ? 'Há mais de um cliente com este nome, e falta o CPF ou o CNPJ na ficha de um deles' : HOMONIMOS,
      );
    }
    // A list says a document once, in whichever line of its client; one that was registered before may be another's.
    if (homonimo?.documento && jaComDocumento.has(homonimo.id))
      throw new Error('Já existe um cliente com este nome e com CPF ou CNPJ: informe-o');
    return homonimo;
  }

  for (const cliente of cadastrados) incluir({ ...cliente }, nomeSemPontos(cliente.nome));
  return {
    clientes,
    vincular({ cliente: nome, cpfCnpj: documento }: LinhaImportada): ClienteNovo {
      const chave = nomeSemPontos(nome);
      const achado = localizar(nome, chave, documento);
      const cliente =
        achado ?? incluir({ id: randomUUID(), nome, documento, criadoEm: agora, atualizadoEm: agora }, chave);
      const { processos, peloNome } = ligados.get(cliente) ?? { processos: 0, peloNome: false };
      const soPeloNome = achado !== undefined && porDocumento.get(documento) !== achado;
      ligados.set(cliente, { processos: processos + 1, peloNome: peloNome || soPeloNome });
      if (documento && !cliente.documento) {
        Object.assign(cliente, { documento, atualizadoEm: agora });
        porDocumento.set(documento, cliente);
      }
      return cliente;
    },
    /** Whom nothing but the name made one client of several: only who knows them can tell whether it is one person. */
    reunidos: (): ClienteReunido[] =>
      [...ligados]
        .filter(([, { peloNome }]) => peloNome)
        .map(([{ id, nome }, { processos }]) => ({ nome, processos, cadastrado: antigos.has(id) })),
  };
}

/** Who of the office a list means: by his whole name, or by a part of it that only he has, as in "Dr. Ricardo". */
export function acharResponsavel<T extends Pick<Colaborador, 'id' | 'nome'>>(equipe: readonly T[]) {
  const achar = acharPessoa(equipe);
  const achados = new Map<string, T | undefined>();
  return (nome: string): T | undefined => {
    if (!achados.has(nome)) {
      const [unico, outro] = equipe.filter((pessoa) => abrevia(pessoa.nome, nome));
      achados.set(nome, achar('', nome) ?? (outro ? undefined : unico));
    }
    return achados.get(nome);
  };
}

/** Plans the lawsuits of an import and the clients that they need. Writes nothing. */
export function planejar(
  linhas: readonly LinhaImportada[],
  cadastrados: readonly Cliente[],
  equipe: readonly Pick<Colaborador, 'id' | 'nome'>[],
  ultimoNumero: number,
  origemMigracao: { arquivo: string; hash: string },
): Plano {
  const agora = agoraIso();
  const { clientes, vincular } = criarVinculos(cadastrados, agora);
  const advogado = acharResponsavel(equipe);
  const processos = linhas.map((linha, indice) => {
    const cliente = vincular(linha);
    const responsavel = advogado(linha.responsavel);
    return {
      id: randomUUID(),
      numeroInterno: ultimoNumero + indice + 1,
      clienteId: cliente.id,
      cliente: cliente.nome,
      numero: linha.numero,
      area: linha.area,
      responsavelId: responsavel?.id ?? '',
      // Papers write it out, so not as the list shortens it.
      responsavel: responsavel?.nome ?? linha.responsavel,
      status: linha.status,
      abertura: linha.abertura,
      observacoes: linha.observacoes,
      criadoEm: agora,
      origemMigracao,
    };
  });
  return { clientes, processos };
}

/** Refuses what no later correction could tell apart: lawsuits or clients that share their key, lost clients. */
export function conferirPlano(
  processos: readonly Pick<Processo, 'numero' | 'clienteId'>[],
  clientes: readonly ClienteNovo[],
): void {
  const numeros = processos.map(({ numero }) => somenteDigitos(numero)).filter(Boolean);
  if (new Set(numeros).size < numeros.length) throw new Error('O mesmo número CNJ aparece duas vezes');
  const ids = new Set(clientes.map(({ id }) => id));
  if (ids.size < clientes.length) throw new Error('O mesmo cliente aparece duas vezes');
  if (processos.some(({ clienteId }) => clienteId && !ids.has(clienteId))) {
    throw new Error('Falta o cliente de um processo');
  }
}
