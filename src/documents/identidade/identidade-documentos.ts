/*
 * Reads and writes the letterhead that documents carry. Reading cleans every stored field, and a
 * damaged logo counts as none. Saving lays the sent fields over what reading gives, cleans them in
 * the same way, and throws on a bad logo before anything is written.
 */
import type { Colecao } from '../../disk/colecao.js';
import { corHex, type IdentidadeDocumentos, MAIOR_LOGO } from '../../shared/documents/identidade.js';
import { comoRegistro, cortar } from '../../shared/texto.js';
import { lerImagem } from './imagem.js';

const ausente = (valor: unknown): valor is null | undefined => valor === undefined || valor === null;
/**
 * Null and blank stay apart: an absent contact is null, while ' ' becomes ''.
 */
const contato = (valor: unknown): string | null => (ausente(valor) ? null : cortar(valor, 180));

/** The logo as it was sent, or null for none. */
function validarLogo(valor: unknown): string | null {
  if (ausente(valor) || valor === '') return null;
  // Bounds the text before it is decoded. A logo of 1.8 MB takes 2.4 million base64 characters, so
  // the largest one still fits with its prefix.
  if (typeof valor !== 'string' || valor.length > 2_500_000) throw new Error('Escolha um logo em PNG ou JPEG');
  const imagem = lerImagem(valor);
  if (!imagem) throw new Error('Escolha um logo em PNG ou JPEG');
  if (imagem.bytes.length < 64) throw new Error('Este arquivo não é uma imagem PNG ou JPEG');
  if (imagem.bytes.length > MAIOR_LOGO) throw new Error('O logo deve ter no máximo 1,8 MB');
  return valor;
}

/** A logo that a backup brought damaged doesn't keep documents from being written. */
function logoGuardado(valor: unknown): string | null {
  try {
    return validarLogo(valor);
  } catch {
    return null;
  }
}

export function criar({ pasta, colecao }: { pasta: string; colecao: Colecao<object> }) {
  function obter(): IdentidadeDocumentos {
    const guardada = comoRegistro(colecao.ler(pasta)) ?? {};
    return {
      nomeExibicao: cortar(guardada.nomeExibicao, 120),
      corPrimaria: corHex(guardada.corPrimaria),
      logo: logoGuardado(guardada.logo),
      observacaoRodape: cortar(guardada.observacaoRodape, 180),
      contatoCabecalho: contato(guardada.contatoCabecalho),
    };
  }

  /** Keeps what isn't sent. */
  function salvar(entrada: unknown): IdentidadeDocumentos {
    const dados = comoRegistro(entrada) ?? {};
    const atual = obter();
    // Null counts as not sent for the name, the colour and the footer note, so '' is what empties
    // the name or note. For the logo and the contact the presence of the key decides, so sending
    // null clears them.
    const nova: IdentidadeDocumentos = {
      nomeExibicao: cortar(dados.nomeExibicao ?? atual.nomeExibicao, 120),
      corPrimaria: corHex(dados.corPrimaria ?? atual.corPrimaria),
      logo: 'logo' in dados ? validarLogo(dados.logo) : atual.logo,
      observacaoRodape: cortar(dados.observacaoRodape ?? atual.observacaoRodape, 180),
      contatoCabecalho: 'contatoCabecalho' in dados ? contato(dados.contatoCabecalho) : atual.contatoCabecalho,
    };
    // The whole record is replaced: stored fields other than these five don't survive a save.
    colecao.gravar(pasta, nova);
    return nova;
  }

  return { obter, salvar };
}
