/*
 * Runs the local assistant against a test server that plays the model server, answering both the
 * list of models and the chat. `servir` queues the chat answers, `perguntar` asks with a valid
 * question that each test alters, and `conversas` reads back the chat requests that were sent. The
 * filter for hidden reasoning, the trimming of the history and the choice of records are also
 * tested directly. The list of received requests is shared and emptied before every test.
 */
import type { ServerResponse } from 'node:http';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { criarFontes } from '../../../testing/fontes.js';
import { pedir } from '../../research/rede.js';
import type { Processo } from '../../shared/store/processos.js';
import { historicoParaModelo, responder } from './assistente-local.js';
import { contextoSelecionado } from './contexto-selecionado.js';
import { criarFiltroRaciocinio } from './raciocinio.js';

/**
 * The observations are longer than what is shared of a field, one task belongs to another process,
 * and the drafts belong to 'p2' or to none, so a wrong selection shows up in the tests.
 */
const escritorio = {
  processos: () => [{ id: 'p1', numeroInterno: 7, cliente: 'Marta', observacoes: 'x'.repeat(2000) } as Processo],
  tarefas: () => [{ processoId: 'p1', titulo: 'Contestar' }, { processoId: 'p2' }],
  minutas: () => [
    { id: 'm2', titulo: 'Réplica', texto: 'Excelência', versao: 2, processoId: 'p2' },
    { id: 'm3', titulo: 'Carta', texto: 'Prezados' },
  ],
};
const fontes = await criarFontes();
afterAll(fontes.fechar);
beforeEach(() => {
  fontes.recebidos.length = 0;
});

type Resposta = (resposta: ServerResponse) => void;
/** Plays the model server; the last answer serves for every further chat. */
const servir = (...respostas: Resposta[]) => {
  // The list of models gets its own answer and doesn't use up a queued one. With two answers
  // queued, the first chat takes the first and all later chats get the second.
  fontes.responder = ({ endereco }) =>
    endereco.endsWith('/api/tags')
      ? { json: { models: [{ name: 'qwen3:1.7b', size: 9 }] } }
      : ((respostas.length > 1 ? respostas.shift() : respostas[0]) as Resposta);
};
const linha = (content: string) => `${JSON.stringify({ message: { content } })}\n`;
/**
 * Ends without a line break, so the last line of a stream must be read even when nothing closes
 * it.
 */
const FIM = '{"done":true,"done_reason":"stop"}';
const dizer = (texto: string) => (resposta: ServerResponse) => void resposta.end(linha(texto) + FIM);

async function perguntar(pedido: object = {}, tempos = {}) {
  const partes: string[] = [];
  const entrada = { modelo: 'qwen3:1.7b', pergunta: 'O que é usucapião?', ...pedido };
  const endereco = 'http://localhost:11434';
  const resposta = await responder(entrada, (parte) => partes.push(parte), { pedir, escritorio, endereco, ...tempos });
  return { resposta, partes };
}
const conversas = () =>
  fontes.recebidos.filter(({ endereco }) => endereco.endsWith('/api/chat')).map(({ corpo }) => JSON.parse(corpo));

test('an answer is handed over as it comes, whatever its pieces cut', async () => {
  const inicio = 'Usucapião é a aquisição da propriedade pela posse. '.repeat(4);
  // The tags of the reasoning are cut across three messages, so no single piece shows a whole
  // opening or closing tag.
  const bytes = Buffer.from(linha('<thi') + linha(`nk>hmm</th`) + linha(`ink>${inicio}`) + linha('Até já.') + FIM);
  // 'ã' takes two bytes in UTF-8, and the first write stops between them. Decoding each chunk on
  // its own would spoil the letter.
  const meio = bytes.indexOf('ã') + 1;
  servir((resposta) => {
    resposta.write(bytes.subarray(0, meio));
    setTimeout(() => resposta.end(bytes.subarray(meio)), 20);
  });
  const { resposta, partes } = await perguntar();
  expect(partes).toEqual([inicio, 'Até já.']);
  expect(resposta).toMatchObject({ texto: `${inicio}Até já.`, modelo: 'qwen3:1.7b', incompleta: false, fontes: [] });
  expect(conversas()).toMatchObject([{ stream: true, think: false, options: { num_predict: -1 } }]);
});

// A tag that was begun but never completed turns out to be ordinary text and is given back at the
// end. Reasoning that is never closed is dropped.
test.each([
  [['<th', 'ink>a</thi', 'nk>b'], 'b'],
  [['a <thi'], 'a <thi'],
  [['a<think>b'], 'a'],
])('hidden reasoning in %j', (partes, esperado) => {
  const filtro = criarFiltroRaciocinio();
  expect(partes.map(filtro.adicionar).join('') + filtro.terminar()).toBe(esperado);
});

