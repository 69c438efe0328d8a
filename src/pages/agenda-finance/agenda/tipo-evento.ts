/*
 * Describes the agenda's events to the shared record dialog and opens that dialog for them. The
 * description holds the fields and the hooks for checking, saving, wording and deleting. Saving
 * compares the event with the agenda already loaded, asks before booking somebody twice, and then
 * moves the filters and days kept in the shared state so that the saved event shows. It counts on
 * the check having run first, since it takes a start and an end for granted.
 */
import { hoje, momentoLocal } from '../../../shared/datas.js';
import type { Dados } from '../../../shared/pedidos.js';
import { recusaDe } from '../../../shared/recusa-de-campo.js';
import { ANTECEDENCIAS, acabaEm, quemVai, SITUACOES_DE_EVENTO, TIPOS_DE_EVENTO } from '../../../shared/store/agenda.js';
import type { EventoAgenda } from '../../../shared/store/cadastros.js';
import { palavras } from '../../base/campos.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { dizerSalvo } from '../../base/salvo.js';
import { abrirModal, excluir, type TipoDeRegistro, type Valores } from '../../panel/dialogo-registro.js';
import { diaLembrado, estado } from '../../panel/estado.js';
import { equipe, nomeDe, pessoas, processos, proporResponsavel } from '../../panel/opcoes-do-escritorio.js';

const EVENTO: TipoDeRegistro<EventoAgenda> = {
  titulos: { novo: 'Novo compromisso', edicao: 'Editar compromisso' },
  campos: [
    { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 12, limite: 200 },
    { chave: 'tipo', rotulo: 'Tipo', opcoes: palavras(...TIPOS_DE_EVENTO), obrigatorio: true },
    { chave: 'situacao', rotulo: 'Situação', opcoes: palavras(...SITUACOES_DE_EVENTO) },
    { chave: 'inicio', rotulo: 'Início', tipo: 'datetime-local', obrigatorio: true, colunas: 4 },
    { chave: 'fim', rotulo: 'Término', tipo: 'datetime-local', obrigatorio: true, colunas: 4 },
    { chave: 'lembreteMinutos', rotulo: 'Lembrar antes', opcoes: () => ANTECEDENCIAS, colunas: 4 },
    { chave: 'responsavelId', rotulo: 'Responsável', opcoes: pessoas },
    { chave: 'processoId', rotulo: 'Processo', opcoes: () => processos('Sem processo') },
    { chave: 'local', rotulo: 'Local ou link da reunião', colunas: 12, limite: 2000 },
    {
      chave: 'participantesIds',
      rotulo: 'Participantes',
      opcoes: equipe,
      varias: true,
      colunas: 12,
    },
    { chave: 'descricao', rotulo: 'Pauta', tipo: 'paragrafo', limite: 2000 },
    { chave: 'resultado', rotulo: 'Resultado', tipo: 'paragrafo', limite: 2000 },
  ],
  // Runs on the fields of the dialog. History and the delete button are added only for an event
  // that already exists, right after the result field.
  completar({ inicio, fim, resultado, processoId, responsavelId }, evento) {
    proporResponsavel(processoId!, responsavelId!, !evento);
    acompanharInicio(inicio as HTMLInputElement, fim as HTMLInputElement);
    if (evento) resultado!.parentElement!.after(historico(evento), botaoExcluir(evento));
  },
  preparar: conferir,
  gravar,
  frases: { salvo: 'Compromisso salvo.', excluido: 'Compromisso excluído.' },
  // Chooses what is said after saving. The day is passed on only for a scheduled event whose end
  // has changed; a new one has no earlier end to compare with, so it counts as changed.
  contar({ id, tipo, situacao, inicio, fim }, antigo) {
    const acaba = acabaEm({ rotulo: tipo, inicio, fim });
    const dia = situacao === 'Agendado' && fim !== antigo?.fim ? acaba.slice(0, 10) : undefined;
    // Whoever forgets the hour has one in the morning, and no reminder will come.
    if (dia && inicio.startsWith(hoje()) && acaba < momentoLocal(new Date())) {
      // Saved at 15:00 for 09:00 to 10:00 of the same day, it is told as "hoje, 09:00". The
      // comparison above works on text because local moments are written from the year down to the
      // minute.
      return `Compromisso salvo, em horário que já passou: hoje, ${inicio.slice(11, 16)}.`;
    }
    return dizerSalvo('Compromisso salvo', { id, dia, passado: 'em data que já passou' });
  },
  chamar: ({ titulo }) => `o compromisso “${titulo}”`,
  apagar: (id) => vestorin.excluirRegistro('agenda', id),
};

/** An event that is put off lasts as long as before. */
function acompanharInicio(inicio: HTMLInputElement, fim: HTMLInputElement): void {
  // The last valid start, from which the length is measured. It has to outlive each keystroke,
  // because the field already holds the new value when the listener runs.
  let anterior = inicio.value;
  inicio.addEventListener('input', () => {
    // While a year is being typed its first digits make a date two thousand years ago.
    if (!inicio.value || !inicio.validity.valid) return;
    // From 09:00–10:00, a start moved to 14:00 takes the end to 15:00. An empty end gives NaN and
    // an end before the start a negative number; neither passes the test below, so the end is left
    // alone.
    const duracao = Date.parse(fim.value) - Date.parse(anterior);
    if (duracao > 0) fim.value = momentoLocal(new Date(Date.parse(inicio.value) + duracao));
    // Moves on even when the end did not, so that the next change is measured from this start.
    anterior = inicio.value;
  });
}

