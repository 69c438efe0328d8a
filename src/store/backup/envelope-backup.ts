import { createCipheriv, createDecipheriv, randomBytes, scryptSync } from 'node:crypto';
import { setImmediate as cederVez } from 'node:timers/promises';
import { comoRegistro } from '../../shared/texto.js';
import { ANTERIOR } from '../produto-anterior.js';
import { danificado } from './formato-backup.js';

export const PREFIX = 'vestorin-backup-criptografado';
export const ALGORITMO = 'AES-256-GCM+scrypt';
/** A wrong password and an altered file can't be told apart. */
export const INCORRETA = 'A senha não confere, ou o backup está danificado';

/** How much is decrypted at a time. */
const FATIA = 4 * 1024 * 1024;

interface BackupCifrado {
  formato: string;
  versao: 1;
  algoritmo: typeof ALGORITMO;
  /** These four are Base64. */
  sal: string;
  iv: string;
  conteudo: string;
  tag: string;
}

// One character class: a pattern of groups of four would overflow the stack on megabytes.
export const ehBase64 = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[A-Za-z0-9+/]*={0,2}$/.test(valor);

/** Whether a parsed file is an encrypted backup, of this product or the former one. */
export const ehCifrado = (valor: unknown): boolean => {
  const formato = comoRegistro(valor)?.formato;
  return formato === PREFIX || formato === ANTERIOR.formatoBackupCifrado;
};

export function exigirSenha(senha: unknown): asserts senha is string {
  if (typeof senha === 'string' && senha.length >= 12 && senha.length <= 256) return;
  throw new Error('A senha do backup tem de 12 a 256 caracteres');
}

export const derivarChave = (senha: string, sal: Buffer): Buffer =>
  // The default memory limit is just below what these parameters take.
  scryptSync(senha, sal, 32, { N: 32768, r: 8, p: 1, maxmem: 128 * 1024 * 1024 });

/**
 * Encrypts a JSON text that arrives in pieces and yields the text of the file piece by piece: a backup holds the
 * office's documents, and whole copies of them in memory would cost more time than the encryption.
 */
export function* cifrarTexto(texto: Iterable<string>, senha: unknown): Generator<string> {
  exigirSenha(senha);
  const sal = randomBytes(16);
  const iv = randomBytes(12);
  const chave = derivarChave(senha, sal);
  try {
    const cifra = createCipheriv('aes-256-gcm', chave, iv);
    yield `{"formato":"${PREFIX}","versao":1,"algoritmo":"${ALGORITMO}"`;
    yield `,"sal":"${sal.toString('base64')}","iv":"${iv.toString('base64')}","conteudo":"`;
    let resto = Buffer.alloc(0);
    for (const parte of texto) {
      const bytes = Buffer.concat([resto, cifra.update(parte, 'utf8')]);
      // Base64 can be cut only between groups of three bytes.
      const inteiros = bytes.length - (bytes.length % 3);
      yield bytes.toString('base64', 0, inteiros);
      resto = bytes.subarray(inteiros);
    }
    cifra.final();
    yield `${resto.toString('base64')}","tag":"${cifra.getAuthTag().toString('base64')}"}`;
  } finally {
    chave.fill(0);
  }
}

/** Encrypts any JSON value. */
export const cifrar = (conteudo: unknown, senha: unknown): BackupCifrado =>
  JSON.parse([...cifrarTexto([JSON.stringify(conteudo)], senha)].join(''));

/** The JSON value inside an envelope. It may be a whole office: other work gets its turn between the steps. */
export async function decifrar(envelope: unknown, senha: unknown): Promise<unknown> {
  exigirSenha(senha);
  const { versao, algoritmo, sal, iv, tag, conteudo } = comoRegistro(envelope) ?? {};
  if (!ehCifrado(envelope) || versao !== 1 || algoritmo !== ALGORITMO) throw danificado('formato');
  async function lerBytes(campo: unknown): Promise<Buffer> {
    if (!ehBase64(campo)) throw danificado('cabeçalho');
    await cederVez();
    return Buffer.from(campo, 'base64');
  }
  const [bytesSal, bytesIv, bytesTag] = [await lerBytes(sal), await lerBytes(iv), await lerBytes(tag)];
  const cifrado = await lerBytes(conteudo);
  if (bytesSal.length !== 16 || bytesIv.length !== 12 || bytesTag.length !== 16) {
    throw danificado('cabeçalho');
  }

  await cederVez();
  const chave = derivarChave(senha, bytesSal);
  try {
    const decifra = createDecipheriv('aes-256-gcm', chave, bytesIv).setAuthTag(bytesTag);
    const partes: Buffer[] = [];
    for (let inicio = 0; inicio < cifrado.length; inicio += FATIA) {
      await cederVez();
      partes.push(decifra.update(cifrado.subarray(inicio, inicio + FATIA)));
    }
    const texto = Buffer.concat([...partes, decifra.final()]).toString('utf8');
    await cederVez();
    return JSON.parse(texto);
  } catch {
    throw new Error(INCORRETA);
  } finally {
    chave.fill(0);
  }
}
