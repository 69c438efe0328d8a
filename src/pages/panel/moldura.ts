import { Cloud, type IconNode, LogOut } from 'lucide';
import type { Aviso } from '../../shared/escritorio.js';
import { mensagemDe } from '../../shared/texto.js';
import { $, btn, el } from '../base/elementos.js';
import { icone } from '../base/icones.js';
import { toast } from '../base/mensagens.js';
import { criarMenu } from '../base/menu.js';
import { estado } from './estado.js';
import type { ChavePagina, Pagina } from './paginas.js';

type Paginas = Readonly<Record<ChavePagina, Pagina>>;

/** Handed in, since the pages themselves stand inside this frame. */
let paginas = {} as Paginas;

export const pagina = (chave: ChavePagina): Pagina => paginas[chave];
export const ePagina = (chave: string | null): chave is ChavePagina => chave !== null && Object.hasOwn(paginas, chave);

/** The frame around every page behind the sign-in: the menu with its greeting and counter, and the account. */
export function montarMoldura(todas: Paginas): void {
  paginas = todas;
  const menu = $('menu')!;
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
  menu.append(logo, saudacao);

  let secao = '';
  for (const chave of Object.keys(paginas) as ChavePagina[]) {
    if (pagina(chave).secao !== secao) {
      secao = pagina(chave).secao;
      menu.append(el('h2', secao));
    }
    menu.append(entrada(chave));
  }
  const integracoes = botaoDoMenu(Cloud, 'Integrações (laboratório)');
  integracoes.id = 'configurarIntegracoesLab';
  integracoes.addEventListener('click', () =>
    import('../documents/integracoes-config-ui.js').then(({ abrirIntegracoes }) => abrirIntegracoes()),
  );
  menu.append(integracoes, el('p', 'Vestorin • Gestão Jurídica', 'rodape'));
  document.querySelector('main')!.prepend(criarTopo());
}

/** The head of the page: the way back above its name, its tools beside it, the account at the end. */
function criarTopo(): HTMLElement {
  const topo = el('header', undefined, 'topo');
  const voltar = el('a');
  voltar.id = 'voltar';
  voltar.hidden = true;
  const titulo = el('h1');
  titulo.id = 'tituloPagina';
  titulo.tabIndex = -1;
  const subtitulo = el('p');
  subtitulo.id = 'subtitulo';
  const nomes = el('div');
  nomes.append(titulo, subtitulo);
  topo.append(voltar, nomes, menuDaConta());
  return topo;
}

interface CaminhoDeVolta {
  rotulo: string;
  endereco: string;
  /** Goes back without leaving the document. */
  acao?: () => void;
}

/** Says whom or what the page is about, and where its user came from. */
export function intitular(titulo: string, subtitulo: string | Node, volta?: CaminhoDeVolta): void {
  $('tituloPagina')!.textContent = titulo;
  $('subtitulo')!.replaceChildren(subtitulo);
  const voltar = $<HTMLAnchorElement>('voltar')!;
  voltar.hidden = !volta;
  voltar.textContent = `← ${volta?.rotulo}`;
  voltar.href = volta?.endereco ?? '';
  voltar.onclick = (evento) => {
    if (!volta?.acao) return;
    evento.preventDefault();
    volta.acao();
  };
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

function entrada(chave: ChavePagina): HTMLElement {
  const { icone: desenho, rotulo, marca } = pagina(chave);
  const botao = botaoDoMenu(desenho, rotulo);
  botao.dataset.page = chave;
  if (marca) botao.append(el('small', marca, 'nome'));
  if (chave === 'notificacoes') {
    const contador = el('span', undefined, 'conta');
    contador.id = 'contadorAvisos';
    contador.hidden = true;
    botao.append(contador);
  }
  return botao;
}

export function aoEscolherNoMenu(ir: (chave: ChavePagina) => void): void {
  $('menu')!.addEventListener('click', ({ target }) => {
    const chave = (target as Element).closest<HTMLElement>('[data-page]')?.dataset.page ?? null;
    if (ePagina(chave)) ir(chave);
  });
}

export function marcarNoMenu(chave: ChavePagina): void {
  for (const botao of document.querySelectorAll<HTMLElement>('#menu [data-page]')) {
    if (botao.dataset.page !== chave) botao.removeAttribute('aria-current');
    else {
      botao.setAttribute('aria-current', 'page');
      botao.scrollIntoView({ block: 'nearest' });
    }
  }
}

/** Greets whoever is signed in, and counts the notices of the chosen collaborator. */
export async function atualizarMoldura(): Promise<void> {
  const [config, colaboradores] = await Promise.all([
    vestorin.obterConfiguracao(),
    vestorin.listarRegistros('colaboradores'),
  ]).catch(() => []);
  if (!config || !colaboradores) return;
  const [primeiroNome] = config.nomePerfil.trim().split(/\s+/);
  $('saudacaoPerfil')!.textContent = primeiroNome ? `Olá, ${primeiroNome}` : 'Olá!';
  if (!colaboradores.some(({ id }) => id === estado.perfilId)) estado.perfilId = colaboradores[0]?.id ?? '';
  atualizarContadorAvisos(estado.perfilId ? await vestorin.listarAvisos(estado.perfilId).catch(() => []) : []);
}

/** How many of these notices are still unread, in the menu. */
export function atualizarContadorAvisos(avisos: readonly Aviso[]): void {
  const contador = $('contadorAvisos')!;
  const naoLidos = avisos.filter(({ lida }) => lida !== true).length;
  contador.textContent = naoLidos ? String(naoLidos) : '';
  contador.hidden = !naoLidos;
}

/** Who is signed in, and the way out. */
function menuDaConta(): HTMLElement {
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

  vestorin
    .statusLocal()
    .then(({ email }) => {
      identidade.textContent = email || 'Conta do escritório';
    })
    .catch(() => undefined);

  async function encerrar(): Promise<void> {
    sair.disabled = true;
    try {
      await vestorin.sairLocal();
      location.replace('index.html');
    } catch (erro) {
      sair.disabled = false;
      menu.fechar();
      toast(`Não foi possível encerrar a sessão: ${mensagemDe(erro)}`, true);
    }
  }
  return menu.caixa;
}
