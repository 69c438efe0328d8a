/*
 * Stores the conversations and messages of all offices in one section of the state and answers for
 * one caller at a time. Each access starts from his current office and the conversations he takes
 * part in; whatever lies outside is treated as missing. One counter numbers the messages of all
 * conversations, and they are appended in that order, so the last element is the latest, and
 * order, pages and read marks all rest on `seq`. Writes return whom to tell, and the event streams
 * are kept apart from the storing.
 */
import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { ehIdentificador, PAGINA, PREVIA, textoDaMensagem } from '../../contracts/conversas.js';
import { criarFluxos } from '../../http/fluxos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type {
  Colega,
  ConversaChat,
  EventoDoServidor,
  MensagemChat,
  PaginaDaConversa,
} from '../../shared/server/conversas.js';
import { comoTexto } from '../../shared/texto.js';
import type { ContaOperacional, ConversaGuardada, EstadoAdministrativo, MensagemGuardada } from '../estado.js';
import { exigirMembro, membroAtivo } from './membros.js';

/** The chat of an office on one computer: the same conversations as on the central server, in the state's section. */

type EstadoDoChat = EstadoAdministrativo['chat003'];

/**
 * Returns the state's own object, so callers change the state through it. A counter that isn't a
 * safe integer is refused as well, because message numbers are drawn from it.
 */
export function init(estado: EstadoAdministrativo): EstadoDoChat {
  estado.chat003 ??= { conversas: [], mensagens: [], sequencia: 0 };
  const { conversas, mensagens, sequencia } = estado.chat003;
  if (!Array.isArray(conversas) || !Array.isArray(mensagens) || !Number.isSafeInteger(sequencia)) {
    erro('Base local de chat inválida', 500);
  }
  return estado.chat003;
}

/** What a write answers besides: whom to tell about it. */
interface Destino {
  conversaId: string;
  escritorioId: string;
  participantes: readonly string[];
}

const destino = ({ id, escritorioId, participantes }: ConversaGuardada): Destino => ({
  conversaId: id,
  escritorioId,
  participantes: participantes.map((participante) => participante.id),
});

/**
 * Leaves out the sender's key and the conversation's id.
 */
const naTela = ({ seq, texto, em, autorId }: MensagemGuardada): MensagemChat => ({ seq, texto, em, autorId });

const participantesDe = ({ operacional }: EstadoAdministrativo, { participantes }: ConversaGuardada) =>
  participantes.map(({ id, ultimaLidaSeq }) => {
    const { nome = 'Colaborador', email = '' } = operacional.usuarios.find((conta) => conta.id === id) ?? {};
    return { id, nome, email, ultimaLidaSeq };
  });

/** The conversations of the caller's office in which he takes part. */
function conversasDe(estado: EstadoAdministrativo, conta: ContaOperacional): ConversaGuardada[] {
  const { escritorio } = exigirMembro(estado, conta);
  return init(estado).conversas.filter(
    ({ escritorioId, participantes }) =>
      escritorioId === escritorio.id && participantes.some(({ id }) => id === conta.id),
  );
}

/**
 * The same 404 covers a missing conversation and one the caller takes no part in.
 */
const conversa = (estado: EstadoAdministrativo, conta: ContaOperacional, id: string): ConversaGuardada =>
  conversasDe(estado, conta).find((existente) => existente.id === id) ?? erro('Esta conversa não existe mais', 404);

/** The colleagues among whom participants are chosen. */
export function equipe(estado: EstadoAdministrativo, conta: ContaOperacional): Colega[] {
  const { escritorio } = exigirMembro(estado, conta);
  return estado.operacional.usuarios
    .filter((outra) => outra.id !== conta.id && membroAtivo(estado, outra)?.escritorio.id === escritorio.id)
    .map(({ id, nome, email }) => ({ id, nome, email }));
}

/**
 * Checks the list as sent: 1 to 49 different ids, each of an active member of this office. One
 * wrong id refuses the whole list.
 */
