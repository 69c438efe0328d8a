/*
 * Reads the lawsuit named by the page's `id` parameter and fills every element marked with
 * `data-campo`.
 */
import { nomeDaArea } from '../../shared/areas.js';
import { comoTexto } from '../../shared/texto.js';
import { fmtDate, rotulo } from '../base/formatos.js';

const idDaPagina = new URLSearchParams(location.search).get('id');
async function lerProcesso(id) {
  const processos = await vestorin.listarProcessos();
  // The address gives the id as text, hence the conversion before comparing.
  return processos.find((processo) => String(processo.id) === id);
}
const numeroCompleto = (processo) => rotulo(processo) + (processo.numero ? ` | CNJ: ${processo.numero}` : '');
function mostrarDados(processo) {
  const textos = {
    ...processo,
    numero: numeroCompleto(processo),
    area: nomeDaArea(processo.area),
    abertura: fmtDate(processo.abertura),
  };
  for (const lugar of document.querySelectorAll('[data-campo]')) {
    lugar.textContent = comoTexto(textos[lugar.dataset.campo ?? '']) || '-';
  }
}

export { idDaPagina, lerProcesso, mostrarDados };
