import { btn, el } from './elementos.js';
import type { Acao } from './tabela.js';

/** A short list of things to do, under the button that was just pressed; it closes by itself. */
export function abrirMenuDeAcoes(acoes: readonly Acao[]): void {
  const botao = document.activeElement!;
  botao.ariaHasPopup = 'menu';
  const { right, bottom, top } = botao.getBoundingClientRect();
  const menu = el('div', undefined, 'menu-de-acoes');
  menu.popover = 'auto';
  const botoes = acoes.map(([rotulo, acao, classe = '']) => {
    const escolher = () => {
      menu.hidePopover();
      acao();
    };
    return btn(rotulo, escolher, classe);
  });
  // Whoever opens it with the keyboard goes on in it, and is back at the button once it closes.
  botoes[0]!.autofocus = true;
  menu.append(...botoes);
  document.body.append(menu);
  menu.showPopover();
  const abaixo = bottom + menu.offsetHeight < innerHeight;
  menu.style.top = `${abaixo ? bottom : top - menu.offsetHeight}px`;
  menu.style.left = `${right - menu.offsetWidth}px`;

  menu.addEventListener('toggle', ({ newState }) => newState === 'closed' && menu.remove());
  menu.addEventListener('keydown', (evento) => {
    const passo = { ArrowDown: 1, ArrowUp: -1 }[evento.key];
    if (!passo) return;
    evento.preventDefault();
    const atual = botoes.indexOf(document.activeElement as HTMLButtonElement);
    botoes.at((atual + passo) % botoes.length)!.focus();
  });
}
