/*
 * Draws the panel's first page from the shared `estado`: three figures, the latest lawsuits, the
 * next deadlines and the missing documents. Each list is narrowed to the chosen period once, and
 * both the figures and the cards are made from that result, so a figure counts everything found
 * while its card shows the first few. The page is only appended to the area it is given; emptying
 * that is up to the caller.
 */
import { encerrada, vencida } from '../../shared/tarefas.js';
import { ordemDeTexto } from '../../shared/texto.js';
import { addTD, btn, card, clicavel, el, selo, tab, vazio } from '../base/elementos.js';
import { fmtDate, rotulo } from '../base/formatos.js';
import { dentroPeriodo, encerrado, procNome } from './consultas.js';
import { linkDocumentos, solicitacoesDoPeriodo } from './documentos.js';
import { estado } from './estado.js';
import { metrics } from './indicadores.js';
import { abrirIndicador, abrirProc } from './navegacao.js';

/** How many records each card of the page shows. */
const MOSTRADOS = 8;

/** A card with a short list of ways on, or with the sentence that says why it is empty. */
function quadroDeItens(titulo: string, itens: readonly HTMLElement[], semItens: string): HTMLElement {
  const quadro = card(titulo);
  const lista = el('div', undefined, 'lista-itens');
  lista.append(...itens);
  quadro.append(itens.length ? lista : vazio(semItens));
  return quadro;
}

/** An office begins here, and the header's button stands on the page of the lawsuits only. */
function semProcessos(): HTMLElement {
  const quadro = vazio('Nenhum processo cadastrado. Use ');
  const novo = el('a', '+ Novo processo');
  novo.href = 'novo-processo.html';
  quadro.append(novo, '.');
  return quadro;
}

/** The office at a glance. */
export function renderDashboard(area: HTMLElement): void {
  // Both dates are handed over, the opening and the registration, as a lawsuit is placed in the
  // period by the two together.
  const processos = estado.dados.processos.filter(({ abertura, criadoEm }) => dentroPeriodo(abertura, criadoEm));
  const prazos = estado.dados.prazos.filter((tarefa) => dentroPeriodo(tarefa.data) && !encerrada(tarefa));
  const pendentes = solicitacoesDoPeriodo().filter(({ status }) => status === 'Pendente');

  const recentes = card('Processos cadastrados recentemente');
  // The last ones stored come first: of 20 lawsuits, positions 19 down to 12 are shown. This takes
  // the stored order for the order of registration. `slice` makes a copy, so `reverse` doesn't
  // turn the list itself round.
  recentes.append(
    processos.length
      ? tab(['Processo', 'Cliente', 'Área', 'Situação'], processos.slice(-MOSTRADOS).reverse(), (linha, processo) => {
          addTD(linha, el('b', rotulo(processo), 'numero'));
          addTD(linha, processo.cliente);
          addTD(linha, processo.area);
          addTD(linha, processo.status && selo(processo.status));
          clicavel(linha, () => abrirProc(processo));
        })
      : semProcessos(),
  );

  // Sorted before it is cut, or the card would show the first eight stored instead of the eight
  // earliest. Late tasks therefore stand on top.
  const proximos = prazos.toSorted((a, b) => ordemDeTexto(a.data, b.data)).slice(0, MOSTRADOS);
  const ladoALado = el('div', undefined, 'lado-a-lado');
  ladoALado.append(
    quadroDeItens(
      'Próximos prazos',
      proximos.map((tarefa) => {
        // Leads to the list of open deadlines, not to this one task.
        const item = btn('', () => abrirIndicador('prazos', 'Abertos'), 'small secondary item');
        const dia = el('span', fmtDate(tarefa.data), vencida(tarefa) ? 'numero mau' : 'numero');
        item.append(dia, ' · ', el('b', tarefa.titulo), ` · ${procNome(tarefa.processoId)}`);
        return item;
      }),
      'Nenhum prazo em aberto.',
    ),
    quadroDeItens(
      'Pendências documentais',
      pendentes.slice(0, MOSTRADOS).map(({ nome, processoId }) => {
        // Made without text, because the name in bold and the lawsuit are appended afterwards.
        const item = linkDocumentos('', processoId);
        item.className = 'item';
        item.append(el('b', nome), ` · ${procNome(processoId)}`);
        return item;
      }),
      'Nenhum documento pendente.',
    ),
  );

  // The first figure leaves out closed lawsuits, but the card below doesn't: with 12 in the period
  // and 3 closed, it says 9 while the card draws on all 12.
  area.append(
    metrics([
      ['Processos em acompanhamento', processos.filter((processo) => !encerrado(processo)).length],
      ['Prazos em aberto', prazos.length],
      ['Documentos pendentes', pendentes.length],
    ]),
    recentes,
    ladoALado,
  );
}
