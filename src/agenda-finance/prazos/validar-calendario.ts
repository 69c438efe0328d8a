/*
 * Checks a calendar typed in by a user and rebuilds it field by field, so what isn't named here is
 * dropped. The first rule that fails throws with a message for that field. Dates pass through
 * dateOnly and come out as keys, which gives stored holidays and suspensions one form to compare.
 * The court code helpers are shared with the deadline calculation, so both sides read a code
 * alike.
 */
import type { CalendarioJudicial, Suspensao } from '../../shared/agenda-finance/prazos.js';
import { key, plus } from '../../shared/dias.js';
import { DOMINIOS_OFICIAIS, hostOficial } from '../../shared/dominios-oficiais.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { dateOnly } from './date-only.js';

/**
 * ' tjrj ' becomes 'TJRJ'. siglaValida accepts capitals only, so this has to run before it.
 */
export const siglaDeTribunal = (valor: unknown): string => comoTexto(valor).trim().toUpperCase();
export const siglaValida = (sigla: string): boolean => /^[A-Z0-9-]{2,20}$/.test(sigla);

function textoEntre(valor: unknown, minimo: number, maximo: number, recusa: string): string {
  const texto = comoTexto(valor).trim();
  if (texto.length < minimo || texto.length > maximo) throw new Error(recusa);
  return texto;
}

/** The address where the calendar was read, in its normal form: only courts and the government count as a source. */
function validateSource(valor: unknown): string {
  const endereco = comoTexto(valor);
  // Checked first so that the user gets this message and not the error that new URL would throw.
  if (!URL.canParse(endereco)) throw new Error('Copie o endereço da fonte oficial, a partir de https://');
  const url = new URL(endereco);
  // A user name or password in the address is refused, as it would be stored along with it.
  if (url.protocol !== 'https:' || url.username || url.password || !hostOficial(url.hostname)) {
    throw new Error(`Use uma fonte oficial HTTPS (${DOMINIOS_OFICIAIS.map((dominio) => `*.${dominio}`).join(' ou ')})`);
  }
  return url.href;
}

function lerFeriados(lista: readonly unknown[], ano: number): string[] {
  const feriados = new Set<string>();
  for (const item of lista) {
    const dia = dateOnly(item);
    // The year is read in UTC; local time could put 1 January in the year before.
    if (dia.getUTCFullYear() !== ano) throw new Error('Feriado fora do ano informado');
    if (feriados.has(key(dia))) throw new Error(`Feriado repetido: ${key(dia)}`);
    feriados.add(key(dia));
  }
  // Sorting the keys as text also puts them in order of date.
  return [...feriados].sort();
}

/** A period may run into the next year or come from the one before. */
function lerSuspensao(valor: unknown, ano: number): Suspensao {
  const dados = comoRegistro(valor);
  if (!dados) throw new Error('Suspensão inválida');
  const [inicio, fim] = [dateOnly(dados.inicio), dateOnly(dados.fim)];
  // The end may be the same day as the start, and at most 366 days after it.
  if (inicio > fim || fim > plus(inicio, 366)) throw new Error('A suspensão termina depois de começar');
  // Touching the year is enough: 20/12/2024 to 20/01/2025 is accepted in the calendars of both
  // 2024 and 2025.
  if (fim.getUTCFullYear() < ano || inicio.getUTCFullYear() > ano) {
    throw new Error('A suspensão não é deste ano');
  }
  const motivo = comoTexto(dados.motivo) || 'Ato judicial informado';
  return { inicio: key(inicio), fim: key(fim), motivo: motivo.slice(0, 200) };
}

/** A calendar as it may be stored, without what the store itself sets. */
export function validarCalendario(valor: unknown): Omit<CalendarioJudicial, 'id' | 'conferidoEm' | 'versao'> {
  const dados = comoRegistro(valor);
  if (!dados) throw new Error('Calendário inválido');
  const tribunal = siglaDeTribunal(dados.tribunal);
  if (!siglaValida(tribunal)) throw new Error('Informe a sigla do tribunal, como TJRJ ou TRF2');
  const unidade = textoEntre(dados.unidade, 3, 120, 'Informe a comarca');
  const ano = Number(dados.ano);
  if (!Number.isInteger(ano) || ano < 2000 || ano > 2100) throw new Error('Ano do calendário inválido');
  const fonteUrl = validateSource(dados.fonteUrl);
  const ato = textoEntre(dados.ato, 5, 250, 'Diga qual é o ato ou o calendário');
  const revisor = textoEntre(dados.revisor, 3, 120, 'Diga quem conferiu');
  // Needs the value true itself; 1 or 'true' is refused.
  if (dados.coberturaConfirmada !== true) {
    throw new Error('Marque que conferiu o calendário do ano inteiro');
  }
  // Anything that isn't a list is taken as an empty one, so a year without holidays or suspensions
  // is accepted.
  const feriados: unknown[] = Array.isArray(dados.feriados) ? dados.feriados : [];
  const suspensoes: unknown[] = Array.isArray(dados.suspensoes) ? dados.suspensoes : [];
  if (feriados.length > 400 || suspensoes.length > 100)
    throw new Error('O calendário tem feriados e suspensões demais');
  return {
    tribunal,
    unidade,
    ano,
    fonteUrl,
    ato,
    revisor,
    coberturaConfirmada: true,
    feriados: lerFeriados(feriados, ano),
    suspensoes: suspensoes.map((suspensao) => lerSuspensao(suspensao, ano)),
  };
}
