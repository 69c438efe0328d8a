import { Cloud } from 'lucide';
import { type AlertaDjen, doDiario } from '../../shared/consultation/monitoramento.js';
import type { Aviso } from '../../shared/store/escritorio.js';
import { contarNoMenu, desenharMoldura, porNoMenu, saudar } from '../base/moldura.js';
import { estado } from './estado.js';
import type { ChavePagina, Pagina } from './paginas.js';

type Paginas = Readonly<Record<ChavePagina, Pagina>>;

/** Handed in, since the pages themselves stand inside this frame. */
let paginas = {} as Paginas;

export const pagina = (chave: ChavePagina): Pagina => paginas[chave];
export const ePagina = (chave: string | null): chave is ChavePagina => chave !== null && Object.hasOwn(paginas, chave);

const ENTRE_LEITURAS_MS = 60_000;

const lerPublicacoes = (): Promise<void> =>
  vestorin.alertasListar({ apenasNaoLidos: true }).then(contarPublicacoes, () => undefined);

/** The frame of the office that lives on this computer. */
export function montarMoldura(todas: Paginas): void {
  paginas = todas;
  // The gazette is read whatever page is open.
  setInterval(lerPublicacoes, ENTRE_LEITURAS_MS);
  const doMenu = Object.entries(paginas).filter(([, { semAdministracao }]) => !semAdministracao);
  desenharMoldura(Object.fromEntries(doMenu), {
    identidade: () => vestorin.statusLocal().then(({ email }) => email),
    sair: () => vestorin.sairLocal(),
  });
  const integracoes = porNoMenu(Cloud, 'Integrações', () =>
    import('../documents/integracoes-config-ui.js').then(({ abrirIntegracoes }) => abrirIntegracoes()),
  );
  integracoes.id = 'configurarIntegracoesLab';
}

/** Greets whoever is signed in, and counts the unread publications and the notices of the chosen collaborator. */
export async function atualizarMoldura(): Promise<void> {
  lerPublicacoes();
  const [config, colaboradores] = await Promise.all([
    vestorin.obterConfiguracao(),
    vestorin.listarRegistros('colaboradores'),
  ]).catch(() => []);
  if (!config || !colaboradores) return;
  saudar(config.nomePerfil);
  const proprio = colaboradores.find(({ id }) => id === config.colaboradorId) ?? colaboradores[0];
  if (!colaboradores.some(({ id }) => id === estado.perfilId)) estado.perfilId = proprio?.id ?? '';
  atualizarContadorAvisos(estado.perfilId ? await vestorin.listarAvisos(estado.perfilId).catch(() => []) : []);
}

/** How many of these alerts come from the gazette, in the menu. */
export const contarPublicacoes = (naoLidos: readonly AlertaDjen[]): void =>
  contarNoMenu('contadorPublicacoes', naoLidos.filter(doDiario).length);

/** How many of these notices are still unread, in the menu. */
export const atualizarContadorAvisos = (avisos: readonly Aviso[]): void =>
  contarNoMenu('contadorAvisos', avisos.filter(({ lida }) => lida !== true).length);
