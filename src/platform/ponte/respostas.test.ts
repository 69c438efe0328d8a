import { setImmediate as proximoInstante } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { criarCorreio } from './respostas.js';

test('joins what is ready together and sends an unchanged answer only once', async () => {
  const mensagens: string[] = [];
  const correio = criarCorreio((mensagem) => mensagens.push(mensagem));
  const lista = Object.freeze(['a\nb']);
  correio.responder(1, 'listar', lista);
  correio.responder(2, 'contar', 7);
  correio.recusar(3, 'Não existe');
  await proximoInstante();
  correio.responder(4, 'listar', lista);
  correio.responder(5, 'listar outra', lista);
  correio.responder(6, 'listar', Object.freeze(['c']));
  await proximoInstante();
  correio.responder(7, 'contar', 8);
  correio.fechar();
  await proximoInstante();

  expect(mensagens).toEqual([
    '[["lembrar",1],["resposta",2],["recusa",3]]\n["a\\nb"]\n7\n"Não existe"',
    '[["igual",4],["lembrar",5],["lembrar",6]]\n\n["a\\nb"]\n["c"]',
  ]);
});
