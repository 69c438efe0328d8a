import { comoRegistro, comoTexto, somenteDigitos } from '../../shared/texto.js';
import { linha, lista, membros, primeiro } from './campos.js';
import { ENDERECOS } from './enderecos.js';
import { json } from './json-publico.js';

/** The source answers an empty page, without an error, when more are asked for. */
const POR_PAGINA = 50;

export const ENDERECO_DE_COMUNICACOES = `${ENDERECOS.djen}/api/v1/comunicacao`;

/** One communication of the national gazette. */
export interface ComunicacaoDJEN {
  id: string;
  hash: string;
  numero: string;
  tribunal: string;
  orgao: string;
  tipo: string;
  classe: string;
  data: string;
  meio: string;
  destinatarios: readonly string[];
  advogados: readonly string[];
  trecho: string;
  certidao: string;
}

export type FiltroDJEN = { numeroProcesso: string } | { numeroOab: string; ufOab: string } | { nomeParte: string };

export interface ResultadoDJEN {
  total: number;
  itens: readonly ComunicacaoDJEN[];
  paginasLidas: number;
  /** Whether everything that the source reported has been read. */
  completo: boolean;
}

/** The gazette sends "RECUPERAçãO": its capitals leave accented letters behind. */
const capitalizar = (texto: string): string =>
  texto.replace(/\S+/g, (palavra) =>
    /[A-Z]/.test(palavra) && !/[a-z]/.test(palavra) && /[à-öø-ÿ]/.test(palavra) ? palavra.toUpperCase() : palavra,
  );

const nomeDe = (valor: unknown, maximo: number): string => capitalizar(linha(valor, maximo));

/** Whom a communication is for, by the list of its recipients or, where there is none, by its one name. */
export function destinatariosDe(comunicacao: Record<string, unknown>): string[] {
  const nomes = lista(comunicacao.destinatarios)
    .map((destinatario) => nomeDe(primeiro(membros(destinatario), 'nome', 'nomeDestinatario'), 160))
    .filter(Boolean);
  const unico = nomeDe(primeiro(comunicacao, 'nomeDestinatario', 'nome_destinatario'), 160);
  return nomes.length ? nomes.slice(0, 12) : [unico].filter(Boolean);
}

function advogadoDe(entrada: unknown): string {
  const advogado = comoRegistro(membros(entrada).advogado) ?? membros(entrada);
  const { nome, numero_oab: inscricao, uf_oab: uf } = advogado;
  return linha([linha(nome, 160), inscricao && uf && `OAB ${inscricao}/${uf}`].filter(Boolean).join(' — '), 160);
}

function itemDJEN(entrada: unknown): ComunicacaoDJEN {
  const comunicacao = membros(entrada);
  const campo = (maximo: number, ...nomes: string[]) => linha(primeiro(comunicacao, ...nomes), maximo);
  const hash = /^[\w-]{8,160}$/.exec(campo(161, 'hash'))?.[0] ?? '';
  const numero = somenteDigitos(primeiro(comunicacao, 'numeroProcesso', 'numero_processo', 'numeroprocessocommascara'));
  return {
    id: campo(160, 'id', 'hash'),
    hash,
    numero: numero.length === 20 ? numero : '',
    tribunal: campo(20, 'siglaTribunal', 'sigla_tribunal'),
    orgao: capitalizar(campo(200, 'nomeOrgao', 'nome_orgao')),
    tipo: campo(80, 'tipoComunicacao', 'tipo_comunicacao') || 'Comunicação',
    classe: capitalizar(campo(160, 'nomeClasse', 'nome_classe')),
    data: campo(10, 'dataDisponibilizacao', 'data_disponibilizacao'),
    meio: campo(40, 'meiocompleto', 'meio'),
    destinatarios: destinatariosDe(comunicacao),
    advogados: lista(comunicacao.destinatarioadvogados).map(advogadoDe).filter(Boolean).slice(0, 12),
    // Stops at the next "<" too: a text full of them would otherwise be read again from each one.
    trecho: linha(comoTexto(comunicacao.texto).replace(/<[^<>]*>/g, ' '), 700),
    certidao: hash && `${ENDERECO_DE_COMUNICACOES}/${hash}/certidao`,
  };
}

function camposDoFiltro(filtro: FiltroDJEN): Record<string, string> {
  if ('numeroProcesso' in filtro) {
    if (!/^\d{20}$/.test(filtro.numeroProcesso)) throw new Error('CNJ inválido para o DJEN.');
    return { numeroProcesso: filtro.numeroProcesso };
  }
  if ('numeroOab' in filtro) {
    const { numeroOab, ufOab } = filtro;
    if (!/^\d{1,9}$/.test(numeroOab) || !/^[A-Z]{2}$/.test(ufOab)) throw new Error('OAB inválida para o DJEN.');
    return { numeroOab, ufOab };
  }
  const nomeParte = linha(filtro.nomeParte, 140);
  if (nomeParte.length < 5) throw new Error('Nome muito curto para o DJEN.');
  return { nomeParte };
}

interface OpcoesDJEN {
  paginas?: number;
  paginaInicial?: number;
  /** The days on which the communications became available, both as YYYY-MM-DD. */
  periodo?: { inicio: string; fim: string } | null;
  cacheMs?: number;
}

/** Reads the gazette's communications page by page, until all that it reports are there or the pages run out. */
export async function djen(
  filtro: FiltroDJEN,
  { paginas = 4, paginaInicial = 1, periodo, cacheMs }: OpcoesDJEN = {},
): Promise<ResultadoDJEN> {
  const campos = new URLSearchParams({
    ...camposDoFiltro(filtro),
    ...(periodo && { dataDisponibilizacaoInicio: periodo.inicio, dataDisponibilizacaoFim: periodo.fim }),
    itensPorPagina: String(POR_PAGINA),
  });
  const distintas = new Map<string, ComunicacaoDJEN>();
  let informado = 0;
  let pagina = paginaInicial - 1;
  let recebidas = POR_PAGINA;
  while (pagina < paginaInicial + paginas - 1 && recebidas > 0) {
    campos.set('pagina', String(++pagina));
    const resposta = membros(await json(`${ENDERECO_DE_COMUNICACOES}?${campos}`, { tempoMs: 30_000, cacheMs }));
    const comunicacoes = lista(resposta.items ?? resposta.data).map(itemDJEN);
    recebidas = comunicacoes.length;
    informado = Number(resposta.count ?? resposta.total ?? recebidas) || 0;
    // A communication that arrives meanwhile moves the others to the next page.
    for (const comunicacao of comunicacoes) {
      const chave = comunicacao.id || JSON.stringify(comunicacao);
      if (!distintas.has(chave)) distintas.set(chave, comunicacao);
    }
    if (distintas.size >= informado) break;
  }
  return {
    total: Math.max(informado, distintas.size),
    itens: [...distintas.values()],
    paginasLidas: pagina,
    completo: distintas.size >= informado,
  };
}
