import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { gravarArquivo } from '../store/colecao.js';
import { comoFrase } from './falhas.js';

test.each([
  ['Faça login para acessar os dados locais', 'Faça login para acessar os dados locais'],
  ["Error invoking remote method 'local:entrar': TypeError: Error: E-mail incorreto", 'E-mail incorreto'],
  ['O tribunal respondeu Error: 500', 'O tribunal respondeu Error: 500'],
  ['Error: ', 'Falha na operação.'],
  [undefined, 'Falha na operação.'],
])('%j', (mensagem, frase) => expect(comoFrase(new Error(mensagem))).toBe(frase));

test('a failure of the system names the file, not the temporary one', () => {
  const semPasta = join(mkdtempSync(join(tmpdir(), 'vestorin-')), 'sumiu', 'Cópia de segurança.vestorinbackup');
  const falhar = () => {
    try {
      gravarArquivo(semPasta, '');
    } catch (erro) {
      return comoFrase(erro);
    }
  };
  expect(falhar()).toBe('Arquivo ou pasta não encontrado: Cópia de segurança.vestorinbackup');
});
