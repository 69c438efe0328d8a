import type { PublicacaoDoProcesso } from '../../shared/research/banco-processos.js';
import { INSTANCIA_SUPERIOR } from '../../shared/research/instancia.js';
import { deRecurso, maiorTexto, maisNovoPrimeiro } from '../../shared/research/novidades.js';
import {
  FONTE_DJEN,
  FONTE_DO_BANCO,
  type ItemPesquisa,
  lidoNoTribunal,
  linhaDeLista,
  type Movimentacao,
  type ProcessoConsolidado,
  type ResultadoPesquisa,
} from '../../shared/research/pesquisa.js';
import { comoTexto, ordemDeTexto, somenteDigitos } from '../../shared/texto.js';
import { corrigirCaixa } from '../fontes/campos.js';
import { etiquetasDoRecurso } from '../situacao/situacao.js';
import {
  assinaturaMov,
  assinaturaNoRecurso,
  MAX_PARTES,
  type MovimentoGuardado,
  type MovimentoResumido,
} from './registro.js';

/** What a search, or one reading of a court's page, gives to the bank. */
export type ParaGuardar = Partial<Pick<ResultadoPesquisa, 'tipo' | 'identificador' | 'fontes' | 'itens' | 'processos'>>;

/** What the court's own page said. */
interface LeituraOficial {
  em: string;
  fonte: string;
  comMovimentos: boolean;
  /** Its page is that of an appeal, in a lawsuit that began below. */
  doRecurso: boolean;
  classe: string;
  /** The class is only a line of a result list, good for a lawsuit that has none. */
  classeDeLista: boolean;
  orgao: string;
  partes: readonly string[];
  etiquetas: readonly string[];
  detalhes: Readonly<Record<string, unknown>> | null;
}

/** Everything that one result says of one lawsuit. */
export interface Extrato {
  numero: string;
  tribunal: string;
  classe: string;
  orgao: string;
  graus: string[];
  partes: string[];
  fontes: string[];
  movimentos: MovimentoGuardado[];
  ultimoMovimento: MovimentoResumido | null;
  publicacoes: number;
  ultimaPublicacao: string;
  diario: {
    /** When the gazette answered for this very lawsuit: what it doesn't name wasn't published. Empty when it didn't. */
    respondeuEm: string;
    /** Newest first. */
    publicacoes: PublicacaoDoProcesso[];
  };
  /** When the court showed its movements. */
  tribunalEm: string;
  sistema?: string;
  oficial?: LeituraOficial;
}

const maisRecente = <T extends { data: string }>(a: T | null, b: T | null): T | null =>
  a && b ? (maisNovoPrimeiro(b, a) < 0 ? b : a) : (a ?? b);

export const unir = (...listas: readonly (readonly string[] | undefined)[]): string[] => [
  ...new Set(listas.flatMap((lista) => lista ?? [])),
];

const eCopia = ({ doBanco, doArquivo }: ItemPesquisa): boolean => Boolean(doBanco || doArquivo);

function somarProcesso(extrato: Extrato, processo: ProcessoConsolidado): void {
  extrato.tribunal ||= comoTexto(processo.tribunal);
  extrato.classe ||= corrigirCaixa(processo.classe);
  extrato.orgao ||= corrigirCaixa(processo.orgao);
  extrato.graus = unir(extrato.graus, processo.graus);
  extrato.fontes = unir(extrato.fontes, processo.fontes).filter((fonte) => fonte !== FONTE_DO_BANCO);
  extrato.partes = unir(extrato.partes, processo.partes?.map(corrigirCaixa).filter(Boolean)).slice(0, MAX_PARTES);
  extrato.ultimoMovimento = maisRecente(extrato.ultimoMovimento, processo.ultimaMovimentacao);
  extrato.publicacoes = Math.max(extrato.publicacoes, processo.publicacoes || 0);
  extrato.ultimaPublicacao = maiorTexto(extrato.ultimaPublicacao, comoTexto(processo.ultimaPublicacao));
}

function guardavel(movimento: Movimentacao, { fonte, oficial, grau }: ItemPesquisa, vez: number): MovimentoGuardado {
  const { data, nome, nomeNaFonte = nome, semNome, codigo, complemento, complementos } = movimento;
  const guardado: MovimentoGuardado = {
    data: comoTexto(data),
    nome: comoTexto(nome).slice(0, 220),
    codigo: comoTexto(codigo).slice(0, 30),
    fonte,
    ...(complemento && { complemento: complemento.slice(0, 500) }),
    ...(oficial && { oficial: true }),
    ...(grau && { grau }),
    ...(semNome && { semNome }),
    id: '',
  };
  guardado.id = assinaturaMov({ ...guardado, nome: comoTexto(nomeNaFonte).slice(0, 220) }, vez);
  const tabelados = complementos?.slice(0, 6).map((texto) => texto.slice(0, 160));
  return tabelados?.length ? { ...guardado, complementos: tabelados.filter(Boolean) } : guardado;
}

/** Equal movements of one court page are several acts; of any other source, one that it repeats. */
function movimentosDe(item: ItemPesquisa): MovimentoGuardado[] {
  const vezes = new Map<string, number>();
  return (item.movimentos ?? []).map((movimento) => {
    const guardado = guardavel(movimento, item, 1);
    const vez = (vezes.get(guardado.id) ?? 0) + 1;
    vezes.set(guardado.id, vez);
    return item.oficial && vez > 1 ? guardavel(movimento, item, vez) : guardado;
  });
}

