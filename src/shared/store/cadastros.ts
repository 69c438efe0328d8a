import { type Dados, local, type Sucesso } from '../pedidos.js';
import type { AnexoArquivo } from './arquivos.js';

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
  lembreteMinutos: string;
  historico?: readonly HistoricoEvento[];
}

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

export type Categoria = keyof Cadastros;

export const pedidosDeCadastros = {
  listarRegistros: local<<C extends Categoria>(categoria: C) => readonly Cadastros[C][]>('cadastros:listar'),
  salvarRegistro:
    local<<C extends Categoria>(categoria: C, dados: Dados<Cadastros[C]>) => Cadastros[C]>('cadastros:salvar'),
  excluirRegistro: local<(categoria: Categoria, id: string) => Sucesso>('cadastros:excluir'),
  salvarParcelamento:
    local<(dados: Dados<LancamentoFinanceiro> & { parcelas?: number | string }) => readonly LancamentoFinanceiro[]>(
      'financeiro:parcelar',
    ),
  criarChecklist:
    local<(processoId: string, responsavelId: string, data: string) => readonly Tarefa[]>('tarefas:checklist'),
  listarNotificacoes:
    local<(colaboradorId: string) => readonly Pick<Tarefa, 'id' | 'titulo' | 'data' | 'processoId' | 'status'>[]>(
      'tarefas:notificacoes',
    ),
};
