/*
 * Binds the requests of the monitoring screens to the functions that answer them. Each factory
 * takes the parts it needs and returns a table of handlers, which pass over the request itself and
 * hand on its arguments. Little is decided here: a few handlers settle a default, fix a field or
 * gather the current records first. Checks of the arguments and errors, such as that for an alert
 * that is gone, belong to the functions called.
 */
import type { pedidosDaCentral, pedidosDoPiloto } from '../../shared/consultation/central-de-monitoramento.js';
import type { pedidosDeConferencia } from '../../shared/consultation/conferencia.js';
import type {
  pedidosDeAcompanhamentos,
  pedidosDeAlertas,
  pedidosDoAtualizador,
} from '../../shared/consultation/monitoramento.js';
import type { Atendentes, Dados } from '../../shared/pedidos.js';
import type { Colaborador, Tarefa } from '../../shared/store/cadastros.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoRegistro } from '../../shared/texto.js';
import type { Acompanhamentos } from './acompanhamento-local.js';
import * as caixa from './alertas-djen.js';
import type { Alertas } from './alertas-processos.js';
import type { criarAtualizador } from './atualizador-processos.js';
import { registrarConferencia, removerAlvo, salvarAlvo } from './central/agendas.js';
import { type Central, painel } from './central/conteudo.js';
import { decidir, importarEventos } from './central/eventos.js';
import { importarNovidadesDjen } from './central/novidades-djen.js';
import { criarTarefaConferencia } from './central/triagem.js';
import { type BancoSeguido, conferir } from './conferencia.js';
import type { criarMonitorDjen } from './monitor-djen.js';
import type { criarMonitorDeFontes } from './monitoramento-fontes.js';

/**
 * Holds only the folder. The box is read from disk at every call, so no handler answers from an
 * older copy.
 */
export const atendentesDeAlertas = ({ pasta }: { pasta: string }): Atendentes<typeof pedidosDeAlertas> => ({
  alertasListar: (_pedido, opcoes) => caixa.listar(pasta, opcoes),
  alertasContar: () => caixa.contarNaoLidos(pasta),
  alertasMarcarLido: (_pedido, id) => caixa.marcarLido(pasta, id),
  // Only an explicit false puts alerts back to unread; a missing lidos marks them as read. Missing
  // ids mean the whole box, while a value that isn't a list matches nothing.
  alertasMarcarTodos: (_pedido, ids, lidos) => caixa.marcarTodosLidos(pasta, ids, lidos !== false),
  alertasDosTeores: (_pedido, chaves) => caixa.dosTeores(pasta, chaves),
  alertasRemover: (_pedido, id) => caixa.remover(pasta, id),
});

export const atendentesDeAcompanhamentos = (
  acompanhamentos: Acompanhamentos,
  monitor: ReturnType<typeof criarMonitorDjen>,
): Atendentes<typeof pedidosDeAcompanhamentos> => ({
  // The one handler here that goes to the monitor; the others work on the follow-ups themselves.
  alertasVerificarAgora: () => monitor.tick(),
  listarAcompanhamentos: () => acompanhamentos.ler(),
  adicionarAcompanhamento: (_pedido, dados) => acompanhamentos.adicionar(dados),
  removerAcompanhamento: (_pedido, id) => acompanhamentos.remover(id),
  verificarAcompanhamento: (_pedido, id) => acompanhamentos.verificar(id),
});

export const atendentesDoAtualizador = (
  atualizador: ReturnType<typeof criarAtualizador>,
  banco: { adiantarFalhos(): void },
): Atendentes<typeof pedidosDoAtualizador> => ({
  bancoAtualizarAgora() {
    // Comes before the tick, whose result is the answer. The update of a single lawsuit below
    // skips this step.
    banco.adiantarFalhos();
    return atualizador.tick();
  },
  bancoAtualizarUm: (_pedido, numero) => atualizador.atualizarUm(numero),
});

export const atendentesDeConferencia = (
  banco: BancoSeguido,
  acompanhamentos: Pick<Acompanhamentos, 'ler'>,
  alertas: Pick<Alertas, 'falha'>,
): Atendentes<typeof pedidosDeConferencia> => ({
  async conferencia() {
    // Awaited before anything is read, so that the lawsuits, the follow-ups and the failure are
    // taken together afterwards. The failure is '' once the box has taken news again.
    await banco.adiantar();
    return conferir({
      processos: banco.seguidos(),
      acompanhamentos: acompanhamentos.ler(),
      falha: alertas.falha(),
    });
  },
});

/** What the central needs of the office's own records. */
export interface Escritorio {
  processos(): readonly Processo[];
  colaboradores(): readonly Colaborador[];
  /**
   * Handed on as a bare function, apart from its object, so an implementation can't rely on this.
   */
  salvarTarefa(dados: Dados<Tarefa>): Tarefa;
  datajudHabilitado(): boolean;
}

export function atendentesDaCentral(
  central: Central,
  escritorio: Escritorio,
  acompanhamentos: Pick<Acompanhamentos, 'ler'>,
): Atendentes<typeof pedidosDaCentral> {
  // A function and not a value: each request that needs the office's records asks for them anew,
  // so a lawsuit or colleague added since the last one is seen.
  const deHoje = () => ({
    processos: escritorio.processos(),
    colaboradores: escritorio.colaboradores(),
    datajudHabilitado: escritorio.datajudHabilitado(),
    salvarTarefa: escritorio.salvarTarefa,
  });
  return {
    painelCentral: () => painel(central),
    salvarAgendaCentral: (_pedido, dados) => salvarAlvo(central, dados, deHoje()),
    removerAgendaCentral: (_pedido, id) => removerAlvo(central, id),
    registrarConferenciaCentral: (_pedido, id, dados) => registrarConferencia(central, id, dados),
    // fonte stands after the spread, so a source sent along with the data is overridden and what
    // comes by this road is always 'manual'.
    registrarMovimentacaoManual: (_pedido, dados) =>
      importarEventos(central, { ...comoRegistro(dados), fonte: 'manual' }, deHoje()),
    decidirMovimentacao: (_pedido, id, dados) => decidir(central, id, dados),
    criarTarefaMovimentacao: (_pedido, id, responsavelId) =>
      criarTarefaConferencia(central, id, responsavelId, deHoje()),
    // An id that no follow-up has gives undefined here, and importarNovidadesDjen receives it as
    // it is.
    importarNovidadesDJEN: (_pedido, id) =>
      importarNovidadesDjen(
        central,
        acompanhamentos.ler().find((item) => item.id === id),
        deHoje(),
      ),
  };
}

export const atendentesDoPiloto = (
  monitor: ReturnType<typeof criarMonitorDeFontes>,
): Atendentes<typeof pedidosDoPiloto> => ({
  listarMonitoramentoOficial: () => monitor.estadoResumo(),
  registrarMonitoramentoOficial: (_pedido, dados) => monitor.registrar(dados),
  removerMonitoramentoOficial: (_pedido, id) => monitor.remover(id),
  // Only the literal true forces a check: 1 or 'true' from the caller counts as false.
  verificarMonitoramentoOficial: (_pedido, forcar) => monitor.verificar({ forcar: forcar === true }),
});
