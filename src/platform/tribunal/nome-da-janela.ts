/**
 * The window bears the name of its consultation, whatever the court's page calls itself: one without a title would show
 * its address, and a client's CPF in it. The first title in a page is the one that counts.
 */
export const manterNome = (titulo: string): string => `if (window === top) {
  const nome = document.createElement('title');
  const por = () => {
    if (nome.textContent !== titulo) nome.textContent = titulo;
  };
  const titulo = ${JSON.stringify(titulo)};
  const esperar = new MutationObserver(() => {
    if (!document.head) return;
    esperar.disconnect();
    por();
    document.head.prepend(nome);
    new MutationObserver(por).observe(nome, { childList: true, characterData: true, subtree: true });
  });
  esperar.observe(document, { childList: true, subtree: true });
}`;

/** What stands in the window until the court answers, for whoever opens it meanwhile. The bar comes with its page. */
export const mostrarEspera = (titulo: string): string => `{
  document.title = ${JSON.stringify(titulo)};
  document.body.textContent = 'Abrindo o site do tribunal… Para cancelar, feche esta janela.';
  document.body.style.cssText = 'margin: 0; padding: 16px 12px; background: #142440; color: #e8edf5; font: 15px system-ui';
}`;
