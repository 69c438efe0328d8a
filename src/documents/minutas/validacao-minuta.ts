/** Text in brackets or double braces, whatever it says. */
const CAMPOS_ABERTOS = [/\[[^\]\r\n]{2,120}\]/, /\{\{(?:[^{}]|\{(?!\{))+\}\}/];

const PROVISORIOS = [/\b(?:lorem ipsum|blablabla|rascunho em preenchimento)\b/i, /^[^\S\n]*N\/A[^\S\n]*$/im];

/** Fails when a text still holds what was to be replaced before anybody signs it. */
export function validar(texto: string): void {
  if (CAMPOS_ABERTOS.some((campo) => campo.test(texto))) {
    throw new Error('Complete o que está entre colchetes ou chaves antes de aprovar');
  }
  if (!texto.trim()) throw new Error('A minuta está vazia');
  if (PROVISORIOS.some((provisorio) => provisorio.test(texto))) {
    throw new Error('Há texto provisório na minuta. Troque-o antes de aprovar.');
  }
}
