/*
 * Tests the money of agreements: how a sum is split between client and office, how far each
 * movement may go, what input is refused and who may do what. `comAcordo` gives each test an
 * office with one lawsuit and one agreement. Movements go through `lancar`, payments to partners
 * and lawyers through `repasseAcordo` and new terms through `revisar`; all three draw on the same
 * balances, which are read back from the answers or through `detalhes`.
 */
import { expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa } from '../../../testing/escritorio-no-servidor.js';
import { concederAcessoRegistro } from '../registros/acessos.js';
import { criarRegistro } from '../registros/registros.js';
import { criar, detalhes, lancar, listar, revisar } from './acordos.js';
import { repasseAcordo, repassesAcordoLista } from './repasses.js';

/**
 * Unless `termos` says otherwise, 10,000 centavos at 30 percent: 3,000 for the office and 7,000
 * for the client. The `acordo` returned is as it was when created; later balances have to be read
 * again.
 */
function comAcordo(termos = {}) {
  const escritorio = escritorioNoServidor();
  const { db, helena } = escritorio;
  const processoId = criarRegistro(db, helena.token, 'processos', { titulo: 'Silva x Banco Sul' }).id;
  const novo = { processoId, valorAcordoCentavos: 10_000, percentualBp: 3_000, ...termos };
  return { ...escritorio, processoId, acordo: criar(db, helena.token, novo).acordo };
}

// The office's part is rounded down and the client gets the rest, so both always add up: 999 at
// 250 is 24.975, which gives 24 and 975. In the last row the product is near 10 ** 17, more than a
// plain number holds exactly, and a calculation with such numbers could be off by a centavo.
test.each([
  [999, 250, 24, 975],
  [360, 1_750, 63, 297],
  [1, 500, 0, 1],
  [9_999_999_999_999, 9_999, 9_998_999_999_999, 1_000_000_000],
])('of %i centavos at %i basis points the office gets %i', (valorAcordoCentavos, percentualBp, escritorio, cliente) => {
  const { acordo } = comAcordo({ valorAcordoCentavos, percentualBp });
  expect(acordo.totais).toMatchObject({ previstoEscritorio: escritorio, previstoCliente: cliente });
});

/** The balances as SQLite itself works them out, with whole numbers of 64 bits. */
const REGRAS = `WITH somas AS (SELECT a.valor_acordo AS v, a.percentual_bp AS p,
    (SELECT COALESCE(SUM(valor), 0) FROM fin002_lancamentos l WHERE l.acordo_id = a.id AND tipo = 'recebimento') AS r,
    (SELECT COALESCE(SUM(valor), 0) FROM fin002_lancamentos l WHERE l.acordo_id = a.id AND tipo = 'repasse_cliente') AS c,
    (SELECT COALESCE(SUM(valor), 0) FROM fin002_lancamentos l WHERE l.acordo_id = a.id AND tipo = 'retirada_escritorio') AS w,
    (SELECT COALESCE(SUM(valor), 0) FROM finp_repasses f WHERE f.acordo_id = a.id) AS x FROM fin002_acordos a)
  SELECT v - r AS pendenteReceber, r - r * p / 10000 - c AS saldoCliente, r * p / 10000 - w - x AS saldoEscritorio
  FROM somas`;

