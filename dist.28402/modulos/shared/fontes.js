/*
 * Maps lookups in outside sources, the search history and the economic index to channels through
 * `local`.
 */
import { local } from './pedidos.js';

const pedidosDeFontes = {
  consultaCep: local('consulta:cep'),
  consultaDJEN: local('consulta:djen'),
  historicoPesquisas: local('consulta:historico'),
  abrirPortalPublico: local('consulta:portal'),
  abrirResultadoPesquisa: local('consulta:abrirResultado'),
  indiceEconomico: local('financeiro:indice'),
};

export { pedidosDeFontes };
