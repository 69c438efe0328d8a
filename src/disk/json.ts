import { constants } from 'node:buffer';
import { readFileSync, statSync } from 'node:fs';
import { basename } from 'node:path';
import { gravarArquivo, type OpcoesDeEscrita } from './arquivo.js';

interface Lembrado {
  identidade: string | undefined;
  valor: unknown;
}

const lembrados = new Map<string, Lembrado>();
/** Values that stand on disk exactly as they stand in memory: parsed from a file, then frozen. */
const exatos = new WeakSet<object>();

/** Another program, a restore or an import may have replaced the file: any of these then differs. */
function identidade(arquivo: string): string | undefined {
  const estado = statSync(arquivo, { bigint: true, throwIfNoEntry: false });
  return estado && `${estado.ino}:${estado.size}:${estado.mtimeNs}:${estado.ctimeNs}`;
}

/** Levels of nesting: many more than any record has, and few enough for everything that walks through one. */
const MAIOR_PROFUNDIDADE = 100;

/** Whether a value that came from outside can be kept at all. */
export const guardavel = (valor: unknown, niveis = MAIOR_PROFUNDIDADE): boolean =>
  typeof valor !== 'object' ||
  valor === null ||
  (niveis > 0 && Object.values(valor).every((membro) => guardavel(membro, niveis - 1)));

function congelar<T>(valor: T, niveis = MAIOR_PROFUNDIDADE): T {
  if (typeof valor !== 'object' || valor === null || exatos.has(valor)) return valor;
  if (!niveis) throw new Error('Dados aninhados demais');
  for (const membro of Object.values(valor)) congelar(membro, niveis - 1);
  exatos.add(valor);
  return Object.freeze(valor);
}

/** A new record loses what JSON doesn't keep, so that memory and disk never differ. */
function comoNoDisco(valor: unknown): unknown {
  if (typeof valor !== 'object' || valor === null || exatos.has(valor)) return valor;
  return congelar(JSON.parse(JSON.stringify(valor)));
}

/**
 * Reads a JSON file, or answers undefined when there is none. The value is frozen and shared by all readers
 * until the file changes; text that is not JSON fails and stays as it is.
 */
export function lerJson(arquivo: string): unknown {
  const atual = identidade(arquivo);
  if (!atual) return undefined;
  const lembrado = lembrados.get(arquivo);
  if (lembrado?.identidade === atual) return lembrado.valor;
  const valor = interpretar(arquivo);
  lembrados.set(arquivo, { identidade: atual, valor });
  return valor;
}

/** A file that doesn't hold what was written there. */
export const danificado = (arquivo: string, cause?: unknown): Error =>
  new Error(`O arquivo ${basename(arquivo)} está danificado.`, { cause });

function interpretar(arquivo: string): unknown {
  const texto = readFileSync(arquivo, 'utf8');
  try {
    return congelar(JSON.parse(texto));
  } catch (cause) {
    throw danificado(arquivo, cause);
  }
}

/**
 * Derives something from a list once for as long as the list lives: a collection that hasn't changed is the same
 * list at every reading.
 */
export function porLista<T, D extends object>(derivar: (lista: readonly T[]) => D): (lista: readonly T[]) => D {
  const derivados = new WeakMap<readonly T[], D>();
  return (lista) => {
    const derivado = derivados.get(lista) ?? derivar(lista);
    derivados.set(lista, derivado);
    return derivado;
  };
}

/** A damaged backup may have brought nulls among the records. They tell nothing, and no reader could bear them. */
export const semNulos = porLista((lista: readonly unknown[]) =>
  lista.includes(null) ? Object.freeze(lista.filter((item) => item !== null)) : lista,
);

/** The records of a collection file; a missing file is an empty list, any other shape fails. */
export function lerLista<T>(arquivo: string): readonly T[] {
  const valor = lerJson(arquivo);
  if (valor === undefined) return [];
  if (!Array.isArray(valor)) throw danificado(arquivo);
  return semNulos(valor) as readonly T[];
}

/** The records that stand whole in a damaged list: each is indented by two, and texts have no line of their own. */
export const registrosInteiros = (arquivo: string): readonly unknown[] =>
  readFileSync(arquivo, 'utf8')
    .split(/^ {2}(?=\{$)/m)
    .flatMap((trecho) => {
      const [registro] = /^\{$[\s\S]*?^ {2}\}/m.exec(trecho) ?? [];
      try {
        return registro ? [JSON.parse(registro)] : [];
      } catch {
        return [];
      }
    });

/** The one form in which collections stand on disk; digests of files are compared with it. */
export const serializar = (valor: unknown): string => JSON.stringify(valor, null, 2);

/** The text of a file, unless it is longer than one that can be read again. */
function textoLegivel(arquivo: string, valor: unknown): string {
  let texto: string | undefined;
  try {
    texto = serializar(valor);
  } catch (erro) {
    if (!(erro instanceof RangeError)) throw erro;
  }
  const maior = constants.MAX_STRING_LENGTH;
  // A character takes at most three bytes, and only the longest texts are worth counting.
  if (texto !== undefined && (texto.length < maior / 3 || Buffer.byteLength(texto) < maior)) return texto;
  throw new Error(`${basename(arquivo)} ficaria grande demais para ser lido de novo. Nada foi gravado.`);
}

/** Writes a whole collection, for its owner alone to read. */
export function gravarJson(arquivo: string, valor: unknown, opcoes?: OpcoesDeEscrita): void {
  const guardado = Array.isArray(valor) ? congelar(valor.map(comoNoDisco)) : comoNoDisco(valor);
  const numero = gravarArquivo(arquivo, textoLegivel(arquivo, guardado), { modo: 0o600, ...opcoes });
  const atual = identidade(arquivo);
  // While the disk was busy, another program may have put its own file there.
  if (atual?.startsWith(`${numero}:`)) lembrados.set(arquivo, { identidade: atual, valor: guardado });
  else lembrados.delete(arquivo);
}
