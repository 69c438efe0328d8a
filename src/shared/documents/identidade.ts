import { local, type Sucesso } from '../pedidos.js';
import type { ConfiguracaoEscritorio } from '../store/escritorio.js';
import { comoTexto } from '../texto.js';

/** What every document of the office carries besides its text. */
export interface IdentidadeDocumentos {
  /** Empty for the name in the office's settings. */
  nomeExibicao: string;
  /** `#` and six upper-case hexadecimal digits. */
  corPrimaria: string;
  /** An image as a data address. */
  logo: string | null;
  observacaoRodape: string;
  /** Null for the office's e-mail and telephone, empty for no contact at all. */
  contatoCabecalho: string | null;
}

/** A picture of a signature; it certifies nothing. */
export interface AssinaturaVisual {
  userId: string;
  imagem: string;
  atualizadoEm: string;
  tipo: 'visual-não-certificada';
}

export const MAIOR_LOGO = 1_800_000;
export const MAIOR_ASSINATURA = 1_500_000;

const COR_PADRAO = '#173A63';

/** A colour as it is stored; whatever isn't one becomes the usual blue. */
export function corHex(valor: unknown): string {
  const [, digitos] = /^#?([0-9a-f]{6})$/i.exec(comoTexto(valor).trim()) ?? [];
  return digitos ? `#${digitos.toUpperCase()}` : COR_PADRAO;
}

/** The kind of picture that a data address holds, or undefined when it isn't one that documents can carry. */
export const tipoDeImagem = (endereco: string): 'png' | 'jpeg' | undefined =>
  /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/.exec(endereco)?.[1] as 'png' | 'jpeg' | undefined;

/** What the letterhead says where the office chose no contact of its own. */
export const contatoDoEscritorio = ({ email, telefone }: ConfiguracaoEscritorio): string =>
  [email, telefone].filter(Boolean).join(' · ');

export const pedidosDeIdentidade = {
  obterIdentidadeDocumentos: local<() => IdentidadeDocumentos>('documentosIdentidade:obter'),
  salvarIdentidadeDocumentos:
    local<(dados: Partial<IdentidadeDocumentos>) => IdentidadeDocumentos>('documentosIdentidade:salvar'),

  listarAssinaturas: local<() => readonly Pick<AssinaturaVisual, 'tipo' | 'atualizadoEm'>[]>('assinaturas:listar'),
  salvarAssinatura: local<(imagem: string) => Sucesso>('assinaturas:salvar'),
  excluirAssinatura: local<() => true>('assinaturas:excluir'),
};
