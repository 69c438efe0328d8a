/*
 * Shows the office's books as a block of figures above a searchable list, and offers settling and
 * cancelling on each row. criarLivroCaixa holds the state: the entries last read, whether the list
 * was cut short, and whether all entries are to be read from now on. Its atualizar reads figures
 * and entries together, redraws the figures and passes the entries through filtrar into the list.
 * The row actions change an entry on the server and then call aoMudar, which the caller supplies
 * to bring the page up to date; nothing is patched locally.
 */
import { hoje, ULTIMO_DIA } from '../../../shared/datas.js';
import { emReais } from '../../../shared/dinheiro.js';
import {
  ENCERRADOS_NA_LISTA,
  type LancamentoProfissional,
  type Natureza,
  NOMES_DAS_NATUREZAS,
  type ResumoFinanceiro,
} from '../../../shared/server/livro-caixa.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { comDetalhe, el, escolha, selo } from '../../base/elementos.js';
import { pctTxt } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { kpis } from '../../base/kpis.js';
import { ocuparLinha, redesenhar } from '../../base/listas-em-uso.js';
import { tentar, toast } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { type Acao, acts, addTD } from '../../base/tabela.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { criarLista } from '../lista.js';
import { autorizacao, gestor } from '../sessao.js';
import { cobrarReembolso } from './novo-lancamento.js';
import { emMoeda } from './valores.js';

/** The office's books: what came in, what is owed, and each entry of it. */

/** Brings the page up to date after something was entered, and shows the new entry. */
export type AoMudar = (novo?: { id: string }) => unknown;

/**
 * Object.entries loses the key type, hence the cast. The order of the names is also the order of
 * the rows in porNatureza.
 */
const NATUREZAS = Object.entries(NOMES_DAS_NATUREZAS) as [Natureza, string][];

/** Who isn't a manager doesn't see the money of restricted lawsuits. */
const noQueVe = (): string => (gestor() ? '' : ' no que você vê');

/**
 * Four cards, each with a headline figure and a hint. A negative balance turns the first into a
 * warning while zero still counts as positive, overdue money does the same to the second, and a
 * default rate of 10 or more raises the alarm, where 9.9 doesn't.
 */
function indicadores(resumo: ResumoFinanceiro): HTMLElement {
  const { resultadoCentavos, vencidoReceberCentavos, aReembolsarCentavos, inadimplencia } = resumo;
  return kpis([
    {
      rotulo: 'Recebido (lançamentos)',
      valor: emMoeda(resumo.receitaRecebidaCentavos),
      dica: `Saldo realizado: ${emMoeda(resultadoCentavos)}`,
      tom: resultadoCentavos < 0 ? 'alerta' : 'positivo',
    },
    {
      rotulo: 'A receber',
      valor: emMoeda(resumo.aReceberCentavos),
      dica: vencidoReceberCentavos ? `${emMoeda(vencidoReceberCentavos)} vencido` : `Nada vencido${noQueVe()}`,
      tom: vencidoReceberCentavos ? 'alerta' : '',
    },
    {
      rotulo: 'A pagar',
      valor: emMoeda(resumo.aPagarCentavos),
      dica: aReembolsarCentavos ? `${emMoeda(aReembolsarCentavos)} a reembolsar` : '',
    },
    {
      rotulo: 'Inadimplência',
      valor: pctTxt(inadimplencia),
      dica: `Saldo projetado: ${emMoeda(resumo.saldoProjetadoCentavos)}`,
      tom: inadimplencia >= 10 ? 'alarme' : '',
    },
  ]);
}

/**
 * Lists only the kinds with money received or pending. A kind that is absent from the summary
 * counts as zero, and when no row is left there is no card at all, not an empty one.
 */
function porNatureza({ porNatureza }: ResumoFinanceiro, aberto = false): HTMLElement[] {
  const linhas = NATUREZAS.flatMap(([natureza, nome]) => {
    const { recebidoCentavos = 0, pendenteCentavos = 0 } = porNatureza[natureza] ?? {};
    return recebidoCentavos || pendenteCentavos
      ? [[nome, emReais(recebidoCentavos), emReais(pendenteCentavos)] as const]
      : [];
  });
  if (!linhas.length) return [];
  const quadro = el('details', undefined, 'card por-natureza');
  quadro.open = aberto;
  quadro.append(el('summary', 'Receitas por natureza'), tabelaDeValores(['Natureza', 'Recebido', 'A receber'], linhas));
  return [quadro];
}

