/*
 * Holds comPonto to a single closing mark: a doubled full stop shrinks to one, while an ellipsis,
 * a question mark or a quoted full stop stays.
 */
import { expect, test } from 'vitest';
import { comPonto } from './escrita.js';

test.each([
  ['CPF inválido', 'CPF inválido.'],
  ['CPF inválido. ', 'CPF inválido.'],
  ['Já cadastrado para Padaria Sol Ltda..', 'Já cadastrado para Padaria Sol Ltda.'],
  ['Carregando...', 'Carregando...'],
  ['Quem assina?', 'Quem assina?'],
  ['O TJSP respondeu: “Tente mais tarde.”', 'O TJSP respondeu: “Tente mais tarde.”'],
  ['', ''],
])('"%s" ends once', (frase, inteira) => expect(comPonto(frase)).toBe(inteira));
