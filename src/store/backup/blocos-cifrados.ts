import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { ALGORITMO, derivarChave, ehCifrado, exigirSenha, INCORRETA, PREFIX } from './envelope-backup.js';

// The backup of an office with many files. A line of JSON says how to open it; then come blocks, each encrypted and
// signed for itself, so that nothing is ever used, or held in memory, that wasn't checked before.

const VERSAO = 2;
const BLOCO = 1024 * 1024;
const TAG = 16;
/** No other file begins with so long a line. */
const MAIOR_CABECALHO = 512;

/** Every file has a key of its own, so the place of a block is nonce enough; the last one is marked. */
function nonce(numero: number, ultimo: boolean): Buffer {
  const bytes = Buffer.alloc(12);
  bytes.writeUInt32BE(numero, 7);
  bytes[11] = Number(ultimo);
  return bytes;
}

export function* cifrarBlocos(partes: Iterable<Uint8Array>, senha: unknown): Generator<string | Uint8Array> {
  exigirSenha(senha);
  const sal = randomBytes(16);
  const chave = derivarChave(senha, sal);
  const bloco = Buffer.alloc(BLOCO);
  let ocupado = 0;
  let numero = 0;
  function* fechar(ultimo: boolean): Generator<Uint8Array> {
    const cifra = createCipheriv('aes-256-gcm', chave, nonce(numero++, ultimo));
    yield cifra.update(bloco.subarray(0, ocupado));
    cifra.final();
    yield cifra.getAuthTag();
    ocupado = 0;
  }
  try {
    yield `${JSON.stringify({ formato: PREFIX, versao: VERSAO, algoritmo: ALGORITMO, sal: sal.toString('base64') })}\n`;
    for (const parte of partes) {
      for (let lidos = 0; lidos < parte.length; ) {
        if (ocupado === BLOCO) yield* fechar(false);
        const pedaco = parte.subarray(lidos, lidos + BLOCO - ocupado);
        bloco.set(pedaco, ocupado);
        ocupado += pedaco.length;
        lidos += pedaco.length;
      }
    }
    yield* fechar(true);
  } finally {
    chave.fill(0);
  }
}

/** The head of a file of this form, with its length; undefined for any other file. */
function lerCabecalho(descritor: number): { sal: Buffer; tamanho: number } | undefined {
  const inicio = Buffer.alloc(MAIOR_CABECALHO);
  const tamanho = inicio.subarray(0, readSync(descritor, inicio, 0, MAIOR_CABECALHO, 0)).indexOf('\n') + 1;
  try {
    const cabecalho = JSON.parse(inicio.toString('utf8', 0, tamanho));
    if (!ehCifrado(cabecalho) || cabecalho.versao !== VERSAO) return undefined;
    return { sal: Buffer.from(String(cabecalho.sal), 'base64'), tamanho };
  } catch {
    return undefined;
  }
}

/** The content of a file of this form, block by block; undefined for any other file. */
export function decifrarBlocos(arquivo: string, senha: unknown): Generator<Buffer> | undefined {
  const descritor = openSync(arquivo, 'r');
  let cabecalho: ReturnType<typeof lerCabecalho>;
  try {
    cabecalho = lerCabecalho(descritor);
  } finally {
    if (!cabecalho) closeSync(descritor);
  }
  return cabecalho && decifrar(descritor, cabecalho, senha);
}

function* decifrar(
  descritor: number,
  { sal, tamanho: inicio }: { sal: Buffer; tamanho: number },
  senha: unknown,
): Generator<Buffer> {
  let chave: Buffer | undefined;
  try {
    exigirSenha(senha);
    chave = derivarChave(senha, sal);
    const fim = fstatSync(descritor).size;
    const cifrado = Buffer.alloc(BLOCO + TAG);
    let posicao = inicio;
    for (let numero = 0; numero === 0 || posicao < fim; numero++) {
      const lidos = readSync(descritor, cifrado, 0, cifrado.length, posicao);
      posicao += lidos;
      yield abrirBloco(chave, nonce(numero, posicao >= fim), cifrado.subarray(0, lidos));
    }
  } finally {
    chave?.fill(0);
    closeSync(descritor);
  }
}

function abrirBloco(chave: Buffer, iv: Buffer, cifrado: Buffer): Buffer {
  try {
    const decifra = createDecipheriv('aes-256-gcm', chave, iv).setAuthTag(cifrado.subarray(-TAG));
    const bloco = decifra.update(cifrado.subarray(0, -TAG));
    decifra.final();
    return bloco;
  } catch {
    throw new Error(INCORRETA);
  }
}
