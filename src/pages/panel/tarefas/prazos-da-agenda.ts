import { prazosDaAgenda } from '../../../shared/store/agenda.js';
import { encerrada } from '../../../shared/store/tarefas.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { plural } from '../../base/formatos.js';
import { diaLembrado, estado } from '../estado.js';
import { criarFaixa } from '../lista.js';
import { navegar } from '../navegacao.js';

interface DeQuem {
  responsavelId?: string | undefined;
  processoId?: string | null;
}

/** The open deadlines that somebody wrote into the agenda, the next or latest first: the list of tasks hasn't them. */
export const soNaAgenda = ({ responsavelId, processoId }: DeQuem = {}) =>
  prazosDaAgenda(estado.dados.agenda)
    .filter((prazo) => !encerrada(prazo) && (!responsavelId || prazo.responsavelId === responsavelId))
    .filter((prazo) => !processoId || prazo.processoId === processoId)
    .sort((a, b) => ordemDeTexto(a.data, b.data));

/** Says above the tasks of the office, a person or a lawsuit that there are more deadlines, and leads to the first. */
export function faixaDaAgenda(deQuem: DeQuem): HTMLElement[] {
  const prazos = soNaAgenda(deQuem);
  if (!prazos.length) return [];
  const ver = () => {
    const { id, inicio } = prazos[0]!;
    const dia = diaLembrado(inicio.slice(0, 10));
    const responsavel = deQuem.responsavelId ?? 'Todos';
    // Those that are done stand there, too.
    return navegar('agenda', { agendaEstado: { visao: 'lista', data: dia, dia, tipo: 'Prazo', responsavel } }, id);
  };
  const quantos = plural(prazos.length, 'prazo em aberto está', 'prazos em aberto estão');
  return [criarFaixa(`${quantos} só na agenda.`, 'Ver na agenda', ver)];
}
