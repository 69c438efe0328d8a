/** What the office writes down, as it is stored and as the pages receive it. */

/** The metadata of one stored file. */
export interface AnexoArquivo {
  arquivo: string;
  nome: string;
  tamanho: number;
  anexadoEm: string;
  /**
   * May be missing, so a comparison of contents needs a way out for files without it.
   */
  sha256?: string;
}

export interface Processo {
  id: string;
  numeroInterno: number;
  numero: string;
  cliente: string;
  /**
   * The record holds the client's name as well as the id. Nothing in the type keeps the two in
   * step, so a renamed client may still show the former name here.
   */
  clienteId: string;
  cpfCnpj?: string;
  juizo: string;
  linkTribunal: string;
  responsavelId: string;
  responsavel: string;
  advogadosIds: readonly string[];
  area: string;
  departamento: string;
  status: string;
  supervisor: string;
  abertura: string;
  observacoes: string;
  riscoPerda: string;
  valorCausa: number;
  percentualHonorarios: number;
  estimado: number;
  criadoEm: string;
  atualizadoEm?: string;
  /**
   * Typed as unknown, so its shape must be checked before anything is read from it.
   */
  origemMigracao?: unknown;
  historicoMigrado?: readonly unknown[];
}

/**
 * Has the same fields as Cliente in clientes.ts. TypeScript compares shapes, so the two stand in
 * for each other only while they agree; change both together.
 */
export interface Cliente {
  id: string;
  nome: string;
  documento: string;
  endereco: string;
  cep: string;
  numero: string;
  complemento: string;
  bairro: string;
  cidade: string;
  uf: string;
  email: string;
  telefone: string;
  nacionalidade: string;
  estadoCivil: string;
  profissao: string;
  rg: string;
  orgaoEmissor: string;
  representante: string;
  representanteCargo: string;
  representanteCpf: string;
  representanteRg: string;
  representantePoderes: string;
  observacoes: string;
  criadoEm: string;
  atualizadoEm: string;
  revisaoIdentidade?: boolean;
}

/**
 * The id and timestamps that the five kinds of record in Cadastros have in common. Here
 * `atualizadoEm` is required, while in Processo and ModeloFluxo it may be missing.
 */
interface Carimbos {
  id: string;
  criadoEm: string;
  atualizadoEm: string;
}

interface HistoricoEvento {
  em: string;
  acao: string;
  situacao: string;
  inicio: string;
  fim: string;
}

export interface EventoAgenda extends Carimbos {
  titulo: string;
  tipo: string;
  inicio: string;
  fim: string;
  responsavelId: string;
  participantesIds: readonly string[];
  processoId: string;
  local: string;
  descricao: string;
  situacao: string;
  resultado: string;
  /**
   * Text, in spite of the name: convert it before reckoning with it, because "30" + 5 gives "305".
   */
  lembreteMinutos: string;
  historico?: readonly HistoricoEvento[];
}

/**
 * Cadastros files this type under `prazos`, so deadlines and tasks share one shape and one list.
 */
export interface Tarefa extends Carimbos {
  titulo: string;
  processoId: string;
  responsavel: string;
  data: string;
  hora: string;
  status: string;
  prioridade: string;
  descricao: string;
  responsavelId: string;
  origemFluxo?: string;
  /**
   * Can be absent, null or a file; a test for truth covers the first two alike.
   */
  comprovante?: AnexoArquivo | null;
  origemImportacao?: boolean;
}

export interface Colaborador extends Carimbos {
  nome: string;
  email: string;
  funcao: string;
  departamento: string;
  departamentoId: string;
  telefone: string;
  status: string;
  observacoes: string;
}

export interface Departamento extends Carimbos {
  nome: string;
  responsavel: string;
  gestorId: string;
  descricao: string;
  gestoresIds: readonly string[];
}

/**
 * `valor` is a number, but the instalment fields and `valorTotal` are text. Adding `valorTotal` to
 * a sum without converting it would join strings instead of adding amounts.
 */
export interface LancamentoFinanceiro extends Carimbos {
  descricao: string;
  tipo: string;
  valor: number;
  vencimento: string;
  situacao: string;
  categoria: string;
  processoId: string;
  observacoes: string;
  grupoId: string;
  numeroParcela: string;
  totalParcelas: string;
  valorTotal: string;
  dataLiquidacao: string;
  origem?: string;
  referenciaBancaria?: string;
  origemImportacao?: boolean;
}

/** The five kinds of generic record, by the name of their kind. */
export interface Cadastros {
  agenda: EventoAgenda;
  prazos: Tarefa;
  colaboradores: Colaborador;
  departamentos: Departamento;
  financeiro: LancamentoFinanceiro;
}
/**
 * Follows the keys of Cadastros, so a kind added there is accepted here at once, and a Record
 * keyed by Categoria stops compiling until it covers the new kind.
 */
export type Categoria = keyof Cadastros;

export interface ConfiguracaoEscritorio {
  nome: string;
  email: string;
  telefone: string;
  observacoes: string;
  nomePerfil: string;
  telefonePerfil: string;
  enderecoPerfil: string;
}

export interface Aviso {
  id: string;
  destinatarioId: string;
  titulo: string;
  mensagem: string;
  tipo: string;
  processoId: string;
  tarefaId: string;
  documentoId: string;
  autorId: string;
  lida: boolean;
  criadoEm: string;
  /**
   * Optional beside the required `lida`, so whether a notice was read is told by the flag, not by
   * this date.
   */
  lidaEm?: string;
}

export interface ApontamentoHoras {
  id: string;
  processoId: string;
  colaboradorId: string;
  minutos: number;
  segundos: number;
  descricao: string;
  categoria: string;
  valorHora: number;
  faturavel: boolean;
  criadoEm: string;
}

/**
 * A step has no id; its place in `etapas` is all that tells apart two steps with the same
 * contents.
 */
export interface EtapaFluxo {
  titulo: string;
  dias: number;
  prioridade: string;
}

export interface ModeloFluxo {
  id: string;
  nome: string;
  descricao: string;
  etapas: readonly EtapaFluxo[];
  criadoEm: string;
  atualizadoEm?: string;
}

export interface SolicitacaoDocumento {
  id: string;
  processoId: string;
  nome: string;
  observacao: string;
  status: 'Pendente' | 'Recebido';
  criadoEm: string;
  /**
   * Null rather than missing when there is no date: the key must be present, unlike `anexo`, which
   * may be left out.
   */
  atualizadoEm: string | null;
  recebidoEm: string | null;
  anexo?: AnexoArquivo | null;
  origemImportacao?: boolean;
}

/**
 * A closed set: a new scope must be added here before an ItemRepositorio can carry it.
 */
export type EscopoRepositorio = 'cliente' | 'honorarios' | 'financeiro' | 'modelo';

export interface ItemRepositorio {
  id: string;
  escopo: EscopoRepositorio;
  entidadeId: string;
  nome: string;
  arquivoOriginal: string;
  tipo: string;
  categoria: string;
  setor: string;
  versao: number;
  criadoEm: string;
  tamanho: number;
  ativo: boolean;
  arquivadoEm?: string;
}

/** What a page sends to save a record: all its fields, and the id of the record that it replaces. */
export type Dados<T> = Partial<T>;

/** A native dialog that the user closed is an answer, not a failure. */
export interface Cancelado {
  /**
   * Being the literal true, it lets callers tell this answer from a result by looking for the key.
   */
  cancelado: true;
}
export interface Sucesso {
  sucesso: true;
}
