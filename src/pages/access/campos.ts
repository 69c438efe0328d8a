/** An element that the page's own HTML is known to have. */
export function elemento<E extends HTMLElement = HTMLElement>(id: string): E {
  const achado = document.getElementById(id);
  if (!achado) throw new Error(`A página não tem o elemento ${id}`);
  return achado as E;
}

/** Runs an attempt with its button disabled and shows a refusal on the page. */
export async function tentar(acao: () => Promise<void>): Promise<void> {
  const erro = elemento('erro');
  const enviar = elemento<HTMLButtonElement>('enviar');
  erro.textContent = '';
  enviar.disabled = true;
  try {
    await acao();
  } catch (falha) {
    erro.textContent = falha instanceof Error ? falha.message : String(falha);
  } finally {
    enviar.disabled = false;
  }
}
