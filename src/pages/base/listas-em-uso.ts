import { btn } from './elementos.js';
import { recado } from './recados.js';

/**
 * Lists are drawn anew while people work in them, and a press must do what was meant:
 *
 * - News waits while somebody points at a list or stands in one with the keyboard (`redesenhar`). Any list counts: one
 *   that grows pushes the next one down.
 * - It waits for a hand that aims. One that hasn't moved for a minute, or whose user has just come back or waits for what
 *   he asked for (`aPedido`), aims only at a button; after five minutes nobody is there.
 * - What has to be drawn under a pointer takes no press that was on its way to another row.
 * - The row in which something was pressed rests until what came of it is in sight (`ocuparLinha`).
 * - The keyboard stays at its row (`comFoco`).
 *
 * A list carries `data-lista`, its rows `data-id`. `tab` and `desenharColunas` see to it.
 */

const ENTRE_OLHADAS_MS = 200;
/** A hand comes back to the same spot where nothing seems to happen. */
const DEPOIS_DO_TOQUE_MS = 2000;
const MAO_PARADA_MS = 60_000;
/** Whoever ends his last deadline leaves the pointer there, at the button of the next. */
const NINGUEM_MS = 300_000;
/** So long a press is on its way, whatever its user sees meanwhile. */
const A_CAMINHO_MS = 400;
/** What was changed on the page that he comes from is read anew first, also over a slow line. */
const DEPOIS_DA_VOLTA_MS = 5000;
/** How far down what is said above the page may reach: scrolled, a list lies below it. */
const ALTURA_DOS_RECADOS = 70;

/**
 * What its user has in his hand. A pointer that has just answered a dialog points at nothing, nor does a finger soon after
 * it was lifted; and a click leaves a focus behind.
 */
let mao: 'mouse' | 'pen' | 'touch' | 'teclado' | 'nada' = 'mouse';
let ponteiro: PointerEvent | undefined;
let mexeuEm = 0;
let apertouEm = 0;
let voltouEm = Number.NEGATIVE_INFINITY;
/** The rest of rows that came while nobody was there: he sees them only now. */
const repousos: Animation[] = [];
function notarMao(evento: Event): void {
  mexeuEm = evento.timeStamp;
  for (const repouso of repousos.splice(0)) repouso.play();
  if (evento instanceof PointerEvent) {
    if (evento.type === 'pointerdown') apertouEm = mexeuEm;
    ponteiro = evento;
    mao = evento.pointerType as typeof mao;
  } else if (evento.type === 'close') mao = 'nada';
  // Whoever goes to another window with Alt+Tab comes back to where he pointed.
  else if (evento instanceof KeyboardEvent && !evento.altKey && !evento.ctrlKey && !evento.metaKey) mao = 'teclado';
}
// Rules that stand beside a form are tried without a page.
for (const tipo of ['pointermove', 'pointerdown', 'wheel', 'keydown', 'close'])
  globalThis.document?.addEventListener(tipo, notarMao, { capture: true, passive: true });
globalThis.window?.addEventListener('popstate', ({ timeStamp }) => {
  voltouEm = timeStamp;
});

const ha = (momento: number): number => performance.now() - momento;
const comDialogo = (): boolean => document.querySelector('dialog:modal') !== null;

function tocada({ target, timeStamp }: PointerEvent): boolean {
  const lista = (target as Element).closest('[data-lista]');
  return performance.now() - timeStamp < DEPOIS_DO_TOQUE_MS && Boolean(lista?.checkVisibility());
}

/** What a press would do to another row, once the list has moved; a link only leads to another page. */
const BOTAO_APONTADO = ':is([data-lista], .recados) :is(button:not([role="link"]):hover, select:hover, select:open)';
/** The choices of an open select lie over the page, and the pointer is in them. */
const LISTA_APONTADA = '[data-lista]:hover, [data-lista] :is(select:open), .recados:hover';

/** `pedido` is what its user waits for. */
function emUso(pedido = false): boolean {
  if (comDialogo()) return true;
  if (document.hidden || mao === 'nada' || ha(mexeuEm) > NINGUEM_MS) return false;
  const voltou = voltouEm > apertouEm && ha(voltouEm) < DEPOIS_DA_VOLTA_MS;
  // The pointer lies where it was on the page before.
  if (voltou && voltouEm > mexeuEm) return false;
  if (mao === 'touch') return tocada(ponteiro!);
  // One that moves may be on its way to a button.
  const soBotao =
    ha(mexeuEm) > A_CAMINHO_MS &&
    (voltou || ha(mexeuEm) > MAO_PARADA_MS || (pedido && ha(apertouEm) > DEPOIS_DO_TOQUE_MS));
  // At a button the keyboard stays, wherever its row goes.
  const emFoco = soBotao ? '[data-lista] :focus:not(button)' : '[data-lista] :focus';
  const apontado = soBotao ? BOTAO_APONTADO : LISTA_APONTADA;
  return document.querySelector(mao === 'teclado' ? emFoco : apontado) !== null;
}

