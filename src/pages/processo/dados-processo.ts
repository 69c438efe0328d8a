import { nomeDaArea } from '../../shared/areas.js';
import type { Processo } from '../../shared/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { fmtDate, rotulo } from '../base/formatos.js';

/** The lawsuit that the address of the page names. */
export const idDaPagina = new URLSearchParams(location.search).get('id');

export async function lerProcesso(id: string): Promise<Processo | undefined> {
  const processos = await vestorin.listarProcessos();
  return processos.find((processo) => String(processo.id) === id);
}

const numeroCompleto = (processo: Processo): string =>
  rotulo(processo) + (processo.numero ? ` | CNJ: ${processo.numero}` : '');

/** Writes a lawsuit into the places of the page that carry the names of its fields. */
export function mostrarDados(processo: Processo): void {
  const textos: Readonly<Record<string, unknown>> = {
    ...processo,
    numero: numeroCompleto(processo),
    area: nomeDaArea(processo.area),
    abertura: fmtDate(processo.abertura),
  };
  for (const lugar of document.querySelectorAll<HTMLElement>('[data-campo]')) {
    lugar.textContent = comoTexto(textos[lugar.dataset.campo ?? '']) || '-';
  }
}
