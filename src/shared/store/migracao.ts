import { type Cancelado, local } from '../pedidos.js';

/** What the core tells the migration wizard of another system's export. */

/** The fields of a lawsuit that an export can fill. */
export type CampoMigracao =
  'cliente' | 'numero' | 'area' | 'responsavel' | 'cpfCnpj' | 'status' | 'abertura' | 'observacoes';

/** From field to column of the file, or to the text that the user typed. */
export type PorCampo = Partial<Record<CampoMigracao, string>>;

/** A row that becomes a new lawsuit. */
export type LinhaImportada = Record<CampoMigracao, string>;

/** A client whom only the name says to be one, of several new lawsuits or of one and a registered client. */
export interface ClienteReunido {
  nome: string;
  processos: number;
  cadastrado: boolean;
}

export interface MotivoDaLinha {
  /** The line of the file, as a spreadsheet numbers it. */
  linha: number;
  motivo: string;
}

export interface LinhaPendente extends MotivoDaLinha {
  /** The row as it was read, by column. */
  campos: Readonly<Record<string, unknown>>;
  /** What the analysis reads in it as mapped: this stays in force where nothing is corrected. */
  valores: PorCampo;
}

/** What a migration package can hold beside the lawsuits. */
export type ListaPacote = 'tarefas' | 'financeiros' | 'documentos' | 'historicos' | 'anexos';

export type ContagemPacote = Partial<Record<ListaPacote, number>>;

export interface DetalhePacote {
  processo: string;
  descricao: string;
  /** Finance entries only. */
  valor?: number;
}

/** The long lists are cut for the screen; the counts never are. */
export interface AnaliseMigracao {
  token: string;
  colunasOrigem: readonly string[];
  mapeamento: PorCampo;
  /** Columns that hold something which the import would leave out. */
  colunasSemCampo: readonly string[];
  arquivo: string;
  fonte: string;
  /** Other sheets of the same workbook, which weren't read. */
  abasDeFora: readonly string[];
  anexosPendentes: readonly string[];
  hash: string;
  total: number;
  contagem: { importar: number; duplicados: number; pendencias: number };
  apto: boolean;
  novos: readonly LinhaImportada[];
  reunidos: readonly ClienteReunido[];
  /** What no line of the file says, though each lawsuit needs it, or what most lines say in two columns. */
  ausentes: readonly CampoMigracao[];
  ignorar: readonly MotivoDaLinha[];
  falhas: readonly MotivoDaLinha[];
  pendenciasParaRevisao: readonly LinhaPendente[];
  ignoradosManual: number;
  contagemPacote: ContagemPacote;
  errosPacote: readonly string[];
  detalhesPacote: Record<ListaPacote, readonly DetalhePacote[]> | null;
}

export interface ResultadoMigracao {
  importados: number;
  duplicados: number;
  /** The name of the backup folder. */
  backup: string;
  pacote: ContagemPacote;
  processosTotal: number;
  clientesTotal: number;
}

export const pedidosDeMigracao = {
  previsualizarMigracao: local<() => AnaliseMigracao | Cancelado>('migracao:previsualizar'),
  /** The analysis that was last worked on, for as long as it holds. */
  retomarMigracao: local<() => AnaliseMigracao | Cancelado>('migracao:retomar'),
  mapearMigracao: local<(token: string, mapeamento: PorCampo) => AnaliseMigracao>('migracao:mapear'),
  revisarMigracao:
    local<(token: string, linha: number, campos: PorCampo | null, descartar?: boolean) => AnaliseMigracao>(
      'migracao:revisar',
    ),
  confirmarMigracao: local<(token: string) => ResultadoMigracao>('migracao:importar'),
};
