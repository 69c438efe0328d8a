import { hoje } from '../../../shared/datas.js';
import { type ItemAgenda, semRegistro, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import { encerrada } from '../../../shared/store/tarefas.js';
import { btn, card, vazio } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { metrics } from '../../panel/indicadores.js';
import { abrirTodos } from '../../panel/navegacao.js';
import { agora, tabelaDeItens } from './itens-da-agenda.js';
import { abrirEventoAgenda } from './tipo-evento.js';

const { incluiDia } = VestorinPainelAgenda;
const SEM_ITENS = 'Nada encontrado.';

/** How much of the agenda waits for somebody; what is past leads to `historico`. */
export function indicadores(itens: readonly ItemAgenda[], historico: HTMLElement): HTMLElement {
  const [momento, dia] = [agora(), hoje()];
  const contar = (conta: (item: ItemAgenda) => boolean): number => itens.filter(conta).length;
  const aberta = (item: ItemAgenda): boolean => item.natureza === 'tarefa' && !encerrada(item.origem);
  const adiante = ({ natureza, situacao, fim }: ItemAgenda): boolean =>
    natureza === 'evento' && situacao === 'Agendado' && fim >= momento;
  function verHistorico(): void {
    historico.scrollIntoView({ behavior: 'smooth' });
    historico.querySelector<HTMLElement>('tbody button')?.focus({ preventScroll: true });
  }
  return metrics(
    [
      ['Próximos compromissos e tarefas', contar((item) => adiante(item) || (aberta(item) && item.dia >= dia))],
      ['Compromissos sem registro', contar((item) => semRegistro(item, momento))],
      ['Tarefas vencidas', contar((item) => aberta(item) && item.dia < dia)],
      [
        'Compromissos realizados',
        contar(({ natureza, situacao }) => natureza === 'evento' && situacao === 'Realizado'),
      ],
    ],
    {
      'Próximos compromissos e tarefas': () => abrirTodos('prazos', 'Abertos'),
      'Compromissos sem registro': verHistorico,
      'Tarefas vencidas': () => abrirTodos('prazos', 'Vencidos'),
      'Compromissos realizados': verHistorico,
    },
  );
}

export function programaDoDia(itens: readonly ItemAgenda[], dia: string): HTMLElement {
  const doDia = itens.filter((item) => incluiDia(item, dia));
  return doDia.length ? tabelaDeItens(doDia, dia) : vazio('Nada marcado.');
}

export function agendaResumoDia(itens: readonly ItemAgenda[], dia: string): HTMLElement {
  const novo = btn('+ Compromisso neste dia', () => abrirEventoAgenda(undefined, dia), '');
  const quadro = card(fmtDate(dia), novo);
  quadro.append(programaDoDia(itens, dia));
  return quadro;
}

/** Everything in one list. That of an old office begins years ago, so it opens at `data`. */
export function agendaLista(itens: readonly ItemAgenda[], data: string): HTMLElement {
  if (!itens.length) return vazio(SEM_ITENS);
  const primeiro = itens.findIndex(({ dia }) => dia >= data);
  return tabelaDeItens(itens, undefined, primeiro < 0 ? itens.length - 1 : primeiro);
}

export function cartaoDoHistorico(itens: readonly ItemAgenda[]): HTMLElement {
  const momento = agora();
  const passados = itens.filter(({ natureza, fim }) => natureza === 'evento' && fim < momento).reverse();
  const quadro = card('Compromissos anteriores');
  quadro.append(passados.length ? tabelaDeItens(passados) : vazio(SEM_ITENS));
  return quadro;
}
