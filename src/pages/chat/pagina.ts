/*
 * Draws the chat page: the list of conversations and, beside it, an invitation or the one that is
 * open. Changes of the shared state run `atualizar`, which repaints the list and the connection
 * line, while `abrir` swaps the conversation. `aberta` outlives the page; `fechar` belongs to one
 * drawing of it and ends what the shown conversation listens to.
 */
import { Plus } from 'lucide';
import { btn, caixaDeMarcar, el, vazio } from '../base/elementos.js';
import { icone } from '../base/icones.js';
import { ocupar } from '../base/mensagens.js';
import { aoVirarODia } from '../base/virada-do-dia.js';
import { mudo, silenciar } from './aviso-sonoro.js';
import { criarConversa } from './conversa.js';
import { aoMudar, atualizarConversas, chat } from './estado.js';
import { criarLista } from './lista.js';
import { criarConversaNova } from './nova-conversa.js';

const CONEXOES = {
  conectando: '● Conectando…',
  conectado: '● Conectado',
  reconectando: '● Reconectando…',
};
const PRIVACIDADE = 'Só os participantes leem.';

/** The conversation that was open last: whoever comes back to the page goes on there. */
let aberta = '';

function criarConvite(): HTMLElement {
  const convite = vazio('');
  convite.append(
    el('strong', 'Conversas do escritório'),
    el('p', PRIVACIDADE),
    el('p', 'Escolha uma conversa ou comece outra.'),
  );
  const lugar = el('section', undefined, 'conversa');
  lugar.append(convite);
  return lugar;
}

function criarEscolhaDoSom(): HTMLElement {
  const { caixa: marca, rotulo } = caixaDeMarcar('Sem som', mudo());
  marca.addEventListener('change', () => silenciar(marca.checked));
  return rotulo;
}

export async function renderChat(area: HTMLElement, saida: AbortSignal): Promise<void> {
  let fechar = new AbortController();
  const { caixa, desenhar } = criarLista(abrir);
  const nova = btn('Nova conversa', () => ocupar(nova, () => criarConversaNova(abrirCriada)), '');
  nova.prepend(icone(Plus));
  const conexao = el('p', undefined, 'conexao');
  conexao.setAttribute('role', 'status');
  const conversas = el('section', undefined, 'conversas');
  conversas.append(el('h2', 'Conversas'), nova, caixa, criarEscolhaDoSom(), conexao);
  const quadro = el('div', undefined, 'card chat');
  quadro.append(conversas, criarConvite());

  function abrir(id: string): void {
    const conversa = chat.conversas.find((existente) => existente.id === id);
    // An id that isn't in the loaded list changes nothing, so the invitation stays.
    if (!conversa) return;
    aberta = id;
    // Without this the replaced conversation would go on reacting to events. An aborted controller
    // stays aborted, hence a new one for each conversation.
    fechar.abort();
    fechar = new AbortController();
    quadro.lastElementChild!.replaceWith(criarConversa(conversa, fechar.signal));
    // Marks the entry as current, which the next query relies on.
    atualizar();
    caixa.querySelector('[aria-current]')!.scrollIntoView({ block: 'nearest' });
    quadro.querySelector('textarea')!.focus();
  }
  async function abrirCriada(id: string): Promise<void> {
    // `abrir` finds only what is in `chat.conversas`, so the new conversation has to be read
    // first.
    await atualizarConversas();
    abrir(id);
  }
  function atualizar(): void {
    conexao.textContent = CONEXOES[chat.conexao];
    conexao.classList.toggle('bom', chat.conexao === 'conectado');
    desenhar(aberta);
  }

  await atualizarConversas();
  // The page may have been left during the wait.
  if (saida.aborted) return;
  // Looks `fechar` up when the page ends, since `abrir` keeps replacing it.
  saida.addEventListener('abort', () => fechar.abort());
  aoMudar(atualizar, saida);
  aoVirarODia(atualizar, saida);
  // Has to precede `abrir`: a field outside the document takes no focus.
  area.append(quadro);
  atualizar();
  abrir(aberta);
}
