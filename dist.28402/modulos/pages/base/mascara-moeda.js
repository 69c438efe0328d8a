/*
 * Keeps a text field formatted as reais while the user types. Each input event rebuilds the whole
 * value and puts the cursor back beside the same digit, while keydown handles the keys that would
 * touch the comma.
 */
import { money, parseReais } from './formatos.js';

const PREFIXO = 'R$ ';
function mascarar(texto, cursor) {
  const valor = texto.replace(/[^\d,]/g, '');
  const virgula = valor.indexOf(',');
  // Leading zeros go, but one digit is kept, so a cleared field reads 0,00.
  const reais = (virgula < 0 ? valor : valor.slice(0, virgula)).replace(/^0+(?=\d)/, '') || '0';
  const centavos = virgula < 0 ? '' : valor.slice(virgula).replaceAll(',', '').slice(0, 2);
  const inteiro = `${PREFIXO}${reais.replace(/\B(?=(\d{3})+$)/g, '.')}`;
  const novo = `${inteiro},${centavos.padEnd(2, '0')}`;
  const [antes = '', ...depois] = texto.slice(0, cursor).split(',');
  if (depois.length)
    return { texto: novo, cursor: Math.min(inteiro.length + 1 + digitos(depois.join('')), novo.length) };
  let posicao = reais === '0' ? inteiro.length : PREFIXO.length;
  // Counts digits and skips the dots just inserted. Typing the 5 of R$ 12345,00 leaves five digits
  // before the cursor, which lands at position 9 of R$ 12.345,00.
  for (let faltam = digitos(antes); faltam > 0 && posicao < inteiro.length; posicao++) {
    if (inteiro[posicao] !== '.') faltam--;
  }
  return { texto: novo, cursor: posicao };
}
const digitos = (texto) => texto.replace(/\D/g, '').length;
function mascaraMoeda(campo) {
  campo.inputMode = 'decimal';
  campo.addEventListener('input', () => {
    const { texto, cursor } = mascarar(campo.value, campo.selectionStart ?? campo.value.length);
    campo.value = texto;
    // Assigning value moves the cursor, so it has to be set afterwards.
    campo.setSelectionRange(cursor, cursor);
  });
  campo.addEventListener('keydown', (evento) => {
    // The numeric keypad's dot serves as a comma.
    const tecla = evento.key === '.' && evento.code === 'NumpadDecimal' ? ',' : evento.key;
    const destino = aoRedorDaVirgula(tecla, campo);
    if (destino === void 0) return;
    evento.preventDefault();
    campo.setSelectionRange(destino, destino);
  });
  campo.addEventListener('blur', () => {
    campo.value = money(parseReais(campo.value));
  });
}
function aoRedorDaVirgula(tecla, { value, selectionStart, selectionEnd }) {
  const virgula = value.indexOf(',');
  if (virgula < 0) return void 0;
  if (tecla === ',') return virgula + 1;
  if (selectionStart !== selectionEnd) return void 0;
  // Steps over the comma instead of deleting it; without it, R$ 12,34 would turn into R$ 1.234,00.
  if (tecla === 'Backspace' && selectionStart === virgula + 1) return virgula;
  return tecla === 'Delete' && selectionStart === virgula ? virgula + 1 : void 0;
}

export { mascaraMoeda, mascarar };
