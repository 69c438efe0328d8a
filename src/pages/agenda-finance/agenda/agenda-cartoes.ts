/*
 * Builds what stands around the calendar of the agenda: the figures, the programme of a day, the
 * long list and the card of counted items. One table of named tests serves both the figures and
 * the card, so a number and the items behind it come from the same condition. The items arrive
 * already filtered and in order of time, and the list's opening place and the card's reversal rely
 * on that order. `estado.agendaEstado` is read here only to word an empty day and to choose where
 * the late tasks lead.
 */
import { acabaEm, type ItemAgenda, semRegistro, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import { encerrada } from '../../../shared/store/tarefas.js';
import { btn, card, vazio, vazioNoFiltro } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { abrirVisao } from '../../panel/cadastros/colaboradores.js';
import { estado } from '../../panel/estado.js';
import { metrics } from '../../panel/indicadores.js';
import { abrirTodos } from '../../panel/navegacao.js';
import { nomeDe } from '../../panel/opcoes-do-escritorio.js';
import { agora, tabelaDeItens } from './itens-da-agenda.js';
import { abrirEventoAgenda } from './tipo-evento.js';

const { incluiDia } = VestorinPainelAgenda;
const SEM_ITENS = 'Nada encontrado.';

const aberta = (item: ItemAgenda): boolean => item.natureza === 'tarefa' && !encerrada(item.origem);
/**
 * Measured by `acabaEm` and not by the start, so an appointment from 14:00 to 15:00 is still ahead
 * at 14:30. The moments are compared as text, which needs both written in the same form, year
 * first.
 */
const adiante = (item: ItemAgenda, momento: string): boolean =>
  item.natureza === 'evento' && item.situacao === 'Agendado' && acabaEm(item) >= momento;

/**
 * These names are at once the titles on screen, the keys of `FIGURAS` and the filter that `ver`
 * receives, so they must stay the same in all three.
 */
const PROXIMOS = 'Próximos compromissos e tarefas';
const VENCIDAS = 'Tarefas vencidas';
export const SEM_REGISTRO = 'Compromissos sem registro';

/** What each figure counts, by its name. */
const FIGURAS: Readonly<Record<string, (item: ItemAgenda, momento: string) => boolean>> = {
  // A task goes by its day alone. At `2025-03-10T23:00` one due on 2025-03-10 still counts here,
  // and one due on 2025-03-09 counts as late.
  [PROXIMOS]: (item, momento) => adiante(item, momento) || (aberta(item) && item.dia >= momento.slice(0, 10)),
  [SEM_REGISTRO]: semRegistro,
  [VENCIDAS]: (item, momento) => aberta(item) && item.dia < momento.slice(0, 10),
  'Compromissos realizados': ({ natureza, situacao }) => natureza === 'evento' && situacao === 'Realizado',
};

/** How much of the agenda waits for somebody. `ver` shows what a figure has counted; late tasks have a page of their own. */
export function indicadores(itens: readonly ItemAgenda[], ver: (figura: string) => void): HTMLElement {
  const momento = agora();
  const { responsavel, tipo } = estado.agendaEstado;
  // While the filter shows a single kind of appointment, the late figure keeps the plain `ver`, as
  // the page of late tasks would show what the filter hides. Otherwise the second spread below
  // replaces that one action.
  const comTarefas = tipo === 'Todos' || tipo === 'Tarefa';
  const vencidas = () =>
    responsavel === 'Todos' ? abrirTodos('prazos', 'Vencidos') : abrirVisao({ id: responsavel }, 'vencidos');
  return metrics(
    Object.entries(FIGURAS).map(
      ([nome, conta]) => [nome, itens.filter((item) => conta(item, momento)).length] as const,
    ),
    {
      ...Object.fromEntries(Object.keys(FIGURAS).map((nome) => [nome, () => ver(nome)])),
      ...(comTarefas && { [VENCIDAS]: vencidas }),
    },
  );
}

/** `verTudo` takes the filters away, under which a day may only look empty. */
export function programaDoDia(itens: readonly ItemAgenda[], dia: string, verTudo: () => void): HTMLElement {
  const doDia = itens.filter((item) => incluiDia(item, dia));
  if (doDia.length) return tabelaDeItens(doDia, dia);
  const { responsavel, tipo } = estado.agendaEstado;
  const pessoa = responsavel === 'Todos' ? '' : nomeDe('colaboradores', responsavel);
  const filtro = [pessoa, tipo === 'Todos' ? '' : tipo].filter(Boolean).join(', ');
  if (!filtro) return vazio('Nada marcado.');
  return vazioNoFiltro('Nada marcado', filtro, pessoa ? 'Ver toda a equipe' : 'Ver todos os tipos', verTudo);
}

export function agendaResumoDia(itens: readonly ItemAgenda[], dia: string, verTudo: () => void): HTMLElement {
  const novo = btn('+ Compromisso neste dia', () => abrirEventoAgenda(undefined, dia), '');
  const quadro = card(fmtDate(dia), novo);
  quadro.append(programaDoDia(itens, dia, verTudo));
  return quadro;
}

/** Everything in one list. That of an old office begins years ago, so it opens at `data`. */
export function agendaLista(itens: readonly ItemAgenda[], data: string): HTMLElement {
  if (!itens.length) return vazio(SEM_ITENS);
  // With items on days 03, 10 and 12 and `data` on 05, the list opens at index 1. If all lie
  // before `data`, `findIndex` gives -1 and the list opens at its last item.
  const primeiro = itens.findIndex(({ dia }) => dia >= data);
  return tabelaDeItens(itens, undefined, primeiro < 0 ? itens.length - 1 : primeiro);
}

/** What a figure has counted, or else the appointments that have passed; the latest of these come first. */
export function cartaoDosContados(itens: readonly ItemAgenda[], figura: string, ver: () => void): HTMLElement {
  const momento = agora();
  const conta = FIGURAS[figura];
  const achados = itens.filter(
    (item) => conta?.(item, momento) ?? (item.natureza === 'evento' && acabaEm(item) < momento),
  );
  const quadro = conta ? card(figura, btn('Ver todos os anteriores', ver)) : card('Compromissos anteriores');
  // `filter` made a new array, so reversing it leaves the caller's order alone.
  if (figura !== PROXIMOS) achados.reverse();
  quadro.append(achados.length ? tabelaDeItens(achados) : vazio(SEM_ITENS));
  return quadro;
}
