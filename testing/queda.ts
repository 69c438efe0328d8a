import fs, { fstatSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { dirname, join } from 'node:path';
import { novaPasta } from './pasta-de-testes.js';

/** What a disk holds: the content of each file by its path, null for a folder. */
export type Disco = ReadonlyMap<string, Buffer | null>;

interface Quedas {
  /** As a process that is killed between two system calls leaves it. */
  mortes: readonly Disco[];
  /** As a power cut may leave it: what was not flushed may be there or not. */
  cortes: readonly Disco[];
  /** As a power cut leaves it that comes right after the end, when the user has read that all went well. */
  depois: Disco;
}

const CHAMADAS = [
  'mkdirSync',
  'openSync',
  'writeFileSync',
  'writeSync',
  'fsyncSync',
  'renameSync',
  'copyFileSync',
  'rmSync',
  'unlinkSync',
] as const;

/** Runs an operation and notes, between all its calls to the disk, what a folder would look like after a crash. */
export async function derrubar(pasta: string, operacao: () => unknown): Promise<Quedas> {
  const disco = acompanhar(pasta);
  const originais = CHAMADAS.map((nome) => [nome, fs[nome]] as const);
  const mortes = new Map<string, Disco>();
  const cortes = new Map<string, Disco>();
  const notar = (onde: Map<string, Disco>, estado: Disco) => onde.set(assinatura(estado), estado);
  /** Asynchronous flushes count as well. */
  const fsync = (descritor: number, pronto: () => void) => {
    fs.fsyncSync(descritor);
    setImmediate(pronto);
  };
  const trocar = (funcoes: readonly (readonly [string, unknown])[]) => {
    Object.assign(fs, Object.fromEntries(funcoes));
    syncBuiltinESMExports();
  };
  let dentro = false;
  const espiar = (nome: string, original: (...argumentos: never[]) => unknown) => {
    return (...argumentos: never[]): unknown => {
      if (dentro) return original(...argumentos);
      dentro = true;
      try {
        return original(...argumentos);
      } finally {
        disco.depoisDe(nome, argumentos);
        notar(mortes, disco.atual());
        for (const corte of disco.cortes()) notar(cortes, corte);
        dentro = false;
      }
    };
  };
  const { fsync: aoLado } = fs;
  trocar([...originais.map(([nome, original]) => [nome, espiar(nome, original as never)] as const), ['fsync', fsync]]);
  try {
    await operacao();
  } finally {
    trocar([...originais, ['fsync', aoLado]]);
  }
  return { mortes: [...mortes.values()], cortes: [...cortes.values()], depois: disco.garantido() };
}

const assinatura = (disco: Disco): string =>
  [...disco].map(([caminho, bytes]) => `${caminho}\0${bytes?.toString('latin1') ?? '/'}`).join('\0\0');

/** A change of names that happens wholly or not at all: what each path leads to from then on. */
type Mudanca = readonly (readonly [caminho: string, no: number | undefined])[];

/**
 * Follows a folder as the strictest of file systems would have it: the content of a file is safe once the file was
 * flushed, its name once the folder was.
 */
function acompanhar(pasta: string) {
  /** Content by file, for as long as any state may refer to it. */
  const conteudos = new Map<number, Buffer | null>();
  const garantidos = new Map<number, Buffer | null>();
  const nos = new Map<number, number>();
  let proximo = 0;
  let nomes = new Map<string, number>();
  let pendentes: Mudanca[] = [];

  function varrer(): Map<string, number> {
    const vistos = new Map<string, number>();
    const inodes = new Map<number, number>();
    for (const caminho of readdirSync(pasta, { recursive: true, encoding: 'utf8' }).sort()) {
      const estado = statSync(join(pasta, caminho));
      // An inode number may come back for another file once its own is gone.
      const no = nos.get(estado.ino) ?? proximo++;
      inodes.set(estado.ino, no);
      vistos.set(caminho, no);
      conteudos.set(no, estado.isDirectory() ? null : readFileSync(join(pasta, caminho)));
    }
    nos.clear();
    for (const [inode, no] of inodes) nos.set(inode, no);
    return vistos;
  }

  nomes = varrer();
  for (const [no, conteudo] of conteudos) garantidos.set(no, conteudo);
  let seguros = new Map(nomes);

  const aplicar = (base: ReadonlyMap<string, number>, mudancas: readonly Mudanca[]): Map<string, number> => {
    const resultado = new Map(base);
    for (const [caminho, no] of mudancas.flat()) {
      if (no === undefined) resultado.delete(caminho);
      else resultado.set(caminho, no);
    }
    return resultado;
  };

  const montar = (caminhos: ReadonlyMap<string, number>, conteudo: (no: number) => Buffer | null): Disco => {
    const existe = (caminho: string): boolean => caminho === '.' || (caminhos.has(caminho) && existe(dirname(caminho)));
    return new Map(
      [...caminhos]
        .filter(([caminho]) => existe(caminho))
        .sort()
        .map(([caminho, no]) => [caminho, conteudo(no)]),
    );
  };
  const comGarantia = (caminhos: ReadonlyMap<string, number>): Disco =>
    montar(caminhos, (no) => (conteudos.get(no) === null ? null : (garantidos.get(no) ?? Buffer.alloc(0))));

  function descarregar(descritor: number): void {
    const { ino } = fstatSync(descritor);
    const no = nos.get(ino);
    const pastaDoNo = ino === statSync(pasta).ino ? '.' : [...nomes].find(([, outro]) => outro === no)?.[0];
    if (pastaDoNo === undefined) return;
    if (pastaDoNo !== '.' && conteudos.get(no!) !== null) {
      garantidos.set(no!, conteudos.get(no!)!);
      return;
    }
    const daPasta = (mudanca: Mudanca) => mudanca.some(([caminho]) => dirname(caminho) === pastaDoNo);
    seguros = aplicar(seguros, pendentes.filter(daPasta));
    pendentes = pendentes.filter((mudanca) => !daPasta(mudanca));
  }

  let sorteio = 7;
  const cara = (): boolean => {
    sorteio = (sorteio * 48271) % 2147483647;
    return sorteio % 2 === 0;
  };

  return {
    depoisDe(chamada: string, argumentos: readonly unknown[]): void {
      const antes = nomes;
      nomes = varrer();
      const mudancas = [...new Set([...antes.keys(), ...nomes.keys()])]
        .filter((caminho) => antes.get(caminho) !== nomes.get(caminho))
        .map((caminho) => [caminho, nomes.get(caminho)] as const);
      if (chamada === 'renameSync') pendentes.push(mudancas);
      else pendentes.push(...mudancas.reverse().map((mudanca) => [mudanca]));
      if (chamada === 'fsyncSync') descarregar(argumentos[0] as number);
    },
    atual: (): Disco => montar(nomes, (no) => conteudos.get(no)!),
    garantido: (): Disco => comGarantia(seguros),
    cortes: (): Disco[] => [
      comGarantia(seguros),
      comGarantia(nomes),
      comGarantia(aplicar(seguros, pendentes.filter(cara))),
    ],
  };
}

/** Puts what a crash left into a new folder. */
export function recriar(disco: Disco): string {
  const pasta = novaPasta();
  for (const [caminho, bytes] of disco) {
    if (bytes) writeFileSync(join(pasta, caminho), bytes);
    else mkdirSync(join(pasta, caminho), { recursive: true });
  }
  return pasta;
}

/**
 * Every file of a data folder by its path, byte for byte, but the copies of former states and the temporary files of
 * a crash, which nothing reads.
 */
export const conteudoDe = (pasta: string): Record<string, string> =>
  Object.fromEntries(
    readdirSync(pasta, { recursive: true, encoding: 'utf8' })
      .filter((nome) => !/^(backups?|resguardo)-|\.tmp$/.test(nome) && statSync(join(pasta, nome)).isFile())
      .map((nome) => [nome, readFileSync(join(pasta, nome), 'latin1')]),
  );
