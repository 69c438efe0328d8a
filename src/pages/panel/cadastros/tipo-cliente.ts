import type { Dados } from '../../../shared/pedidos.js';
import { type Cliente, municipio } from '../../../shared/store/clientes.js';
import { mensagemDe } from '../../../shared/texto.js';
import { escolher } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { type Controle, recusar } from '../../base/erros-de-campo.js';
import { erroDeDocumento, norm } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import type { Controles, TipoDeRegistro } from '../dialogo-registro.js';
import { detalheDoCliente } from '../opcoes-do-escritorio.js';
import { ficamGuardados } from './vai-junto.js';

const ENDERECO = ['endereco', 'bairro', 'cidade', 'uf'] as const;

/**
 * Whether two names mean another street or town: "Av. Brig. Faria Lima" is "Avenida Brigadeiro Faria Lima", "Av. Pres.
 * Vargas" isn't "Avenida Getúlio Vargas".
 */
function difere(antes: string, agora: string): boolean {
  const semTipo = norm(antes).replace(/^(?:r|rua|av|avenida|al)\b\.?\s*/, '');
  const palavras = semTipo.split(/\s+|(?<=\.)(?=\S)/);
  const ultimas = norm(agora).split(' ').slice(-palavras.length);
  const eEsta = (palavra: string, i: number) =>
    palavra.endsWith('.') ? palavra[0] === ultimas[i]?.[0] : palavra === ultimas[i];
  return antes.trim() !== '' && agora !== '' && !palavras.every(eEsta);
}

/**
 * Asks for the address of the typed postal code. What the source doesn't know stays as it was typed, unless the client has
 * moved: the old street beside the new town would be nobody's address.
 */
function botaoDoCep(cep: Controle, controles: Controles): HTMLElement {
  const preencher = () =>
    ocupar(botao, async () => {
      const achado = await vestorin.consultaCep(cep.value).catch((erro) => recusar(cep, mensagemDe(erro)));
      if (!achado) return;
      const [cidade] = municipio({ cidade: controles.cidade!.value, uf: controles.uf!.value });
      const mudou = difere(controles.endereco!.value, achado.endereco) || difere(cidade, achado.cidade);
      for (const campo of ENDERECO) if (achado[campo] || mudou) controles[campo]!.value = achado[campo];
      if (mudou) for (const campo of ['numero', 'complemento']) controles[campo]!.value = '';
      toast('Endereço preenchido: confira-o e informe o número.');
    });
  const botao = btn('Preencher endereço pelo CEP', preencher, '');
  const caixa = el('div', undefined, 'botao-ao-lado');
  caixa.append(botao);
  return caixa;
}

/** Where one of these was typed otherwise, all go by what was typed: an old street beside a new town is nobody's address. */
const JUNTOS: readonly (readonly string[])[] = [
  ['cep', 'numero', 'complemento', ...ENDERECO],
  ['representante', 'representanteCargo', 'representanteCpf', 'representanteRg', 'representantePoderes'],
];

/**
 * A new client whose name is already there may be the same person: only the user knows. Then his record takes what was
 * typed. Nothing is answered when the user wants to look again.
 */
async function gravar(dados: Dados<Cliente>): Promise<Cliente | undefined> {
  const comONome = dados.id
    ? []
    : (await vestorin.listarClientes()).filter(({ nome }) => norm(nome) === norm(dados.nome));
  // Whoever has another document is somebody else.
  const possiveis = comONome.filter(({ documento }) => !documento || !dados.documento);
  if (!possiveis.length) return vestorin.salvarCliente(dados);
  const resposta = await escolher(
    `“${dados.nome}” já está entre os clientes. Quem é este?`,
    ['outra', 'Outra pessoa'],
    ...possiveis.map((cliente) => [cliente.id, `${cliente.nome} · ${detalheDoCliente(cliente)}`] as const),
  );
  const ele = possiveis.find(({ id }) => id === resposta);
  if (!ele) return resposta ? vestorin.salvarCliente(dados) : undefined;
  function mudou(campo: string): boolean {
    const [antes, agora] = [ele, dados].map((um) => norm(um?.[campo as keyof Cliente]).replace(/\W/g, ''));
    return Boolean(antes && agora) && antes !== agora;
  }
  const digitados = Object.entries(dados).filter(
    ([campo, valor]) => campo !== 'nome' && (valor || JUNTOS.find((juntos) => juntos.includes(campo))?.some(mudou)),
  );
  // Notes are added to those that are there.
  const observacoes = [...new Set([ele.observacoes, dados.observacoes])].filter(Boolean).join('\n');
  return digitados.length ? vestorin.salvarCliente({ ...ele, ...Object.fromEntries(digitados), observacoes }) : ele;
}

