import { mensagemDe } from '../../shared/texto.js';
import { card, el, vazio } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { nomeDaAuditoria } from './acontecimentos.js';

const NOTA =
  'Últimas 100 operações auditadas no servidor deste escritório. O backup completo da plataforma é gerenciado apenas pela infraestrutura.';

/** Who did what in the office, for its managers. */
export async function renderAuditoria(area: HTMLElement): Promise<void> {
  const quadro = card('Auditoria de acessos e alterações do escritório');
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
    quadro.append(eventos.length ? lista : vazio('Nenhum evento de auditoria ainda.'));
  } catch (erro) {
    quadro.append(el('p', `Auditoria indisponível: ${mensagemDe(erro)}`, 'faixa'));
  }
}
