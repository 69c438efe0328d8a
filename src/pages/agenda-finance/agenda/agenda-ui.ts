/*
 * Draws the agenda page from `estado.agendaEstado`, which holds the view, the dates and the
 * filters. The steps, the choices and the cells hand their change to `mudar`, which merges it into
 * that state and draws the whole page anew. Each drawing filters and sorts the items once and
 * gives the same list to the figures, the calendar, the day's programme and the card of counted
 * items. The figure looked into is kept apart, in `estado.filtroIndicador`, and set through `ver`.
 * An empty `data` or `dia` stands for today.
 */
import { hoje } from '../../../shared/datas.js';
import { noDia } from '../../../shared/dias.js';
import {
  type ItemAgenda,
  itensDaAgenda,
  moverMes,
  porDia,
  semanaDe,
  TIPOS_DE_EVENTO,
  VestorinPainelAgenda,
} from '../../../shared/store/agenda.js';
import { responde } from '../../../shared/store/equipe.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { btn, card, el, selectOptions } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { diaLembrado, estado } from '../../panel/estado.js';
import { filtroAtivo } from '../../panel/navegacao.js';
import { todos } from '../../panel/opcoes-do-escritorio.js';
import { agendaLista, agendaResumoDia, cartaoDosContados, indicadores, programaDoDia } from './agenda-cartoes.js';
import { criarGrade, criarPassos, redesenhar } from './grade-de-dias.js';
import { agendaItem } from './itens-da-agenda.js';
import { abrirEventoAgenda } from './tipo-evento.js';

const { mesGrade, mover } = VestorinPainelAgenda;

type Mudar = (mudanca: Partial<typeof estado.agendaEstado>) => void;

const VISOES = [
  ['mes', 'Mês'],
  ['semana', 'Semana'],
  ['dia', 'Dia'],
  ['lista', 'Lista'],
] as const;

/**
 * Each entry of `TIPOS_DE_EVENTO` is looked up here under a `!`, so the compiler will not notice a
 * type that lacks its plural; its option would have no name.
 */
const PLURAIS: Readonly<Record<string, string>> = {
  Reunião: 'Reuniões',
  Audiência: 'Audiências',
  Cobrança: 'Cobranças',
  Prazo: 'Prazos',
  Compromisso: 'Compromissos',
  Outro: 'Outros',
};

