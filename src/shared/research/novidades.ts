import { diaDoCarimbo } from '../datas.js';
import { nomeComparavel, ordemDeTexto } from '../texto.js';
import { depoisDeSeguir } from './depois-de-seguir.js';
import { INSTANCIA_SUPERIOR } from './instancia.js';

/**
 * Which acts of a lawsuit are news. Its sources tell each act in words of their own, days or weeks apart. A new row is
 * withheld only where another source has told that very act, and each act told stands for one row alone.
 */

/** A row of what a source shows. */
export interface Ato {
  /** By which its source's rows are known again. */
  readonly id: string;
  readonly data: string;
  readonly nome: string;
  readonly fonte: string;
  /** The court's own page shows it. */
  readonly oficial?: boolean;
  /** The instance, where the source tells it. */
  readonly grau?: string;
}

/** An act of another instance than the one in which the lawsuit began, which the number's last digits tell. */
export const deRecurso = (numero: string, ato: Pick<Ato, 'grau'>): boolean =>
  INSTANCIA_SUPERIOR.test(ato.grau ?? '') && !numero.endsWith('0000');

const SISTEMAS = /e-SAJ|eproc|PJe|Projudi/;

/**
 * Who shows a row. All readings of the court's page are one, by whatever way, until the lawsuit moves to another of the
 * court's systems; each instance has a page of its own. Any other source tells all instances at once.
 */
export function quemMostra(numero: string, ato: Ato): string {
  if (!ato.oficial) return ato.fonte;
  const sistema = SISTEMAS.exec(ato.fonte)?.[0];
  return `tribunal${sistema ? ` ${sistema}` : ''}${deRecurso(numero, ato) ? ' recurso' : ''}`;
}

const dia = (data: string): string => data.slice(0, 10);

/** The act by which the page that a lawsuit leaves says that it goes on in another system of its court. */
const mudou = ({ fonte, nome, oficial }: Ato): boolean =>
  Boolean(oficial) && /\bmigra[dcç]|\beproc\b/i.test(nome) && !/eproc/.test(fonte);
/** Until then the new system's page tells the same acts in other words; from that day on each may have acts of its own. */
const mudouEm = (pagina: readonly Ato[]): string => maiorTexto(...pagina.filter(mudou).map(({ data }) => dia(data)));

/** The last of some dates, whose order is that of their characters; empty when there are none. */
export const maiorTexto = (...datas: readonly string[]): string =>
  datas.reduce((maior, data) => (ordemDeTexto(data, maior) > 0 ? data : maior), '');

/**
 * For sorting acts, the newest first: by the day. Court pages tell no hour, and list the acts of a day in their order,
 * which sources with an hour must not come between.
 */
export const maisNovoPrimeiro = (a: { data: string }, b: { data: string }): number => ordemDeTexto(fim(b), fim(a));
const fim = ({ data }: { data: string }): string => (data.length === 10 ? `${data}~` : data);

/** In the first hours of a day in UTC it is still the evening before in Brazil, and courts send either time. */
const MADRUGADA = /T0[0-2]:(?!00:00).*Z$/;

/** Where an act may meet its like: its day, or either of two, in its instance. */
function lugaresDe(numero: string, ato: Ato): string[] {
  const { data } = ato;
  const instancia = deRecurso(numero, ato) ? ' recurso' : '';
  const lugar = dia(data) + instancia;
  if (data.length === 10 || !MADRUGADA.test(data)) return [lugar];
  return [lugar, new Date(Date.parse(dia(data)) - 1).toISOString().slice(0, 10) + instancia];
}

/** National names that tell little, in the words of the courts' pages. */
const NAS_PAGINAS: Readonly<Record<string, string>> = {
  'mero expediente': 'despacho',
  documento: 'juntada juntado',
  peticao: 'peticao contestacao replica contrarrazoes embargos apelacao recurso juntada juntado',
  'outras decisoes': 'decisao decisoes',
  remessa: 'remetidos',
  definitivo: 'arquivado baixa definitiva',
  confirmada: 'confirmada ciencia',
  'decurso de prazo': 'decurso decorrido prazo',
  'disponibilizacao no diario da justica eletronico': 'disponibilizado remetido',
  'expedicao de documento': 'expedicao expedido emitida certidao',
};

interface Nome {
  inteiro: string;
  vago: boolean;
  /** Long words without their endings: "procedência" and "procedente" are one. */
  raizes: readonly string[];
}

/** Few names occur in all lawsuits, and taking one apart is slow. */
const lembrados = new Map<string, Nome>();
/** These words stand in acts of any kind. */
const SEM_SENTIDO = /\b(?:process(?:o|os|ual|uais)|procedimentos?|expedientes?)\b/g;
const MAX_LEMBRADOS = 5000;

