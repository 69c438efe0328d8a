/*
 * Tries `fazerUmaVez` with real entries of the cash book: a repeated key gives back the first
 * answer and writes nothing more. The first test changes server, session, body and account around
 * one key; the second looks at the table of kept keys itself. `banco` is a variable so that the
 * same helpers go on with a second connection.
 */
import { expect, test } from 'vitest';
import { escritorioNoServidor } from '../../testing/escritorio-no-servidor.js';
import { abrirBanco } from './banco.js';
import { abrirSessao } from './contas/contas.js';
import { revogar } from './contas/equipe.js';
import { esquecerAntigas, fazerUmaVez } from './escritas-feitas.js';
import { criarLancamento, listarLancamentos } from './financeiro/livro-caixa.js';

const PERICIA = { natureza: 'custa', descricao: 'Perícia', valorCentavos: 30_000 };

test('what was done under a key is done once: by the next server, in the next session, and whatever was typed since', () => {
  const { db, helena, ana, carla } = escritorioNoServidor();
  let banco = db;
  const lancar = (corpo: object = PERICIA, { token } = helena, chave = 'a') => {
    const escrita = { caminho: '/v1/operacional/financeiro/lancamentos', token, chave, corpo: { ...corpo } };
    return fazerUmaVez(banco, escrita, () => criarLancamento(banco, token, { ...corpo }));
  };
  const lancados = ({ token } = helena) => listarLancamentos(banco, token).lancamentos.length;

  // A refused write leaves no key behind, so the next line can use the same one with a valid
  // value.
  expect(() => lancar({ ...PERICIA, valorCentavos: 0 })).toThrow('maior que zero');
  const primeira = lancar();
  // Another connection to the same file stands for the next server: the answer has to come from
  // the table, not from memory.
  banco = abrirBanco(db.name);
  expect(lancar()).toEqual(primeira);
  // The key is made from the account, not from the token, so a new session of the same person
  // finds it.
  expect(lancar(PERICIA, { ...helena, token: abrirSessao(db, helena.id) })).toEqual(primeira);
  expect(() => lancar({ ...PERICIA, descricao: 'Perícia contábil' })).toThrow(/^Já gravado .* como “Perícia”/);
  expect(lancados()).toBe(1);

  // The same letter under another account is another key, and her office gets an entry of its own.
  lancar(PERICIA, carla);
  expect(lancados(carla)).toBe(1);
  expect(() => lancar(PERICIA, ana)).toThrow('Peça ao gerente do escritório o acesso ao financeiro');
  // The membership is asked for before a kept answer is repeated, so nobody gets it after leaving.
  revogar(db, helena.vinculoId);
  expect(() => lancar()).toThrow('Você não faz parte deste escritório');
});

test('a key is kept with its write or not at all, and only while somebody may still ask', () => {
  const { db, helena } = escritorioNoServidor();
  const escrita = { caminho: '/', token: helena.token, chave: 'a', corpo: {} };
  const guardadas = () => db.prepare('SELECT count(*) FROM escritas_feitas').pluck().get();
  const lancar = () => criarLancamento(db, helena.token, PERICIA);
  // Writes and then fails, as if stopped before the key was kept: the entry must go as well.
  const interrompida = () => {
    lancar();
    throw new Error('Queda');
  };
  expect(() => fazerUmaVez(db, escrita, interrompida)).toThrow('Queda');
  expect(listarLancamentos(db, helena.token).lancamentos).toEqual([]);
  // Reading doesn't raise `total_changes()`, so no key is kept, and `a` is still free for the
  // write below.
  fazerUmaVez(db, escrita, () => listarLancamentos(db, helena.token));
  expect(guardadas()).toBe(0);
  fazerUmaVez(db, escrita, lancar);
  expect(guardadas()).toBe(1);
  db.exec('UPDATE escritas_feitas SET em = em - 4 * 24 * 3600 * 1000');
  esquecerAntigas(db);
  expect(guardadas()).toBe(0);
});
