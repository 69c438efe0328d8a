import type { AnotacaoDoBanco, OrigemDaEscrita, Verificacao } from '../../shared/research/banco-processos.js';
import type { RespostaDaFonte } from '../../shared/research/pesquisa.js';
import type { BuscaNoTribunal, ConsultaCatalogo, DestinoConsulta, Tribunal } from '../../shared/research/tribunais.js';
import type { AbrirJanela } from '../janela/janela-consulta.js';
import type { Identificar, Leitura } from '../leitura/resposta-da-leitura.js';

/** What the consultations need of the court catalogue. */
export interface Catalogo {
  doNumero(numero: string): Tribunal | null;
  obter(sigla: string): Tribunal | null;
  enderecoConsulta(busca: {
    sigla: string;
    tipo: BuscaNoTribunal;
    valor: string;
    sistema?: string;
    consultaId?: string;
  }): DestinoConsulta;
  ordemConsultas(busca: {
    sigla: string;
    tipo: BuscaNoTribunal;
    valor: string;
    sistemaConhecido?: string;
  }): readonly Pick<ConsultaCatalogo, 'id' | 'sistema'>[];
  /** What is wrong with a value, or empty text. */
  validarBusca(tipo: string, valor: string): string;
  nomeDoSistema(sistema: string): string;
}

/** What they need of the process bank. */
export interface Banco {
  /** The court's system in which a lawsuit runs, as far as anybody has told; else empty. */
  sistemaDe(numero: string): string;
  registrarResultado(
    resultado: RespostaDaFonte,
    opcoes: { origem: OrigemDaEscrita; monitorar?: boolean },
  ): { novasMovimentacoes: number };
  /** Marks what only the lawyer can do about a lawsuit in its court. */
  definirVerificacao(numero: string, marca: Omit<Verificacao, 'em'> | null): void;
  obter(numero: string): { monitorado: boolean } | null;
  monitorar(numero: string, sim: true): unknown;
  anotar(numero: string, anotacao: AnotacaoDoBanco): unknown;
  /** Writes once what would be written after each change. */
  deUmaVez(mudar: () => void): void;
}

export interface Dependencias {
  catalogo: Catalogo;
  /** The rules that tell where a lawsuit stands. */
  identificar: Identificar;
  abrirJanelaCaptura: AbrirJanela;
  sistemaDe: Banco['sistemaDe'];
  /** Without it nothing is stored. */
  banco?: Banco;
  /** Whole lawsuits that a search for a list came upon, by number. */
  leituras: Map<string, Leitura>;
}

/** A consultation that ended without a reading, with the word by which callers tell why. */
export const semLeitura = (motivo: string, mensagem: string): Error & { motivo: string } =>
  Object.assign(new Error(mensagem), { motivo });

/** No court has more pages of one kind that are worth the lawyer's time. */
export const MAX_PAGINAS = 3;
