/** How amounts, shares, days, times and sentences are written, on the screen and in files. */

const REAIS = new Intl.NumberFormat('pt-BR', { style: 'currency', currency: 'BRL' });

export const money = (valor: unknown): string => REAIS.format(Number(valor) || 0);

export const pctTxt = (valor: number | null): string =>
  valor === null ? '—' : `${valor.toLocaleString('pt-BR', { maximumFractionDigits: 1 })}%`;

/** A rate with all its decimals. */
export const taxaTxt = (taxa: number): string => `${taxa.toLocaleString('pt-BR', { maximumFractionDigits: 4 })}%`;

export function fmtDate(data: unknown): string {
  const texto = String(data ?? '');
  const [, ano, mes, dia] = /^(\d{4})-(\d{2})-(\d{2})/.exec(texto) ?? [];
  return ano ? `${dia}/${mes}/${ano}` : texto || '—';
}

/** A moment by date and hour, as short as they get. */
export const momento = (instante: string | null | undefined): string =>
  instante ? new Date(instante).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' }) : '';

/** A date or a moment as people write it, where a text holds one as forms keep them; any other text stays as it is. */
export function dataEscrita(texto: string): string {
  if (/^\d{4}-\d{2}-\d{2}$/.test(texto)) return fmtDate(texto);
  return /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}/.test(texto) && Date.parse(texto) ? momento(texto) : texto;
}

/** Inclusive days, empty where the period is open. */
export function nomeDoPeriodo({ inicio = '', fim = '' }: { inicio?: string; fim?: string }): string {
  if (inicio && fim) return inicio === fim ? fmtDate(inicio) : `${fmtDate(inicio)} a ${fmtDate(fim)}`;
  if (inicio) return `Desde ${fmtDate(inicio)}`;
  return fim ? `Até ${fmtDate(fim)}` : 'Todo o período';
}

/** Seconds as hours, minutes and seconds. */
export function duracao(segundos: unknown): string {
  const total = Math.max(0, Math.floor(Number(segundos) || 0));
  return [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60]
    .map((parte) => String(parte).padStart(2, '0'))
    .join(':');
}

/** A number with its noun, which agrees with it. */
export const plural = (quantos: number, um: string, varios: string): string =>
  `${quantos.toLocaleString('pt-BR')} ${quantos === 1 ? um : varios}`;

/** Ends a sentence once, however it came: refusals bring no full stop, and names like "Ltda." bring one too many. */
export function comPonto(frase: string): string {
  const inteira = frase.trimEnd().replace(/(?<!\.)\.\.$/, '.');
  return !inteira || /[.!?…:][”"]?$/.test(inteira) ? inteira : `${inteira}.`;
}
