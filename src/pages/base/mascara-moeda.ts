import { money, parseReais } from './formatos.js';

const PREFIXO = 'R$ ';

/**
 * What an amount reads like while it is typed, and where the caret stands then: after as many digits as before, on
 * the same side of the comma.
 */
export function mascarar(digitado: string, cursor: number): { texto: string; cursor: number } {
  // Pasted from a program that writes a point before the cents, perhaps with a blank behind them.
  const [, inteiros, decimais] = /^\s*([\d,]+)\.(\d{1,2})\s*$/.exec(digitado) ?? [];
  const texto = inteiros ? `${inteiros.replaceAll(',', '')},${decimais}` : digitado;
  const valor = texto.replace(/[^\d,]/g, '');
  const virgula = valor.indexOf(',');
  const reais = (virgula < 0 ? valor : valor.slice(0, virgula)).replace(/^0+(?=\d)/, '') || '0';
  const centavos = virgula < 0 ? '' : valor.slice(virgula).replaceAll(',', '').slice(0, 2);
  const inteiro = `${PREFIXO}${reais.replace(/\B(?=(\d{3})+$)/g, '.')}`;
  const novo = `${inteiro},${centavos.padEnd(2, '0')}`;

  const [antes = '', ...depois] = texto.slice(0, cursor).split(',');
  if (depois.length)
    return { texto: novo, cursor: Math.min(inteiro.length + 1 + digitos(depois.join('')), novo.length) };
  // Behind the zero that stands for nothing typed yet: in front of it, the next digit would count ten times.
  let posicao = reais === '0' ? inteiro.length : PREFIXO.length;
  for (let faltam = digitos(antes); faltam > 0 && posicao < inteiro.length; posicao++) {
    if (inteiro[posicao] !== '.') faltam--;
  }
  return { texto: novo, cursor: posicao };
}

const digitos = (texto: string): number => texto.replace(/\D/g, '').length;

/** Keeps a text field in the form of an amount of reais. */
export function mascaraMoeda(campo: HTMLInputElement): void {
  campo.inputMode = 'decimal';
  /** Whether the caret stands where typing has left it. */
  let digitando = false;
  let chegando = false;
  /** Whether the comma was reached by the key of the point. */
  let ponto = false;
  campo.addEventListener('pointerdown', () => {
    chegando = document.activeElement !== campo;
    digitando = false;
  });
  // As the Tab key does: whoever types next means a new amount.
  campo.addEventListener('click', () => {
    if (chegando && campo.selectionStart === campo.selectionEnd) campo.select();
  });
  campo.addEventListener('input', () => {
    digitando = true;
    const { texto, cursor } = mascarar(campo.value, campo.selectionStart ?? campo.value.length);
    campo.value = texto;
    campo.setSelectionRange(cursor, cursor);
  });
  campo.addEventListener('keydown', (evento) => {
    if (/^(?:Arrow|Home|End)/.test(evento.key)) digitando = false;
    if (/^\d$/.test(evento.key) && !digitando && semLugar(campo)) campo.select();
    // Some write a point before the cents, and the number pad of many keyboards has no comma; others write it between
    // thousands, which the third digit behind it tells.
    const { value, selectionStart, selectionEnd } = campo;
    const noFim = selectionStart === selectionEnd && selectionEnd === value.length;
    if (ponto && noFim && digitando && /^\d$/.test(evento.key)) {
      evento.preventDefault();
      ponto = false;
      campo.value = `${value.replace(',', '')}${evento.key}`;
      campo.dispatchEvent(new Event('input', { bubbles: true }));
      return;
    }
    if (!/^\d$/.test(evento.key)) ponto = evento.key === '.' && selectionEnd === value.indexOf(',');
    const virgula = evento.key === '.' && (ponto || evento.code === 'NumpadDecimal');
    const tecla = virgula ? ',' : evento.key;
    const destino = aoRedorDaVirgula(tecla, campo);
    if (destino === undefined) return;
    evento.preventDefault();
    campo.setSelectionRange(destino, destino);
  });
  campo.addEventListener('blur', () => {
    if (campo.value) campo.value = money(parseReais(campo.value));
  });
}

/** Behind full cents no digit counts, and in front of a mere zero it begins an amount. */
const semLugar = ({ value, selectionStart, selectionEnd }: HTMLInputElement): boolean =>
  selectionStart === selectionEnd && (selectionEnd === value.length || !parseReais(value));

/** The comma always stands there: its key leads behind it, and the keys that delete step over it. */
function aoRedorDaVirgula(
  tecla: string,
  { value, selectionStart, selectionEnd }: HTMLInputElement,
): number | undefined {
  const virgula = value.indexOf(',');
  if (virgula < 0) return undefined;
  if (tecla === ',') return virgula + 1;
  if (selectionStart !== selectionEnd) return undefined;
  if (tecla === 'Backspace' && selectionStart === virgula + 1) return virgula;
  return tecla === 'Delete' && selectionStart === virgula ? virgula + 1 : undefined;
}
