import type { ModeloPeca, ValoresModelo } from '../../shared/documents/modelos.js';
import { comoTexto } from '../../shared/texto.js';
import type { CampoBase, Campos } from './campos.js';
import { qualificacaoParte } from './qualificacao.js';
import { emUmaLinha, juntar, REGRA } from './texto.js';

/** How a family of documents is written, and the fields that its text is made from. */
export interface Forma {
  campos: Campos;
  /** What this one document needs besides those of its family. */
  especificos?: Campos;
  redigir(documento: Documento): string;
}

/** A document on its way: what was filled in, and the pieces that many families share. */
export interface Documento extends ModeloPeca {
  /** A value as it was typed, without the white space around it. */
  ler(campo: string): string;
  qualificacao: string;
  /** The lawyer's name and registration; empty when neither is known. */
  advogado: string;
  /** Place and date, over a line to sign on. */
  localEData: string;
  assinatura: string;
}

export function documentoDe(modelo: ModeloPeca, valores: ValoresModelo, agora: Date): Documento {
  const limpo = (campo: CampoBase) => emUmaLinha(valores[campo]);
  const data = agora.toLocaleDateString('pt-BR', { day: '2-digit', month: '2-digit', year: 'numeric' });
  const advogado = juntar(' — ', limpo('advogado'), limpo('oab'));
  const localEData = `${juntar(', ', limpo('local'), data)}\n\n${REGRA}`;
  return {
    ...modelo,
    ler: (campo) => comoTexto(valores[campo]).trim(),
    qualificacao: qualificacaoParte(valores),
    advogado,
    localEData,
    assinatura: juntar('\n', localEData, advogado),
  };
}