function membros(estado: EstadoAdministrativo, lista: unknown, escritorioId: string): string[] {
  if (!Array.isArray(lista) || !lista.length || lista.length > 49 || new Set(lista).size !== lista.length) {
    erro('Participantes inválidos');
  }
  return lista.map((id) => {
    if (!ehIdentificador(id)) erro('Participante inválido');
    const conta = estado.operacional.usuarios.find((existente) => existente.id === id);
    if (!conta || membroAtivo(estado, conta)?.escritorio.id !== escritorioId) {
      erro('Escolha só colegas do escritório', 403);
    }
    return id;
  });
}

/**
 * For two people there is one conversation: asking for it again returns the existing one with
 * `reutilizada` set. Groups are created anew each time, even with the same people and title.
 */
export function criar(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  corpo: Readonly<Record<string, unknown>>,
): Destino & { reutilizada: boolean } {
  const { escritorio } = exigirMembro(estado, conta);
  const { tipo } = corpo;
  if (tipo !== 'individual' && tipo !== 'grupo') erro('Escolha com quem conversar');
  // The caller may name himself; he is taken out here and put back as the first participant below.
  // A group of himself and one colleague thus counts one other and is refused.
  const outros = membros(estado, corpo.participantes, escritorio.id).filter((id) => id !== conta.id);
  const individual = tipo === 'individual';
  if (individual ? outros.length !== 1 : outros.length < 2) erro('Escolha ao menos dois colegas para o grupo');
  // A conversation of two stores no title, since each side sees the other's name.
  const titulo = individual ? '' : comoTexto(corpo.titulo).trim();
  if (!individual && (titulo.length < 3 || titulo.length > 100))
    erro('Informe o nome do grupo, com 3 a 100 caracteres.');

  // `conversasDe` already ensures that the caller takes part, so only the other person has to be
  // compared.
  const existente =
    individual &&
    conversasDe(estado, conta).find(
      (outra) => outra.tipo === 'individual' && outra.participantes.some(({ id }) => id === outros[0]),
    );
  if (existente) return { ...destino(existente), reutilizada: true };
  const nova: ConversaGuardada = {
    id: randomUUID(),
    escritorioId: escritorio.id,
    tipo,
    titulo,
    criadoPor: conta.id,
    criadoEm: agoraIso(),
    participantes: [conta.id, ...outros].map((id) => ({ id, ultimaLidaSeq: 0 })),
  };
  init(estado).conversas.push(nova);
  return { ...destino(nova), reutilizada: false };
}

/**
 * The `!` holds only for conversations that came through `conversasDe` or `conversa`, where the
 * caller is known to take part.
 */
const marcaDe = ({ participantes }: ConversaGuardada, { id }: ContaOperacional) =>
  participantes.find((participante) => participante.id === id)!;

/** The caller's conversations; the one that was written in last comes first. */
export function listar(estado: EstadoAdministrativo, conta: ContaOperacional): ConversaChat[] {
  const minhas = conversasDe(estado, conta);
  // Groups the messages in one pass instead of searching all of them for each conversation. Those
  // of conversations not in the map are skipped by `?.` below.
  const mensagens = new Map(minhas.map(({ id }) => [id, [] as MensagemGuardada[]]));
  for (const mensagem of init(estado).mensagens) mensagens.get(mensagem.conversaId)?.push(mensagem);
  return minhas
    .map((guardada): ConversaChat => {
      const { id, tipo, titulo } = guardada;
      const participantes = participantesDe(estado, guardada);
      const colega = participantes.find((participante) => participante.id !== conta.id);
      const daqui = mensagens.get(id)!;
      const ultima = daqui.at(-1);
      // The mark is compared with `seq`, not with a count, as numbers within one conversation can
      // have gaps. The caller's own messages never count as unread.
      const { ultimaLidaSeq } = marcaDe(guardada, conta);
      return {
        id,
        tipo,
        titulo: tipo === 'grupo' ? titulo : (colega?.nome ?? 'Colega'),
        participantes,
        ultimaMensagem: ultima ? { ...naTela(ultima), texto: ultima.texto.slice(0, PREVIA) } : null,
        naoLidas: daqui.filter(({ seq, autorId }) => seq > ultimaLidaSeq && autorId !== conta.id).length,
      };
    })
    .sort((a, b) => (b.ultimaMensagem?.seq ?? 0) - (a.ultimaMensagem?.seq ?? 0));
}

