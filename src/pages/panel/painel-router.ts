import { btn, el } from '../base/elementos.js';
import { aoEscolherNoMenu, montarMoldura } from './moldura.js';
import { PAGINAS } from './paginas.js';

/** This version can't open an office that lives on a server. Whoever signed in to one needs the way out. */
function recusarServidor(): void {
  const sair = btn(
    'Sair da conta',
    async () => {
      // The session is dropped here even when the server can't be told.
      await vestorin.operacionalSair().catch(() => undefined);
      location.replace('index.html');
    },
    '',
  );
  const quadro = el('main', undefined, 'card sozinho');
  quadro.append(
    el('h1', 'Escritório no servidor'),
    el('p', 'Esta conta pertence a um escritório no servidor, que esta versão ainda não abre.'),
    sair,
  );
  document.body.replaceChildren(quadro);
}

/** Decides which office the page shows, and reads no more than that one's modules. */
async function abrirEscritorio(): Promise<void> {
  const { usuario, ativado } = await vestorin.operacionalStatus();
  if (usuario && ativado) return recusarServidor();
  const { autenticado } = await vestorin.statusLocal();
  if (!autenticado) return location.replace('index.html');
  await import('./painel-ui.js').catch((erro) => {
    console.error(erro);
    throw new Error('Falha ao carregar painel-ui.js');
  });
}

montarMoldura(PAGINAS);
// Who clicks before the panel stands finds that page once it does.
aoEscolherNoMenu((chave) => history.replaceState(null, '', `painel.html?modulo=${chave}`));
// Whatever becomes of the panel, it can be updated.
import('./atualizacao-ui.js').catch(() => undefined);
abrirEscritorio().catch((erro) => {
  const conteudo = document.getElementById('conteudo');
  if (conteudo) conteudo.textContent = `Não foi possível abrir o escritório: ${erro.message}`;
});