export const CLIENTE: TipoDeRegistro<Cliente> = {
  titulos: { novo: 'Novo cliente', edicao: 'Editar cliente' },
  campos: [
    { chave: 'nome', rotulo: 'Nome ou razão social', obrigatorio: true, colunas: 8, limite: 200 },
    { chave: 'documento', rotulo: 'CPF ou CNPJ', tipo: 'documento', colunas: 4 },
    { chave: 'email', rotulo: 'E-mail', tipo: 'email', colunas: 8, limite: 300 },
    { chave: 'telefone', rotulo: 'Telefone', tipo: 'tel', colunas: 4, limite: 300 },

    { grupo: 'Qualificação', chave: 'nacionalidade', rotulo: 'Nacionalidade', colunas: 4, limite: 300 },
    { chave: 'estadoCivil', rotulo: 'Estado civil', colunas: 4, limite: 300 },
    { chave: 'profissao', rotulo: 'Profissão', colunas: 4, limite: 300 },
    { chave: 'rg', rotulo: 'RG', colunas: 8, limite: 300 },
    { chave: 'orgaoEmissor', rotulo: 'Órgão emissor', colunas: 4, limite: 300 },

    { grupo: 'Endereço', chave: 'cep', rotulo: 'CEP', colunas: 3, limite: 300 },
    { chave: 'endereco', rotulo: 'Endereço', colunas: 10, limite: 300 },
    { chave: 'numero', rotulo: 'Número', colunas: 2, limite: 300 },
    { chave: 'complemento', rotulo: 'Complemento', colunas: 6, limite: 300 },
    { chave: 'bairro', rotulo: 'Bairro', colunas: 6, limite: 300 },
    { chave: 'cidade', rotulo: 'Cidade', colunas: 10, limite: 300 },
    { chave: 'uf', rotulo: 'UF', colunas: 2, limite: 300 },

    {
      grupo: 'Representante legal (de empresa, menor, curatelado ou espólio)',
      chave: 'representante',
      rotulo: 'Nome do representante',
      colunas: 8,
      limite: 300,
    },
    { chave: 'representanteCargo', rotulo: 'Cargo ou parentesco', colunas: 4, limite: 300 },
    { chave: 'representanteCpf', rotulo: 'CPF do representante', tipo: 'documento', colunas: 6 },
    { chave: 'representanteRg', rotulo: 'RG do representante', colunas: 6, limite: 300 },
    { chave: 'representantePoderes', rotulo: 'Poderes do representante', tipo: 'paragrafo', limite: 300 },

    { grupo: 'Anotações', chave: 'observacoes', rotulo: 'Observações', tipo: 'paragrafo', limite: 2000 },
  ],
  completar: ({ cep, ...controles }) => cep!.parentElement!.after(botaoDoCep(cep!, controles)),
  regras: { documento: erroDeDocumento, representanteCpf: erroDeDocumento },
  gravar,
  frases: { salvo: 'Cliente salvo.', excluido: 'Cliente excluído.' },
  chamar: ({ nome }) => `o cliente ${nome}`,
  avisar: (id) => ficamGuardados('cliente', id),
  apagar: (id) => vestorin.excluirCliente(id),
};
