import { hoje } from '../../shared/datas.js';
import { folhaDaLista } from '../base/tabela.js';
import type { Dados } from './dados.js';
import type { ChavePagina } from './paginas.js';

export interface VisaoColaborador {
  colaboradorId: string;
  tipo: 'processos' | 'prazos' | 'abertas' | 'vencidos' | 'concluidas';
}

type VisaoDaAgenda = 'mes' | 'semana' | 'dia' | 'lista';

/** What the agenda, and the dashboard's calendar, show to whoever opens them; an empty day is today, whenever that is. */
const AGENDA_DE_HOJE = {
  /** A day of the month or the week shown. */
  data: '',
  dia: '',
  tipo: 'Todos',
  responsavel: 'Todos',
};

/**
 * What brought its user to a page, and what he has chosen and looked for there. It ends with that errand: the next choice
 * in the menu begins afresh, and the window's Back finds it again. What outlives it is how he likes a page.
 */
const SEM_RECORTE = {
  /** The lawsuit that the tasks belong to. */
  escopo: null as string | null,
  filtroVisaoColaborador: null as VisaoColaborador | null,
  filtroIndicador: null as { pagina: ChavePagina; filtro: string; departamento?: string | undefined } | null,
  /** The record whose sheet stands in place of the page's list. */
  ficha: null as string | null,
  busca: '',
  /** Whether this list is shown whole, whatever period is chosen for the panel. */
  todoOPeriodo: false,
  /** Which entries of a lawsuit's money are listed. */
  financeiroFiltro: 'Todos',
  filtroDepartamentoRelatorio: '',
  filtroColaboradorRelatorio: '',
  /** The day chosen on the dashboard's calendar, a day of the month that it shows, and whether it tells what is on that day. */
  painelAgendaEstado: { mes: '', dia: '', programa: false },
};
export type Recorte = typeof SEM_RECORTE;

const inicial = {
  ...SEM_RECORTE,
  /** The key of the page shown; only navigation sets it. */
  atual: 'dashboard' as ChavePagina,
  /** Inclusive days, empty where the period is open. */
  filtrosDatas: { inicio: '', fim: '' },
  /** The collaborator whose notices the menu counts. */
  perfilId: '',
  /** Whether the tasks stand on their board. */
  quadro: false,
  agendaVisao: 'mes' as VisaoDaAgenda,
  /** What the agenda shows now: a link may lead to another view of it. */
  agendaEstado: { visao: 'mes' as VisaoDaAgenda, ...AGENDA_DE_HOJE },
  /** Whose entries the finance page shows: one lawsuit's, or the office's own; on the portfolio, a department's. */
  financeiroEscopo: null as string | null,
  /** What the portfolio shows; without a choice of this window, that of the last one. */
  abaCarteira: localStorage.getItem('vestorin-aba-carteira') ?? 'fluxo',
  fluxoCarteira: 'realizado' as 'realizado' | 'previsto',
  graficoV5: localStorage.getItem('vestorin-v5-grafico') ?? 'colunas',
  tipoRelatorio: 'processos',
};

const LUGAR = 'vestorin-lugar';

/**
 * What the modules of the panel share. Read it through this object at each use: `dados` is replaced whole, so a copy
 * kept in a variable grows old. The rest outlives the page, for whoever comes back from a lawsuit.
 */
export const estado = {
  ...inicial,
  ...(JSON.parse(sessionStorage.getItem(LUGAR) ?? '{}') as Partial<typeof inicial>),
  dados: {
    processos: [],
    prazos: [],
    colaboradores: [],
    departamentos: [],
    financeiro: [],
    agenda: [],
    config: {
      nome: '',
      email: '',
      telefone: '',
      observacoes: '',
      nomePerfil: '',
      oab: '',
      telefonePerfil: '',
      enderecoPerfil: '',
      colaboradorId: '',
    },
    clientes: [],
    documentos: [],
  } as Dados,
};

/** What the window's Back and Forward bring back of a page. */
export type Lugar = Recorte &
  Pick<typeof inicial, 'filtrosDatas' | 'financeiroEscopo' | 'agendaEstado'> & { rolagem: number; folha: number };

export function lugarAtual(): Lugar {
  const { filtrosDatas, financeiroEscopo, agendaEstado } = estado;
  const recorte = Object.keys(SEM_RECORTE).map((chave) => [chave, estado[chave as keyof Recorte]]);
  return {
    ...(Object.fromEntries(recorte) as Recorte),
    filtrosDatas,
    financeiroEscopo,
    agendaEstado,
    rolagem: scrollY,
    folha: folhaDaLista(),
  };
}

/** The period of the page: one for the whole panel, but for a list that is shown whole. */
export const periodoDaPagina = (): typeof estado.filtrosDatas =>
  estado.todoOPeriodo ? { inicio: '', fim: '' } : estado.filtrosDatas;

/** A chosen day as it is remembered: whoever looks at today finds the next day tomorrow. */
export const diaLembrado = (dia: string): string => (dia === hoje() ? '' : dia);

/** Begins a page afresh, narrowed down by no more than `recorte`. */
export const recortar = (recorte: Partial<Lugar> = {}) =>
  Object.assign(estado, SEM_RECORTE, { agendaEstado: { visao: estado.agendaVisao, ...AGENDA_DE_HOJE } }, recorte);

window.addEventListener('pagehide', () => {
  const { dados: _dados, ...lugar } = estado;
  sessionStorage.setItem(LUGAR, JSON.stringify(lugar));
});
