/*
 * Turns the bytes of an export into rows, choosing the reader by the file's extension. A ZIP takes
 * a longer way: its entries are unpacked, a folder common to them all is dropped, its single data
 * file is found, and that file goes through `read` again. Whatever else lies in the archive is
 * listed as an attachment, and a manifest, where there is one, travels along as the package. What
 * can't be used ends in an error whose message is written for the user.
 */
import { extname, posix } from 'node:path';
import { decodificar } from '../../formats/codificacao.js';
import type { ContarNomes, Linha } from '../../formats/tabela.js';
import { parseXlsx } from '../../formats/xlsx.js';
import { type EntradasZip, zipEntries } from '../../formats/zip.js';
import { comoRegistro } from '../../shared/texto.js';
import { ANTERIOR } from '../produto-anterior.js';
import { parseXml } from './exportacao-xml.js';
import { contarNomes } from './migracao-core.js';

const MANIFESTO = 'vestorin-migracao.json';
const MAX_MANIFESTO = 1024 * 1024;
/**
 * JSON nested deeper than this is refused before `JSON.parse` sees it.
 */
const MAIS_NIVEIS = 100;

/** The manifest of a migration package as it was read, with every file of its ZIP. */
export interface PacoteMigracao {
  versao: 1;
  registros: object;
  anexos?: unknown;
  arquivos: EntradasZip;
  [campo: string]: unknown;
}

export interface LeituraImportacao {
  /** Text by column; the rows of a JSON file are whatever it holds. */
  rows: unknown[];
  fonte: string;
  /** The other files of a ZIP; none outside a ZIP. */
  anexos: string[];
  pacote: PacoteMigracao | null;
  /** Other sheets of the same workbook, which aren't read. */
  abasDeFora?: readonly string[];
}

/** The reader of delimited text: `read(bytes, extensao, { parseCsv })`. */
interface LeitorDelimitado {
  parseCsv(texto: string, contarNomes: ContarNomes): Linha[];
}

/** The parser takes its time for what is nested in itself a million times, and nobody exports that. */
function aninhadoDemais(texto: string): boolean {
  let niveis = 0;
  let emTexto = false;
  // Stops as soon as the limit is passed, so a text of a million brackets costs only about a
  // hundred steps.
  for (let posicao = 0; posicao < texto.length && niveis <= MAIS_NIVEIS; posicao++) {
    const letra = texto[posicao];
    // Brackets within a string open nothing. There a backslash skips the character after it, so
    // that an escaped quote doesn't end the string.
    if (letra === '"') emTexto = !emTexto;
    else if (emTexto) posicao += Number(letra === '\\');
    else if (letra === '[' || letra === '{') niveis++;
    else if (letra === ']' || letra === '}') niveis--;
  }
  return niveis > MAIS_NIVEIS;
}

function lerJson(texto: string): unknown {
  if (aninhadoDemais(texto)) throw new Error('O arquivo está danificado');
  try {
    return JSON.parse(texto);
  } catch (causa) {
    throw new Error('O arquivo está danificado', { cause: causa });
  }
}

function linhasJson(texto: string): unknown[] {
  const valor = lerJson(texto);
  // Either the list itself or an object that holds it under `processos`.
  const linhas = Array.isArray(valor) ? valor : comoRegistro(valor)?.processos;
  if (!Array.isArray(linhas)) throw new Error('Não há processos neste arquivo');
  return linhas;
}

const DE_PAPEIS = /^(anexos|documentos|attachments|files)$/i;

