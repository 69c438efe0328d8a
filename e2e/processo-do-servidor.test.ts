/*
 * Starts the office server as a process of its own and kills it again and again while clients are
 * being written, to prove that whatever it confirmed is still there after a restart. Around that,
 * terminal commands and requests take one office from its creation to its suspension, all on the
 * same database file. Each step needs the state left by the one before, and each start hands out a
 * new process, port and request function.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import Sqlite from 'better-sqlite3';
import { beforeAll, expect, test } from 'vitest';
import { novaPasta } from '../testing/pasta-de-testes.js';
import { prepararServidor } from './programa-do-servidor.js';

const pasta = novaPasta();
const arquivo = join(pasta, 'central.db');
const copia = join(pasta, 'copia.db');
/** Somewhere on earth it is never the day that it is in UTC. */
const fuso = new Date().getUTCHours() < 10 ? 'Etc/GMT+12' : 'Pacific/Kiritimati';
/**
 * The process runs in UTC while the office has a zone with another date. At 09:00 UTC it is 21:00
 * of the day before in Etc/GMT+12; at 10:00 UTC it is already midnight of the next day in
 * Kiritimati.
 */
const env = {
  ...process.env,
  VESTORIN_CENTRAL_DB: arquivo,
  INIT_CWD: pasta,
  TZ: 'UTC',
  VESTORIN_CENTRAL_FUSO: fuso,
};
let servidor: Awaited<ReturnType<typeof prepararServidor>>;
beforeAll(async () => {
  servidor = await prepararServidor(env);
});

const helena = { email: 'helena@pradolemos.adv.br', senha: 'cartório 2027', nome: 'Helena Prado' };

test('an office’s first day, and nothing confirmed is lost whenever the server dies', async () => {
  const { terminal, ligar, desligar } = servidor;
  expect(await terminal('listar')).toContain('recusado: Não há dados em');
  let { processo, porta, pedir } = await ligar();
  // Without a command the terminal tries to start a server, which must be refused while the first
  // one holds the same database.
  expect(await terminal()).toContain('recusado: Outro servidor do escritório já usa');
  expect(await terminal('criar-escritorio', 'Prado & Lemos')).toContain('incluir-gerente E-MAIL "Prado & Lemos"');
  expect(await terminal('incluir-gerente', helena.email)).toContain('recusado: Ninguém tem conta com este e-mail');
  await pedir('POST registrar', helena);
  expect(await terminal('incluir-gerente', helena.email)).toContain(
    'Helena Prado (helena@pradolemos.adv.br) agora gerencia Prado & Lemos',
  );
  const { corpo: sessao } = await pedir('POST login', helena);
  expect(sessao).toMatchObject({ ativado: true, perfil: 'gerente' });

  const mensalidade = {
    natureza: 'mensalidade_cliente',
    descricao: 'Janeiro',
    valorCentavos: 100,
    situacao: 'liquidado',
  };
  const { corpo: lancado } = await pedir('POST financeiro/lancamentos', mensalidade, sessao);
  // The en-CA format gives year-month-day, as the server does. A server that took the date from
  // UTC would fail here at any hour.
  const hoje = new Intl.DateTimeFormat('en-CA', { timeZone: fuso }).format();
  expect(lancado.lancamento.dataLiquidacao).toBe(hoje);

  const confirmados: string[] = [];
  for (let queda = 1; queda <= 5; queda++) {
    let viva = true;
    const escrever = async (mesa: number) => {
      for (let vez = 0; viva; vez++) {
        const titulo = `Cliente ${queda}.${mesa}.${vez}`;
        const { status } = await pedir('POST clientes', { titulo }, sessao);
        // Only an answered write counts. One that was cut off may or may not have been stored, so
        // the check after the restart looks for missing titles and not for surplus ones.
        if (status === 201) confirmados.push(titulo);
      }
    };
    const antesDaQueda = confirmados.length;
    // The kill makes requests under way fail, which ends their desks with an error; allSettled
    // takes that in.
    const mesas = Promise.allSettled([escrever(1), escrever(2), escrever(3)]);
    await expect.poll(() => confirmados.length, { interval: 5 }).toBeGreaterThan(antesDaQueda + 10);
    // The wait grows from 7 to 35 milliseconds, so that the kills fall at different moments of the
    // writing.
    await esperar(queda * 7);
    // A copy that is made meanwhile holds all that was there when it began.
    if (queda === 5) {
      const antes = confirmados.length;
      expect(await terminal('copiar', 'copia.db')).toContain(`Cópia conferida em ${copia}`);
      // Proves that writing went on during the copy; otherwise the copy would have been made at
      // rest.
      expect(confirmados.length).toBeGreaterThan(antes);
      const copiados = new Set(new Sqlite(copia).prepare('SELECT titulo FROM registros').pluck().all());
      expect(confirmados.slice(0, antes).filter((titulo) => !copiados.has(titulo))).toEqual([]);
    }
    await desligar(processo, 'SIGKILL');
    viva = false;
    // The desks use the shared pedir, so they must have stopped before it is replaced, or they
    // would go on writing to the new server.
    await mesas;
    ({ processo, porta, pedir } = await ligar());
    const { corpo } = await pedir('GET clientes', undefined, sessao);
    const guardados = new Set(corpo.registros.map(({ titulo }: { titulo: string }) => titulo));
    expect(confirmados.filter((titulo) => !guardados.has(titulo))).toEqual([]);
  }

  // Somebody who only listens doesn't hold up its end.
  const headers = { authorization: `Bearer ${sessao.token}` };
  const fluxo = await fetch(`http://127.0.0.1:${porta}/v1/operacional/chat/eventos`, { headers });
  // Exit code 0 and no signal: the server ended by itself although the event stream was still
  // open.
  expect(await desligar(processo, 'SIGTERM')).toEqual([0, null]);
  expect(await fluxo.text()).toContain('conectado');
  // SQLite removes this file when the last connection closes properly, so its absence shows that
  // the database was closed.
  expect(existsSync(`${arquivo}-wal`)).toBe(false);

  expect(await terminal('suspender')).toContain('Prado & Lemos está suspenso');
  expect(await terminal('revogar', helena.email)).toContain('recusado: Isto não tem volta');
  expect(await terminal('revogar', helena.email, 'definitivamente')).toContain('não entra mais');
  expect(await terminal('listar')).toBe(`Prado & Lemos (suspenso)\n  ${helena.email}  gerente, revogado\n`);
  // The copy from the fifth round is still there and must not be overwritten.
  expect(await terminal('copiar', 'copia.db')).toContain('já existe');
  expect(await terminal('apagar')).toContain('recusado: Comando desconhecido: apagar');
});
