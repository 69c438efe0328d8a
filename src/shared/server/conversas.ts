import { evento, livre, servidor } from '../pedidos.js';

/** The chat of an office that lives on a server. */

export interface Colega {
  id: string;
  nome: string;
  email: string;
}

export interface Participante extends Colega {
  ultimaLidaSeq: number;
}

export interface MensagemChat {
  /** Rises over all conversations; what pages and read marks go by. */
  seq: number;
  texto: string;
  em: string;
  autorId: string;
}

/** Beyond that, nobody reads how many messages wait: they are counted anew after each one. */
export const MAIS_CONTADAS = 99;

export interface ConversaChat {
  id: string;
  tipo: 'individual' | 'grupo';
  titulo: string;
  participantes: readonly Participante[];
  ultimaMensagem: MensagemChat | null;
  /** One more than `MAIS_CONTADAS` stands for all that are more. */
  naoLidas: number;
}

export interface PaginaDaConversa {
  conversa: Pick<ConversaChat, 'id' | 'tipo' | 'titulo' | 'participantes'>;
  /** Oldest first. */
  mensagens: readonly MensagemChat[];
  maisAntigas: boolean;
}

/** What the server tells open clients: who did what where, never a word of what was written. */
export type EventoDoServidor =
  | { tipo: 'conversa'; escritorioId: string; conversaId: string }
  | { tipo: 'mensagem'; escritorioId: string; conversaId: string; seq: number; autorId: string }
  | { tipo: 'leitura'; escritorioId: string; conversaId: string; usuarioId: string; ultimaLidaSeq: number };
/** The core adds when the connection begins and ends: what happened in between must be read again. */
export type EventoChat = EventoDoServidor | { tipo: 'reconectado' | 'desconectado' };

export const pedidosDoChat = {
  operacionalChatEquipe: servidor<() => { colaboradores: readonly Colega[] }>(
    'operacional:chat:equipe',
    'GET chat/equipe',
  ),
  operacionalChatConversas: servidor<() => { conversas: readonly ConversaChat[] }>(
    'operacional:chat:conversas',
    'GET chat/conversas',
  ),
  operacionalChatCriar: servidor<
    (
      dados: { tipo: ConversaChat['tipo']; titulo?: string; participantes: readonly string[] },
      chave?: string,
    ) => {
      conversaId: string;
      reutilizada: boolean;
    }
  >('operacional:chat:criar', 'POST chat/conversas'),
  operacionalChatEnviar: servidor<
    (id: string, dados: { texto: string; chaveCliente?: string }) => { mensagem: MensagemChat }
  >('operacional:chat:enviar', 'POST chat/conversas/{}/mensagens'),
  operacionalChatLer: servidor<(id: string, seq: number) => { ultimaLidaSeq: number }>(
    'operacional:chat:ler',
    'POST chat/conversas/{}/leitura',
    { campos: ['seq'] },
  ),
};

/** The core builds the query of a page of messages, and holds the one stream of events. */
export const pedidosDoFluxo = {
  operacionalChatMensagens: livre<(id: string, antes?: number) => PaginaDaConversa>('operacional:chat:mensagens'),
  operacionalChatEscutar: livre<() => { conectando: true }>('operacional:chat:escutar'),
  operacionalChatParar: livre<() => { parado: true }>('operacional:chat:parar'),
};

export const eventosDoChat = {
  operacionalChatAoEvento: evento<EventoChat>('operacional:chat:evento'),
};
