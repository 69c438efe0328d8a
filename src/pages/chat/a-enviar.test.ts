/*
 * Checks the send queue against a fake server whose first call stays open until a test rejects it,
 * while later calls record their text. The queue is module state shared by both tests, so each has
 * to leave it empty: one by getting both messages through, the other by taking the failed one out.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { aEnviar, enviar, retirar, retomarEnvio } from './a-enviar.js';

const chegaram: string[] = [];
let recusarPrimeira = (_erro: Error) => {};
const operacionalChatEnviar = vi.fn();

beforeEach(async () => {
  vi.stubGlobal('sessionStorage', { getItem: () => null, setItem: () => undefined });
  vi.stubGlobal('vestorin', { operacionalChatEnviar });
  chegaram.length = 0;
  operacionalChatEnviar
    .mockReset()
    .mockImplementation(async (_conversa: string, { texto }: { texto: string }) => chegaram.push(texto))
    .mockImplementationOnce(() => new Promise((_cumprir, recusar) => (recusarPrimeira = recusar)));
  enviar('c1', 'primeira');
  enviar('c1', 'segunda');
  // The call starts in a promise callback, after `enviar` has returned. Until then
  // `recusarPrimeira` can't reject it.
  await vi.waitFor(() => expect(operacionalChatEnviar).toHaveBeenCalled());
});

test('a message that left too early goes again once the connection is back, before those behind it', async () => {
  retomarEnvio();
  recusarPrimeira(new Error('Sem contato'));
  await vi.waitFor(() => expect(aEnviar('c1')).toEqual([]));
  expect(chegaram).toEqual(['primeira', 'segunda']);
});

test('a message that fails says so at once, also where another was written meanwhile', async () => {
  recusarPrimeira(new Error('Sem contato'));
  await vi.waitFor(() => expect(chegaram).toEqual(['segunda']));
  const [falhou, ...outras] = aEnviar('c1');
  expect(outras).toEqual([]);
  expect(falhou).toMatchObject({ texto: 'primeira', enviando: false, falha: 'Sem contato' });
  if (falhou) retirar(falhou);
});
