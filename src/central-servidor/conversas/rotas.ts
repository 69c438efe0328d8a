/*
 * Binds the chat requests to the functions of `conversas.js`, which get the database, the token
 * and the body. The three writes store first and then publish to the `participantes` that the same
 * call returned, so a write that throws announces nothing. `chat/eventos` hands its response to
 * the same `conversas` object that publishes.
 */
import { rota } from '../central.js';
import { criar, enviar, historico, listar, listarEquipe, marcarLido } from './conversas.js';

/** Whoever takes part in a conversation is told of what happens there, its author included: he may have other windows. */
export const rotasDeConversas = [
  rota('GET chat/equipe', ({ db }, { token }) => ({ colaboradores: listarEquipe(db, token) })),
  rota('GET chat/conversas', ({ db }, { token }) => ({ conversas: listar(db, token) })),
  rota(
    'POST chat/conversas',
    ({ db, conversas }, { token, corpo }) => {
      const { reutilizada, conversaId, escritorioId, participantes } = criar(db, token, corpo);
      conversas.publicar({ tipo: 'conversa', escritorioId, conversaId }, participantes);
      return { conversaId, reutilizada };
    },
    { status: 201 },
  ),
  rota('GET chat/conversas/{id}', ({ db }, { token, em, antes }) => historico(db, token, em.id, { antes })),
  rota(
    'POST chat/conversas/{id}/mensagens',
    ({ db, conversas }, { token, em, corpo }) => {
      const { mensagem, conversaId, escritorioId, participantes } = enviar(db, token, em.id, corpo);
      // The event carries only the place and the author of the message; the message itself goes
      // back in the answer to its sender.
      const { seq, autorId } = mensagem;
      conversas.publicar({ tipo: 'mensagem', escritorioId, conversaId, seq, autorId }, participantes);
      return { mensagem };
    },
    { status: 201 },
  ),
  rota('POST chat/conversas/{id}/leitura', ({ db, conversas }, { token, em, corpo }) => {
    // The participants are taken out here because the rest is spread into the event: they are its
    // addressees, not its content.
    const { participantes, ...leitura } = marcarLido(db, token, em.id, corpo.seq);
    conversas.publicar({ tipo: 'leitura', ...leitura }, participantes);
    return { ultimaLidaSeq: leitura.ultimaLidaSeq };
  }),
  rota('GET chat/eventos', ({ conversas }, { token, resposta }) => conversas.abrir(resposta, token)),
];
