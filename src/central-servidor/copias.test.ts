/*
 * Checks from when a daily copy counts as asked for, made and missing. The first test runs the
 * terminal commands on a database file and reads the outcome as a manager does, through `equipe`;
 * the second gives `faltaCopia` fixed dates.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { novaPessoa, novoEscritorio } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { faltaCopia } from '../shared/server/membros.js';
import { abrirBanco } from './banco.js';
import { equipe } from './contas/equipe.js';
import { executarComando } from './terminal.js';

test('a manager learns since when a daily copy that was asked for is missing', async () => {
  const pastaDoTerminal = novaPasta();
  const arquivo = join(pastaDoTerminal, 'escritorio.db');
  mkdirSync(join(pastaDoTerminal, 'copias'));
  const db = abrirBanco(arquivo);
  const { token } = novaPessoa(db, novoEscritorio(db, 'Prado & Lemos'), 'Helena Prado', [], 'gerente');
  const onde = {
    arquivo,
    pastaDoTerminal,
    porta: 4680,
    certificadoProprio: [join(pastaDoTerminal, 'certificado.pem'), ''],
    programa: ['node', 'servidor.js'],
    ajustes: {},
    sistema: 'linux',
  } as const;
  const copiar = () => executarComando(onde, 'copiar', ['copias/']);
  // A copy made by hand before anything was scheduled: without a row `agendada`, `copiaDiariaEm`
  // finds no group and gives undefined.
  await executarComando(onde, 'copiar', [join(pastaDoTerminal, 'a-mao.db')]);
  expect(equipe(db, token).copiaEm).toBeUndefined();
  await executarComando(onde, 'agendar', ['copias']);
  const agendada = equipe(db, token).copiaEm!;
  await copiar();
  // The later of the two rows counts, so the copy just made takes the place of the hour of
  // scheduling.
  expect(equipe(db, token).copiaEm! > agendada).toBe(true);
  // A full disk takes no note of it, and the copy on another one is there.
  db.exec("CREATE TRIGGER cheio BEFORE INSERT ON copias_diarias BEGIN SELECT raise(ABORT, 'disk is full'); END");
  // The note fails and is told once on the console, while the command still reports its copy.
  const dito = vi.spyOn(console, 'error').mockReturnValue();
  expect(await executarComando(onde, 'copiar', ['disco-cheio.db'])).toContain('Cópia conferida em');
  expect(dito).toHaveBeenCalledOnce();
  dito.mockRestore();
});

test('a copy is missing after two days, and not on every Monday where the computer rests at the weekend', () => {
  // A Friday. Sunday, two days on, counts as missing; Monday is let pass, and Tuesday isn't. After
  // a copy on Thursday, even Monday counts.
  const sexta = '2026-12-04T23:00:00.000Z';
  const dias = ['2026-12-05', '2026-12-06', '2026-12-07', '2026-12-08'];
  expect(dias.map((dia) => faltaCopia(sexta, dia))).toEqual([false, true, false, true]);
  expect(faltaCopia('2026-12-03T23:00:00.000Z', '2026-12-07')).toBe(true);
  expect(faltaCopia('', '2026-12-07')).toBe(false);
});
