import type { RegistroEscritorio } from '../../shared/registros.js';

/** Draws something about a record in place of its list; the head then says whose it is and leads back. */
export type FichaDoRegistro = (registro: RegistroEscritorio, area: HTMLElement, saida: AbortSignal) => unknown;

/** What a team does about a lawsuit, beside the actions of every record. */
export const acoesDoProcesso: readonly (readonly [rotulo: string, desenhar: FichaDoRegistro])[] = [];
