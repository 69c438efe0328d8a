import { inscricaoNaOab } from '../identificadores.js';
import { local } from '../pedidos.js';
import type { Tarefa } from './cadastros.js';
import { nomeSemTitulo } from './equipe.js';
import type { Processo } from './processos.js';

export interface ConfiguracaoEscritorio {
  nome: string;
  email: string;
  telefone: string;
  observacoes: string;
  nomePerfil: string;
  /** The owner's registration as a lawyer. */
  oab: string;
  telefonePerfil: string;
  enderecoPerfil: string;
  /** The owner among the collaborators, by whatever name; empty while he isn't one, or where several may be. */
  colaboradorId: string;
  /** The stored settings can't be read, and these are the defaults. */
  danificada?: true;
}

/** Stands for the office's name until it is given one; no document says it. */
export const SEM_NOME = 'Meu escritório';

export const nomeDoEscritorio = ({ nome }: Pick<ConfiguracaoEscritorio, 'nome'>): string =>
  nome.trim() === SEM_NOME ? '' : nome.trim();

/** Who signs for the office in a lawsuit. The settings know the registration of their owner, and of nobody else. */
export function advogadoDoProcesso(
  { responsavelId, responsavel }: Pick<Processo, 'responsavelId' | 'responsavel'>,
  { colaboradorId, nomePerfil, oab }: Pick<ConfiguracaoEscritorio, 'colaboradorId' | 'nomePerfil' | 'oab'>,
): { advogado: string; oab: string } {
  const doDono = colaboradorId
    ? responsavelId === colaboradorId
    : nomeSemTitulo(responsavel) === nomeSemTitulo(nomePerfil);
  const proprio = !responsavel || doDono;
  return { advogado: responsavel || nomePerfil, oab: proprio ? inscricaoNaOab(oab) : '' };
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

/** A file with more isn't read. */
export const MAXIMO_DE_FLUXOS = 100;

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
