/*
 * Opens a Word document, which is a ZIP archive, from memory and returns its parts. The path goes
 * from the end record to the directory, and from each directory entry to the local header and the
 * data behind it. Sizes are checked as declared before a part is inflated and as measured
 * afterwards. A failure throws, so the caller gets a complete map or none.
 */
import { inflar } from '../../formats/zip.js';

const MAIOR_ARQUIVO = 22_000_000;
const MAIOR_COMPONENTE = 20_000_000;
const MAIOR_TOTAL = 65_000_000;

const DANIFICADO = 'O arquivo do Word está danificado';

/** The record at the end of the archive, behind which only a comment may stand. */
function registroFinal(zip: Buffer): number {
  // The record has 22 bytes without its comment, so starting the search there keeps the later
  // reads within the buffer.
  const posicao = zip.lastIndexOf('PK\x05\x06', zip.length - 22, 'latin1');
  if (posicao < 0 || posicao < zip.length - 65_558) throw new Error(DANIFICADO);
  return posicao;
}

const nomeInseguro = (nome: string): boolean =>
  !nome || nome.startsWith('/') || nome.includes('\\') || nome.split('/').includes('..');

function extrair(zip: Buffer, cabecalho: number): Buffer {
  const comprimido = zip.readUInt32LE(cabecalho + 20);
  const local = zip.readUInt32LE(cabecalho + 42);
  if (local + 30 > zip.length || zip.readUInt32LE(local) !== 0x04034b50) throw new Error(DANIFICADO);
  // The name and extra field can have other lengths here than in the directory, so the start of
  // the data is worked out from the local header.
  const inicio = local + 30 + zip.readUInt16LE(local + 26) + zip.readUInt16LE(local + 28);
  if (inicio + comprimido > zip.length) throw new Error(DANIFICADO);
  const guardados = zip.subarray(inicio, inicio + comprimido);
  const deflacionado = zip.readUInt16LE(cabecalho + 10) === 8;
  const dados = deflacionado ? inflar(guardados, MAIOR_COMPONENTE) : guardados;
  if (dados.length !== zip.readUInt32LE(cabecalho + 24)) throw new Error(DANIFICADO);
  return dados;
}

/** The parts of a Word document by their name, in the order of its directory. */
export function unzipDocx(bytes: unknown): Map<string, Buffer> {
  if (!(bytes instanceof Uint8Array) || bytes.length < 22 || bytes.length > MAIOR_ARQUIVO) {
    throw new Error('O arquivo do Word está vazio ou é grande demais');
  }
  // This is a view of the caller's memory, not a copy, and parts stored without compression are
  // views of it too.
  const zip = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  const fim = registroFinal(zip);
  const quantas = zip.readUInt16LE(fim + 10);
  let posicao = zip.readUInt32LE(fim + 16);
  if (quantas > 2000 || posicao + zip.readUInt32LE(fim + 12) > zip.length) {
    throw new Error(DANIFICADO);
  }

  const partes = new Map<string, Buffer>();
  let total = 0;
  for (let faltam = quantas; faltam > 0; faltam--) {
    if (posicao + 46 > zip.length || zip.readUInt32LE(posicao) !== 0x02014b50) throw new Error(DANIFICADO);
    if (zip.readUInt16LE(posicao + 8) & 1) throw new Error('O arquivo do Word tem senha. Tire-a e anexe de novo');
    const tamanho = zip.readUInt32LE(posicao + 24);
    // The sum grows before extraction, so an archive over the limit is refused before this part is
    // inflated.
    total += tamanho;
    if (![0, 8].includes(zip.readUInt16LE(posicao + 10))) throw new Error(DANIFICADO);
    if (tamanho > MAIOR_COMPONENTE || total > MAIOR_TOTAL) throw new Error('O arquivo do Word é grande demais');
    const fimDoNome = posicao + 46 + zip.readUInt16LE(posicao + 28);
    const nome = zip.toString('utf8', posicao + 46, fimDoNome);
    // A repeated name would silently replace the earlier part in the map.
    if (nomeInseguro(nome) || partes.has(nome)) throw new Error(DANIFICADO);
    partes.set(nome, extrair(zip, posicao));
    posicao = fimDoNome + zip.readUInt16LE(posicao + 30) + zip.readUInt16LE(posicao + 32);
  }
  if (!partes.has('word/document.xml') || !partes.has('[Content_Types].xml')) {
    throw new Error('Este arquivo não é do Word');
  }
  return partes;
}
