/*
 * Draws the summary of the office's finances: indicators, the entries behind a clicked indicator,
 * the overdue charges and the totals by lawsuit. The indicators and the overdue charges are taken
 * from all entries in estado, while the table by lawsuit uses the list handed in by the caller.
 * Clicking an indicator sets a filter or leads to the portfolio, and an active filter adds its own
 * board to the page. Clicking a row in either table drawn here opens the entries of its lawsuit or
 * of the office.
 */
import { hoje } from '../../../shared/datas.js';
import { key, noDia, plus } from '../../../shared/dias.js';
import { centavos, emReais } from '../../../shared/dinheiro.js';
import { nomeDoPeriodo } from '../../../shared/escrita.js';
import { agrupar } from '../../../shared/listas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import {
  diaDaLiquidacao,
  ePrevisao,
  filtrarFinanceiroIndicador,
  noPeriodo,
  pendente,
  totaisFinanceiros,
  vencido,
} from '../../../shared/store/lancamentos.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { fmtDate, money, plural } from '../../base/formatos.js';
import { kpis } from '../../base/kpis.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { comParcela } from '../../panel/cadastros/tipo-lancamento.js';
import { procComNumero, procNome } from '../../panel/consultas.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import { criarLista } from '../../panel/lista.js';
import { abrirIndicador, filtroAtivo, navegar, render } from '../../panel/navegacao.js';
import { carteiraDe } from '../carteira/escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from '../carteira/financeiro-analise.js';
import { quadroDeCobrancas } from './cobrancas.js';
import { ADMINISTRATIVO, abrirEscopo, criarEscopos, novoLancamento } from './escopo-financeiro.js';
import { seloDoLancamento } from './financeiro-detalhe.js';

/** What is pending at all, and how much of it is late or about to be. */
function indicadores(vencidasAReceber: readonly LancamentoFinanceiro[]): HTMLElement {
  const { financeiro } = estado.dados;
  const dia = hoje();
  // Dates are compared as text and the last day counts: on 2026-03-15, an entry due on 2026-03-22
  // is still within the week.
  const emUmaSemana = key(plus(noDia(dia), 7));
  const total = VestorinFinanceiroAnalise.indicadores(financeiro, { hoje: dia, ...periodoDaPagina() });
  let pagarVencido = 0;
  let proximos = 0;
  let previsto = 0;
  // One pass gathers what the hints need beyond the computed totals. Late income enters the first
  // branch too and adds 0, which keeps it from being counted among the coming due dates. Forecasts
  // are added up apart and never count as coming due.
  for (const lancamento of financeiro) {
    if (!pendente(lancamento)) continue;
    if (ePrevisao(lancamento)) previsto += centavos(lancamento.valor);
    if (vencido(lancamento, dia)) pagarVencido += lancamento.tipo === 'Despesa' ? centavos(lancamento.valor) : 0;
    else if (!ePrevisao(lancamento) && lancamento.vencimento && lancamento.vencimento <= emUmaSemana) proximos++;
  }
  // A success fee that may never come isn't owed by anybody.
  const nota = previsto ? `${money(emReais(previsto))} são honorários estimados` : '';
  // Returns a handler, so that each indicator can name its filter without running it while the
  // page is drawn.
  const filtrar = (filtro: string) => () => abrirIndicador('financeiro', filtro);
  // The hint for what is to be paid names the most pressing fact: the late amount if there is one,
  // else the number of due dates within the week, else that nothing is late. The note about
  // estimated fees stands under both figures that it qualifies and is empty when there are none.
  return kpis([
    {
      rotulo: 'Recebido no período',
      valor: money(total.receitaRealizada),
      dica: `Média por recebimento: ${money(total.ticketMedio)}`,
      acao: filtrar('Recebido'),
    },
    {
      rotulo: 'A receber',
      valor: money(total.aReceber),
      dica: vencidasAReceber.length ? `${money(total.vencidoReceber)} vencido` : 'Nada vencido',
      nota,
      tom: vencidasAReceber.length ? 'alerta' : '',
      acao: filtrar('A receber'),
    },
    {
      rotulo: 'A pagar',
      valor: money(total.aPagar),
      dica: pagarVencido
        ? `${money(emReais(pagarVencido))} vencido`
        : proximos
          ? `${plural(proximos, 'vencimento', 'vencimentos')} em 7 dias`
          : 'Nada vencido',
      tom: pagarVencido ? 'alerta' : '',
      acao: filtrar('A pagar'),
    },
    {
      rotulo: 'Saldo projetado',
      valor: money(total.saldoProjetado),
      dica: 'Inclui o que falta receber e pagar',
      nota,
      tom: total.saldoProjetado < 0 ? 'alerta' : 'positivo',
      titulo: 'Ver fluxo de caixa previsto',
      // The tab and the kind of flow are put in estado first, so that they are already set when
      // navegar opens the portfolio.
      acao() {
        Object.assign(estado, { abaCarteira: 'fluxo', fluxoCarteira: 'previsto' });
        return navegar('carteira');
      },
    },
  ]);
}

