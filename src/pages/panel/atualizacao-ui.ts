/*
 * Tells the user that a new version is ready and lets him install it or put it off. The news comes
 * by two ways, a subscription and one question at loading, and both end in `mostrar`.
 */
import type { NovaVersao } from '../../shared/atualizacao.js';
import { btn, el } from '../base/elementos.js';
import { emPalavras } from '../base/mensagens.js';

const EXPLICACAO =
  'Ao atualizar, o Vestorin fecha, instala e abre de novo (cerca de 1 minuto). Seus dados não são alterados.';

/** Offers a version that is ready to be installed, in a corner of whatever page is open. */
function mostrar({ versao, notas }: NovaVersao): void {
  if (!versao) return;
  // Both ways may report, so the former notice goes first and one at most stands there.
  document.querySelector('.atualizacao')?.remove();
  const aviso = el('aside', undefined, 'pendente atualizacao');
  aviso.setAttribute('role', 'status');
  const texto = el('p', notas ? `${notas}\n${EXPLICACAO}` : EXPLICACAO);

  const atualizar = btn('Atualizar agora', instalar, 'primary');
  async function instalar(): Promise<void> {
    atualizar.disabled = true;
    atualizar.textContent = 'Atualizando…';
    try {
      await vestorin.atualizacaoInstalar();
    } catch (erro) {
      // After a failure the button works again for another try. Otherwise it stays disabled,
      // against a second press.
      atualizar.disabled = false;
      atualizar.textContent = 'Atualizar agora';
      texto.textContent = `Não foi possível atualizar agora: ${emPalavras(erro)}`;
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
  .catch(() => undefined);
