/*
 * Sends requests by channel name through criarPorta and checks what comes back, be it the
 * handler's answer or a refusal worded for the user.
 */
import { expect, test } from 'vitest';
import type { Atendentes } from '../shared/pedidos.js';
import { PEDIDOS } from '../shared/ponte.js';
import { recusaDe } from '../shared/recusa-de-campo.js';
import { criarPorta } from './porta.js';

/**
 * Each handler answers with its own channel name, so a result shows which one was reached.
 */
const atendentes = Object.fromEntries(Object.entries(PEDIDOS).map(([metodo, { canal }]) => [metodo, () => canal]));

test('a refusal reaches the page with the field that it is about', async () => {
  const recusar = async () => {
    // Thrown without a full stop: the door adds it and copies the field onto the new error.
    throw recusaDe('email', 'Confira o e-mail');
  };
  const atender = criarPorta({ ...atendentes, statusLocal: recusar } as unknown as Atendentes<typeof PEDIDOS>, {
    configuracao: {},
    sessao: { ativa: true },
  });
  await expect(atender({ janela: undefined }, 'local:status', [])).rejects.toMatchObject({
    message: 'Confira o e-mail.',
    campo: 'email',
  });
});

test('local data answer only to the signed-in owner outside server mode', async () => {
  // Both objects are changed between requests. One door serves the whole test because its guard
  // reads them anew each time.
  const [configuracao, sessao]: [{ centralUrl?: string }, { ativa: boolean }] = [{}, { ativa: false }];
  const atender = criarPorta(atendentes as unknown as Atendentes<typeof PEDIDOS>, { configuracao, sessao });
  const pedir = (canal: string) => atender({ janela: undefined }, canal, []);

  await expect(pedir('clientes:listar')).rejects.toThrow('Entre de novo para continuar');
  await expect(pedir('local:status')).resolves.toBe('local:status');
  sessao.ativa = true;
  await expect(pedir('clientes:listar')).resolves.toBe('clientes:listar');
  configuracao.centralUrl = 'https://escritorio.example';
  await expect(pedir('clientes:listar')).rejects.toThrow('Isto só existe sem o servidor do escritório.');
  await expect(pedir('local:status')).resolves.toBe('local:status');
  // Channels are looked up in a Map, so a name that plain objects inherit finds no handler.
  await expect(pedir('constructor')).rejects.toThrow('Operação desconhecida.');
});
