/*
 * Draws a month of the office with marks in place of items, and leads from it to the full agenda.
 * `mostrar` takes in the items and draws; steps and chosen days go through `ir`, which replaces
 * `estado.painelAgendaEstado` and draws again. The items live in the closure but the month and day
 * in the shared state, so a calendar made anew stands where the last one was left. Creating it
 * does not draw the month: `mostrar` has to be called for that.
 */
import { hoje } from '../../../shared/datas.js';
import { type ItemPainelAgenda, moverMes, porDia, VestorinPainelAgenda } from '../../../shared/store/agenda.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { diaLembrado, estado } from '../../panel/estado.js';
import { navegar } from '../../panel/navegacao.js';
import { cancelado } from '../afazeres/afazeres.js';
import { agendaLegenda } from './agenda-ui.js';
import { criarGrade, criarPassos, redesenhar } from './grade-de-dias.js';
import { abrirItem, horaDe } from './itens-da-agenda.js';
import { abrirEventoAgenda } from './tipo-evento.js';

const { mesGrade } = VestorinPainelAgenda;

const ITENS_DO_DIA = 4;

const MARCAS = { evento: 'Compromissos', tarefa: 'Tarefas', historico: 'Concluídos' };
type Marca = keyof typeof MARCAS;

/**
 * The group comes before the nature, so a task in 'historico' gets the mark of what is done and
 * not that of a task.
 */
const marcaDe = ({ grupo, natureza }: ItemPainelAgenda): Marca => (grupo === 'historico' ? 'historico' : natureza);
const desenharMarca = (marca: Marca): HTMLElement => el('i', undefined, `marca ${marca}`);

/** What is done shows only where nothing else is left. */
function marcasDe(itens: readonly ItemPainelAgenda[]): Marca[] {
  // A set, so ten tasks on a day still give one mark. A done item beside an open task leaves only
  // 'tarefa'; a day with nothing but done ones keeps 'historico'. Sorting puts the marks in the
  // same order in every cell.
  const marcas = new Set(itens.map(marcaDe));
  if (marcas.size > 1) marcas.delete('historico');
  return [...marcas].sort();
}

function legenda(): HTMLElement {
  const linha = el('p', undefined, 'dica legenda');
  for (const [marca, nome] of Object.entries(MARCAS)) {
    const item = el('span');
    item.append(desenharMarca(marca as Marca), nome);
    linha.append(item);
  }
  return linha;
}

function itemDoDia(item: ItemPainelAgenda, dia: string): HTMLElement {
  const linha = btn('', () => abrirItem(item), '');
  linha.className = 'item';
  linha.title = `${item.rotulo} · ${item.situacao}`;
  // Its mark is that of what is done, and nobody travels to a hearing that is off.
  const dizeres = [horaDe(item, dia), item.titulo, cancelado(item.situacao) && 'cancelado'];
  // What is empty or false drops out before the joining, so no separator is left hanging.
  linha.append(desenharMarca(marcaDe(item)), el('span', dizeres.filter(Boolean).join(' · ')));
  return linha;
}

/** Goes to the agenda where it shows this day, of everybody as here; `figura` is one of its own to look into. */
export function abrirAgenda(dia = hoje(), visao = estado.agendaVisao, figura?: string): Promise<void> {
  const lembrado = diaLembrado(dia);
  const agendaEstado = { visao, data: lembrado, dia: lembrado, tipo: 'Todos', responsavel: 'Todos' };
  // Without a figure the filter becomes null, so that one looked into earlier does not come up
  // again in the agenda.
  return navegar('agenda', { agendaEstado, filtroIndicador: figura ? { pagina: 'agenda', filtro: figura } : null });
}

