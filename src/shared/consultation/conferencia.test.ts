import { expect, test } from 'vitest';
import { cobrir } from './conferencia.js';

const AGORA = Date.parse('2027-01-15T15:00:00Z');
const ha = (horas: number) => new Date(AGORA - horas * 3_600_000).toISOString();

test('an answer counts for a day and a half; none and one from the future count as silence', () => {
  expect(cobrir([ha(1), ha(20), ha(35)], AGORA)).toEqual({ total: 3, hoje: 1, calados: 0, desde: ha(35) });
  expect(cobrir([ha(1), ha(40), ha(60), ''], AGORA)).toEqual({ total: 4, hoje: 1, calados: 3, desde: ha(60) });
  expect(cobrir([ha(-24 * 365), ''], AGORA)).toMatchObject({ hoje: 0, calados: 2, desde: '' });
  expect(cobrir([], AGORA)).toEqual({ total: 0, hoje: 0, calados: 0, desde: '' });
});
