import type { SessaoOperacional } from '../../shared/acesso.js';
import { $, btn, card, el, vazio } from '../base/elementos.js';
import { focoAtual, refeito } from '../base/listas-em-uso.js';
import { emPalavras, esconderAviso, toast } from '../base/mensagens.js';
import type { Desenho } from '../base/moldura.js';
import { intitular, marcarNoMenu, saudar } from '../base/moldura.js';
import { recado } from '../base/recados.js';
import { podeSair, seguirPara } from '../base/saida.js';
import { aoVirarODia } from '../base/virada-do-dia.js';
import { aoVoltar, conferirSessao } from './conexao.js';
import { ePagina, pagina, podeAbrir, porQueNaoAbre, trancarPaginas } from './moldura.js';
import type { ChaveDoServidor } from './paginas.js';
import { autorizacao, sessao } from './sessao.js';

/** The page on show; only navigation sets it. */
export const aberta: { chave: ChaveDoServidor } = { chave: 'dashboard' };

let navegacoes = 0;
let saida = new AbortController();
/** Writes the name of what is on show into the head. */
let intitularAtual = (): void => undefined;
let faltaAlgo = false;

// The dashboard's head tells the day.
aoVirarODia(() => intitularAtual());

aoVoltar(() => faltaAlgo && !emUso() && redesenhar());

/** Whether somebody is typing, or has typed, anything on the page. */
const emUso = (): boolean =>
  [...$('conteudo')!.querySelectorAll<HTMLInputElement>('input, textarea')].some(
    (campo) => campo === document.activeElement || campo.value !== campo.defaultValue,
  );

const FALTA_VER_PROCESSOS =
  'Esta página precisa também da permissão “Ver processos”. Um gerente a dá em Colaboradores.';
const SEM_VINCULO = 'Você não faz mais parte deste escritório.';

function semAcesso(): HTMLElement {
  const quadro = card('Sem acesso');
  quadro.append(el('p', sessao.atual.ativado ? porQueNaoAbre(aberta.chave) : SEM_VINCULO));
  return quadro;
}

/**
 * What somebody has typed on a page that has to go, each under the name of its field. He reads it there until he goes
 * elsewhere.
 */
function guardarDigitado(): HTMLElement[] {
  const conteudo = $('conteudo')!;
  const texto = [...conteudo.querySelectorAll<HTMLInputElement>('form :is(input:not([type="checkbox"]), textarea)')]
    .filter(({ value, defaultValue }) => value.trim() && value !== defaultValue)
    .map(({ labels, ariaLabel, value }) => `${labels?.[0]?.textContent || ariaLabel || 'Texto'}: ${value}`)
    .join('\n');
  const antes = [...conteudo.querySelectorAll<HTMLElement>('.digitado')];
  if (!texto) return antes;
  const quadro = card('O que você tinha digitado');
  quadro.classList.add('digitado');
  quadro.append(el('p', texto, 'texto-livre'));
  return [...antes, quadro];
}

/** Whether a page had to give way because its user may no longer see it. */
let retirada = false;
/** What its user might do when the page was drawn. */
let direitos: SessaoOperacional['permissoes'] = [];

/** What a manager has taken from somebody leaves his screen too, and comes back with the right. */
export function conferirAcesso(): void {
  trancarPaginas();
  const pode = podeAbrir(aberta.chave);
  const { permissoes } = sessao.atual;
  if (pode && retirada) redesenhar();
  // A page that he may still open shows something of others, too.
  else if (pode && String(direitos) !== String(permissoes) && !emUso()) {
    direitos = permissoes;
    redesenhar().then(() => toast('Suas permissões mudaram.'));
  }
  if (pode || retirada) return;
  retirada = true;
  saida.abort();
  naFrente = [];
  intitularPagina();
  $('conteudo')!.replaceChildren(semAcesso(), ...guardarDigitado());
}

/** Says what is missing from a page. What the server owes comes by itself once it answers again. */
function faltou(area: HTMLElement, semResposta: unknown, motivo = ''): void {
  faltaAlgo = true;
  const falha = vazio(semResposta ? 'O que falta nesta página aparece assim que o servidor voltar.' : motivo);
  falha.append(btn('Tentar de novo', redesenhar, ''));
  area.append(falha);
}

