/*
 * Asks the server for one lawsuit's timeline and draws it as an ordered list in the order
 * received. The card joins the page after the whole list is built, so a failed read leaves the
 * area untouched.
 */
import { diaDoCarimbo } from '../../../shared/datas.js';
import { card, el, vazio } from '../../base/elementos.js';
import { fmtDate, plural } from '../../base/formatos.js';
import type { FichaDoRegistro } from './acoes-do-processo.js';

/** All that is known to have happened in a lawsuit, whoever wrote it down. */
export const renderLinhaDoTempo: FichaDoRegistro = async ({ id }, area) => {
  const { total, linha, categorias } = await vestorin.linhaTempoProcesso(id);
  const quadro = card('Linha do tempo');
  const resumo = `${plural(total, 'acontecimento', 'acontecimentos')}.`;
  const lista = el('ol', undefined, 'historia-do-processo');
  for (const { categoria, dataExibicao, em, titulo: oQue, detalhe } of linha) {
    const evento = el('li');
    evento.dataset.categoria = categoria;
    // A category without a label is shown by its own key. `hasOwn` keeps a key such as
    // "constructor" from finding what each object inherits.
    const rotulo = Object.hasOwn(categorias, categoria) ? categorias[categoria] : categoria;
    const texto = el('div');
    texto.append(el('span', rotulo, 'selo'), el('p', oQue));
    if (detalhe) texto.append(el('p', detalhe, 'dica texto-livre'));
    // Without a timestamp in `em`, the server's own wording of the date stands there.
    evento.append(el('b', em ? fmtDate(diaDoCarimbo(em)) : dataExibicao, 'numero'), texto);
    lista.append(evento);
  }
  quadro.append(el('p', resumo, 'dica'), linha.length ? lista : vazio('Nada ainda.'));
  area.append(quadro);
};
