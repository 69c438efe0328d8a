/*
 * Shows a notice when an update is ready and installs it on request. The event covers an update
 * that becomes ready while the page is open, and the status query covers one that was ready
 * before; both lead to mostrar.
 */
import { mensagemDe } from '../../shared/texto.js';
import { btn, el } from '../base/elementos.js';

const EXPLICACAO =
  'Ao atualizar, o Vestorin fecha, instala e abre de novo (cerca de 1 minuto). Seus dados não são alterados.';
function mostrar({ versao, notas }) {
  if (!versao) return;
  // Both sources may report the same update, so an earlier notice is replaced rather than doubled.
  document.querySelector('.atualizacao')?.remove();
  const aviso = el('aside', void 0, 'atualizacao');
  aviso.setAttribute('role', 'status');
  const texto = el(
    'p',
    notas
      ? `${notas}
${EXPLICACAO}`
      : EXPLICACAO,
  );
  const atualizar = btn('Atualizar agora', instalar, 'primary');
  async function instalar() {
    // Enabled again on failure alone, so a second click cannot start another installation
    // meanwhile.
    atualizar.disabled = true;
    atualizar.textContent = 'Atualizando…';
    try {
      await vestorin.atualizacaoInstalar();
    } catch (erro) {
      atualizar.disabled = false;
      atualizar.textContent = 'Atualizar agora';
      texto.textContent = `Não foi possível atualizar agora: ${mensagemDe(erro)}`;
    }
  }
  const botoes = el('footer');
  botoes.append(
    atualizar,
    btn('Depois', () => aviso.remove(), ''),
  );
  aviso.append(el('h2', `Nova versão do Vestorin pronta (${versao})`), texto, botoes);
  document.body.append(aviso);
}
vestorin.atualizacaoAoPronta(mostrar);
vestorin
  .atualizacaoStatus()
  .then(({ pronta }) => pronta && mostrar(pronta))
  .catch(() => void 0);
