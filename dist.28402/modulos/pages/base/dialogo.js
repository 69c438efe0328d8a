/*
 * Fills the page's one shared modal with new content and handlers, and returns a function that
 * closes it.
 */
import { $ } from './elementos.js';
import { esconderAviso, tentar } from './mensagens.js';

function abrirDialogo(titulo, conteudo, enviar) {
  const modal = $('modal');
  const formulario = $('formModal');
  const campos = $('modalCampos');
  const botao = formulario.querySelector('[type=submit]');
  const fechar = () => {
    // A close function kept from earlier content must not shut the dialog that replaced it.
    if (conteudo.isConnected) modal.close();
  };
  $('modalTitulo').textContent = titulo;
  campos.replaceChildren(conteudo);
  botao.hidden = !enviar;
  botao.disabled = false;
  botao.textContent = enviar?.rotulo ?? '';
  $('fecharModal').onclick = fechar;
  $('cancelarModal').onclick = fechar;
  formulario.onsubmit = async (evento) => {
    evento.preventDefault();
    if (!enviar) return;
    botao.disabled = true;
    await tentar(enviar.acao);
    // If other content took over during the action, the button now belongs to it.
    if (!conteudo.isConnected) return;
    botao.disabled = false;
    if (document.activeElement === document.body) botao.focus();
  };
  const aviso = $('aviso');
  esconderAviso();
  // Moved inside because a modal dialog makes the rest of the page inert.
  campos.before(aviso);
  modal.onclose = () => {
    if (!modal.open) $('conteudo').before(aviso);
  };
  modal.showModal();
  return fechar;
}

export { abrirDialogo };
