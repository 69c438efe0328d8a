import { local } from '../pedidos.js';
import type { Tarefa } from './cadastros.js';

export interface ConfiguracaoEscritorio {
  nome: string;
  email: string;
  telefone: string;
  observacoes: string;
  nomePerfil: string;
  telefonePerfil: string;
  enderecoPerfil: string;
  /** The stored settings can't be read, and these are the defaults. */
  danificada?: true;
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

export const pedidosDoEscritorio = {
  obterConfiguracao: local<() => ConfiguracaoEscritorio>('config:obter'),
  salvarConfiguracao: local<(dados: Partial<ConfiguracaoEscritorio>) => ConfiguracaoEscritorio>('config:salvar'),

  listarAvisos: local<(destinatarioId: string) => readonly Aviso[]>('avisos:listar'),
  marcarAviso: local<(id: string, destinatarioId: string) => Aviso>('avisos:marcar'),
  criarAviso: local<(dados: Partial<Aviso>) => Aviso>('avisos:criar'),

  listarTempos: local<() => readonly ApontamentoHoras[]>('tempo:listar'),
  salvarTempo: local<(dados: Partial<ApontamentoHoras>) => ApontamentoHoras>('tempo:salvar'),

  listarFluxos: local<() => readonly ModeloFluxo[]>('fluxos:listar'),
  salvarFluxo: local<(modelo: Partial<ModeloFluxo>) => ModeloFluxo>('fluxos:salvar'),
  excluirFluxo: local<(id: string) => { removido: true }>('fluxos:excluir'),
  aplicarFluxo:
    local<
      (dados: { modeloId: string; processoId: string; responsavelId: string; inicio: string }) => readonly Tarefa[]
    >('fluxos:aplicar'),
};
