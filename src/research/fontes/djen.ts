import { createHash } from 'node:crypto';
import { formatoDeData } from '../../shared/datas.js';
import { temMais } from '../../shared/research/gazeta.js';
import { falhaPor } from '../../shared/research/motivos.js';
import { comoLista, comoRegistro, comoTexto, somenteDigitos } from '../../shared/texto.js';
import type { Vez } from '../ritmo.js';
import { corrigirCaixa, linha, membros, primeiro } from './campos.js';
import { ENDERECOS } from './enderecos.js';
import { json } from './json-publico.js';
import { nomeSemRegistro, procurarNome } from './nome-no-diario.js';
import { textoDeHtml } from './texto-de-html.js';

/** The source answers an empty page, without an error, when more are asked for. */
const POR_PAGINA = 50;

/** Edicts run to hundreds of pages; whom they are for stands at their head. */
const LIMITE_DO_TEXTO = 20_000;

/** As many as a result shows. */
const MAX_DESTINATARIOS = 12;

const ENDERECO_DE_COMUNICACOES = `${ENDERECOS.djen}/api/v1/comunicacao`;

/** One communication of the national gazette. */
export interface ComunicacaoDJEN {
  id: string;
  /** What tells it from all others, in every answer. */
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
  /** Or more, where it hasn't been read to its end. */
  total: number;
  itens: readonly ComunicacaoDJEN[];
  /** How many more were read that name somebody else. */
  deOutros: number;
  paginasLidas: number;
  /** Whether everything that the source reported has been read. */
  completo: boolean;
  /** What kept a later page from being read, for whoever takes the earlier ones without it. */
  falha?: unknown;
}

const nomeDe = (valor: unknown, maximo: number): string => corrigirCaixa(linha(valor, maximo));

/** Whom a communication is for, by the list of its recipients or, where there is none, by its one name. */
function destinatariosDe(comunicacao: Record<string, unknown>): string[] {
  const nomes = comoLista(comunicacao.destinatarios)
    .map((destinatario) => nomeDe(primeiro(membros(destinatario), 'nome', 'nomeDestinatario'), 160))
    .filter(Boolean);
  const unico = nomeDe(primeiro(comunicacao, 'nomeDestinatario', 'nome_destinatario'), 160);
  return nomes.length ? nomes : [unico].filter(Boolean);
}

const dadosDoAdvogado = (entrada: unknown): Record<string, unknown> =>
  comoRegistro(membros(entrada).advogado) ?? membros(entrada);

function advogadoDe(entrada: unknown): string {
  const { nome, numero_oab: inscricao, uf_oab: uf } = dadosDoAdvogado(entrada);
  return linha([linha(nome, 160), inscricao && uf && `OAB ${inscricao}/${uf}`].filter(Boolean).join(' — '), 160);
}

/** Some were sent without the mark that tells them apart, and their id changes from one answer to the next. */
const marcaDoConteudo = (...partes: readonly unknown[]): string =>
  createHash('sha256').update(JSON.stringify(partes)).digest('hex').slice(0, 40);

const digitosDe = (comunicacao: Record<string, unknown>): string =>
  somenteDigitos(primeiro(comunicacao, 'numeroProcesso', 'numero_processo', 'numeroprocessocommascara'));

function numeroDe(comunicacao: Record<string, unknown>): string {
  const numero = digitosDe(comunicacao);
  return numero.length === 20 ? numero : '';
}

/** The day stands there twice, once as DD/MM/YYYY: whichever can be read. */
const dataDe = (comunicacao: Record<string, unknown>): string =>
  ['dataDisponibilizacao', 'data_disponibilizacao', 'datadisponibilizacao']
    .map((nome) => linha(comunicacao[nome], 10).replace(/^(\d\d)\/(\d\d)\/(\d{4})$/, '$3-$2-$1'))
    .find(formatoDeData) ?? '';

/** What every communication has, though its text may be empty, and its number one of another kind. */
const inteira = (comunicacao: Record<string, unknown>): boolean =>
  Boolean(digitosDe(comunicacao) && dataDe(comunicacao) && comunicacao.texto !== undefined);