/** What is on a chosen day; the rest of a full one stands in the agenda. */
function programa(doDia: readonly ItemPainelAgenda[], dia: string): HTMLElement {
  const caixa = el('section', undefined, 'programa');
  // `toSorted` copies, so the list that the lookup gave keeps its own order.
  const itens = doDia.toSorted((a, b) => ordemDeTexto(a.inicio, b.inicio));
  const lista = el('div', undefined, 'lista-itens');
  lista.append(...itens.slice(0, ITENS_DO_DIA).map((item) => itemDoDia(item, dia)));
  // Six items show four rows and 'Mais 2 na agenda'; with four or fewer this is zero or negative
  // and there is no such button.
  const restantes = itens.length - ITENS_DO_DIA;
  const caminhos = el('div', undefined, 'caminhos');
  if (restantes > 0) caminhos.append(btn(`Mais ${restantes} na agenda`, () => abrirAgenda(dia, 'dia')));
  caminhos.append(btn('+ Compromisso neste dia', () => abrirEventoAgenda(undefined, dia)));
  caixa.append(el('h3', fmtDate(dia)), itens.length ? lista : el('p', 'Nada marcado.', 'dica'), caminhos);
  return caixa;
}

/** The month of the office; a day that is chosen shows what is on it. */
export function criarCalendarioDoEscritorio() {
  let itens: readonly ItemPainelAgenda[] = [];
  const quadro = card(' ');
  const titulo = quadro.querySelector('h2')!;
  const conteudo = el('div', undefined, 'corpo');
  const adiante = el('div', undefined, 'caminhos');
  // The state is read at the press, not when the button is made. An empty day has to become
  // undefined, as only that lets the default `hoje()` of `abrirAgenda` apply.
  adiante.append(btn('Abrir agenda completa', () => abrirAgenda(estado.painelAgendaEstado.dia || undefined)));
  quadro.append(conteudo, adiante);
  const passos = criarPassos('Mês anterior', 'Próximo mês', (passo) => {
    // A step of 0 leaves the month empty, which `reconstruir` reads as the current one. The day
    // goes along with the month, and the programme closes, since nobody has chosen that day.
    const mes = passo ? moverMes(estado.painelAgendaEstado.mes || hoje(), passo) : '';
    ir({ mes, dia: mes, programa: false });
  });
  quadro.querySelector('header')!.append(passos);

  function ir({ mes, dia, programa: aberto }: typeof estado.painelAgendaEstado): void {
    estado.painelAgendaEstado = { mes: diaLembrado(mes), dia: diaLembrado(dia), programa: aberto };
    reconstruir();
  }

  function reconstruir(): void {
    const { programa: aberto } = estado.painelAgendaEstado;
    const mes = estado.painelAgendaEstado.mes || hoje();
    const dia = estado.painelAgendaEstado.dia || hoje();
    const dias = mesGrade(mes);
    // The chosen day is asked for along with those of the grid, because `programa` needs its items
    // whether or not the grid shows it.
    const doDia = porDia(itens, [...dias, dia]);
    titulo.textContent = agendaLegenda(mes);
    // The way back to today is of use only in another month. The first seven characters, as in
    // `2025-03`, compare year and month without the day.
    passos.querySelector<HTMLElement>('[data-foco="hoje"]')!.hidden = mes.slice(0, 7) === hoje().slice(0, 7);
    const grade = criarGrade({
      nome: 'Calendário mensal',
      dias,
      escolhido: dia,
      mes: mes.slice(0, 7),
      // The day also becomes the month's date, so choosing one that belongs to a neighbouring
      // month turns the calendar to that month.
      aoEscolher: (escolhido) => ir({ mes: escolhido, dia: escolhido, programa: true }),
      contar: (deste) => doDia(deste).length,
      // The marks go into the button and not into the cell beside it, so a press on them chooses
      // the day too.
      pintar(_celula, deste, botao) {
        const marcas = el('span', undefined, 'marcas');
        marcas.append(...marcasDe(doDia(deste)).map(desenharMarca));
        botao.append(marcas);
      },
    });
    redesenhar(conteudo, grade, legenda(), ...(aberto ? [programa(doDia(dia), dia)] : []));
  }
  return {
    quadro,
    // Replaces the items whole and keeps the month, the day and the open programme, so fresh data
    // does not move the calendar.
    mostrar(novos: readonly ItemPainelAgenda[]): void {
      itens = novos;
      reconstruir();
    },
  };
}
