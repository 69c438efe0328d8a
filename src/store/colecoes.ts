import { type Colecao, colecaoDeLista, colecaoDeObjeto, colecaoEmPartes } from '../disk/colecao.js';
import { type CalendarioJudicial, MAXIMO_DE_CALENDARIOS } from '../shared/agenda-finance/prazos.js';
import {
  type ConteudoCentral,
  type ConteudoPiloto,
  LIMITES_DA_CENTRAL,
  MAXIMO_NO_PILOTO,
} from '../shared/consultation/central-de-monitoramento.js';
import {
  type AcompanhamentoDjen,
  type AlertaDjen,
  ARQUIVO_DE_ALERTAS,
  MAXIMO_DE_ACOMPANHAMENTOS,
} from '../shared/consultation/monitoramento.js';
import type { AssinaturaVisual } from '../shared/documents/identidade.js';
import type { Minuta } from '../shared/documents/minutas.js';
import type { SolicitacaoDocumento } from '../shared/store/arquivos.js';
import type {
  Colaborador,
  Departamento,
  EventoAgenda,
  LancamentoFinanceiro,
  Tarefa,
} from '../shared/store/cadastros.js';
import type { Cliente } from '../shared/store/clientes.js';
import {
  type ApontamentoHoras,
  type Aviso,
  type ConfiguracaoEscritorio,
  MAXIMO_DE_FLUXOS,
  type ModeloFluxo,
} from '../shared/store/escritorio.js';
import type { Processo } from '../shared/store/processos.js';
import { comoRegistro } from '../shared/texto.js';
import type { ArquivosNotados } from './arquivos-sumidos.js';

/** The members by which a record names one of another collection. */
export type Vinculo = 'clienteId' | 'processoId' | 'departamentoId';

interface Regras {
  /** Backups carry it since some version: an older one leaves it as it is. */
  recente?: boolean;
  /**
   * A new one may begin in place of a damaged one, since the office wrote nothing of it itself; what the user reads of
   * what was in it.
   */
  recomeca?: string;
  /** Every backup has carried it from the start: one without it isn't whole. */
  exigida?: boolean;
  vinculos?: readonly Vinculo[];
  /** A lawsuit stays as long as a record here names it; what the user reads of such records. */
  prendeProcesso?: string;
}

export interface DoEscritorio<T> extends Colecao<T>, Regras {
  /** The records among what the file holds. */
  registros(valor: unknown): readonly unknown[];
  /** Whether a restore may write this value. */
  aceita(valor: unknown): boolean;
}

const listaAte = (maximo: number, valor: unknown): boolean => Array.isArray(valor) && valor.length <= maximo;

const lista = <T>(
  arquivo: string,
  { maximo, ...regras }: Regras & { maximo?: number } = {},
): DoEscritorio<readonly T[]> => ({
  ...colecaoDeLista<T>(arquivo, maximo),
  ...regras,
  aceita: Array.isArray,
  registros: (valor) => (Array.isArray(valor) ? valor : []),
});

const objeto = <T extends object>(
  arquivo: string,
  padrao: T,
  regras: Regras & Partial<Pick<DoEscritorio<T>, 'aceita' | 'registros'>> = {},
): DoEscritorio<T> => ({
  ...colecaoDeObjeto(arquivo, padrao),
  aceita: (valor) => comoRegistro(valor) !== undefined,
  registros: () => [],
  ...regras,
});

/**
 * The office's collections, one row each, in the order in which a restore checks and writes them. Backup, restore,
 * integrity check, import and the healing of damaged files follow from the rows; so does whether a lawsuit may be
 * deleted. Stored files hold their records until they are archived (`documentosDe`). Collections that belong to other
 * subsystems are handed to them by the core. Beside them a backup carries stored files and the process bank.
 */
