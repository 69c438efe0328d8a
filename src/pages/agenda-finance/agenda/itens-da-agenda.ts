import { momentoLocal } from '../../../shared/datas.js';
import { FIM_DO_DIA, type ItemAgenda, semRegistro } from '../../../shared/store/agenda.js';
import { btn, el, selo } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { procNome } from '../../panel/consultas.js';
import { abrirModal, excluirRegistro } from '../../panel/dialogo-registro.js';
import { estado } from '../../panel/estado.js';
import { TAREFA } from '../../panel/tarefas/tipo-tarefa.js';
import { abrirEventoAgenda, excluirEvento } from './tipo-evento.js';

export const agora = (): string => momentoLocal(new Date());

export const abrirItem = ({ natureza, origem }: ItemAgenda): void =>
  natureza === 'evento' ? abrirEventoAgenda(origem) : abrirModal(TAREFA, origem);

const excluirItem = ({ natureza, origem }: ItemAgenda): Promise<void> =>
  natureza === 'evento' ? excluirEvento(origem) : excluirRegistro(TAREFA, origem);

/** The hour at which an item begins; a task may have none. */
export const horaDe = ({ natureza, inicio }: ItemAgenda): string => {
  const hora = inicio.slice(11, 16);
  return natureza === 'tarefa' && hora === FIM_DO_DIA ? '' : hora;
};

const agendaStatus = (item: ItemAgenda): string => (semRegistro(item, agora()) ? 'Aguardando registro' : item.situacao);

const agendaPessoa = (id: string): string =>
  estado.dados.colaboradores.find((pessoa) => pessoa.id === id)?.nome ?? 'Não atribuído';

/** What an item is told by at a glance; its words stand beside it. */
function agendaClasse({ natureza, rotulo, situacao }: ItemAgenda): string {
  if (natureza === 'tarefa') return 'tarefa';
  if (rotulo === 'Audiência') return 'audiencia';
  return { Cancelado: 'cancelado', Realizado: 'realizado' }[situacao] ?? 'agendado';
}

/** An item in the cell of a day. The keyboard finds it in the programme of that day. */
export function agendaItem(item: ItemAgenda): HTMLElement {
  const entrada = btn('', () => abrirItem(item), '');
  entrada.className = `entrada ${agendaClasse(item)}`;
  entrada.tabIndex = -1;
  entrada.title = `${item.titulo} — ${item.rotulo}`;
  entrada.append(
    el('span', [horaDe(item), item.titulo].filter(Boolean).join(' · ')),
    el('small', `${item.rotulo} · ${agendaStatus(item)}`),
  );
  return entrada;
}

function pintar(linha: HTMLTableRowElement, item: ItemAgenda, comData: boolean): void {
  const quando = el('span', undefined, 'quando numero');
  if (comData) quando.append(el('b', fmtDate(item.dia)));
  quando.append(el('span', horaDe(item)));
  const nome = el('span', undefined, `entrada ${agendaClasse(item)}`);
  nome.append(el('b', item.titulo), el('small', item.rotulo));
  const compromisso = el('span', undefined, 'compromisso');
  compromisso.append(quando, nome);
  addTD(linha, compromisso);
  addTD(linha, item.processoId && procNome(item.processoId));
  addTD(linha, agendaPessoa(item.responsavelId));
  addTD(linha, selo(agendaStatus(item)));
  acts(linha, [
    ['Editar', () => abrirItem(item)],
    ['Excluir', () => excluirItem(item)],
  ]);
  clicavel(linha, () => abrirItem(item));
}

/** Events and tasks one under the other, with their days where these differ. */
export const tabelaDeItens = (itens: readonly ItemAgenda[], comData: boolean, primeiro?: number): HTMLElement =>
  tab(
    ['Compromisso', 'Processo', 'Responsável', 'Situação', 'Ações'],
    itens,
    (linha, item) => pintar(linha, item, comData),
    primeiro,
  );
