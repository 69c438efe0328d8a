/** Text in brackets or double braces, whatever it says. */
const CAMPOS_ABERTOS = [/\[[^\]\r\n]{2,120}\]/, /\{\{(?:[^{}]|\{(?!\{))+\}\}/];

const PROVISORIOS = [/\b(?:lorem ipsum|blablabla|rascunho em preenchimento)\b/i, /^[^\S\n]*N\/A[^\S\n]*$/im];

/** Fails when a text still holds what was to be replaced before anybody signs it. */
export function validar(texto: string): void {
  if (CAMPOS_ABERTOS.some((campo) => campo.test(texto))) {
    throw new Error('Preencha todos os campos pendentes antes da aprovação');
  }
  if (!texto.trim()) throw new Error('Minuta vazia');
  if (PROVISORIOS.some((provisorio) => provisorio.test(texto))) {
    throw new Error('Existem campos pendentes ou textos provisórios na minuta. Revise antes de aprovar esta versão.');
  }
}
