/*
 * Pins down which court addresses and court units are accepted, the form they are kept in and the
 * message that a refusal carries.
 */
import { expect, test } from 'vitest';
import { validarJuizo, validarLink } from './link-tribunal.js';

// The third row is trimmed, its scheme and host go to lower case, the default port 443 is dropped
// and a slash is added before the query.
test.each([
  [undefined, ''],
  ['  ', ''],
  [' HTTPS://ESAJ.TJSP.JUS.BR:443?n=1 ', 'https://esaj.tjsp.jus.br/?n=1'],
  ['https://gov.br/consulta', 'https://gov.br/consulta'],
])('the link %j is stored as "%s"', (link, guardado) => expect(validarLink(link)).toBe(guardado));

const LOCAL = 'Copie o endereço inteiro da página, a partir de https://';
const OFICIAL = 'O endereço tem de ser de um tribunal (jus.br ou gov.br)';
test.each([
  [42, 'Copie o endereço inteiro da página, a partir de https://'],
  ['https://tjsp.jus.br\\consulta', 'Copie o endereço inteiro da página, a partir de https://'],
  [`https://tjsp.jus.br/${'a'.repeat(2048)}`, 'Copie o endereço inteiro da página, a partir de https://'],
  [`https://tjsp.jus.br/${'ã'.repeat(1000)}`, 'Copie o endereço inteiro da página, a partir de https://'], // too long once escaped
  ['tjsp.jus.br/consulta', 'Copie o endereço inteiro da página, a partir de https://'],
  ['http://tjsp.jus.br/', LOCAL],
  ['https://ana@tjsp.jus.br/', LOCAL],
  ['https://tjsp.jus.br:8443/', LOCAL],
  ['https://0x7f.1/', LOCAL],
  ['https://localhost/', LOCAL],
  ['https://[::1]/', OFICIAL],
  ['https://falsojus.br/', OFICIAL],
  ['https://tjsp.jus.br.exemplo.com/', OFICIAL],
])('the link %j is refused', (link, mensagem) => expect(() => validarLink(link)).toThrow(mensagem));

test('a court unit is one line of at most 180 characters', () => {
  // The limit counts after trimming: 182 characters come in, 180 remain.
  expect(validarJuizo(` ${'a'.repeat(180)} `)).toHaveLength(180);
  for (const juizo of ['a'.repeat(181), '1ª Vara\nCível', '1ª Vara\u0007']) {
    expect(() => validarJuizo(juizo)).toThrow('Escreva o juízo numa linha, com até 180 caracteres');
  }
  expect(() => validarJuizo(7)).toThrow('Escreva o juízo numa linha, com até 180 caracteres');
});