// Takes 300 drawn steps and, after each one, refused or not, compares the program's balances with
// those that SQLite works out by `REGRAS`.
test('whatever is received, paid and revised, no balance is ever negative or wrong by a centavo', () => {
  const { db, helena, acordo } = comAcordo({ valorAcordoCentavos: 9_000_000_000_001, percentualBp: 3_333 });
  let semente = 7;
  const sorteio = (ate: number): number => {
    // A fixed seed gives the same steps in every run, so a failure can be repeated. The seed stays
    // below 2 ** 31, which keeps the product exact, and it never becomes 0. Seven gives 337,897, a
    // fraction of about 0.00016, so the first step is `passos[0]`, a receipt.
    semente = (semente * 48_271) % 2_147_483_647;
    return Math.floor((semente / 2_147_483_647) * ate);
  };
  let feitos = 0;
  let recusados = 0;
  let { totais } = acordo;
  for (let passo = 0; passo < 300; passo++) {
    // Asks for about a third of the balance at most. With a balance of 0 it still asks for 1,
    // which has to be refused.
    const lancarAte = (tipo: string, saldo: number) =>
      // Now and then a centavo more than there is.
      lancar(db, helena.token, acordo.id, { tipo, descricao: 'Alvará', valorCentavos: sorteio(saldo / 3) + 1 });
    // Each step reads `totais` only when it is run, so it draws from the balances left by the step
    // before. The fourth asks for up to three times what the office has, to be refused often; its
    // cap keeps the sum within 10 ** 13, above which `criar` takes no value. Revisions draw from 0
    // to 10,000 basis points, both ends included.
    const passos = [
      () => lancarAte('recebimento', totais.pendenteReceber),
      () => lancarAte('repasse_cliente', totais.saldoCliente),
      () => lancarAte('retirada_escritorio', totais.saldoEscritorio),
      () => lancarAte('retirada_escritorio', Math.min(totais.saldoEscritorio * 9, 3 * 10 ** 13)),
      () =>
        repasseAcordo(db, helena.token, acordo.id, {
          beneficiario: 'parceiro',
          nome: 'Rui',
          valorCentavos: sorteio(totais.saldoEscritorio * 1.5) + 1,
        }),
      () =>
        revisar(db, helena.token, acordo.id, {
          valorAcordoCentavos: 8_000_000_000_000 + sorteio(2_000_000_000_000),
          percentualBp: sorteio(10_001),
          justificativa: 'Novo ajuste entre as partes',
        }),
    ];
    try {
      passos[sorteio(passos.length)]!();
      feitos++;
    } catch (falha) {
      // Only a conflict with the balances may stop a step; any other error fails the test.
      expect(falha).toHaveProperty('status', 409);
      recusados++;
    }
    // There is one agreement in this database, so the query gives one row, whose columns bear the
    // names of the fields in `totais`.
    const [saldos] = db.prepare(REGRAS).all() as [Record<string, number>];
    expect(Math.min(...Object.values(saldos))).toBeGreaterThanOrEqual(0);
    totais = detalhes(db, helena.token, acordo.id).acordo.totais;
    expect(totais).toMatchObject(saldos);
  }
  // Without this, a run in which nearly everything was refused, or nothing was, would pass and
  // prove little.
  expect(Math.min(feitos, recusados)).toBeGreaterThan(30);
});

test('a receipt, a payment and a revision go as far as the balances and not a centavo further', () => {
  const { db, helena, acordo } = comAcordo();
  const lancarUm = (tipo: string, valorCentavos: number) =>
    lancar(db, helena.token, acordo.id, { tipo, valorCentavos, descricao: 'Alvará 12' }).acordo.totais;
  const rever = (valorAcordoCentavos: number, percentualBp: number) =>
    revisar(db, helena.token, acordo.id, { valorAcordoCentavos, percentualBp, justificativa: 'Aditivo assinado' });

  expect(() => lancarUm('recebimento', 10_001)).toThrow('O valor passa do que falta receber neste acordo.');
  // All is received now, so the balances below are 7,000 for the client and 3,000 for the office.
  expect(lancarUm('recebimento', 10_000)).toMatchObject({ pendenteReceber: 0, saldoCliente: 7_000 });
  expect(() => lancarUm('repasse_cliente', 7_001)).toThrow('O valor passa do que há para repassar ao cliente.');
  lancarUm('repasse_cliente', 7_000);
  const repasse = { beneficiario: 'advogado', nome: 'Rui Alves', valorCentavos: 2_000 };
  expect(repasseAcordo(db, helena.token, acordo.id, repasse).repasse.descricao).toBe('Repasse');
  // After the 2,000 for the lawyer, 1,000 of the fees are left: 1,001 is refused both as another
  // payment and as a withdrawal, and exactly 1,000 brings the balance to 0.
  const umAMais = { ...repasse, valorCentavos: 1_001 };
  expect(() => repasseAcordo(db, helena.token, acordo.id, umAMais)).toThrow('honorários que há para retirar');
  expect(() => lancarUm('retirada_escritorio', 1_001)).toThrow('honorários já recebidos');
  expect(lancarUm('retirada_escritorio', 1_000)).toMatchObject({ saldoEscritorio: 0, repasseEscritorio: 2_000 });

  // The new terms have to cover what has already happened: 9,999 is less than the 10,000 received,
  // and at 2,999 basis points the office would have 2,999, though 3,000 have left its part.
  expect(() => rever(9_999, 3_000)).toThrow('O novo acordo não comporta');
  expect(() => rever(10_000, 2_999)).toThrow('O novo acordo não comporta');
  expect(() => rever(10_000, 3_000)).toThrow('O acordo já tem estes valores.');
  rever(12_000, 3_000);
  const { revisoes, lancamentos } = detalhes(db, helena.token, acordo.id);
  expect(revisoes).toMatchObject([{ valorAnterior: 10_000, valorNovo: 12_000, percentualNovoBp: 3_000 }]);
  // Receipt, payment to the client and withdrawal; the payment to the lawyer isn't among them.
  expect(lancamentos).toHaveLength(3);
});