/** Draws into an area until `sinal` says that nobody looks any more; the failure of a page that was left says nothing. */
async function desenharEm(area: HTMLElement, sinal: AbortSignal, desenho?: Desenho | Promise<Desenho>): Promise<void> {
  try {
    const desenhar = await desenho;
    if (!sinal.aborted) await desenhar?.(area, sinal);
  } catch (erro) {
    const { semResposta } = sinal.aborted ? {} : await conferirSessao();
    if (!sinal.aborted) faltou(area, semResposta, emPalavras(erro));
  }
}

const enderecoDe = (chave: ChaveDoServidor): string =>
  chave === 'dashboard' ? 'painel.html' : `painel.html?modulo=${chave}`;

const paginaOuInicio = (pedida: string): ChaveDoServidor => (ePagina(pedida) ? pedida : 'dashboard');

/** Names the page itself, with nothing in front of it. */
function intitularPagina(): void {
  const { chave } = aberta;
  intitularAtual = () => {
    const { titulo, subtitulo } = pagina(chave);
    intitular(titulo, subtitulo);
  };
  intitularAtual();
}

/**
 * Shows a page. Each one draws into an area of its own, so that a late answer draws where nobody looks; of several
 * calls at once only the last one counts.
 */
async function mostrarPagina(
  pedida: string,
  status = vestorin.operacionalStatus(),
  desenho = pagina(paginaOuInicio(pedida)).carregar?.(),
): Promise<void> {
  const navegacao = ++navegacoes;
  const chave = paginaOuInicio(pedida);
  const conteudo = $('conteudo')!;
  // Drawn afresh, a page stays where its user had scrolled it to.
  const altura = chave === aberta.chave ? conteudo.offsetHeight : 0;
  conteudo.style.minHeight = `${altura}px`;
  aberta.chave = chave;
  saida.abort();
  saida = new AbortController();
  const sinal = saida.signal;
  faltaAlgo = false;
  retirada = false;
  naFrente = [];
  esconderAviso();
  recado('novidade');
  intitularPagina();
  marcarNoMenu(chave);
  seguirPara(enderecoDe(chave));
  const area = el('div', undefined, 'area');
  conteudo.replaceChildren(el('div', 'Carregando…', 'empty carregando'));
  if (!altura) scrollTo(0, 0);
  // The keyboard goes on in the page, also after a choice in the menu.
  const foco = document.activeElement;
  if (foco === document.body || $('menu')!.contains(foco)) $('tituloPagina')!.focus({ preventScroll: true });

  const { usuario, ativado, semResposta } = await conferirSessao(status);
  if (navegacao !== navegacoes) return;
  // Whom the server no longer knows begins at the sign-in page.
  if (!usuario || !ativado) return location.replace(usuario ? 'index.html' : 'index.html?sessao=terminou');
  saudar(usuario.nome || usuario.email);
  direitos = sessao.atual.permissoes;
  trancarPaginas();
  conteudo.replaceChildren(area);
  retirada = !podeAbrir(chave);
  if (retirada) area.append(semAcesso());
  else if (semResposta) faltou(area, semResposta);
  // Trying again would bring no right.
  else if (pagina(chave).comProcessos && !autorizacao('processos.visualizar', 'processos.editar')) {
    area.append(vazio(FALTA_VER_PROCESSOS));
  } else await desenharEm(area, sinal, desenho);
  if (!sinal.aborted) conteudo.style.minHeight = '';
}

/** Leads to a page as such: a sheet that stood in front of it doesn't come back there. */
export async function navegar(...pedido: Parameters<typeof mostrarPagina>): Promise<void> {
  if (!(await podeSair())) return;
  // The sheet in front of the same page is a place of its own on the way back.
  if (naFrente.length && paginaOuInicio(pedido[0]) === aberta.chave) history.pushState(null, '');
  const mostrada = mostrarPagina(...pedido);
  fichasDe.delete(navigation.currentEntry!.key);
  return mostrada;
}

