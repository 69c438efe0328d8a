import { hoje } from '../../../shared/datas.js';
import { itensDaAgenda, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import type { Tarefa } from '../../../shared/store/cadastros.js';
import { dataFinanceiro, totaisFinanceiros } from '../../../shared/store/lancamentos.js';
import { emVista, encerrada, vencida } from '../../../shared/store/tarefas.js';
import { renderPainelAgenda } from '../../agenda-finance/agenda/painel-agenda-ui.js';
import { card, el, selo } from '../../base/elementos.js';
import { money, plural, rotulo } from '../../base/formatos.js';
import { addTD, clicavel, tab } from '../../base/tabela.js';
import { linkDocumentos, solicitacoesDoPeriodo } from '../cadastros/documentos.js';
import { dentroPeriodo, encerrado, procNome } from '../consultas.js';
import { abrirModal } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { metrics } from '../indicadores.js';
import { semRegistros } from '../lista.js';
import { abrirIndicador, abrirProc, navegar } from '../navegacao.js';
import { dataDaTarefa } from '../tarefas/etapas.js';
import { naOrdemDosPrazos } from '../tarefas/tarefas.js';
import { TAREFA } from '../tarefas/tipo-tarefa.js';
import { cartaoDeAndamento, novasMovimentacoes } from './andamento.js';

const NOVAS = 'Novas movimentações';

/** How many records each card of the page shows. */
const MOSTRADOS = 8;

/** A card with a short list of ways on, or with the sentence that says why it is empty. */
function quadroDeItens(titulo: string, itens: readonly HTMLElement[], semItens: string): HTMLElement {
  const quadro = card(titulo);
  const lista = el('div', undefined, 'lista-itens');
  lista.append(...itens);
  quadro.append(itens.length ? lista : semRegistros(semItens, true));
  return quadro;
}

/** An office begins here, and the header's button stands on the page of the lawsuits only. */
function semProcessos(): HTMLElement {
  const quadro = semRegistros('Nenhum processo cadastrado.');
  const novo = el('a', '+ Novo processo', 'btn primary');
  novo.href = 'novo-processo.html';
  quadro.append(novo);
  return quadro;
}

function itemDePrazo(tarefa: Tarefa): HTMLElement {
  const item = el('button', undefined, 'item');
  item.type = 'button';
  const texto = el('span');
  texto.append(el('b', tarefa.titulo), el('small', procNome(tarefa.processoId)));
  item.append(dataDaTarefa(tarefa), texto);
  item.addEventListener('click', () => abrirModal(TAREFA, tarefa));
  return item;
}

/** What is scheduled from today on and begins within a week, whatever period is chosen. */
function eventosDaSemana(): number {
  const dia = hoje();
  const limite = VestorinPainelAgenda.mover(dia, 7);
  return itensDaAgenda({ agenda: estado.dados.agenda }).filter(
    (evento) => evento.situacao === 'Agendado' && evento.fim.slice(0, 10) >= dia && evento.dia <= limite,
  ).length;
}

/** The office at a glance: first what is due. */
export function renderDashboard(area: HTMLElement, saida: AbortSignal): void {
  const emAndamento = cartaoDeAndamento(saida, (lido) => {
    const cartao = area.querySelector(`[data-metric="${NOVAS}"]`);
    const quantas = String(novasMovimentacoes(lido));
    cartao?.querySelector('.metric')?.replaceChildren(quantas);
    cartao?.setAttribute('aria-label', `Consultar ${NOVAS}: ${quantas}`);
  });
  const processos = estado.dados.processos.filter(({ abertura, criadoEm }) => dentroPeriodo(abertura, criadoEm));
  const prazos = naOrdemDosPrazos(
    estado.dados.prazos.filter((tarefa) => dentroPeriodo(tarefa.data) && !encerrada(tarefa)),
  );
  const pendentes = solicitacoesDoPeriodo().filter(({ status }) => status === 'Pendente');
  const atrasadas = prazos.filter(vencida);
  const proximos = emVista(atrasadas, prazos.slice(atrasadas.length), MOSTRADOS);
  const lancamentos = estado.dados.financeiro.filter((lancamento) => dentroPeriodo(dataFinanceiro(lancamento)));

  const ladoALado = el('div', undefined, 'lado-a-lado');
  ladoALado.append(
    quadroDeItens('Próximos prazos', proximos.map(itemDePrazo), 'Nenhum prazo em aberto.'),
    quadroDeItens(
      'Pendências documentais',
      pendentes.slice(0, MOSTRADOS).map(({ nome, processoId }) => {
        const item = linkDocumentos('', processoId);
        item.className = 'item';
        item.append(el('b', nome), el('small', procNome(processoId)));
        return item;
      }),
      'Nenhum documento pendente.',
    ),
  );

  const recentes = card('Processos cadastrados recentemente');
  const tabela = () =>
    tab(['Processo', 'Cliente', 'Área', 'Situação'], processos.slice(-MOSTRADOS).reverse(), (linha, processo) => {
      addTD(linha, el('b', rotulo(processo), 'numero'));
      addTD(linha, processo.cliente);
      addTD(linha, processo.area);
      addTD(linha, processo.status && selo(processo.status));
      clicavel(linha, () => abrirProc(processo));
    });
  const vazioDeTodo = !estado.dados.processos.length;
  recentes.append(
    processos.length ? tabela() : vazioDeTodo ? semProcessos() : semRegistros('Nenhum processo encontrado.', true),
  );

  area.append(
    metrics(
      [
        ['Processos em acompanhamento', processos.filter((processo) => !encerrado(processo)).length],
        ['Prazos em aberto', prazos.length, atrasadas.length ? plural(atrasadas.length, 'vencido', 'vencidos') : ''],
        ['Documentos pendentes', pendentes.length],
        ['Saldo realizado', money(totaisFinanceiros(lancamentos).saldo)],
        ['Agenda (próximos 7 dias)', eventosDaSemana()],
        [NOVAS, '…'],
      ],
      {
        'Processos em acompanhamento': () => abrirIndicador('processos', 'Acompanhamento'),
        'Documentos pendentes': () => abrirIndicador('documentos', 'Pendente'),
        'Agenda (próximos 7 dias)': () => navegar('agenda'),
        'Prazos em aberto': () => abrirIndicador('prazos', 'Abertos'),
        'Saldo realizado': () => abrirIndicador('financeiro'),
        [NOVAS]: () => navegar('publicacoes'),
      },
    ),
    ...(vazioDeTodo ? [recentes] : []),
    ladoALado,
  );
  renderPainelAgenda(area);
  area.append(emAndamento, ...(vazioDeTodo ? [] : [recentes]));
}
