import { crc32, inflateRawSync } from 'node:zlib';

/** The largest ZIP file, entry and sum of entries that is read, and the longest XML text. */
export const LIMIT = 24 * 1024 * 1024;

const MAX_ENTRADAS = 200;

export type EntradasZip = Map<string, Buffer>;

/** A workbook with a password comes within another kind of file, under this name. */
const PROTEGIDO = Buffer.from('EncryptedPackage', 'utf16le');

/** The record at the end of the archive, behind which only a comment may stand. */
function registroFinal(zip: Buffer): number {
  for (let posicao = zip.length - 22; posicao >= Math.max(0, zip.length - 65_557); posicao--) {
    if (zip.readUInt32LE(posicao) === 0x06054b50) return posicao;
  }
  if (zip.includes(PROTEGIDO)) {
    throw new Error('Este arquivo do Excel ou do Word tem senha. Abra-o, salve-o sem senha e escolha-o de novo');
  }
  throw new Error('O arquivo está danificado');
}

const CP850 =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0';

/**
 * Windows in Brazil writes names in its old console's code page, which is hardly ever valid UTF-8. Some Macs write an
 * accent beside its letter, which looks the same and is another name.
 */
function lerNome(bytes: Buffer): string {
  const nome = bytes.toString('utf8').normalize();
  if (!nome.includes('\ufffd')) return nome;
  return Array.from(bytes, (byte) => (byte < 128 ? String.fromCharCode(byte) : CP850[byte - 128])).join('');
}

/** An entry as the central directory has it; archives written as a stream have the sizes only there. */
function lerDiretorio(zip: Buffer, posicao: number) {
  if (posicao + 46 > zip.length || zip.readUInt32LE(posicao) !== 0x02014b50)
    throw new Error('O arquivo está danificado');
  const fimDoNome = posicao + 46 + zip.readUInt16LE(posicao + 28);
  return {
    criptografada: (zip.readUInt16LE(posicao + 8) & 1) === 1,
    metodo: zip.readUInt16LE(posicao + 10),
    crc: zip.readUInt32LE(posicao + 16),
    comprimido: zip.readUInt32LE(posicao + 20),
    tamanho: zip.readUInt32LE(posicao + 24),
    local: zip.readUInt32LE(posicao + 42),
    caminho: lerNome(zip.subarray(posicao + 46, fimDoNome)),
    proxima: fimDoNome + zip.readUInt16LE(posicao + 30) + zip.readUInt16LE(posicao + 32),
  };
}

type Entrada = ReturnType<typeof lerDiretorio>;

const caminhoInseguro = (caminho: string): boolean => /^\/|\.\.|\\|^[a-z]:/i.test(caminho);

/** What macOS and its folders add to an archive beside the user's files. */
const doSistema = (caminho: string): boolean => /^__MACOSX\/|(^|\/)\.DS_Store$/.test(caminho);

/** All entries but those of the system. */
function listar(zip: Buffer): Entrada[] {
  const fim = registroFinal(zip);
  const entradas: Entrada[] = [];
  let posicao = zip.readUInt32LE(fim + 16);
  for (let faltam = zip.readUInt16LE(fim + 10); faltam > 0; faltam--) {
    const entrada = lerDiretorio(zip, posicao);
    posicao = entrada.proxima;
    if (!doSistema(entrada.caminho)) entradas.push(entrada);
    if (entradas.length > MAX_ENTRADAS) throw new Error('O ZIP tem mais de 200 arquivos');
  }
  return entradas;
}

export function inflar(dados: Buffer, maximo = LIMIT): Buffer {
  try {
    return inflateRawSync(dados, { maxOutputLength: maximo });
  } catch (causa) {
    throw new Error('O arquivo está danificado', { cause: causa });
  }
}

function extrairDados(zip: Buffer, { local, metodo, comprimido, tamanho, crc }: Entrada): Buffer {
  if (metodo !== 0 && metodo !== 8) throw new Error('Compressão ZIP não suportada');
  if (local + 30 > zip.length || zip.readUInt32LE(local) !== 0x04034b50) throw new Error('Entrada ZIP inválida');
  const inicio = local + 30 + zip.readUInt16LE(local + 26) + zip.readUInt16LE(local + 28);
  if (inicio + comprimido > zip.length) throw new Error('ZIP truncado');
  const guardados = zip.subarray(inicio, inicio + comprimido);
  const dados = metodo === 8 ? inflar(guardados) : guardados;
  if (dados.length !== tamanho) throw new Error('Tamanho ZIP divergente');
  if (crc32(dados) !== crc) throw new Error('Verificação CRC do ZIP falhou');
  return dados;
}

/** The files of a ZIP archive by their path, in the order of its directory. `grande` is the refusal of one that its user knows as something else. */
export function zipEntries(bytes: Uint8Array, grande?: string): EntradasZip {
  const zip = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  if (zip.length > LIMIT) throw new Error(grande ?? 'ZIP acima de 24 MB');
  const entradas: EntradasZip = new Map();
  let total = 0;
  for (const entrada of listar(zip)) {
    const { caminho, comprimido, tamanho, criptografada } = entrada;
    if (criptografada) throw new Error('ZIP criptografado requer extração autorizada antes da importação');
    if (entradas.has(caminho)) throw new Error('Nomes de arquivo duplicados dentro do ZIP');
    if (caminhoInseguro(caminho)) throw new Error('Caminho inseguro no ZIP');
    if (caminho.endsWith('/')) continue;
    if (comprimido > LIMIT || total + tamanho > LIMIT) throw new Error(grande ?? 'ZIP excede 24 MB descompactados');
    entradas.set(caminho, extrairDados(zip, entrada));
    total += tamanho;
  }
  return entradas;
}
