/*
 * Times the cash book of an office with 50,000 entries, and the matching of a bank statement
 * against a second office with 20,000. Both offices come from livro; each operation is then paired
 * by comparar with bare SQL over the same database, so the ratio shows what the code adds to the
 * query. The two offices keep separate databases, so settling entries in the second leaves the
 * list and totals of the first alone. The statement is matched first without confirming and only
 * then with it, as the confirming calls may change what is open.
 */
import { conciliar } from '../../src/central-servidor/financeiro/conciliacao.js';
import { criarLancamento, listarLancamentos } from '../../src/central-servidor/financeiro/livro-caixa.js';
import { resumo } from '../../src/central-servidor/financeiro/resumo.js';
import { saudeFinanceira } from '../../src/central-servidor/financeiro/saude-financeira.js';
import { escritorioNoServidor } from '../../testing/escritorio-no-servidor.js';
import { repetirLancamento } from '../../testing/livro-caixa.js';
import { comparar, type Medida } from './medida.js';

/**
 * Divides the sizes asked for: 50,000 gives 2,000 entries a day and 20,000 gives 800. A size that
 * is not a multiple of 25 would leave a fraction in the count of copies.
 */
const DIAS = 25;
const LINHAS = 1_500;

/** An office with as many entries: each of 25 days has its share of them. */
function livro(quantos: number, dados: (dia: number) => object) {
  const escritorio = escritorioNoServidor();
  const { db, helena } = escritorio;
  for (let dia = 1; dia <= DIAS; dia++) {
    const vencimento = `2026-03-${String(dia).padStart(2, '0')}`;
    const novo = { natureza: 'mensalidade_cliente', descricao: 'Mensalidade', valorCentavos: 89_990, vencimento };
    // What dados returns is spread last, so it wins over the common fields; an empty object leaves
    // the entry as it stands in novo.
    const { id } = criarLancamento(db, helena.token, { ...novo, ...dados(dia) }).lancamento;
    // One entry of the day already exists, hence the minus one: for 50,000 the count passed is
    // 50,000 / 25 - 1 = 1,999.
    repetirLancamento(db, id, quantos / DIAS - 1);
  }
  return escritorio;
}

/** The books of an office after many years, and a statement against thousands of open entries of one amount. */
export async function medidas(): Promise<Medida[]> {
  // Only days 10 and 20 give a remainder of zero, so 2 x 2,000 = 4,000 entries are pending and
  // 46,000 settled.
  const { db, escritorioId, helena } = livro(50_000, (dia) => ({ situacao: dia % 10 ? 'liquidado' : 'pendente' }));
  // The reference reads as many rows as the list really returns, so the two stay comparable if the
  // size of the list changes.
  const mostrados = listarLancamentos(db, helena.token).lancamentos.length;
  const consulta = db.prepare(
    'SELECT * FROM finp_lancamentos WHERE escritorio_id = ? ORDER BY data_liquidacao DESC LIMIT ?',
  );
  const somas = db.prepare(
    'SELECT tipo, situacao, natureza, SUM(valor) FROM finp_lancamentos WHERE escritorio_id = ? GROUP BY 1, 2, 3',
  );

  const abertos = livro(20_000, () => ({}));
  // Even lines are dated 15 June and odd ones 15 March. The entries fall due from 1 to 25 March,
  // so half the lines lie among the due dates and half about three months later, all with the same
  // amount.
  const linhas = Array.from({ length: LINHAS }, (_, indice) => ({
    data: `2026-0${indice % 2 ? 3 : 6}-15`,
    valorCentavos: 89_990,
    tipo: 'receita',
  }));
  const pendentes = abertos.db.prepare("SELECT * FROM finp_lancamentos WHERE situacao = 'pendente' ORDER BY criado_em");
  // Takes the flag first and returns the operation to be timed. With the flag set it runs six
  // times, one of them untimed: 9,000 lines in all, fewer than the 20,000 entries even if each
  // line settles one.
  const extrato = (confirmar: boolean) => () => conciliar(abertos.db, abertos.helena.token, { linhas, confirmar });
  return [
    {
      nome: `Lista de um livro-caixa de 50.000 lançamentos (só a consulta de ${mostrados.toLocaleString('pt-BR')} linhas)`,
      ...(await comparar(
        () => listarLancamentos(db, helena.token),
        () => consulta.all(escritorioId, mostrados),
      )),
      limite: 3,
    },
    {
      nome: 'Totais do livro-caixa (só somar)',
      ...(await comparar(
        () => resumo(db, helena.token),
        () => somas.all(escritorioId),
      )),
      limite: 3,
    },
    {
      nome: 'Saúde financeira (só somar)',
      ...(await comparar(
        () => saudeFinanceira(db, helena.token),
        () => somas.all(escritorioId),
      )),
      limite: 3,
    },
    {
      nome: 'Conferir um extrato de 1.500 linhas com 20.000 lançamentos em aberto (só ler os lançamentos)',
      ...(await comparar(extrato(false), () => pendentes.all())),
      limite: 1.5,
    },
    {
      nome: 'Dar baixa pelo extrato (só ler os lançamentos)',
      ...(await comparar(extrato(true), () => pendentes.all(), 5)),
      limite: 1.5,
    },
  ];
}