const linhaDe = (parte: Element | null) => parte?.closest<HTMLElement>('[data-lista] [data-id]');
/** When rows came to where a button of another one had been, by their ids. */
const chegaram = new Map<string | undefined, number>();

/** Draws; such rows take no press for a moment. The keyboard stays there, and a press that comes later counts. */
function semTrocar(desenhar: () => unknown): void {
  const botoes = [...document.querySelectorAll('[data-lista] :is(button:not([role="link"]), select)')].map((botao) => {
    const { x, y, width, height } = botao.getBoundingClientRect();
    const meio = [x + width / 2, y + height / 2] as const;
    // Where a list scrolls, its button may lie out of sight, and another list there.
    return { meio, linha: linhaDe(document.elementFromPoint(...meio)) ?? linhaDe(botao) };
  });
  desenhar();
  // They rest by the clock of what is shown.
  const agora = Number(document.timeline.currentTime);
  for (const { meio, linha } of botoes) {
    const nova = linhaDe(document.elementFromPoint(...meio));
    if (nova && nova.dataset.id !== linha?.dataset.id) chegaram.set(nova.dataset.id, agora);
  }
  // A finger was left at no button: it comes to what its user sees.
  const ausente = mao !== 'touch' && ha(mexeuEm) > NINGUEM_MS;
  for (const repouso of repousos.splice(0)) repouso.cancel();
  // Drawn once more meanwhile, it is another element.
  for (const linha of document.querySelectorAll<HTMLElement>('[data-lista] [data-id]')) {
    const em = chegaram.get(linha.dataset.id) ?? Number.NEGATIVE_INFINITY;
    const falta = A_CAMINHO_MS - (ausente && em > mexeuEm ? 0 : agora - em);
    if (falta <= 0) continue;
    // Only after a layout, which `orphans` asks for, does the browser see what is under a still pointer.
    const repouso = linha.animate({ pointerEvents: ['none', 'none'], orphans: [1, 1] }, falta);
    if (!ausente) continue;
    repouso.pause();
    repousos.push(repouso);
  }
}

/** How many are drawing something without waiting. */
let semEspera = 0;

/** Draws at once what its user has asked for: whoever sends a form points at the form, not at a row. */
export async function semEsperar(acao: () => unknown): Promise<void> {
  semEspera++;
  try {
    await acao();
  } finally {
    semEspera--;
  }
}

/** How many are bringing what their user waits for. */
let pedidos = 0;

/** Draws what its user has asked for in a list as soon as he aims at no button there: he may have gone on meanwhile. */
export async function aPedido(acao: () => unknown): Promise<void> {
  pedidos++;
  try {
    await acao();
  } finally {
    pedidos--;
  }
}

/** How to draw what has changed, by its place, and whether its user waits for it. */
const esperam = new Map<HTMLElement, { desenhar: () => unknown; pedido: boolean }>();
let relogio: ReturnType<typeof setInterval> | undefined;
/** Whether a line above the page says that something waits. */
let anunciado = false;

/** What each place showed when it was last drawn. */
const mostrados = new WeakMap<HTMLElement, unknown>();

/**
 * Draws a place anew, as soon as nobody is in a list. `dados` is what it shows, where it is read more often than it changes:
 * the same as before is no news for whoever is there.
 */
export function redesenhar(lugar: HTMLElement, desenhar: () => unknown, dados?: unknown): void {
  // Thousands of records are compared only where somebody would be held up by them.
  const igual = () => dados !== undefined && JSON.stringify(dados) === JSON.stringify(mostrados.get(lugar));
  if (!semEspera && !pedidos && emUso() && igual()) return;
  mostrados.set(lugar, dados);
  esperam.set(lugar, { desenhar, pedido: pedidos > 0 || Boolean(esperam.get(lugar)?.pedido) });
  if (semEspera) desenharEstes([lugar]);
  else olhar();
}

/** The same at once, for what its user looks for, for a new day, and for what was still empty. */
export function redesenharJa(...pedido: Parameters<typeof redesenhar>): void {
  semEsperar(() => redesenhar(...pedido));
}

/** Dialogs close, windows are left, lists go with their page: no single event tells of it. */
function olhar(): void {
  const [espera, esperaPedido] = [emUso(), emUso(true)];
  // Where nobody sees it, nothing moves.
  const livres = [...esperam].filter(
    ([lugar, { pedido }]) => !(pedido ? esperaPedido : espera) || !lugar.isConnected || !lugar.checkVisibility(),
  );
  desenharEstes(livres.map(([lugar]) => lugar));
}

