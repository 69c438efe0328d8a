import { confirmarDescarte, retrato } from './dialogo.js';
import { guardarNaSaida } from './saida.js';

/**
 * Asks before anything leads away from a form that somebody has begun to fill in. Answers the function that says that
 * what it holds now is safe.
 */
export function protegerRascunho(formulario: HTMLFormElement): () => void {
  const fim = new AbortController();
  let inicial = retrato(formulario);
  const guardado = () => {
    inicial = retrato(formulario);
  };
  function temDigitado(): boolean {
    if (!formulario.isConnected) fim.abort();
    return formulario.isConnected && retrato(formulario) !== inicial;
  }
  async function descartar(): Promise<boolean> {
    const pode = await confirmarDescarte();
    if (pode) guardado();
    return pode;
  }
  async function aoClicar(evento: Event): Promise<void> {
    const saida = (evento.target as Element).closest<HTMLElement>('.btn[role=link], [data-page], #opcoesPerfil .btn');
    if (!saida || !temDigitado()) return;
    evento.preventDefault();
    evento.stopImmediatePropagation();
    if (await descartar()) saida.click();
  }
  document.addEventListener('click', aoClicar, { capture: true, signal: fim.signal });
  guardarNaSaida(temDigitado, descartar, fim.signal);
  return guardado;
}
