/*
 * Checks how comparar judges one incoming entry against what is stored: new, old or already known.
 * Each row of the table gives the entry, the stored ones and the source's last answer, and the
 * callback fills in the rest. Stored entries are signed with the real assinatura, so a row also
 * depends on which fields go into that hash. All times are fixed, which keeps the distances
 * between dates the same on every run.
 */
import { expect, test } from 'vitest';
import type { FonteDoMonitor } from '../shared/server/monitor-do-servidor.js';
import { assinatura, type EntradaMonitor } from './acompanhamento.js';
import { comparar } from './leitura-do-monitor.js';

const NUMERO = '50000021120268130024';
const AGORA = '2027-03-10T12:00:00.000Z';

/**
 * What a row leaves out gets a default in the callback: source djen, nothing stored, no earlier
 * answer, and registration at noon on 1 March 2027, nine days before AGORA.
 */
interface Caso {
  fonte?: FonteDoMonitor;
  /** What was stored before, with the number that it was found for. */
  antes?: readonly (EntradaMonitor & { numero?: string; contada?: boolean })[];
  agora: EntradaMonitor;
  respondeu?: string;
  seguidoEm?: string;
}

/**
 * assinatura hashes chave but not chaveAntiga, so an entry stored from this one is found under
 * 'marca', not under '9'.
 */
const publicacao = { chave: 'marca', chaveAntiga: '9', titulo: 'Intimação', data: '2027-03-05' };
/**
 * Keeps chaveAntiga '9' with another chave and title. It is therefore known where '9' was stored,
 * yet new where only 'marca' was.
 */
const cancelada = { ...publicacao, chave: 'marca-cancelada', titulo: 'Cancelamento: Intimação' };
/**
 * Without a chave, the signature rests on date, title and code; rows add chave '2' to make a
 * second act that is otherwise equal.
 */
const ato = { titulo: 'Petição', data: '2027-03-10', codigo: '' };
/**
 * Six hours before AGORA and on the same day in UTC.
 */
const ontem = '2027-03-10T06:00:00.000Z';

// Some rows differ in one value only, to pin a limit. Of two equal acts from a court, the second
// is new when dated 5 March but old when dated 2 March, with the same stored entry and last
// answer.
test.each<[string, 'nova' | 'antiga' | 'conhecida', Caso]>([
  ['published between the registration and the first answer', 'nova', { agora: publicacao }],
  ['published before the registration', 'antiga', { agora: { ...publicacao, data: '2027-02-20' } }],
  ['history after an empty first answer', 'antiga', { agora: { ...publicacao, data: '2025-02-20' }, respondeu: ontem }],
  ['published before it, the day written first', 'antiga', { agora: { ...publicacao, data: '20/02/2027' } }],
  ['a day late', 'nova', { agora: { ...publicacao, data: '2027-02-28' }, respondeu: ontem }],
  ['without its date', 'conhecida', { antes: [publicacao], agora: { ...publicacao, data: '' }, respondeu: ontem }],
  [
    'cancelled before an earlier version stored it',
    'conhecida',
    { antes: [{ ...publicacao, chave: '9' }], agora: cancelada, respondeu: ontem },
  ],
  ['cancelled since', 'nova', { antes: [publicacao], agora: cancelada, respondeu: ontem }],
  [
    'an old act after an empty first answer',
    'antiga',
    { fonte: 'datajud', agora: { ...ato, data: '2015-03-10' }, respondeu: ontem },
  ],
  [
    'from before the registration, late in the statistics',
    'antiga',
    {
      fonte: 'datajud',
      antes: [{ ...ato, data: '2027-02-01' }],
      agora: { ...ato, data: '2027-02-20' },
      respondeu: ontem,
    },
  ],
  [
    'registered by a clock that ran ahead',
    'nova',
    {
      fonte: 'datajud',
      antes: [{ ...ato, data: '2027-02-01' }],
      agora: ato,
      respondeu: ontem,
      seguidoEm: '2028-03-01T12:00:00.000Z',
    },
  ],
  [
    'another act of that name and day',
    'nova',
    { fonte: 'tribunal', antes: [ato], agora: { ...ato, chave: '2' }, respondeu: ontem },
  ],
  [
    'the second of two equal acts that the court enters days late',
    'nova',
    {
      fonte: 'tribunal',
      antes: [{ ...ato, data: '2027-03-05' }],
      agora: { ...ato, data: '2027-03-05', chave: '2' },
      respondeu: ontem,
    },
  ],
  [
    'sent again by the statistics with another hour',
    'conhecida',
    {
      fonte: 'datajud',
      antes: [{ ...ato, chave: 'uma', data: '2027-03-05T13:00:00.000Z' }],
      agora: { ...ato, chave: 'outra', data: '2027-03-05' },
      respondeu: ontem,
    },
  ],
  [
    'months old, on a court’s page that becomes readable only now',
    'antiga',
    { fonte: 'tribunal', agora: { ...ato, data: '2027-01-20' }, seguidoEm: '2026-10-01T12:00:00.000Z' },
  ],
  [
    'one that earlier versions took for the same',
    'antiga',
    {
      fonte: 'tribunal',
      antes: [{ ...ato, data: '2027-03-02' }],
      agora: { ...ato, data: '2027-03-02', chave: '2' },
      respondeu: ontem,
    },
  ],
  [
    'an act told before the court gave another number',
    'antiga',
    {
      fonte: 'tribunal',
      antes: [{ ...ato, data: '2027-03-02', numero: '1', contada: true }],
      agora: { ...ato, data: '2027-03-02' },
    },
  ],
])(
  '%s: %s',
  (_nome, esperado, { fonte = 'djen', antes = [], agora, respondeu, seguidoEm = '2027-03-01T12:00:00.000Z' }) => {
    // numero and contada are taken out of each stored entry before it is signed; the number goes
    // into the hash as its own argument, so a row with numero '1' gets a different signature.
    const { ineditas } = comparar({
      ...{ fonte, numero: NUMERO, entradas: [agora], agora: AGORA, seguidoEm },
      guardadas: antes.map(({ numero = NUMERO, contada = false, ...entrada }) => ({
        ...{ fonte, numero, contada, titulo: entrada.titulo ?? '', data: entrada.data ?? '' },
        assinatura: assinatura(fonte, numero, entrada),
      })),
      respostas: { [fonte]: respondeu },
    });
    // One entry goes in, so the first of ineditas is enough; an empty list means that it was
    // recognised.
    const [inedita] = ineditas;
    expect(inedita ? (inedita.nova ? 'nova' : 'antiga') : 'conhecida').toBe(esperado);
  },
);
