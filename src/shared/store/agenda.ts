import { dataReal, momentoLocal } from '../datas.js';
import { key, noDia, plus } from '../dias.js';
import { comoTexto, ordemDeTexto } from '../texto.js';
import type { EventoAgenda, Tarefa } from './cadastros.js';
import { encerrada } from './tarefas.js';

export const TIPOS_DE_EVENTO = ['Reunião', 'Audiência', 'Cobrança', 'Prazo', 'Compromisso', 'Outro'];
export const SITUACOES_DE_EVENTO = ['Agendado', 'Realizado', 'Cancelado'];
/** How long before an event its reminder comes, in minutes. */
export const ANTECEDENCIAS = [
  ['0', 'No horário'],
  ['5', '5 minutos'],
  ['15', '15 minutos'],
  ['30', '30 minutos'],
  ['60', '1 hora'],
  ['1440', '1 dia'],
  ['2880', '2 dias'],
] as const;

/** An event or a dated task as a calendar shows it; its moments are local text. */
interface Item {
  id: string;
  titulo: string;
  rotulo: string;
  inicio: string;
  fim: string;
  dia: string;
  processoId: string;
  responsavelId: string;
  situacao: string;
}
export type ItemAgenda = Item & ({ natureza: 'evento'; origem: EventoAgenda } | { natureza: 'tarefa'; origem: Tarefa });

/** A task without an hour lasts until the end of its day. */
export const FIM_DO_DIA = '23:59';

// Restored records may lack what the forms ask for.
const deEvento = (origem: EventoAgenda): ItemAgenda => ({
  natureza: 'evento',
  id: origem.id,
  titulo: origem.titulo || 'Compromisso',
  rotulo: origem.tipo || 'Evento',
  inicio: comoTexto(origem.inicio),
  fim: comoTexto(origem.fim) || comoTexto(origem.inicio),
  dia: comoTexto(origem.inicio).slice(0, 10),
  processoId: origem.processoId || '',
  responsavelId: origem.responsavelId || '',
  situacao: origem.situacao || 'Agendado',
  origem,
});

function deTarefa(origem: Tarefa): ItemAgenda {
  const momento = `${origem.data}T${origem.hora || FIM_DO_DIA}`;
  return {
    natureza: 'tarefa',
    id: origem.id,
    titulo: origem.titulo || 'Tarefa',
    rotulo: 'Tarefa',
    inicio: momento,
    fim: momento,
    dia: origem.data,
    processoId: origem.processoId || '',
    responsavelId: origem.responsavelId || '',
    situacao: origem.status || 'Aberto',
    origem,
  };
}

interface Registros {
  agenda?: readonly EventoAgenda[];
  prazos?: readonly Tarefa[];
}

/** The events and then the dated tasks. */
export const itensDaAgenda = ({ agenda = [], prazos = [] }: Registros): ItemAgenda[] => [
  ...agenda.map(deEvento),
  ...prazos.filter(({ data }) => data).map(deTarefa),
];

/** An event stands on every day from its first to its last. */
const incluiDia = ({ dia, fim }: Pick<Item, 'dia' | 'fim'>, procurado: string): boolean =>
  dia <= procurado && procurado <= fim.slice(0, 10);

/** What stands on each of these days: a calendar asks for dozens of them, over thousands of records. */
export function porDia<T extends Pick<Item, 'dia' | 'fim'>>(
  itens: readonly T[],
  dias: readonly string[],
): (dia: string) => readonly T[] {
  const grupos = new Map(dias.map((dia) => [dia, [] as T[]]));
  for (const item of itens) {
    if (item.fim.startsWith(item.dia)) grupos.get(item.dia)?.push(item);
    else for (const [dia, grupo] of grupos) if (incluiDia(item, dia)) grupo.push(item);
  }
  return (dia) => grupos.get(dia) ?? [];
}

/**
 * When an event has to be seen to. A deadline that was entered with the days that it runs is due on the last of them; one at
 * 23:59 is not due on the next day, though its hour ends there.
 */
export function momentoDoEvento(tipo: string | undefined, inicio: string, fim: string): string {
  const correDias = Date.parse(fim) - Date.parse(inicio) > 24 * 60 * 60 * 1000;
  if (tipo !== 'Prazo' || !correDias) return inicio;
  return fim.slice(11, 16) === '00:00' ? `${mover(fim.slice(0, 10), -1)}T${FIM_DO_DIA}` : fim;
}

/** When an event is over: what has to be filed on a day can be filed until midnight. */
export const acabaEm = ({ rotulo, inicio, fim }: Pick<Item, 'rotulo' | 'inicio' | 'fim'>): string =>
  rotulo === 'Prazo' ? `${momentoDoEvento(rotulo, inicio, fim).slice(0, 10)}T${FIM_DO_DIA}` : fim;

/** Everybody who goes to an event. Older records have no list of those who go along. */
export const quemVai = ({
  responsavelId,
  participantesIds,
}: Partial<Pick<EventoAgenda, 'responsavelId' | 'participantesIds'>>): string[] =>
  [responsavelId, ...(participantesIds ?? [])].filter((id): id is string => Boolean(id));

