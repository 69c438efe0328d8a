/*
 * Installs small shell commands in a folder on PATH and runs them through lerSaida, first for what
 * a program receives and returns, then for the ways a run can fail.
 */
import { delimiter } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { criarDubles } from '../../testing/dubles.js';
import { lerSaida } from './ferramentas.js';

const LIMITES = { tempoMs: 60_000, limiteBytes: 100 };
afterEach(() => vi.unstubAllEnvs());

test('a tool gets its arguments, but neither secrets nor more time and room than it may have', async () => {
  const dubles = criarDubles();
  // The relative entry is skipped by the lookup; the system folders keep commands such as sleep
  // within reach.
  vi.stubEnv('PATH', `.${delimiter}${dubles.pasta}${delimiter}/usr/bin${delimiter}/bin`);
  vi.stubEnv('OPENAI_API_KEY', 'sk-segredo');
  dubles.instalar('ferramenta', 'echo "petição"');
  expect(await lerSaida('ferramenta', ['-a', 'um arquivo.pdf'], LIMITES)).toBe('petição\n');
  expect(dubles.chamadas('ferramenta')).toEqual([['-a', 'um arquivo.pdf']]);
  expect(dubles.ambiente('ferramenta')).not.toContain('sk-segredo');

  // Pads to 200 digits, twice the limit: inicioBasta accepts the first 100 zeros, and without it
  // the same run is rejected.
  dubles.instalar('falante', 'printf "%0200d" 1');
  dubles.instalar('lenta', 'exec sleep 5');
  dubles.instalar('quebrada', 'exit 3');
  expect(await lerSaida('falante', [], { ...LIMITES, inicioBasta: true })).toBe('0'.repeat(100));
  for (const ferramenta of ['falante', 'lenta', 'quebrada', 'ausente']) {
    await expect(lerSaida(ferramenta, [], { ...LIMITES, tempoMs: 300 })).rejects.toThrow();
  }
});