function itemDJEN(comunicacao: Record<string, unknown>): ComunicacaoDJEN {
  const campo = (maximo: number, ...nomes: string[]) => linha(primeiro(comunicacao, ...nomes), maximo);
  const dada = /^[\w-]{8,160}$/.exec(campo(161, 'hash'))?.[0] ?? '';
  const numero = numeroDe(comunicacao);
  const data = dataDe(comunicacao);
  const orgao = corrigirCaixa(campo(200, 'nomeOrgao', 'nome_orgao'));
  const tipo = campo(80, 'tipoComunicacao', 'tipo_comunicacao') || 'Comunicação';
  const texto = comoTexto(comunicacao.texto);
  const cancelada = comunicacao.ativo === false || Boolean(comunicacao.data_cancelamento);
  return {
    id: campo(160, 'id', 'hash'),
    // A cancellation is another piece of news than the communication that it takes back.
    hash: (dada || marcaDoConteudo(numero, data, orgao, tipo, texto)) + (cancelada ? '-cancelada' : ''),
    numero,
    tribunal: campo(20, 'siglaTribunal', 'sigla_tribunal'),
    orgao,
    tipo: cancelada ? `Cancelamento: ${tipo}` : tipo,
    classe: corrigirCaixa(campo(160, 'nomeClasse', 'nome_classe')),
    data,
    meio: campo(40, 'meiocompleto', 'meio'),
    destinatarios: destinatariosDe(comunicacao).slice(0, MAX_DESTINATARIOS),
    advogados: comoLista(comunicacao.destinatarioadvogados).map(advogadoDe).filter(Boolean).slice(0, 12),
    trecho: linha(textoDeHtml(texto.slice(0, LIMITE_DO_TEXTO)), 700),
    certidao: dada && `${ENDERECO_DE_COMUNICACOES}/${dada}/certidao`,
  };
}

function camposDoFiltro(filtro: FiltroDJEN): Record<string, string> {
  if ('numeroProcesso' in filtro) {
    if (!/^\d{20}$/.test(filtro.numeroProcesso)) throw new Error('Confira o número CNJ: ele não é válido.');
    return { numeroProcesso: filtro.numeroProcesso };
  }
  if ('numeroOab' in filtro) {
    const { numeroOab, ufOab } = filtro;
    if (!/^\d{1,9}$/.test(numeroOab) || !/^[A-Z]{2}$/.test(ufOab)) throw new Error('Confira a OAB: ela não é válida.');
    return { numeroOab: String(Number(numeroOab)), ufOab };
  }
  const nomeParte = nomeSemRegistro(linha(filtro.nomeParte, 140));
  if (nomeParte.length < 5) throw new Error('Informe o nome completo.');
  return { nomeParte };
}

/** Whether a communication names what was asked for; undefined where it doesn't say for whom it is. */
function nomeia(filtro: FiltroDJEN, comunicacao: Record<string, unknown>): boolean | undefined {
  if ('numeroProcesso' in filtro) {
    const numero = numeroDe(comunicacao);
    return numero ? numero === filtro.numeroProcesso : undefined;
  }
  if ('numeroOab' in filtro) {
    if (!Array.isArray(comunicacao.destinatarioadvogados)) return undefined;
    return comunicacao.destinatarioadvogados.map(dadosDoAdvogado).some(({ numero_oab: inscricao, uf_oab: uf }) => {
      // "13.032" is 13032, and "4743A" a registration of the same number.
      return (
        Number(somenteDigitos(inscricao)) === Number(filtro.numeroOab) && linha(uf, 2).toUpperCase() === filtro.ufOab
      );
    });
  }
  const procurado = procurarNome(filtro.nomeParte);
  return (
    destinatariosDe(comunicacao).some(procurado.eDe) ||
    procurado.estaEm(textoDeHtml(comoTexto(comunicacao.texto).slice(0, LIMITE_DO_TEXTO)))
  );
}

interface PaginaDJEN {
  recebidas: number;
  informado: number;
  /** Without those that name somebody else. */
  comunicacoes: readonly ComunicacaoDJEN[];
}

