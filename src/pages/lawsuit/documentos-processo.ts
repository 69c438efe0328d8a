/*
 * Shows the documents of the lawsuit named in the address. It reads the lawsuit, sets the title
 * and the way back, and places the card once it is ready; a missing id, an unknown lawsuit or an
 * error leaves a message instead.
 */
import { $, el } from '../base/elementos.js';
import { emPalavras } from '../base/mensagens.js';
import { estado } from '../panel/estado.js';
import { criarCartaoDeDocumentos } from './cartao-documentos.js';
import { idDaPagina, intitularProcesso, lerProcesso, voltaAoPainel, voltaAosDetalhes } from './dados-processo.js';

/** All documents of one lawsuit. */

const conteudo = $('conteudo')!;

function informar(mensagem: string): void {
  conteudo.replaceChildren(el('div', mensagem, 'card empty'));
}

async function iniciarGestao(): Promise<void> {
  if (!idDaPagina) return informar('Nenhum processo foi selecionado.');
  const processo = await lerProcesso(idDaPagina);
  if (!processo) return informar('Processo não encontrado.');
  // Whoever came from the list of all documents goes back there.
  intitularProcesso(processo, estado.atual === 'documentos' ? voltaAoPainel() : voltaAosDetalhes(processo.id));
  // Without the limit that the details page passes as second argument.
  const { quadro, pronto } = criarCartaoDeDocumentos(processo);
  // Waiting first keeps a half-filled card off the page.
  await pronto;
  conteudo.replaceChildren(quadro);
}

iniciarGestao().catch((erro) => {
  console.error(erro);
  informar(`Não foi possível abrir os documentos: ${emPalavras(erro)}`);
});
