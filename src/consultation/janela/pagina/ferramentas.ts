import type { Campo, Documento, Elemento } from './dom.js';

declare const document: Documento;
declare const getComputedStyle: (elemento: Elemento) => { display: string; visibility: string };

export type Ferramentas = ReturnType<typeof criarFerramentas>;

/** What every step in a court's page works with. It runs there as text and uses nothing from outside its own body. */
export function criarFerramentas(senhas: string) {
  const dentro = (onde: Pick<Elemento, 'querySelectorAll'>, seletor: string) =>
    [...onde.querySelectorAll(seletor)] as Campo[];
  const umaLinha = (texto: string) => texto.replace(/\s+/g, ' ').trim();
  // biome-ignore lint/performance/useDomNodeTextContent: only what the page shows counts
  const textoDe = (elemento: Elemento) => umaLinha(elemento.innerText || elemento.textContent);
  const visivel = (elemento: Elemento) => {
    const { display, visibility } = getComputedStyle(elemento);
    return elemento.getClientRects().length > 0 && visibility !== 'hidden' && display !== 'none';
  };
  const etiquetas = (campo: Campo) => [...(campo.labels ?? [])].map(textoDe).join(' ');
  /** The label may stand in the cell before the field's own. */
  const aoLado = ({ parentElement: celula }: Campo) => {
    const anterior = celula?.previousElementSibling;
    if (!celula || !anterior || dentro(celula, 'input, select, textarea').length !== 1) return '';
    if (dentro(anterior, 'input, select, textarea, button, a, [role="tab"]').length) return '';
    const texto = textoDe(anterior);
    return texto.length <= 60 ? texto : '';
  };
  /** What is clicked may leave the page, and the answer must leave before. */
  const depois = (fazer: () => void) => void setTimeout(fazer, 40);

  return {
    dentro,
    todos: (seletor: string) => dentro(document, seletor),
    textoDe,
    visivel,
    contem: (padrao: string, texto: string) => new RegExp(padrao, 'i').test(texto),
    digitos: (texto: string) => texto.replace(/\D/g, ''),
    pedeSenha: (onde: Elemento) => dentro(onde, senhas).some(visivel),
    /** All that names a field. */
    rotulo: (campo: Campo) =>
      [
        etiquetas(campo),
        ...['placeholder', 'name', 'id', 'aria-label', 'title'].map((nome) => campo.getAttribute(nome)),
        aoLado(campo),
      ]
        .filter(Boolean)
        .join(' '),
    /** The page's own scripts learn of it as if somebody had typed. */
    escrever(campo: Campo, texto: string) {
      campo.value = texto;
      for (const evento of ['input', 'change']) campo.dispatchEvent(new Event(evento, { bubbles: true }));
    },
    depois,
    clicar: (elemento: Elemento) => depois(() => elemento.click()),
  };
}
