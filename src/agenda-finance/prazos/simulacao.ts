/*
 * Adds working or running days to a date, using just the holidays and suspensions in the request.
 * The input is checked first and both lists are brought to the same date keys, then the days are
 * stepped through one by one from the day after the start. Suspensions are given here as single
 * days, not as periods.
 */
import type { SimulacaoPrazo } from '../../shared/agenda-finance/prazos.js';
import { fimDeSemana, key, plus } from '../../shared/dias.js';
import { comoRegistro } from '../../shared/texto.js';
import { dateOnly } from './date-only.js';

const MAXIMO_DE_PASSOS = 10_000;

function lerDias(lista: unknown): string[] {
  if (!Array.isArray(lista) || lista.length > 2000) throw new Error('Calendário inválido');
  return lista.map((dia) => key(dateOnly(dia)));
}

/** Plain arithmetic over the days that the caller gives; it knows no rule of law, not even the recess. */
export function calcular(entrada: unknown): SimulacaoPrazo {
  // The defaults apply to a missing field; a null list is refused by lerDias.
  const { inicio, dias, tipo = 'uteis', feriados = [], suspensoes = [] } = comoRegistro(entrada) ?? {};
  let dia = dateOnly(inicio);
  const pedidos = Number(dias);
  if (!Number.isInteger(pedidos) || pedidos < 1 || pedidos > 3650) throw new Error('Informe de 1 a 3650 dias');
  if (tipo !== 'uteis' && tipo !== 'corridos') throw new Error('Escolha como o prazo é contado');
  const listas = [feriados, suspensoes].map(lerDias);
  const impedidos = new Set(listas.flat());

  let contados = 0;
  for (let passo = 0; contados < pedidos; passo++) {
    if (passo >= MAXIMO_DE_PASSOS) throw new Error('O prazo é longo demais');
    dia = plus(dia);
    // Running days count whatever the lists say, and the end isn't moved off a closed day.
    if (tipo === 'corridos' || !(fimDeSemana(dia) || impedidos.has(key(dia)))) contados++;
  }
  return {
    vencimento: key(dia),
    tipo,
    contados,
    exclusaoInicial: true,
    feriadosInformados: listas[0]!.length,
    suspensoesInformadas: listas[1]!.length,
    aviso:
      'SIMULAÇÃO ARITMÉTICA, não é prazo judicial. Use o módulo CPC com tribunal, unidade e calendários oficiais conferidos.',
  };
}