/** Whoever compresses a folder gets an archive in which everything lies in that folder. */
function semPastaComum(arquivos: EntradasZip): EntradasZip {
  const [primeiro = ''] = arquivos.keys();
  // "Export/dados.csv" gives "Export/". A path without a slash gives the empty text, because -1 +
  // 1 is 0, and then nothing is cut off.
  const pasta = primeiro.slice(0, primeiro.indexOf('/') + 1);
  // A folder of papers keeps its name, since `ehArquivoDeDados` knows by it that a CSV inside is
  // an attachment and not the data.
  const comum = pasta && !DE_PAPEIS.test(pasta.slice(0, -1));
  if (!comum || ![...arquivos.keys()].every((caminho) => caminho.startsWith(pasta))) return arquivos;
  return new Map([...arquivos].map(([caminho, bytes]) => [caminho.slice(pasta.length), bytes]));
}

function ehArquivoDeDados(caminho: string): boolean {
  const pastas = posix.dirname(caminho).split('/');
  const nome = posix.basename(caminho).toLowerCase();
  return (
    /\.(csv|json|txt|xml|xlsx)$/.test(nome) &&
    nome !== MANIFESTO &&
    nome !== ANTERIOR.arquivoMigracao &&
    !pastas.some((pasta) => DE_PAPEIS.test(pasta))
  );
}

function lerManifesto(arquivos: EntradasZip): PacoteMigracao | null {
  const bytes = arquivos.get(MANIFESTO);
  if (!bytes) return null;
  // Checked before the bytes are decoded and parsed.
  if (bytes.length > MAX_MANIFESTO) throw new Error('A lista do pacote é grande demais');
  const manifesto = comoRegistro(lerJson(bytes.toString('utf8').normalize()));
  const registros = manifesto?.registros;
  if (manifesto?.versao !== 1 || typeof registros !== 'object' || registros === null) {
    throw new Error('A lista do pacote, vestorin-migracao.json, está errada');
  }
  // The spread comes first: a field `arquivos` in the manifest can't take the place of the ZIP's
  // entries.
  return { ...manifesto, versao: 1, registros, arquivos };
}

function lerPacote(bytes: Uint8Array, csv: LeitorDelimitado): LeituraImportacao {
  const arquivos = semPastaComum(zipEntries(bytes));
  const caminhos = [...arquivos.keys()];
  const [dados, ...outros] = caminhos.filter(ehArquivoDeDados);
  // None is as wrong as two: nothing here could tell which of them holds the lawsuits.
  if (!dados || outros.length) {
    throw new Error('O ZIP precisa ter um só arquivo de dados (XLSX, CSV, XML, JSON ou texto)');
  }
  const pacote = lerManifesto(arquivos);
  // Goes one level deep at most, since `ehArquivoDeDados` accepts no .zip.
  const { rows, abasDeFora } = read(arquivos.get(dados)!, extname(dados), csv);
  const anexos = caminhos.filter((caminho) => caminho !== dados && caminho !== MANIFESTO);
  return { rows, fonte: dados, anexos, pacote, abasDeFora };
}

/** Reads the export of another system into rows; the extension has its dot. */
export function read(bytes: Uint8Array, extensao: string, csv: LeitorDelimitado): LeituraImportacao {
  const avulso = (rows: unknown[], fonte: string): LeituraImportacao => ({ rows, fonte, anexos: [], pacote: null });
  const formato = extensao.toLowerCase();
  switch (formato) {
    case '.zip':
      return lerPacote(bytes, csv);
    case '.xlsx': {
      const { linhas, abasDeFora } = parseXlsx(bytes, contarNomes);
      return { ...avulso(linhas, 'Excel'), abasDeFora };
    }
    case '.csv':
    case '.txt':
      // The parser is given `contarNomes` to tell the line of column names from titles and filters
      // above it.
      return avulso(csv.parseCsv(decodificar(bytes), contarNomes), 'Texto');
    case '.xml':
      return avulso(parseXml(decodificar(bytes)), 'XML');
    case '.json':
      return avulso(linhasJson(decodificar(bytes)), 'JSON');
    case '.xls':
      throw new Error('Este é o formato antigo do Excel (.xls). Abra o arquivo no Excel e salve-o como .xlsx.');
    default:
      throw new Error(`O Vestorin não lê arquivos ${formato}`);
  }
}
