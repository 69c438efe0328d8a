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
