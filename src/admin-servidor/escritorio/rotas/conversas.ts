/*
 * Serves the office chat. Each write changes the state, saves it and then publishes an event to
 * the participants, whose streams are opened by the events row with the raw response and the
 * token.
 */
import { rota } from '../../local.js';
import { criar, enviar, equipe, historico, ler, listar } from '../conversas.js';

/** Whoever takes part in a conversation is told of what happens there, its author included: he may have other windows. */
export const rotasDeConversas = [
  rota('GET chat/equipe', ({ estado }, conta) => ({ colaboradores: equipe(estado, conta) })),
  rota('GET chat/conversas', ({ estado }, conta) => ({ conversas: listar(estado, conta) })),
  rota(
    'POST chat/conversas',
    ({ estado, salvar, conversas }, conta, { corpo }) => {
      const { reutilizada, conversaId, escritorioId, participantes } = criar(estado, conta, corpo);
      salvar();
      // Published for a reused conversation as well as for a new one.
      conversas.publicar({ tipo: 'conversa', escritorioId, conversaId }, participantes);
      return { conversaId, reutilizada };
    },
    { status: 201 },
  ),
  rota('GET chat/conversas/{id}', ({ estado }, conta, { em, antes }) => historico(estado, conta, em.id, antes)),
  rota(
    'POST chat/conversas/{id}/mensagens',
    ({ estado, salvar, conversas }, conta, { em, corpo }) => {
      const { mensagem, conversaId, escritorioId, participantes } = enviar(estado, conta, em.id, corpo);
      // The save comes before the event: whoever reads again on hearing of it must find the
      // message, and one that couldn't be written must not be announced.
      salvar();
      const { seq, autorId } = mensagem;
      // The event carries the number and the author, not the text.
      conversas.publicar({ tipo: 'mensagem', escritorioId, conversaId, seq, autorId }, participantes);
      return { mensagem };
    },
    { status: 201 },
  ),
  rota('POST chat/conversas/{id}/leitura', ({ estado, salvar, conversas }, conta, { em, corpo }) => {
    // The participants are split off because they are the recipients, not a part of the event.
    const { participantes, ...leitura } = ler(estado, conta, em.id, corpo.seq);
    salvar();
    conversas.publicar({ tipo: 'leitura', ...leitura }, participantes);
    return { ultimaLidaSeq: leitura.ultimaLidaSeq };
  }),
  rota('GET chat/eventos', ({ conversas }, _conta, { token, resposta }) => conversas.abrir(resposta, token)),
];
