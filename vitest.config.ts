import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

const comum = {
  env: { TZ: 'America/Sao_Paulo' },
  // Only a test that hangs is ended. Each wait within one has its own limit, which says what didn't come; a busy machine
  // takes its time over everything.
  testTimeout: 600_000,
  hookTimeout: 300_000,
  expect: { poll: { timeout: 60_000 } },
};

export default defineConfig({
  test: {
    globalSetup: './testing/pasta-de-testes.ts',
    projects: [
      {
        test: {
          ...comum,
          name: 'unidades',
          sequence: { groupOrder: 0 },
          include: ['src/**/*.test.ts'],
          setupFiles: ['./testing/sem-descarga.ts', './testing/senhas-lembradas.ts'],
        },
      },
      {
        // Each file starts the real application in a real browser, so only a few may run at once.
        test: {
          ...comum,
          name: 'aplicativo',
          sequence: { groupOrder: 1 },
          include: ['e2e/**/*.test.ts'],
          setupFiles: ['./e2e/retrato-da-falha.ts'],
          maxWorkers: Math.min(5, Math.ceil(availableParallelism() * 0.6)),
        },
      },
    ],
  },
});
