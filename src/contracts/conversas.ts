import { comoTexto } from '../shared/texto.js';

/** What both office servers ask of a chat message. */

const CONTROLES = /[\u0000-\u0008\u000b\u000c\u000e-\u001f]/;

/** An id as somebody sent it: of an account, a conversation, or a message on its way. */
export const ehIdentificador = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[0-9a-f-]{36}$/i.test(valor);

/** The text as it is kept, or nothing when it can't be. */
export function textoDaMensagem(valor: unknown): string | undefined {
  const texto = comoTexto(valor).trim().normalize('NFC');
  return texto && texto.length <= 4_000 && !CONTROLES.test(texto) ? texto : undefined;
}

/** How much of the last message the list of conversations shows. */
export const PREVIA = 100;
/** How many messages a page holds. */
export const PAGINA = 100;
