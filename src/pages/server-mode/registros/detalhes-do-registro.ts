/*
 * Fills an area with the card of one record: its known fields, its access, who entered it and
 * when, and the actions the caller allows. The record is read afresh from the server, and
 * `acoesDe` gets that reading, so the buttons fit its present state. The caller gets it back too.
 */
import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { btn, card, el, listaDeDados } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { redesenhar } from '../../base/listas-em-uso.js';
import type { Acao } from '../../base/tabela.js';
import { lerAutoria } from '../autoria.js';
import { camposDe, descricaoDe } from './campos-do-registro.js';
import { restoDaCopia } from './resto-da-copia.js';

/** All that is known of a record, and what can be done with it, in place of what the area showed. Answers what it read. */
export async function renderDetalhes(
  tipo: TipoDeRegistro,
  id: string,
  area: HTMLElement,
  acoesDe: (registro: RegistroEscritorio) => readonly Acao[],
): Promise<RegistroEscritorio> {
  const [{ registro }, autoria] = await Promise.all([vestorin.operacionalDetalhar(tipo, id), lerAutoria()]);
  const { criadoEm, criadoPor, atualizadoEm, visibilidade, origem } = registro;
  const quadro = card('Detalhes');
  const botoes = el('div', undefined, 'botoes');
  botoes.append(...acoesDe(registro).map(([rotulo, acao]) => btn(rotulo, acao, '')));
  const descricao = el('p', descricaoDe(registro), 'texto-livre');
  const dados = listaDeDados([
    ...camposDe(tipo, registro),
    ['Acesso', visibilidade === 'restrito' ? 'Restrito' : 'Comum'],
    ['Cadastro', autoria(criadoEm, criadoPor)],
    ...(atualizadoEm ? [['Última alteração', momento(atualizadoEm)] as const] : []),
  ]);
  quadro.append(...(descricao.textContent ? [descricao] : []), dados, botoes);
  // Only a record copied from a desktop can hold more than the fields above; the rest is folded
  // away in `details`, and left out when there is none.
  const resto = origem ? restoDaCopia(tipo, registro) : [];
  if (resto.length) {
    const outros = el('details');
    const corpo = el('div', undefined, 'corpo');
    corpo.append(...resto);
    outros.append(el('summary', 'Outros dados da cópia'), corpo);
    quadro.append(outros);
  }
  botoes.dataset.lista = '';
  // The old content stays in the area until the new card is complete, so a failed reading doesn't
  // empty the page.
  redesenhar(area, () => area.replaceChildren(quadro));
  return registro;
}
