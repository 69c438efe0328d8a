import { PROVEDORES, type ResumoProvedor } from '../../../shared/research/provedor.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { btn, card, el, selectOptions } from '../../base/elementos.js';
import { ocupar, toast } from '../../base/mensagens.js';

function descrever({ ativo, provedor, temChave, cofreDisponivel }: ResumoProvedor): string {
  return [
    ativo ? '● Ativa' : '○ Inativa',
    `provedor: ${provedor || 'nenhum'}`,
    `chave: ${temChave ? 'guardada no cofre' : 'não informada'}`,
    ...(cofreDisponivel ? [] : ['⚠ cofre do sistema indisponível nesta máquina']),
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
  const quadro = card('Fonte premium (API agregadora) — opcional');
  quadro.hidden = true;
  area.append(quadro);
  const resumo = await vestorin.provedorResumo().catch(() => undefined);
  if (!resumo) return quadro.remove();

  const controles = el('fieldset');
  const estado = el('p', descrever(resumo));
  estado.setAttribute('role', 'status');

  /** Makes a change, shows how the source then stands, and says what was done. */
  const mudar = (pedido: () => Promise<ResumoProvedor>, feito: string) => async () => {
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

  const opcoes = [['', '— sem fonte premium —'], ...Object.entries(PROVEDORES)] as [string, string][];
  const provedor = selectOptions(el('select'), opcoes, resumo.provedor);
  provedor.setAttribute('aria-label', 'Provedor da fonte premium');

  const chave = campo('Chave de API do provedor', 'Cole aqui a chave de API', 4096);
  chave.type = 'password';
  async function guardarChave(): Promise<void> {
    const digitada = chave.value.trim();
    if (!digitada) throw new Error('Informe a chave de API.');
    await mudar(() => vestorin.provedorDefinirChave(digitada), 'Chave guardada com segurança.')();
    chave.value = '';
  }

  const numero = campo('Número CNJ de teste', 'Número CNJ para testar', 30);
  async function testar(): Promise<void> {
    if (somenteDigitos(numero.value).length !== 20) {
      throw new Error('Informe um número CNJ com 20 dígitos para testar.');
    }
    const { encontrados, detalhe } = await vestorin.provedorTestar(numero.value).catch((erro: Error) => {
      throw new Error(`Falhou: ${erro.message}`);
    });
    toast(`${encontrados ? 'OK' : 'Sem retorno'} — ${detalhe}`);
  }

  controles.append(
    fileira(
      provedor,
      'Salvar provedor',
      mudar(() => vestorin.provedorConfigurar(provedor.value), 'Provedor atualizado.'),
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
    el(
      'p',
      'Traz processo recente direto do sistema do tribunal, antes do DataJud (como o Escavador). Serviço pago: use a sua própria chave de API. A chave fica protegida no cofre do sistema e a fonte fica desligada enquanto não houver chave.',
      'dica',
    ),
    estado,
    controles,
    el(
      'p',
      'A integração já está pronta para receber a chave. O contrato de abertura da Judit está confirmado pela documentação; a leitura do resultado e o Escavador devem ser validados com a sua chave real no primeiro teste.',
      'dica',
    ),
  );
  quadro.hidden = false;
}
