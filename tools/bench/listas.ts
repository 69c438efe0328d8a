/*
 * Measures a central server holding 20,000 lawsuits while 200 members keep their lists open. The
 * members live in a child process, so their work doesn't take time from the server's thread. In
 * each of nine rounds a record is edited, the child reports once all members have fetched the
 * change, and small requests are timed meanwhile. With the child gone, the full list is timed
 * before and after 4,000 records receive a long history.
 */
import { fork } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { join } from 'node:path';
import { atualizarRegistro } from '../../src/central-servidor/registros/registros.js';
import { criarServidorCentral } from '../../src/central-servidor/servidor.js';
import { numeroJudicial } from '../../testing/escritorio.js';
import { novaPessoa, novoEscritorio } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { doMeio, type Medida } from './medida.js';

const PROCESSOS = 20_000;
const PESSOAS = 200;
const COM_HISTORICO = 4_000;

/** A large office whose collaborators all have its lawsuits open, each of them the author of some; a colleague edits one. */
export async function medidas(): Promise<Medida[]> {
  const servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') });
  const { db } = servidor;
  const porta = await servidor.iniciar();
  const escritorioId = novoEscritorio(db, 'Prado & Lemos');
  const helena = novaPessoa(db, escritorioId, 'Helena Prado', [], 'gerente');
  const pessoas = Array.from({ length: PESSOAS }, (_, n) => novaPessoa(db, escritorioId, `Membro ${n}`));
  const incluir = db.prepare(
    `INSERT INTO registros (id, escritorio_id, tipo, titulo, descricao, criado_por, criado_em, conteudo)
     VALUES (?, ?, 'processos', ?, 'Defeito no conserto do carro.', ?, ?, ?)`,
  );
  // The first record gets a known id, because the rounds below edit that one.
  const id = randomUUID();
  // One transaction spares a commit for each of the 20,000 rows. The authors take turns, so each
  // member wrote 100 of them.
  db.transaction(() => {
    for (let n = 0; n < PROCESSOS; n++) {
      const dados = JSON.stringify({ numeroCNJ: numeroJudicial(n), cliente: `Cliente ${n}`, area: 'Civil' });
      const autor = pessoas[n % PESSOAS]!.id;
      incluir.run(n ? randomUUID() : id, escritorioId, `Ação ${n}`, autor, new Date().toISOString(), dados);
    }
  })();

  const pedir = criarPedidor(porta);
  // Sends requests one after the other for as long as continua agrees, which is told how many are
  // done, and gives doMeio of their times. It must agree at least once, or there is nothing to
  // take the middle of.
  const pequenos = async (continua: (feitos: number) => boolean): Promise<number> => {
    const tempos: number[] = [];
    while (continua(tempos.length)) {
      const inicio = performance.now();
      await pedir('GET sessao', undefined, helena);
      tempos.push(performance.now() - inicio);
    }
    return doMeio(tempos);
  };
  const quieto = await pequenos((feitos) => feitos < 300);

  const leitores = fork(join(import.meta.dirname, 'leitores.mjs'), [
    String(porta),
    ...pessoas.map(({ token }) => token),
  ]);
  // The child's first message comes only after every member has loaded the list and kept its
  // marker; an edit before that could already be part of the list.
  await once(leitores, 'message');
  const chegadas: number[] = [];
  const enquantoIsso: number[] = [];
  for (let vez = 0; vez < 9; vez++) {
    const titulo = `Ação corrigida ${vez}`;
    const inicio = performance.now();
    // The edit must be stored before the title is sent, as the readers ask for changes at once and
    // throw if the first one lacks that title.
    atualizarRegistro(db, helena.token, 'processos', id, { titulo });
    leitores.send(titulo);
    let chegou = false;
    // Listening starts in the same synchronous stretch as the sending, so the answer can't arrive
    // unheard.
    const todos = once(leitores, 'message').then(() => {
      chegou = true;
      chegadas.push(performance.now() - inicio);
    });
    // chegou is still false here, so at least one request is timed in each round, however fast the
    // readers are.
    enquantoIsso.push(await pequenos(() => !chegou));
    await todos;
  }
  // The child listens for messages and wouldn't end by itself.
  leitores.kill();

  // All records are read again after any change that came from elsewhere.
  const listar = async (): Promise<number> => {
    const tempos: number[] = [];
    for (let vez = 0; vez < 5; vez++) {
      // Touches every row without changing a title, and runs before the clock starts.
      db.exec('UPDATE registros SET titulo = titulo');
      const inicio = performance.now();
      await pedir('GET processos', undefined, helena);
      tempos.push(performance.now() - inicio);
    }
    return doMeio(tempos);
  };
  // Must be taken before the update below, which enlarges the records for good.
  const semHistorico = await listar();
  const historico = Array.from({ length: 60 }, (_, n) => ({
    data: '2019-04-02',
    descricao: `Juntada de petição ${n}`,
  }));
  // json(?) has the bound text stored as an array; without it SQLite would put in one long string.
  // 60 entries in 4,000 records make 240,000.
  db.prepare(
    `UPDATE registros SET conteudo = json_set(conteudo, '$.historicoMigrado', json(?))
     WHERE rowid IN (SELECT rowid FROM registros LIMIT ${COM_HISTORICO})`,
  ).run(JSON.stringify(historico));
  const comHistorico = await listar();
  await servidor.parar();
  return [
    {
      nome: 'A lista de 20.000 processos, 4.000 com o histórico do programa anterior (sem ele)',
      nosso: comHistorico,
      referencia: semHistorico,
      limite: 3,
    },
    {
      nome: `Uma edição até a última de ${PESSOAS} listas abertas com 20.000 processos (3 s)`,
      nosso: doMeio(chegadas),
      referencia: 3_000,
      limite: 1,
    },
    {
      nome: 'Um pedido pequeno enquanto isso (sem ninguém)',
      nosso: doMeio(enquantoIsso),
      referencia: quieto,
      limite: 5,
    },
  ];
}
