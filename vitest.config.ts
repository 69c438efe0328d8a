import { defineConfig } from 'vitest/config';

const comum = { env: { TZ: 'America/Sao_Paulo' }, testTimeout: 60_000 };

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
          testTimeout: 90_000,
          hookTimeout: 60_000,
          // What a person would wait for; a busy machine takes longer than a second for it.
          expect: { poll: { timeout: 10_000 } },
          maxWorkers: 5,
        },
      },
    ],
  },
});
