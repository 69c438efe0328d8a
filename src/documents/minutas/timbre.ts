/*
 * Merges the identity chosen for documents with the office's settings into the trimmed words,
 * colour and logo that paraImprimir prints.
 */
import { contatoDoEscritorio, type IdentidadeDocumentos } from '../../shared/documents/identidade.js';
import { type ConfiguracaoEscritorio, nomeDoEscritorio } from '../../shared/store/escritorio.js';

/** The letterhead as documents print it. */
export interface Timbre {
  nomeEscritorio: string;
  corPrimaria: string;
  logo: string | null;
  rodape: string;
  contato: string;
}

export const LEGENDA_DA_ASSINATURA = 'Imagem de assinatura, sem certificado digital';

/** The letterhead that the office chose, with its settings where it chose nothing. */
export function timbreDe(identidade: IdentidadeDocumentos, configuracao: ConfiguracaoEscritorio): Timbre {
  // Only null or undefined falls back to the settings: a contact left as an empty string stays
  // empty.
  const contato = (identidade.contatoCabecalho ?? contatoDoEscritorio(configuracao)).trim();
  // In order of preference; the first that is not blank becomes the footer.
  const rodapes = [identidade.observacaoRodape, contato, configuracao.enderecoPerfil];
  return {
    contato,
    nomeEscritorio: identidade.nomeExibicao.trim() || nomeDoEscritorio(configuracao),
    corPrimaria: identidade.corPrimaria,
    logo: identidade.logo,
    rodape: rodapes.find((texto) => texto.trim())?.trim() ?? '',
  };
}
