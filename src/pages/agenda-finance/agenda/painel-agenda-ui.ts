/*
 * Draws the agenda's part of the dashboard: a card of reminders beside the office calendar. One
 * summary is prepared from the loaded data and feeds both halves, so they agree on what exists.
 * Each reminder becomes a button that opens its event or task, and the card shows a limited number
 * of them under counters that tell the full totals.
 */
import { type ItemPainelAgenda, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import { emVista } from '../../../shared/store/tarefas.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { procNome } from '../../panel/consultas.js';
import { abrirModal } from '../../panel/dialogo-registro.js';
import { estado } from '../../panel/estado.js';
import { abrirIndicador } from '../../panel/navegacao.js';
import { TAREFA } from '../../panel/tarefas/tipo-tarefa.js';
import { calendarioDoEscritorio } from './calendario-do-escritorio.js';
import { abrirItem, horaDe } from './itens-da-agenda.js';

/**
 * The rest is only announced in a line below the list.
 */
const MOSTRADOS = 8;

type Resumo = ReturnType<typeof VestorinPainelAgenda.preparar>;

/**
 * A late event may well have taken place and only lacks its outcome, while a late task is simply
 * overdue, so the two are worded differently.
 */
function estadoDoLembrete({ grupo, natureza }: ItemPainelAgenda): string {
  if (grupo === 'atrasados') return natureza === 'evento' ? 'Aguardando registro' : 'Vencida';
  return grupo === 'hoje' ? 'Hoje' : 'Programado';
}

function lembrete(item: ItemPainelAgenda): HTMLElement {
  const linha = btn('', () => abrirItem(item), '');
  linha.className = 'item';
  linha.title = `Abrir ${item.rotulo.toLowerCase()}`;
  const quando = el('span', undefined, item.grupo === 'atrasados' ? 'prazo mau' : 'prazo');
  // A task without an hour gives an empty text here, and the filter drops it so that no separator
  // is left hanging after the date.
  quando.append(
    el('span', [fmtDate(item.dia), horaDe(item)].filter(Boolean).join(' · '), 'numero'),
    el('small', estadoDoLembrete(item)),
  );
  const texto = el('span');
  // Stays empty for an item without a lawsuit, and is then filtered out of the small line.
  const processo = item.processoId && procNome(item.processoId);
  texto.append(el('b', item.titulo), el('small', [item.rotulo, processo].filter(Boolean).join(' · ')));
  linha.append(quando, texto);
  return linha;
}

/** What is late, due today and due in the next seven days. */
function quadroDeLembretes({ lembretes: todos, totais }: Resumo): HTMLElement {
  const quadro = card('Lembretes e próximos compromissos');
  const contadores = el('div', undefined, 'botoes');
  contadores.append(
    el('span', `${totais.atrasados.toLocaleString('pt-BR')} · Atrasados`, totais.atrasados ? 'selo mau' : 'selo'),
    el('span', `${totais.hoje} · Hoje`, totais.hoje ? 'selo aviso' : 'selo'),
    el('span', `${totais.proximos} · Próximos 7 dias`, 'selo'),
  );
  const lista = el('div', undefined, 'lista-itens lembretes');
  // The cut relies on the order of the list: late items must come first, as many as the total
  // says. With 3 late ones among 10, the first part is items 0 to 2 and the second is 3 to 9.
  const mostrados = emVista(todos.slice(0, totais.atrasados), todos.slice(totais.atrasados), MOSTRADOS);
  lista.append(...mostrados.map(lembrete));
  const acoes = el('div', undefined, 'botoes');
  acoes.append(
    btn('+ Nova tarefa / lembrete', () => abrirModal(TAREFA), ''),
    btn('Ver prazos e tarefas', () => abrirIndicador('prazos', 'Abertos')),
  );
  quadro.append(
    contadores,
    el(
      'p',
      'Tarefas pendentes e eventos agendados. Compromissos passados sem conclusão continuam sinalizados para registro.',
      'dica',
    ),
    todos.length ? lista : vazio('Nenhum lembrete pendente para os próximos sete dias.'),
  );
  // With 12 reminders it says 8 of 12; with exactly 8 nothing is left out and no notice appears.
  if (todos.length > MOSTRADOS) {
    const aviso = `Exibindo ${MOSTRADOS} de ${todos.length} lembretes. Abra a agenda para consultar todos.`;
    quadro.append(el('p', aviso, 'dica'));
  }
  quadro.append(acoes);
  return quadro;
}

/** The agenda's part of the dashboard. */
export function renderPainelAgenda(area: HTMLElement): void {
  const ladoALado = el('div', undefined, 'lado-a-lado');
  const resumo = VestorinPainelAgenda.preparar(estado.dados);
  ladoALado.append(quadroDeLembretes(resumo), calendarioDoEscritorio(resumo.itens));
  // This adds to the area and clears nothing, so a caller that draws again has to empty it first.
  area.append(ladoALado);
}
