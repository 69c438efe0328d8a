import type { EventoAgenda } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate, plural, rotulo } from '../../base/formatos.js';
import { camadaDeCima } from '../../base/mensagens.js';
import { lembradoEm, VestorinLembretes } from './lembretes.js';

const PRIMEIRA_VEZ = 5_000;
const INTERVALO = 60_000;
/** The browser takes its time to store what is written often, and needs that for the stopwatch. */
const ENTRE_ANOTACOES = 60 * INTERVALO;
/** What is past stands below what is due, and in one line when it is more than this. */
const PASSADOS_A_VISTA = 3;

/** Until when everything has been seen, whatever window it was, and what was closed before its time was over. */
const VISTOS = 'vestorin-lembretes-vistos';

interface Vistos {
  ate: number;
  fechados: readonly string[];
}

/** Earlier versions kept the moment alone. */
const VISTOS_ATE = 'vestorin-lembretes-vistos-ate';

const guardar = (vistos: Vistos): void => localStorage.setItem(VISTOS, JSON.stringify(vistos));

function lerVistos(): Vistos {
  const guardados = localStorage.getItem(VISTOS);
  const vistos: Vistos = guardados
    ? JSON.parse(guardados)
    : // What was before the first time is nobody's concern.
      { ate: Number(localStorage.getItem(VISTOS_ATE)) || Date.now(), fechados: [] };
  if (guardados && vistos.ate <= Date.now()) return vistos;
  // A moment in the future comes of a clock that was wrong: everything until then would pass in silence.
  const certos = { ...vistos, ate: Math.min(vistos.ate, Date.now()) };
  guardar(certos);
  return certos;
}

/** An event that is put off is reminded of again. */
const chaveDe = (evento: EventoAgenda): string => `${evento.id} ${lembradoEm(evento)}`;

function quandoDe(evento: EventoAgenda, passado: boolean): string {
  const momento = lembradoEm(evento);
  const dia = fmtDate(momento);
  if (evento.tipo === 'Prazo') return `${passado ? 'Venceu' : 'Vence'} em ${dia}`;
  return `${passado ? 'Atrasado: era em ' : ''}${dia} às ${momento.slice(11, 16)}`;
}

function linhaDe(evento: EventoAgenda, passado: boolean, processos: readonly Processo[]): HTMLElement {
  const processo = processos.find(({ id }) => id === evento.processoId);
  const nome = processo ? ` · ${rotulo(processo)} · ${processo.cliente}` : '';
  const linha = el('li');
  linha.append(
    el('b', `Lembrete da agenda: ${evento.titulo}${nome}`),
    el('small', quandoDe(evento, passado), passado ? 'mau' : 'dica'),
  );
  return linha;
}

function listaDe(linhas: readonly HTMLElement[]): HTMLElement {
  const lista = el('ul');
  lista.append(...linhas);
  return lista;
}

function gaveta(linhas: readonly HTMLElement[], aberta: boolean): HTMLElement {
  const caixa = el('details');
  caixa.open = aberta;
  const quantos = plural(linhas.length, 'compromisso passou', 'compromissos passaram');
  caixa.append(el('summary', quantos), listaDe(linhas));
  return caixa;
}

const caixaNaPagina = () => document.querySelector<HTMLElement>('.lembretes-da-agenda');

/**
 * Shows reminders in a corner until somebody closes them: a line that goes by itself is lost on whoever looks elsewhere.
 * The page behind an open dialog is out of reach, so they stand in that until it closes.
 */
function mostrar(partes: readonly HTMLElement[], fechar: () => void): void {
  const caixa = el('aside', undefined, 'pendente lembretes-da-agenda');
  caixa.setAttribute('role', 'alert');
  const rolo = el('div');
  rolo.append(...partes);
  caixa.append(rolo, btn('Fechar', fechar, ''));
  caixaNaPagina()?.remove();
  document.body.append(caixa);
  const camada = camadaDeCima();
  if (!(camada instanceof HTMLDialogElement)) return;
  camada.querySelector('.corpo')!.before(caixa);
  camada.addEventListener('close', () => camada.contains(caixa) && document.body.append(caixa), { once: true });
}

/** What the box says, so that it is only drawn, and read out, when there is something new in it. */
let mostrados = '';

async function verificarLembretesDaAgenda(): Promise<void> {
  const eventos = await vestorin.listarRegistros('agenda');
  const agora = new Date();
  const devidos = VestorinLembretes.devidos(eventos, agora);
  const { ate, fechados } = lerVistos();
  const abertos = VestorinLembretes.abertos(eventos, ate, agora)
    .filter((evento) => !fechados.includes(chaveDe(evento)))
    .sort((a, b) => ordemDeTexto(lembradoEm(a), lembradoEm(b)));

  function quitar(): void {
    guardar({ ate: Date.now(), fechados: devidos.map(chaveDe) });
    caixaNaPagina()?.remove();
    mostrados = '';
  }
  if (!abertos.length) {
    if (mostrados || agora.getTime() - ate > ENTRE_ANOTACOES) quitar();
    return;
  }

  const [aVista, passados] = [true, false].map((devido) => abertos.filter((um) => devidos.includes(um) === devido));
  const novos = JSON.stringify([aVista, passados].map((lista) => lista!.map(chaveDe)));
  if (novos === mostrados) return;
  const processos = await vestorin.listarProcessos();
  const linhas = passados!.toReversed().map((evento) => linhaDe(evento, true, processos));
  const emGaveta = linhas.length > PASSADOS_A_VISTA;
  mostrar(
    [
      listaDe([...aVista!.map((evento) => linhaDe(evento, false, processos)), ...(emGaveta ? [] : linhas)]),
      ...(emGaveta ? [gaveta(linhas, Boolean(caixaNaPagina()?.querySelector('details')?.open))] : []),
    ],
    quitar,
  );
  mostrados = novos;
}

/** Reminds of the events of the agenda for as long as the page is open. */
export function iniciarLembretes(): void {
  const verificar = () => verificarLembretesDaAgenda().catch(() => undefined);
  // What stood on the page before stands on this one at once.
  setTimeout(verificar, localStorage.getItem(VISTOS) ? 0 : PRIMEIRA_VEZ);
  setInterval(verificar, INTERVALO);
  document.addEventListener('visibilitychange', verificar);
}
