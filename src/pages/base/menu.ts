import { ChevronDown } from 'lucide';
import { btn, el } from './elementos.js';
import { icone } from './icones.js';

interface MenuSuspenso {
  caixa: HTMLElement;
  /** Writes another text on the button. */
  nomear(rotulo: string): void;
  fechar(): void;
}

/** A button that shows a small box under it, and hides it again when its user goes elsewhere. */
export function criarMenu(rotulo: string, conteudo: HTMLElement): MenuSuspenso {
  const texto = el('span', rotulo);
  const abrir = btn('', () => mostrar(Boolean(conteudo.hidden)), '');
  const caixa = el('div', undefined, 'suspenso');
  function mostrar(visivel: boolean): void {
    conteudo.hidden = !visivel;
    abrir.setAttribute('aria-expanded', String(visivel));
  }
  abrir.append(texto, icone(ChevronDown));
  caixa.append(abrir, conteudo);
  // So that a click beside its controls stays inside.
  conteudo.tabIndex = -1;
  caixa.addEventListener('focusout', ({ relatedTarget }) => {
    if (!caixa.contains(relatedTarget as Node | null)) mostrar(false);
  });
  caixa.addEventListener('keydown', ({ key }) => {
    if (key !== 'Escape' || conteudo.hidden) return;
    mostrar(false);
    abrir.focus();
  });
  mostrar(false);
  return {
    caixa,
    nomear: (novo) => {
      texto.textContent = novo;
    },
    fechar: () => mostrar(false),
  };
}