/** The entries that an indicator has counted. */
function quadroDoFiltro(filtro: string): HTMLElement {
  const limpar = btn(
    'Limpar filtro',
    () => {
      // The filter is kept in estado, so clearing it needs a render to take the board off the
      // page.
      estado.filtroIndicador = null;
      render();
    },
    '',
  );
  // An indicator may carry a department; then both the entries and the title are those of that
  // department's portfolio.
  const { lancamentos, intitular } = carteiraDe(estado.filtroIndicador?.departamento);
  const quadro = card(intitular(`Lançamentos — ${filtro}`), limpar);
  const dia = hoje();
  // Made once for the whole board, because it collects the ids of all lawsuits; each row then
  // needs only a lookup.
  const escopoDe = criarEscopos();
  // As in the figure, the period is that of the money that moved; what is open counts whenever it is due.
  const conta = (lancamento: LancamentoFinanceiro): boolean =>
    pendente(lancamento) || noPeriodo(diaDaLiquidacao(lancamento), periodoDaPagina());
  // With March as the period, a pending entry due in June is kept, while one received in February
  // is dropped even if it matches the filter.
  const achados = lancamentos.filter(
    (lancamento) => filtrarFinanceiroIndicador(lancamento, filtro, dia) && conta(lancamento),
  );
  // A function, so that the table is built only when something was found.
  const tabela = () =>
    tab(['Descrição', 'Processo', 'Vencimento', 'Valor', 'Situação'], achados, (linha, lancamento) => {
      addTD(linha, el('b', comParcela(lancamento)));
      addTD(linha, procNome(lancamento.processoId));
      addTD(linha, el('span', fmtDate(lancamento.vencimento), 'numero'));
      addTD(linha, el('span', money(lancamento.valor), 'numero'));
      addTD(linha, seloDoLancamento(lancamento));
      clicavel(linha, () => abrirEscopo(escopoDe(lancamento)));
    });
  // Added in cents and turned into reais once, so that the total shows no rounding drift.
  const soma = achados.reduce((total, { valor }) => total + centavos(valor), 0);
  const total = `${plural(achados.length, 'lançamento', 'lançamentos')} · ${money(emReais(soma))}`;
  quadro.append(...(achados.length ? [el('p', total, 'dica'), tabela()] : [vazio('Nenhum lançamento.')]));
  return quadro;
}

/** The entries lawsuit by lawsuit, first those that bring most. */
function porProcesso(lancamentos: readonly LancamentoFinanceiro[]) {
  // Entries whose lawsuit no longer exists fall into the same group as those that never had one.
  // The order goes by income, received and still to come together: 300 received and 400 pending
  // stand before 600 received. Expenses don't affect it.
  return [...agrupar(lancamentos, criarEscopos())]
    .map(([escopo, grupo]) => ({
      escopo,
      nome: procNome(escopo === ADMINISTRATIVO ? '' : escopo),
      ...totaisFinanceiros(grupo),
    }))
    .sort((a, b) => b.recebido + b.recPendente - (a.recebido + a.recPendente));
}

function quadroPorProcesso(lancamentos: readonly LancamentoFinanceiro[]): HTMLElement {
  const grupos = porProcesso(lancamentos);
  // What is to be received stands above for all times, and here for the period.
  const { inicio, fim } = periodoDaPagina();
  // With groups present, an empty table can only come from the search, hence the two messages. The
  // period is mentioned only when the list is empty although the office does have entries, since
  // the period may then be what hides them.
  const { quadro } = criarLista({
    titulo: ['Lançamentos por processo', inicio || fim ? nomeDoPeriodo({ inicio, fim }) : '']
      .filter(Boolean)
      .join(' · '),
    pesquisar: 'Pesquisar processo ou cliente…',
    registros: grupos,
    // The group without a lawsuit has no number to search by, so it is found by its name alone;
    // the others are found by the text of procComNumero.
    textosDe: ({ escopo, nome }) => [escopo === ADMINISTRATIVO ? nome : procComNumero(escopo)],
    desenhar: (achados) =>
      tab(['Processo', 'Recebido', 'A receber', 'Pago', 'A pagar', 'Ações'], achados, (linha, grupo) => {
        addTD(linha, el('b', grupo.nome));
        for (const valor of [grupo.recebido, grupo.recPendente, grupo.pago, grupo.pagPendente]) {
          addTD(linha, money(valor));
        }
        acts(linha, [['Abrir', () => abrirEscopo(grupo.escopo)]]);
        // The whole row does the same as its button.
        clicavel(linha, () => abrirEscopo(grupo.escopo));
      }),
    nenhum: grupos.length ? 'Nada encontrado.' : 'Nenhum lançamento ainda.',
    comPeriodo: !grupos.length && estado.dados.financeiro.length > 0,
  });
  quadro.classList.add('valores');
  return quadro;
}

/** The day-to-day of the office's money: what came in, what is missing, and whom to remind. */
export function renderFinanceiroResumo(area: HTMLElement, lista: readonly LancamentoFinanceiro[]): void {
  const dia = hoje();
  // Taken from all entries, not from lista, so that a late payment stays in sight whatever list
  // the caller passes. The filter makes a new array, so sorting it leaves the order in estado
  // untouched. The oldest due date comes first, and those are the rows that the shortened board
  // shows.
  const vencidas = estado.dados.financeiro
    .filter((lancamento) => lancamento.tipo === 'Receita' && vencido(lancamento, dia))
    .sort((a, b) => ordemDeTexto(a.vencimento, b.vencimento));
  const filtro = filtroAtivo('financeiro');
  const barra = el('div', undefined, 'toolbar');
  barra.append(
    btn('+ Novo lançamento', novoLancamento, 'primary'),
    btn('Análises →', () => navegar('carteira'), ''),
  );
  // The same overdue list feeds the indicators and the board of charges, so the two can't
  // disagree; with nothing overdue the board is left out altogether.
  area.append(
    barra,
    indicadores(vencidas),
    ...(filtro === 'Todos' ? [] : [quadroDoFiltro(filtro)]),
    ...(vencidas.length ? [quadroDeCobrancas(vencidas)] : []),
    quadroPorProcesso(lista),
  );
}
