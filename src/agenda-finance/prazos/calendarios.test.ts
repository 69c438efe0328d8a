/*
 * Checks how court calendars are tidied, replaced, refused, removed and limited in number, each
 * time against the collection on disk in a fresh folder.
 */
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES } from '../../store/colecoes.js';
import { lerCalendarios, removerCalendario, salvarCalendario } from './calendarios.js';

const novo = () => ({ pasta: novaPasta(), calendarios: COLECOES.calendarios });
/**
 * Untidy on purpose: spaces and small letters in the court, the year as text and capitals in the
 * host, so that the first test can see them put right.
 */
const dados = {
  tribunal: ' tjrj ',
  unidade: 'Comarca da Capital',
  ano: '2025',
  fonteUrl: 'https://WWW.TJRJ.jus.br',
  ato: 'Ato Normativo 20/2024',
  revisor: 'Helena Prado',
  coberturaConfirmada: true,
};

test('one calendar for each unit and year: a new review takes the place of the last one', () => {
  const onde = novo();
  const primeiro = salvarCalendario(onde, {
    ...dados,
    feriados: ['2025-06-19', '2025-04-23'],
    suspensoes: [{ inicio: '2024-12-20', fim: '2025-01-06' }],
  });
  expect(primeiro).toMatchObject({
    tribunal: 'TJRJ',
    ano: 2025,
    fonteUrl: 'https://www.tjrj.jus.br/',
    feriados: ['2025-04-23', '2025-06-19'],
    suspensoes: [{ motivo: 'Ato judicial informado' }],
    versao: 1,
  });
  const outro = salvarCalendario(onde, { ...dados, ano: 2026 });
  // The unit differs only in its capitals, so this is a review of the first calendar. It keeps the
  // id and becomes version 2; its holidays are empty, since nothing is carried over from the
  // version before.
  const revisto = salvarCalendario(onde, { ...dados, unidade: 'COMARCA DA CAPITAL' });
  expect(revisto).toMatchObject({ id: primeiro.id, unidade: 'COMARCA DA CAPITAL', versao: 2, feriados: [] });
  // The reviewed calendar stays in its old place, ahead of the one for 2026.
  expect(lerCalendarios(onde)).toEqual([revisto, outro]);

  expect(() => removerCalendario(onde, 'outro')).toThrow('Calendário não encontrado');
  removerCalendario(onde, primeiro.id);
  expect(lerCalendarios(onde)).toEqual([outro]);
});

test.each([
  [{ tribunal: 'TJ RJ' }, 'Informe a sigla do tribunal'],
  [{ ano: 1999 }, 'Ano do calendário inválido'],
  [{ fonteUrl: 'www.tjrj.jus.br' }, 'Copie o endereço da fonte oficial'],
  [{ fonteUrl: 'http://www.tjrj.jus.br' }, 'Use uma fonte oficial HTTPS (*.jus.br ou *.gov.br)'],
  [{ fonteUrl: 'https://ana@www.tjrj.jus.br' }, 'Use uma fonte oficial HTTPS'],
  [{ fonteUrl: 'https://jus.br.example' }, 'Use uma fonte oficial HTTPS'],
  [{ fonteUrl: 'https://falsojus.br' }, 'Use uma fonte oficial HTTPS'],
  [{ coberturaConfirmada: 'true' }, 'Marque que conferiu'],
  [{ feriados: ['2026-01-01'] }, 'Feriado fora do ano informado'],
  [{ feriados: ['2025-04-21', '2025-04-21'] }, 'Feriado repetido: 2025-04-21'],
  [{ feriados: ['2025-02-29'] }, 'Informe uma data válida'],
  [{ suspensoes: [null] }, 'Suspensão inválida'],
  [{ suspensoes: [{ inicio: '2025-01-01', fim: '2026-01-03' }] }, 'A suspensão termina depois de começar'],
  [{ suspensoes: [{ inicio: '2024-12-20', fim: '2024-12-31' }] }, 'A suspensão não é deste ano'],
])('refuses a calendar with %j', (mudanca, recusa) => {
  const onde = novo();
  expect(() => salvarCalendario(onde, { ...dados, ...mudanca })).toThrow(recusa);
  // A refused calendar must leave nothing behind in the collection.
  expect(lerCalendarios(onde)).toEqual([]);
});

test('never writes more calendars than it can read again', () => {
  const onde = novo();
  const modelo = salvarCalendario(onde, dados);
  // Fills the collection directly up to the limit, with units from `Vara 0` to `Vara 1999`; the
  // unit in `dados` is no longer among them.
  onde.calendarios.gravar(
    onde.pasta,
    Array.from({ length: 2000 }, (_, indice) => ({ ...modelo, unidade: `Vara ${indice}` })),
  );
  expect(() => salvarCalendario(onde, dados)).toThrow('Já há 2000 calendários');
  // A review adds no entry, so it is accepted although the list is full: version 1 becomes 2 and
  // the length stays 2000.
  expect(salvarCalendario(onde, { ...dados, unidade: 'Vara 7' }).versao).toBe(2);
  expect(lerCalendarios(onde)).toHaveLength(2000);
});
