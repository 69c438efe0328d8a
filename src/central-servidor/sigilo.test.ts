/*
 * Proves that a restricted lawsuit leaves no trace for a colleague without access. The questions
 * are gathered from the routes without a placeholder, the record types and the modules, so a new
 * list of that kind is covered by itself. Ana asks them all before and after Helena creates and
 * fills the lawsuit, and both sets of answers must be equal.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPessoa, novoEscritorio, SERVICOS } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { MODULOS } from '../shared/server/itens-modulares.js';
import { PERMISSOES_COLABORADOR } from '../shared/server/permissoes.js';
import { TIPOS_DE_REGISTRO } from '../shared/server/registros.js';
import { criarServidorCentral, ROTAS } from './servidor.js';

/** Whatever an office can be asked without naming one thing of it. */
const PERGUNTAS = [
  ...ROTAS.map(({ linha }) => linha).filter((linha) => /^GET (?!chat\/eventos|fontes)[^{]+$/.test(linha)),
  ...TIPOS_DE_REGISTRO.map((tipo) => `GET ${tipo}`),
  ...Object.keys(MODULOS).map((tipo) => `GET modulos/${tipo}`),
  'POST financeiro/resumo',
  'POST financeiro/conciliar',
  'POST biblioteca/buscar',
];

test('whoever may not open a lawsuit learns of it by no list, board, feed or sum', async () => {
  const servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db'), servicos: SERVICOS });
  const { db, monitor } = servidor;
  const escritorio = novoEscritorio(db, 'Prado & Lemos');
  const helena = novaPessoa(db, escritorio, 'Helena Prado', [], 'gerente');
  const ana = novaPessoa(db, escritorio, 'Ana Lemos', PERMISSOES_COLABORADOR);
  const pedir = criarPedidor(await servidor.iniciar());
  const visto = async (quem = ana) => {
    // Goes along with all the questions. Its 777 on 2097-01-10 is the amount and due date of a fee
    // entered further down, so the reconciliation has a match that it must not show to Ana.
    const extrato = { linhas: [{ data: '2097-01-10', valorCentavos: 777, tipo: 'receita' }] };
    const respostas = await Promise.all(PERGUNTAS.map((pergunta) => pedir(pergunta, extrato, quem)));
    // How much has happened in the office is no secret.
    return Object.fromEntries(respostas.map(({ corpo: { cursor, marca, ...corpo } }, i) => [PERGUNTAS[i], corpo]));
  };
  const fazer = async (linha: string, corpo: object) => {
    const resposta = await pedir(linha, corpo, helena);
    // The request line stands on both sides so that a failure shows which step it was.
    expect([linha, resposta]).toEqual([linha, expect.objectContaining({ status: 201 })]);
    return resposta.corpo;
  };

  // Has to be asked before the lawsuit exists, as it is what the later answers are measured
  // against.
  const antes = await visto();
  // The same word goes into titles, descriptions, the phase and names, so one search for it finds
  // a leak from any of them.
  const titulo = 'Sigiloso';
  const dados = { numeroCNJ: '0000001-45.2024.8.26.0100' };
  const { registro } = await fazer('POST processos', { titulo, visibilidade: 'restrito', dados });
  const processo = `processos/${registro.id}`;
  await fazer(`POST ${processo}/arquivos`, { nome: 'a.txt', base64: 'b2k=' });
  await fazer(`POST ${processo}/fase`, { fase: titulo });
  await fazer(`POST ${processo}/providencias`, { titulo, prazo: '2026-12-01' });
  const doProcesso = { processoId: registro.id, titulo, descricao: titulo };
  const termos = { ...doProcesso, valorAcordoCentavos: 10_000, percentualBp: 3_000 };
  const acordo = `financeiro/acordos/${(await fazer('POST financeiro/acordos', termos)).acordo.id}`;
  await fazer(`POST ${acordo}/lancamentos`, { tipo: 'recebimento', valorCentavos: 5_000, descricao: titulo });
  await fazer(`POST ${acordo}/repasses`, { beneficiario: 'parceiro', nome: titulo, valorCentavos: 10 });
  const honorario = { ...doProcesso, natureza: 'honorario_exito', valorCentavos: 777 };
  await fazer('POST financeiro/lancamentos', { ...honorario, vencimento: '2097-01-10' });
  await fazer('POST financeiro/lancamentos', { ...honorario, situacao: 'liquidado' });
  // The query below counts on a target of the source `djen` being there after this.
  monitor.sincronizar();
  const alvo = db
    .prepare<[], Parameters<typeof monitor.baseline>[0]>("SELECT * FROM monitor006_alvos WHERE fonte = 'djen'")
    .get()!;
  // The first call brings nothing and the second an entry with the telltale title, so that the
  // second has something new.
  for (const entradas of [[], [{ titulo }]]) monitor.baseline(alvo, entradas);

  // Compares whole answers, so a changed sum or count fails as well as a title.
  expect(await visto()).toEqual(antes);
  // The counterproof: to the manager these questions do show the title. Without it, the test would
  // also pass if the lawsuit appeared nowhere.
  const doGestor = Object.entries(await visto(helena)).filter(([, corpo]) => JSON.stringify(corpo).includes(titulo));
  expect(doGestor.map(([pergunta]) => pergunta).sort()).toEqual([
    'GET atividade',
    'GET financeiro/acordos',
    'GET financeiro/lancamentos',
    'GET financeiro/lancamentos/todos',
    'GET financeiro/saude',
    'GET monitoramento',
    'GET processos',
    'GET processos/fases/resumo',
    'GET providencias/kanban',
    'GET providencias/kanban/todos',
    'POST financeiro/conciliar',
  ]);
  await servidor.parar();
});
