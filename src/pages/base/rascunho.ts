import { confirmarDescarte, retrato } from './dialogo.js';

/** Asks before a link or the menu leads away from a form that somebody has begun to fill in. */
export function protegerRascunho(formulario: HTMLFormElement, signal?: AbortSignal) {
  let inicial = retrato(formulario);
  document.addEventListener(
    'click',
    async (evento) => {
      const saida = (evento.target as Element).closest<HTMLElement>('a[href], [data-page], #sairDaConta');
      if (!saida || retrato(formulario) === inicial) return;
      evento.preventDefault();
      evento.stopImmediatePropagation();
      if (!(await confirmarDescarte())) return;
      guardado();
      saida.click();
    },
    { capture: true, signal },
  );
  /** From here on the form holds nothing that could be lost. */
  function guardado(): void {
    inicial = retrato(formulario);
  }
  return guardado;
}
