/*
 * Keeps the picture of the local account's signature in a collection that can also hold entries of
 * other accounts. Each change reads the whole list, drops the local entries and writes the rest
 * back with the new ones, so at most one local signature remains after a write. Saving validates
 * the picture before the collection is touched.
 */
import type { Colecao } from '../../disk/colecao.js';
import { agoraIso } from '../../shared/datas.js';
import { type AssinaturaVisual, MAIOR_ASSINATURA } from '../../shared/documents/identidade.js';
import type { Sucesso } from '../../shared/pedidos.js';
import { comoTexto } from '../../shared/texto.js';
import { lerImagem } from './imagem.js';

/** The local account. A restored backup may hold signatures of others, which stay as they are. */
const TITULAR_LOCAL = 'conta-local';

/** As long as the largest picture can be in a data address. */
const MAIOR_TEXTO = 'data:image/jpeg;base64,'.length + (MAIOR_ASSINATURA / 3) * 4;

const MARCAS = { png: Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), jpg: Buffer.from([0xff, 0xd8]) };

function validar(valor: unknown): string {
  const texto = comoTexto(valor);
  // Checked before decoding, so an oversized text never becomes a buffer. Base64 spends four
  // characters on three bytes.
  if (texto.length > MAIOR_TEXTO) throw new Error('A imagem passa de 1,5 MB');
  const imagem = lerImagem(texto);
  if (!imagem) throw new Error('Escolha uma imagem PNG ou JPEG');
  const { bytes, extensao } = imagem;
  if (bytes.length > MAIOR_ASSINATURA) throw new Error('A imagem passa de 1,5 MB');
  const marca = MARCAS[extensao];
  // The type in the address is only a claim: the bytes must begin with the mark of that same type.
  if (bytes.length < 50 || !bytes.subarray(0, marca.length).equals(marca)) {
    throw new Error('Este arquivo não é uma imagem PNG ou JPEG');
  }
  return texto;
}

export function criar({ pasta, colecao }: { pasta: string; colecao: Colecao<readonly AssinaturaVisual[]> }) {
  const minhas = () => colecao.ler(pasta).filter(({ userId }) => userId === TITULAR_LOCAL);
  const substituir = (...novas: AssinaturaVisual[]): void => {
    const dosOutros = colecao.ler(pasta).filter(({ userId }) => userId !== TITULAR_LOCAL);
    colecao.gravar(pasta, [...dosOutros, ...novas]);
  };

  return {
    /** Never the picture itself. */
    minhas: () => minhas().map(({ tipo, atualizadoEm }) => ({ tipo, atualizadoEm })),
    minhaImagem: (): string | null => minhas()[0]?.imagem ?? null,
    salvar(entrada: unknown): Sucesso {
      const imagem = validar(entrada);
      substituir({ userId: TITULAR_LOCAL, imagem, atualizadoEm: agoraIso(), tipo: 'visual-não-certificada' });
      return { sucesso: true };
    },
    excluir(): true {
      // Without arguments nothing is added, so the others' entries are all that is written back.
      substituir();
      return true;
    },
  };
}
