import { readFileSync } from 'node:fs';
import { decifrarBlocos } from './blocos-cifrados.js';
import { decifrar, ehBase64, ehCifrado } from './envelope-backup.js';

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
  conferirAteOFim(): void;
  fechar(): void;
}

/** Opens a backup. One that is not encrypted, from an early version, opens without its password. */
export function abrirBackup(arquivo: string, senha: unknown): BackupAberto {
  const blocos = decifrarBlocos(arquivo, senha);
  if (blocos) return abrirBlocos(blocos);
  const recebido = lerInteiro(arquivo);
  const cifrado = ehCifrado(recebido);
  return {
    cifrado,
    conteudo: cifrado ? decifrar(recebido, senha) : recebido,
    ehArquivo: ehBase64,
    bytesDe: (valor) => [Buffer.from(valor as string, 'base64')],
    conferirAteOFim() {},
    fechar() {},
  };
}

function lerInteiro(arquivo: string): unknown {
  const texto = readFileSync(arquivo, 'utf8');
  try {
    return JSON.parse(texto);
  } catch (causa) {
    throw new Error('Este arquivo de backup está incompleto ou danificado. Use outra cópia.', { cause: causa });
  }
}

function abrirBlocos(blocos: Generator<Buffer>): BackupAberto {
  let resto: Uint8Array = new Uint8Array();
  /** The next bytes of the stream, at most so many; none at its end. */
  function proximos(maximo: number): Uint8Array {
    if (!resto.length) resto = blocos.next().value ?? new Uint8Array();
    const pedaco = resto.subarray(0, maximo);
    resto = resto.subarray(pedaco.length);
    return pedaco;
  }
  function lerLinha(): string {
    const partes: Uint8Array[] = [];
    for (let fim = -1; fim < 0; ) {
      const pedaco = proximos(Number.POSITIVE_INFINITY);
      if (!pedaco.length) break;
      fim = pedaco.indexOf(0x0a);
      if (fim >= 0) resto = pedaco.subarray(fim + 1);
      partes.push(fim < 0 ? pedaco : pedaco.subarray(0, fim));
    }
    return Buffer.concat(partes).toString();
  }
  return {
    cifrado: true,
    conteudo: JSON.parse(lerLinha()),
    ehArquivo: (valor) => Number.isSafeInteger(valor) && (valor as number) >= 0,
    *bytesDe(tamanho) {
      for (let faltam = tamanho as number; faltam > 0; ) {
        const pedaco = proximos(faltam);
        if (!pedaco.length) throw new Error('Backup incompleto');
        faltam -= pedaco.length;
        yield pedaco;
      }
    },
    conferirAteOFim() {
      for (const _ of blocos);
    },
    fechar: () => void blocos.return(undefined),
  };
}
