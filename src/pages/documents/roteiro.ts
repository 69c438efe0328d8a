/*
 * Builds a card whose button sends one fixed question about a lawsuit to a local model. A press
 * finds the model, empties the answer box, listens for parts and only then asks; the parts fill
 * the box until the whole text replaces them.
 */
import type { Processo } from '../../shared/store/processos.js';
import { btn, card, el } from '../base/elementos.js';
import { ocupar } from '../base/mensagens.js';
import { procNome } from '../panel/consultas.js';

const PERGUNTA =
  'Proponha um roteiro para o próximo documento deste processo: o que ele precisa dizer, em que ordem, que provas e documentos juntar, e o que conferir antes.';

/** Asks the model of this computer how to go about a lawsuit's next document; the answer is shown as it comes. */
export function cartaoDoRoteiro({ id }: Processo): HTMLElement {
  const resposta = el('div', undefined, 'resposta-ia texto-livre');
  resposta.tabIndex = 0;
  resposta.hidden = true;
  resposta.setAttribute('role', 'region');
  resposta.setAttribute('aria-label', 'Roteiro');

  async function pedir(): Promise<void> {
    // An entry without provedor counts as local, and the first one is used. The error comes before
    // the box is touched, so an earlier answer stays readable.
    const local = (await vestorin.modelosAssistente()).find(({ provedor }) => !provedor);
    if (!local)
      throw new Error(
        'A IA deste computador é o Ollama, um programa gratuito. Instale-o, baixe um modelo e deixe-o aberto.',
      );
    resposta.hidden = false;
    resposta.textContent = '';
    const requisicaoId = crypto.randomUUID();
    // Listening starts before the question is sent, so no early part is missed; the id keeps out
    // parts of other requests.
    const acabar = vestorin.ouvirPartesAssistente((parte) => {
      if (parte.requisicaoId === requisicaoId) resposta.append(parte.parte);
    });
    try {
      const { texto, incompleta } = await vestorin.perguntarAssistente({
        requisicaoId,
        modelo: local.nome,
        pergunta: PERGUNTA,
        compartilharContexto: true,
        processoId: id,
      });
      resposta.textContent = texto;
      if (incompleta) resposta.append('\n\nA resposta foi cortada antes do fim.');
    } finally {
      acabar();
      // After a failure without any part the box is empty and hides again, while parts that did
      // arrive stay in sight.
      resposta.hidden = !resposta.textContent;
    }
  }
  const botao = btn('Pedir roteiro', () => ocupar(botao, pedir), 'primary');
  const quadro = card(`Roteiro · ${procNome(id)}`);
  quadro.append(
    el('p', 'A IA deste computador lê a ficha e as tarefas do processo. Confira o que ela sugerir.', 'dica'),
    botao,
    resposta,
  );
  return quadro;
}
