import type { EventoAgenda } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate, rotulo } from '../../base/formatos.js';
import { estado } from '../../panel/estado.js';
import { VestorinLembretes } from './lembretes.js';

const PRIMEIRA_VEZ = 5_000;
const INTERVALO = 60_000;
/** The moment until which somebody could see the reminders, whatever window it was. */
const VISTOS_ATE = 'vestorin-lembretes-vistos-ate';

/** An event that is put off is reminded of again. */
const chaveDe = ({ id, inicio }: EventoAgenda): string => `${id} ${inicio}`;

function linhaDe(evento: EventoAgenda, atrasado: boolean, processos: readonly Processo[]): HTMLElement {
  const processo = processos.find(({ id }) => id === evento.processoId);
  const nome = processo ? ` · ${rotulo(processo)} · ${processo.cliente}` : '';
  const quando = `${fmtDate(evento.inicio)} às ${evento.inicio.slice(11, 16)}`;
  const linha = el('li');
  linha.append(
    el('b', `Lembrete da agenda: ${evento.titulo}${nome}`),
    el('small', atrasado ? `Atrasado: era em ${quando}` : quando, atrasado ? 'mau' : 'dica'),
  );
  return linha;
}

/**
 * Shows reminders in a corner until somebody closes them: a line that goes by itself is lost on whoever looks elsewhere.
 * The page behind an open dialog is out of reach, so they stand in that until it closes.
 */
function mostrar(linhas: readonly HTMLElement[]): void {
  const caixa =
    document.querySelector('.lembretes-da-agenda') ?? el('aside', undefined, 'pendente lembretes-da-agenda');
  if (!caixa.isConnected) {
    caixa.setAttribute('role', 'alert');
    caixa.append(
      el('ul'),
      btn('Fechar', () => caixa.remove(), ''),
    );
  }
  caixa.querySelector('ul')!.append(...linhas);
  const dialogo = [...document.querySelectorAll('dialog:modal')].at(-1);
  (dialogo ?? document.body).append(caixa);
  dialogo?.addEventListener('close', () => caixa.isConnected || document.body.append(caixa), { once: true });
}

async function verificarLembretesDaAgenda(): Promise<void> {
  // Nobody sees a window that is covered or minimised: what falls due meanwhile is told when it is looked at again.
  if (document.hidden) return;
  const eventos = await vestorin.listarRegistros('agenda');
  const agora = new Date();
  const desde = Number(localStorage.getItem(VISTOS_ATE)) || agora.getTime();
  localStorage.setItem(VISTOS_ATE, String(agora.getTime()));
  const atrasados = VestorinLembretes.perdidos(eventos, new Date(desde), agora);
  const novos = [...atrasados, ...VestorinLembretes.devidos(eventos, agora)].filter(
    (evento) => !estado.lembretesMostrados.includes(chaveDe(evento)),
  );
  if (!novos.length) return;
  estado.lembretesMostrados.push(...novos.map(chaveDe));
  const processos = await vestorin.listarProcessos();
  mostrar(novos.map((evento) => linhaDe(evento, atrasados.includes(evento), processos)));
}

/** Reminds of the events of the agenda for as long as the page is open. */
export function iniciarLembretes(): void {
  const verificar = () => verificarLembretesDaAgenda().catch(() => undefined);
  setTimeout(verificar, PRIMEIRA_VEZ);
  setInterval(verificar, INTERVALO);
  document.addEventListener('visibilitychange', verificar);
}
