/*
 * Feeds the agenda page with appointments, deadlines and tasks, and gives it a month grid as
 * another view. The functions of criarMes share the chosen day, the filter and the items: mostrar
 * replaces the items and filter, ir changes the day, and both then call desenhar, which rebuilds
 * the whole view from that state. Entries in the grid and in the programme below it both receive
 * depois, to run after an item has been dealt with.
 */
import { hoje } from '../../../shared/datas.js';
import { moverMes, porDia, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import { type Afazer, cancelado, porData } from '../../agenda-finance/afazeres/afazeres.js';
import { desenharAfazer } from '../../agenda-finance/afazeres/linha-do-afazer.js';
import { criarGrade, criarPassos, redesenhar } from '../../agenda-finance/agenda/grade-de-dias.js';
import { btn, el, vazio, vazioNoFiltro } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import { tentar } from '../../base/mensagens.js';
import type { Desenho } from '../../base/moldura.js';
import { lerAfazeresDe } from './ler-afazeres.js';
import { renderPorData } from './pagina-por-data.js';

/**
 * A bare date such as 2027-01-01 is parsed as midnight UTC; formatted in a zone behind UTC it
 * would show December.
 */
const MES = new Intl.DateTimeFormat('pt-BR', { month: 'long', year: 'numeric', timeZone: 'UTC' });

/** How many things the cell of a day has room for. */
const NA_CELULA = 3;

/** The keyboard finds it in the programme of its day. */
function criarEntrada(
  { especie, titulo, quando, etapa, situacao, abrir }: Afazer,
  depois: () => Promise<void>,
): HTMLElement {
  const entrada = btn('', () => tentar(() => abrir().then(depois)), '');
  const terminado = cancelado(situacao) ? 'cancelado' : 'realizado';
  // Being done outweighs the kind: a cancelled appointment gets cancelado, and only what is still
  // open is told apart as agendado or tarefa.
  const classe = etapa === 'feito' ? terminado : especie === 'Compromisso' ? 'agendado' : 'tarefa';
  entrada.className = `entrada ${classe}`;
  entrada.tabIndex = -1;
  entrada.title = [`${titulo} — ${especie}`, situacao].filter(Boolean).join(' · ');
  // From 2027-01-12T10:00 this takes 10:00; a date without an hour leaves an empty string, which
  // the filter drops with its separator.
  entrada.append(el('span', [quando.slice(11), titulo].filter(Boolean).join(' · ')));
  return entrada;
}

/** The same on a calendar, with what is on a chosen day below it. */
function criarMes(depois: () => Promise<void>, lerAntigos: () => unknown) {
  const caixa = el('div', undefined, 'area');
  caixa.dataset.lista = '';
  /** Empty for today: whoever looks at it finds the next day tomorrow. */
  let escolhido = '';
  let filtro = '';
  let semFiltro = (): void => undefined;
  let itens: readonly (Afazer & { dia: string; fim: string })[] = [];

  function ir(para: string): void {
    escolhido = para === hoje() ? '' : para;
    desenhar();
    // Draws first with what is at hand; older items are asked for only when the chosen day lies in
    // the past.
    if (para < hoje()) lerAntigos();
  }
  function desenhar(): void {
    const dia = escolhido || hoje();
    const dias = VestorinPainelAgenda.mesGrade(dia);
    const doDia = porDia(itens, dias);
    const titulo = el('div', undefined, 'mes-mostrado');
    // A step of zero returns to today; any other moves on from the day shown.
    titulo.append(
      el('span', MES.format(new Date(dia))),
      criarPassos('Mês anterior', 'Próximo mês', (passo) => ir(passo ? moverMes(dia, passo) : hoje())),
    );
    const grade = criarGrade({
      nome: 'Calendário mensal',
      dias,
      escolhido: dia,
      mes: dia.slice(0, 7),
      aoEscolher: ir,
      contar: (deste) => doDia(deste).length,
      pintar(celula, deste) {
        const itens = doDia(deste);
        celula.append(...itens.slice(0, NA_CELULA).map((afazer) => criarEntrada(afazer, depois)));
        // With five items the cell shows three and a button for "+ 2 outros", which chooses that
        // day; with three there is no button.
        if (itens.length <= NA_CELULA) return;
        const mais = btn(`+ ${plural(itens.length - NA_CELULA, 'outro', 'outros')}`, () => ir(deste));
        mais.tabIndex = -1;
        celula.append(mais);
      },
    });
    grade.classList.add('agenda');
    const programa = el('ul', undefined, 'por-data');
    programa.append(...doDia(dia).map((afazer) => desenharAfazer(afazer, { depois })));
    const nenhum = filtro
      ? vazioNoFiltro('Nada marcado para este dia', filtro, 'Ver toda a equipe', semFiltro)
      : vazio('Nada marcado para este dia.');
    redesenhar(caixa, titulo, grade, el('h3', fmtDate(dia)), programa.children.length ? programa : nenhum);
  }
  return {
    nome: 'Mês',
    caixa,
    mostrar(afazeres: readonly Afazer[], _omitidos: number, ...recorte: [filtro: string, semFiltro: () => void]): void {
      [filtro, semFiltro] = recorte;
      // The filter drops items without a date, which have no cell, and makes a new array, so
      // sorting leaves the caller's list alone.
      itens = afazeres
        .filter(({ quando }) => quando)
        .sort(porData)
        .map((afazer) => ({ ...afazer, dia: afazer.quando.slice(0, 10), fim: afazer.ate }));
      desenhar();
    },
  };
}

/** Appointments, with the deadlines of the same days among them. */
export const renderAgenda: Desenho = (area, saida) =>
  renderPorData(area, saida, {
    tipos: ['agenda'],
    ler: lerAfazeresDe('agenda', 'prazos', 'tarefas'),
    nomeDosFeitos: 'Anteriores',
    nadaHoje: 'Nada atrasado nem para hoje',
    nenhum: 'Ainda não há compromissos neste escritório.',
    criarOutraVisao: criarMes,
    ouve: ['agenda', 'prazos', 'tarefas', 'processos'],
  });
