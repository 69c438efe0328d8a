import { createHash, createHmac, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import * as texto from '../shared/texto.js';
import { erro } from './recusa.js';

/** Passwords, authenticator codes and tokens of both office servers. */

export interface SenhaGuardada {
  /** Both in hexadecimal digits. */
  salt: string;
  hash: string;
}

const TAMANHO_DA_CHAVE = 64;
const CUSTO = { N: 32_768, r: 8, p: 1, maxmem: 128 * 1024 * 1024 };
const derivarAoLado = promisify<string, Buffer, number, typeof CUSTO, Buffer>(scrypt);

/** Takes a noticeable time, beside the event loop: what was checked before it must be checked again after it. */
const derivar = (senha: string, salt: string): Promise<Buffer> =>
  derivarAoLado(senha, Buffer.from(salt, 'hex'), TAMANHO_DA_CHAVE, CUSTO);

export const lerSenha = (senha: unknown): string =>
  typeof senha === 'string' && senha.length >= 8 && senha.length <= 256
    ? senha
    : erro('A senha tem de 8 a 256 caracteres');

export async function hashSenha(
  senha: unknown,
  salt: string = randomBytes(24).toString('hex'),
): Promise<SenhaGuardada> {
  return { salt, hash: (await derivar(lerSenha(senha), salt)).toString('hex') };
}

export async function conferirSenha(senha: unknown, guardada: Partial<SenhaGuardada>): Promise<boolean> {
  const { salt, hash } = guardada;
  if (typeof senha !== 'string' || senha.length > 256 || !salt || !hash) return false;
  return iguais(Buffer.from(hash, 'hex'), await derivar(senha, salt));
}

/** A sign-in without an account takes as long as one with the wrong password: what it is compared with matches nothing. */
export const SENHA_DE_NINGUEM: SenhaGuardada = { salt: '00'.repeat(24), hash: '00'.repeat(TAMANHO_DA_CHAVE) };

const iguais = (um: Buffer, outro: Buffer): boolean => um.length === outro.length && timingSafeEqual(um, outro);

const BASE32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
const PASSO_MS = 30_000;

/** A secret for an authenticator: 160 bits as 32 characters. */
export function secretTotp(): string {
  const bits = [...randomBytes(20)].map((byte) => byte.toString(2).padStart(8, '0')).join('');
  return bits.replace(/.{5}/g, (cinco) => BASE32.charAt(Number.parseInt(cinco, 2)));
}

function decodificar(segredo: string): Buffer {
  const bits = [...segredo.toUpperCase()].map((letra) => {
    const valor = BASE32.indexOf(letra);
    if (valor < 0) throw new Error('Segredo TOTP inválido');
    return valor.toString(2).padStart(5, '0');
  });
  return Buffer.from((bits.join('').match(/.{8}/g) ?? []).map((oito) => Number.parseInt(oito, 2)));
}

/** The six digits that an authenticator shows at a moment (RFC 6238). */
export function totp(segredo: string, agora = Date.now()): string {
  const contador = Buffer.alloc(8);
  contador.writeBigUInt64BE(BigInt(Math.floor(agora / PASSO_MS)));
  const resumo = createHmac('sha1', decodificar(segredo)).update(contador).digest();
  const inicio = resumo.at(-1)! & 15;
  return String((resumo.readUInt32BE(inicio) & 0x7fffffff) % 1_000_000).padStart(6, '0');
}

/** What a refused code may have come from, and nobody thinks of: an authenticator goes by the right time. */
export const CONFIRA_O_RELOGIO = 'Confira também o relógio deste computador';

/** The code of the step before and of the one after count too: clocks differ, and typing takes its time. */
export function conferirTotp(segredo: string, codigo: unknown, agora = Date.now()): boolean {
  if (typeof codigo !== 'string' || !/^[0-9]{6}$/.test(codigo)) return false;
  return [-PASSO_MS, 0, PASSO_MS].some((passo) =>
    iguais(Buffer.from(codigo), Buffer.from(totp(segredo, agora + passo))),
  );
}

/** Servers keep a token only as this digest. */
export const hashToken = (token: string): string => createHash('sha256').update(token).digest('hex');

export const novoToken = (bytes: number): string => randomBytes(bytes).toString('base64url');

/** No sign in it may be hidden or turn the others around: a manager reads by it whom he lets in. */
export const emailValido = (valor: unknown): valor is string =>
  typeof valor === 'string' && valor.length <= 254 && texto.emailValido(valor.trim()) && !/[\p{Cc}\p{Cf}]/u.test(valor);

/** The address of an account. An accented letter can be written in two ways, and is one address all the same. */
export function lerEmail(valor: unknown): string {
  const email = texto.emailComparavel(valor).normalize('NFC');
  return emailValido(email) ? email : erro('Confira o e-mail');
}
