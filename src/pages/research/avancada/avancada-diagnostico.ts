/*
 * Builds a card that goes out with an empty body and is filled once the diagnosis call answers.
 * The answer feeds one table of systems, two folded lists and a closing notice, all put into the
 * body in a single append. If the call or the drawing fails, the body shows the reason in words.
 */
import { card, el } from '../../base/elementos.js';
import { emPalavras } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';
import { faixa } from '../textos.js';

function recolhido(titulo: string, linhas: readonly string[]): HTMLElement {
  const secao = el('details', undefined, 'recolhivel');
  const lista = el('ul', undefined, 'linhas');
  lista.append(...linhas.map((linha) => el('li', linha)));
  secao.append(el('summary', titulo), lista);
  return secao;
}

/** What the links to the courts can do, as they are programmed. */
export function cartaoDoDiagnostico(): HTMLElement {
  const cartao = card('O que o Vestorin sabe consultar');
  const corpo = el('div', undefined, 'area');
  cartao.append(
    el('p', 'O que está programado, não o que os tribunais respondem agora.'),
    corpo,
    faixa('O uso comercial do DataJud precisa de autorização do CNJ (Portaria 374/2026).'),
  );

  async function preencher(): Promise<void> {
    const { linhas, fontesDocumentadas, aviso } = await vestorin.diagnosticoIntegracoes();
    corpo.append(
      tab(['Sistema', 'Situação', 'Do que depende'], linhas, (linha, recurso) => {
        addTD(linha, el('b', recurso.nome));
        addTD(linha, recurso.situacao);
        addTD(linha, recurso.dependencia);
      }),
      recolhido(
        'O que cada um já faz',
        linhas.map(({ nome, detalhe }) => `${nome}: ${detalhe}`),
      ),
      recolhido(
        'Outros serviços oficiais',
        fontesDocumentadas.map(({ nome, situacao, url }) => `${nome}: ${situacao} (${url})`),
      ),
      el('p', aviso, 'dica'),
    );
  }
  // The card is returned without waiting for this, so a rejection has to be caught here. Setting
  // textContent empties only the body; the introduction and the strip about the DataJud stand
  // outside it and stay.
  preencher().catch((erro) => {
    corpo.textContent = `Não foi possível ler a tabela: ${emPalavras(erro)}`;
  });
  return cartao;
}
