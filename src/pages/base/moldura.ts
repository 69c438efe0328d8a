import { type IconNode, Lock, LogOut } from 'lucide';
import { mensagemDe } from '../../shared/texto.js';
import { $, btn, type Clique, el } from './elementos.js';
import { ate99 } from './formatos.js';
import { icone } from './icones.js';
import { avisoDoIdioma } from './idioma.js';
import { avisarQueda, toast } from './mensagens.js';
import { criarMenu } from './menu.js';
import { podeSair } from './saida.js';
import { contarUmClique } from './um-clique.js';

/** The frame around every page behind the sign-in: the menu with its greeting and counters, the head, the account. */

export interface EntradaDoMenu {
  icone: IconNode;
  /** Its name in the menu. */
  rotulo: string;
  secao: 'PRINCIPAL' | 'ADMINISTRAÇÃO';
  /** Said beside its name in the menu. */
  marca?: string;
  /** The id of its counter, which begins hidden. */
  contador?: string;
}

/**
 * Draws a page into an area of its own, which is discarded when the user moves on: a late answer then draws where
 * nobody looks. `saida` tells timers and subscriptions that they can end.
 */
export type Desenho = (area: HTMLElement, saida: AbortSignal) => unknown;

interface Conta {
  /** Who is signed in. */
  identidade(): Promise<string>;
  /** Ends the session; the sign-in page comes next. */
  sair(): Promise<unknown>;
}

export function desenharMoldura(entradas: Readonly<Record<string, EntradaDoMenu>>, conta: Conta): void {
  const logo = el('div', undefined, 'logo');
  logo.setAttribute('role', 'img');
  logo.setAttribute('aria-label', 'Vestorin');
  const marca = el('img');
  marca.src = 'assets/vestorin-icon.png';
  marca.alt = '';
  const nome = el('span', 'Ves');
  nome.append(el('b', 'Torin'));
  logo.append(marca, nome);
  const saudacao = el('p', 'Olá!', 'ola');
  saudacao.id = 'saudacaoPerfil';
  const menu = $('menu')!;
  menu.append(logo, saudacao);

  let secao = '';
  for (const [chave, entrada] of Object.entries(entradas)) {
    if (entrada.secao !== secao) {
      secao = entrada.secao;
      menu.append(el('h2', secao));
    }
    menu.append(botaoDaPagina(chave, entrada));
  }
  menu.append(el('p', 'Vestorin • Gestão Jurídica', 'rodape'));
  document.querySelector('main')!.prepend(criarTopo(conta), avisoDoIdioma() ?? '');
  contarUmClique();
  document.addEventListener('wheel', largarNumero, { passive: true });
  avisarQueda();
}

/** Turning the wheel scrolls the page; over a number that has the focus it would change the number. */
function largarNumero({ target }: Event): void {
  if (target instanceof HTMLInputElement && target.type === 'number') target.blur();
}

/** What stands at the end of the menu and leads to no page. */
export function porNoMenu(desenho: IconNode, rotulo: string, acao: Clique): HTMLButtonElement {
  const botao = botaoDoMenu(desenho, rotulo);
  botao.addEventListener('click', () => acao());
  $('menu')!.lastElementChild!.before(botao);
  return botao;
}

/** Greets by the first name. */
export function saudar(nome: string): void {
  const [primeiro] = nome.trim().split(/\s+/);
  $('saudacaoPerfil')!.textContent = primeiro ? `Olá, ${primeiro}` : 'Olá!';
}

/** Writes a number beside a name in the menu, or nothing for none. */
export function contarNoMenu(id: string, quantos: number): void {
  const contador = $(id);
  if (!contador) return;
  contador.textContent = ate99(quantos);
  contador.hidden = !quantos;
}

/** The head of the page: the way back above its name, its tools beside it, the account at the end. */
function criarTopo(conta: Conta): HTMLElement {
  const topo = el('header', undefined, 'topo');
  const voltar = btn('', () => undefined, 'small');
  voltar.setAttribute('role', 'link');
  voltar.id = 'voltar';
  voltar.hidden = true;
  const titulo = el('h1');
  titulo.id = 'tituloPagina';
  titulo.tabIndex = -1;
  const subtitulo = el('p');
  subtitulo.id = 'subtitulo';
  const nomes = el('div');
  nomes.append(titulo, subtitulo);
  topo.append(voltar, nomes, menuDaConta(conta));
  return topo;
}

interface CaminhoDeVolta {
  rotulo: string;
  /** Another page, or what goes back without leaving this one. */
  para: string | (() => unknown);
}

/** Says whom or what the page is about, and where its user came from. */
export function intitular(titulo: string, subtitulo: string | Node = '', volta?: CaminhoDeVolta): void {
  $('tituloPagina')!.textContent = titulo;
  $('subtitulo')!.replaceChildren(subtitulo);
  $('subtitulo')!.hidden = !subtitulo;
  const voltar = $('voltar')!;
  voltar.hidden = !volta;
  voltar.textContent = `← ${volta?.rotulo}`;
  const para = volta?.para ?? '';
  voltar.onclick = () => (typeof para === 'string' ? location.assign(para) : para());
}