/** The hundred messages before one, or the last ones. */
export function historico(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  id: string,
  antes = 0,
): PaginaDaConversa {
  const guardada = conversa(estado, conta, id);
  const { tipo, titulo } = guardada;
  // Zero stands for no bound, which works because the first message has number 1. The bound itself
  // is excluded, so a client passes the oldest `seq` it has and gets no message twice.
  const anteriores = init(estado).mensagens.filter(
    ({ conversaId, seq }) => conversaId === id && (!antes || seq < antes),
  );
  // Taken from the end, so a page holds the messages closest to the bound, still oldest first.
  return {
    conversa: { id, tipo, titulo, participantes: participantesDe(estado, guardada) },
    mensagens: anteriores.slice(-PAGINA).map(naTela),
    maisAntigas: anteriores.length > PAGINA,
  };
}

/** A message sent again with its key is answered like the first time, and stored once. */
export function enviar(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  id: string,
  corpo: Readonly<Record<string, unknown>>,
): Destino & { mensagem: MensagemChat } {
  const guardada = conversa(estado, conta, id);
  const texto = textoDaMensagem(corpo.texto) ?? erro('Mensagem inválida');
  const { chaveCliente = null } = corpo;
  if ('chaveCliente' in corpo && !ehIdentificador(chaveCliente)) erro('Chave da mensagem inválida');
  const chat = init(estado);
  // The key counts only together with the conversation and the author; the same key elsewhere is a
  // new message. Without a key nothing is looked up, and equal texts are stored twice.
  const repetida =
    chaveCliente !== null &&
    chat.mensagens.find(
      (mensagem) =>
        mensagem.conversaId === id && mensagem.autorId === conta.id && mensagem.chaveCliente === chaveCliente,
    );
  // Answers with the stored message, so a different text sent under the same key is ignored, and
  // the counter doesn't move.
  if (repetida) return { ...destino(guardada), mensagem: naTela(repetida) };
  const mensagem: MensagemGuardada = {
    seq: ++chat.sequencia,
    conversaId: id,
    autorId: conta.id,
    texto,
    em: agoraIso(),
    chaveCliente: chaveCliente as string | null,
  };
  chat.mensagens.push(mensagem);
  return { ...destino(guardada), mensagem: naTela(mensagem) };
}

/** Moves the caller's read mark forward, never back and never past what has been written. */
export function ler(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  id: string,
  seq: unknown,
): Destino & { usuarioId: string; ultimaLidaSeq: number } {
  const guardada = conversa(estado, conta, id);
  // `Number` also takes digits sent as text; fractions, negative numbers and what isn't a number
  // are refused below.
  const lida = Number(seq);
  if (!Number.isSafeInteger(lida) || lida < 0) erro('Leitura inválida');
  const ultima = init(estado).mensagens.findLast(({ conversaId }) => conversaId === id)?.seq ?? 0;
  const marca = marcaDe(guardada, conta);
  // With the mark at 5 and the last message at 12, a request for 20 gives 12 and one for 3 leaves
  // 5. In an empty conversation `ultima` is 0, so the mark doesn't move.
  marca.ultimaLidaSeq = Math.max(marca.ultimaLidaSeq, Math.min(lida, ultima));
  return { ...destino(guardada), usuarioId: conta.id, ultimaLidaSeq: marca.ultimaLidaSeq };
}

interface Contexto {
  estado: EstadoAdministrativo;
  /** The account of an open session, or a refusal. */
  conta(token: string): ContaOperacional;
}

/** The open event streams of the service's members. */
export function eventos({ estado, conta }: Contexto) {
  const { abrir, publicar, parar } = criarFluxos<EventoDoServidor>();
  return {
    publicar,
    parar,
    // Hands over a function instead of a fixed identity: whenever it is called, it resolves the
    // token and the membership again, and throws if either no longer holds.
    abrir: (resposta: ServerResponse, token: string) =>
      abrir(resposta, () => {
        const { usuario, escritorio } = exigirMembro(estado, conta(token));
        return { usuarioId: usuario.id, escritorioId: escritorio.id };
      }),
  };
}

export type Eventos = ReturnType<typeof eventos>;