test('what is typed wrongly is refused', () => {
  const { db, helena, acordo, processoId } = comAcordo();
  // Valid as it stands, with 0 percent allowed: each case below spoils one field, so the message
  // belongs to that field. Numbers typed as text are refused, not converted.
  const termos = { processoId, valorAcordoCentavos: 100, percentualBp: 0 };
  expect(acordo.titulo).toBe('Acordo judicial');
  for (const [erro, mensagem] of [
    [{ processoId: undefined }, 'Isto não existe mais, ou você não tem acesso'],
    [{ valorAcordoCentavos: 0 }, 'Informe um valor maior que zero.'],
    [{ valorAcordoCentavos: '100' }, 'Informe um valor maior que zero.'],
    [{ valorAcordoCentavos: 10 ** 13 + 1 }, 'Informe um valor maior que zero.'],
    [{ valorCausaOriginalCentavos: -1 }, 'Informe um valor maior que zero.'],
    [{ percentualBp: '3000' }, 'Informe o percentual (0 a 100).'],
    [{ titulo: '   ' }, 'Dê um título ao acordo'],
  ] as const) {
    expect(() => criar(db, helena.token, { ...termos, ...erro })).toThrow(mensagem);
  }
  // Plain objects inherit a property of this name, so a type that is merely looked up in one would
  // seem to exist.
  const movimento = { tipo: 'constructor', valorCentavos: 1, descricao: 'Alvará' };
  expect(() => lancar(db, helena.token, acordo.id, movimento)).toThrow('Escolha a operação');
  // Only the agreement from `comAcordo` is there: none of the refused ones was stored.
  expect(listar(db, helena.token).acordos).toHaveLength(1);
});

test('a collaborator enters receipts of the lawsuits that he may read, and nothing else', () => {
  const { db, escritorioId, helena, ana, carla, acordo } = comAcordo();
  // Agreements need both permissions, the one for finances and the one for lawsuits; the next
  // account has only the first and may not even list them.
  const rita = novaPessoa(db, escritorioId, 'Rita', ['financeiro.editar', 'processos.visualizar']);
  const semProcessos = novaPessoa(db, escritorioId, 'Davi', ['financeiro.editar']);
  const recibo = { tipo: 'recebimento', valorCentavos: 500, descricao: 'Pix do réu' };
  expect(lancar(db, rita.token, acordo.id, recibo).acordo.totais.recebimento).toBe(500);
  expect(() => lancar(db, rita.token, acordo.id, { ...recibo, tipo: 'repasse_cliente' })).toThrow(
    'Só o gerente registra',
  );
  // The empty body would be wrong too, but the refusal is about the role.
  expect(() => revisar(db, rita.token, acordo.id, {})).toThrow('Só o gerente revisa acordos');
  expect(() => listar(db, ana.token)).toThrow('Peça ao gerente do escritório o acesso ao financeiro');
  expect(() => listar(db, semProcessos.token)).toThrow('Seu perfil não permite consultar processos');
  // To another office the agreement doesn't exist, while a colleague without access is told below
  // to ask the manager.
  expect(() => detalhes(db, carla.token, acordo.id)).toThrow('Este acordo não existe mais');

  const restrito = { titulo: 'Segredo de justiça', visibilidade: 'restrito' };
  const processoId = criarRegistro(db, helena.token, 'processos', restrito).id;
  const sigiloso = criar(db, helena.token, { processoId, valorAcordoCentavos: 100, percentualBp: 0 }).acordo;
  // The list leaves out the agreement of a restricted lawsuit without a word; asking for it by its
  // id is refused.
  expect(listar(db, rita.token).acordos.map(({ id }) => id)).toEqual([acordo.id]);
  expect(() => detalhes(db, rita.token, sigiloso.id)).toThrow('Peça ao gerente do escritório o acesso a isto');
  expect(() => repassesAcordoLista(db, rita.token, sigiloso.id)).toThrow(
    'Peça ao gerente do escritório o acesso a isto',
  );
  // Reading the lawsuit is enough for its agreement to appear, without the right to edit.
  const acesso = { tipo: 'processos', registroId: processoId, usuarioId: rita.id, ler: true, editar: false };
  concederAcessoRegistro(db, helena.token, acesso);
  expect(listar(db, rita.token).acordos).toHaveLength(2);
});