/** Puts the page's own tools beside its name. */
export const porNoTopo = (...ferramentas: HTMLElement[]): void => $('menuPerfil')!.before(...ferramentas);

function botaoDoMenu(desenho: IconNode, rotulo: string): HTMLButtonElement {
  const botao = el('button');
  botao.type = 'button';
  botao.title = rotulo;
  botao.append(icone(desenho), el('span', rotulo, 'nome'));
  return botao;
}

function botaoDaPagina(chave: string, { icone: desenho, rotulo, marca, contador: id }: EntradaDoMenu): HTMLElement {
  const botao = botaoDoMenu(desenho, rotulo);
  botao.dataset.page = chave;
  if (marca) botao.append(el('small', marca, 'nome'));
  if (id) {
    const contador = el('span', undefined, 'conta');
    contador.id = id;
    contador.hidden = true;
    botao.append(contador);
  }
  return botao;
}

export function aoEscolherNoMenu(ir: (chave: string) => void, ate = new AbortController().signal): void {
  const escolher = ({ target }: Event) => {
    const chave = (target as Element).closest<HTMLElement>('[data-page]')?.dataset.page;
    if (chave) ir(chave);
  };
  $('menu')!.addEventListener('click', escolher, { signal: ate });
}

export function marcarNoMenu(chave: string): void {
  for (const botao of document.querySelectorAll<HTMLElement>('#menu [data-page]')) {
    if (botao.dataset.page !== chave) botao.removeAttribute('aria-current');
    else {
      botao.setAttribute('aria-current', 'page');
      botao.scrollIntoView({ block: 'nearest' });
    }
  }
}

/** Marks a page that its user may not open, and why. The entry answers all the same: the page says what to do about it. */
function trancar(botao: HTMLElement, motivo: string): void {
  const nome = botao.querySelector('.nome')!.textContent!;
  botao.title = motivo ? `${nome}: ${motivo}` : nome;
  if (!motivo) {
    botao.removeAttribute('aria-disabled');
    botao.querySelector('.cadeado')!.remove();
    return;
  }
  const cadeado = el('span', undefined, 'cadeado');
  cadeado.append(icone(Lock), el('span', 'Sem permissão', 'so-leitor'));
  botao.setAttribute('aria-disabled', 'true');
  botao.append(cadeado);
}

/** The menu's titles and entries in their order, from when some of them were first locked. */
let emOrdem: HTMLElement[] | undefined;

/**
 * Puts the pages that their user may not open out of the way of the others, at the end of the menu. `motivoDe` says why he
 * may not, or nothing where he may.
 */
export function trancarNoMenu(motivoDe: (chave: string) => string): void {
  const menu = $('menu')!;
  emOrdem ??= [...menu.querySelectorAll<HTMLElement>('h2, [data-page]')];
  const daPagina = (entrada: HTMLElement) => entrada.dataset.page !== undefined;
  const mudadas = emOrdem.filter(
    (entrada) => daPagina(entrada) && entrada.matches('[aria-disabled]') !== (motivoDe(entrada.dataset.page!) !== ''),
  );
  if (!mudadas.length) return;
  for (const entrada of mudadas) trancar(entrada, motivoDe(entrada.dataset.page!));
  const foco = document.activeElement as HTMLElement;
  const trancadas = emOrdem.filter((entrada) => entrada.matches('[aria-disabled]'));
  const grupo = menu.querySelector('details') ?? el('details');
  const resumo = el('summary');
  resumo.append(icone(Lock), el('span', `Sem acesso (${trancadas.length})`, 'nome'));
  resumo.title = 'Sem acesso';
  grupo.replaceChildren(resumo, ...trancadas);
  grupo.hidden = !trancadas.length;
  menu.lastElementChild!.before(...emOrdem.filter((entrada) => !trancadas.includes(entrada)), grupo);
  if (menu.contains(foco)) foco.focus();
}

/** Who is signed in, and the way out. */
function menuDaConta(conta: Conta): HTMLElement {
  const opcoes = el('div');
  opcoes.id = 'opcoesPerfil';
  const identidade = el('p', 'Conta conectada');
  identidade.id = 'perfilUsuario';
  const sair = btn('', encerrar, 'small');
  sair.id = 'sairDaConta';
  sair.append(icone(LogOut), 'Sair da conta');
  opcoes.append(identidade, sair);
  const menu = criarMenu('Minha conta', opcoes);
  menu.caixa.id = 'menuPerfil';

  conta
    .identidade()
    .then((quem) => {
      identidade.textContent = quem || 'Conta do escritório';
    })
    .catch(() => undefined);

  async function encerrar(): Promise<void> {
    if (!(await podeSair(true))) return;
    sair.disabled = true;
    try {
      await conta.sair();
      location.replace('index.html');
    } catch (erro) {
      sair.disabled = false;
      menu.fechar();
      toast(`Não foi possível encerrar a sessão: ${mensagemDe(erro)}`, true);
    }
  }
  return menu.caixa;
}
