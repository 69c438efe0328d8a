/*
 * Draws the financial page of one lawsuit, or of the entries that belong to none: a toolbar, the
 * indicators and a searchable list. The chosen filter lives in estado.financeiroFiltro, and both
 * the select and the indicators change it through the same function, which then redraws the list.
 * The indicators are computed from the entries received and don't follow the filter. The seal that
 * shows an entry's situation is also used by the summary page.
 */
import { hoje } from '../../../shared/datas.js';
import type { LancamentoFinanceiro } from '../../../shared/store/cadastros.js';
import {
  ePrevisao,
  filtrarFinanceiroIndicador,
  pendente,
  totaisFinanceiros,
} from '../../../shared/store/lancamentos.js';
import type { Processo } from '../../../shared/store/processos.js';
import { btn, el, escolha, vazioNoFiltro } from '../../base/elementos.js';
import { fmtDate, money, rotulo } from '../../base/formatos.js';
import { intitular } from '../../base/moldura.js';
import { criarPrazo } from '../../base/prazo.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { comParcela, LANCAMENTO } from '../../panel/cadastros/tipo-lancamento.js';
import { abrirModal, excluirRegistro } from '../../panel/dialogo-registro.js';
import { estado } from '../../panel/estado.js';
import { abrirFicha } from '../../panel/fichas.js';
import { irAosRegistros, metrics } from '../../panel/indicadores.js';
import { criarLista } from '../../panel/lista.js';
import { pagina } from '../../panel/moldura.js';
import { abrirProc, navegar } from '../../panel/navegacao.js';
import { abrirEscopo, novoLancamento } from './escopo-financeiro.js';

/**
 * These names serve as options of the select, as filters for filtrarFinanceiroIndicador and as
 * labels of the indicators, so they must be spelt alike in the three places.
 */
const FILTROS = ['Pago', 'Recebido', 'A pagar', 'A receber'];

/** Money that came in is green and money that went out red, as in the charts. */
const TONS: Readonly<Record<string, string>> = { Pendente: 'aviso', Recebido: 'bom', Pago: 'mau' };

/**
 * An entry with an empty situation is shown as Pendente.
 */
export const seloDoLancamento = ({ situacao }: LancamentoFinanceiro): HTMLElement =>
  el('span', situacao || 'Pendente', `selo ${TONS[situacao] ?? ''}`);

/** Everything that is known of an entry but its marks and stamps, also as its row says it. */
function textosDe(lancamento: LancamentoFinanceiro): readonly unknown[] {
  // The fields named here are taken out so that a search doesn't hit ids or timestamps that the
  // user can't see.
  const {
    id: _id,
    grupoId: _grupo,
    processoId: _processo,
    criadoEm: _feito,
    atualizadoEm: _mudado,
    ...dizeres
  } = lancamento;
  // Amount and due date are there twice, as stored and as formatted, so that either way of typing
  // them is found.
  return [...Object.values(dizeres), comParcela(lancamento), money(lancamento.valor), fmtDate(lancamento.vencimento)];
}

function pintar(linha: HTMLTableRowElement, lancamento: LancamentoFinanceiro): void {
  addTD(linha, el('b', comParcela(lancamento)));
  addTD(linha, lancamento.tipo);
  addTD(linha, el('span', money(lancamento.valor), 'numero'));
  // The flag is false for settled entries and for forecasts, which have no deadline to keep. An
  // empty due date is passed on as it is, without a deadline element.
  addTD(
    linha,
    lancamento.vencimento && criarPrazo(lancamento.vencimento, pendente(lancamento) && !ePrevisao(lancamento)),
  );
  addTD(linha, seloDoLancamento(lancamento));
  acts(linha, [
    ['Comprovantes', () => abrirFicha('financeiro', lancamento)],
    ['Editar', () => abrirModal(LANCAMENTO, lancamento)],
    ['Excluir', () => excluirRegistro(LANCAMENTO, lancamento)],
  ]);
  clicavel(linha, () => abrirModal(LANCAMENTO, lancamento));
}

/** The entries of one lawsuit, or those of none. */
export function renderFinanceiroDetalhe(
  area: HTMLElement,
  lancamentos: readonly LancamentoFinanceiro[],
  processo: Processo | undefined,
  foraDoPeriodo: number,
): void {
  const titulo = processo ? `Financeiro · ${rotulo(processo)} · ${processo.cliente}` : 'Financeiro · sem processo';
  intitular(titulo, pagina('financeiro').subtitulo, {
    rotulo: 'Voltar ao financeiro',
    para: () => abrirEscopo(null),
  });

  // The filter is stored before the list is redrawn, because nenhumNoFiltro reads it from estado.
  const filtrar = (filtro: string): void => {
    estado.financeiroFiltro = filtro;
    desenhar((lancamento) => filtrarFinanceiroIndicador(lancamento, filtro, hoje()));
  };
  const filtro = escolha(
    'Filtrar lançamentos',
    [['Todos', 'Todos'], ...FILTROS.map((nome) => [nome, nome] as const)],
    estado.financeiroFiltro,
    filtrar,
  );
  const { quadro, desenhar } = criarLista({
    titulo: 'Lançamentos e parcelas',
    pesquisar: 'Pesquisar descrição, parcela ou valor…',
    registros: lancamentos,
    textosDe,
    desenhar: (achados) => tab(['Descrição', 'Tipo', 'Valor', 'Vencimento', 'Situação', 'Ações'], achados, pintar),
    nenhum: 'Nenhum lançamento.',
    nenhumNoFiltro() {
      const nome = estado.financeiroFiltro;
      if (nome === 'Todos' || !lancamentos.length) return undefined;
      return vazioNoFiltro('Nenhum lançamento', nome.toLowerCase(), 'Ver todos', () => verNaLista('Todos')());
    },
    comPeriodo: true,
    foraDoPeriodo: [foraDoPeriodo, 'lançamento', 'lançamentos'],
    ferramentas: [filtro, btn('+ Novo lançamento', novoLancamento, 'primary')],
  });
  // Applies the filter kept in estado. It has to come after criarLista, which supplies the
  // desenhar that filtrar calls.
  filtrar(estado.financeiroFiltro);

  const { recebido, pago, recPendente, pagPendente, saldo, quantidade } = totaisFinanceiros(lancamentos);
  // Setting the value of a select by code fires no change event, so the filter is applied by hand
  // as well.
  const verNaLista = (nome: string) => () => {
    filtro.value = nome;
    filtrar(nome);
    irAosRegistros();
  };
  // The actions are matched to the figures by label. The balance and the number of entries cover
  // more than one situation, so they lead to the unfiltered list.
  const indicadores = metrics(
    [
      ['Recebido', money(recebido)],
      ['Pago', money(pago)],
      ['A receber', money(recPendente)],
      ['A pagar', money(pagPendente)],
      ['Saldo realizado', money(saldo)],
      ['Lançamentos', quantidade],
    ],
    {
      ...Object.fromEntries(FILTROS.map((nome) => [nome, verNaLista(nome)])),
      'Saldo realizado': verNaLista('Todos'),
      Lançamentos: verNaLista('Todos'),
    },
  );
  const barra = el('div', undefined, 'toolbar');
  // Entries without a lawsuit have none to open, so the button is left out.
  if (processo) barra.append(btn('Abrir processo', () => abrirProc(processo), ''));
  barra.append(btn('Abrir Minha Carteira', () => navegar('carteira'), ''));
  area.append(barra, indicadores, quadro);
}
