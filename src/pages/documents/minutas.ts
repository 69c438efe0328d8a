/*
 * Puts together the documents page: the library to start from, the saved documents, the office's
 * own templates and the letterhead. The templates are fetched first, because both the library and
 * the editing of saved documents need them. A document prepared from the library ends in the
 * list's `mostrar`, so it appears there without a reload.
 */
import type { ModeloComCampos } from '../../shared/documents/modelos.js';
import type { Processo } from '../../shared/store/processos.js';
import { card, el } from '../base/elementos.js';
import { emPalavras } from '../base/mensagens.js';
import { VestorinRepositorio } from '../base/repositorio-ui.js';
import { estado } from '../panel/estado.js';
import { cartaoDaBiblioteca } from './biblioteca.js';
import { cartaoDoTimbre } from './cartao-timbre.js';
import { abrirAssistente } from './formulario-modelo.js';
import { cartaoDeMinutas } from './minutas-preparadas.js';

function cartaoDeModelosProprios(): HTMLElement {
  const quadro = card('Modelos do escritório');
  quadro.append(
    el(
      'p',
      'No Word, escreva {{cliente}}, {{cpf}}, {{endereco}}, {{advogado}}, {{oab}}, {{juizo}}, {{numeroCNJ}} ou {{dataExtenso}}, sem acentos: o Vestorin preenche com os dados do processo.',
      'dica',
    ),
  );
  VestorinRepositorio.montar(quadro, {
    escopo: 'modelo',
    entidadeId: 'escritorio',
    titulo: 'Arquivos',
    departamentos: estado.dados.departamentos.map(({ nome }) => nome),
  });
  return quadro;
}

/** Where documents are prepared, kept and exported. */
export async function renderMinutas(area: HTMLElement): Promise<void> {
  // Nothing is on the page yet, so a failure here goes to the caller and no card is drawn.
  const modelos = await vestorin.listarModelos();
  const minutas = cartaoDeMinutas(new URLSearchParams(location.search).get('minutaId'), modelos);
  const preparar = (modelo: ModeloComCampos, processo: Processo) =>
    abrirAssistente({ modelo, processo, aoSalvar: minutas.mostrar });
  // The cards are in place before their slower data: the list fills in later, and the letterhead
  // comes last.
  area.append(cartaoDaBiblioteca(modelos, preparar), minutas.quadro, cartaoDeModelosProprios());
  // Without the letterhead there are still the drafts.
  const [identidade] = await Promise.all([vestorin.obterIdentidadeDocumentos().catch(emPalavras), minutas.desenhar()]);
  area.append(
    typeof identidade === 'string' ? el('p', identidade, 'faixa') : cartaoDoTimbre(identidade, estado.dados.config),
  );
}
