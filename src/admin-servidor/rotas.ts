import { rotasDeAcordos } from './rotas/acordos.js';
import { rotasDaAdministracao } from './rotas/administracao.js';
import { rotasDeContas } from './rotas/contas.js';
import { rotasDeConversas } from './rotas/conversas.js';
import { rotasDoEscritorio } from './rotas/escritorio.js';
import { rotasDeItens } from './rotas/itens.js';
import { rotasDoMonitor } from './rotas/monitor.js';
import { rotasDeRegistros } from './rotas/registros.js';

/** All routes of the local office service; each subject brings its own. */
export const ROTAS = [
  ...rotasDaAdministracao,
  ...rotasDeContas,
  ...rotasDeRegistros,
  ...rotasDeItens,
  ...rotasDoEscritorio,
  ...rotasDeAcordos,
  ...rotasDeConversas,
  ...rotasDoMonitor,
];
