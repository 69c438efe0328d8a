import type { BuscaNoTribunal } from '../../../shared/research/tribunais.js';
import {
  ELEMENTOS_DE_VERIFICACAO,
  FRASES_DE_VERIFICACAO,
  IR_AO_OUTRO_SISTEMA,
  padrao,
  SENHA_DO_PROCESSO,
} from '../../leitura/frases.js';

/** How courts name the things of one kind of search. The texts are patterns, the surest first. */
interface Nomes {
  /** The search field. */
  campos: readonly string[];
  /** What chooses the kind: an option, a radio button or a tab. */
  modos: readonly string[];
  /** Words of another kind. */
  alheios: string;
  /** Links from a portal to the page where the search is. */
  caminhos: string;
}

export interface Vocabulario extends Nomes {
  /** The elements that ask for a verification, as a selector, and the words. */
  verificacoes: string;
  pedidoDeVerificacao: string;
  /** The fields of a login, as a selector. */
  senhas: string;
  /** A link to the other system that has the lawsuit. */
  outroSistema: string;
}

const NENHUM = '(?!)';
const CONSULTAS = 'consulta processual|consultar processos?|consulta de processos|consulta (?:pública|unificada)';
const POR_PARTE = `^(?:(?:busca|consulta|pesquisa) avançada|${CONSULTAS})$`;

const VOCABULARIOS: Readonly<Record<BuscaNoTribunal, Nomes>> = {
  numero: {
    campos: ['número (?:d[oe] )?processo|num(?:ero)?proc|nuprocesso|número único', 'processo', 'número'],
    modos: ['número|processo'],
    alheios: 'oab|cpf|cnpj|nome',
    caminhos: `^(?:${CONSULTAS}|processos judiciais)$`,
  },
  documento: {
    campos: ['cpf|cnpj', 'documento|docparte|nudoc'],
    modos: ['cpf|cnpj|documento'],
    alheios: NENHUM,
    caminhos: POR_PARTE,
  },
  nome: {
    campos: ['nome (?:d[ae] )?parte|nome do (?:autor|réu)', 'nome'],
    modos: ['nome|parte'],
    // A field for the name or the CPF serves; one for the CPF alone doesn't.
    alheios: 'advog|oab|representante|^(?![^]*\\bnome\\b)[^]*(?:cpf|cnpj|documento)',
    caminhos: POR_PARTE,
  },
  oab: { campos: ['\\boab\\b', 'inscrição'], modos: ['\\boab\\b', 'advogad'], alheios: NENHUM, caminhos: POR_PARTE },
};

const fonte = (texto: string): string => padrao(texto).source;

export function vocabularioDe(tipo: BuscaNoTribunal): Vocabulario {
  const { campos, modos, alheios, caminhos } = VOCABULARIOS[tipo];
  return {
    campos: campos.map(fonte),
    modos: modos.map(fonte),
    alheios: fonte(alheios),
    caminhos: fonte(caminhos),
    verificacoes: ELEMENTOS_DE_VERIFICACAO,
    pedidoDeVerificacao: FRASES_DE_VERIFICACAO.source,
    senhas: `input[type="password"]:not(${SENHA_DO_PROCESSO})`,
    outroSistema: IR_AO_OUTRO_SISTEMA.source,
  };
}
