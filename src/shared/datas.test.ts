/*
 * Checks diaDoCarimbo on both sides of local midnight, which São Paulo reaches at 03:00 UTC.
 */
import { expect, test } from 'vitest';
import { diaDoCarimbo } from './datas.js';

test.each([
  ['2026-07-15T01:30:00.000Z', '2026-07-14'],
  ['2026-07-15T03:00:00.000Z', '2026-07-15'],
  ['', ''],
])('a record made at %j was made on %j in São Paulo', (carimbo, dia) => expect(diaDoCarimbo(carimbo)).toBe(dia));
