import { ArrowDown } from 'lucide';
import type { ConversaChat, EventoChat, Participante } from '../../shared/server/conversas.js';
import { btn, el } from '../base/elementos.js';
import { icone } from '../base/icones.js';
import { ocupar, tentar } from '../base/mensagens.js';
import { umaPorVez } from '../base/uma-por-vez.js';
import { aoVirarODia } from '../base/virada-do-dia.js';
import { criarEscrita } from './escrita.js';
import { aoMudar, eu } from './estado.js';
import { criarMensagens } from './mensagens.js';

/** The server names no more colleagues than that. */
const MAIOR_EQUIPE = 500;

/**
 * One conversation. News is added to what stands there; nothing of it is ever drawn afresh, least of all the field in
 * which somebody types.
 */
export function criarConversa({ id, titulo, tipo, participantes }: ConversaChat, saida: AbortSignal): HTMLElement {
  const membros = new Map<string, Participante>(participantes.map((membro) => [membro.id, { ...membro }]));
  const mensagens = criarMensagens(membros);
  const cabecalho = el('header');
  cabecalho.append(el('h2', titulo));
  if (tipo === 'grupo') {
    const nomes = el('p', `Participantes: ${participantes.map(({ nome }) => nome).join(', ')}`, 'dica');
    nomes.title = nomes.textContent;
    cabecalho.append(nomes);
  }

  /** Whoever has left reads nothing any more, and there is nobody to write to. */
  async function conferirColega(): Promise<void> {
    const { colaboradores } = await vestorin.operacionalChatEquipe();
    const colega = participantes.find((membro) => membro.id !== eu());
    if (colaboradores.length >= MAIOR_EQUIPE || colaboradores.some((um) => um.id === colega?.id)) return;
    cabecalho.append(el('p', 'Não faz mais parte do escritório', 'dica'));
    formulario.hidden = true;
  }
  const falas = el('div', undefined, 'falas');
  falas.tabIndex = 0;
  falas.setAttribute('role', 'log');
  falas.ariaLabel = 'Mensagens';
  // Measured from its end, where the box begins.
  const noFim = (): boolean => falas.scrollTop > -40;
  function irAoFim(): void {
    falas.scrollTop = 0;
    focar();
  }
  const { pendentes, formulario, focar } = criarEscrita(id, titulo, irAoFim, saida);
  const anteriores = btn('↑ Carregar mensagens anteriores', () => ocupar(anteriores, lerAnteriores));
  anteriores.hidden = true;
  const conteudo = el('div');
  conteudo.append(anteriores, mensagens.lista, pendentes);
  falas.append(conteudo);
  const novidade = btn('Mensagens novas', irAoFim, 'novidade');
  novidade.prepend(icone(ArrowDown));
  novidade.hidden = true;
  falas.addEventListener('scroll', () => {
    if (!noFim()) return;
    novidade.hidden = true;
    marcarVista().catch(() => undefined);
  });

  /** Up to here nothing is missing; what one has sent oneself may stand further down already. */
  let completaAte = 0;

  /** Reads what was said since the last time, however much it was. */
  const atualizar = umaPorVez(async () => {
    let pagina = await vestorin.operacionalChatMensagens(id);
    const { conversa, maisAntigas } = pagina;
    const novas = [pagina.mensagens];
    while (completaAte && pagina.maisAntigas && pagina.mensagens[0]!.seq > completaAte) {
      pagina = await vestorin.operacionalChatMensagens(id, pagina.mensagens[0]!.seq);
      novas.unshift(pagina.mensagens);
    }
    if (saida.aborted) return;
    // A server that was brought back from its copy numbers its messages anew from there.
    if ((novas.flat().at(-1)?.seq ?? 0) < completaAte) {
      mensagens.esvaziar();
      completaAte = 0;
      for (const membro of membros.values()) membro.ultimaLidaSeq = 0;
    }
    for (const { id: membro, ultimaLidaSeq } of conversa.participantes) marcar(membro, ultimaLidaSeq);
    const lendoAcima = !noFim();
    const chegaram = mensagens.incluir(novas.flat());
    mensagens.marcarLidas();
    if (!completaAte) anteriores.hidden = !maisAntigas;
    else if (chegaram && lendoAcima) novidade.hidden = false;
    completaAte = novas.flat().at(-1)?.seq ?? 0;
    await marcarVista();
  });
  /** Seen is what stood in the window in use, not below the part that is read: one that another covers counts as visible. */
  async function marcarVista(): Promise<void> {
    const vista = document.hasFocus() && noFim() && completaAte > (membros.get(eu())?.ultimaLidaSeq ?? 0);
    if (vista) await vestorin.operacionalChatLer(id, completaAte);
  }
  window.addEventListener('focus', () => marcarVista().catch(() => undefined), { signal: saida });

  async function lerAnteriores(): Promise<void> {
    const pagina = await vestorin.operacionalChatMensagens(id, mensagens.primeira());
    mensagens.incluir(pagina.mensagens);
    mensagens.marcarLidas();
    anteriores.hidden = !pagina.maisAntigas;
    // Back on the button, which is far above now, the focus would take the view along.
    falas.focus({ preventScroll: true });
  }

  /** Two answers may cross: a mark never goes back. */
  function marcar(usuarioId: string, seq: number): void {
    const membro = membros.get(usuarioId);
    if (membro) membro.ultimaLidaSeq = Math.max(membro.ultimaLidaSeq, seq);
  }

  function receber(evento: EventoChat): void {
    const daqui = 'conversaId' in evento && evento.conversaId === id;
    if (evento.tipo === 'reconectado' || (daqui && evento.tipo === 'mensagem')) atualizar().catch(() => undefined);
    if (!daqui || evento.tipo !== 'leitura') return;
    marcar(evento.usuarioId, evento.ultimaLidaSeq);
    mensagens.marcarLidas();
  }

  saida.addEventListener('abort', vestorin.operacionalChatAoEvento(receber));
  aoMudar((enviada) => {
    if (enviada?.conversaId !== id) return;
    mensagens.incluir([enviada.mensagem]);
    mensagens.marcarLidas();
  }, saida);
  aoVirarODia(mensagens.arrumar, saida);
  tentar(atualizar);
  if (tipo === 'individual') conferirColega().catch(() => undefined);
  const quadro = el('section', undefined, 'conversa');
  quadro.ariaLabel = titulo;
  quadro.append(cabecalho, falas, novidade, formulario);
  return quadro;
}
