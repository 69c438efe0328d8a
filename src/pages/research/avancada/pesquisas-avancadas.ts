import { type AbrirNovidade, cartaoDeAcompanhamentos } from './avancada-acompanhamento.js';
import { cartaoDaConsulta } from './avancada-consulta.js';
import { cartaoDoDiagnostico } from './avancada-diagnostico.js';
import { cartoesDoDjen } from './avancada-djen.js';

/** The technical side of research, for who wants to see each source by itself. */
export function renderPesquisasAvancadas(area: HTMLElement, abrirNovidade: AbrirNovidade): void {
  area.append(cartaoDaConsulta(), cartaoDeAcompanhamentos(abrirNovidade), cartaoDoDiagnostico(), ...cartoesDoDjen());
}
