/*
 * Lists the office's audit events in a card, which is attached before they are requested so that
 * an error has its place there too.
 */
import { card, el, vazio } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { emPalavras } from '../base/mensagens.js';
import { nomeDaAuditoria } from './acontecimentos.js';

const NOTA = 'As últimas 100 alterações.';

/** Who did what in the office, for its managers. */
export async function renderAuditoria(area: HTMLElement): Promise<void> {
  const quadro = card('Quem fez o quê');
  quadro.append(el('p', NOTA, 'dica'));
  area.append(quadro);
  try {
    const { eventos } = await vestorin.operacionalAuditoria();
    const lista = el('ul', undefined, 'linhas auditoria');
    for (const { acao, autorEmail, em } of eventos) {
      const item = el('li');
      item.append(el('b', nomeDaAuditoria(acao)), el('p', `${autorEmail} · ${momento(em)}`, 'dica'));
      lista.append(item);
    }
    // The list joins the card only when all its rows are built: if one of them throws, the error
    // stands there without half a list.
    quadro.append(eventos.length ? lista : vazio('Nada ainda.'));
  } catch (erro) {
    quadro.append(el('p', emPalavras(erro), 'faixa'));
  }
}
