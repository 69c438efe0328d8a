/*
 * Checks how changes are merged into a list already read, and that simultaneous readings share the
 * first full one. The second test replaces the global `vestorin` with counted functions.
 */
import { expect, test, vi } from 'vitest';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { juntar, lerRegistros } from './ler-registros.js';

/**
 * The id becomes the day of creation, so a higher id is a newer record and the expected order can
 * be read from the ids.
 */
const registro = (id: string, titulo = id) => ({ id, titulo, criadoEm: `2027-01-0${id}` }) as RegistroEscritorio;
const titulos = (lista: readonly RegistroEscritorio[]) => lista.map(({ titulo }) => titulo).join();

test('what has changed takes its place in the list, and what has gone leaves it', () => {
  const antes = [registro('5'), registro('3'), registro('1')];
  const mudar = (novos: RegistroEscritorio[], sairam: string[] = []) =>
    titulos(juntar(antes, { marca: '', registros: novos, sairam }));
  expect(mudar([registro('3', 'outro nome')])).toBe('5,outro nome,1');
  expect(mudar([registro('6'), registro('4')], ['3'])).toBe('6,5,4,1');
  // `toBe` asks for the very same array: without changes no new list is made.
  expect(juntar(antes, { marca: '', registros: [], sairam: [] })).toBe(antes);
});

test('two parts of a page that ask at once have the whole list sent once', async () => {
  const operacionalListar = vi.fn(async () => ({ marca: 'a', registros: [registro('1')] }));
  const operacionalMudancas = vi.fn(async () => ({ marca: 'b', registros: [registro('2')], sairam: [] }));
  vi.stubGlobal('vestorin', { operacionalListar, operacionalMudancas });
  const lidas = await Promise.all([lerRegistros('processos'), lerRegistros('processos')]);
  // The second caller waits for the first and then asks only for changes, which puts '2' before
  // '1'.
  expect(lidas.map(titulos)).toEqual(['1', '2,1']);
  expect(operacionalListar).toHaveBeenCalledOnce();
});