function historico({ historico: mudancas = [] }: EventoAgenda): HTMLElement {
  const caixa = el('section', undefined, 'largo');
  // An empty section is still returned, because the caller places it in the dialog without asking.
  if (!mudancas.length) return caixa;
  const lista = el('ul', undefined, 'linhas');
  // The last eight entries, turned around. The slice makes a copy, so reversing it leaves the
  // event's own history in order.
  for (const { em, acao, situacao } of mudancas.slice(-8).reverse()) {
    lista.append(el('li', `${momento(em)} · ${acao} · ${situacao}`));
  }
  caixa.append(el('h3', 'Histórico de alterações'), lista);
  return caixa;
}

function botaoExcluir(evento: EventoAgenda): HTMLElement {
  // Refers to the button declared on the next line, which works because it runs only after a
  // click. The dialog is looked up then, since the button is not inside one yet while it is being
  // built.
  const fechar = () => botao.closest('dialog')?.close();
  const botao = btn('Excluir compromisso', () => excluirEvento(evento, fechar), 'small danger largo');
  return botao;
}

function conferir(dados: Valores): Valores {
  const { titulo, inicio, fim, situacao, resultado } = dados as Dados<EventoAgenda>;
  // Both moments are texts of the same form, so comparing them as text compares them in time. An
  // end equal to the start is refused as well.
  if (!titulo?.trim() || !inicio || !fim || fim <= inicio) {
    throw recusaDe('fim', 'Preencha o título, e um término depois do início.');
  }
  // An event can't be marked as done without saying what came of it; spaces alone don't count.
  if (situacao === 'Realizado' && !resultado?.trim()) {
    throw recusaDe('resultado', 'Escreva o resultado do compromisso.');
  }
  return dados;
}

/** A deadline keeps nobody from being elsewhere, however long it runs. */
const ocupa = ({ tipo, situacao }: Dados<EventoAgenda>): boolean => tipo !== 'Prazo' && situacao !== 'Cancelado';

/** What one of those who go has to attend at the same time. */
function sobreposto(dados: Dados<EventoAgenda>): { quem: string; titulo: string } | undefined {
  // An event that takes up nobody's time can't clash, so the agenda isn't searched at all.
  if (!ocupa(dados)) return undefined;
  const vao = quemVai(dados);
  for (const outro of estado.dados.agenda) {
    // Both comparisons are strict, so an event from 09:00 to 10:00 and another from 10:00 to 11:00
    // don't clash.
    const aoMesmoTempo = outro.inicio < dados.fim! && outro.fim > dados.inicio!;
    const quem = quemVai(outro).find((id) => vao.includes(id));
    // Leaving out the same id keeps an edited event from clashing with its own stored copy. The
    // search stops at the first clash, so the question names one person and one event even if
    // there are more.
    if (quem && aoMesmoTempo && ocupa(outro) && outro.id !== dados.id) return { quem, titulo: outro.titulo };
  }
  return undefined;
}

async function gravar(dados: Dados<EventoAgenda>): Promise<EventoAgenda | undefined> {
  // Looks only at the agenda this page has loaded.
  const outro = sobreposto(dados);
  const quem = nomeDe('colaboradores', outro?.quem) || 'O responsável';
  const pergunta = `${quem} já tem “${outro?.titulo}” neste horário.`;
  // Declining returns before anything is written and tells the dialog so by giving back nothing. A
  // clash is a question, not a ban.
  if (outro && !(await confirmar(pergunta, 'Salvar mesmo assim'))) return undefined;
  const salvo = await vestorin.salvarRegistro('agenda', dados);
  const dia = diaLembrado(salvo.inicio.slice(0, 10));
  // What was just saved must be in sight.
  const { tipo, responsavel } = estado.agendaEstado;
  Object.assign(estado.agendaEstado, {
    data: dia,
    dia,
    ...(tipo !== salvo.tipo && { tipo: 'Todos' }),
    ...(!quemVai(salvo).includes(responsavel) && { responsavel: 'Todos' }),
  });
  // The dashboard calendar goes to the same day. Its other settings are carried over, and the
  // month is given as a full day too.
  estado.painelAgendaEstado = { ...estado.painelAgendaEstado, mes: dia, dia };
  return salvo;
}

/** Opens the dialog for an event, or for a new one on a day (today's when none is given) and of the page's lawsuit. */
export function abrirEventoAgenda(evento?: EventoAgenda, dia = hoje(), processoId = estado.escopo): void {
  // The start values of a new event: one hour from 09:00 with a reminder 15 minutes before. A
  // lawsuit and the matching type are added only when there is one.
  const novo = {
    inicio: `${dia}T09:00`,
    fim: `${dia}T10:00`,
    lembreteMinutos: '15',
    ...(processoId && { processoId, tipo: 'Compromisso' }),
  };
  // An existing event gets no start values, so none of them can compete with what was saved.
  abrirModal(EVENTO, evento, evento ? {} : novo);
}

/** Takes an event off the agenda once the user has confirmed it. */
export const excluirEvento = (evento: EventoAgenda, aoConfirmar?: () => void): Promise<void> =>
  excluir(
    `Excluir ${EVENTO.chamar(evento)}?`,
    evento,
    (id) => {
      // Runs before the deletion is requested, so the edit dialog, when that is where it came
      // from, closes without waiting for the answer.
      aoConfirmar?.();
      return EVENTO.apagar(id);
    },
    EVENTO.frases.excluido,
  );
