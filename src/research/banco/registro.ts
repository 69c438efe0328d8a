import { hash } from 'node:crypto';
import type { OrigemDaEscrita, Verificacao } from '../../shared/research/banco-processos.js';
import {
  type CapaDoProcesso,
  capaVazia,
  type Movimentacao,
  type SituacaoProcesso,
} from '../../shared/research/pesquisa.js';

export const MAX_MOVIMENTOS = 400;
export const MAX_PARTES = 20;

export interface MovimentoGuardado extends Movimentacao {
  codigo: string;
  fonte: string;
  id: string;
  /** The instance, where the source tells it. */
  grau?: string;
  /** The court's page tells the same act in its own words. */
  repetido?: true;
  /** Its identifier before the court completed its text: it was told as news by that one. */
  idAntes?: string;
}

export type MovimentoResumido = Pick<Movimentacao, 'data' | 'nome'>;

/** What the bank keeps of one lawsuit. */
export interface RegistroBanco extends CapaDoProcesso {
  /** Newest first. */
  movimentos: readonly MovimentoGuardado[];
  ultimoMovimento: MovimentoResumido | null;
  ultimaPublicacao: string;
  primeiraVez: string;
  atualizadoEm: string;
  ultimaConsulta: string;
  proximaConsulta: string;
  falhas: number;
  ultimaFalha: string;
  novidades: number;
  /** Which movements those are. Earlier versions only counted them. */
  novas?: readonly string[];
  /** Somebody has put back what had counted as seen: it waits for a press. */
  devolvido?: true;
  origem: OrigemDaEscrita | 'monitorar' | 'carteira';
  /** Records older than this mark count as monitored. */
  monitorado?: boolean;
  carteira?: boolean;
  situacao?: SituacaoProcesso | null;
  /** The newest reading of the court's own page. */
  oficial?: {
    fonte: string;
    em: string;
    ultimaData: string;
    /** When it last brought movements: a page may show everything else. */
    movimentosEm?: string;
    /** When its labels were read, where an appeal's page or one without labels was read since. */
    etiquetasEm?: string;
  };
  /** When each source last showed movements. */
  respostas?: Readonly<Record<string, string>>;
  /** Earlier versions read one page of a court: since when another one may have news. */
  outraPaginaDesde?: string;
  /** By source, the last day of which the bank had to let movements go. */
  cortados?: Readonly<Record<string, string>>;
  /** When the court itself last showed movements: on its page, or to the lawyer's own access. */
  tribunalEm?: string;
  /** When the national gazette last answered for this lawsuit. */
  diarioEm?: string;
  /** What the gazette has published of it, by its keys, newest first. */
  publicacoesVistas?: readonly string[];
  /** Once its followers were told of a publication: the last day of those that had been there before. */
  publicadoSemAviso?: string;
  /** Since when the office follows it, or has it among its own. */
  seguidoEm?: string;
  /** The number under which it was followed before: what was told of it then isn't new. */
  numeroAntigo?: string;
  /** The court's system in which it runs, as the court statistics call it. */
  sistema?: string;
  etiquetas?: readonly string[];
  detalhes?: Readonly<Record<string, unknown>> | null;
  verificacao?: Verificacao | null;
  clientes?: readonly { id: string; nome: string }[];
  resumoBusca?: string;
}

/** A lawsuit of which only the number is known, due at once. */
export const registroVazio = (numero: string, agora: string, origem: RegistroBanco['origem']): RegistroBanco => ({
  ...capaVazia(numero),
  movimentos: [],
  ultimoMovimento: null,
  ultimaPublicacao: '',
  primeiraVez: agora,
  atualizadoEm: agora,
  ultimaConsulta: '',
  proximaConsulta: agora,
  falhas: 0,
  ultimaFalha: '',
  novidades: 0,
  origem,
});

/**
 * What makes two readings of one movement the same. Courts list equal acts of one day apart, each with its own
 * document: `vez` numbers them.
 */
export function assinaturaMov({ data, nome, codigo, complemento }: Movimentacao, vez = 1): string {
  const partes: (string | number)[] = [data || '', nome || '', codigo || ''];
  if (complemento) partes.push(complemento.slice(0, 160));
  if (vez > 1) partes.push(vez);
  return hash('sha256', JSON.stringify(partes)).slice(0, 24);
}

/** The same for an act of the appeal that reads like one of the first instance. */
export const assinaturaNoRecurso = (id: string): string => hash('sha256', `${id} recurso`).slice(0, 24);
