import { tentar } from '../base/mensagens.js';

const eAtalho = ({ ctrlKey, altKey, shiftKey, code, key }: KeyboardEvent): boolean =>
  ctrlKey && altKey && shiftKey && (code === 'KeyA' || key.toLowerCase() === 'l');

/** The administration has no entry in the menu: Ctrl+Alt+Shift with A or L leads there. */
export function ouvirAtalhosDaAdministracao(): void {
  let abrindo = false;
  window.addEventListener('keydown', async (evento) => {
    if (!eAtalho(evento)) return;
    evento.preventDefault();
    // A key that is held down, or pressed once more over a dialog, opens nothing else.
    if (abrindo || evento.repeat || document.querySelector('dialog:modal')) return;
    abrindo = true;
    await tentar(async () => (await import('./entrada.js')).abrirLoginAdmin());
    abrindo = false;
  });
}
