/*
 * Runs the central server on a local port and listens to its chat events as a client does, over
 * fetch. Members open their streams with ouvir, then requests or direct changes in the database
 * follow, and the text that came in is compared. The streams have to be open before the change,
 * since the tests wait for what arrives afterwards.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPessoa, novoEscritorio, type Pessoa } from '../../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { alternar, sair } from '../contas/contas.js';
import { criarServidorCentral } from '../servidor.js';

let servidor: ReturnType<typeof criarServidorCentral>;
let base: string;
let escritorioId: string;
let ana: Pessoa;
let beto: Pessoa;
beforeEach(async () => {
  // Only the intervals are faked, so the pulse can be brought on by hand while the network and
  // other timers run as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') });
  base = `http://127.0.0.1:${await servidor.iniciar()}/v1/operacional/chat`;
  escritorioId = novoEscritorio(servidor.db, 'Prado & Lemos');
  ana = novaPessoa(servidor.db, escritorioId, 'Ana Lemos');
  beto = novaPessoa(servidor.db, escritorioId, 'Beto Reis');
});
afterEach(async () => {
  vi.useRealTimers();
  await servidor.parar();
});

const pedir = (caminho: string, { token }: Pessoa, dados?: unknown) =>
  fetch(`${base}/${caminho}`, {
    method: dados ? 'POST' : 'GET',
    headers: { authorization: `Bearer ${token}` },
    body: dados ? JSON.stringify(dados) : undefined,
  });

/** Reads a stream until a text has arrived in it, or to its end. */
async function ouvir(pessoa: Pessoa) {
  const resposta = await pedir('eventos', pessoa);
  const leitor = resposta.body!.pipeThrough(new TextDecoderStream()).getReader();
  // Grows over all calls of the returned function, so a later call also sees what came before.
  let ouvido = '';
  return async (esperado?: string): Promise<string> => {
    // Without an expected text this goes on until the server closes the stream. Such a call
    // therefore also proves that it was closed; otherwise the test would hang.
    while (esperado === undefined || !ouvido.includes(esperado)) {
      const { done, value } = await leitor.read();
      if (done) break;
      ouvido += value;
    }
    return ouvido;
  };
}

test('everybody in a conversation hears of a message, and nobody else', async () => {
  const carla = novaPessoa(servidor.db, escritorioId, 'Carla Dias');
  const [deAna, deBeto, deCarla] = await Promise.all([ouvir(ana), ouvir(beto), ouvir(carla)]);
  const criada = await pedir('conversas', ana, { tipo: 'individual', participantes: [beto.id] });
  expect(criada.status).toBe(201);
  const { conversaId } = (await criada.json()) as { conversaId: string };
  await pedir(`conversas/${conversaId}/mensagens`, ana, { texto: 'Segredo' });
  // The database is new, so the first message has seq 1.
  await pedir(`conversas/${conversaId}/leitura`, beto, { seq: 1 });
  const eventos = [
    { tipo: 'conversa', escritorioId, conversaId },
    { tipo: 'mensagem', escritorioId, conversaId, seq: 1, autorId: ana.id },
    { tipo: 'leitura', conversaId, escritorioId, usuarioId: beto.id, ultimaLidaSeq: 1 },
  ];
  // The read mark is the last of the three events, so once it has arrived the other two must be
  // there.
  for (const ouvido of [await deAna('leitura'), await deBeto('leitura')]) {
    // Six characters are the length of "data: "; the JSON comes after them.
    const linhas = ouvido.split('\n').filter((linha) => linha.startsWith('data: '));
    expect(linhas.map((linha) => JSON.parse(linha.slice(6)))).toEqual(eventos);
  }
  vi.advanceTimersByTime(18_000);
  // The exact text shows that Carla's stream got its opening and one pulse, but no event.
  expect(await deCarla('pulso')).toBe('retry: 1200\n: conectado\n\n: pulso\n\n');
});

test('whoever may not listen any more hears nothing further', async () => {
  const { db } = servidor;
  const outro = novoEscritorio(db, 'Dias Advogados');
  db.prepare(
    'INSERT INTO vinculos (id, escritorio_id, email, perfil, usuario_id, criado_em) VALUES (?, ?, ?, ?, ?, ?)',
  ).run('dias', outro, beto.email, 'colaborador', beto.id, '2027-01-04');
  const helena = novaPessoa(db, escritorioId, 'Helena Prado');
  // 43 characters fit the form of a token, so the refusal comes from the missing session.
  expect((await pedir('eventos', { ...ana, token: 'x'.repeat(43) })).status).toBe(401);
  const [deAna, deBeto, deHelena] = await Promise.all([ouvir(ana), ouvir(beto), ouvir(helena)]);

  // Beto's session moves to the other office while his stream is still open under the first one.
  alternar(db, beto.token, outro);
  expect((await pedir('conversas', ana, { tipo: 'individual', participantes: [beto.id] })).status).toBe(201);
  expect(await deBeto()).not.toContain('data:');
  // The closing quote makes this match the event's type and not the name conversaId.
  expect(await deAna('conversa"')).toContain('data:');

  // Ana loses her membership and Helena her session. No message follows, so it is the next pulse
  // that has to end both streams, before either one receives it.
  db.prepare('UPDATE vinculos SET ativa = 0 WHERE id = ?').run(ana.vinculoId);
  sair(db, helena.token);
  vi.advanceTimersByTime(18_000);
  expect(await deAna()).not.toContain('pulso');
  expect(await deHelena()).not.toContain('pulso');
});
