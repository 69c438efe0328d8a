import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { comoAgendar } from './instalacao.js';

test('the system copies everything each day, whatever signs the folder has', () => {
  const pasta = join(novaPasta(), "100% d'água");
  mkdirSync(pasta);
  const instalacao = {
    porta: 0,
    pastaDoTerminal: '/',
    certificadoProprio: [join(pasta, 'certificado.pem'), ''],
    programa: ['printf', '%s, '],
    ajustes: { VESTORIN_CENTRAL_DB: '/dados/escritorio.db' },
    sistema: 'linux',
  } as const;
  expect(comoAgendar(pasta, { ...instalacao, sistema: 'win32' })).toContain(
    'setx VESTORIN_CENTRAL_DB "/dados/escritorio.db"',
  );
  const [comando, resto] = /^0 20 \* \* \* (.+)$/m.exec(comoAgendar(pasta, instalacao))![1]!.split(/(?<!\\)%/);
  expect(resto).toBeUndefined();
  execFileSync('sh', ['-c', comando!.replaceAll('\\%', '%')]);
  expect(readFileSync(join(pasta, 'servidor.log'), 'utf8')).toBe(`copiar, ${pasta}, `);
});
