import sistema from 'node:fs';
import { dirname, isAbsolute, join, relative, sep } from 'node:path';
import { descarregarPasta, renomear } from '../disk/arquivo.js';
import { serializar } from '../disk/json.js';
import { agoraIso } from '../shared/datas.js';
import { ANTERIOR } from '../store/produto-anterior.js';

export const PASTA_DADOS = 'Vestorin';

interface PastaPreparada {
  pasta: string;
  /** True only when this call copied the former product's folder. */
  migrada: boolean;
  origem?: string;
}

/**
 * Answers the data folder. On a computer's first start it begins as a copy of the former product's folder,
 * when there is one, and comes into being complete or not at all.
 */
export function prepararPastaDados(
  pastaAplicativos: string,
  { fsImpl: fs = sistema }: { fsImpl?: typeof sistema } = {},
): PastaPreparada {
  const pasta = join(pastaAplicativos, PASTA_DADOS);
  if (fs.statSync(pasta, { throwIfNoEntry: false })) {
    // Data that can't be read would look like an office that has none yet.
    fs.readdirSync(pasta);
    return { pasta, migrada: false };
  }

  const origem = join(pastaAplicativos, ANTERIOR.pastaDados);
  if (!fs.existsSync(origem)) {
    criar(fs, pasta);
    return { pasta, migrada: false };
  }

  const copia = `${pasta}.copiando-${process.pid}`;
  fs.rmSync(copia, { recursive: true, force: true });
  try {
    copiar(fs, origem, copia);
    renomear(copia, pasta);
    descarregarPasta(pastaAplicativos);
  } catch (erro) {
    // On a full disk, a part of a copy left behind by each attempt would keep it full.
    fs.rmSync(copia, { recursive: true, force: true });
    // Another start of the same moment was quicker.
    if (fs.existsSync(pasta)) return { pasta, migrada: false };
    throw erro;
  }
  return { pasta, migrada: true, origem };
}

function criar(fs: typeof sistema, pasta: string): void {
  try {
    fs.mkdirSync(pasta, { recursive: true, mode: 0o700 });
  } catch (erro) {
    // Of a disk that takes no writing, the call above says that there is no such folder.
    let acima = dirname(pasta);
    while (!fs.existsSync(acima)) acima = dirname(acima);
    fs.accessSync(acima, fs.constants.W_OK);
    throw erro;
  }
}

function copiar(fs: typeof sistema, origem: string, copia: string): void {
  // What a link leads to is copied: a link in the copy would let new work change the original.
  fs.cpSync(origem, copia, {
    recursive: true,
    preserveTimestamps: true,
    errorOnExist: true,
    force: false,
    dereference: true,
    filter: (item) => levaAAlgo(fs, item),
  });
  // The copy brings the permissions of the former folder, which may be open to every user of the computer.
  fs.chmodSync(copia, 0o700);
  const procedencia = {
    copiadoDe: origem,
    em: agoraIso(),
    observacao: 'A pasta original foi preservada sem alterações.',
  };
  fs.writeFileSync(join(copia, 'origem-dos-dados.json'), serializar(procedencia));
  descarregar(fs, copia);
}

/** Neither a link to nothing, nor one to a folder that it lies in. */
function levaAAlgo(fs: typeof sistema, item: string): boolean {
  if (!fs.existsSync(item)) return false;
  if (!fs.lstatSync(item).isSymbolicLink()) return true;
  const daqui = relative(fs.realpathSync(item), fs.realpathSync(dirname(item)));
  return daqui.split(sep)[0] === '..' || isAbsolute(daqui);
}

/** The folder is copied only once: after a power cut its new name must not stand on empty files. */
function descarregar(fs: typeof sistema, pasta: string): void {
  descarregarPasta(pasta);
  for (const item of fs.readdirSync(pasta, { recursive: true, withFileTypes: true })) {
    const arquivo = join(item.parentPath, item.name);
    if (item.isDirectory()) descarregarPasta(arquivo);
    // Windows flushes only what is open for writing, which a read-only file can't be.
    if (!item.isFile() || !(fs.statSync(arquivo).mode & 0o200)) continue;
    const descritor = fs.openSync(arquivo, 'r+');
    try {
      fs.fsyncSync(descritor);
    } finally {
      fs.closeSync(descritor);
    }
  }
}
