/*
 * Gives the backup card its integrity section: a button that requests the check, and an area where
 * a summary and the complete report replace the previous result.
 */
import type { RelatorioIntegridade } from '../../../shared/store/backup.js';
import { btn, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar } from '../../base/mensagens.js';

/** How many findings stand in sight; the report has them all. */
const MOSTRADOS = 10;

function descrever({ total, avisos, contagens }: RelatorioIntegridade): (HTMLElement | string)[] {
  // The total alone picks the wording: zero lists what was counted, anything else lists findings.
  if (!total) {
    const { processos, clientes, prazos, documentos } = contagens;
    const conferidos = [
      plural(processos, 'processo', 'processos'),
      plural(clientes, 'cliente', 'clientes'),
      plural(prazos, 'tarefa', 'tarefas'),
      plural(documentos, 'documento pedido', 'documentos pedidos'),
    ];
    return [el('p', `Nenhum problema encontrado em ${conferidos.join(', ')}.`)];
  }
  const lista = el('ul', undefined, 'linhas');
  // With 13 findings the sentence says 13, while the list stops at the tenth.
  lista.append(...avisos.slice(0, MOSTRADOS).map(({ tipo, descricao }) => el('li', `${tipo}: ${descricao}`)));
  return [el('p', `${plural(total, 'problema encontrado', 'problemas encontrados')}. Confira os dados.`, 'mau'), lista];
}

/** Checks the stored data and says in words how they are; the whole report is folded away for whoever helps. */
export function conferenciaDosDados(): HTMLElement[] {
  const resultado = el('div', undefined, 'area');
  // The role is set while the area is still empty, so assistive technology can announce what is
  // put in later.
  resultado.setAttribute('role', 'status');
  const conferir = btn(
    'Verificar integridade dos dados',
    () =>
      ocupar(conferir, async () => {
        const relatorio = await vestorin.verificarIntegridade();
        const completo = el('details');
        completo.append(el('summary', 'Relatório completo'), el('pre', JSON.stringify(relatorio, null, 2)));
        // Reached only once the check has answered; a failed one leaves the earlier result in
        // place.
        resultado.replaceChildren(...descrever(relatorio), completo);
      }),
    '',
  );
  return [el('h3', 'Integridade'), conferir, resultado];
}
