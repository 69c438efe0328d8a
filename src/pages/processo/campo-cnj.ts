import { formatar, validar } from '../../shared/cnj.js';
import { somenteDigitos } from '../../shared/texto.js';

/** Where the caret stands in a text after so many of its digits. */
const depoisDe = (digitos: number, texto: string): number =>
  new RegExp(`^(?:\\D*\\d){${digitos}}`).exec(texto)?.[0].length ?? 0;

/** Writes a lawsuit's number in the national form as soon as its 20 digits are there, and checks it on leaving. */
export function ligarCampoCNJ(campo: HTMLInputElement): void {
  campo.addEventListener('input', () => {
    campo.setCustomValidity('');
    const digitado = campo.value;
    if (somenteDigitos(digitado).length !== 20 || formatar(digitado) === digitado) return;
    const antes = somenteDigitos(digitado.slice(0, campo.selectionStart ?? undefined)).length;
    campo.value = formatar(digitado);
    const posicao = depoisDe(antes, campo.value);
    campo.setSelectionRange(posicao, posicao);
  });
  campo.addEventListener('blur', () => {
    const valido = validar(campo.value);
    campo.setCustomValidity(valido ? '' : 'Número CNJ inválido. Confira os 20 dígitos e o dígito verificador.');
    if (valido && campo.value) campo.value = formatar(campo.value);
  });
  // Copied with words or blanks around it, the number would lose its end to the field's limit.
  campo.addEventListener('paste', (evento) => {
    const colado = evento.clipboardData?.getData('text');
    if (somenteDigitos(colado).length !== 20) return;
    evento.preventDefault();
    campo.value = formatar(colado);
    campo.setCustomValidity('');
  });
}
