/*
 * Checks that `lerRegistros` gives what `JSON.parse` would, on a value whose strings hold
 * quotation marks, brackets and backslashes that could mislead a scan of bytes.
 */
import { expect, test } from 'vitest';
import { lerRegistros } from './registros-do-backup.js';

test('records are read one by one as they would be all at once', () => {
  const conteudo = {
    comprovantes: {},
    versao: 1,
    arquivos: {
      'cadastro-pecas.json': [
        { id: '1', texto: 'Aço: "},{"\\ ][', formulario: { partes: [{ nome: 'é' }, [1, 2]] } },
        { id: '2', texto: '\\\\"' },
        null,
        3,
      ],
      'vazia.json': [],
      'escritorio-config.json': { nome: 'Prado, Lima', listas: [[1], ['a,b']] },
    },
    anexos: { 'a.pdf': 12 },
    repositorio: { indice: [{ id: 'x' }], arquivos: {} },
    banco: 7,
  };
  const texto = Buffer.from(JSON.stringify(conteudo));
  // A limit of 0 forces the reading in pieces; the default in the next check leaves this short
  // text to a single `JSON.parse`.
  expect(lerRegistros(texto, 0)).toEqual(conteudo);
  expect(lerRegistros(texto)).toEqual(conteudo);
  // A text cut short must fail, not yield the records read until then.
  expect(() => lerRegistros(texto.subarray(0, 200), 0)).toThrow(SyntaxError);
});
