import { momentoLocal } from '../../../shared/datas.js';
import { FIM_DO_DIA, type ItemAgenda, semRegistro } from '../../../shared/store/agenda.js';
import { btn, el, selo } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { procNome } from '../../panel/consultas.js';
import { abrirModal, excluirRegistro } from '../../panel/dialogo-registro.js';
import { estado } from '../../panel/estado.js';
import { nomeDe } from '../../panel/opcoes-do-escritorio.js';
import { TAREFA } from '../../panel/tarefas/tipo-tarefa.js';
import { abrirEventoAgenda, excluirEvento } from './tipo-evento.js';

export const agora = (): string => momentoLocal(new Date());

export const abrirItem = ({ natureza, origem }: ItemAgenda): void =>
  natureza === 'evento' ? abrirEventoAgenda(origem) : abrirModal(TAREFA, origem);

const excluirItem = ({ natureza, origem }: ItemAgenda): Promise<void> =>
  natureza === 'evento' ? excluirEvento(origem) : excluirRegistro(TAREFA, origem);

const hora = (momento: string): string => momento.slice(11, 16);

/** The hour of an item on a day: a task may have none, and an event of several days begins on the first of them only. */
export function horaDe({ natureza, dia: primeiro, inicio, fim }: ItemAgenda, dia = primeiro): string {
  if (natureza === 'tarefa' && hora(inicio) === FIM_DO_DIA) return '';
  if (dia === primeiro) return hora(inicio);
  return fim.startsWith(dia) ? `até ${hora(fim)}` : '';
}

/** The same with its end. */
function horarioDe(item: ItemAgenda, dia = item.dia): string {
  const { natureza, fim } = item;
  if (natureza === 'tarefa') return horaDe(item);
  if (dia !== item.dia) return horaDe(item, dia) || 'O dia todo';
  return fim.startsWith(dia) ? `${horaDe(item)}–${hora(fim)}` : `${horaDe(item)} até ${fmtDate(fim)}, ${hora(fim)}`;
}

const agendaStatus = (item: ItemAgenda): string => (semRegistro(item, agora()) ? 'Sem registro' : item.situacao);

/** An imported task names its person only in text. */
const agendaPessoa = ({ natureza, responsavelId, origem }: ItemAgenda): string =>
  nomeDe('colaboradores', responsavelId) || (natureza === 'tarefa' && origem.responsavel) || '—';

/** What an item is told by at a glance; its words stand beside it. */
function agendaClasse({ natureza, rotulo, situacao }: ItemAgenda): string {
  if (natureza === 'tarefa') return 'tarefa';
  // Nobody travels to a hearing that is off.
  if (situacao === 'Cancelado') return 'cancelado';
  if (rotulo === 'Audiência') return 'audiencia';
  return situacao === 'Realizado' ? 'realizado' : 'agendado';
}

/** An item in the cell of a day. The keyboard finds it in the programme of that day. */
export function agendaItem(item: ItemAgenda, dia: string): HTMLElement {
  const entrada = btn('', () => abrirItem(item), '');
  entrada.className = `entrada ${agendaClasse(item)}`;
  entrada.tabIndex = -1;
  entrada.title = `${item.titulo} — ${item.rotulo}`;
  // On paper nobody can open it to see whose it is.
  const cliente = estado.dados.processos.find(({ id }) => id === item.processoId)?.cliente;
  if (cliente && !item.titulo.includes(cliente)) entrada.dataset.cliente = cliente;
  entrada.append(
    el('span', [horaDe(item, dia), item.titulo].filter(Boolean).join(' · ')),
    el('small', `${item.rotulo} · ${agendaStatus(item)}`),
  );
  return entrada;
}

function pintar(linha: HTMLTableRowElement, item: ItemAgenda, dia?: string): void {
  const quando = el('span', undefined, 'quando numero');
  if (!dia) quando.append(el('b', fmtDate(item.dia)));
  quando.append(el('span', horarioDe(item, dia) || '\u00a0'));
  const nome = el('span', undefined, `entrada ${agendaClasse(item)}`);
  nome.append(el('b', item.titulo), el('small', item.rotulo));
  const compromisso = el('span', undefined, 'compromisso');
  compromisso.append(quando, nome);
  addTD(linha, compromisso);
  addTD(linha, item.processoId && procNome(item.processoId));
  addTD(linha, agendaPessoa(item));
  addTD(linha, selo(agendaStatus(item)));
  acts(linha, [
    ['Editar', () => abrirItem(item)],
    ['Excluir', () => excluirItem(item)],
  ]);
  clicavel(linha, () => abrirItem(item));
}

/** Events and tasks one under the other: those of one day, or each with its own. */
export const tabelaDeItens = (itens: readonly ItemAgenda[], dia?: string, primeiro?: number): HTMLElement =>
  tab(
    ['Compromisso', 'Processo', 'Responsável', 'Situação', 'Ações'],
    itens,
    (linha, item) => pintar(linha, item, dia),
    primeiro,
  );