const leituraDe = (item: ItemPesquisa, doRecurso: boolean, etiquetas = item.etiquetas ?? []): LeituraOficial => ({
  em: item.consultadoEm ?? '',
  fonte: item.fonte,
  comMovimentos: Boolean(item.movimentos?.length),
  doRecurso,
  classe: item.classe ?? '',
  classeDeLista: linhaDeLista(item),
  orgao: item.orgao ?? '',
  partes: (item.partes ?? []).slice(0, MAX_PARTES),
  etiquetas: (doRecurso ? etiquetasDoRecurso(etiquetas) : etiquetas).slice(0, 12),
  detalhes: item.detalhes ?? null,
});

const deCima = ({ grau = '' }: { grau?: string }): boolean => INSTANCIA_SUPERIOR.test(grau);

/** The pages of two instances may show an act of one name on one day: two acts. That of the appeal changes its identifier. */
function separar(um: MovimentoGuardado, outro: MovimentoGuardado): boolean {
  if (!um.oficial || !outro.oficial || deCima(um) === deCima(outro)) return false;
  const doRecurso = deCima(um) ? um : outro;
  doRecurso.id = assinaturaNoRecurso(doRecurso.id);
  return true;
}

function somarItem(extrato: Extrato, item: ItemPesquisa): void {
  const conhecidos = new Map(extrato.movimentos.map((movimento) => [movimento.id, movimento]));
  for (const movimento of movimentosDe(item)) {
    const igual = conhecidos.get(movimento.id);
    if (igual && !separar(igual, movimento)) continue;
    conhecidos.set(movimento.id, movimento);
    extrato.movimentos.push(movimento);
  }
  extrato.fontes = unir(extrato.fontes, [item.fonte]);
  if (item.sistema && !deCima(item)) extrato.sistema = item.sistema;
  if (item.oficial) extrato.oficial = leituraDe(item, deRecurso(extrato.numero, item));
  if (lidoNoTribunal(item)) extrato.tribunalEm = maiorTexto(extrato.tribunalEm, item.consultadoEm ?? '');
}

function somarPublicacao({ diario }: Extrato, item: ItemPesquisa): void {
  const { chave, especie = '', orgao = '', data = '' } = item;
  if (chave) diario.publicacoes.push({ chave, tipo: especie, orgao, data });
}

/** A lid may be closed between a source's answer and the end of the search. */
function respostaDoDiario({ tipo, fontes = [] }: ParaGuardar, agora: string): string {
  const diario = fontes.find(({ nome, estado }) => nome === FONTE_DJEN && estado === 'consultada');
  return tipo === 'cnj' && diario ? (diario.conferidoEm ?? agora) : '';
}

/**
 * One extract for each lawsuit of a result. Copies, the bank's own among them, take part in every search and are passed
 * over: old data would come back as today's.
 */
export function extrair(resultado: ParaGuardar, agora: string): Extrato[] {
  const { processos = [], itens = [], identificador } = resultado;
  const extratos = new Map<string, Extrato>();
  const extratoDe = (valor: unknown): Extrato | undefined => {
    const numero = somenteDigitos(valor);
    if (numero.length !== 20) return undefined;
    const extrato = extratos.get(numero) ?? extratoVazio(numero);
    extratos.set(numero, extrato);
    return extrato;
  };

  const marca = (numero: string | undefined, fonte: string) => `${numero}|${fonte}`;
  const copias = new Set(itens.filter(eCopia).map(({ numero, fonte }) => marca(numero, fonte)));
  for (const processo of processos) {
    const { numero, fontes = [] } = processo;
    const soCopias = fontes.length > 0 && fontes.every((fonte) => copias.has(marca(numero, fonte)));
    const extrato = soCopias ? undefined : extratoDe(numero);
    if (extrato) somarProcesso(extrato, processo);
  }
  for (const item of itens) {
    const extrato = item.tipo !== 'legislacao' && !eCopia(item) ? extratoDe(item.numero) : undefined;
    if (extrato) (item.tipo === 'processo' ? somarItem : somarPublicacao)(extrato, item);
  }
  const respondeuEm = respostaDoDiario(resultado, agora);
  const procurado = respondeuEm ? extratoDe(identificador) : undefined;
  if (procurado) procurado.diario.respondeuEm = respondeuEm;
  for (const extrato of extratos.values()) {
    extrato.movimentos.sort(maisNovoPrimeiro);
    extrato.diario.publicacoes.sort((a, b) => ordemDeTexto(b.data, a.data));
    extrato.ultimoMovimento ??= resumoDoMovimento(extrato.movimentos[0]);
  }
  return [...extratos.values()];
}

const extratoVazio = (numero: string): Extrato => ({
  numero,
  tribunal: '',
  classe: '',
  orgao: '',
  graus: [],
  partes: [],
  fontes: [],
  movimentos: [],
  ultimoMovimento: null,
  publicacoes: 0,
  ultimaPublicacao: '',
  diario: { respondeuEm: '', publicacoes: [] },
  tribunalEm: '',
});

export const resumoDoMovimento = (movimento: Movimentacao | undefined): MovimentoResumido | null =>
  movimento ? { data: movimento.data, nome: movimento.nome } : null;