/** Draws these places, and says whether others still wait. */
function desenharEstes(lugares: readonly HTMLElement[]): void {
  const desenhar = () => {
    for (const lugar of lugares) {
      const espera = esperam.get(lugar);
      esperam.delete(lugar);
      espera?.desenhar();
    }
    for (const [id, linha] of pressionadas) if (linha && !aguarda(linha)) pressionadas.delete(id);
    descansar();
  };
  if (lugares.length) semTrocar(() => comFoco(desenhar));
  if (esperam.size) relogio ??= setInterval(olhar, ENTRE_OLHADAS_MS);
  else {
    clearInterval(relogio);
    relogio = undefined;
  }
  // Behind a dialog nobody can look at it; nor does it come between a pointer and its row.
  const entrePonteiroELinha = () =>
    ponteiro && ponteiro.clientY < ALTURA_DOS_RECADOS && document.querySelector('[data-lista]:hover');
  anunciado = esperam.size > 0 && !comDialogo() && (anunciado || !entrePonteiroELinha());
  const mostrar = btn('Mostrar', () => desenharEstes([...esperam.keys()]));
  recado('lista', ...(anunciado ? ['Há novidades', mostrar] : []));
}

/** The rows in which something was pressed, by their ids; once the answer is there, the row that still waits for it. */
const pressionadas = new Map<string, HTMLElement | undefined>();
const aguarda = (linha: HTMLElement): boolean => [...esperam.keys()].some((lugar) => lugar.contains(linha));

function descansar(): void {
  for (const linha of document.querySelectorAll<HTMLElement>('[data-id]')) {
    linha.inert = pressionadas.has(linha.dataset.id!);
  }
}

/** Runs what was pressed in a row, which rests until it is drawn anew. Refused, it can be pressed again. */
export async function ocuparLinha(linha: HTMLElement, acao: () => unknown): Promise<void> {
  const { id = '' } = linha.dataset;
  perdido = document.querySelector(':focus-visible') ? focoAtual() : undefined;
  pressionadas.set(id, undefined);
  descansar();
  let feita = false;
  try {
    await acao();
    feita = true;
  } finally {
    if (feita && aguarda(linha)) pressionadas.set(id, linha);
    else comFoco(() => pressionadas.delete(id) && descansar());
  }
}

interface Foco {
  /** What the control is called that has it. */
  nome: string | null;
  lista?: Element | null;
  /** Its row, followed by those that may take its place: the next ones, then the ones before. */
  linhas: readonly (string | undefined)[];
}

/** Where the keyboard stood in a row that rests: the browser takes it away from there. */
let perdido: Foco | undefined;
globalThis.document?.addEventListener('focusin', () => {
  perdido = undefined;
});

const nomeDe = (controle: Element): string | null => controle.ariaLabel ?? controle.textContent;

export function focoAtual(): Foco | undefined {
  const controle = document.activeElement;
  if (!controle || controle === document.body) return perdido;
  const linha = controle.closest<HTMLElement>('[data-id]');
  const lista = linha?.closest('[data-lista]') ?? linha?.parentElement;
  const todas = [...(lista?.querySelectorAll<HTMLElement>('[data-id]') ?? [])];
  const vez = linha ? todas.indexOf(linha) : 0;
  const linhas = [...todas.slice(vez), ...todas.slice(0, vez).reverse()].map(({ dataset }) => dataset.id);
  return { nome: nomeDe(controle), lista, linhas };
}

/**
 * The same button of the same row. Where either is gone, the keyboard stops at a row's title: Enter must not do there
 * what was meant for another one.
 */
export function refeito({ nome, lista, linhas }: Foco): HTMLElement | undefined {
  const mesmoEm = (controles: readonly HTMLElement[]) => {
    const [mesmo, ...outros] = controles.filter((controle) => nomeDe(controle) === nome);
    return outros.length ? undefined : mesmo;
  };
  const em = (lugar: ParentNode) => [...lugar.querySelectorAll<HTMLElement>('button, select, summary')];
  if (!linhas.length) return mesmoEm(em(document).filter((controle) => !controle.closest('[data-id]')));
  const lugar = lista?.isConnected ? lista : document;
  const vistas = [...lugar.querySelectorAll<HTMLElement>('[data-id]')].filter((uma) => uma.checkVisibility());
  const novas = new Map(vistas.map((uma) => [uma.dataset.id, uma]));
  const linha = novas.get(linhas.find((id) => novas.has(id)));
  const mesmo = linha?.dataset.id === linhas[0] ? mesmoEm(em(linha!)) : undefined;
  const titulo = linha?.querySelector<HTMLElement>('.principal') ?? linha;
  if (titulo && titulo.tabIndex < 0) titulo.tabIndex = -1;
  return mesmo ?? titulo;
}

/** Draws something anew around whoever stands in it with the keyboard. */
export function comFoco(desenhar: () => unknown): void {
  const foco = focoAtual();
  desenhar();
  if (!foco || document.activeElement !== document.body) return;
  const novo = refeito(foco);
  // A row that rests takes him back later.
  if (pressionadas.has(novo?.closest<HTMLElement>('[data-id]')?.dataset.id ?? '')) return;
  novo?.focus({ preventScroll: true });
}
