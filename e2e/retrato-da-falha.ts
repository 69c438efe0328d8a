import { basename, join } from 'node:path';
import { afterEach } from 'vitest';
import { janelas } from './aplicativo.js';

const PASTA = join(import.meta.dirname, '..', 'telas', 'falhas');

// What stood in the windows when a test gave up tells more than the line that did.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return;
  const nome = `${basename(task.file.name, '.test.ts')} ${task.name}`.replace(/\W+/g, '-').slice(0, 100);
  const retratos = [...janelas].map((pagina, n) =>
    pagina.screenshot({ path: join(PASTA, `${nome}-${n}.png`), timeout: 10_000 }),
  );
  await Promise.allSettled(retratos);
});
