import { rotasDaAdministracao } from './administracao/rotas.js';
import { rotasDeAcordos } from './escritorio/rotas/acordos.js';
import { rotasDaAtividade } from './escritorio/rotas/atividade.js';
import { rotasDeConsultas } from './escritorio/rotas/consultas.js';
import { rotasDeContas } from './escritorio/rotas/contas.js';
import { rotasDeConversas } from './escritorio/rotas/conversas.js';
import { rotasDeItens } from './escritorio/rotas/itens.js';
import { rotasDoMonitor } from './escritorio/rotas/monitor.js';
import { rotasDeRegistros } from './escritorio/rotas/registros.js';

/** All routes of the local office service; each subject brings its own. */
export const ROTAS = [
  ...rotasDaAdministracao,
  ...rotasDeContas,
  ...rotasDeRegistros,
  ...rotasDeItens,
  ...rotasDeConsultas,
  ...rotasDeAcordos,
  ...rotasDeConversas,
  ...rotasDoMonitor,
  ...rotasDaAtividade,
];