/** An answer of the gazette, once it has been found to be one. */
function lerPagina(resposta: unknown, filtro: FiltroDJEN, pagina: number): PaginaDJEN {
  const { status, items, data, count, total } = membros(resposta);
  const recebidas = [items, data].find(Array.isArray)?.map(membros);
  const informado = Number(count ?? total ?? recebidas?.length) || 0;
  // One odd communication is kept; where all are, the gazette has changed its ways. A last page may hold that one alone.
  const estranha = pagina === 1 && (recebidas?.length ? !recebidas.some(inteira) : informado > 0);
  if (!recebidas || (status ?? 'success') !== 'success' || estranha) {
    throw falhaPor('formato', 'O DJEN respondeu sem as publicações que devia trazer. Nada foi conferido.');
  }
  const nomeadas = recebidas.map((comunicacao) => nomeia(filtro, comunicacao));
  // A search by name is a loose one; any other that names nobody it was asked for wasn't made.
  const deOutros = !('nomeParte' in filtro) && nomeadas.includes(false) && !nomeadas.includes(true);
  if (deOutros && ('numeroProcesso' in filtro || !nomeadas.includes(undefined))) {
    throw falhaPor('formato', 'O DJEN respondeu com publicações de outros. Nada foi conferido.');
  }
  const deOutro = (indice: number) => nomeadas[indice] === false && !('numeroOab' in filtro);
  return {
    recebidas: recebidas.length,
    informado,
    comunicacoes: recebidas
      .filter((_comunicacao, indice) => !deOutro(indice))
      .map(itemDJEN)
      // One without a number is of the lawsuit that was asked for.
      .map((item) => ('numeroProcesso' in filtro && !item.numero ? { ...item, numero: filtro.numeroProcesso } : item)),
  };
}

export interface Periodo {
  inicio: string;
  fim: string;
}

interface PedidoDePagina extends Pick<Vez, 'semPressa' | 'aoAguardar'> {
  pagina: number;
  porPagina: number;
  /** The days on which the communications became available, both as YYYY-MM-DD. */
  periodo?: Periodo | null;
  cacheMs?: number;
}

/** One page of the gazette's communications. */
export function paginaDJEN(
  filtro: FiltroDJEN,
  { pagina, porPagina, periodo, ...opcoes }: PedidoDePagina,
): Promise<PaginaDJEN> {
  const campos = new URLSearchParams({
    ...camposDoFiltro(filtro),
    ...(periodo && { dataDisponibilizacaoInicio: periodo.inicio, dataDisponibilizacaoFim: periodo.fim }),
    itensPorPagina: String(porPagina),
    pagina: String(pagina),
  });
  const ler = (resposta: unknown) => lerPagina(resposta, filtro, pagina);
  return json(`${ENDERECO_DE_COMUNICACOES}?${campos}`, { tempoMs: 30_000, ler, ...opcoes });
}

export interface OpcoesDJEN extends Omit<PedidoDePagina, 'pagina' | 'porPagina'> {
  paginas?: number;
  paginaInicial?: number;
  /** The first pages count although a later one fails: somebody looks at them, and nothing is taken for checked. */
  aceitaParte?: boolean;
}

/** Reads the gazette's communications page by page, until it has no more or the pages run out. */
export async function djen(
  filtro: FiltroDJEN,
  { paginas = 4, paginaInicial = 1, aceitaParte, ...opcoes }: OpcoesDJEN = {},
): Promise<ResultadoDJEN> {
  const distintas = new Map<string, ComunicacaoDJEN>();
  let lidas = (paginaInicial - 1) * POR_PAGINA;
  let deOutros = 0;
  let informado = 0;
  let pagina = paginaInicial;
  for (; ; pagina++) {
    const lida = await paginaDJEN(filtro, { ...opcoes, pagina, porPagina: POR_PAGINA }).catch((falha) => {
      if (aceitaParte && distintas.size) return { falha };
      throw falha;
    });
    if ('falha' in lida) {
      const itens = [...distintas.values()];
      const total = Math.max(informado, itens.length + deOutros);
      return { total, itens, deOutros, paginasLidas: pagina - 1, completo: false, ...lida };
    }
    const { comunicacoes, ...desta } = lida;
    // A communication that arrives meanwhile moves the others to the next page.
    const repetidas = comunicacoes.filter(({ hash }) => distintas.has(hash)).length;
    for (const comunicacao of comunicacoes) distintas.set(comunicacao.hash, comunicacao);
    lidas += desta.recebidas - repetidas;
    deOutros += desta.recebidas - comunicacoes.length;
    informado = desta.informado;
    const continua = temMais({ ...desta, lidas, porPagina: POR_PAGINA });
    if (continua && pagina < paginaInicial + paginas - 1) continue;
    const completo = !continua && informado <= lidas;
    return {
      total: completo ? distintas.size : Math.max(informado, lidas),
      itens: [...distintas.values()],
      deOutros,
      paginasLidas: pagina,
      completo,
    };
  }
}
