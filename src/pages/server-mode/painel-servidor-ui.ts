import { aoEscolherNoMenu, desenharMoldura, saudar } from '../base/moldura.js';
import { navegar } from './navegacao.js';
import { type ChaveDoServidor, ePaginaDoServidor, PAGINAS_DO_SERVIDOR, paginaDoServidor } from './paginas.js';
import { sessao } from './sessao.js';

/** Starts the panel of an office that lives on a server; nothing imports this module. */
const noMenu = Object.entries(PAGINAS_DO_SERVIDOR).filter(
  ([chave]) => ePaginaDoServidor(chave) && !paginaDoServidor(chave as ChaveDoServidor).foraDoMenu,
);
sessao.atual = await vestorin.operacionalStatus();
const { usuario, escritorio } = sessao.atual;
desenharMoldura(Object.fromEntries(noMenu), {
  identidade: async () => [usuario?.email, escritorio?.nome].filter(Boolean).join(' · '),
  sair: () => vestorin.operacionalSair(),
});
saudar(usuario?.nome || usuario?.email || '');
aoEscolherNoMenu(navegar);
await navegar(new URLSearchParams(location.search).get('modulo') ?? 'dashboard');
