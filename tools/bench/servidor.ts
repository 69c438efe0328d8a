/*
 * Measures the office server in four situations: listing records, writing one, answering a small
 * request during sign-ins, and answering it beside idle connections. The first two are compared
 * with bare work on the same database file, through the second connection that `abrirServidorNu`
 * opens; the last two with the same small request in quiet, timed once as `quieto`. The order
 * matters: the records are there before the listing, the writes come after it so that they don't
 * lengthen the list, and `quieto` is taken before any load begins.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { criarRegistro } from '../../src/central-servidor/registros/registros.js';
import { criarServidorCentral } from '../../src/central-servidor/servidor.js';
import { novaPessoa, novoEscritorio } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { comparar, doMeio, type Medida } from './medida.js';
import { abrirServidorNu } from './servidor-nu.js';

/**
 * The names of the results spell out 1.000 and 10.000 themselves: whoever changes these two
 * numbers has to change those texts too.
 */
const REGISTROS = 1_000;
const CONEXOES = 10_000;
const CLIENTE = {
  descricao: 'Cliente desde 2019. Prefere ser atendido por telefone, de manhã.',
  dados: { cpfCnpj: '529.982.247-25', telefone: '(11) 97765-1020', email: 'cliente@correio.com.br' },
};

export async function medidas(): Promise<Medida[]> {
  const arquivo = join(novaPasta(), 'central.db');
  const servidor = criarServidorCentral({ arquivo });
  const { db } = servidor;
  const base = `http://127.0.0.1:${await servidor.iniciar()}`;
  const escritorioId = novoEscritorio(db, 'Prado & Lemos');
  const helena = novaPessoa(db, escritorioId, 'Helena Prado', [], 'gerente');
  const criar = (numero: number) =>
    criarRegistro(db, helena.token, 'clientes', { ...CLIENTE, titulo: `Cliente ${numero}` });
  for (let numero = 0; numero < REGISTROS; numero++) criar(numero);
  // Reads the answer to its end, so the transfer of the body counts in the time. Options are
  // spread last: a caller that passes `headers` replaces the authorization instead of adding to
  // it.
  const pedir = async (endereco: string, opcoes: RequestInit = {}) => {
    const resposta = await fetch(endereco, { headers: { authorization: `Bearer ${helena.token}` }, ...opcoes });
    return resposta.arrayBuffer();
  };

  const nu = await abrirServidorNu(arquivo, escritorioId, 'clientes');
  const listar = await comparar(
    () => {
      // After a change, the server has to read them again.
      db.exec('UPDATE registros SET titulo = titulo WHERE rowid = 1');
      return pedir(`${base}/v1/operacional/clientes`);
    },
    () => pedir(nu.endereco),
    60,
  );

  // Prepared once, outside the measured time. The three statements take their values by name from
  // one shared object, and each uses only the names that it mentions.
  const inserir = [
    `INSERT INTO registros (id, escritorio_id, tipo, titulo, descricao, criado_por, criado_em, visibilidade, conteudo)
     VALUES (hex(randomblob(16)), @escritorio, 'processos', 'Cliente', @descricao, @autor, @em, 'escritorio', @dados)`,
    "INSERT INTO auditoria (em, autor_id, escritorio_id, acao, detalhe) VALUES (@em, @autor, @escritorio, 'criado', '{}')",
    `INSERT INTO eventos_operacionais (escritorio_id, modulo, acao, registro_id, titulo, autor_id, autor_email, em)
     VALUES (@escritorio, 'processos', 'criado', '', 'Cliente', @autor, '', @em)`,
  ].map((sql) => nu.banco.prepare(sql));
  const valores = { escritorio: escritorioId, autor: helena.id, descricao: CLIENTE.descricao };
  // Both sides run inside this process without HTTP: `criar` calls the server's function directly.
  const gravar = await comparar(
    () => criar(0),
    () => {
      // Takes the write lock at once rather than at the first insert. The three rows then become
      // durable together at the COMMIT, not in a transaction each.
      nu.banco.exec('BEGIN IMMEDIATE');
      const em = new Date().toISOString();
      for (const linha of inserir) linha.run({ ...valores, em, dados: JSON.stringify(CLIENTE.dados) });
      nu.banco.exec('COMMIT');
    },
    200,
  );

  const pequeno = () => pedir(`${base}/v1/operacional/sessao`);
  // Serves as the reference of both last results.
  const quieto = await mediana(pequeno, 200);

  // Twenty people sign in at once, each with an account of his own.
  let pessoa = 0;
  // The counter moves on with each call, so the twenty requests carry pessoa0 to pessoa19.
  const entrar = () =>
    pedir(`${base}/v1/operacional/login`, {
      method: 'POST',
      body: JSON.stringify({ email: `pessoa${pessoa++}@correio.com.br`, senha: 'cartório 2027' }),
    });
  let entrando = true;
  // The flag falls when all twenty are answered or as soon as one request fails; otherwise the
  // loop below would go on forever.
  const entradas = Promise.all(Array.from({ length: 20 }, entrar)).finally(() => {
    entrando = false;
  });
  const enquantoEntram: number[] = [];
  // Each pass adds the time of one request, so the number of samples depends on how long the
  // sign-ins take. There is at least one, because the flag can't fall before the first check.
  while (entrando) enquantoEntram.push(await mediana(pequeno, 1));
  await entradas;

  // The idle connections are held by a process of their own, which gets the port and their number
  // as text. Measuring waits for its first message.
  const ociosas = fork(join(import.meta.dirname, 'conexoes-ociosas.mjs'), [new URL(base).port, String(CONEXOES)]);
  await once(ociosas, 'message');
  const comOciosas = await mediana(pequeno, 200);
  ociosas.kill();

  nu.fechar();
  await servidor.parar();
  return [
    { nome: 'listar 1.000 registros do servidor / servidor nu com a mesma consulta', ...listar, limite: 2 },
    { nome: 'gravar um registro no servidor / a mesma transação no banco', ...gravar, limite: 2 },
    {
      nome: 'pedido pequeno enquanto 20 pessoas entram / sem ninguém',
      nosso: doMeio(enquantoEntram),
      referencia: quieto,
      limite: 3,
    },
    {
      nome: 'pedido pequeno com 10.000 conexões ociosas / sem elas',
      nosso: comOciosas,
      referencia: quieto,
      limite: 2,
    },
  ];
}

/**
 * Runs the operation one call after the other, never overlapping, and hands all the times to
 * `doMeio`. With `vezes` at 1 that is a single time.
 */
async function mediana(operacao: () => Promise<unknown>, vezes: number): Promise<number> {
  const tempos: number[] = [];
  for (let vez = 0; vez < vezes; vez++) {
    const inicio = performance.now();
    await operacao();
    tempos.push(performance.now() - inicio);
  }
  return doMeio(tempos);
}
