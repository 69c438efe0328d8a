import type { ConversaChat, MensagemChat } from '../../shared/server/conversas.js';
import { contarNoMenu } from '../base/moldura.js';
import { umaPorVez } from '../base/uma-por-vez.js';
import { sessao } from '../server-mode/sessao.js';

/** What the panel knows of the chat, whatever page is open. */
export const chat: {
  conversas: readonly ConversaChat[];
  /** Whether news arrives by itself. */
  conexao: 'conectando' | 'conectado' | 'reconectando';
} = { conversas: [], conexao: 'conectando' };

export const eu = (): string => sessao.atual.usuario?.id ?? '';

interface Enviada {
  conversaId: string;
  mensagem: MensagemChat;
}
type Ouvinte = (enviada?: Enviada) => void;
const ouvintes = new Set<Ouvinte>();

/** Runs something at each change of what stands above, or of what waits to be sent, until `saida`. */
export function aoMudar(ouvinte: Ouvinte, saida: AbortSignal): void {
  ouvintes.add(ouvinte);
  saida.addEventListener('abort', () => ouvintes.delete(ouvinte));
}

export function mudou(enviada?: Enviada): void {
  for (const ouvinte of ouvintes) ouvinte(enviada);
}

/** Reads the conversations again and counts what hasn't been read. */
export const atualizarConversas = umaPorVez(async () => {
  const { conversas } = await vestorin.operacionalChatConversas();
  chat.conversas = conversas;
  contarNoMenu(
    'chatUnread',
    conversas.reduce((soma, { naoLidas }) => soma + naoLidas, 0),
  );
  mudou();
});
