/*
 * Asks the server once whether its AI is available and adds a card that says so; a refused request
 * rejects before anything is drawn.
 */
import { card, el } from '../../base/elementos.js';

/** Whether the office's server reviews documents. */
export async function renderAssistente(area: HTMLElement): Promise<void> {
  const { disponivel } = await vestorin.operacionalIAStatus();
  const quadro = card('Revisor Jurídico IA');
  const texto = disponivel
    ? 'A IA do servidor está pronta.'
    : 'O revisor precisa de uma IA no servidor. Peça a quem cuida dele.';
  quadro.append(el('p', texto));
  area.append(quadro);
}
