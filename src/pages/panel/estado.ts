import type { SolicitacaoDocumento } from '../../shared/arquivos.js';
import type { Colaborador, Departamento, EventoAgenda, LancamentoFinanceiro, Tarefa } from '../../shared/cadastros.js';
import type { Cliente } from '../../shared/clientes.js';
import type { Aviso, ConfiguracaoEscritorio } from '../../shared/escritorio.js';
import type { Processo } from '../../shared/processos.js';

/** What the office has on record, as every page of the panel reads it. Each load replaces it whole. */
export interface Dados {
  processos: readonly Processo[];
  prazos: readonly Tarefa[];
  colaboradores: readonly Colaborador[];
  departamentos: readonly Departamento[];
  financeiro: readonly LancamentoFinanceiro[];
  agenda: readonly EventoAgenda[];
  config: ConfiguracaoEscritorio;
  clientes: readonly Cliente[];
  documentos: readonly SolicitacaoDocumento[];
}

export interface VisaoColaborador {
  colaboradorId: string;
  tipo: 'processos' | 'prazos' | 'abertas' | 'vencidos' | 'concluidas';
}

const daPagina = new URLSearchParams(location.search);

/**
 * What the modules of the panel share. Read it through this object at each use: `dados` is replaced whole, so a copy
 * kept in a variable grows old.
 */
export const estado = {
  /** The key of the page shown; only navigation sets it. */
  atual: 'dashboard',
  dados: {
    processos: [],
    prazos: [],
    colaboradores: [],
    departamentos: [],
    financeiro: [],
    agenda: [],
    config: {
      nome: '',
      email: '',
      telefone: '',
      observacoes: '',
      nomePerfil: '',
      telefonePerfil: '',
      enderecoPerfil: '',
    },
    clientes: [],
    documentos: [],
  } as Dados,
  /** The lawsuit that the panel's address names, until the first click in the menu. */
  escopo: daPagina.get('processoId') || null,
  /** A process id, `administrativo`, or a department id on the portfolio page. */
  financeiroEscopo: daPagina.get('processoId') || null,
  /** Inclusive days, empty where the period is open. */
  filtrosDatas: { inicio: '', fim: '' },
  filtroVisaoColaborador: null as VisaoColaborador | null,
  filtroIndicador: null as { pagina: string; filtro: string } | null,
  /** The collaborator whose notices the menu counts. */
  perfilId: '',
};

/** How many of these notices are still unread, in the menu. */
export function atualizarContadorAvisos(avisos: readonly Aviso[]): void {
  const contador = document.getElementById('contadorAvisos');
  if (!contador) return;
  const naoLidos = avisos.filter(({ lida }) => lida !== true).length;
  contador.textContent = naoLidos ? String(naoLidos) : '';
  contador.hidden = !naoLidos;
}
