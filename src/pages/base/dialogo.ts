import { $ } from './elementos.js';
import { esconderAviso, tentar } from './mensagens.js';

interface Envio {
  rotulo: string;
  acao(): Promise<void>;
}

/**
 * Fills the panel's one dialog and shows it; without `enviar` it has nothing to submit. Answers the function that
 * closes it, which does nothing once something else fills the dialog: an answer may come after the user went on.
 */
export function abrirDialogo(titulo: string, conteudo: HTMLElement, enviar?: Envio): () => void {
  const modal = $<HTMLDialogElement>('modal')!;
  const formulario = $<HTMLFormElement>('formModal')!;
  const campos = $('modalCampos')!;
  const botao = formulario.querySelector<HTMLButtonElement>('[type=submit]')!;
  const fechar = () => {
    if (conteudo.isConnected) modal.close();
  };

  $('modalTitulo')!.textContent = titulo;
  campos.replaceChildren(conteudo);
  botao.hidden = !enviar;
  botao.disabled = false;
  botao.textContent = enviar?.rotulo ?? '';
  $('fecharModal')!.onclick = fechar;
  $('cancelarModal')!.onclick = fechar;
  formulario.onsubmit = async (evento) => {
    evento.preventDefault();
    if (!enviar) return;
    botao.disabled = true;
    await tentar(enviar.acao);
    if (!conteudo.isConnected) return;
    botao.disabled = false;
    // A button that rests loses the focus.
    if (document.activeElement === document.body) botao.focus();
  };

  // The page behind an open dialog is out of reach, so the status line comes along.
  const aviso = $('aviso')!;
  esconderAviso();
  campos.before(aviso);
  modal.onclose = () => {
    if (!modal.open) $('conteudo')!.before(aviso);
  };
  modal.showModal();
  return fechar;
}
