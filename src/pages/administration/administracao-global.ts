/*
 * Draws the administration page for the account that is signed in. The render first asks the
 * service for that account, which leaves it in sessaoAdmin, and then picks the cards by its role
 * and permissions. The cards are built side by side and added in one step, in a fixed order.
 * Leaving and changing the password both go by way of the dashboard.
 */
import { btn, card, el, vazio } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { emPalavras } from '../base/mensagens.js';
import { addTD, tab } from '../base/tabela.js';
import { navegar } from '../panel/navegacao.js';
import { nomeDaAuditoria } from '../server-mode/acontecimentos.js';
import { cartoesDeAdministradores } from './administradores.js';
import { atualizarMenuAdmin, sessaoAdmin } from './conta.js';
import { abrirLoginAdmin } from './entrada.js';
import { cartaoDeEscritorios } from './escritorios.js';
import { abrirAlteracaoSenhaAdmin } from './senhas.js';

const LINHAS_MOSTRADAS = 30;

/** Who manages this installation and its offices. What is shown follows from the account; the service decides. */
export async function renderAdministracaoGlobal(area: HTMLElement): Promise<void> {
  // This call also fills sessaoAdmin.conta, so it must come before anything that reads the
  // account, here and in cartaoDaConta.
  if (!(await atualizarMenuAdmin()))
    return area.append(el('p', 'Entre na administração para ver esta página.', 'faixa'));
  const { papel, permissoes } = sessaoAdmin.conta!;
  // Whoever may change offices gets their card even without the permission to read them; the flag
  // passed on tells the card which of the two it is.
  const gerencia = permissoes.includes('escritorios.gerenciar');
  // Promise.all keeps the order of the list, whichever card is ready first, and nothing is added
  // until the last one is there.
  area.append(
    ...(await Promise.all([
      cartaoDaConta(),
      ...(gerencia || permissoes.includes('escritorios.ler') ? [cartaoDeEscritorios(gerencia)] : []),
      ...(papel === 'proprietario' ? [cartoesDeAdministradores()] : []),
      ...(permissoes.includes('auditoria.ler') ? [cartaoDaAuditoria()] : []),
    ])),
  );
}

function cartaoDaConta(): HTMLElement {
  const { email, papel } = sessaoAdmin.conta!;
  const perfil = papel === 'proprietario' ? 'Proprietário' : 'Administrador';
  const quadro = card(
    'Minha conta',
    btn('Central de monitoramento', () => navegar('monitoramento'), ''),
    btn('Alterar minha senha', () => abrirAlteracaoSenhaAdmin(() => entrarDeNovo(email)), ''),
    btn('Sair da administração', sair, ''),
  );
  quadro.append(el('p', `${email} · ${perfil}`));
  return quadro;
}

function sair(): Promise<void> {
  // The session is over here at once; the service may hear of it later, when somebody else is signing in already.
  vestorin.adminLogout().catch(() => undefined);
  return navegar('dashboard');
}

/**
 * The dashboard is awaited first, so that the sign-in opens over it and not over a page of the old
 * session.
 */
async function entrarDeNovo(email: string): Promise<void> {
  await navegar('dashboard');
  await abrirLoginAdmin(email);
}

async function cartaoDaAuditoria(): Promise<HTMLElement> {
  const quadro = card('Quem fez o quê');
  try {
    const { eventos } = await vestorin.adminAuditoria();
    // Takes the end of the list and turns it round: of 50 events, those at index 49 down to 20. As
    // slice copies, reverse leaves eventos alone.
    const ultimos = eventos.slice(-LINHAS_MOSTRADAS).reverse();
    const tabela = tab(['Data', 'Ação', 'Autor'], ultimos, (linha, { em, acao, autorEmail }) => {
      addTD(linha, momento(em));
      addTD(linha, nomeDaAuditoria(acao));
      addTD(linha, autorEmail || '—');
    });
    quadro.append(ultimos.length ? tabela : vazio('Nada ainda.'));
  } catch (erro) {
    // A failed read stays inside this card; if it were thrown, Promise.all would reject and no
    // card would appear.
    quadro.append(el('p', emPalavras(erro), 'faixa'));
  }
  return quadro;
}
