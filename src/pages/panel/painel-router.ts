import { aoEscolherNoMenu } from '../base/moldura.js';
import { montarMoldura } from './moldura.js';
import { PAGINAS } from './paginas.js';

/** The office of this computer, or the one on the server: reads no more than that one's modules. */
async function abrirEscritorio(): Promise<void> {
  const { autenticado } = await vestorin.statusLocal();
  if (autenticado) return abrirLocal();
  // Only without a local session, for the answer may take as long as the server.
  const status = await vestorin.operacionalStatus();
  if (!status.usuario || !status.ativado) return location.replace('index.html');
  const { sessao } = await import('../server-mode/sessao.js');
  sessao.atual = status;
  await carregar('painel-servidor-ui.js', import('../server-mode/painel-servidor-ui.js'));
}

async function abrirLocal(): Promise<void> {
  montarMoldura(PAGINAS);
  // Who clicks before the panel stands finds that page once it does.
  aoEscolherNoMenu((chave) => history.replaceState(null, '', `painel.html?modulo=${chave}`));
  await carregar('painel-ui.js', import('./painel-ui.js'));
}

const carregar = (nome: string, modulo: Promise<unknown>): Promise<unknown> =>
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
