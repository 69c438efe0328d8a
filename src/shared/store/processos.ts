import { type Dados, local, type Sucesso } from '../pedidos.js';

export interface Processo {
  id: string;
  numeroInterno: number;
  numero: string;
  cliente: string;
  clienteId: string;
  cpfCnpj?: string;
  juizo: string;
  linkTribunal: string;
  responsavelId: string;
  responsavel: string;
  advogadosIds: readonly string[];
  area: string;
  departamento: string;
  /** Only records from elsewhere link to their department. */
  departamentoId?: string;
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
  origemMigracao?: unknown;
  historicoMigrado?: readonly unknown[];
}

export const pedidosDeProcessos = {
  listarProcessos: local<() => readonly Processo[]>('processos:listar'),
  salvarProcesso: local<(dados: Dados<Processo>) => Processo>('processos:salvar'),
  atualizarProcesso: local<(dados: Dados<Processo>) => Processo>('processos:atualizar'),
  excluirProcesso: local<(id: string) => Sucesso>('processos:excluir'),
  abrirLinkTribunal: local<(id: string) => { aberto: true }>('processos:abrirTribunal'),
};
