import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { EventoChat } from '../shared/server/conversas.js';
import { atendentesDoFluxo } from './atendentes-do-chat.js';
import { type ClienteOperacional, criar } from './cliente-operacional.js';

let servidor: Server;
let pedidos: string[];
let fluxos: ServerResponse[];
let aceitar: boolean;
let operacional: ClienteOperacional;
let eventos: EventoChat[];
let chat: ReturnType<typeof atendentesDoFluxo>;
let fechada: AbortController;
const pedido = () => ({ janela: { fechada: fechada.signal } });
const tipos = () => eventos.map(({ tipo }) => tipo);

function atender({ url, headers }: IncomingMessage, resposta: ServerResponse): void {
  pedidos.push(`${url} ${headers.authorization ?? ''}`.trim());
  if (!url?.endsWith('/eventos')) return void resposta.end('{"token":"abc"}');
  if (!aceitar) return void resposta.writeHead(503).end();
  fluxos.push(resposta);
  resposta.write('retry: 1200\n: conectado\n\n');
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  [pedidos, fluxos, eventos, aceitar, fechada] = [[], [], [], true, new AbortController()];
  servidor = createServer(atender);
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));
  operacional = criar({ configuracao: { adminUrl: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}` } });
  await operacional.login({});
  chat = atendentesDoFluxo({ operacional, contarAQuemPediu: (_pedido, evento) => eventos.push(evento) });
});
afterEach(() => {
  vi.useRealTimers();
  void chat.operacionalChatParar(pedido());
  servidor.close();
  servidor.closeAllConnections();
});

const ate = (condicao: () => unknown) =>
  vi.waitFor(() => expect(condicao()).toBeTruthy(), { interval: 5, timeout: 30_000 });

test('events arrive once and in order, wherever the network cuts them', async () => {
  expect(chat.operacionalChatEscutar(pedido())).toEqual({ conectando: true });
  await ate(() => fluxos.length);
  const texto = [
    ': pulso',
    'data: {"tipo":"conversa","conversaId":"ação 1"}',
    'data: {quebrado',
    'data:{"tipo":"conversa","conversaId":"sem espaço"}',
    'data: {"tipo":"leitura"}\ndata: {"tipo":"segunda linha"}',
    'data: {"tipo":"mensagem","seq":7}',
  ];
  for (const byte of Buffer.from(texto.map((bloco) => `${bloco}\n\n`).join(''))) {
    fluxos[0]!.write(Buffer.of(byte));
    await new Promise(setImmediate);
  }
  await ate(() => eventos.length > 3);
  expect(eventos).toEqual([
    { tipo: 'reconectado' },
    { tipo: 'conversa', conversaId: 'ação 1' },
    { tipo: 'leitura' },
    { tipo: 'mensagem', seq: 7 },
  ]);
  // What it says now and then keeps it open.
  for (const vez of [5, 6]) {
    vi.advanceTimersByTime(30_000);
    fluxos[0]!.write('data: {"tipo":"leitura"}\n\n');
    await ate(() => eventos.length === vez);
  }
  expect(tipos()).not.toContain('desconectado');
});

test('a stream that drops, falls silent or brings nonsense begins anew, and half an event is forgotten', async () => {
  void chat.operacionalChatEscutar(pedido());
  await ate(() => tipos().includes('reconectado'));
  const quedas = [
    () => fluxos.at(-1)!.write('data: {"tipo":') && setTimeout(() => fluxos.at(-1)!.destroy(), 20),
    () => fluxos.at(-1)!.write('x\r\n\r\n'.repeat(20_000)),
    () => vi.advanceTimersByTime(45_000),
  ];
  for (const cair of quedas) {
    eventos.length = 0;
    cair();
    await vi.advanceTimersByTimeAsync(20);
    await ate(() => tipos().includes('desconectado'));
    aceitar = false;
    await vi.advanceTimersByTimeAsync(1_500);
    await ate(() => eventos.length === 2);
    aceitar = true;
    await vi.advanceTimersByTimeAsync(1_500);
    await ate(() => eventos.length === 3);
    expect(tipos()).toEqual(['desconectado', 'desconectado', 'reconectado']);
  }
});

test.each<[string, () => unknown]>([
  ['asked to', () => chat.operacionalChatParar(pedido())],
  ['its window is gone', () => fechada.abort()],
  ['somebody signs in', () => operacional.login({})],
  ['its user signs out', () => operacional.sair()],
  ['another office is chosen', () => operacional.alternar('dias')],
])('the stream ends without a word when %s', async (_caso, encerrar) => {
  void chat.operacionalChatEscutar(pedido());
  await ate(() => tipos().length);
  const fim = new Promise((cumprir) => fluxos[0]!.once('close', cumprir));
  await encerrar();
  await fim;
  await vi.advanceTimersByTimeAsync(5_000);
  expect(fluxos).toHaveLength(1);
  expect(tipos()).toEqual(['reconectado']);
});

test('one stream takes the place of the other, also during its pause', async () => {
  aceitar = false;
  void chat.operacionalChatEscutar(pedido());
  await ate(() => tipos().includes('desconectado'));
  aceitar = true;
  void chat.operacionalChatEscutar(pedido());
  await vi.advanceTimersByTimeAsync(5_000);
  await ate(() => fluxos.length);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(fluxos).toHaveLength(1);
});

test('a page of messages is asked for by the one before it', async () => {
  await chat.operacionalChatMensagens(pedido(), 'c1', 0);
  await chat.operacionalChatMensagens(pedido(), '../sair', 120);
  expect(pedidos.slice(1)).toEqual([
    '/v1/operacional/chat/conversas/c1 Bearer abc',
    '/v1/operacional/chat/conversas/..%2Fsair?antes=120 Bearer abc',
  ]);
});
