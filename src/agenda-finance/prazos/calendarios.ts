/*
 * Keeps the reviewed court calendars as one list, which is read whole, changed as a copy and
 * written back whole. Court, unit and year together identify an entry when saving; removal goes by
 * id. Nothing is cached here, so each call begins with what the collection returns.
 */
import { randomUUID } from 'node:crypto';
import type { Colecao } from '../../disk/colecao.js';
import { type CalendarioJudicial, MAXIMO_DE_CALENDARIOS } from '../../shared/agenda-finance/prazos.js';
import { agoraIso } from '../../shared/datas.js';
import type { Sucesso } from '../../shared/pedidos.js';
import { minusculas } from '../../shared/texto.js';
import { validarCalendario } from './validar-calendario.js';

/** Where the office keeps the calendars that somebody has reviewed. */
export interface Calendarios {
  pasta: string;
  calendarios: Colecao<readonly CalendarioJudicial[]>;
}

type Foro = Pick<CalendarioJudicial, 'tribunal' | 'unidade'>;

/**
 * Capitals matter in the court but not in the unit.
 */
export const mesmoForo = (a: Foro, b: Foro): boolean =>
  a.tribunal === b.tribunal && minusculas(a.unidade) === minusculas(b.unidade);

export const lerCalendarios = ({ pasta, calendarios }: Calendarios): readonly CalendarioJudicial[] =>
  calendarios.ler(pasta);

/** There is one calendar for each unit and year: a later save takes the place of the one before. */
export function salvarCalendario(onde: Calendarios, valor: unknown): CalendarioJudicial {
  const dados = validarCalendario(valor);
  const lista = lerCalendarios(onde);
  const antigo = lista.find((calendario) => calendario.ano === dados.ano && mesmoForo(calendario, dados));
  // The limit applies to additions only; with a full list, an existing calendar can still be
  // reviewed.
  if (!antigo && lista.length >= MAXIMO_DE_CALENDARIOS) {
    throw new Error(`Já há ${MAXIMO_DE_CALENDARIOS} calendários. Exclua um antigo antes de cadastrar outro.`);
  }
  // A review keeps the id, so references to it stay valid, and counts the version up: 1 for a new
  // calendar, 2 after its first review.
  const novo = {
    ...dados,
    id: antigo?.id ?? randomUUID(),
    conferidoEm: agoraIso(),
    versao: (antigo?.versao ?? 0) + 1,
  };
  // Replaces the entry where it stands, so the order of the list does not change.
  const nova = antigo ? lista.map((calendario) => (calendario === antigo ? novo : calendario)) : [...lista, novo];
  onde.calendarios.gravar(onde.pasta, nova);
  return novo;
}

export function removerCalendario(onde: Calendarios, id: unknown): Sucesso {
  const lista = lerCalendarios(onde);
  const restantes = lista.filter((calendario) => calendario.id !== id);
  // An equal length means that no id matched; it throws before anything is written.
  if (restantes.length === lista.length) throw new Error('Calendário não encontrado');
  onde.calendarios.gravar(onde.pasta, restantes);
  return { sucesso: true };
}
