/*
 * Drives the answering side without a page: each test collects the delivered messages in an array
 * and reads them as text. Messages leave on `setImmediate`, so a test must let one such turn pass
 * before it looks. The same wait decides what shares a message and what goes into the next.
 */
import { setImmediate as proximoInstante } from 'node:timers/promises';
import { inflateRawSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { JsonRecebido } from '../../shared/resposta.js';
import { criarRespostas } from './respostas.js';

test('joins what is ready together and sends an unchanged answer only once', async () => {
  const mensagens: string[] = [];
  const respostas = criarRespostas((mensagem) => mensagens.push(mensagem));
  const lista = Object.freeze(['a\nb']);
  respostas.responder([1, 'listar', []], lista);
  respostas.responder([2, 'contar', []], 7);
  respostas.recusar(3, { mensagem: 'Não existe' });
  await proximoInstante();
  respostas.responder([4, 'listar', []], lista);
  respostas.responder([5, 'listar outra', []], lista);
  // Same channel and arguments as before but another value, so place 1 is overwritten. `listar
  // outra` got place 2 although it brought the same list, because a place belongs to a channel and
  // its arguments.
  respostas.responder([6, 'listar', []], Object.freeze(['c']));
  // A list that is frozen only on the outside may still change.
  const aberta = Object.freeze([{ prazo: 1 }]);
  respostas.responder([7, 'prazos', []], aberta);
  await proximoInstante();
  (aberta[0] as { prazo: number }).prazo = 2;
  respostas.responder([8, 'prazos', []], aberta);
  await proximoInstante();
  // Already queued when the page closes, so it is dropped: three messages are expected, not four.
  respostas.responder([9, 'contar', []], 8);
  respostas.fechar();
  await proximoInstante();

  // The blank line in the second message belongs to `igual`. Each return has a line, even an empty
  // one, because the page pairs them by position.
  expect(mensagens).toEqual([
    '[["lembrar",1,1],["resposta",2],["recusa",3]]\n["a\\nb"]\n7\n{"mensagem":"Não existe"}',
    '[["igual",4,1],["lembrar",5,2],["lembrar",6,1],["resposta",7]]\n\n["a\\nb"]\n["c"]\n[{"prazo":1}]',
    '[["resposta",8]]\n[{"prazo":2}]',
  ]);
});

test('a page that asks something else each time keeps the last few answers, and of other requests all the same', async () => {
  const mensagens: string[] = [];
  const respostas = criarRespostas((mensagem) => mensagens.push(mensagem));
  const lista = Object.freeze(['a']);
  respostas.responder([0, 'listar', []], lista);
  for (let numero = 1; numero < 100; numero++)
    respostas.responder([numero, 'buscar', [numero]], Object.freeze([numero]));
  respostas.responder([100, 'listar', []], lista);
  respostas.responder([101, 'buscar', [1]], Object.freeze([1]));
  await proximoInstante();
  const retornos = JSON.parse(mensagens[0]!.split('\n', 1)[0]!) as [string, number, number][];
  // `listar` holds place 1 and the searches take turns in places 2 to 7, seven in all. Request 7
  // pushed out the answer to `[1]`, so request 101 must send it again, while `listar` is untouched
  // by searches on another channel.
  expect(new Set(retornos.map(([, , lugar]) => lugar)).size).toBeLessThan(10);
  expect(retornos.slice(-2).map(([tipo]) => tipo)).toEqual(['igual', 'lembrar']);
});

test('answers that are too long for one message travel in several', async () => {
  const mensagens: string[] = [];
  const respostas = criarRespostas((mensagem) => mensagens.push(mensagem));
  // As JSON each text has 90,002 characters, just short enough to travel unpacked. 177 of them fit
  // below 16,000,000, so the 178th sends off the first message and 73 are left for a second.
  for (let numero = 0; numero < 250; numero++) respostas.responder([numero, 'ler', []], 'x'.repeat(90_000));
  await proximoInstante();
  expect(Math.max(...mensagens.map(({ length }) => length))).toBeLessThan(17_000_000);
  expect(mensagens.flatMap((mensagem) => JSON.parse(mensagem.split('\n', 1)[0] as string))).toHaveLength(250);
});

test('the answer of a server is passed on as it came, however its lines are broken', async () => {
  const mensagens: string[] = [];
  const respostas = criarRespostas((mensagem) => mensagens.push(mensagem));
  const recebido = new JsonRecebido(Buffer.from('{\n"titulo": "Ação"\n}'));
  respostas.responder([1, 'listar', []], recebido);
  respostas.responder([2, 'listar', []], recebido);
  await proximoInstante();
  // Received bytes are packed however short they are, so their own line breaks can't be taken for
  // those that separate the lines of a message.
  const [retornos, pacote = '', nada] = mensagens[0]!.split('\n');
  expect([retornos, nada]).toEqual(['[["lembrar",1,1],["igual",2,1]]', '']);
  expect(String(inflateRawSync(Buffer.from(pacote.slice(1), 'base64')))).toBe(String(recebido.bytes));
});
