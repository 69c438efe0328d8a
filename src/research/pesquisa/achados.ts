import { capaDaOrigem } from '../../shared/research/instancia.js';
import { maisNovoPrimeiro } from '../../shared/research/novidades.js';
import {
  FONTE_DATAJUD,
  type ItemPesquisa,
  lidoNoTribunal,
  linhaDeLista,
  type Movimentacao,
  type ProcessoConsolidado,
  processoSemDados,
} from '../../shared/research/pesquisa.js';
import { ordemDeTexto } from '../../shared/texto.js';

/** What a result holds at most; lawsuits are never left out. */
const MAX_ITENS = 400;
const MAX_PARTES = 12;

const temNumero = ({ numero = '' }: ItemPesquisa): boolean => /^\d{20}$/.test(numero);

/** What two findings must share to be the same. Different sources never do: they meet in the lawsuit's record. */
function chaveDe(item: ItemPesquisa): string {
  const { tipo, numero = '', fonte, instancia = '', chave, titulo, data, descricao } = item;
  if (tipo === 'processo' && temNumero(item)) return `processo:${numero}:${instancia}:${fonte}`;
  if (tipo === 'publicacao' && chave) return `pub:${chave}`;
  return `individual:${JSON.stringify([fonte, tipo, numero, titulo, data, descricao])}`;
}

/** Each finding once, with the names of all sources that brought it, in the order in which they came. */
export function agrupar(itens: readonly ItemPesquisa[]): ItemPesquisa[] {
  const grupos = new Map<string, { item: ItemPesquisa; fontes: Set<string> }>();
  for (const item of itens) {
    const chave = chaveDe(item);
    const grupo = grupos.get(chave);
    if (grupo) grupo.fontes.add(item.fonte);
    else grupos.set(chave, { item, fontes: new Set([item.fonte]) });
  }
  return Array.from(grupos.values(), ({ item, fontes }) => ({ ...item, fontes: [...fontes] }));
}

/** As many findings as a result holds: publications give way to lawsuits. */
export function limitar(itens: readonly ItemPesquisa[]): ItemPesquisa[] {
  let lugares = MAX_ITENS - itens.filter(({ tipo }) => tipo === 'processo').length;
  return itens.filter(({ tipo }) => tipo === 'processo' || lugares-- > 0);
}

type EmMontagem = {
  -readonly [C in keyof ProcessoConsolidado]: ProcessoConsolidado[C];
} & { graus: string[]; partes: string[]; fontes: string[] };

const vazio = (numero: string): EmMontagem => ({
  ...processoSemDados(numero),
  graus: [],
  partes: [],
  fontes: [],
});

const acrescentar = (lista: string[], novos: readonly string[] = [], maximo = Number.POSITIVE_INFINITY): void => {
  for (const novo of novos) if (novo && !lista.includes(novo) && lista.length < maximo) lista.push(novo);
};

const depois = (a: Movimentacao, b: Movimentacao | null): boolean => !b || maisNovoPrimeiro(a, b) < 0;

function somarProcesso(processo: EmMontagem, item: ItemPesquisa): void {
  // Each instance has a record of its own.
  if (item.fonte === FONTE_DATAJUD && (item.data ?? '') > (processo.estatisticaDe ?? '')) {
    processo.estatisticaDe = item.data;
  }
  if (item.doBanco) {
    processo.guardadoEm = item.atualizadoEm;
    processo.conferidoNoTribunalEm ??= item.conferidoNoTribunalEm || undefined;
  } else if (item.oficial) {
    processo.fonteTribunal = item.fonte;
  }
  // A line of a court's list is no reading of the lawsuit.
  if (lidoNoTribunal(item)) processo.conferidoNoTribunalEm = item.consultadoEm;
  acrescentar(processo.graus, item.grau ? [item.grau] : []);
  const { ultimoMovimento } = item;
  if (ultimoMovimento && depois(ultimoMovimento, processo.ultimaMovimentacao)) {
    processo.ultimaMovimentacao = ultimoMovimento;
  }
}

function somar(processo: EmMontagem, item: ItemPesquisa): void {
  if (item.tipo === 'processo') somarProcesso(processo, item);
  if (item.tipo === 'publicacao') {
    processo.publicacoes++;
    if ((item.data ?? '') > processo.ultimaPublicacao) processo.ultimaPublicacao = item.data!;
  }
  processo.tribunal ||= item.tribunal ?? '';
  acrescentar(processo.partes, item.partes?.length ? item.partes : item.destinatarios, MAX_PARTES);
  acrescentar(processo.fontes, item.fontes ?? [item.fonte]);
}

/** What a finding says of the lawsuit's class and court. A line of a court's list stands where the class would. */
const capaDe = (item: ItemPesquisa): ItemPesquisa => (linhaDeLista(item) ? { ...item, classe: '' } : item);

/** The findings of one lawsuit, the court's own page before all others. */
const oficiaisPrimeiro = (itens: readonly ItemPesquisa[]): ItemPesquisa[] => {
  const doTribunal = ({ tipo, oficial, doBanco }: ItemPesquisa) => tipo === 'processo' && oficial && !doBanco;
  return [...itens.filter(doTribunal).reverse(), ...itens.filter((item) => !doTribunal(item))];
};

const dataDe = ({ ultimaMovimentacao, ultimaPublicacao }: ProcessoConsolidado): string =>
  ultimaMovimentacao?.data || ultimaPublicacao;

/** One record for each lawsuit that the findings name, the one with the newest act first. */
export function consolidarProcessos(itens: readonly ItemPesquisa[]): ProcessoConsolidado[] {
  const porNumero = new Map<string, ItemPesquisa[]>();
  for (const item of itens.filter(temNumero)) {
    const doProcesso = porNumero.get(item.numero!);
    if (doProcesso) doProcesso.push(item);
    else porNumero.set(item.numero!, [item]);
  }
  const processos = Array.from(porNumero, ([numero, doProcesso]) => {
    const processo = vazio(numero);
    for (const item of doProcesso) somar(processo, item);
    Object.assign(processo, capaDaOrigem(numero, oficiaisPrimeiro(doProcesso).map(capaDe)));
    // Such a line stands for the class only where no source tells it.
    processo.classe ||= doProcesso.find(linhaDeLista)?.classe ?? '';
    return processo;
  });
  return processos.sort((a, b) => ordemDeTexto(dataDe(b), dataDe(a)));
}
