import { closeSync, openSync, readSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { ilegivel } from '../../disk/arquivo.js';
import { estaLegivel, nomeGuardadoValido } from '../../disk/arquivos-guardados.js';
import { danificado, lerJson } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import type { ItemRepositorio } from '../../shared/store/arquivos.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_ANEXOS, PASTA_COMPROVANTES } from '../arquivos/anexos.js';
import { nomearPapeis } from '../arquivos/donos.js';
import { nomeNoRepositorio, PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { arquivosSumidos } from '../arquivos-sumidos.js';
import { COLECOES, partesDe, TODAS } from '../colecoes.js';
import { FORMATO, INDICE, itemValido } from './formato-backup.js';

interface Guardado {
  tamanho: number;
  /** Its bytes, each piece of which is gone when the next one is read. */
  pedacos(): Iterable<Buffer>;
}
/** Stored files by their names. */
type Guardados = ReadonlyMap<string, Guardado>;

/** What a backup of the data folder carries. The stored files are read only while it is written. */
export interface DadosParaBackup {
  arquivos: Record<string, unknown>;
  anexos: Guardados;
  comprovantes: Guardados;
  indice: readonly ItemRepositorio[];
  vinculados: Guardados;
  /** The process bank, packed; none where the disk doesn't give it. */
  banco: Buffer | undefined;
  /** Documents whose files are gone from this computer, or can't be read, in the user's words: it goes without them. */
  perdidos: readonly string[];
}

/**
 * Gathers what a backup carries beside the process bank. Data that no restore would accept make it fail: a copy of them
 * would only look like a backup. A restore itself, being the way to heal them, passes `danificados`: the list receives
 * the names of such files, whose defaults then take their place. Stored files that open and then can't be read are noted
 * in `ilegiveis` while the backup is written: the next attempt goes without them.
 */
export function dadosParaBackup(
  pasta: string,
  { danificados, ilegiveis = new Set() }: { danificados?: string[]; ilegiveis?: Set<string> } = {},
): Omit<DadosParaBackup, 'banco'> & { ausentes: ReadonlyMap<string, string> } {
  const presente = (caminho: string): boolean => !ilegiveis.has(caminho) && estaLegivel(caminho);
  function ler(nome: string, padrao: unknown, aceita: (valor: unknown) => boolean): unknown {
    try {
      const valor = lerJson(join(pasta, nome));
      if (valor === undefined) return padrao;
      if (!aceita(valor)) throw danificado(nome);
      return valor;
    } catch (erro) {
      // Another program has it: it isn't lost.
      if (!danificados || (erro as NodeJS.ErrnoException).code === 'EBUSY') throw erro;
      danificados.push(nome);
      return padrao;
    }
  }

  const arquivos: Record<string, unknown> = {};
  for (const linha of TODAS) {
    const [valor, ...outras] = partesDe(pasta, linha).map((parte) => ler(parte, linha.padrao, linha.aceita));
    arquivos[linha.arquivo] = outras.length ? [valor, ...outras].flat() : valor;
  }
  const registrosDe = ({ arquivo }: { arquivo: string }) => arquivos[arquivo] as readonly unknown[];
  const { clientes, processos, financeiro, solicitacoes, prazos } = COLECOES;
  const nomear = nomearPapeis(registrosDe(clientes), registrosDe(processos), registrosDe(financeiro));
  /** By their paths in the data folder. */
  const ausentes = new Map(arquivosSumidos(pasta).map((arquivo) => [arquivo, `“${basename(arquivo)}”`]));

  /** The files that the records of a collection name. */
  function guardados(em: string, registros: readonly unknown[], campo: 'anexo' | 'comprovante'): Guardados {
    const presentes = new Map<string, Guardado>();
    for (const registro of registros.map(comoRegistro)) {
      const { arquivo, nome } = comoRegistro(registro?.[campo]) ?? {};
      if (!nomeGuardadoValido(arquivo)) continue;
      const caminho = join(pasta, em, arquivo);
      if (presente(caminho)) presentes.set(arquivo, guardado(caminho, ilegiveis));
      else ausentes.set(`${em}/${arquivo}`, nomear(nome, registro?.processoId));
    }
    return presentes;
  }

  const indice: ItemRepositorio[] = [];
  const vinculados = new Map<string, Guardado>();
  for (const item of ler(INDICE, [], indiceValido) as readonly ItemRepositorio[]) {
    const nome = nomeNoRepositorio(item);
    const caminho = join(pasta, PASTA_REPOSITORIO, nome);
    if (presente(caminho)) {
      indice.push(item);
      vinculados.set(nome, guardado(caminho, ilegiveis));
    } else if (item.ativo) {
      // Whoever archives a document that has lost its file gives it up.
      ausentes.set(`${PASTA_REPOSITORIO}/${nome}`, nomear(item.nome, item.entidadeId));
    }
  }
  const anexos = guardados(PASTA_ANEXOS, registrosDe(solicitacoes), 'anexo');
  const comprovantes = guardados(PASTA_COMPROVANTES, registrosDe(prazos), 'comprovante');
  return { arquivos, anexos, comprovantes, indice, vinculados, ausentes, perdidos: [...ausentes.values()] };
}

const indiceValido = (indice: unknown): boolean => Array.isArray(indice) && indice.every(itemValido);

function guardado(caminho: string, ilegiveis: Set<string>): Guardado {
  const tamanho = statSync(caminho).size;
  return {
    tamanho,
    *pedacos() {
      try {
        yield* pedacosDe(caminho, tamanho);
      } catch (erro) {
        if (ilegivel(erro)) ilegiveis.add(caminho);
        throw erro;
      }
    },
  };
}

const naMemoria = (bytes: Buffer): Guardado => ({ tamanho: bytes.length, pedacos: () => fatias(bytes) });

/** In the order in which a backup has them. */
const todosOsGuardados = ({ comprovantes, anexos, vinculados, banco }: DadosParaBackup): Guardado[] => [
  ...comprovantes.values(),
  ...anexos.values(),
  ...vinculados.values(),
  ...(banco ? [naMemoria(banco)] : []),
];

export const tamanhoDosGuardados = (dados: DadosParaBackup): number =>
  todosOsGuardados(dados).reduce((total, { tamanho }) => total + tamanho, 0);

/** How many records become text at a time: other work gets its turn in between. */
const REGISTROS = 500;

/** The JSON text of a collection, a long list in pieces. */
function* textoDe(valor: unknown): Generator<string> {
  if (!Array.isArray(valor) || valor.length <= REGISTROS) return yield JSON.stringify(valor);
  for (let inicio = 0; inicio < valor.length; inicio += REGISTROS) {
    yield `${inicio ? ',' : '['}${JSON.stringify(valor.slice(inicio, inicio + REGISTROS)).slice(1, -1)}`;
  }
  yield ']';
}

/** The JSON text of a backup piece by piece. `valorDe` writes what stands for each stored file. */
function* texto(dados: DadosParaBackup, valorDe: (guardado: Guardado) => Iterable<string>): Generator<string> {
  function* lista(grupo: Guardados): Generator<string> {
    let separador = '{';
    for (const [nome, guardado] of grupo) {
      yield `${separador}"${nome}":`;
      yield* valorDe(guardado);
      separador = ',';
    }
    yield grupo.size ? '}' : '{}';
  }
  yield '{"comprovantes":';
  yield* lista(dados.comprovantes);
  yield `,"formato":"${FORMATO}","versao":1,"geradoEm":"${agoraIso()}",`;
  yield `"perdidos":${JSON.stringify(dados.perdidos)},"arquivos":{`;
  let separador = '';
  for (const [nome, valor] of Object.entries(dados.arquivos)) {
    yield `${separador}"${nome}":`;
    yield* textoDe(valor);
    separador = ',';
  }
  yield '},"anexos":';
  yield* lista(dados.anexos);
  yield `,"repositorio":{"indice":${JSON.stringify(dados.indice)},"arquivos":`;
  yield* lista(dados.vinculados);
  yield '}';
  if (dados.banco) {
    // The last one: earlier versions read what comes before it.
    yield ',"banco":';
    yield* valorDe(naMemoria(dados.banco));
  }
  yield '}';
}

/** Whole groups of three bytes, and few enough to stay in the processor's cache on their way to the disk. */
const FATIA = 48 * 1024;

function* fatias(bytes: Buffer): Generator<Buffer> {
  for (let inicio = 0; inicio < bytes.length; inicio += FATIA) yield bytes.subarray(inicio, inicio + FATIA);
}

function* pedacosDe(caminho: string, tamanho: number): Generator<Buffer> {
  const fatia = Buffer.allocUnsafe(FATIA);
  const descritor = openSync(caminho, 'r');
  try {
    for (let posicao = 0; posicao < tamanho; ) {
      const lidos = readSync(descritor, fatia, 0, Math.min(FATIA, tamanho - posicao), posicao);
      if (!lidos) throw new Error(`O arquivo ${basename(caminho)} mudou durante o backup. Faça-o de novo.`);
      posicao += lidos;
      yield fatia.subarray(0, lidos);
    }
  } finally {
    closeSync(descritor);
  }
}

/** The whole backup as one JSON text, the files in Base64. */
export const textoDoBackup = (dados: DadosParaBackup): Generator<string> =>
  texto(dados, function* ({ pedacos }) {
    yield '"';
    for (const pedaco of pedacos()) yield pedaco.toString('base64');
    yield '"';
  });

/** A line of JSON that has the sizes of the files, then their bytes in the same order. */
export function* bytesDoBackup(dados: DadosParaBackup): Generator<Uint8Array> {
  for (const parte of texto(dados, ({ tamanho }) => [String(tamanho)])) yield Buffer.from(parte);
  yield Buffer.from('\n');
  for (const { pedacos } of todosOsGuardados(dados)) yield* pedacos();
}
