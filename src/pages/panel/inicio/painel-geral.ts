/*
 * Draws the office's start page from estado.dados: figures on top, then the work to do beside the
 * calendar and two short lists. renderDashboard builds the lasting containers once, and its inner
 * mostrar fills them, first at the start and again whenever a record changes and carregar has
 * finished. The smaller functions read estado.dados afresh at each call. One value takes another
 * path: the count of new movements comes through the callback of the progress card and is held in
 * a variable, because the figures are rebuilt at each drawing.
 */
import { hoje } from '../../../shared/datas.js';
import { itensDaAgenda, semRegistro, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import { dataFinanceiro, totaisFinanceiros } from '../../../shared/store/lancamentos.js';
import { encerrada, vencida } from '../../../shared/store/tarefas.js';
import { passaSozinho } from '../../agenda-finance/afazeres/afazeres.js';
import { daTarefa, doEvento } from '../../agenda-finance/afazeres/do-escritorio.js';
import { criarOQueVem } from '../../agenda-finance/afazeres/o-que-vem.js';
import { SEM_REGISTRO } from '../../agenda-finance/agenda/agenda-cartoes.js';
import { abrirAgenda, criarCalendarioDoEscritorio } from '../../agenda-finance/agenda/calendario-do-escritorio.js';
import { agora } from '../../agenda-finance/agenda/itens-da-agenda.js';
import { abrirEventoAgenda } from '../../agenda-finance/agenda/tipo-evento.js';
import { pedirTexto } from '../../base/dialogo.js';
import { btn, card, el } from '../../base/elementos.js';
import { money, plural, rotulo } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../../research/monitorados/acompanhamento-mudou.js';
import { monitorarOab } from '../../research/monitorados/monitorar-novo.js';
import { enderecoDocumentos, pendentesForaDoPeriodo, solicitacoesDoPeriodo } from '../cadastros/documentos.js';
import { dentroPeriodo, encerrado, procNome } from '../consultas.js';
import { carregar, falta } from '../dados.js';
import { abrirModal } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { metrics } from '../indicadores.js';
import { atualizarMoldura } from '../moldura.js';
import { abrirIndicador, abrirProc, abrirTodos, navegar } from '../navegacao.js';
import { aoMudarRegistro } from '../pagina-aberta.js';
import { soNaAgenda } from '../tarefas/prazos-da-agenda.js';
import { TAREFA } from '../tarefas/tipo-tarefa.js';
import { cartaoDeAndamento } from './andamento.js';
import { novasMovimentacoes } from './andamento-lido.js';
import { faltaDeCopia } from './falta-de-copia.js';
import { listaDeItens } from './lista-de-itens.js';

/**
 * Serves as the label of the figure, as the key of its click handler and as the value that
 * renderDashboard looks for in data-metric, so all three have to stay the same text.
 */
const NOVAS = 'Novas movimentações';

/** How many records each of the smaller cards shows. */
const MOSTRADOS = 5;

/** What is scheduled from today on and begins within a week, whatever period is chosen. */
function compromissosDaSemana(): number {
  // The end is cut to its first ten characters so that the day is compared without the hour. If
  // today is the 10th and the limit the 17th, an event from the 8th to the 10th still counts, and
  // so does one that starts on the 17th.
  const dia = hoje();
  const limite = VestorinPainelAgenda.mover(dia, 7);
  return itensDaAgenda({ agenda: estado.dados.agenda }).filter(
    (evento) => evento.situacao === 'Agendado' && evento.fim.slice(0, 10) >= dia && evento.dia <= limite,
  ).length;
}

/** Those that were written into the agenda, too: the list of tasks says where they are. */
const prazosEmAberto = () => [...estado.dados.prazos.filter((tarefa) => !encerrada(tarefa)), ...soNaAgenda()];

function indicadores(): HTMLElement {
  const { processos, financeiro } = estado.dados;
  const andamento = processos.filter((processo) => !encerrado(processo));
  const ativos = andamento.filter(({ abertura, criadoEm }) => dentroPeriodo(abertura, criadoEm));
  const emAberto = prazosEmAberto();
  const abertos = emAberto.filter(({ data }) => dentroPeriodo(data));
  // Late ones are counted only among those in the period. With 12 open, 9 of them in the period
  // and 2 of these late, the note gives 2 late and 3 outside.
  const atrasados = abertos.filter(vencida).length;
  const fora = (quantos: number) => (quantos ? `${quantos.toLocaleString('pt-BR')} fora do período` : '');
  // With nothing late the first entry is the number 0, not a text; filter(Boolean) drops it along
  // with an empty text, so the join leaves no stray comma.
  const faltam = [atrasados && plural(atrasados, 'vencido', 'vencidos'), fora(emAberto.length - abertos.length)];
  const lancamentos = financeiro.filter((lancamento) => dentroPeriodo(dataFinanceiro(lancamento)));
  // The keys of the second object repeat the labels of the first list and have to change with
  // them. The balance is a dash, not a sum, whenever falta('financeiro') is true.
  return metrics(
    [
      ['Processos ativos', ativos.length, fora(andamento.length - ativos.length)],
      ['Prazos em aberto', abertos.length, faltam.filter(Boolean).join(', ')],
      ['Compromissos em 7 dias', compromissosDaSemana()],
      [
        'Documentos pendentes',
        solicitacoesDoPeriodo().filter(({ status }) => status === 'Pendente').length,
        fora(pendentesForaDoPeriodo()),
      ],
      ['Saldo realizado', falta('financeiro') ? '—' : money(totaisFinanceiros(lancamentos).saldo)],
      [NOVAS, '…'],
    ],
    {
      'Processos ativos': () => abrirIndicador('processos', 'Acompanhamento'),
      'Prazos em aberto': () => abrirIndicador('prazos', 'Abertos'),
      'Compromissos em 7 dias': () => abrirAgenda(),
      'Documentos pendentes': () => abrirIndicador('documentos', 'Pendente'),
      'Saldo realizado': () => abrirIndicador('financeiro'),
      [NOVAS]: () => navegar('publicacoes'),
    },
  );
}

/** Every deadline and appointment of the office that is late or next, once. */
function criarOQueVemDoEscritorio() {
  // Both buttons are made once and without text; mostrar below writes their counts and hides them
  // at zero.
  const todos = btn('', () => abrirTodos('prazos', 'Abertos'));
  const semRegistros = btn('', () => abrirAgenda(undefined, undefined, SEM_REGISTRO));
  const { quadro, mostrar } = criarOQueVem({
    nenhum: 'Nada marcado.',
    ferramentas: [btn('+ Prazo', () => abrirModal(TAREFA), ''), btn('+ Compromisso', () => abrirEventoAgenda(), '')],
    soPrimeiros: true,
    verHoje: () => abrirAgenda(hoje(), 'dia'),
    caminhos: [todos, semRegistros],
    depois: () => undefined,
  });
  return {
    quadro,
    mostrar(): void {
      const { prazos, agenda } = estado.dados;
      const abertos = prazos.filter((um) => !encerrada(um));
      const momento = agora();
      const eventosPassados = itensDaAgenda({ agenda }).filter((evento) => semRegistro(evento, momento));
      // Items that share an origin count once: if three past items come from one record, the
      // button says 1.
      const passados = new Set(eventosPassados.map(({ origem }) => origem.id));
      // This count includes what soNaAgenda gives, but the list below takes only the tasks in
      // prazos. The others reach it through agenda, and adding them here as well would show them
      // twice.
      const quantos = prazosEmAberto().length;
      todos.hidden = !quantos;
      todos.textContent = `Todos os prazos (${quantos.toLocaleString('pt-BR')})`;
      semRegistros.hidden = !passados.size;
      semRegistros.textContent = plural(passados.size, 'compromisso sem registro', 'compromissos sem registro');
      // A past event without a record leaves the list only if passaSozinho holds for it; otherwise
      // it stays until its etapa is 'feito'.
      mostrar([
        ...abertos.map((um) => ({ ...daTarefa(um), processo: processoDe(um.processoId) })),
        ...agenda
          .map((um) => ({ ...doEvento(um), processo: processoDe(um.processoId) }))
          .filter((um) => um.etapa !== 'feito' && !(passados.has(um.id) && passaSozinho(um))),
      ]);
    },
  };
}

/**
 * A record without a case gets undefined, so procNome is never asked about an empty id.
 */
const processoDe = (id: string): string | undefined => (id ? procNome(id) : undefined);

/** What clients still have to bring. */
function documentosQueFaltam(): HTMLElement[] {
  // The chosen period plays no part here, unlike in the figure for pending documents, so the two
  // counts may differ.
  const faltam = estado.dados.documentos.filter(({ status }) => status === 'Pendente');
  // An empty array can be spread by the caller and leaves no empty card behind.
  if (!faltam.length) return [];
  const quadro = card('Documentos que faltam');
  const itens = faltam.slice(0, MOSTRADOS).map(({ nome, processoId }) => ({
    titulo: nome,
    detalhe: procNome(processoId),
    abrir: () => location.assign(enderecoDocumentos(processoId)),
  }));
  const caminhos = el('div', undefined, 'caminhos');
  caminhos.append(
    btn(`Ver todos (${faltam.length.toLocaleString('pt-BR')})`, () => abrirTodos('documentos', 'Pendente')),
  );
  // The button appears from the sixth document on and counts all of them, not just those left out:
  // with 8 pending, five are listed and it says 8.
  quadro.append(listaDeItens(itens), ...(faltam.length > MOSTRADOS ? [caminhos] : []));
  return [quadro];
}

function cadastradosPorUltimo(): HTMLElement[] {
  // Takes the newest from the end, which relies on processos being in order of registration. slice
  // makes a new array, so reverse leaves the stored one as it is. Of seven cases, the list shows
  // the 7th down to the 3rd.
  const ultimos = estado.dados.processos.slice(-MOSTRADOS).reverse();
  if (!ultimos.length) return [];
  const quadro = card('Cadastrados por último');
  const itens = ultimos.map((processo) => ({
    titulo: processo.cliente,
    detalhe: [rotulo(processo), processo.area, processo.status].filter(Boolean).join(' · '),
    abrir: () => abrirProc(processo),
  }));
  quadro.append(listaDeItens(itens));
  return [quadro];
}

async function monitorarMinhaOab(): Promise<void> {
  const oab = await pedirTexto('Qual é a sua OAB, com a UF (123456/RJ)?', { sim: 'Monitorar', limite: 40 });
  // An empty or withdrawn answer ends here, and nothing is monitored.
  if (oab) await monitorarOab(oab, async () => avisarAcompanhamento());
}

/** Where an office begins. */
function primeirosPassos(): HTMLElement {
  const quadro = card('Para começar');
  quadro.append(
    listaDeItens([
      {
        titulo: 'Cadastrar o primeiro processo',
        detalhe: 'Com o número, o Vestorin passa a monitorá-lo no tribunal e no DJEN.',
        abrir: () => location.assign('novo-processo.html'),
      },
      {
        titulo: 'Monitorar a sua OAB',
        detalhe: 'Para saber do que sai no DJEN em seu nome.',
        abrir: () => tentar(monitorarMinhaOab),
      },
      {
        titulo: 'Trazer processos de outro sistema',
        detalhe: 'De uma planilha, por exemplo.',
        abrir: () => navegar('migracao'),
      },
      {
        titulo: 'Escrever o nome do escritório e a OAB',
        detalhe: 'Vão nos documentos.',
        abrir: () => navegar('configuracoes'),
      },
    ]),
  );
  return quadro;
}

/** The office at a glance: what is to be done on the left, what moved below it, the month and what is missing beside it. */
export async function renderDashboard(area: HTMLElement, saida: AbortSignal): Promise<void> {
  // The only wait before the page is drawn, and it comes before anything is added to area.
  const semCopia = await faltaDeCopia();
  // Whoever has gone on meanwhile leaves nothing behind that would read and draw on another page.
  if (saida.aborted) return;
  const figuras = el('div');
  const trabalho = el('div', undefined, 'area');
  const aoLado = el('div', undefined, 'area');
  // Keeps the last known count, which would otherwise be lost each time the figures are replaced.
  let novas = '…';
  const contarNovas = () => {
    // Finds nothing while the figures aren't drawn yet and then does nothing, so the callback may
    // come before the first mostrar, which applies the count itself. The label for screen readers
    // is set too, or it would go on saying the old number.
    const cartao = figuras.querySelector(`[data-metric="${NOVAS}"]`);
    cartao?.querySelector('.metric')?.replaceChildren(novas);
    cartao?.setAttribute('aria-label', `Consultar ${NOVAS}: ${novas}`);
  };
  const andamento = cartaoDeAndamento(saida, (lido) => {
    novas = novasMovimentacoes(lido).toLocaleString('pt-BR');
    contarNovas();
  });

  const comeco = primeirosPassos();
  const oQueVem = criarOQueVemDoEscritorio();
  const calendario = criarCalendarioDoEscritorio();
  const listas = el('div', undefined, 'area');
  trabalho.append(comeco, oQueVem.quadro, andamento);
  aoLado.append(calendario.quadro, listas);

  // Redraws what depends on the records, inside containers that stay. The progress card is left
  // alone: it is made once and reports through its callback.
  function mostrar(): void {
    const { itens } = VestorinPainelAgenda.preparar(estado.dados);
    comeco.hidden = estado.dados.processos.length > 0;
    // Reads comeco.hidden, so it has to follow the line above. The figures are hidden only where
    // there is neither a case nor an item in the agenda; with one item and no case, both the first
    // steps and the figures are shown.
    figuras.hidden = !comeco.hidden && !itens.length;
    // The new cards start with '…' for the new movements, so contarNovas has to run after this.
    figuras.replaceChildren(indicadores());
    contarNovas();
    oQueVem.mostrar();
    calendario.mostrar(itens);
    listas.replaceChildren(...documentosQueFaltam(), ...cadastradosPorUltimo());
  }
  mostrar();
  const colunas = el('div', undefined, 'trabalho-e-lado');
  colunas.append(trabalho, aoLado);
  area.append(...semCopia, figuras, colunas);
  // Only what was changed is drawn: whoever works through the list stays in it.
  aoMudarRegistro(() => Promise.all([carregar().then(mostrar), atualizarMoldura()]), saida);
}
