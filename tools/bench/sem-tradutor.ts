import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Medida } from './medida.js';

/**
 * Takes the figures of a group (its `medir`) in a Node.js of their own: what runs TypeScript here slows some code
 * threefold, and writes names into functions that are sent to a page as text.
 */
export async function medirSemTradutor(grupo: string): Promise<Medida[]> {
  const { build } = await import('esbuild');
  const pasta = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    const programa = join(pasta, 'medir.mjs');
    await build({
      stdin: {
        contents: `import { medir } from './${grupo}.ts'; console.log(JSON.stringify(await medir())); process.exit();`,
        resolveDir: import.meta.dirname,
      },
      bundle: true,
      platform: 'node',
      format: 'esm',
      external: ['esbuild'],
      outfile: programa,
      logLevel: 'error',
    });
    return JSON.parse(execFileSync(process.execPath, [programa], { encoding: 'utf8' }));
  } finally {
    rmSync(pasta, { recursive: true, force: true });
  }
}
