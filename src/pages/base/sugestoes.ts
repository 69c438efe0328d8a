import { el } from './elementos.js';
import { norm } from './formatos.js';

/** What a suggestion is found by: many still write the older name of the civil area. */
const pesquisavel = (nome: string): string => norm(nome === 'Civil' ? 'Civil Cível' : nome);

interface Sugestao {
  nome: string;
  /** What tells it from others of the same name. */
  detalhe?: string;
}

/** So few names are a choice: where one of them stands, the others are offered. */
const ESCOLHA = 6;

/** As high as a box with three of them, in pixels. */
const TRES_NOMES = 120;

/** Offers names under a text field that takes any text. Answers the element to place in the form. */
export const criarAreaInput = (campo: HTMLInputElement, nomes: readonly string[]): HTMLElement =>
  criarSugestoes(campo, () => {
    const procurado = nomes.length <= ESCOLHA && nomes.includes(campo.value) ? '' : norm(campo.value);
    return nomes
      .filter((nome) => nome !== campo.value && pesquisavel(nome).includes(procurado))
      .map((nome) => ({ nome }));
  });

/** Offers under a text field what `buscar` finds for it; `aoEscolher` learns which one was meant. */
export function criarSugestoes<S extends Sugestao>(
  campo: HTMLInputElement,
  buscar: () => readonly S[],
  aoEscolher?: (escolhida: S) => void,
): HTMLElement {
  const envoltorio = el('div', undefined, 'com-sugestoes');
  const caixa = el('div', undefined, 'ves-opcoes');
  caixa.id = `opcoes-${campo.name}`;
  caixa.setAttribute('role', 'listbox');
  caixa.setAttribute('aria-label', 'Sugestões');
  campo.autocomplete = 'off';
  campo.setAttribute('role', 'combobox');
  campo.setAttribute('aria-autocomplete', 'list');
  campo.setAttribute('aria-controls', caixa.id);
  envoltorio.append(campo, caixa);

  /** A dialog's middle cuts off what hangs out of it: where little room is left below the field, the box opens above it. */
  function colocar(): void {
    const corpo = campo.closest('dialog .corpo')?.getBoundingClientRect();
    if (!corpo) return;
    const { top, bottom } = campo.getBoundingClientRect();
    const [sobre, sob] = [top - corpo.top, corpo.bottom - bottom];
    caixa.classList.toggle('acima', sob < TRES_NOMES && sobre > sob);
    caixa.style.setProperty('--acima', `${sobre}px`);
  }

  let destacada = -1;
  const opcoes = () => [...caixa.children] as HTMLElement[];
  const mostrar = (visivel: boolean) => {
    caixa.hidden = !visivel;
    if (visivel) colocar();
    campo.setAttribute('aria-expanded', String(visivel));
  };
  let achadas: readonly S[] = [];
  const escolher = (escolhida: S) => {
    campo.value = escolhida.nome;
    campo.focus();
    campo.dispatchEvent(new Event('input', { bubbles: true }));
    mostrar(false);
    aoEscolher?.(escolhida);
  };

  function sugerir(): void {
    achadas = buscar();
    caixa.replaceChildren(
      ...achadas.map((sugestao, indice) => {
        const opcao = el('button', sugestao.nome, 'ves-opcao');
        if (sugestao.detalhe) opcao.append(el('small', sugestao.detalhe));
        opcao.type = 'button';
        opcao.id = `${caixa.id}-${indice}`;
        opcao.tabIndex = -1;
        opcao.setAttribute('role', 'option');
        opcao.addEventListener('click', () => escolher(sugestao));
        return opcao;
      }),
    );
    destacar(-1);
    mostrar(achadas.length > 0);
  }

  function destacar(indice: number): void {
    destacada = indice;
    for (const [posicao, opcao] of opcoes().entries()) {
      opcao.classList.toggle('ativa', posicao === indice);
      opcao.setAttribute('aria-selected', String(posicao === indice));
    }
    const opcao = opcoes()[indice];
    opcao?.scrollIntoView({ block: 'nearest' });
    if (opcao) campo.setAttribute('aria-activedescendant', opcao.id);
    else campo.removeAttribute('aria-activedescendant');
  }

  function percorrer(passo: 1 | -1): void {
    if (caixa.hidden) sugerir();
    const total = opcoes().length;
    // From none, the way up begins at the last one.
    if (total) destacar((Math.max(destacada, passo === 1 ? -1 : 0) + passo + total) % total);
  }

  function acaoDa(tecla: string): (() => void) | undefined {
    if (tecla === 'ArrowDown') return () => percorrer(1);
    if (tecla === 'ArrowUp') return () => percorrer(-1);
    // While the box is hidden, the dialog gets the key that closes it and the one that submits it.
    if (caixa.hidden) return undefined;
    if (tecla === 'Escape') return () => mostrar(false);
    const escolhida = achadas[destacada];
    return tecla === 'Enter' && escolhida ? () => escolher(escolhida) : undefined;
  }

  campo.addEventListener('keydown', (evento) => {
    const acao = acaoDa(evento.key);
    if (!acao) return;
    evento.preventDefault();
    acao();
  });
  // Not at the focus alone, which a page gives by itself: the box covers the fields below, and takes their clicks.
  campo.addEventListener('click', sugerir);
  campo.addEventListener('input', sugerir);
  campo.addEventListener('blur', () => mostrar(false));
  // The field keeps the focus while a suggestion is clicked, however long the button is held.
  caixa.addEventListener('mousedown', (evento) => evento.preventDefault());
  mostrar(false);
  return envoltorio;
}
