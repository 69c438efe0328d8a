/** Where each click counts, however fast they come; and the button of a menu that its second press has just closed. */
const CADA_CLIQUE = 'input, select, textarea, label, summary, .passos, .table-pagination, [aria-haspopup]';

/**
 * Many people click everything twice. By the second click a list may have closed up, and it would conclude the next
 * deadline; a form may stand there again, and it would send the next phase after the first.
 */
export function contarUmClique(pagina: EventTarget = document): void {
  let noBotao = false;
  pagina.addEventListener('mousedown', (evento) => {
    const { detail, target } = evento as MouseEvent;
    if (detail < 2) noBotao = Boolean((target as Element).closest('button, a'));
    // It would select a word of whatever has come in the button's place.
    else if (noBotao) evento.preventDefault();
  });
  pagina.addEventListener(
    'click',
    (evento) => {
      const { detail, target } = evento as MouseEvent;
      if (detail < 2 || (target as Element).closest(CADA_CLIQUE)) return;
      evento.preventDefault();
      evento.stopImmediatePropagation();
    },
    { capture: true },
  );
  // Held down, Enter would press whatever the keyboard has come to by then.
  pagina.addEventListener('keydown', (evento) => {
    const { key, repeat, target } = evento as KeyboardEvent;
    const controle = repeat && key === 'Enter' && (target as Element).closest('button, a');
    if (controle && !controle.closest(CADA_CLIQUE)) evento.preventDefault();
  });
}
