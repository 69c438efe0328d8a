import { Plus, Users } from 'lucide';
import type { ConversaChat } from '../../shared/conversas.js';
import { diaDoCarimbo, hoje } from '../../shared/datas.js';
import { btn, el, vazio } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { icone } from '../base/icones.js';
import { tentar } from '../base/mensagens.js';
import { aEnviar } from './a-enviar.js';
import { mudo, silenciar } from './aviso-sonoro.js';
import { criarConversa } from './conversa.js';
import { aoMudar, atualizarConversas, chat, eu } from './estado.js';
import { criarConversaNova } from './nova-conversa.js';

const CONEXOES = {
  conectando: '● Conectando ao servidor…',
  conectado: '● Tempo real conectado',
  reconectando: '● Reconectando mensagens…',
};

/** The conversation that was open last: whoever comes back to the page goes on there. */
let aberta = '';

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
    pintar(atual: ConversaChat): void {
      const { naoLidas, ultimaMensagem } = atual;
      botao.ariaCurrent = id === aberta ? 'true' : null;
      botao.tabIndex = id === aberta ? 0 : -1;
      hora.textContent = ultimaMensagem && quando(ultimaMensagem.em);
      texto.textContent = previa(atual);
      contador.textContent = naoLidas ? String(naoLidas) : '';
      contador.ariaLabel = `${naoLidas} não lidas`;
      contador.hidden = !naoLidas;
    },
  };
}

/** The conversation that was written in last comes first, wherever it stands on the server. */
const porUltima = (a: ConversaChat, b: ConversaChat): number =>
  (b.ultimaMensagem?.seq ?? 0) - (a.ultimaMensagem?.seq ?? 0);

export async function renderChat(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const itens = new Map<string, ReturnType<typeof criarItem>>();
  let fechar = new AbortController();

  const conexao = el('p', undefined, 'conexao');
  conexao.setAttribute('role', 'status');
  const lista = el('div', undefined, 'itens');
  const nova = btn('Nova conversa / grupo', () => tentar(() => criarConversaNova(abrirCriada)), '');
  nova.prepend(icone(Plus));
  const som = el('input');
  som.type = 'checkbox';
  som.checked = mudo();
  som.addEventListener('change', () => silenciar(som.checked));
  const semSom = el('label', undefined, 'marcar');
  semSom.append(som, 'Silenciar aviso sonoro');
  const lado = el('section', undefined, 'conversas');
  lado.append(el('h2', 'Conversas'), nova, lista, semSom, conexao);

  const convite = el('section', undefined, 'conversa');
  const boasVindas = vazio('');
  boasVindas.append(
    el('strong', 'Mensagens internas do escritório'),
    el(
      'p',
      'Converse apenas com colegas ativos do seu escritório. Conversas individuais e grupos são privadas dos participantes. Sem anexos ou vínculo a processos.',
    ),
    el('p', 'Selecione uma conversa ou crie um grupo para começar.'),
  );
  convite.append(boasVindas);
  const quadro = el('div', undefined, 'card chat');
  quadro.append(lado, convite);

  function abrir(id: string): void {
    const conversa = chat.conversas.find((existente) => existente.id === id);
    if (!conversa) return;
    aberta = id;
    fechar.abort();
    fechar = new AbortController();
    quadro.lastElementChild!.replaceWith(criarConversa(conversa, fechar.signal));
    desenhar();
    itens.get(id)?.botao.scrollIntoView({ block: 'nearest' });
    quadro.querySelector('textarea')!.focus();
  }
  async function abrirCriada(id: string): Promise<void> {
    await atualizarConversas();
    abrir(id);
  }

  function desenhar(): void {
    conexao.textContent = CONEXOES[chat.conexao];
    conexao.classList.toggle('bom', chat.conexao === 'conectado');
    const botoes = chat.conversas.toSorted(porUltima).map((conversa) => {
      const item = itens.get(conversa.id) ?? criarItem(conversa, abrir);
      itens.set(conversa.id, item);
      item.pintar(conversa);
      return item.botao;
    });
    if (!botoes.length) lista.replaceChildren(vazio('Nenhuma conversa criada.'));
    // Buttons that stay in their places keep the focus, and the click that is under way.
    if (botoes.some((botao, indice) => lista.children[indice] !== botao)) {
      const foco = document.activeElement;
      lista.replaceChildren(...botoes);
      if (foco instanceof HTMLElement && lista.contains(foco)) foco.focus();
    }
    const [primeiro] = botoes;
    if (primeiro && botoes.every(({ tabIndex }) => tabIndex < 0)) primeiro.tabIndex = 0;
  }
  // One stop of the Tab key for the whole list; the arrows go through it.
  lista.addEventListener('keydown', (evento) => {
    const passo = { ArrowUp: 'previousElementSibling', ArrowDown: 'nextElementSibling' }[evento.key];
    if (!passo) return;
    evento.preventDefault();
    const vizinho = document.activeElement?.[passo as 'nextElementSibling'];
    if (vizinho instanceof HTMLElement) vizinho.focus();
  });

  await atualizarConversas();
  if (saida.aborted) return;
  saida.addEventListener('abort', () => fechar.abort());
  aoMudar(desenhar, saida);
  area.append(quadro);
  desenhar();
  abrir(aberta);
}
