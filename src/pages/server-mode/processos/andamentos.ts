/*
 * Draws one card with the state of each source followed for a lawsuit, then the movements found.
 * Both lists come from a single reading, and the card joins the page only when complete.
 */
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { card, el, vazio } from '../../base/elementos.js';
import { fmtDate, momento } from '../../base/formatos.js';
import { lerAndamentos } from './ler-andamentos.js';

const NOTA = 'Confira prazos e atos na fonte oficial.';
const NENHUMA = 'Nenhuma movimentação encontrada até agora.';

/** What the server has found about a lawsuit that it follows, and when it last looked. */
export async function renderAndamentos({ id }: RegistroEscritorio, area: HTMLElement) {
  // Awaited before anything is drawn, so a failed reading rejects with the area untouched.
  const { alvos, movimentacoes } = await lerAndamentos(id);
  const quadro = card('Movimentações');
  quadro.append(el('p', NOTA, 'dica'));
  for (const { fonte, ultimaConsulta, ultimaFalha, falta } of alvos) {
    const quando = momento(ultimaConsulta) || 'ainda não';
    // The last failure wins over falta; either one turns the line into a banner. With neither, a
    // source "abc" never consulted reads "ABC · Conferido: ainda não".
    const aviso = ultimaFalha || falta;
    const nota = aviso ? ` · ${aviso}` : '';
    quadro.append(el('p', `${fonte.toUpperCase()} · Conferido: ${quando}${nota}`, aviso ? 'faixa' : ''));
  }
  const lista = el('ul', undefined, 'linhas');
  for (const { titulo, fonte, data, detectadoEm, descricao } of movimentacoes) {
    const item = el('li');
    const quando = data ? fmtDate(data) : 'sem data';
    const capturada = momento(detectadoEm) || '—';
    item.append(el('b', titulo), el('p', `${fonte.toUpperCase()} · ${quando} · Encontrada: ${capturada}`, 'dica'));
    if (descricao) item.append(el('p', descricao, 'texto-livre'));
    lista.append(item);
  }
  quadro.append(movimentacoes.length ? lista : vazio(NENHUMA));
  area.append(quadro);
}