export const COLECOES = {
  processos: lista<Processo>('processos-demo.json', {
    exigida: true,
    vinculos: ['clienteId'],
  }),
  solicitacoes: lista<SolicitacaoDocumento>('documentos-demo.json', {
    exigida: true,
    vinculos: ['processoId'],
    prendeProcesso: 'documentos pedidos',
  }),
  prazos: lista<Tarefa>('cadastro-prazos.json', {
    exigida: true,
    vinculos: ['processoId'],
    prendeProcesso: 'tarefas',
  }),
  agenda: lista<EventoAgenda>('cadastro-agenda.json', {
    vinculos: ['processoId'],
    prendeProcesso: 'compromissos',
  }),
  colaboradores: lista<Colaborador>('cadastro-colaboradores.json', { exigida: true, vinculos: ['departamentoId'] }),
  departamentos: lista<Departamento>('cadastro-departamentos.json', { exigida: true }),
  financeiro: lista<LancamentoFinanceiro>('cadastro-financeiro.json', {
    exigida: true,
    vinculos: ['processoId'],
    prendeProcesso: 'lançamentos',
  }),
  configuracao: objeto<Partial<ConfiguracaoEscritorio>>('escritorio-config.json', {}, { exigida: true }),
  sequencia: objeto<{ ultimo: number }>(
    'sequencia-processos.json',
    { ultimo: 0 },
    { recomeca: 'numeração dos processos' },
  ),
  clientes: lista<Cliente>('cadastro-clientes.json'),
  minutas: {
    ...lista<Minuta>('cadastro-pecas.json', { vinculos: ['processoId'], prendeProcesso: 'minutas' }),
    ...colecaoEmPartes<Minuta>('cadastro-pecas.json'),
  },
  assinaturas: lista<AssinaturaVisual>('assinaturas-visuais.json'),
  avisos: lista<Aviso>('cadastro-avisos.json'),
  acompanhamentos: lista<AcompanhamentoDjen>('acompanhamentos-djen-local.json', {
    maximo: 2 * MAXIMO_DE_ACOMPANHAMENTOS,
  }),
  fluxos: lista<ModeloFluxo>('fluxos-internos.json', {
    maximo: MAXIMO_DE_FLUXOS,
  }),
  calendarios: lista<CalendarioJudicial>('calendarios-judiciais.json', {
    maximo: MAXIMO_DE_CALENDARIOS,
  }),
  central: objeto<ConteudoCentral>(
    'central-monitoramento-v1.json',
    { versao: 1, alvos: [], eventos: [], historico: [] },
    {
      aceita(valor) {
        const { versao, alvos, eventos, historico } = comoRegistro(valor) ?? {};
        return (
          versao === 1 &&
          listaAte(LIMITES_DA_CENTRAL.alvos, alvos) &&
          // Those that wait for a decision are kept without a limit.
          Array.isArray(eventos) &&
          listaAte(LIMITES_DA_CENTRAL.historico, historico)
        );
      },
      registros(valor) {
        const { alvos, eventos } = valor as ConteudoCentral;
        // The integrity check tells of a damaged one.
        return [...alvos, ...eventos.filter((evento) => !comoRegistro(evento) || evento.estado === 'pendente')];
      },
      prendeProcesso: 'novidades do tribunal',
    },
  ),
  identidade: objeto('identidade-documentos.json', {}),
  /** They hold no lawsuit: they go with it, and the question before says so. */
  horas: lista<ApontamentoHoras>('apontamentos-horas.json', { vinculos: ['processoId'] }),
  piloto: objeto<ConteudoPiloto>(
    'monitoramento-fontes-piloto.json',
    { versao: 1, alvos: [] },
    {
      aceita: (valor) => listaAte(MAXIMO_NO_PILOTO, comoRegistro(valor)?.alvos),
      registros: (valor) => (valor as ConteudoPiloto).alvos,
      prendeProcesso: 'pesquisas automáticas',
    },
  ),
  consultas: lista('consultas-publicas-historico.json', {
    recomeca: 'pesquisas feitas no DJEN',
  }),
  alertas: lista<AlertaDjen>(ARQUIVO_DE_ALERTAS, { recente: true, recomeca: 'novidades' }),
};

/**
 * The other files of the data folder. They belong to this computer, to whoever signs in here and to the keys of its
 * system, so that no backup carries them.
 */
export const DO_COMPUTADOR = {
  conta: objeto('acesso-local.json', {}),
  proprietario: objeto('email-proprietario.json', {}),
  servidor: objeto('servidor-nuvem.json', {}),
  origem: objeto('origem-dos-dados.json', {}),
  arquivos: objeto<ArquivosNotados>('arquivos-do-escritorio.json', {}, { recomeca: 'lista dos arquivos' }),
  /** Earlier versions kept there what the alert box couldn't take; it is read once. */
  adiados: lista('alertas-adiados.json', { recomeca: 'novidades adiadas' }),
  consumo: objeto('consumo-ia-nuvem-lab.json', {}, { recomeca: 'contagem de uso da IA' }),
  backup: objeto<{ em?: string }>('backup-salvo.json', {}, { recomeca: 'data do último backup' }),
  preferencias: objeto('ia-preferencias-lab.json', {}, { recomeca: 'escolha da IA' }),
  senhaDoEscritorio: objeto('credenciais-escritorio.v1.json', {}, { recomeca: 'senha lembrada' }),
  senhaDaAdministracao: objeto(
    'credenciais-administracao.v1.json',
    {},
    { recomeca: 'senha lembrada da administração' },
  ),
  chaveDaIA: objeto('credenciais-ia-openai.v1.json', {}, { recomeca: 'chave da IA' }),
  acessosAosTribunais: lista('mni-acessos.v1.json'),
  provedor: objeto('provedor-externo.v1.json', {}, { recomeca: 'escolha da fonte paga' }),
  chaveDoProvedor: objeto('provedor-externo-chave.v1.json', {}, { recomeca: 'chave da fonte paga' }),
};

/** Every row, for what treats them all alike. */
export const TODAS: readonly DoEscritorio<unknown>[] = Object.values(COLECOES);

/** The files that hold a collection today. */
export const partesDe = (pasta: string, { arquivo, partes }: DoEscritorio<unknown>): readonly string[] =>
  partes?.(pasta) ?? [arquivo];

/** Whether a file can't be used as it is; undefined when that can't be told today. */
export function danificada(pasta: string, { ler, aceita }: DoEscritorio<unknown>): boolean | undefined {
  try {
    return !aceita(ler(pasta));
  } catch (erro) {
    return (erro as NodeJS.ErrnoException).code ? undefined : true;
  }
}
