/**
 * Decides at startup whether the local office can be opened, then imports its modules. An
 * activated server account gets a notice with a sign-out button, and a visitor without a local
 * session goes back to index.html. Otherwise the modules load in list order, with painel-ui last
 * because importing it draws the first page.
 */
const MODULOS_LOCAIS = ['repositorio-ui', 'clientes', 'migracao', 'colecoes', 'painel-ui'];
async function carregar(modulos) {
  for (const modulo of modulos) {
    await import(`./${modulo}.js`).catch((erro) => {
      console.error(erro);
      throw new Error(`Falha ao carregar ${modulo}.js`);
    });
  }
}
function recusarServidor() {
  const criar = (tag, texto, classe = '') =>
    Object.assign(document.createElement(tag), { textContent: texto, className: classe });
  const sair = criar('button', 'Sair da conta', 'btn');
  sair.addEventListener('click', async () => {
    // A failed sign-out is ignored so that the user still leaves this screen.
    await vestorin.operacionalSair().catch(() => void 0);
    location.replace('index.html');
  });
  const quadro = criar('main', '', 'card sozinho');
  quadro.append(
    criar('h1', 'Escritório no servidor'),
    criar('p', 'Esta conta pertence a um escritório no servidor, que esta versão ainda não abre.'),
    sair,
  );
  document.body.replaceChildren(quadro);
}
async function abrirEscritorio() {
  const { usuario, ativado } = await vestorin.operacionalStatus();
  if (usuario && ativado) return recusarServidor();
  const { autenticado } = await vestorin.statusLocal();
  if (!autenticado) return location.replace('index.html');
  await carregar(MODULOS_LOCAIS);
}
// Records the clicked page in the address at once. A click made while modules are still loading is
// thus honoured, because painel-ui reads `modulo` when it starts.
document.getElementById('menu')?.addEventListener('click', ({ target }) => {
  const pagina = target.closest('[data-page]')?.dataset.page;
  if (pagina) history.replaceState(null, '', `painel.html?modulo=${pagina}`);
});
import('./atualizacao-ui.js').catch(() => void 0);
abrirEscritorio().catch((erro) => {
  const conteudo = document.getElementById('conteudo');
  if (conteudo) conteudo.textContent = `Não foi possível abrir o escritório: ${erro.message}`;
});
