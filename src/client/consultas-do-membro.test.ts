/*
 * Runs the member's two requests with the real search limit and the real address check; the
 * session, the search and the opening of an address are mocked. Both handlers ask for the status
 * on each call, so the test first sees them refused, then activates the same session object and
 * goes on with the same handlers.
 */
import { expect, test, vi } from 'vitest';
import { criarLimiteDoAcervo } from '../documents/assistentes/advocacia-aberta.js';
import { validarFonte } from '../documents/assistentes/fonte-oficial.js';
import type { ResultadoAdvocaciaAberta } from '../shared/documents/ia.js';
import { atendentesDeConsultaDoMembro } from './consultas-do-membro.js';

test('only members of an office search the collection and open official sources', async () => {
  const sessao = { autenticado: true, ativado: false, modoCentral: true };
  const abrirEndereco = vi.fn(async () => undefined);
  const { operacionalPesquisarAdvocacia: pesquisar, operacionalAbrirFonteAdvocacia: abrir } =
    atendentesDeConsultaDoMembro({
      operacional: { status: async () => sessao },
      limitarAcervo: criarLimiteDoAcervo(),
      pesquisarAcervo: async () => ({ trecho: 'Súmula 7' }) as ResultadoAdvocaciaAberta,
      validarFonte,
      abrirEndereco,
    });
  const pedido = { janela: undefined };
  const certidao = 'https://comunicaapi.pje.jus.br/api/v1/comunicacao/aB3dE6gH9jK2/certidao';
  await expect(pesquisar(pedido, 'dano moral')).rejects.toThrow(
    'Peça ao gerente do escritório que inclua você na equipe.',
  );
  await expect(abrir(pedido, certidao)).rejects.toThrow('Peça ao gerente do escritório que inclua você na equipe.');

  sessao.ativado = true;
  // The membership check comes before the count, so the refused search above used up none of the
  // six.
  for (let vez = 0; vez < 6; vez++) expect(await pesquisar(pedido, 'dano moral')).toMatchObject({ trecho: 'Súmula 7' });
  await expect(pesquisar(pedido, 'dano moral')).rejects.toThrow('São até seis pesquisas por minuto.');
  await abrir(pedido, certidao);
  await expect(abrir(pedido, 'https://exemplo.com/jus.br')).rejects.toThrow('Este endereço não é de uma fonte oficial');
  // Neither the refused member nor the refused address got as far as opening anything.
  expect(abrirEndereco.mock.calls).toEqual([[certidao]]);
});