test('a model that thinks aloud in English is asked once more, without the records', async () => {
  // The English text is over 300 characters long, so it has to be recognised and held back while
  // it streams; the caller must see only the second answer.
  servir(dizer('Okay, the user wants me to explain. '.repeat(9)), dizer('É a posse prolongada.'));
  const { resposta, partes } = await perguntar({ compartilharContexto: true, processoId: 'p1' });
  expect([resposta.texto, ...partes]).toEqual(['É a posse prolongada.', 'É a posse prolongada.']);
  const [primeira, segunda] = conversas().map(({ messages }) => JSON.stringify(messages));
  // 'Contestar' is the title of a task of 'p1', so it shows whether the records were in the
  // messages.
  expect([primeira?.includes('Contestar'), segunda?.includes('Contestar')]).toEqual([true, false]);
  // The single answer serves both attempts, so the second one fails as well and the error reaches
  // the caller.
  servir(dizer('I need to respond in Portuguese.'));
  await expect(perguntar()).rejects.toThrow('O modelo não respondeu em português.');
});

test.each([
  [{ pergunta: 'x'.repeat(4001) }, 'A pergunta passa de 4.000 caracteres'],
  [{ pergunta: ' ' }, 'Escreva uma pergunta para a IA'],
  [{ modelo: 'outro' }, 'não está instalado no Ollama'],
  [{ processoId: 'p1' }, 'Autorize a leitura do processo e da minuta'],
  [{ historico: [{ role: 'system', content: 'x' }] }, 'Histórico inválido'],
])('a question that isn’t asked (%#)', async (pedido, recusa) => {
  // The list of models may still be requested; what must not happen is a chat.
  await expect(perguntar(pedido)).rejects.toThrow(recusa);
  expect(conversas()).toEqual([]);
});

test('a server that falls silent, fails or sends something else', async () => {
  // The stream is begun and never ended. The same server serves the next two checks: the first
  // runs out of patience with the silence, the second with the total time.
  servir((resposta) => void resposta.write(linha('Era uma vez')));
  await expect(perguntar({}, { silencioMs: 60 })).rejects.toThrow('O Ollama parou de responder.');
  await expect(perguntar({}, { totalMs: 60 })).rejects.toThrow('A resposta passou de quinze minutos.');
  servir((resposta) => void resposta.end('{"error":"sem memória"}'));
  await expect(perguntar()).rejects.toThrow('sem memória');
  servir((resposta) => void resposta.end('<html>'));
  await expect(perguntar()).rejects.toThrow('O Ollama respondeu de um jeito que o Vestorin não entende.');
  servir((resposta) => void resposta.writeHead(500).end());
  await expect(perguntar()).rejects.toThrow('O Ollama falhou. Feche-o, abra-o de novo e repita.');
});

test('a model is asked for the room that long records take', async () => {
  servir(dizer('Junte os recibos.'));
  await perguntar();
  // 14,000 characters are the most that is kept of one message. At three characters a token they
  // need more than 4,666 tokens, before the instructions and the answer are counted. For the short
  // question no window is requested, which leaves the server's own setting in place.
  await perguntar({ historico: [{ role: 'user', content: 'a'.repeat(14_000) }] });
  const [curta, longa] = conversas().map(({ options }) => options.num_ctx);
  expect(curta).toBeUndefined();
  expect(longa).toBeGreaterThan(14_000 / 3);
});

test('the model reads the end of what was said before', () => {
  // Of ten messages the last eight remain, '2' to '9', in their original order.
  const historico = Array.from({ length: 10 }, (_, vez) => ({ role: 'user', content: `${vez}` }));
  expect(historicoParaModelo(historico).map(({ content }) => content)).toEqual([...'23456789']);
  // Of 20,000 characters the last 14,000 are kept, which are exactly the 'b's. The notice in front
  // comes on top of that limit.
  const [longa] = historicoParaModelo([{ role: 'user', content: 'a'.repeat(6000) + 'b'.repeat(14_000) }]);
  expect(longa?.content).toBe(
    `[Trecho final de mensagem anterior para adequação ao contexto do modelo]\n${'b'.repeat(14_000)}`,
  );
});

test('only the chosen records are shared', () => {
  const { texto, fontes } = contextoSelecionado({ processoId: 'p1' }, escritorio);
  expect(fontes).toEqual(['Ficha do processo 7', 'Tarefas registradas (1 exibidas)']);
  expect(texto).toContain('"cliente": "Marta"');
  expect(texto).toContain(`"${'x'.repeat(1400)}"`);
  expect(contextoSelecionado({ minutaId: 'm2' }, escritorio).fontes).toEqual(['Minuta Réplica (v2)']);
  // 'm1' isn't among the drafts, 'm2' belongs to 'p2', 'm3' belongs to no process, and the last
  // one isn't a valid identifier. Asking for a draft together with a process requires that the two
  // belong together.
  const recusas = {
    m1: 'versão substituída',
    m2: 'não pertence ao processo',
    m3: 'não pertence ao processo',
    '../m2': 'Identificador inválido',
  };
  for (const [minutaId, recusa] of Object.entries(recusas)) {
    expect(() => contextoSelecionado({ processoId: 'p1', minutaId }, escritorio)).toThrow(recusa);
  }
});
