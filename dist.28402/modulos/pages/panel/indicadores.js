/*
 * Builds the rows of clickable counters used across the panel. A counter's action is the one given
 * by the caller or, failing that, one deduced from its label, with scrolling to the page's records
 * as the last resort.
 */
import { $, btn, el } from '../base/elementos.js';
import { norm } from '../base/formatos.js';
import { toast } from '../base/mensagens.js';
import { abrirIndicador } from './navegacao.js';

/**
 * The first matching pattern wins, so order matters: a label with both "documento" and "processo"
 * goes to the lawsuits. "Prazos vencidos" skips the first pattern, matches the second and opens
 * deadlines filtered by "Vencidos".
 */
const DESTINOS = [
  [
    /processo/,
    (nome) => () => abrirIndicador('processos', nome.includes('acompanhamento') ? 'Acompanhamento' : 'Todos'),
  ],
  [
    /prazo|tarefa/,
    (nome) => {
      const filtro = nome.includes('vencid') ? 'Vencidos' : nome.includes('conclu') ? 'Concluídos' : 'Abertos';
      return () => abrirIndicador('prazos', filtro);
    },
  ],
  [
    /documento|solicitac|recebidos/,
    (nome) => {
      const filtro = nome.includes('pendente') ? 'Pendente' : nome.includes('recebido') ? 'Recebido' : 'Todos';
      return () => abrirIndicador('documentos', filtro);
    },
  ],
];
function irAosRegistros() {
  const alvo = $('conteudo')?.querySelector('.table-scroll, .review-entry, .resultado-pesquisa');
  if (!alvo) {
    toast('Consulte os registros detalhados nesta página.');
    return;
  }
  alvo.scrollIntoView({ behavior: 'smooth', block: 'center' });
  // A negative tabIndex lets the script focus the element without adding it to the Tab order.
  alvo.tabIndex = -1;
  // The scroll is suppressed here so that focusing does not cut the smooth one short.
  alvo.focus({ preventScroll: true });
}
function destinoPadraoIndicador(nome) {
  const comparavel = norm(nome);
  return DESTINOS.find(([padrao]) => padrao.test(comparavel))?.[1](comparavel) ?? irAosRegistros;
}
function metrics(itens, acoes = {}) {
  const fileira = el('div', void 0, 'cards');
  for (const [nome, valor] of itens) {
    const cartao = btn('', acoes[nome] ?? destinoPadraoIndicador(nome), '');
    cartao.className = 'card metric-card actionable';
    cartao.title = `Consultar ${nome}`;
    cartao.setAttribute('aria-label', `Consultar ${nome}: ${valor}`);
    cartao.dataset.metric = nome;
    cartao.append(el('span', nome), el('strong', valor, 'metric num'));
    fileira.append(cartao);
  }
  return fileira;
}

export { irAosRegistros, metrics };
