/*
 * Draws the dashboard from estado.dados: three counters, the latest processes, and side-by-side
 * cards for upcoming deadlines and pending documents. The period filter is applied first, so
 * counters and lists describe the same range. The counters use the full filtered sets, while each
 * list is cut to MOSTRADOS entries. It loads nothing itself, so the data must be in estado before
 * it runs.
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

const MOSTRADOS = 8;
function quadroDeItens(titulo, itens, semItens) {
  const quadro = card(titulo);
  const lista = el('div', void 0, 'lista-itens');
  lista.append(...itens);
  quadro.append(itens.length ? lista : vazio(semItens));
  return quadro;
}
function semProcessos() {
  const quadro = vazio('Nenhum processo cadastrado. Use ');
  const novo = el('a', '+ Novo processo');
  novo.href = 'novo-processo.html';
  quadro.append(novo, '.');
  return quadro;
}
function renderDashboard(area) {
  const processos = estado.dados.processos.filter(({ abertura, criadoEm }) => dentroPeriodo(abertura, criadoEm));
  // Closed tasks are dropped here, so both the counter and the list below cover open deadlines
  // only.
  const prazos = estado.dados.prazos.filter((tarefa) => dentroPeriodo(tarefa.data) && !encerrada(tarefa));
  const pendentes = solicitacoesDoPeriodo().filter(({ status }) => status === 'Pendente');
  const recentes = card('Processos cadastrados recentemente');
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
  // Sorts before cutting, so the earliest dates are the ones kept. toSorted returns a new array
  // and leaves prazos in its own order.
  const proximos = prazos.toSorted((a, b) => ordemDeTexto(a.data, b.data)).slice(0, MOSTRADOS);
  const ladoALado = el('div', void 0, 'lado-a-lado');
  ladoALado.append(
    quadroDeItens(
      'Próximos prazos',
      proximos.map((tarefa) => {
        // The label starts empty because the date, title and process name are appended as separate
        // nodes. Clicking opens the deadlines page filtered to open ones, not the single task.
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
        const item = linkDocumentos('', processoId);
        item.className = 'item';
        item.append(el('b', nome), ` · ${procNome(processoId)}`);
        return item;
      }),
      'Nenhum documento pendente.',
    ),
  );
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

export { renderDashboard };