/** Draws the page on show afresh. Whoever has a sheet in front of it goes on there. */
async function redesenhar(): Promise<void> {
  const guardado = guardarDigitado();
  const vez = navegacoes + 1;
  await mostrarPagina(aberta.chave);
  // Its user may have gone elsewhere meanwhile.
  if (vez !== navegacoes) return;
  await reabrir();
  $('conteudo')!.prepend(...guardado);
}

/** What its reader may no longer see leaves his screen at once, with whatever stands in front of it. */
export async function tirarDaTela(): Promise<void> {
  fichasDe.delete(navigation.currentEntry!.key);
  await redesenhar();
  toast('O que estava aberto não existe mais, ou você não tem mais acesso.', true);
}

interface Ficha {
  nome: string;
  subtitulo: string;
  /** Where the way back leads, in words. */
  voltar: string;
}

/** Puts a sheet in front of the page; answers how it is taken away. */
type PorNaFrente = () => () => void;

/** The sheets in front of the page, the last one in sight, and those of each place of the window's way. */
let naFrente: { por: PorNaFrente; tirar: () => void }[] = [];
const fichasDe = new Map<string, readonly PorNaFrente[]>();

/**
 * Shows something about one record in place of the page, which waits behind it exactly as it was left. Answers when its
 * user has come back there.
 */
export const abrirFicha = (ficha: Ficha, desenhar: Desenho): Promise<void> =>
  new Promise((cumprir) => {
    // What was said of the page would seem to be about this record.
    esconderAviso();
    const por = () => porNaFrente(ficha, desenhar, cumprir);
    history.pushState(null, '');
    naFrente.push({ por, tirar: por() });
    fichasDe.set(
      navigation.currentEntry!.key,
      naFrente.map((aberta) => aberta.por),
    );
  });

/** For a sheet whose name has changed while it is open. */
export const intitularDeNovo = (): void => intitularAtual();

function porNaFrente(ficha: Ficha, desenhar: Desenho, aoTirar: () => void): () => void {
  const conteudo = $('conteudo')!;
  const atras = conteudo.lastElementChild as HTMLElement;
  const [rolagem, foco, intitularAntes] = [scrollY, document.activeElement as HTMLElement, intitularAtual];
  const lugarDoFoco = focoAtual();
  const fim = new AbortController();
  const area = el('div', undefined, 'area');
  atras.hidden = true;
  conteudo.append(area);
  scrollTo(0, 0);
  intitularAtual = () => intitular(ficha.nome, ficha.subtitulo, { rotulo: ficha.voltar, para: () => history.back() });
  intitularAtual();
  $('voltar')!.focus();
  desenharEm(area, AbortSignal.any([saida.signal, fim.signal]), desenhar);
  return () => {
    fim.abort();
    area.remove();
    esconderAviso();
    atras.hidden = false;
    intitularAtual = intitularAntes;
    intitularAtual();
    scrollTo(0, rolagem);
    // News may have drawn it afresh meanwhile.
    const novo = foco.isConnected ? foco : lugarDoFoco && refeito(lugarDoFoco);
    novo?.focus({ preventScroll: true });
    aoTirar();
  };
}

// Each place is kept as its user leaves it.
navigation.addEventListener('navigate', () => navigation.updateCurrentEntry({ state: scrollY }));

/** Shows the place that its user has gone back or forward to, with the sheets that were in front of it. */
async function reabrir(): Promise<void> {
  const { key } = navigation.currentEntry!;
  const chave = new URLSearchParams(location.search).get('modulo') ?? 'dashboard';
  // While it still loads, the page on show is another one.
  const carregando = $('conteudo')!.querySelector(':scope > .carregando');
  if (chave !== aberta.chave || carregando) {
    const rolagem = Number(navigation.currentEntry!.getState());
    await mostrarPagina(chave);
    if (key !== navigation.currentEntry!.key) return;
    scrollTo(0, rolagem || 0);
  }
  const fichas = fichasDe.get(key) ?? [];
  while (naFrente.length && naFrente.at(-1)!.por !== fichas[naFrente.length - 1]) naFrente.pop()!.tirar();
  // Nobody sees a sheet of a page that he may not open.
  for (const por of retirada ? [] : fichas.slice(naFrente.length)) naFrente.push({ por, tirar: por() });
}
window.addEventListener('popstate', reabrir);
