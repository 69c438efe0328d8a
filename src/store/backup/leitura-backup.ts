import { readFile } from 'node:fs/promises';
import { setImmediate as cederVez } from 'node:timers/promises';
import { decifrarBlocos } from './blocos-cifrados.js';
import { decifrar, ehBase64, ehCifrado } from './envelope-backup.js';
import { danificado } from './formato-backup.js';
import { lerRegistros } from './registros-do-backup.js';

/** A backup file that opened, whatever its form. */
export interface BackupAberto {
  cifrado: boolean;
  /** The content; it has a value for each stored file. */
  conteudo: unknown;
  /** Whether a value can stand for a stored file. */
  ehArquivo(valor: unknown): boolean;
  /** The bytes that a value stands for. Asked for in the order of the content, each once. */
  bytesDe(valor: unknown): Iterable<Uint8Array>;
  /** Reads the rest: an altered file fails here at the latest. */
  conferirAteOFim(): Promise<void>;
  fechar(): void;
}

/**
 * Opens a backup while other work goes on. One that is not encrypted, from an early version, opens without its password.
 */
export async function abrirBackup(arquivo: string, senha: unknown): Promise<BackupAberto> {
  const blocos = decifrarBlocos(arquivo, senha);
  if (blocos) return abrirBlocos(blocos);
  const recebido = await lerInteiro(arquivo);
  const cifrado = ehCifrado(recebido);
  await cederVez();
  return {
    cifrado,
    conteudo: cifrado ? await decifrar(recebido, senha) : recebido,
    ehArquivo: ehBase64,
    bytesDe: (valor) => [Buffer.from(valor as string, 'base64')],
    conferirAteOFim: async () => undefined,
    fechar() {},
  };
}

async function lerInteiro(arquivo: string): Promise<unknown> {
  const texto = await readFile(arquivo, 'utf8');
  await cederVez();
  try {
    return JSON.parse(texto);
  } catch (causa) {
    throw danificado('formato', causa);
  }
}

async function abrirBlocos(blocos: Generator<Buffer>): Promise<BackupAberto> {
  let resto: Uint8Array = new Uint8Array();
  /** The next bytes of the stream, at most so many; none at its end. */
  function proximos(maximo: number): Uint8Array {
    if (!resto.length) resto = blocos.next().value ?? new Uint8Array();
    const pedaco = resto.subarray(0, maximo);
    resto = resto.subarray(pedaco.length);
    return pedaco;
  }
  async function lerLinha(): Promise<Buffer> {
    const partes: Uint8Array[] = [];
    for (let fim = -1; fim < 0; ) {
      const pedaco = proximos(Number.POSITIVE_INFINITY);
      if (!pedaco.length) break;
      await cederVez();
      fim = pedaco.indexOf(0x0a);
      if (fim >= 0) resto = pedaco.subarray(fim + 1);
      partes.push(fim < 0 ? pedaco : pedaco.subarray(0, fim));
    }
    return Buffer.concat(partes);
  }
  return {
    cifrado: true,
    conteudo: lerRegistros(await lerLinha()),
    ehArquivo: (valor) => Number.isSafeInteger(valor) && (valor as number) >= 0,
    *bytesDe(tamanho) {
      for (let faltam = tamanho as number; faltam > 0; ) {
        const pedaco = proximos(faltam);
        if (!pedaco.length) throw danificado('incompleto');
        faltam -= pedaco.length;
        yield pedaco;
      }
    },
    async conferirAteOFim() {
      for (const _ of blocos) await cederVez();
    },
    fechar: () => void blocos.return(undefined),
  };
}
