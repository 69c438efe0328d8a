/*
 * Checks how documents, offices and memberships are validated, against a fresh local office for
 * each case that needs state. The cases look at the refusal text and also at what a refused change
 * leaves behind, and the last test runs one person through a sequence in which each step depends
 * on the one before.
 */
import { expect, test } from 'vitest';
import { escritorioLocal } from '../../../testing/servico-local.js';
import { documentos, revogar, salvarEscritorio, salvarVinculo } from './comercial.js';

// The second column is either the digits returned or the refusal. The third row differs from the
// first only in its last check digit, and the 23 spaces exceed the limit of 22 before any
// trimming.
test.each([
  ['529.982.247-25', '52998224725'],
  ['11.222.333/0001-81', '11222333000181'],
  ['529.982.247-24', 'Este CPF não existe. Confira os números'],
  ['11.222.333/0001-82', 'Este CNPJ não existe. Confira os números'],
  ['111.111.111-11', 'Este CPF ou CNPJ não existe. Confira os números'],
  ['1234567890123', 'Informe o CPF ou o CNPJ'],
  [' '.repeat(23), 'Campo inválido'],
])('the document %s gives %s', (valor, esperado) => {
  if (/^\d+$/.test(esperado)) expect(documentos(valor)).toBe(esperado);
  else expect(() => documentos(valor)).toThrow(esperado);
});

const DADOS = {
  nome: 'Reis Advocacia',
  responsavel: 'Beto Reis',
  documento: '390.533.447-05',
  email: ' Beto@Reis.adv.br ',
  status: 'ativo',
};

test.each([
  [{ nome: 'RA' }, 'Informe o nome do escritório e o responsável'],
  [{ nome: 'R'.repeat(161) }, 'Campo inválido'],
  [{ email: 'beto' }, 'Confira o e-mail'],
  [{ status: undefined }, 'Escolha a situação'],
  [{ documento: '11.222.333/0001-81' }, 'Já existe um escritório com este CPF ou CNPJ'],
])('an office with %j is refused and changes nothing', (mudanca, recusa) => {
  const { estado } = escritorioLocal();
  const { id } = salvarEscritorio(estado, DADOS);
  // A deep copy is needed because salvarEscritorio changes the stored office in place; a plain
  // reference would be compared with itself.
  const antes = structuredClone(estado.comercial);
  expect(() => salvarEscritorio(estado, { ...DADOS, ...mudanca }, id)).toThrow(recusa);
  expect(estado.comercial).toEqual(antes);
  expect(salvarEscritorio(estado, DADOS, id)).toMatchObject({ documento: '39053344705', email: 'beto@reis.adv.br' });
});

test('one active membership for each e-mail, and one for each office', () => {
  const { estado, ana, escritorioId, carla } = escritorioLocal();
  const outro = estado.comercial.escritorios[1]!.id;
  const vinculo = { escritorioId: outro, email: ana.email, nome: 'Ana Lemos', ativo: true };
  expect(() => salvarVinculo(estado, vinculo)).toThrow('Esta pessoa já está num escritório');
  // Once revoked, her old membership still blocks a second one in the same office, but no longer
  // one in another.
  revogar(estado, ana.vinculoId);
  expect(() => salvarVinculo(estado, { ...vinculo, escritorioId })).toThrow('já esteve no escritório');
  expect(salvarVinculo(estado, vinculo).permissoes).toHaveLength(3);
  // Office and e-mail are left out, so they come from the revoked membership; reactivating it
  // fails because she is now active elsewhere.
  expect(() => salvarVinculo(estado, { nome: 'Ana Lemos', ativo: true }, ana.vinculoId)).toThrow(
    'já está num escritório',
  );
  expect(() => salvarVinculo(estado, { ...vinculo, escritorioId }, carla.vinculoId)).toThrow('não mudam');
});
