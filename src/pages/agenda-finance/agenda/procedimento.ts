import { semAcentos, somenteDigitos } from '../../../shared/texto.js';

const CORREM =
  'Prazos penais, militares, eleitorais, da infância e de falência ou recuperação judicial correm em dias corridos';

/** Why a lawsuit's deadline isn't counted here: in business days it would end too late. */
export const DIAS_CORRIDOS = `${CORREM}, e esta conta é de dias úteis: conte este prazo pela norma dele.`;
/** The same where nobody has said what kind of lawsuit it is. */
export const SO_DIAS_UTEIS = `${CORREM}: não os conte aqui.`;

const SEGMENTOS_CORRIDOS = ['6', '7', '9'];
const AREAS_CORRIDAS =
  /\bcrim|pena[li]|\bjuri\b|violencia|infancia|adolescente|falencia|falimentar|recuperacao (?:judicial|extrajudicial)/;
/** Before a federal court they are pensions and careers of soldiers, or public offices: civil lawsuits. */
const AREAS_DE_OUTRA_JUSTICA = /milita|eleitor/;

/**
 * Whose deadlines a lawsuit has, nothing where nobody has said it. Its number tells labour, electoral and military courts;
 * a criminal lawsuit is numbered like a civil one.
 */
export function procedimentoDe({ area, numero }: { area?: string; numero?: string }) {
  const digitos = somenteDigitos(numero);
  const segmento = digitos.length === 20 ? digitos[13] : '';
  const dita = semAcentos(area);
  if (segmento === '5' || dita.includes('trabalh')) return 'trabalhista';
  if (SEGMENTOS_CORRIDOS.includes(segmento ?? '') || AREAS_CORRIDAS.test(dita)) return 'corridos';
  if (segmento !== '4' && AREAS_DE_OUTRA_JUSTICA.test(dita)) return 'corridos';
  return dita.trim() ? 'civil' : undefined;
}
