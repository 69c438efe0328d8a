import { extensaoDe } from '../../disk/arquivos-guardados.js';

const JPEG = [0xff, 0xd8, 0xff];
const INICIOS: Readonly<Record<string, readonly number[]>> = {
  '.pdf': [...Buffer.from('%PDF-')],
  '.png': [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
  '.jpg': JPEG,
  '.jpeg': JPEG,
  '.docx': [0x50, 0x4b, 0x03, 0x04],
};

/** Whether a file begins as its extension promises; a text has no zero byte and no broken character. */
export function conteudoCompativel(caminho: string, bytes: Buffer): boolean {
  if (!bytes.length) return false;
  const extensao = extensaoDe(caminho);
  if (extensao === '.txt') return !bytes.includes(0) && !bytes.toString('utf8').includes('\ufffd');
  return INICIOS[extensao]?.every((byte, posicao) => bytes[posicao] === byte) ?? false;
}
