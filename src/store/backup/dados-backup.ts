import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { nomeGuardadoValido } from '../../disco/arquivos-guardados.js';
import { lerJson } from '../../disco/json.js';
import type { ItemRepositorio } from '../../shared/arquivos.js';
import { agoraIso } from '../../shared/datas.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_ANEXOS } from '../arquivos/anexos.js';
import { PASTA_COMPROVANTES } from '../arquivos/comprovantes.js';
import { nomeNoRepositorio, PASTA_REPOSITORIO } from '../arquivos/repositorio.js';
import { COLECOES, ehLista, type Limite, TODAS } from '../colecoes.js';
import { limitado, semLimite } from './envelope-backup.js';
import { FORMATO, INDICE, itemValido, MAXIMO_DE_ITENS } from './formato-backup.js';

/** Stored files by their names, each with its path. */
type Guardados = ReadonlyMap<string, string>;

/** What a backup of the data folder carries. The stored files are read only while it is written. */
interface DadosParaBackup {
  arquivos: Record<string, unknown>;
  anexos: Guardados;
  comprovantes: Guardados;
  indice: readonly ItemRepositorio[];
  vinculados: Guardados;
}

/**
 * Gathers what a backup carries. Data that no restore would accept make it fail: a copy of them would only look
 * like a backup. A restore itself, being the way to heal them, passes `danificados`: the list receives the names of
 * such files, whose defaults then take their place.
 */
export function dadosParaBackup(pasta: string, danificados?: string[]): DadosParaBackup {
  const limite = danificados ? semLimite : limitado;
  function ler(nome: string, padrao: unknown, recusaDe: (valor: unknown, limite: Limite) => string | false): unknown {
    try {
      const valor = lerJson(join(pasta, nome));
      if (valor === undefined) return padrao;
      const recusa = recusaDe(valor, limite);
      if (recusa) throw new Error(recusa);
      return valor;
    } catch (erro) {
      if (!danificados) throw erro;
      danificados.push(nome);
      return padrao;
    }
  }

  const arquivos: Record<string, unknown> = {};
  for (const { arquivo, padrao, aceita, recusaNoBackup } of TODAS) {
    arquivos[arquivo] = ler(arquivo, padrao, (valor) => !aceita(valor, limite) && recusaNoBackup);
  }
  const indice = ler(INDICE, [], recusaDoIndice) as readonly ItemRepositorio[];
  return {
    arquivos,
    anexos: guardados(join(pasta, PASTA_ANEXOS), arquivos[COLECOES.solicitacoes.arquivo], 'anexo'),
    comprovantes: guardados(join(pasta, PASTA_COMPROVANTES), arquivos[COLECOES.prazos.arquivo], 'comprovante'),
    indice,
    vinculados: vinculados(join(pasta, PASTA_REPOSITORIO), indice),
  };
}

function recusaDoIndice(indice: unknown, limite: Limite): string | false {
  if (!ehLista(indice, limite(MAXIMO_DE_ITENS))) return 'Índice de documentos vinculados inválido';
  return !indice.every(itemValido) && 'Índice de anexo inválido';
}

/** The files that the records of a collection name; a missing one is left out. */
function guardados(pasta: string, registros: unknown, campo: 'anexo' | 'comprovante'): Guardados {
  const nomes = (registros as readonly unknown[])
    .map((registro) => comoRegistro(comoRegistro(registro)?.[campo])?.arquivo)
    .filter(nomeGuardadoValido);
  return new Map(nomes.map((nome) => [nome, join(pasta, nome)] as const).filter(([, caminho]) => existsSync(caminho)));
}

function vinculados(pasta: string, indice: readonly ItemRepositorio[]): Guardados {
  return new Map(
    indice.map((item) => {
      const nome = nomeNoRepositorio(item);
      const caminho = join(pasta, nome);
      if (!existsSync(caminho)) throw new Error(`Documento vinculado ausente no backup: ${item.nome}`);
      return [nome, caminho];
    }),
  );
}

/** The size of the stored files that a backup would carry. */
export const tamanhoDosArquivos = ({ anexos, comprovantes, vinculados }: DadosParaBackup): number =>
  [...anexos.values(), ...comprovantes.values(), ...vinculados.values()].reduce(
    (total, caminho) => total + statSync(caminho).size,
    0,
  );

/** The JSON text of a backup, file by file; or of its records only. */
export function* textoDoBackup(dados: DadosParaBackup, comArquivos = true): Generator<string> {
  const emBase64 = (arquivos: Guardados) => textoDosArquivos(comArquivos ? arquivos : new Map());
  yield '{"comprovantes":';
  yield* emBase64(dados.comprovantes);
  yield `,"formato":"${FORMATO}","versao":1,"geradoEm":"${agoraIso()}","arquivos":{`;
  let separador = '';
  for (const [nome, valor] of Object.entries(dados.arquivos)) {
    yield `${separador}"${nome}":${JSON.stringify(valor)}`;
    separador = ',';
  }
  yield '},"anexos":';
  yield* emBase64(dados.anexos);
  yield `,"repositorio":{"indice":${JSON.stringify(dados.indice)},"arquivos":`;
  yield* emBase64(dados.vinculados);
  yield '}}';
}

/** Whole groups of three bytes, and few enough to stay in the processor's cache on their way to the disk. */
const FATIA = 48 * 1024;

// Written by hand, since JSON.stringify would look for escapes in megabytes that never need one.
function* textoDosArquivos(arquivos: Guardados): Generator<string> {
  let separador = '{';
  for (const [nome, caminho] of arquivos) {
    yield `${separador}"${nome}":"`;
    const bytes = readFileSync(caminho);
    for (let inicio = 0; inicio < bytes.length; inicio += FATIA) {
      yield bytes.toString('base64', inicio, inicio + FATIA);
    }
    yield '"';
    separador = ',';
  }
  yield arquivos.size ? '}' : '{}';
}