function nomeDe({ nome }: Ato): Nome {
  const lembrado = lembrados.get(nome);
  if (lembrado) return lembrado;
  const inteiro = nomeComparavel(nome);
  const nasPaginas = NAS_PAGINAS[inteiro];
  const palavras = (nasPaginas ?? inteiro).replace(SEM_SENTIDO, '').match(/[a-z]{5,}/g) ?? [];
  const raizes = palavras.map((palavra) => palavra.slice(0, 6));
  const lido = { inteiro, vago: nasPaginas !== undefined, raizes: [...new Set(raizes)] };
  if (lembrados.size >= MAX_LEMBRADOS) lembrados.clear();
  lembrados.set(nome, lido);
  return lido;
}

/** How much alike two names are: by the long words that they share. A name that tells little comes after all others. */
function semelhanca(um: Nome, outro: Nome): number {
  if (um.inteiro === outro.inteiro) return Number.POSITIVE_INFINITY;
  let comuns = 0;
  for (const raiz of um.raizes) if (outro.raizes.includes(raiz)) comuns++;
  return um.vago || outro.vago ? comuns / 10 : comuns;
}

function agrupar<A extends Ato>(atos: readonly A[], chavesDe: (ato: A) => readonly string[]): Map<string, A[]> {
  const grupos = new Map<string, A[]>();
  for (const ato of atos) {
    for (const chave of chavesDe(ato)) {
      const grupo = grupos.get(chave);
      if (grupo) grupo.push(ato);
      else grupos.set(chave, [ato]);
    }
  }
  return grupos;
}

/**
 * The rows of one source that another has as well, in its own words: acts of one day and instance, those most alike first,
 * each standing for one alone. Where it has all that happened on a day, what is left of it stands for the acts that
 * `resta` tells.
 */
function comPar<A extends Ato>(
  numero: string,
  atos: readonly A[],
  outros: ReadonlyMap<string, readonly A[]>,
  resta: (ato: A) => boolean,
): Set<A> {
  const pares: { ato: A; outro: A; iguais: number }[] = [];
  for (const ato of atos) {
    for (const outro of lugaresDe(numero, ato).flatMap((lugar) => outros.get(lugar) ?? [])) {
      const iguais = semelhanca(nomeDe(ato), nomeDe(outro));
      if (iguais || resta(ato)) pares.push({ ato, outro, iguais });
    }
  }
  pares.sort((a, b) => (a.iguais === b.iguais ? 0 : b.iguais - a.iguais));
  const achados = new Set<A>();
  const usados = new Set<A>();
  for (const { ato, outro } of pares) {
    if (achados.has(ato) || usados.has(outro)) continue;
    achados.add(ato);
    usados.add(outro);
  }
  return achados;
}

interface Leitura<A> {
  numero: string;
  /** All rows that were known of the lawsuit, from all its sources. */
  conhecidos: readonly A[];
  /** What its sources show now, known or not. */
  lidos: readonly A[];
  /** When each source last showed any, by `quemMostra`: before this reading. */
  respostas: Readonly<Record<string, string>>;
  /** Since when the office follows it. */
  seguidoEm: string;
  /** Since when the first answer of another page of its court may have news, where that is later. */
  outraPaginaDesde?: string;
  /** Its sources answer one after another for the first time: all of them tell how things stood. */
  primeiraVolta?: boolean;
  agora: string;
}

/**
 * What of a reading is news. The first answer of a source since the office follows the lawsuit tells how things stood: new
 * is what came since. What is later than all that the others had told is new as well, but neither in the lawsuit's first
 * update nor on its court's second page. From then on, whatever a source adds is new, unless it only reaches further back.
 * A new row is withheld where another source has the act: of that day and instance, the most alike first, each for one row
 * alone. From before a move to another system, its page tells the old one's acts, whatever their names.
 */
