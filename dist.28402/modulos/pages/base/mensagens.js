/*
 * Shows messages in the page's single aviso line and asks yes-or-no questions in a dialog. A
 * success hides after five seconds, while an error stays until it is closed or replaced; both
 * share the esconder timer. Failed actions reach the line through tentar, which ocupar also relies
 * on.
 */
import { limparErro, mensagemDe } from '../../shared/texto.js';
import { $, btn, el } from './elementos.js';

let esconder;
function esconderAviso() {
  clearTimeout(esconder);
  const linha = $('aviso');
  if (linha) linha.hidden = true;
}
function toast(mensagem, erro = false) {
  const linha = $('aviso');
  if (!linha) return;
  // Cancels the previous message's timer, which would otherwise hide this one early.
  clearTimeout(esconder);
  const fechar = btn('✕', esconderAviso, 'small');
  fechar.setAttribute('aria-label', 'Fechar mensagem');
  linha.replaceChildren(el('span', limparErro(mensagemDe(mensagem))), fechar);
  linha.setAttribute('role', erro ? 'alert' : 'status');
  linha.className = erro ? 'toast erro' : 'toast';
  linha.hidden = false;
  if (!erro) esconder = setTimeout(esconderAviso, 5e3);
}
const LEVADA = 'vestorin-mensagem';
/**
 * For use just before leaving a page: the stored copy lets mostrarMensagemLevada repeat it on the
 * next one. Pass text, since an Error turns into an empty object in JSON.
 */
function toastDeSaida(mensagem, erro = false) {
  toast(mensagem, erro);
  sessionStorage.setItem(LEVADA, JSON.stringify([mensagem, erro]));
}
function mostrarMensagemLevada() {
  const levada = sessionStorage.getItem(LEVADA);
  if (!levada) return;
  // Removed before showing, so a reload does not repeat it.
  sessionStorage.removeItem(LEVADA);
  const [mensagem, erro] = JSON.parse(levada);
  toast(mensagem, erro);
}
/**
 * The promise fulfils even when the action fails, so callers can run their clean-up without a
 * finally.
 */
async function tentar(acao) {
  try {
    await acao();
  } catch (erro) {
    toast(erro, true);
  }
}
async function ocupar(controles, acao) {
  const foco = document.activeElement;
  controles.disabled = true;
  await tentar(acao);
  controles.disabled = false;
  // Disabling the controls can drop focus to the body; it is given back unless something else took
  // it.
  if (document.activeElement === document.body && foco instanceof HTMLElement) foco.focus();
}
function confirmar(pergunta, sim = 'Confirmar') {
  const dialogo = el('dialog', void 0, 'pergunta');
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
      // Submitting closes the dialog with the value sim. Cancelar and Escape leave returnValue
      // empty, so both resolve to false.
      cumprir(dialogo.returnValue === 'sim');
    });
  });
}

export { confirmar, esconderAviso, mostrarMensagemLevada, ocupar, tentar, toast, toastDeSaida };
