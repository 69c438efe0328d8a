import type { Cancelado } from '../../../shared/pedidos.js';
import { motivoDe } from '../../../shared/research/motivos.js';
import { btn, el } from '../../base/elementos.js';
import { emPalavras, toast } from '../../base/mensagens.js';
import { navegar } from '../../panel/navegacao.js';
import { irAoAcesso } from './acessos-mni.js';

export const esperaPorVoce = (sigla: string): string =>
  `O ${sigla || 'tribunal'} espera por você na janela dele: faça lá o que o site pede. O resultado é lido sozinho assim que aparecer.`;

/** Of one court, or of all that are being asked. */
export const verJanela = (sigla?: string): HTMLElement =>
  btn('Ver a janela', () => vestorin.consultaJanelaAuto('ver', sigla).catch(() => undefined));

/** What stands there while the court is searched, with the way out. Answers what ends the wait. */
function mostrarEspera(lugar: HTMLElement, sigla: string): () => void {
  const espera = el(
    'p',
    `Buscando no ${sigla || 'tribunal'}… A janela dele só abre se ele pedir verificação ou login.`,
    'dica',
  );
  const acoes = el('div', undefined, 'toolbar');
  acoes.append(
    verJanela(sigla),
    btn('Cancelar', () => vestorin.consultaJanelaAuto('cancelar', sigla).catch(() => undefined)),
  );
  lugar.replaceChildren(espera, acoes);
  return vestorin.consultaAoEsperarAdvogado((janela) => {
    if (!janela.espera || (sigla && janela.sigla !== sigla)) return;
    espera.className = 'faixa';
    espera.textContent = esperaPorVoce(janela.sigla);
  });
}

/** Where the page of searches shows what came for a page that is gone, and what it shows again when it is drawn anew. */
let chegada: HTMLElement | undefined;
const guardadas = new Set<Element>();
const vistas = new WeakSet<Element>();

export const limpar = (lugar: Element): HTMLElement =>
  btn('Limpar', () => {
    largarResposta(lugar);
    lugar.remove();
  });

const temEscolha = (lugar: Element): boolean => lugar.querySelector('button') !== null;

/** A court may have listed hundreds: whoever comes back for another search finds them in one line. */
function recolher(lugar: Element): void {
  const titulo = lugar.querySelector(':scope > h3');
  if (titulo) {
    const dobra = el('details', undefined, 'recolhivel');
    const resumo = el('summary', titulo.textContent);
    titulo.remove();
    dobra.append(resumo, ...lugar.children);
    lugar.append(dobra);
  }
  lugar.querySelector('details')?.removeAttribute('open');
}

/** Somebody has chosen from it, or wants to see it no more. */
export const largarResposta = (lugar: Element): void => void guardadas.delete(lugar);

/**
 * Shows the answers that courts gave while their user was elsewhere, or before he went there. He may look something up
 * before he chooses: what there is to choose from stays; that nothing was found is told once.
 */
export function mostrarRespostasGuardadas(area: HTMLElement): void {
  chegada = area;
  for (const lugar of guardadas) {
    if (lugar.isConnected) continue;
    lugar.className = 'card';
    if (vistas.has(lugar)) recolher(lugar);
    vistas.add(lugar);
    area.append(lugar);
    if (!temEscolha(lugar)) guardadas.delete(lugar);
  }
}

/** The court's window comes by itself: until it has answered, its user has often gone on to other work. */
export function guardarResposta(sigla: string, lugar: HTMLElement): void {
  guardadas.add(lugar);
  const ver = btn('Ver a resposta', async () => {
    if (!chegada?.isConnected) await navegar('pesquisas');
    lugar.scrollIntoView();
  });
  if (chegada?.isConnected) mostrarRespostasGuardadas(chegada);
  toast(`O ${sigla || 'tribunal'} respondeu à sua busca.`, false, ver);
}

/**
 * Asks a court and shows what came of it, in a place of its own: a later search has taken that of one whose window is
 * closed only then. Where the search can't be finished by itself, the lawyer can go on with it on the court's page.
 */
export async function perguntarAoTribunal<R extends object>(
  saida: HTMLElement,
  sigla: string,
  perguntar: (manual: boolean) => Promise<R | Cancelado>,
  mostrar: (lugar: HTMLElement, resposta: R) => unknown,
  manual = false,
): Promise<void> {
  const lugar = el('div', undefined, 'area');
  for (const anterior of saida.children) largarResposta(anterior);
  saida.replaceChildren(lugar);
  const acabar = mostrarEspera(lugar, sigla);
  try {
    const resposta = await perguntar(manual);
    if (!('cancelado' in resposta)) {
      mostrar(lugar, resposta);
      if (!lugar.isConnected) guardarResposta(sigla, lugar);
      else if (temEscolha(lugar)) {
        guardadas.add(lugar);
        vistas.add(lugar);
      }
      return;
    }
    lugar.remove();
    toast('Consulta cancelada.');
  } catch (erro) {
    if (!lugar.isConnected) return toast(erro, true);
    const acoes = el('div', undefined, 'toolbar');
    acoes.append(
      btn('Conferir no site do tribunal', () => perguntarAoTribunal(saida, sigla, perguntar, mostrar, true)),
      ...(motivoDe(erro) === 'segredo' ? [btn('Usar meu acesso ao tribunal', () => irAoAcesso(sigla))] : []),
    );
    lugar.replaceChildren(el('p', emPalavras(erro), 'faixa'), acoes);
  } finally {
    acabar();
  }
}
