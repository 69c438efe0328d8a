import { createHash } from 'node:crypto';
import { comoTexto } from '../shared/texto.js';
import { erro } from './recusa.js';

/**
 * An answer may get lost on its way, and whoever then asks again must not find two entries in the books. A write carries
 * the key of the form that sent it, and each server keeps what it did under a key, in the same step as the write itself.
 */

/** A write as the frame has read it. */
export interface Escrita {
  caminho: string;
  token: string;
  /** Of the form, or of the one try where no form stands behind it. */
  chave: string;
  corpo: Readonly<Record<string, unknown>>;
}

export interface EscritaFeita {
  /** What its key is kept as; another sender's is another one. */
  chave: string;
  /** What was asked, as a digest, and how its user called it. */
  corpo: string;
  nome: string;
  /** What was answered, in JSON. */
  resposta: string;
  em: number;
}

/** A form that lies open over a weekend still knows its entry. */
export const VALIDADE_MS = 3 * 24 * 60 * 60_000;

const resumo = (texto: string): string => createHash('sha256').update(texto).digest('base64url');

export const chaveDe = (quem: string, { caminho, chave }: Escrita): string => resumo(`${quem} ${caminho} ${chave}`);

/** A draft is saved hundreds of times. Its sender has its text; what he asks an answer for is its id. */
const MAIOR_TEXTO = 8_000;
const semTextoLongo = (_campo: string, valor: unknown): unknown =>
  typeof valor === 'string' && valor.length > MAIOR_TEXTO ? undefined : valor;

export const comoFeita = (chave: string, { corpo }: Escrita, resposta: unknown): EscritaFeita => ({
  chave,
  corpo: resumo(JSON.stringify(corpo)),
  nome: comoTexto(corpo.titulo || corpo.nome || corpo.descricao).slice(0, 180),
  resposta: JSON.stringify(resposta, semTextoLongo),
  em: Date.now(),
});

/** The first answer once more. What was typed differently since then has not been stored, and its user must know. */
export function repetir({ corpo, nome, resposta }: EscritaFeita, escrita: Escrita): unknown {
  if (corpo === resumo(JSON.stringify(escrita.corpo))) return JSON.parse(resposta);
  const como = nome && `, como “${nome}”`;
  return erro(`Já gravado na primeira tentativa${como}. O que mudou depois não foi: confira na lista.`, 409);
}

/** Joins whoever asks again to what is still being done under the same key. */
export function criarEmCurso() {
  const emCurso = new Map<string, Promise<unknown>>();
  return ({ caminho, token, chave }: Escrita, fazer: () => unknown): Promise<unknown> => {
    const pedido = `${caminho} ${token} ${chave}`;
    const anterior = emCurso.get(pedido);
    if (anterior) return anterior;
    const feito = (async () => fazer())().finally(() => emCurso.delete(pedido));
    emCurso.set(pedido, feito);
    return feito;
  };
}
