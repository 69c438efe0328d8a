import { mensagemDe } from '../../shared/texto.js';
import { $, card, el } from '../base/elementos.js';
import { esconderAviso, toast } from '../base/mensagens.js';
import { intitular, marcarNoMenu } from '../base/moldura.js';
import { type ChaveDoServidor, ePaginaDoServidor, paginaDoServidor, podeAbrir } from './paginas.js';
import { sessao } from './sessao.js';

/** The page on show; only navigation sets it. */
export const aberta: { chave: ChaveDoServidor } = { chave: 'dashboard' };

let navegacoes = 0;
let saida = new AbortController();

/** Whom the server no longer knows begins at the sign-in page. */
function sair(): void {
  location.replace('index.html');
}

function semAcesso(): HTMLElement {
  const quadro = card('Acesso não autorizado');
  const texto =
    'Você não possui permissão para acessar esta função. Solicite ao gerente do escritório a liberação em Colaboradores.';
  quadro.append(el('p', texto));
  return quadro;
}

/**
 * Shows a page. Each one draws into an area of its own, so that a late answer draws where nobody looks; of several
 * calls at once only the last one counts.
 */
export async function navegar(pedida: string): Promise<void> {
  const navegacao = ++navegacoes;
  const chave = ePaginaDoServidor(pedida) ? pedida : 'dashboard';
  const atual = await vestorin.operacionalStatus();
  if (navegacao !== navegacoes) return;
  if (!atual.usuario || !atual.ativado) return sair();
  sessao.atual = atual;
  aberta.chave = chave;
  saida.abort();
  saida = new AbortController();
  esconderAviso();
  const { titulo, subtitulo, carregar } = paginaDoServidor(chave);
  marcarNoMenu(chave);
  intitular(titulo, subtitulo);
  history.replaceState(null, '', `painel.html?modulo=${encodeURIComponent(chave)}`);
  const area = el('div', undefined, 'area');
  $('conteudo')!.replaceChildren(area);
  if (!podeAbrir(chave)) return area.append(semAcesso());
  const minha = saida.signal;
  try {
    const desenhar = await carregar?.();
    if (!minha.aborted) await desenhar?.(area, minha);
  } catch (erro) {
    // The failure of a page that was left says nothing about this one.
    if (!minha.aborted) toast(mensagemDe(erro), true);
  }
}
