/** Puts a page on the window's way back, once: whoever asks for the page that he sees goes nowhere. */
export function seguirPara(endereco: string): void {
  const outra = new URL(endereco, location.href).href !== location.href;
  history[outra ? 'pushState' : 'replaceState'](null, '', endereco);
}

/** Answers how to find out whether its user is still where he was, and has opened no dialog there. */
export function aindaAqui(): () => boolean {
  const { key } = navigation.currentEntry!;
  return () => key === navigation.currentEntry!.key && !document.querySelector('dialog:modal');
}

/** Whether the window's Back leads to this address: the way back to a list then shows it as it was left. */
export const veioDe = (endereco: string): boolean =>
  navigation.entries()[navigation.currentEntry!.index - 1]?.url === new URL(endereco, location.href).href;

/** Something that its user has begun to write. */
interface Preenchido {
  /** Whether there is anything that would be lost. */
  comecado(): boolean;
  perguntar(): Promise<boolean>;
  /** Lets go of it: its user goes elsewhere. */
  largar(): void;
  /** It is lost only with the window or the session: other pages find it again. */
  daJanela?: true;
}

const preenchidos = new Set<Preenchido>();
const comecados = (fechando: boolean) => [...preenchidos].filter((um) => (fechando || !um.daJanela) && um.comecado());
/** The question that is open. */
let pergunta: Promise<boolean> | undefined;
/** On the way to another document of the same window. */
let seguindo = false;

/** Has whatever way leads out ask about it, until `fim`. */
export function guardarNaSaida(preenchido: Preenchido, fim = new AbortController().signal): void {
  if (!preenchidos.size) ouvirSaidas();
  preenchidos.add(preenchido);
  fim.addEventListener('abort', () => preenchidos.delete(preenchido));
}

/**
 * Asks before something that was typed goes, once for all of it. To be called by whatever puts another page in place of
 * this one, or ends the session; of ways to another document, Back and Forward the browser tells.
 */
export async function podeSair(fechando = false): Promise<boolean> {
  const seus = comecados(fechando);
  if (seus.length) {
    // That a dialog has closed is told late.
    if (pergunta && document.querySelector('[role="alertdialog"]:modal')) return false;
    const esta = seus.at(-1)!.perguntar();
    pergunta = esta;
    const pode = await esta;
    if (pergunta === esta) pergunta = undefined;
    if (!pode) return false;
  }
  // An empty dialog goes too: it belongs to its page.
  for (const um of preenchidos) if (fechando || !um.daJanela) um.largar();
  return true;
}

async function aoNavegar(evento: NavigateEvent): Promise<void> {
  const { navigationType: tipo, destination: destino } = evento;
  const volta = tipo === 'traverse';
  seguindo = !destino.sameDocument;
  if (!evento.cancelable || tipo === 'reload' || destino.sameDocument !== volta || !comecados(false).length) return;
  evento.preventDefault();
  seguindo = false;
  if (!(await podeSair())) return;
  if (volta) navigation.traverseTo(destino.key);
  else navigation.navigate(destino.url, { history: tipo });
}

/** For the window's own button and F5 the browser itself asks. */
function aoDescarregar(evento: Event): void {
  if (comecados(!seguindo).length) evento.preventDefault();
  // Such a way may be refused, and the page stays.
  seguindo = false;
}

function ouvirSaidas(): void {
  window.addEventListener('beforeunload', aoDescarregar);
  navigation.addEventListener('navigate', aoNavegar);
}
