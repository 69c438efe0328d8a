import { card, el } from '../../base/elementos.js';

/** Whether the office's server reviews documents. */
export async function renderAssistente(area: HTMLElement): Promise<void> {
  const { disponivel } = await vestorin.operacionalIAStatus();
  const quadro = card('Revisor Jurídico IA — laboratório');
  const texto = disponivel
    ? 'IA disponível para testes. Revise cada resposta antes de utilizar.'
    : 'IA não configurada neste servidor.';
  quadro.append(el('p', texto));
  area.append(quadro);
}
