import { aoEscolherNoMenu } from '../base/moldura.js';
import { montarMoldura } from './moldura.js';
import { PAGINAS } from './paginas.js';

/** The office of this computer, or the one on the server: reads no more than that one's modules. */
async function abrirEscritorio(): Promise<void> {
  const noServidor = vestorin.operacionalStatus();
  const { autenticado } = await vestorin.statusLocal();
  if (autenticado) return abrirLocal();
  // Whoever isn't the owner of this computer works on a server, or has to sign in: all that the panel needs comes while
  // the server answers. What colleagues do counts as news from before the page is read, so that nothing falls in between.
  const novidades = vestorin.operacionalAtividades();
  novidades.catch(() => undefined);
  const pedida = import('../server-mode/paginas.js').then(({ paginaPedida }) => paginaPedida(location.search));
  const painel = carregar('painel-servidor-ui.js', import('../server-mode/painel-servidor-ui.js'));
  const status = await noServidor;
  if (!status.usuario || !status.ativado) return location.replace('index.html');
  await (await painel).abrir(status, await pedida, novidades);
}

async function abrirLocal(): Promise<void> {
  montarMoldura(PAGINAS);
  // Who clicks before the panel stands finds that page once it does.
  const pronto = new AbortController();
  aoEscolherNoMenu((chave) => history.replaceState(null, '', `painel.html?modulo=${chave}`), pronto.signal);
  await carregar('painel-ui.js', import('./painel-ui.js'));
  pronto.abort();
}

const carregar = <M>(nome: string, modulo: Promise<M>): Promise<M> =>
  modulo.catch((erro) => {
    console.error(erro);
    throw new Error(`Falha ao carregar ${nome}`);
  });

// Whatever becomes of the panel, it can be updated.
import('./atualizacao-ui.js').catch(() => undefined);
abrirEscritorio().catch((erro) => {
  const conteudo = document.getElementById('conteudo');
  if (conteudo) conteudo.textContent = `Não foi possível abrir o escritório: ${erro.message}`;
});
