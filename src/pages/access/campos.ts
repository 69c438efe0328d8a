import { comPonto } from '../../shared/escrita.js';
import { mensagemDe } from '../../shared/texto.js';

/** An element that the page's own HTML is known to have. */
export function elemento<E extends HTMLElement = HTMLElement>(id: string): E {
  const achado = document.getElementById(id);
  if (!achado) throw new Error(`A página não tem o elemento ${id}`);
  return achado as E;
}

/** Writes what is remembered into an empty field. Whoever was about to type there types in its place. */
export function propor(campo: HTMLInputElement, valor: string): void {
  if (campo.value) return;
  campo.value = valor;
  if (document.activeElement === campo) campo.select();
}

export function mostrarFalha(falha: unknown): void {
  elemento('erro').textContent = comPonto(mensagemDe(falha));
}

/** Runs an attempt with its button disabled and shows a refusal on the page. */
export async function tentar(acao: () => Promise<void>): Promise<void> {
  const enviar = elemento<HTMLButtonElement>('enviar');
  elemento('erro').textContent = '';
  enviar.disabled = true;
  try {
    await acao();
  } catch (falha) {
    mostrarFalha(falha);
  } finally {
    enviar.disabled = false;
  }
}