const MES: Intl.DateTimeFormatOptions = { month: 'long', year: 'numeric' };
const DIA: Intl.DateTimeFormatOptions = { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' };

/**
 * With the default options, 2025-03-10 reads 'março de 2025'. The fixed zone has to agree with the
 * date that `noDia` makes, or the first of a month could be named after the month before.
 */
export const agendaLegenda = (dia: string, opcoes = MES): string =>
  noDia(dia).toLocaleDateString('pt-BR', { timeZone: 'UTC', ...opcoes });

/** What the filters leave, in the order of time. */
function agendaItens(): ItemAgenda[] {
  const { tipo, responsavel } = estado.agendaEstado;
  const pessoa = estado.dados.colaboradores.find(({ id }) => id === responsavel);
  const participa = ({ natureza, responsavelId, origem }: ItemAgenda): boolean =>
    natureza === 'tarefa'
      ? pessoa !== undefined && responde(pessoa, origem)
      : responsavelId === responsavel || Boolean(origem.participantesIds?.includes(responsavel));
  return itensDaAgenda(estado.dados)
    .filter((item) => (tipo === 'Todos' || item.rotulo === tipo) && (responsavel === 'Todos' || participa(item)))
    .sort((a, b) => ordemDeTexto(a.inicio, b.inicio));
}

/** Goes on or back by what the view shows at once, or back to today. */
function agendaNavegar(passo: -1 | 0 | 1, mudar: Mudar): void {
  const { visao, data } = estado.agendaEstado;
  const atual = data || hoje();
  // Month and list have no entry here and so move by whole months. From 2025-03-10, one step on is
  // 2025-03-17 in the week view and 2025-03-11 in the day view.
  const dias = { semana: 7, dia: 1 }[visao as string];
  const dia = dias ? mover(atual, dias * passo) : moverMes(atual, passo);
  // Going back to today stores empty texts and no date. `desenhar` fills in `hoje()` each time, so
  // a page left open past midnight moves on with the day.
  mudar(passo ? { data: dia, dia } : { data: '', dia: '' });
}

function escolha(
  chave: 'visao' | 'tipo' | 'responsavel',
  nome: string,
  opcoes: readonly (readonly [string, string])[],
  mudar: Mudar,
): HTMLElement {
  const lista = selectOptions(el('select'), opcoes, estado.agendaEstado[chave]);
  lista.setAttribute('aria-label', nome);
  lista.dataset.foco = chave;
  // Another view shows the chosen day, not the month around it.
  const { dia } = estado.agendaEstado;
  // With no day chosen `dia` is empty, and the new view opens at today. The two filters add
  // nothing here and leave the date as it was.
  const lugar = chave === 'visao' ? { data: dia } : {};
  lista.addEventListener('change', () => mudar({ [chave]: lista.value, ...lugar }));
  return lista;
}

/** A month or a week; each day shows its first items and says how many more there are. */
function agendaGrade(itens: readonly ItemAgenda[], data: string, dia: string, mudar: Mudar): HTMLElement {
  const porMes = estado.agendaEstado.visao === 'mes';
  const limite = porMes ? 3 : 12;
  const dias = porMes ? mesGrade(data) : semanaDe(data);
  // Grouped once for all the days shown; `contar` and `pintar` ask the same lookup, so the number
  // and the cell agree.
  const doDia = porDia(itens, dias);
  const grade = criarGrade({
    nome: agendaLegenda(data),
    dias,
    escolhido: dia,
    mes: porMes ? data.slice(0, 7) : '',
    aoEscolher: (escolhido) => mudar({ dia: escolhido }),
    contar: (deste) => doDia(deste).length,
    pintar(celula, deste, botao) {
      const registros = doDia(deste);
      botao.title = `Selecionar ${fmtDate(deste)}`;
      celula.append(...registros.slice(0, limite).map((item) => agendaItem(item, deste)));
      if (registros.length <= limite) return;
      // Five items in a month's cell, where the limit is 3, show three and leave 2 for this
      // button.
      const mais = btn(`+${plural(registros.length - limite, 'outro', 'outros')}`, () => mudar({ dia: deste }));
      // Kept out of the tab order, since it does no more than choosing the day itself does.
      mais.tabIndex = -1;
      celula.append(mais);
    },
  });
  grade.classList.add('agenda');
  grade.classList.toggle('semana', !porMes);
  return grade;
}

/** The calendar of the office: its events, with its tasks among them. */
export function renderAgenda(area: HTMLElement): void {
  // Whoever was chosen last may be gone, and nobody's hearings would be in sight.
  if (!todos().some(([id]) => id === estado.agendaEstado.responsavel)) estado.agendaEstado.responsavel = 'Todos';
  const mudar: Mudar = (mudanca) => {
    const { data, dia } = Object.assign(estado.agendaEstado, mudanca);
    Object.assign(estado.agendaEstado, { data: diaLembrado(data), dia: diaLembrado(dia) });
    // Kept a second time outside `agendaEstado`, because `abrirAgenda` replaces that object whole
    // and takes its default view from here.
    if (mudanca.visao) estado.agendaVisao = mudanca.visao;
    desenhar();
  };

  const verTudo = () => mudar({ responsavel: 'Todos', tipo: 'Todos' });

  function desenhar(): void {
    const { visao } = estado.agendaEstado;
    const data = estado.agendaEstado.data || hoje();
    const dia = estado.agendaEstado.dia || hoje();
    const itens = agendaItens();
    // Functions, so that only the chosen view is built. The keys must match the values in
    // `VISOES`.
    const conteudo = {
      mes: () => agendaGrade(itens, data, dia, mudar),
      semana: () => agendaGrade(itens, data, dia, mudar),
      dia: () => programaDoDia(itens, dia, verTudo),
      lista: () => agendaLista(itens, data),
    };
    const quadro = card(
      agendaLegenda(data, visao === 'dia' ? DIA : MES),
      criarPassos('Anterior', 'Próximo', (passo) => agendaNavegar(passo, mudar)),
      escolha('visao', 'Visualização', VISOES, mudar),
      escolha(
        'tipo',
        'Tipo',
        [
          ['Todos', 'Todos os tipos'],
          ...TIPOS_DE_EVENTO.map((tipo) => [tipo, PLURAIS[tipo]!] as const),
          ['Tarefa', 'Tarefas'],
        ],
        mudar,
      ),
      escolha('responsavel', 'Colaborador', [['Todos', 'Toda a equipe'], ...todos()], mudar),
      btn('+ Novo compromisso', () => abrirEventoAgenda(undefined, estado.agendaEstado.dia || hoje()), 'primary'),
    );
    quadro.setAttribute('aria-label', 'Agenda');
    quadro.append(conteudo[visao]());
    // The day view is this programme already, so the card below would repeat it.
    const programa = visao === 'dia' ? [] : [agendaResumoDia(itens, dia, verTudo)];
    const contados = cartaoDosContados(itens, filtroAtivo('agenda'), () => ver('Todos'));
    // The card of counted items has to come last: `ver` finds it as the area's last child.
    redesenhar(area, indicadores(itens, ver), quadro, ...programa, contados);
  }

  /** Shows what a figure has counted, below all else. */
  function ver(filtro: string): void {
    // Set before drawing, because `desenhar` reads it back through `filtroAtivo`.
    estado.filtroIndicador = { pagina: 'agenda', filtro };
    desenhar();
    const contados = area.lastElementChild!;
    contados.scrollIntoView({ behavior: 'smooth' });
    // The focus must not scroll by itself, or it would cut the smooth movement short. The card of
    // past appointments has no button in its heading, hence the `?.`.
    contados.querySelector('button')?.focus({ preventScroll: true });
  }
  // A figure may have been asked for before the page opened, as `abrirAgenda` does; `ver` then
  // draws the page and goes down to it.
  const pedido = filtroAtivo('agenda');
  if (pedido === 'Todos') desenhar();
  else ver(pedido);
}
