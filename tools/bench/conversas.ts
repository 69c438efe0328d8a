/*
 * Measures a chat server under 500 open event streams. One server carries the streams and a second
 * has none, so the same small request can be timed on both. After that a group message is posted
 * 15 times, and each round lasts until every stream has received it. The stream handlers are
 * attached once and talk to the rounds through faltam and chegou.
 */
import { type ClientRequest, get } from 'node:http';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { abrirSessao } from '../../src/central-servidor/contas/contas.js';
import { criarServidorCentral } from '../../src/central-servidor/servidor.js';
import { novaPessoa, novoEscritorio } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { comparar, doMeio, type Medida } from './medida.js';

const MEMBROS = 50;
const FLUXOS = 500;

/** An office whose members all listen, with ten open windows each. */
export async function medidas(): Promise<Medida[]> {
  const [cheio, vazio] = [0, 1].map(() => criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') }));
  const { db } = cheio!;
  const [porta, outraPorta] = await Promise.all([cheio!.iniciar(), vazio!.iniciar()]);
  const escritorioId = novoEscritorio(db, 'Prado & Lemos');
  const membros = Array.from({ length: MEMBROS }, (_, n) => novaPessoa(db, escritorioId, `Membro ${n}`));
  const [ana, ...outros] = membros;
  const sozinho = novaPessoa(vazio!.db, novoEscritorio(vazio!.db, 'Dias'), 'Carla Dias');

  // The handlers read both variables at each event, so a round only has to set them anew. Until
  // the first round faltam starts at 0, and a stray message would take it to -1 without calling
  // chegou.
  let faltam = 0;
  let chegou = () => {};
  const abertos: ClientRequest[] = [];
  await Promise.all(
    Array.from({ length: FLUXOS }, (_, n) => {
      // Every stream gets a session of its own, and the members take turns: streams 0, 50, 100 and
      // so on belong to member 0.
      const authorization = `Bearer ${abrirSessao(db, membros[n % MEMBROS]!.id)}`;
      return new Promise<void>((aberto) => {
        const pedido = get(`http://127.0.0.1:${porta}/v1/operacional/chat/eventos`, { headers: { authorization } });
        // Destroying the requests at the end can raise an error event, which would end the process
        // if nothing listened.
        abertos.push(pedido.on('error', () => undefined));
        pedido.on('response', (resposta) => {
          resposta.on('data', (parte) => String(parte).includes('"mensagem"') && --faltam === 0 && chegou());
          aberto();
        });
      });
    }),
  );

  const pedir = criarPedidor(porta);
  const pedirSozinho = criarPedidor(outraPorta);
  const tempos = await comparar(
    () => pedir('GET sessao', undefined, ana),
    () => pedirSozinho('GET sessao', undefined, sozinho),
    200,
  );

  // The author isn't listed as a participant, yet her ten streams are among the 500 awaited.
  const grupo = { tipo: 'grupo', titulo: 'Todos', participantes: outros.map(({ id }) => id) };
  const { conversaId } = (await pedir('POST chat/conversas', grupo, ana)).corpo;
  const entregas: number[] = [];
  for (let vez = 0; vez < 15; vez++) {
    // Set before posting, as a message may reach a stream before the answer to the post arrives.
    faltam = FLUXOS;
    const todos = new Promise<void>((cumprir) => {
      chegou = cumprir;
    });
    const inicio = performance.now();
    await Promise.all([todos, pedir(`POST chat/conversas/${conversaId}/mensagens`, { texto: 'Oi' }, ana)]);
    entregas.push(performance.now() - inicio);
  }
  for (const pedido of abertos) pedido.destroy();
  await Promise.all([cheio!.parar(), vazio!.parar()]);
  return [
    { nome: `Um pedido pequeno com ${FLUXOS} fluxos do chat abertos (sem nenhum)`, ...tempos, limite: 3 },
    { nome: `Uma mensagem até ${FLUXOS} fluxos (50 ms)`, nosso: doMeio(entregas), referencia: 50, limite: 1 },
  ];
}
