import { comparavel } from './busca.js';
import { el } from './elementos.js';

/** A longer list is searched instead of scrolled. */
const MUITAS = 100;

/**
 * A field that leaves in a long list only what holds all its words; a short list has none. What is chosen stays until
 * something else is. The only one left is chosen by itself, for as long as it is the only one: the rest of a name may
 * be somebody else's.
 */
export function criarFiltroDe(lista: HTMLSelectElement): HTMLInputElement | undefined {
  if (lista.multiple || lista.options.length <= MUITAS) return undefined;
  // Read at the first search: whoever made the list may still add to it, and hardly any dialog is searched.
  let todas: readonly { opcao: HTMLOptionElement; texto: string }[] | undefined;
  /** What the search has chosen, and what was chosen before it. */
  let sozinha: { valor: string; antes: string } | undefined;
  const filtro = el('input');
  filtro.type = 'search';
  filtro.placeholder = 'Pesquisar na lista…';
  filtro.ariaLabel = filtro.placeholder;
  filtro.addEventListener('input', () => {
    todas ??= [...lista.options].map((opcao) => ({ opcao, texto: comparavel(opcao.text) }));
    const palavras = comparavel(filtro.value).split(/\s+/);
    const achadas = todas.filter(({ texto }) => palavras.every((palavra) => texto.includes(palavra)));
    const mostradas = new Set(achadas.map(({ opcao }) => opcao));
    const atual = lista.value;
    const escolhida = sozinha?.valor === atual ? sozinha.antes : atual;
    lista.replaceChildren(
      ...todas.map(({ opcao }) => opcao).filter((o) => !o.value || o.value === escolhida || mostradas.has(o)),
    );
    const unica = palavras.join('') && achadas.length === 1 ? achadas[0]!.opcao.value : undefined;
    lista.value = unica ?? escolhida;
    sozinha = unica === undefined ? undefined : { valor: unica, antes: escolhida };
    if (lista.value !== atual) lista.dispatchEvent(new Event('change', { bubbles: true }));
  });
  // Whoever opens the list and leaves it as it is has chosen what stands there; these keys only lead past it.
  const confirmar = (evento: Event) => {
    if (!(evento instanceof KeyboardEvent && ['Tab', 'Shift', 'Alt'].includes(evento.key))) sozinha = undefined;
  };
  for (const tipo of ['pointerdown', 'keydown']) lista.addEventListener(tipo, confirmar);
  filtro.addEventListener('keydown', (evento) => {
    if (evento.key !== 'Enter' && evento.key !== 'ArrowDown') return;
    // Enter would send the form.
    evento.preventDefault();
    sozinha = undefined;
    lista.focus();
    lista.showPicker();
  });
  return filtro;
}
