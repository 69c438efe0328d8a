/*
 * Holds the allowed checking frequencies and two groups of requests built with `local`. The first
 * covers the panel, its schedule, movements and the tasks made from them; the second, exported
 * separately, covers official monitoring under the 'central:monitor:' prefix.
 */
import { local } from './pedidos.js';

const FREQUENCIAS_DE_CONFERENCIA = [1, 3, 7, 15, 30];
const pedidosDaCentral = {
  painelCentral: local('central:painel'),
  salvarAgendaCentral: local('central:salvarAlvo'),
  removerAgendaCentral: local('central:removerAlvo'),
  registrarConferenciaCentral: local('central:conferencia'),
  registrarMovimentacaoManual: local('central:registrarManual'),
  decidirMovimentacao: local('central:decidir'),
  criarTarefaMovimentacao: local('central:criarTarefa'),
  importarNovidadesDJEN: local('central:importarDjen'),
};
const pedidosDoPiloto = {
  listarMonitoramentoOficial: local('central:monitor:lista'),
  registrarMonitoramentoOficial: local('central:monitor:registrar'),
  removerMonitoramentoOficial: local('central:monitor:remover'),
  verificarMonitoramentoOficial: local('central:monitor:verificar'),
};

export { FREQUENCIAS_DE_CONFERENCIA, pedidosDaCentral, pedidosDoPiloto };
