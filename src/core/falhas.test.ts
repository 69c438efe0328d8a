/*
 * Checks how comoFrase words plain messages, system errors with a known code, and messages that
 * quote such an error as their cause.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { gravarArquivo } from '../disk/arquivo.js';
import { comoFrase } from './falhas.js';

// Leading error names go, but one inside a sentence stays. When nothing is left, as with 'Error: '
// or no message, the general sentence steps in.
test.each([
  ['Entre de novo para continuar', 'Entre de novo para continuar'],
  ['TypeError: Error: E-mail incorreto', 'E-mail incorreto'],
  ['O tribunal respondeu Error: 500', 'O tribunal respondeu Error: 500'],
  ['Error: ', 'Falha na operação.'],
  [undefined, 'Falha na operação.'],
])('%j', (mensagem, frase) => expect(comoFrase(new Error(mensagem))).toBe(frase));

test.each([
  ['ENOSPC', 'no space left on device'],
  ['EDQUOT', 'disk quota exceeded'],
])('what a sentence quotes of the system is in the user’s language too: %s', (code, ingles) => {
  // The cause has no path, so its sentence ends at “gravar” and the full stop follows without a
  // gap.
  const cause = Object.assign(new Error(`${code}: ${ingles}, write`), { code });
  const erro = new Error(`A restauração parou: ${cause.message}. Tente de novo`, { cause });
  expect(comoFrase(erro)).toBe('A restauração parou: Não há espaço no disco para gravar. Tente de novo');
});

test('a file that Excel has open isn’t told as a missing right', () => {
  // Outside Windows, basename doesn't split at backslashes, so the expectations look only for the
  // start of the sentence.
  const path = 'C:\\Mesa\\Relatório.xlsx.3f2b8c1e-0d4a-4c55-9a51-6a1f0f6f9b2e.tmp';
  const erro = (syscall: string) => Object.assign(new Error('EPERM'), { code: 'EPERM', syscall, path });
  expect(comoFrase(erro('rename'), 'win32')).toContain('Outro programa está usando');
  expect(comoFrase(erro('open'), 'win32')).toContain('Sem permissão para usar');
});

test('a failure of the system names the file, not the temporary one', () => {
  const semPasta = join(novaPasta(), 'sumiu', 'Cópia de segurança.vestorinbackup');
  const falhar = () => {
    try {
      // If this didn't throw, falhar would return undefined and the comparison below would fail.
      gravarArquivo(semPasta, '');
    } catch (erro) {
      return comoFrase(erro);
    }
  };
  expect(falhar()).toBe('Arquivo ou pasta não encontrado: Cópia de segurança.vestorinbackup');
});
