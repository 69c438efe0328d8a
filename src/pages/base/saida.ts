/** Puts a page on the window's way back, once: whoever asks for the page that he sees goes nowhere. */
export function seguirPara(endereco: string): void {
  const outra = new URL(endereco, location.href).href !== location.href;
  history[outra ? 'pushState' : 'replaceState'](null, '', endereco);
}

/** Answers how to find out whether its user is still where he was, and has opened no dialog there. */
export function aindaAqui(): () => boolean {
  const { key } = navigation.currentEntry!;
  return () => key === navigation.currentEntry!.key && !document.querySelector('dialog:modal');
}

/** Whether the window's Back leads to this address: the way back to a list then shows it as it was left. */
export const veioDe = (endereco: string): boolean =>
  navigation.entries()[navigation.currentEntry!.index - 1]?.url === new URL(endereco, location.href).href;

/**
 * Asks before something that was typed goes, whichever way its user leaves: the browser asks for the window's own button,
 * F5 and another document, `descartar` for Back and Forward within the panel.
 */
export function guardarNaSaida(
  temDigitado: () => boolean,
  descartar: () => Promise<boolean>,
  fim = new AbortController().signal,
): void {
  window.addEventListener('beforeunload', (evento) => temDigitado() && evento.preventDefault(), { signal: fim });
  navigation.addEventListener(
    'navigate',
    async (evento) => {
      const { navigationType, destination, cancelable, defaultPrevented } = evento;
      if (navigationType !== 'traverse' || !destination.sameDocument || !cancelable || defaultPrevented) return;
      if (!temDigitado()) return;
      evento.preventDefault();
      if (await descartar()) navigation.traverseTo(destination.key);
    },
    { signal: fim },
  );
}
