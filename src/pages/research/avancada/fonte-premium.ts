/*
 * Draws the settings card of a paid source, starting from a summary of how that source stands. The
 * card enters the page hidden, disappears if the summary can't be read, and is shown once it is
 * complete. Changes of provider or key go through one helper that rewrites the status line from
 * the summary each request returns. The form actions and the removal of the key hand the same
 * fieldset to ocupar, while the test only reports by toast.
 */
import { PROVEDORES, type ResumoProvedor } from '../../../shared/research/provedor.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { btn, card, el, selectOptions } from '../../base/elementos.js';
import { ocupar, toast } from '../../base/mensagens.js';

/**
 * With nothing configured and a place to keep the key, this gives "○ Inativa · provedor: nenhum ·
 * chave: não informada". The fourth part appears only when cofreDisponivel is false.
 */
function descrever({ ativo, provedor, temChave, cofreDisponivel }: ResumoProvedor): string {
  return [
    ativo ? '● Ativa' : '○ Inativa',
    `provedor: ${provedor || 'nenhum'}`,
    `chave: ${temChave ? 'guardada' : 'não informada'}`,
    ...(cofreDisponivel ? [] : ['este computador não tem onde guardar a chave']),
  ].join(' · ');
}

function campo(rotulo: string, exemplo: string, limite: number): HTMLInputElement {
  const entrada = el('input');
  entrada.placeholder = exemplo;
  entrada.maxLength = limite;
  entrada.autocomplete = 'off';
  entrada.setAttribute('aria-label', rotulo);
  return entrada;
}

/** The settings of the paid source: its provider, the office's own key, and a test of both. */
export async function renderFontePremium(area: HTMLElement): Promise<void> {
  const quadro = card('Fonte paga (opcional)');
  // Appended before the wait, so that the card keeps its place in the area whatever is added
  // meanwhile, and hidden so that nobody sees it half built.
  quadro.hidden = true;
  area.append(quadro);
  const resumo = await vestorin.provedorResumo().catch(() => undefined);
  if (!resumo) return quadro.remove();

  const controles = el('fieldset');
  const estado = el('p', descrever(resumo));
  estado.setAttribute('role', 'status');

  /** Makes a change, shows how the source then stands, and says what was done. */
  const mudar = (pedido: () => Promise<ResumoProvedor>, feito: string) => async () => {
    // The request is awaited first: if it rejects, the old status stays, no toast claims success,
    // and the error goes on to the caller.
    estado.textContent = descrever(await pedido());
    toast(feito);
  };
  /** A field with its buttons; Enter in the field does what the first of them does. */
  function fileira(entrada: HTMLElement, rotulo: string, acao: () => unknown, ...outros: HTMLElement[]): HTMLElement {
    const formulario = el('form', undefined, 'toolbar');
    formulario.addEventListener('submit', (evento) => {
      evento.preventDefault();
      ocupar(controles, acao);
    });
    formulario.append(entrada, el('button', rotulo, 'btn'), ...outros);
    return formulario;
  }

  // The empty value means no provider; descrever writes the same value as "nenhum".
  const opcoes = [['', 'Nenhuma'], ...Object.entries(PROVEDORES)] as [string, string][];
  const provedor = selectOptions(el('select'), opcoes, resumo.provedor);
  provedor.setAttribute('aria-label', 'Fonte paga');

  const chave = campo('Chave da fonte paga', 'Cole aqui a chave', 4096);
  chave.type = 'password';
  // The key is trimmed, and one of blanks alone is refused before any request. mudar returns a
  // function, hence the second pair of parentheses. The field is emptied only after the request
  // succeeds, so a refused key stays there to be corrected.
  async function guardarChave(): Promise<void> {
    const digitada = chave.value.trim();
    if (!digitada) throw new Error('Informe a chave.');
    await mudar(() => vestorin.provedorDefinirChave(digitada), 'Chave salva.')();
    chave.value = '';
  }

  const numero = campo('Número CNJ de teste', 'Número CNJ para testar', 30);
  // Only digits are counted, so 0001234-56.2024.8.26.0100 passes with its 20, and the number is
  // sent as typed. The field's limit of 30 leaves room for that punctuation, which makes 25
  // characters.
  async function testar(): Promise<void> {
    if (somenteDigitos(numero.value).length !== 20) {
      throw new Error('Informe um número CNJ com 20 dígitos para testar.');
    }
    // The catch only rewords the error and throws again, so the toast below is skipped when the
    // request fails.
    const { encontrados, detalhe } = await vestorin.provedorTestar(numero.value).catch((erro: Error) => {
      throw new Error(`Falhou: ${erro.message}`);
    });
    toast(`${encontrados ? 'OK' : 'Sem retorno'} — ${detalhe}`);
  }

  controles.append(
    fileira(
      provedor,
      'Salvar fonte',
      mudar(() => vestorin.provedorConfigurar(provedor.value), 'Fonte salva.'),
    ),
    fileira(
      chave,
      'Salvar chave',
      guardarChave,
      btn('Remover chave', () => ocupar(controles, mudar(vestorin.provedorRemover, 'Chave removida.')), 'small danger'),
    ),
    fileira(numero, 'Testar', testar),
  );
  quadro.append(
    el('p', 'Mostra processos recentes antes do DataJud. O serviço é pago e pede a sua própria chave.', 'dica'),
    estado,
    controles,
  );
  quadro.hidden = false;
}
