/*
 * Runs the profile menu: opening and closing it, showing the account's e-mail and signing out. It
 * does nothing unless the button, the options and the sign-out control are all on the page.
 */
import { mensagemDe } from '../../shared/texto.js';
import { $ } from '../base/elementos.js';
import { toast } from '../base/mensagens.js';

function configurarSaida() {
  const [abrir, opcoes, sair] = [$('abrirMenuPerfil'), $('opcoesPerfil'), $('sairDaConta')];
  if (!abrir || !opcoes || !sair) return;
  const mostrar = (visivel) => {
    opcoes.hidden = !visivel;
    abrir.setAttribute('aria-expanded', String(visivel));
  };
  abrir.addEventListener('click', () => mostrar(Boolean(opcoes.hidden)));
  for (const saida of ['click', 'focusin']) {
    // Listening for focusin as well as click closes the menu when keyboard focus leaves
    // menuPerfil.
    document.addEventListener(saida, ({ target }) => {
      if (!$('menuPerfil')?.contains(target)) mostrar(false);
    });
  }
  $('menuPerfil')?.addEventListener('keydown', ({ key }) => {
    if (key !== 'Escape' || opcoes.hidden) return;
    mostrar(false);
    // Focus goes back to the button because the option that held it has just been hidden.
    abrir.focus();
  });
  vestorin
    .statusLocal()
    .then(({ email }) => {
      const identidade = $('perfilUsuario');
      if (identidade) identidade.textContent = email || 'Conta do escritório';
    })
    .catch(() => void 0);
  sair.addEventListener('click', async () => {
    sair.disabled = true;
    try {
      await vestorin.sairLocal();
      location.replace('index.html');
    } catch (erro) {
      // The button is enabled again only on failure; on success the page is replaced.
      sair.disabled = false;
      mostrar(false);
      toast(`Não foi possível encerrar a sessão: ${mensagemDe(erro)}`, true);
    }
  });
}

export { configurarSaida };
