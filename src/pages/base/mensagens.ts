import { limparErro, mensagemDe } from '../../shared/texto.js';
import { $, btn, el } from './elementos.js';

let esconder: ReturnType<typeof setTimeout> | undefined;

/** Removes the page's one status line. */
export function esconderAviso(): void {
  clearTimeout(esconder);
  const linha = $('aviso');
  if (linha) linha.hidden = true;
}

/** Shows one line; an error stays until it is closed, replaced, or left behind by a navigation. */
export function toast(mensagem: unknown, erro = false): void {
  const linha = $('aviso');
  if (!linha) return;
  clearTimeout(esconder);
  const fechar = btn('✕', esconderAviso, 'small');
  fechar.setAttribute('aria-label', 'Fechar mensagem');
  linha.replaceChildren(el('span', limparErro(mensagemDe(mensagem))), fechar);
  linha.setAttribute('role', erro ? 'alert' : 'status');
  linha.className = erro ? 'toast erro' : 'toast';
  linha.hidden = false;
  if (!erro) esconder = setTimeout(esconderAviso, 5000);
}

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

/** Runs an action and shows its failure, whatever it is, as an error line. */
export async function tentar(acao: () => unknown): Promise<void> {
  try {
    await acao();
  } catch (erro) {
    toast(erro, true);
  }
}

/** Runs an action while its controls rest, then gives the focus back to the one that had it. */
export async function ocupar(controles: HTMLFieldSetElement | HTMLButtonElement, acao: () => unknown): Promise<void> {
  const foco = document.activeElement;
  controles.disabled = true;
  await tentar(acao);
  controles.disabled = false;
  if (document.activeElement === document.body && foco instanceof HTMLElement) foco.focus();
}

/** Asks yes or no in a dialog of the page's own look; closing it means no. */
export function confirmar(pergunta: string, sim = 'Confirmar'): Promise<boolean> {
  const dialogo = el('dialog', undefined, 'pergunta');
  const formulario = el('form');
  formulario.method = 'dialog';
  const texto = el('p', pergunta, 'corpo');
  texto.id = 'perguntaTexto';
  const rodape = el('footer');
  const aceitar = el('button', sim, 'btn primary');
  aceitar.value = 'sim';
  rodape.append(
    btn('Cancelar', () => dialogo.close(), ''),
    aceitar,
  );
  formulario.append(texto, rodape);
  dialogo.append(formulario);
  dialogo.setAttribute('role', 'alertdialog');
  dialogo.setAttribute('aria-labelledby', texto.id);
  document.body.append(dialogo);
  dialogo.showModal();
  aceitar.focus();
  return new Promise((cumprir) => {
    dialogo.addEventListener('close', () => {
      dialogo.remove();
      cumprir(dialogo.returnValue === 'sim');
    });
  });
}
