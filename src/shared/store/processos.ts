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

/** A lawsuit that was just saved. Its fee forecast is an entry of its own, which may have failed. */
export type ProcessoSalvo = Processo & { semPrevisao?: true };

export const pedidosDeProcessos = {
  listarProcessos: local<() => readonly Processo[]>('processos:listar'),
  salvarProcesso: local<(dados: Dados<Processo>) => ProcessoSalvo>('processos:salvar'),
  atualizarProcesso: local<(dados: Dados<Processo>) => ProcessoSalvo>('processos:atualizar'),
  excluirProcesso: local<(id: string) => Sucesso>('processos:excluir'),
  abrirLinkTribunal: local<(id: string) => { aberto: true }>('processos:abrirTribunal'),
};
