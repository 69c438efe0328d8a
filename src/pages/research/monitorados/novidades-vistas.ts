import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import type { MovimentosVistos } from '../../../shared/research/banco-processos.js';

/** A new movement stands in its lawsuit and in the alert box: whoever has seen the one has seen the other. */

/** Which one an alert tells, or what changed by it. */
function movimentoDe({ chave }: AlertaDjen): MovimentosVistos[] {
  const [, numero, id] = /^(?:mov|sit):(\d{20}):(?:.*:)?(.+)$/.exec(chave) ?? [];
  return numero && id ? [{ numero, novas: [id] }] : [];
}

export async function marcarLidos(alertas: readonly AlertaDjen[]): Promise<void> {
  await vestorin.alertasMarcarTodos(alertas.map(({ id }) => id));
  const vistos = alertas.flatMap(movimentoDe);
  if (vistos.length) await vestorin.bancoMarcarTodosVistos(vistos);
}

/** The new movements of these lawsuits, as they stood on the screen. */
export async function marcarVistos(processos: readonly MovimentosVistos[]): Promise<void> {
  const novas = new Map(processos.map((processo) => [processo.numero, processo.novas]));
  await vestorin.bancoMarcarTodosVistos(Array.from(novas, ([numero, ids]) => ({ numero, novas: ids })));
  const naoLidos = await vestorin.alertasListar({ apenasNaoLidos: true });
  const deles = naoLidos.filter((alerta) =>
    movimentoDe(alerta).some(({ numero, novas: [id] }) => novas.get(numero)?.includes(id!)),
  );
  await vestorin.alertasMarcarTodos(deles.map(({ id }) => id));
}
