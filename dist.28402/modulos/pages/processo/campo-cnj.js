/*
 * Formats a CNJ number while it is typed or pasted and flags an invalid one on leaving the field.
 */
import { formatar, validar } from '../../shared/cnj.js';
import { somenteDigitos } from '../../shared/texto.js';

/**
 * Finds the text index just after the nth digit: 8 in '0000001-23' gives 9, since the hyphen is
 * skipped. Zero digits gives 0.
 */
const depoisDe = (digitos, texto) => new RegExp(`^(?:\\D*\\d){${digitos}}`).exec(texto)?.[0].length ?? 0;
function ligarCampoCNJ(campo) {
  campo.addEventListener('input', () => {
    campo.setCustomValidity('');
    const digitado = campo.value;
    // `formatar` throws on a non-empty number without exactly 20 digits, so partial input is left
    // alone.
    if (somenteDigitos(digitado).length !== 20 || formatar(digitado) === digitado) return;
    const antes = somenteDigitos(digitado.slice(0, campo.selectionStart ?? void 0)).length;
    campo.value = formatar(digitado);
    const posicao = depoisDe(antes, campo.value);
    campo.setSelectionRange(posicao, posicao);
  });
  campo.addEventListener('blur', () => {
    const valido = validar(campo.value);
    campo.setCustomValidity(valido ? '' : 'Número CNJ inválido. Confira os 20 dígitos e o dígito verificador.');
    if (valido && campo.value) campo.value = formatar(campo.value);
  });
  campo.addEventListener('paste', (evento) => {
    const colado = evento.clipboardData?.getData('text');
    if (somenteDigitos(colado).length !== 20) return;
    evento.preventDefault();
    campo.value = formatar(colado);
    // Setting the value from code fires no input event, so the old error is cleared here.
    campo.setCustomValidity('');
  });
}

export { ligarCampoCNJ };
