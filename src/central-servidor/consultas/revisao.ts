/*
 * Lets members reach the review engine that the server is given. Asking whether it is available
 * takes only a membership, while a review also takes leave to use the `ia` module. The request
 * reaches the engine unchanged, and its failures pass through `comoRecusa`.
 */
import { comoRecusa } from '../../http/recusa.js';
import { exigirModulo, exigirVinculo } from '../contas/sessoes.js';
import type { Banco } from '../transacao.js';

/** The review engine as the operator set it up for the whole server. */
export interface MeiosDeRevisao {
  disponivel(): Promise<boolean>;
  revisar(pedido: Readonly<Record<string, unknown>>): Promise<object>;
}

export async function statusDaIA(db: Banco, ia: MeiosDeRevisao, token: string): Promise<{ disponivel: boolean }> {
  exigirVinculo(db, token);
  return { disponivel: await ia.disponivel() };
}

export function revisar(
  db: Banco,
  ia: MeiosDeRevisao,
  token: string,
  pedido: Readonly<Record<string, unknown>>,
): Promise<object> {
  const { vinculo } = exigirVinculo(db, token);
  exigirModulo(vinculo, 'ia', 'utilizar', 'Peça ao gerente do escritório o acesso à IA');
  return comoRecusa(() => ia.revisar(pedido));
}
