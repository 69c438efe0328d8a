import { semAcentos, somenteDigitos } from '../../../shared/texto.js';

/**
 * Whose deadlines a lawsuit has, nothing where nobody has said it. Its number tells labour, electoral and military courts;
 * a criminal lawsuit is numbered like a civil one.
 */
export function procedimentoDe({ area, numeroCNJ }: Readonly<Record<string, string>>) {
  const segmento = somenteDigitos(numeroCNJ)[13];
  const dita = semAcentos(area);
  if (segmento === '5' || dita.includes('trabalh')) return 'trabalhista';
  if (['6', '7', '9'].includes(segmento ?? '') || /crim|pena[li]|milita|eleitor|infancia/.test(dita)) return 'corridos';
  return dita.trim() ? 'civil' : undefined;
}