/** The deadlines among the appointments, as a list of tasks tells its own: by the last day on which they can be met. */
export const prazosDaAgenda = (agenda: readonly EventoAgenda[]) =>
  agenda
    .map(deEvento)
    .filter(({ rotulo }) => rotulo === 'Prazo')
    .map(({ origem, rotulo, inicio, fim, situacao }) => ({
      ...origem,
      inicio,
      data: momentoDoEvento(rotulo, inicio, fim).slice(0, 10),
      status: situacao,
    }));

/** What passed without anybody saying how it went. */
export const semRegistro = (item: ItemAgenda, agora: string): boolean =>
  item.natureza === 'evento' && item.situacao === 'Agendado' && acabaEm(item) < agora;

export const mover = (dia: string, dias: number): string => key(plus(noDia(dia), dias));

/** The first day of the month that lies so many months away. */
export function moverMes(dia: string, meses: number): string {
  const primeiro = noDia(`${dia.slice(0, 7)}-01`);
  primeiro.setUTCMonth(primeiro.getUTCMonth() + meses);
  return key(primeiro);
}

/** The week of a day, from its Sunday on. */
export const semanaDe = (dia: string): string[] => {
  const domingo = mover(dia, -noDia(dia).getUTCDay());
  return Array.from({ length: 7 }, (_, indice) => mover(domingo, indice));
};

/** The whole weeks that hold the month of a day. */
function mesGrade(dia: string): string[] {
  const proximo = moverMes(dia, 1);
  const dias: string[] = [];
  for (let semana = semanaDe(moverMes(dia, 0)); semana[0]! < proximo; semana = semanaDe(mover(semana[0]!, 7))) {
    dias.push(...semana);
  }
  return dias;
}

type Grupo = 'atrasados' | 'hoje' | 'proximos' | 'posteriores' | 'historico';
export type ItemPainelAgenda = ItemAgenda & {
  /** The day under which a reminder stands: an event that is still going on belongs to today. */
  diaLembrete: string;
  grupo: Grupo;
};

const porNome = new Intl.Collator('pt-BR');

const GRUPOS_DE_LEMBRETES = ['atrasados', 'hoje', 'proximos'] as const satisfies readonly Grupo[];

/** Leaves out what no calendar can show: days that don't exist, and events that end before they begin. */
function possiveis(itens: readonly ItemAgenda[]): ItemAgenda[] {
  const reais = new Map<string, boolean>();
  function existe(dia: string): boolean {
    const lembrado = reais.get(dia);
    if (lembrado !== undefined) return lembrado;
    const real = dataReal(dia);
    reais.set(dia, real);
    return real;
  }
  return itens.filter(
    ({ dia, inicio, fim }) => existe(dia) && (fim.startsWith(dia) || existe(fim.slice(0, 10))) && fim >= inicio,
  );
}

/** A restored file may hold a record twice: nobody is reminded of it twice. */
function semRepetidos(itens: readonly ItemPainelAgenda[]): ItemPainelAgenda[] {
  const vistos = { evento: new Set<string>(), tarefa: new Set<string>() };
  return itens.filter(({ natureza, id, grupo }) => {
    if (grupo === 'historico' || !id) return true;
    const primeiro = !vistos[natureza].has(id);
    vistos[natureza].add(id);
    return primeiro;
  });
}

/** What the office has to remember: late, today and in the next seven days. */
function preparar(registros: Registros, momento = new Date()) {
  const agora = momentoLocal(momento);
  const hoje = agora.slice(0, 10);
  const limite = mover(hoje, 7);

  function agrupar(item: ItemAgenda): ItemPainelAgenda {
    const { natureza, dia, situacao } = item;
    const evento = natureza === 'evento';
    const pendente = evento ? situacao === 'Agendado' : !encerrada({ status: situacao });
    // A task is late on the day after its date, whatever its hour.
    const atrasado = evento ? acabaEm(item) < agora : dia < hoje;
    const diaLembrete = evento && pendente && !atrasado && dia < hoje ? hoje : dia;
    if (!pendente) return { ...item, diaLembrete, grupo: 'historico' };
    if (atrasado) return { ...item, diaLembrete, grupo: 'atrasados' };
    const grupo = diaLembrete === hoje ? 'hoje' : diaLembrete <= limite ? 'proximos' : 'posteriores';
    return { ...item, diaLembrete, grupo };
  }

  const itens = semRepetidos(possiveis(itensDaAgenda(registros)).map(agrupar));
  const lembretes = GRUPOS_DE_LEMBRETES.flatMap((grupo) =>
    itens
      .filter((item) => item.grupo === grupo)
      .sort(
        (a, b) =>
          ordemDeTexto(a.diaLembrete, b.diaLembrete) ||
          ordemDeTexto(a.inicio, b.inicio) ||
          porNome.compare(a.titulo, b.titulo),
      ),
  );
  const contar = (procurado: Grupo) => lembretes.filter(({ grupo }) => grupo === procurado).length;
  return {
    hoje,
    limite,
    itens,
    lembretes,
    totais: { atrasados: contar('atrasados'), hoje: contar('hoje'), proximos: contar('proximos') },
  };
}

export const VestorinPainelAgenda = Object.freeze({ mover, preparar, incluiDia, mesGrade });
