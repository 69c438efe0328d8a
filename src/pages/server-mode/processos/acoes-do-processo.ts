import type { RegistroEscritorio } from '../../../shared/server/registros.js';

/** Draws something about a record in place of its list; the head then says whose it is and leads back. */
export type FichaDoRegistro = (registro: RegistroEscritorio, area: HTMLElement, saida: AbortSignal) => unknown;

/** Reads the module of a tool when somebody first asks for it. */
const deModulo =
  (carregar: () => Promise<FichaDoRegistro>): FichaDoRegistro =>
  async (...argumentos) =>
    (await carregar())(...argumentos);

/** What a team does about a lawsuit, beside the actions of every record. */
export const acoesDoProcesso: readonly (readonly [rotulo: string, desenhar: FichaDoRegistro])[] = [
  ['Fase', deModulo(() => import('./fases.js').then((m) => m.renderFases))],
  ['Linha do tempo', deModulo(() => import('./linha-do-tempo.js').then((m) => m.renderLinhaDoTempo))],
  ['Providências', deModulo(() => import('./providencias.js').then((m) => m.renderProvidencias))],
  ['Prazo da intimação', deModulo(() => import('./prazo-da-intimacao.js').then((m) => m.renderPrazoDaIntimacao))],
];
