import { desenharMoldura, trancarNoMenu } from '../base/moldura.js';
import type { ChaveDoServidor, PaginaDoServidor } from './paginas.js';
import { autorizacao, gestor, sessao } from './sessao.js';

type Paginas = Readonly<Record<ChaveDoServidor, PaginaDoServidor>>;

/** Handed in, since the pages themselves stand inside this frame. */
let paginas = {} as Paginas;

export const pagina = (chave: ChaveDoServidor): PaginaDoServidor => paginas[chave];

/** Whether a key names a page that exists here. */
export function ePagina(chave: string | null): chave is ChaveDoServidor {
  if (chave === null || !Object.hasOwn(paginas, chave)) return false;
  const { carregar, soCentral } = pagina(chave as ChaveDoServidor);
  return carregar !== undefined && (!soCentral || sessao.atual.modoCentral);
}

export function podeAbrir(chave: ChaveDoServidor): boolean {
  if (!sessao.atual.ativado) return false;
  const { acesso } = pagina(chave);
  if (acesso === 'todos') return true;
  return acesso === 'gestores' ? gestor() : autorizacao(...acesso);
}

const noMenu = (): ChaveDoServidor[] => Object.keys(paginas).filter(ePagina);

/** The frame of an office that lives on a server. */
export function montarMoldura(todas: Paginas): void {
  paginas = todas;
  desenharMoldura(Object.fromEntries(noMenu().map((chave) => [chave, pagina(chave)])), {
    async identidade() {
      const { usuario, escritorio } = sessao.atual;
      return [usuario?.email, escritorio?.nome].filter(Boolean).join(' · ');
    },
    async sair() {
      // A server that is away takes its time, and the session is gone here all the same.
      vestorin.operacionalSair().catch(() => undefined);
      await vestorin.operacionalStatus();
    },
  });
}

/** Why its user may not open a page: some belong to managers, and no permission opens them. */
export const porQueNaoAbre = (chave: ChaveDoServidor): string =>
  pagina(chave).acesso === 'gestores'
    ? 'Só gerentes abrem esta página.'
    : 'Peça ao gerente do escritório o acesso a esta página.';

/** What its user may not open stays in the menu, where a click explains it. */
export const trancarPaginas = (): void =>
  trancarNoMenu((chave) => (podeAbrir(chave as ChaveDoServidor) ? '' : porQueNaoAbre(chave as ChaveDoServidor)));
