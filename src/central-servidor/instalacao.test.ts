/*
 * Tries out the scheduling and the certificate setup on real files, in a folder whose name has a
 * percent sign, a space and an apostrophe. The Windows task is read back from its XML, and the
 * cron line is really run by a shell. The program is printf, so the log shows exactly which
 * arguments arrived.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { elementosXml } from '../formats/arvore-xml.js';
import { atenderRede, comoAgendar } from './instalacao.js';

const pasta = join(novaPasta(), "100% d'água");
mkdirSync(pasta);
const instalacao = {
  porta: 0,
  pastaDoTerminal: '/',
  certificadoProprio: [join(pasta, 'certificado.pem'), join(pasta, 'chave.pem')],
  programa: ['printf', '%s, '],
  ajustes: { VESTORIN_CENTRAL_DB: '/dados/escritorio.db' },
  sistema: 'linux',
} as const;

test('the system copies everything each day, whatever signs the folder has', () => {
  const noWindows = comoAgendar(pasta, { ...instalacao, sistema: 'win32' });
  expect(noWindows).toContain('setx VESTORIN_CENTRAL_DB "/dados/escritorio.db"');
  const [, tarefa] = /copia" \/xml "(.+)"/.exec(noWindows)!;
  // The first character is the byte order mark, which has to go before the XML is read.
  const [argumentos] = elementosXml(readFileSync(tarefa!, 'utf16le').slice(1), (nome) => nome === 'Arguments');
  expect(argumentos!.filhos).toEqual([`"%s, " "copiar" "${pasta}/Vestorin/"`]);
  // Splits as cron does, at a percent sign without a backslash; no second part means that each one
  // was escaped.
  const [comando, resto] = /^0 20 \* \* \* (.+)$/m.exec(comoAgendar(pasta, instalacao))![1]!.split(/(?<!\\)%/);
  expect(resto).toBeUndefined();
  // cron removes these backslashes before the shell gets the command, so the test does it too.
  execFileSync('sh', ['-c', comando!.replaceAll('\\%', '%')]);
  expect(readFileSync(join(pasta, 'servidor.log'), 'utf8')).toBe(`copiar, ${pasta}/Vestorin/, `);
  // Mostly a disk that belongs to another account.
  const semPasta = join(pasta, 'servidor.log');
  // A file stands where the folder should be: it exists, yet nothing can be created inside it,
  // whichever account runs the test.
  expect(() => comoAgendar(semPasta, instalacao)).toThrow('Esta conta não consegue criar a pasta');
});

test('a certificate that no desktop could be given is made again', () => {
  // The missing folder makes the call fail before the certificate is written, as that comes last.
  // So the next call isn't stopped by a half-made attempt, and the third one, after a success, is.
  expect(() => atenderRede('servidor', { ...instalacao, pastaDoTerminal: join(pasta, 'outra') })).toThrow('ENOENT');
  expect(atenderRede('servidor', { ...instalacao, pastaDoTerminal: pasta })).toContain('https://servidor:0');
  expect(() => atenderRede('servidor', { ...instalacao, pastaDoTerminal: pasta })).toThrow('Já há um certificado');
});
