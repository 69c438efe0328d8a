import { tipoDeImagem } from '../../shared/documents/identidade.js';

export interface Imagem {
  extensao: 'png' | 'jpg';
  bytes: Buffer;
}

/** The picture in a data address, or undefined when there is none that a document can carry. */
export function lerImagem(endereco: string): Imagem | undefined {
  const tipo = tipoDeImagem(endereco);
  if (!tipo) return undefined;
  const bytes = Buffer.from(endereco.slice(endereco.indexOf(',') + 1), 'base64');
  return { extensao: tipo === 'png' ? 'png' : 'jpg', bytes };
}

export interface Tamanho {
  largura: number;
  altura: number;
}

/** The frame header of a JPEG, behind segments that each tell their length. */
function tamanhoDoJpeg(bytes: Buffer): Tamanho | undefined {
  for (let posicao = 2; posicao + 9 <= bytes.length; posicao += 2 + bytes.readUInt16BE(posicao + 2)) {
    const marca = bytes[posicao + 1]!;
    const eQuadro = marca >= 0xc0 && marca <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marca);
    if (eQuadro) return { largura: bytes.readUInt16BE(posicao + 7), altura: bytes.readUInt16BE(posicao + 5) };
  }
  return undefined;
}

/** The size of a picture in pixels; undefined when it doesn't tell. The name of its file may say the other kind. */
export function tamanhoDe({ bytes }: Imagem): Tamanho | undefined {
  const tamanho =
    bytes.readUInt16BE(0) === 0xffd8
      ? tamanhoDoJpeg(bytes)
      : { largura: bytes.readUInt32BE(16), altura: bytes.readUInt32BE(20) };
  return tamanho?.largura && tamanho.altura ? tamanho : undefined;
}
