import type { RegistroEscritorio } from '../../../shared/server/registros.js';

/** Draws something about a record in place of its page; the head then says whose it is and leads back. */
export type FichaDoRegistro = (registro: RegistroEscritorio, area: HTMLElement, saida: AbortSignal) => unknown;

/** Reads the module of a tool when somebody first asks for it. */
const deModulo =
  (carregar: () => Promise<FichaDoRegistro>): FichaDoRegistro =>
  async (...argumentos) =>
    (await carregar())(...argumentos);

/** What a team does about a lawsuit, each thing on a page of its own. */
export const fichasDoProcesso = {
  andamentos: deModulo(() => import('./andamentos.js').then((m) => m.renderAndamentos)),
  fase: deModulo(() => import('./fases.js').then((m) => m.renderFases)),
  linhaDoTempo: deModulo(() => import('./linha-do-tempo.js').then((m) => m.renderLinhaDoTempo)),
  providencias: deModulo(() => import('./providencias.js').then((m) => m.renderProvidencias)),
  prazoDaIntimacao: deModulo(() => import('./prazo-da-intimacao.js').then((m) => m.renderPrazoDaIntimacao)),
};