/**
 * The first value of each pair is compared with an entry's situacao; the empty one lets every
 * entry through.
 */
const SITUACOES = [
  ['', 'Todos'],
  ['pendente', 'Em aberto'],
  ['liquidado', 'Recebidos e pagos'],
  ['cancelado', 'Cancelados'],
] as const;

const SO_OS_RECENTES = `Dos encerrados, a lista traz os ${ENCERRADOS_NA_LISTA.toLocaleString('pt-BR')} mais recentes: pesquise para ver os demais. Os totais contam todos.`;

/** The figures and the list, and what brings both up to date. `aoMudar` hears of what is done here. */
export function criarLivroCaixa(aoMudar: AoMudar) {
  // Replaced as a whole by each reading. The filter works on this copy, so changing it needs no
  // request.
  let lancamentos: readonly LancamentoProfissional[] = [];
  let cortado: boolean | undefined;
  /** Whoever looks for an old payment has all of them from then on. */
  let inteiro = false;
  const numeros = el('div', undefined, 'area');
  const filtro = escolha('Situação', SITUACOES, '', () => filtrar(true));
  const aviso = el('p', SO_OS_RECENTES, 'dica');
  const { quadro, mostrar } = criarLista<LancamentoProfissional>({
    titulo: 'Lançamentos do escritório',
    pesquisar: 'Pesquisar lançamento…',
    // The amount is searched as it is written in reais and without a sign, though the row shows
    // expenses as negative.
    textosDe: ({ natureza, descricao, processoTitulo, contraparte, valorCentavos }) => [
      NOMES_DAS_NATUREZAS[natureza],
      descricao,
      processoTitulo,
      contraparte,
      emMoeda(valorCentavos),
    ],
    colunas: ['Natureza', 'Descrição', 'Valor', 'Vencimento', 'Situação', 'Ações'],
    pintar: (linha, lancamento) => pintar(linha, lancamento, aoMudar),
    nenhum: `Nenhum lançamento${noQueVe()}.`,
    ferramentas: [filtro],
    // Nothing is read again while the list is known to be complete, or before the first answer has
    // come. The flag has to be set before atualizar, which picks its request by it.
    aoPesquisar: () => {
      if (!cortado) return;
      inteiro = true;
      tentar(atualizar);
    },
  });

  // outraProcura is true only when the user changes the filter; a refresh or a redraw passes
  // false, since the user is still looking at the same selection.
  function filtrar(outraProcura = false): void {
    const escolhidos = lancamentos.filter(({ situacao }) => !filtro.value || situacao === filtro.value);
    // Of what is open, the longest due comes first.
    mostrar(filtro.value === 'pendente' ? escolhidos.toSorted(porVencimento) : escolhidos, outraProcura);
  }

  async function atualizar(): Promise<void> {
    // Both answers are needed before anything changes: if either request fails, the old figures
    // and entries stay on the page together.
    const [resumo, lidos] = await Promise.all([
      vestorin.finResumo(),
      inteiro ? vestorin.finTodosOsLancamentos() : vestorin.finLancamentos(),
    ]);
    ({ lancamentos, cortado } = lidos);
    // They stand above the list, and push it.
    const desenhar = () => {
      // The arguments are evaluated before the old nodes go, so a breakdown that the user had
      // opened is drawn open again. On the first drawing there is none, and it starts closed.
      numeros.replaceChildren(indicadores(resumo), ...porNatureza(resumo, numeros.querySelector('details')?.open));
      // The notice is a single element: placing it again moves it rather than adding a second one.
      if (cortado) quadro.querySelector('header')!.after(aviso);
      else aviso.remove();
    };
    redesenhar(numeros, desenhar, [resumo, cortado]);
    filtrar();
  }

  // desenhar draws the entries already read once more, without a request, for what changes with
  // the date alone.
  return { numeros, quadro, atualizar, desenhar: () => filtrar() };
}

