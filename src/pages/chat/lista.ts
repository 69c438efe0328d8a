import { Users } from 'lucide';
import { diaDoCarimbo, hoje } from '../../shared/datas.js';
import type { ConversaChat } from '../../shared/server/conversas.js';
import { btn, el, vazio } from '../base/elementos.js';
import { ate99, fmtDate } from '../base/formatos.js';
import { icone } from '../base/icones.js';
import { redesenhar, redesenharJa } from '../base/listas-em-uso.js';
import { aEnviar } from './a-enviar.js';
import { chat, eu } from './estado.js';

const HORA = new Intl.DateTimeFormat('pt-BR', { hour: '2-digit', minute: '2-digit' });
const quando = (em: string): string =>
  diaDoCarimbo(em) === hoje() ? HORA.format(new Date(em)) : fmtDate(diaDoCarimbo(em)).slice(0, 5);

const iniciais = (nome: string): string => {
  const palavras = nome.split(/\s+/).filter(Boolean);
  return [palavras[0], palavras.length > 1 ? palavras.at(-1) : ''].map((palavra) => [...(palavra ?? '')][0]).join('');
};

/** What was said last, or that something of one's own is still here. */
function previa({ id, tipo, ultimaMensagem, participantes }: ConversaChat): string {
  if (aEnviar(id).some(({ enviando }) => !enviando)) return 'Mensagem não enviada';
  if (!ultimaMensagem) return 'Nenhuma mensagem ainda';
  const { autorId, texto } = ultimaMensagem;
  if (autorId === eu()) return `Você: ${texto}`;
  const autor = tipo === 'grupo' && participantes.find((participante) => participante.id === autorId)?.nome;
  return autor ? `${autor.split(' ')[0]}: ${texto}` : texto;
}

function criarItem(conversa: ConversaChat, abrir: (id: string) => void) {
  const { id, tipo, titulo } = conversa;
  const botao = btn('', () => abrir(id), '');
  botao.className = 'item';
  botao.dataset.id = id;
  const figura = el('span', undefined, 'figura');
  figura.ariaHidden = 'true';
  figura.append(tipo === 'grupo' ? icone(Users) : iniciais(titulo).toUpperCase());
  const hora = el('small');
  const texto = el('span', undefined, 'ultima');
  const contador = el('span', undefined, 'conta');
  botao.title = titulo;
  botao.append(figura, el('b', titulo), hora, texto, contador);
  return {
    botao,
    pintar(atual: ConversaChat, aberta: string): void {
      const { naoLidas, ultimaMensagem } = atual;
      botao.ariaCurrent = id === aberta ? 'true' : null;
      botao.tabIndex = id === aberta ? 0 : -1;
      hora.textContent = ultimaMensagem && quando(ultimaMensagem.em);
      texto.textContent = previa(atual);
      const quantas = ate99(naoLidas);
      contador.textContent = quantas;
      contador.ariaLabel = `${quantas} ${naoLidas === 1 ? 'não lida' : 'não lidas'}`;
      contador.hidden = !naoLidas;
    },
  };
}

/** The conversation that was written in last comes first, wherever it stands on the server. */
const porUltima = (a: ConversaChat, b: ConversaChat): number =>
  (b.ultimaMensagem?.seq ?? 0) - (a.ultimaMensagem?.seq ?? 0);

interface Lista {
  caixa: HTMLElement;
  /** Brings the list up to date, and marks the conversation that is open. */
  desenhar(aberta: string): void;
}

export function criarLista(abrir: (id: string) => void): Lista {
  const caixa = el('div', undefined, 'itens');
  caixa.dataset.lista = '';
  const itens = new Map<string, ReturnType<typeof criarItem>>();
  /** In their order, which may change again while it waits to be drawn. */
  let botoes: readonly HTMLElement[] = [];

  function desenhar(aberta: string): void {
    botoes = chat.conversas.toSorted(porUltima).map((conversa) => {
      const item = itens.get(conversa.id) ?? criarItem(conversa, abrir);
      itens.set(conversa.id, item);
      item.pintar(conversa, aberta);
      return item.botao;
    });
    if (!botoes.length) caixa.replaceChildren(vazio('Nenhuma conversa ainda.'));
    // Buttons that stay in their places keep the focus, and the click that is under way.
    if (botoes.some((botao, indice) => caixa.children[indice] !== botao)) {
      // The one that was just begun is open already.
      const nova = botoes.some((botao) => botao.ariaCurrent && !caixa.contains(botao));
      (nova ? redesenharJa : redesenhar)(caixa, () => caixa.replaceChildren(...botoes));
    }
    const [primeiro] = botoes;
    if (primeiro && botoes.every(({ tabIndex }) => tabIndex < 0)) primeiro.tabIndex = 0;
  }

  // One stop of the Tab key for the whole list; the arrows go through it.
  caixa.addEventListener('keydown', (evento) => {
    const foco = document.activeElement;
    const vizinho = { ArrowUp: foco?.previousElementSibling, ArrowDown: foco?.nextElementSibling }[evento.key];
    if (!(vizinho instanceof HTMLElement)) return;
    evento.preventDefault();
    vizinho.focus();
  });
  return { caixa, desenhar };
}
