import { formatar, validar } from '../../shared/cnj.js';
import { somenteDigitos } from '../../shared/texto.js';

/** Where the caret stands in a text after so many of its digits. */
const depoisDe = (digitos: number, texto: string): number =>
  new RegExp(`^(?:\\D*\\d){${digitos}}`).exec(texto)?.[0].length ?? 0;

export const erroDeCNJ = (numero: string): string =>
  validar(numero) ? '' : 'Número CNJ inválido. Confira os 20 dígitos e o dígito verificador.';

/** The same where an agency's number may stand as well: what is nearly as long as a court's is a slip all the same. */
export const erroDeNumero = (numero: string): string =>
  somenteDigitos(numero).length < 18 || numero.includes('/') ? '' : erroDeCNJ(numero);

/** Writes a lawsuit's number in the national form as soon as its 20 digits are there. */
export function ligarCampoCNJ(campo: HTMLInputElement): void {
  campo.addEventListener('input', () => {
    const digitado = campo.value;
    if (somenteDigitos(digitado).length !== 20 || formatar(digitado) === digitado) return;
    const antes = somenteDigitos(digitado.slice(0, campo.selectionStart ?? undefined)).length;
    campo.value = formatar(digitado);
    const posicao = depoisDe(antes, campo.value);
    campo.setSelectionRange(posicao, posicao);
  });
  campo.addEventListener('blur', () => {
    if (campo.value && validar(campo.value)) campo.value = formatar(campo.value);
  });
  // Copied with words or blanks around it, the number would lose its end to the field's limit.
  campo.addEventListener('paste', (evento) => {
    const colado = evento.clipboardData?.getData('text');
    if (somenteDigitos(colado).length !== 20) return;
    evento.preventDefault();
    campo.value = formatar(colado);
    campo.dispatchEvent(new Event('input', { bubbles: true }));
  });
}
