import { availableParallelism, totalmem } from 'node:os';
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
    // The files in `e2e` start the real application in a real browser, which takes up to 1.5 GB.
    maxWorkers: Math.max(1, Math.min(availableParallelism(), Math.floor(totalmem() / 1.5e9))),
    projects: [
      {
        test: {
          ...comum,
          name: 'unidades',
          include: ['src/**/*.test.ts'],
          setupFiles: ['./testing/sem-descarga.ts', './testing/senhas-lembradas.ts'],
        },
      },
      {
        test: {
          ...comum,
          name: 'aplicativo',
          include: ['e2e/**/*.test.ts'],
          setupFiles: ['./e2e/retrato-da-falha.ts'],
        },
      },
    ],
  },
});
