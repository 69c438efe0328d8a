/*
 * Fills a given area with the drafts that belong to one lawsuit, each with a link that opens it in
 * the panel. An empty result and a failed reading both end as a hint in that area.
 */
import { type Minuta, SITUACOES, statusDe } from '../../shared/documents/minutas.js';
import { mensagemDe } from '../../shared/texto.js';
import { el, selo } from '../base/elementos.js';

function linhaDe(minuta: Minuta): HTMLElement {
  const texto = el('div');
  // A draft without a version number, or with 0, is shown as version 1.
  texto.append(el('b', `${minuta.titulo} · versão ${minuta.versao || 1}`), selo(SITUACOES[statusDe(minuta)]));
  const abrir = el('a', 'Abrir no Gerador de documentos', 'btn small secondary');
  abrir.href = `painel.html?modulo=minutas&minutaId=${encodeURIComponent(minuta.id)}`;
  const linha = el('li');
  linha.append(texto, abrir);
  return linha;
}

/** The documents that the office has drafted for a lawsuit. */
export async function mostrarMinutasGeradas(area: HTMLElement, processoId: string): Promise<void> {
  try {
    // All drafts are fetched and then narrowed to the lawsuit here.
    const minutas = (await vestorin.listarMinutas()).filter((minuta) => minuta.processoId === processoId);
    const lista = el('ul', undefined, 'solicitacoes');
    lista.append(...minutas.map(linhaDe));
    area.replaceChildren(minutas.length ? lista : el('p', 'Nenhuma minuta gerada para este processo.', 'dica'));
  } catch (erro) {
    area.replaceChildren(el('p', `Não foi possível consultar as minutas: ${mensagemDe(erro)}`, 'dica'));
  }
}
