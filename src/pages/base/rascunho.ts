import { confirmarDescarte, retrato } from './dialogo.js';

/**
 * Asks before a link or the menu leads away from a form that somebody has begun to fill in. Answers the function that
 * says that what it holds now is safe.
 */
export function protegerRascunho(formulario: HTMLFormElement): () => void {
  const fim = new AbortController();
  let inicial = retrato(formulario);
  const guardado = () => {
    inicial = retrato(formulario);
  };
  async function aoSair(evento: Event): Promise<void> {
    if (!formulario.isConnected) return fim.abort();
    const saida = (evento.target as Element).closest<HTMLElement>('a[href], [data-page], #opcoesPerfil .btn');
    if (!saida || retrato(formulario) === inicial) return;
    evento.preventDefault();
    evento.stopImmediatePropagation();
    if (!(await confirmarDescarte())) return;
    guardado();
    saida.click();
  }
  document.addEventListener('click', aoSair, { capture: true, signal: fim.signal });
  return guardado;
}
