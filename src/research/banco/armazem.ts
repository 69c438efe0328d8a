import { existsSync, readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { setImmediate as darAVez } from 'node:timers/promises';
import { gravarArquivo, renomear } from '../../disk/arquivo.js';
import type { ProcessoDoBanco } from '../../shared/research/banco-processos.js';
import { comoRegistro } from '../../shared/texto.js';
import { type RegistroBanco, registroVazio } from './registro.js';
import { publico } from './vistas.js';

/**
 * The bank's file. A large bank is some hundred megabytes: in memory stand only the bytes of each record, as they are in
 * the file, and its public view; a record is parsed when somebody asks for it, and what didn't change is written as it is.
 */
interface Guardado {
  bytes: Uint8Array;
  vista: ProcessoDoBanco;
}

type Guardados = Map<string, Guardado>;

/**
 * A lawsuit that is queried again by itself. Every pass looks at all of them, so that what it reads stands apart from the
 * views, which lie all over the memory of a large bank.
 */
export interface Seguida {
  vista: ProcessoDoBanco;
  monitorado: boolean;
  /** Nobody has been asked for it yet. */
  nova: boolean;
  /** When its next query is due, in milliseconds. */
  vence: number;
}

const comoSeguida = (vista: ProcessoDoBanco): Seguida => ({
  vista,
  monitorado: vista.monitorado,
  nova: !vista.ultimaConsulta && !vista.ultimaFalha,
  vence: Date.parse(vista.proximaConsulta) || 0,
});
/** Pauses after each record. */
type Leitura<T> = Generator<undefined, T>;

/** How long other requests wait while the file is read in pieces. */
const FATIA_MS = 8;

const INICIO = Buffer.from('{"versao":1,"processos":{');
const VIRGULA = Buffer.from(',');
const FIM = Buffer.from('}}');
const VAZIO = Buffer.concat([INICIO, FIM]);
/** The quotes, 20 digits and the colon in front of each record. */
const NOME = 23;

/** Foreign and repaired files may hold nulls where no reader could bear them: they tell nothing. */
function completar(numero: string, lido: Readonly<Record<string, unknown>>): RegistroBanco {
  const registro: Record<string, unknown> = { ...registroVazio(numero, '', 'pesquisa') };
  for (const [campo, valor] of Object.entries(lido)) {
    if (valor === null && (registro[campo] ?? null) !== null) continue;
    registro[campo] = Array.isArray(valor) && valor.includes(null) ? valor.filter((item) => item !== null) : valor;
  }
  return registro as unknown as RegistroBanco;
}

function interpretar(bytes: Uint8Array): RegistroBanco {
  const lido = JSON.parse(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString());
  return completar(lido.numero, lido);
}

/** A record kept by an older version may lack its situation, which is then found out once. */
function guardar(registro: RegistroBanco, bytes?: Uint8Array): Guardado {
  const vista = publico(registro);
  if (bytes && registro.situacao !== undefined) return { bytes, vista };
  return { bytes: Buffer.from(JSON.stringify({ ...registro, situacao: vista.situacao })), vista };
}

/** Where an object of a JSON text ends. */
function fimDoObjeto(bytes: Uint8Array, inicio: number): number {
  let aberturas = 0;
  let emTexto = false;
  for (let i = inicio; i < bytes.length; i++) {
    const byte = bytes[i];
    if (emTexto) {
      if (byte === 0x5c) i++;
      else if (byte === 0x22) emTexto = false;
    } else if (byte === 0x22) emTexto = true;
    else if (byte === 0x7b) aberturas++;
    else if (byte === 0x7d && --aberturas === 0) return i + 1;
  }
  return bytes.length;
}

/**
 * Cuts a file as this module writes it into its records, without reading it as one text; any other layout fails, with the
 * records before it in `guardados`.
 */
function* recortar(arquivo: Buffer, guardados: Guardados): Leitura<void> {
  let aqui = INICIO.length;
  while (arquivo[aqui] === 0x22) {
    const fim = fimDoObjeto(arquivo, aqui + NOME);
    const bytes = arquivo.subarray(aqui + NOME, fim);
    const registro = interpretar(bytes);
    if (arquivo.toString('latin1', aqui, aqui + NOME) !== `"${registro.numero}":`) throw new Error('Outro formato');
    guardados.set(registro.numero, guardar(registro, bytes));
    aqui = arquivo[fim] === VIRGULA[0] ? fim + 1 : fim;
    yield;
  }
  if (!arquivo.subarray(0, INICIO.length).equals(INICIO) || !arquivo.subarray(aqui).equals(FIM)) {
    throw new Error('Outro formato');
  }
}

interface Lido {
  guardados: Guardados;
  /** It holds something that is no bank, or is damaged: it is kept under another name, never written over. */
  estranho?: true;
}

/** Reads the file in any layout. Of a damaged one, what stands whole before the damage. */
function* ler(arquivo: Buffer): Leitura<Lido> {
  const guardados: Guardados = new Map();
  try {
    yield* recortar(arquivo, guardados);
    return { guardados };
  } catch {
    const processos = comoRegistro(comoRegistro(lerTexto(arquivo))?.processos);
    if (!processos) return { guardados, estranho: true };
    for (const [numero, registro] of Object.entries(processos)) {
      const lido = comoRegistro(registro);
      if (lido) guardados.set(numero, guardar(completar(numero, lido)));
    }
    return { guardados };
  }
}

function lerTexto(arquivo: Buffer): unknown {
  try {
    return JSON.parse(arquivo.toString());
  } catch {
    return undefined;
  }
}

/** One for all writes, since none begins before another has ended: getting new memory would take longer than filling it. */
let blocoDeEscrita: Buffer | undefined;

/** Thousands of small pieces, written as a few large ones. */
function* emBlocos(partes: Iterable<Uint8Array>): Generator<Uint8Array> {
  blocoDeEscrita ??= Buffer.allocUnsafe(4 * 1024 * 1024);
  const bloco = blocoDeEscrita;
  let cheio = 0;
  for (const parte of partes) {
    if (cheio + parte.length > bloco.length) {
      yield bloco.subarray(0, cheio);
      cheio = 0;
    }
    if (parte.length > bloco.length) yield parte;
    else {
      bloco.set(parte, cheio);
      cheio += parte.length;
    }
  }
  yield bloco.subarray(0, cheio);
}

function* comoArquivo(guardados: ReadonlyMap<string, Guardado>): Generator<Uint8Array> {
  yield INICIO;
  let primeiro = true;
  for (const [numero, { bytes }] of guardados) {
    yield Buffer.from(`${primeiro ? '' : ','}"${numero}":`);
    yield bytes;
    primeiro = false;
  }
  yield FIM;
}

/**
 * The file is read once, ahead of need and in pieces or at the first operation that can't wait, and from then on only
 * written.
 */
export function abrir(arquivo: string, aoEstranhar: (salvos: number) => void = () => {}) {
  let lidos: Guardados | undefined;
  let leitura: Leitura<Lido> | undefined;
  let adiantada: Promise<void> | undefined;
  let estranho = false;
  let mudou = false;
  /** Writes wait until all of several changes are made. */
  let emLote = false;
  /** How often another file has taken the place of the one that was read. */
  let trocas = 0;
  let vistas: readonly ProcessoDoBanco[] | undefined;
  /** Those that are queried again by themselves, a small part of a large bank. */
  let seguidas: Map<string, Seguida> | undefined;
  const seguida = ({ monitorado, carteira }: ProcessoDoBanco): boolean => monitorado || carteira;

  /** Reads on from where the last piece ended. Nothing when the time was too short for the rest. */
  function lerPor(ms: number): Guardados | undefined {
    const existe = existsSync(arquivo);
    leitura ??= ler(existe ? readFileSync(arquivo) : VAZIO);
    const limite = performance.now() + ms;
    try {
      let passo = leitura.next();
      while (!passo.done && performance.now() < limite) passo = leitura.next();
      if (!passo.done) return undefined;
      lidos = passo.value.guardados;
      estranho = passo.value.estranho ?? false;
    } catch (erro) {
      leitura = undefined;
      throw erro;
    }
    leitura = undefined;
    mudou = !existe || estranho;
    if (estranho) aoEstranhar(lidos.size);
    return lidos;
  }

  async function adiantar(): Promise<void> {
    if (!lidos && existsSync(arquivo)) {
      const antes = trocas;
      const conteudo = await readFile(arquivo);
      // Whoever couldn't wait has read it meanwhile, or a restore has replaced it.
      if (!lidos && antes === trocas) leitura ??= ler(conteudo);
    }
    while (!lidos && !lerPor(FATIA_MS)) await darAVez();
  }

  const guardados = (): Guardados => lidos ?? lerPor(Number.POSITIVE_INFINITY)!;

  /** The same list for as long as nothing changes. */
  function todas(): readonly ProcessoDoBanco[] {
    vistas ??= Array.from(guardados().values(), ({ vista }) => vista);
    return vistas;
  }

  /** After a failure everything stays in memory, and the next time tries again. */
  function gravar(): void {
    const atuais = guardados();
    if (!mudou || emLote) return;
    // A damaged file goes aside once the new one is whole: on a full disk it is all that there is.
    const destino = estranho ? `${arquivo}.novo` : arquivo;
    gravarArquivo(destino, emBlocos(comoArquivo(atuais)), { criarPasta: true, modoDaPasta: 0o700, modo: 0o600 });
    if (estranho) {
      renomear(arquivo, `${arquivo}.${Date.now()}.estranho`);
      renomear(destino, arquivo);
    }
    estranho = false;
    mudou = false;
  }

  return {
    /** Reads the file while other requests get their turn in between. */
    adiantar(): Promise<void> {
      adiantada ??= adiantar().finally(() => {
        adiantada = undefined;
      });
      return adiantada;
    },
    /** Another file has taken the place of the one that was read. */
    reler(): void {
      lidos = undefined;
      leitura = undefined;
      vistas = undefined;
      seguidas = undefined;
      mudou = false;
      trocas++;
    },
    vistas: todas,
    seguidas(): Iterable<Seguida> {
      seguidas ??= new Map(todas().flatMap((vista) => (seguida(vista) ? [[vista.numero, comoSeguida(vista)]] : [])));
      return seguidas.values();
    },
    quantos: (): number => guardados().size,
    obter(numero: string): RegistroBanco | undefined {
      const guardado = guardados().get(numero);
      return guardado && interpretar(guardado.bytes);
    },
    definir(registro: RegistroBanco): void {
      const guardado = guardar(registro);
      guardados().set(registro.numero, guardado);
      vistas = undefined;
      if (seguida(guardado.vista)) seguidas?.set(registro.numero, comoSeguida(guardado.vista));
      else seguidas?.delete(registro.numero);
      mudou = true;
    },
    remover(numero: string): boolean {
      const removido = guardados().delete(numero);
      vistas = undefined;
      seguidas?.delete(numero);
      mudou ||= removido;
      return removido;
    },
    gravar,
    /** Many changes that belong together are written once: each write is that of the whole file. */
    deUmaVez(mudar: () => void): void {
      emLote = true;
      try {
        mudar();
      } finally {
        emLote = false;
        gravar();
      }
    },
  };
}