/**
 * Dates are compared as text, which orders them correctly when written year first. An entry
 * without a due date takes the last possible day and so lands at the end.
 */
const porVencimento = (a: LancamentoProfissional, b: LancamentoProfissional): number =>
  ordemDeTexto(a.vencimento || ULTIMO_DIA, b.vencimento || ULTIMO_DIA);

/**
 * The same settled state reads as paid or received, depending on which way the money went.
 */
const nomeDaSituacao = ({ situacao, tipo }: LancamentoProfissional): string => {
  if (situacao === 'liquidado') return tipo === 'despesa' ? 'Pago' : 'Recebido';
  return situacao === 'cancelado' ? 'Cancelado' : 'Em aberto';
};

function pintar(linha: HTMLTableRowElement, lancamento: LancamentoProfissional, aoMudar: AoMudar): void {
  const { natureza, descricao, processoTitulo, tipo, valorCentavos, vencimento, situacao } = lancamento;
  const pendente = situacao === 'pendente';
  const texto = `${descricao}${lancamento.reembolsavel ? ' (a reembolsar)' : ''}`;
  addTD(linha, NOMES_DAS_NATUREZAS[natureza]);
  addTD(linha, comDetalhe(el('b', texto), processoTitulo ?? ''));
  // Entries hold positive amounts, and tipo gives the direction: an expense of 50_000 centavos is
  // shown as minus 500 reais.
  addTD(linha, el('span', emMoeda(tipo === 'despesa' ? -valorCentavos : valorCentavos), 'numero'));
  addTD(linha, vencimento && criarPrazo(vencimento, pendente));
  addTD(linha, selo(nomeDaSituacao(lancamento)));
  const acoes: Acao[] = [];
  // Settling needs a pending entry and the right to edit. Cancelling needs a manager but is also
  // offered on settled entries. A cancelled row gets neither.
  if (pendente && autorizacao('financeiro.editar'))
    acoes.push(['Dar baixa', () => darBaixa(linha, lancamento, aoMudar)]);
  if (situacao !== 'cancelado' && gestor()) {
    acoes.push(['Cancelar', () => cancelar(linha, lancamento, aoMudar), 'small danger']);
  }
  acts(linha, acoes);
}

/** Its row rests until the list shows it as paid: nobody is to press again what is done. */
const darBaixa = (linha: HTMLElement, { id, descricao }: LancamentoProfissional, aoMudar: AoMudar) =>
  abrirFormulario(
    `Dar baixa — ${descricao}`,
    [{ chave: 'dataLiquidacao', rotulo: 'Recebido ou pago em', tipo: 'date', obrigatorio: true }],
    'Dar baixa',
    async (dados) => {
      const pago = await vestorin.finMudarLancamento(id, 'liquidar', dados);
      return () => {
        // The refresh isn't awaited, so the form for charging the client can open while the list
        // is still being read.
        void ocuparLinha(linha, () => aoMudar());
        if (!pago.jaBaixado) return cobrarReembolso(pago, aoMudar);
        // Whoever was first has been asked to charge the client, unless the answer was lost on its way to him.
        const lembrete = pago.reembolsavel ? ' Confira se a cobrança do cliente já foi lançada.' : '';
        toast(`Este lançamento já estava baixado. Agora vale a data que você informou.${lembrete}`);
      };
    },
    { dataLiquidacao: hoje() },
  );

const cancelar = (linha: HTMLElement, { id, descricao }: LancamentoProfissional, aoMudar: AoMudar) =>
  tentar(async () => {
    const pergunta = `Cancelar o lançamento “${descricao}”? Ele não poderá ser reaberto.`;
    if (!(await confirmar(pergunta, 'Cancelar lançamento', 'danger'))) return;
    // The row is held only after the user has confirmed, and until both the change and the refresh
    // are through.
    await ocuparLinha(linha, async () => {
      await vestorin.finMudarLancamento(id, 'cancelar');
      await aoMudar();
    });
  });
