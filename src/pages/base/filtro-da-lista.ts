import { comparavel } from './busca.js';
import { el } from './elementos.js';

/** A longer list is searched instead of scrolled. */
const MUITAS = 100;

/**
 * A field that leaves in a long list only what holds all its words; a short list has none. What is chosen stays until
 * something else is, and the only one left is chosen by itself.
 */
export function criarFiltroDe(lista: HTMLSelectElement): HTMLInputElement | undefined {
  if (lista.multiple || lista.options.length <= MUITAS) return undefined;
  // Read at the first search: whoever made the list may still add to it, and hardly any dialog is searched.
  let todas: readonly { opcao: HTMLOptionElement; texto: string }[] | undefined;
  const filtro = el('input');
  filtro.type = 'search';
  filtro.placeholder = 'Pesquisar na lista…';
  filtro.ariaLabel = filtro.placeholder;
  filtro.addEventListener('input', () => {
    todas ??= [...lista.options].map((opcao) => ({ opcao, texto: comparavel(opcao.text) }));
    const palavras = comparavel(filtro.value).split(/\s+/);
    const achadas = todas.filter(({ texto }) => palavras.every((palavra) => texto.includes(palavra)));
    const mostradas = new Set(achadas.map(({ opcao }) => opcao));
    const escolhida = lista.value;
    lista.replaceChildren(
      ...todas.map(({ opcao }) => opcao).filter((o) => !o.value || o.value === escolhida || mostradas.has(o)),
    );
    lista.value = filtro.value && achadas.length === 1 ? achadas[0]!.opcao.value : escolhida;
    if (lista.value !== escolhida) lista.dispatchEvent(new Event('change', { bubbles: true }));
  });
  filtro.addEventListener('keydown', (evento) => {
    if (evento.key !== 'Enter' && evento.key !== 'ArrowDown') return;
    // Enter would send the form.
    evento.preventDefault();
    lista.focus();
    lista.showPicker();
  });
  return filtro;
}
