/*
 * Maps office requests to channels through `local`: settings, notices, time entries and workflows,
 * each group under its own prefix, with workflows also having an apply request.
 */
import { local } from './pedidos.js';

const pedidosDoEscritorio = {
  obterConfiguracao: local('config:obter'),
  salvarConfiguracao: local('config:salvar'),
  listarAvisos: local('avisos:listar'),
  marcarAviso: local('avisos:marcar'),
  criarAviso: local('avisos:criar'),
  listarTempos: local('tempo:listar'),
  salvarTempo: local('tempo:salvar'),
  listarFluxos: local('fluxos:listar'),
  salvarFluxo: local('fluxos:salvar'),
  excluirFluxo: local('fluxos:excluir'),
  aplicarFluxo: local('fluxos:aplicar'),
};

export { pedidosDoEscritorio };
