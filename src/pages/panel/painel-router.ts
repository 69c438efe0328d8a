/** The modules of the local panel, in the order in which they load; the last one starts it. */
const MODULOS_LOCAIS = ['repositorio-ui', 'clientes', 'migracao', 'colecoes', 'painel-ui'];

async function carregar(modulos: readonly string[]): Promise<void> {
  for (const modulo of modulos) {
    await import(`./${modulo}.js`).catch((erro) => {
      console.error(erro);
      throw new Error(`Falha ao carregar ${modulo}.js`);
    });
  }
}

/** This version can't open an office that lives on a server. Whoever signed in to one needs the way out. */
function recusarServidor(): void {
  const criar = (tag: string, texto: string, classe = '') =>
    Object.assign(document.createElement(tag), { textContent: texto, className: classe });
  const sair = criar('button', 'Sair da conta', 'btn');
  sair.addEventListener('click', async () => {
    // The session is dropped here even when the server can't be told.
    await vestorin.operacionalSair().catch(() => undefined);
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

async function abrirEscritorio(): Promise<void> {
  const { usuario, ativado } = await vestorin.operacionalStatus();
  if (usuario && ativado) return recusarServidor();
  const { autenticado } = await vestorin.statusLocal();
  if (!autenticado) return location.replace('index.html');
  await carregar(MODULOS_LOCAIS);
}

// Who clicks before the panel stands finds that page once it does.
document.getElementById('menu')?.addEventListener('click', ({ target }) => {
  const pagina = (target as Element).closest<HTMLElement>('[data-page]')?.dataset.page;
  if (pagina) history.replaceState(null, '', `painel.html?modulo=${pagina}`);
});
// Whatever becomes of the panel, it can be updated.
import('./atualizacao-ui.js').catch(() => undefined);
abrirEscritorio().catch((erro) => {
  const conteudo = document.getElementById('conteudo');
  if (conteudo) conteudo.textContent = `Não foi possível abrir o escritório: ${erro.message}`;
});