export function atosNovos<A extends Ato>(leitura: Leitura<A>): A[] {
  const { numero, conhecidos, lidos, respostas, agora } = leitura;
  // A moment in the future was a wrong clock's: then any earlier answer counts.
  const seguidoEm = leitura.seguidoEm <= agora ? leitura.seguidoEm : '';
  const desdeODia = diaDoCarimbo(seguidoEm);
  // A search of that very day, too, has told how things stood.
  const respondeu = (em = '') => em !== '' && diaDoCarimbo(em) >= desdeODia;
  const ids = new Set(conhecidos.map(({ id }) => id));
  const ineditos = agrupar(
    lidos.filter(({ id }) => !ids.has(id)),
    (ato) => [quemMostra(numero, ato)],
  );
  if (!ineditos.size) return [];
  const fontes = agrupar(conhecidos, (ato) => [quemMostra(numero, ato)]);
  const outraRespondeu = !leitura.primeiraVolta && Object.values(respostas).some(respondeu);
  // A hearing may stand there under its own day, months ahead.
  const hoje = diaDoCarimbo(agora);
  const ultimo = maiorTexto(...conhecidos.map(({ data }) => dia(data)).filter((data) => data <= hoje));

  const novos = new Set<A>();
  // Of two sources that are read at once, the court's page tells.
  const naOrdem = [...ineditos].sort(([, [a]], [, [b]]) => Number(b?.oficial ?? false) - Number(a?.oficial ?? false));
  for (const [fonte, linhas] of naOrdem) {
    const antes = fontes.get(fonte) ?? [];
    const inicio = dia(antes.reduce((menor, { data }) => (data && data < menor ? data : menor), antes[0]?.data ?? ''));
    // Of the oldest day that a part of the list had shown, the whole list may have more.
    const tinhaParte = inicio < desdeODia && linhas.some(({ data }) => data && dia(data) < inicio);
    // The lawsuit moved to another system of its court, or went up on appeal.
    const outraPagina = linhas[0]?.oficial && [...fontes].some(([outra, [ato]]) => outra !== fonte && ato?.oficial);
    const jaRespondeu = respondeu(respostas[fonte]);
    const desde = outraPagina && !respostas[fonte] ? maiorTexto(seguidoEm, leitura.outraPaginaDesde ?? '') : seguidoEm;
    const candidatos = linhas.filter(({ data }) => {
      const desdeOInicio = !data || dia(data) > inicio || (dia(data) === inicio && !tinhaParte);
      if (jaRespondeu && desdeOInicio) return true;
      if (depoisDeSeguir(data, desde || agora, agora)) return true;
      return !respostas[fonte] && !outraPagina && outraRespondeu && ultimo !== '' && dia(data) > ultimo;
    });
    const todas = [...antes, ...linhas];
    const lugares = (ato: A) => lugaresDe(numero, ato);
    const comNovos = new Set(candidatos.flatMap(lugares));
    const daqueles = todas.filter((ato) => lugares(ato).some((lugar) => comNovos.has(lugar)));
    const contados = Array.from(fontes, ([outra, dela]) => {
      if (outra === fonte) return new Set<A>();
      // A page that wasn't read since the lawsuit left it doesn't say so yet.
      const deixouEm = mudouEm(dela) || (respostas[fonte] ? '' : maiorTexto(...dela.map(({ data }) => dia(data))));
      const saida = outraPagina && dela[0]?.oficial ? deixouEm : '';
      return comPar(numero, daqueles, agrupar(dela, lugares), ({ data }) => dia(data) < saida);
    });
    for (const ato of candidatos) if (!contados.some((dela) => dela.has(ato))) novos.add(ato);
    fontes.set(fonte, todas);
  }
  return lidos.filter((ato) => novos.has(ato));
}

/**
 * What the screens show, of acts that begin with the newest. What the court's page tells isn't there a second time in the
 * words of other sources, nor in those of the system that the lawsuit has left, once the page was read after that day.
 */
export function semRepetidos<A extends Ato>(numero: string, atos: readonly A[], paginaLidaEm: string): readonly A[] {
  const daPagina = atos.filter(({ oficial, data }) => oficial && dia(data) < paginaLidaEm);
  if (!daPagina.length) return atos;
  const lugares = (ato: A) => lugaresDe(numero, ato);
  const repetidos = new Set<A>();
  const paginas = [...agrupar(daPagina, (ato) => [quemMostra(numero, ato)]).values()];
  // Lawsuits go to eproc, and none comes back. The page that one has left may go on for some days.
  const foraDoEproc = ([ato]: readonly A[]) => Number(!/eproc/.test(ato!.fonte));
  const [atual = [], ...deixadas] = paginas.sort((a, b) => foraDoEproc(a) - foraDoEproc(b));
  const mostradas = [...atual];
  for (const pagina of deixadas) {
    const saida = mudouEm(pagina) || '9';
    const contado = (ato: A) => dia(ato.data) < saida || mudou(ato);
    for (const ato of comPar(numero, pagina, agrupar(mostradas, lugares), contado)) repetidos.add(ato);
    mostradas.push(...pagina.filter((ato) => !repetidos.has(ato)));
  }
  const porLugar = agrupar(mostradas, lugares);
  const outras = agrupar(
    atos.filter(({ oficial }) => !oficial),
    ({ fonte }) => [fonte],
  );
  for (const dela of outras.values()) {
    for (const ato of comPar(numero, dela, porLugar, (ato) => nomeDe(ato).vago)) repetidos.add(ato);
  }
  return atos.filter((ato) => !repetidos.has(ato));
}

/** Later than this after its day, nothing appears in the gazette for the first time: it is older history. */
const ATRASO_DO_DIARIO_MS = 30 * 86_400_000;

/**
 * What of the gazette's answer is news, of what wasn't known. Once it has answered for the lawsuit, whatever it adds is;
 * until then what came after the office began to follow it. Nobody can say that an entry without a date is old.
 */
export function publicacoesNovas<P extends { data: string }>(
  ineditas: readonly P[],
  { respondeuEm, seguidoEm, agora }: { respondeuEm: string; seguidoEm: string; agora: string },
): P[] {
  // A moment in the future was a wrong clock's.
  const ultimo = maiorTexto(...[respondeuEm, seguidoEm].filter((momento) => momento <= agora)) || agora;
  const desde = diaDoCarimbo(new Date(Date.parse(ultimo) - ATRASO_DO_DIARIO_MS).toISOString());
  return ineditas.filter(
    ({ data }) =>
      !/^\d{4}-\d\d-\d\d/.test(data) || (respondeuEm ? data >= desde : depoisDeSeguir(data, seguidoEm, agora)),
  );
}
