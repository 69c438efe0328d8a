/*
 * Runs one script of agreement requests against two servers and compares their answers, then
 * checks on the local service alone what is stored and what the audit shows. The first test is a
 * chain: an answer kept under a name such as `processo` or `acordo` fills the braces of later
 * requests, and each entry or revision changes the balances that the next step meets. Its steps
 * therefore can't be reordered freely.
 */
import { expect, test } from 'vitest';
import { compararServidores } from '../../../testing/dois-servidores.js';
import { criarPedidor } from '../../../testing/pedir.js';
import { escritorioLocal } from '../../../testing/servico-local.js';

/**
 * A share of 3_333 basis points is 33.33 %, which gives no whole number of cents for most amounts,
 * so rounding shows in the balances.
 */
const NOVO = { processoId: '{processo}', valorAcordoCentavos: 10_000, percentualBp: 3_333 };
const movimento = (tipo: string, valorCentavos: number) => ({ tipo, valorCentavos, descricao: 'Alvará 12' });
const revisao = (valorAcordoCentavos: number) => ({
  valorAcordoCentavos,
  percentualBp: 3_333,
  justificativa: 'Aditivo assinado',
});

// The amounts sit on the edge of what is allowed. Of 5_001 received, 3_335 go to the client and
// 1_666 remain, so a withdrawal of 1_667 is one cent too much. Revising to 5_000 would fall below
// the 5_001 already received (409), 10_000 changes nothing (400), and 5_001 just fits.
test('an agreement has the same balances on the central server and on one computer', () =>
  compararServidores(
    [
      { pede: 'helena POST processos', envia: { titulo: 'Silva x Banco Sul' }, guarda: 'processo' },
      { pede: 'helena POST financeiro/acordos', envia: { ...NOVO, processoId: '' }, difere: [404, 404] },
      { pede: 'helena POST financeiro/acordos', envia: { ...NOVO, titulo: ' ' }, difere: [400, 400] },
      { pede: 'helena POST financeiro/acordos', envia: NOVO, guarda: 'acordo' },
      { pede: 'helena POST financeiro/acordos/{acordo}/lancamentos', envia: movimento('recebimento', 5_001) },
      { pede: 'helena POST financeiro/acordos/{acordo}/lancamentos', envia: movimento('repasse_cliente', 3_335) },
      {
        pede: 'helena POST financeiro/acordos/{acordo}/lancamentos',
        envia: movimento('retirada_escritorio', 1_667),
        difere: ['O valor passa dos honorários já recebidos.', 'O valor passa do que há neste acordo.'],
      },
      { pede: 'helena POST financeiro/acordos/{acordo}', envia: revisao(5_000), difere: [409, 409] },
      { pede: 'helena POST financeiro/acordos/{acordo}', envia: revisao(10_000), difere: [400, 400] },
      { pede: 'helena POST financeiro/acordos/{acordo}', envia: revisao(5_001) },
      { pede: 'helena GET financeiro/acordos/{acordo}' },
      { pede: 'helena GET financeiro/acordos' },
      { pede: 'ana GET financeiro/acordos' },
      { pede: 'carla GET financeiro/acordos/{acordo}', difere: [404, 404] },

      {
        pede: 'helena POST equipe/permissoes',
        envia: { vinculoId: '{vinculoDe_ana}', permissoes: ['financeiro.editar'] },
      },
      { pede: 'ana GET financeiro/acordos', difere: [403, 200] },
      { pede: 'ana GET financeiro/acordos/{acordo}', difere: [403, 403] },
      { pede: 'ana POST financeiro/acordos/{processo}', envia: {}, difere: [404, 403] },
      { pede: 'helena GET financeiro/saude', difere: [200, 404] },
      { pede: 'helena GET financeiro/acordos/{acordo}/repasses', difere: [200, 404] },
    ],
    ['conteudo', 'podeEditar', 'totais.repasseEscritorio', 'revisoes.id', 'revisoes.acordoId', 'revisoes.autorId'],
  ));

// The receipt of 10_001 is one cent more than the agreement of 10_000 and must leave no trace; the
// receipt of 1 is taken.
test('what is entered is kept, and the managers of the office read who did it', async () => {
  const { servico, helena } = escritorioLocal();
  const pedir = criarPedidor((await servico.iniciar()).port);
  try {
    const processoId = (await pedir('POST processos', { titulo: 'Silva x Banco Sul' }, helena)).corpo.registro.id;
    const { id } = (await pedir('POST financeiro/acordos', { ...NOVO, processoId }, helena)).corpo.acordo;
    await pedir(`POST financeiro/acordos/${id}/lancamentos`, movimento('recebimento', 10_001), helena);
    await pedir(`POST financeiro/acordos/${id}/lancamentos`, movimento('recebimento', 1), helena);
    // `toMatchObject` compares the length of arrays too, so the single entry of 1 also proves that
    // the refused one wasn't stored.
    expect(servico.getBase().fin002).toMatchObject({ acordos: [{ id }], lancamentos: [{ acordoId: id, valor: 1 }] });
    const acoes = (await pedir('GET auditoria', undefined, helena)).corpo.eventos.map(
      ({ acao }: { acao: string }) => acao,
    );
    // Order and further events don't matter here, only that both actions are listed.
    expect(acoes).toEqual(expect.arrayContaining(['fin-acordo-criado', 'fin-lancamento-recebimento']));
  } finally {
    // Stops the service even when an expectation above fails, so that its port doesn't stay open.
    await servico.parar();
  }
});
