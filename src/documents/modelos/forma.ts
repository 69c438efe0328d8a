import { dataPorExtenso } from '../../shared/datas.js';
import { type ModeloPeca, pessoaDe, type ValoresModelo } from '../../shared/documents/modelos.js';
import { inscricaoNaOab } from '../../shared/identificadores.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import type { CampoBase, Campos } from './campos.js';
import { eEspolio, qualificacaoParte, representadoPor } from './qualificacao.js';
import { juntar, minusculaInicial, noMeio, REGRA } from './texto.js';

/** How a family of documents is written, and the fields that its text is made from. */
export interface Forma {
  campos: Campos;
  /** What this one document needs besides those of its family. */
  especificos?: Campos;
  /** The client alone signs it, where he lives. */
  soDoCliente?: true;
  /** He has a line to sign on, alone or with others: somebody has to do it for a company. */
  clienteAssina?: true;
  /** What nobody can do without, in words: those of these fields that are blank are told to the drafter. */
  essenciais: Readonly<Record<string, string>>;
  /** The same of what the office's settings say. */
  daOrigem?: Readonly<Partial<Record<Exclude<keyof Origem, 'processo'>, string>>>;
  /** Sentences about what was filled in, for the drafter to see to. */
  conferir?(valores: ValoresModelo): readonly string[];
  redigir(documento: Documento): string;
}

/** What a document says besides its form. */
export interface Origem {
  /** The lawsuit as it stands on record. */
  processo?: Partial<Pick<Processo, 'juizo' | 'numero'>>;
  /** Where the office's lawyer works. */
  enderecoProfissional?: string;
  emailProfissional?: string;
}

/** A document on its way: what was filled in, and the pieces that many families share. */
export interface Documento extends ModeloPeca, Origem {
  /** A value as it was typed, without the white space around it. */
  ler(campo: string): string;
  empresa: boolean;
  espolio: boolean;
  qualificacao: string;
  /** The lawyer's name and registration; empty when neither is known. */
  advogado: string;
  oab: string;
  /** Place and date, and below it those who sign, each on a line of his own. */
  fecho(...assinaturas: readonly string[]): string;
  doAdvogado: string;
  doCliente: string;
}

/** A line to sign on, over who signs there. */
export const assinatura = (...quem: readonly string[]): string => juntar('\n', REGRA, ...quem);

export function documentoDe(modelo: ModeloPeca, valores: ValoresModelo, agora: Date, origem: Origem): Documento {
  const ler = (campo: CampoBase) => noMeio(valores[campo]);
  const empresa = pessoaDe(valores) === 'pj';
  const nome = ler('advogado');
  const representante = ler('representante');
  const oab = inscricaoNaOab(ler('oab'));
  const data = juntar(', ', ler('local').replace(/\s*\/\s*/, '/'), dataPorExtenso(agora));
  return {
    ...modelo,
    ...origem,
    ler: (campo) => comoTexto(valores[campo]).trim(),
    empresa,
    espolio: eEspolio(valores),
    qualificacao: qualificacaoParte(valores),
    advogado: juntar(', ', nome, oab),
    oab,
    fecho: (...assinaturas) => [`${data}.`, ...assinaturas].join('\n\n'),
    doAdvogado: assinatura(nome, oab),
    doCliente: assinatura(
      ler('cliente'),
      empresa
        ? juntar(', ', representante, minusculaInicial(ler('representanteCargo')))
        : representante && `${representadoPor(valores)} ${representante}`,
    ),
  };
}
