import { expect, test } from 'vitest';
import type { Atendentes } from '../shared/pedidos.js';
import { PEDIDOS } from '../shared/ponte.js';
import { recusaDe } from '../shared/recusa-de-campo.js';
import { criarPorta } from './porta.js';

const atendentes = Object.fromEntries(Object.entries(PEDIDOS).map(([metodo, { canal }]) => [metodo, () => canal]));

test('a refusal reaches the page with the field that it is about', async () => {
  const recusar = async () => {
    throw recusaDe('email', 'E-mail inválido');
  };
  const atender = criarPorta({ ...atendentes, statusLocal: recusar } as unknown as Atendentes<typeof PEDIDOS>, {
    configuracao: {},
    sessao: { ativa: true },
  });
  await expect(atender({ janela: undefined }, 'local:status', [])).rejects.toMatchObject({
    message: 'E-mail inválido.',
    campo: 'email',
  });
});

test('local data answer only to the signed-in owner outside server mode', async () => {
  const [configuracao, sessao]: [{ centralUrl?: string }, { ativa: boolean }] = [{}, { ativa: false }];
  const atender = criarPorta(atendentes as unknown as Atendentes<typeof PEDIDOS>, { configuracao, sessao });
  const pedir = (canal: string) => atender({ janela: undefined }, canal, []);

  await expect(pedir('clientes:listar')).rejects.toThrow('Faça login para acessar os dados locais');
  await expect(pedir('local:status')).resolves.toBe('local:status');
  sessao.ativa = true;
  await expect(pedir('clientes:listar')).resolves.toBe('clientes:listar');
  configuracao.centralUrl = 'https://escritorio.example';
  await expect(pedir('clientes:listar')).rejects.toThrow('Módulos jurídicos locais ainda não migrados');
  await expect(pedir('local:status')).resolves.toBe('local:status');
  await expect(pedir('constructor')).rejects.toThrow('Operação desconhecida.');
});
