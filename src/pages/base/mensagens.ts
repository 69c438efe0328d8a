import { comPonto } from '../../shared/escrita.js';
import { limparErro, mensagemDe } from '../../shared/texto.js';
import { $, btn, el } from './elementos.js';

let esconder: ReturnType<typeof setTimeout> | undefined;

/** Removes the page's one status line. */
export function esconderAviso(): void {
  clearTimeout(esconder);
  const linha = $('aviso');
  if (linha) linha.hidden = true;
}

/** The topmost dialog, or the page: what lies behind a dialog is out of reach. */
export const camadaDeCima = (): Element =>
  [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.querySelector('main')!;

/**
 * Takes what the page says to where it can be reached. That a dialog has closed is told late: what was shown since then
 * stays, and so does the success that closed it.
 */
export function moverAviso(): void {
  const camada = camadaDeCima();
  const recados = $('recados');
  if (recados && recados.parentElement !== camada) camada.append(recados);
  const linha = $('aviso');
  if (!linha || linha.closest('dialog, main') === camada) return;
  const emDialogo = camada instanceof HTMLDialogElement;
  if (emDialogo || linha.getAttribute('role') !== 'status') esconderAviso();
  if (emDialogo) camada.querySelector('.corpo')!.before(linha);
  else camada.append(linha);
}

/** What is read of a failure. The page's own faults speak English, of things that its user can't see. */
export function emPalavras(falha: unknown): string {
  if (!(falha instanceof TypeError)) return comPonto(limparErro(mensagemDe(falha)));
  console.error(falha);
  return 'Algo inesperado impediu isto. Tente de novo; se continuar, feche o Vestorin e abra-o outra vez.';
}

let socorro: () => Promise<HTMLElement | undefined> = async () => undefined;

/** What a panel can offer beside an error that is only there because of something else. */
export function oferecerNoErro(botao: typeof socorro): void {
  socorro = botao;
}

/** What its second sentence asks for would be told to nobody who has just looked at the telephone. */
export const pedeAlgo = (mensagem: string): boolean =>
  /(?:\p{Ll}{3}|\p{Lu}{2}|[\d”)])\. [\p{Lu}\d“].*\.$/u.test(mensagem);

/**
 * Shows one line; an error, and whatever says more than that something is done, stays until it is closed, replaced, or
 * left behind by a navigation. `volta` takes back what it tells of.
 */
export function toast(mensagem: unknown, erro = false, volta?: HTMLElement): void {
  const linha = $('aviso');
  if (!linha) return;
  moverAviso();
  clearTimeout(esconder);
  const fechar = btn('✕', esconderAviso, 'small');
  fechar.setAttribute('aria-label', 'Fechar mensagem');
  const texto = emPalavras(mensagem);
  linha.replaceChildren(el('span', texto), ...(volta ? [volta] : []), fechar);
  linha.setAttribute('role', erro ? 'alert' : 'status');
  linha.className = erro ? 'toast erro' : 'toast';
  linha.hidden = false;
  if (erro) void socorro().then((botao) => botao && linha.contains(fechar) && fechar.before(botao));
  else if (volta || !pedeAlgo(texto)) esconder = setTimeout(esconderAviso, volta ? 15_000 : 5000);
}

/** Puts a text on the clipboard, or says how else to take it along. */
export const copiarTexto = (texto: string, aoCopiar: () => void): Promise<void> =>
  navigator.clipboard
    .writeText(texto)
    .then(aoCopiar, () => toast('Não foi possível copiar. Selecione o texto e use Ctrl+C.', true));

const LEVADA = 'vestorin-mensagem';

/** Shows a line on a page that is about to go to the panel, which shows it again: nobody reads that fast. */
export function toastDeSaida(mensagem: string, erro = false): void {
  toast(mensagem, erro);
  sessionStorage.setItem(LEVADA, JSON.stringify([mensagem, erro]));
}

export function mostrarMensagemLevada(): void {
  const levada = sessionStorage.getItem(LEVADA);
  if (!levada) return;
  sessionStorage.removeItem(LEVADA);
  const [mensagem, erro] = JSON.parse(levada);
  toast(mensagem, erro);
}

const ABERTA = 'vestorin-pagina-aberta';

/** Says so when the page that stood here died with its process: whoever leaves a page takes this mark along. */
export function avisarQueda(): void {
  const caiu = sessionStorage.getItem(ABERTA) !== null;
  sessionStorage.setItem(ABERTA, '');
  addEventListener('pagehide', () => sessionStorage.removeItem(ABERTA));
  if (caiu) toastDeSaida('Esta página parou e foi aberta de novo. Confira o que você estava preenchendo.', true);
}

/** Runs an action and shows its failure, whatever it is, as an error line; an earlier one has had its time. */
export async function tentar(acao: () => unknown): Promise<void> {
  esconderAviso();
  try {
    await acao();
  } catch (erro) {
    toast(erro, true);
  }
}

/** Runs an action while its controls rest, then gives the focus back to the one that had it. */
export async function ocupar(controles: HTMLFieldSetElement | HTMLButtonElement, acao: () => unknown): Promise<void> {
  const foco = document.activeElement;
  const devolver = () => document.activeElement === document.body && foco instanceof HTMLElement && foco.focus();
  controles.disabled = true;
  await tentar(acao);
  controles.disabled = false;
  devolver();
  // A dialog that came of it finds nothing to give the focus back to.
  const dialogo = document.activeElement?.closest('dialog');
  if (dialogo && !dialogo.contains(foco)) dialogo.addEventListener('close', devolver);
}
