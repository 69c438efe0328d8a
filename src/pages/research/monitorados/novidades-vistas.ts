import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import type { MovimentosVistos } from '../../../shared/research/banco-processos.js';

/** A new movement stands in its lawsuit and in the alert box: whoever has seen the one has seen the other. */

/** Which one an alert tells, or what changed by it. */
function movimentoDe({ chave }: AlertaDjen): MovimentosVistos[] {
  const [, numero, id] = /^(?:mov|sit):(\d{20}):(?:.*:)?(.+)$/.exec(chave) ?? [];
  return numero && id ? [{ numero, novas: [id] }] : [];
}

/** As read, or as still to be dealt with. */
export async function marcarLidos(alertas: readonly AlertaDjen[], lidos = true): Promise<void> {
  await vestorin.alertasMarcarTodos(
    alertas.map(({ id }) => id),
    lidos,
  );
  const vistos = alertas.flatMap(movimentoDe);
  if (vistos.length) await vestorin.bancoMarcarTodosVistos(vistos, lidos);
}

/** The new movements of these lawsuits, as they stood on the screen. */
export async function marcarVistos(processos: readonly MovimentosVistos[], vistos = true): Promise<void> {
  const novas = new Map(processos.map((processo) => [processo.numero, processo.novas]));
  await vestorin.bancoMarcarTodosVistos(
    Array.from(novas, ([numero, ids]) => ({ numero, novas: ids })),
    vistos,
  );
  const outros = await vestorin.alertasListar(vistos ? { apenasNaoLidos: true } : { apenasLidos: true });
  const deles = outros.filter((alerta) =>
    movimentoDe(alerta).some(({ numero, novas: [id] }) => novas.get(numero)?.includes(id!)),
  );
  await vestorin.alertasMarcarTodos(
    deles.map(({ id }) => id),
    vistos,
  );
}
