import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { card, el, vazio } from '../../base/elementos.js';
import { fmtDate, momento } from '../../base/formatos.js';

const NOTA =
  'O servidor consulta DataJud e DJEN periodicamente. A primeira consulta forma a base de referência e não gera alerta retroativo. Confira prazos e atos na fonte oficial.';
const NENHUMA = 'Nenhuma movimentação armazenada para este processo. Isso não confirma ausência de atos processuais.';

/** What the server has found about a lawsuit that it follows, and when it last looked. */
export async function renderAndamentos({ id }: RegistroEscritorio, area: HTMLElement) {
  const { alvos, movimentacoes } = await vestorin.operacionalProcessoAndamentos(id);
  const quadro = card('Andamentos acompanhados');
  quadro.append(el('p', NOTA, 'dica'));
  for (const { fonte, ultimaConsulta, ultimaFalha } of alvos) {
    const quando = momento(ultimaConsulta) || 'Ainda não consultado';
    const falha = ultimaFalha ? ` · Falha: ${ultimaFalha}` : '';
    quadro.append(el('p', `${fonte.toUpperCase()} · Última consulta: ${quando}${falha}`, ultimaFalha ? 'faixa' : ''));
  }
  const lista = el('ul', undefined, 'linhas');
  for (const { titulo, fonte, data, detectadoEm, descricao } of movimentacoes) {
    const item = el('li');
    const quando = data ? fmtDate(data) : 'Data não informada';
    const capturada = momento(detectadoEm) || '—';
    item.append(el('b', titulo), el('p', `${fonte.toUpperCase()} · ${quando} · Capturada: ${capturada}`, 'dica'));
    if (descricao) item.append(el('p', descricao, 'texto-livre'));
    lista.append(item);
  }
  quadro.append(movimentacoes.length ? lista : vazio(NENHUMA));
  area.append(quadro);
}
