import { comPonto } from '../shared/escrita.js';
import type { Atendentes, Canal, Pedido } from '../shared/pedidos.js';
import { PEDIDOS } from '../shared/ponte.js';
import { campoRecusado } from '../shared/recusa-de-campo.js';
import { comoFrase } from './falhas.js';

interface Permissao {
  configuracao: { readonly centralUrl?: string };
  sessao: { readonly ativa: boolean };
}

type Pedidos = typeof PEDIDOS;
type Atendente = (pedido: Pedido, ...argumentos: unknown[]) => unknown;

/** The session is read at every request: a sign-in or a sign-out counts from the next one on. */
function guardar({ guarda }: Canal, { configuracao, sessao }: Permissao): void {
  if (guarda === 'proprietario' && !sessao.ativa) {
    throw new Error('Entre com a conta deste computador.');
  }
  if (guarda !== 'local') return;
  if (configuracao.centralUrl) {
    throw new Error('Isto só existe sem o servidor do escritório');
  }
  if (!sessao.ativa) throw new Error('Entre de novo para continuar');
}

/**
 * The one door of the pages: every request passes its guard, then its handler. Handlers of a family that `ponte.ts`
 * doesn't list don't compile here, for no page could reach them.
 */
export function criarPorta<A extends Atendentes<Pedidos>>(
  atendentes: A & Record<Exclude<keyof A, keyof Pedidos>, never>,
  permissao: Permissao,
) {
  const porCanal = new Map(
    Object.entries(PEDIDOS).map(([metodo, canal]) => [
      canal.canal,
      { canal, atendente: atendentes[metodo as keyof Pedidos] as Atendente },
    ]),
  );
  return async (pedido: Pedido, nome: string, argumentos: unknown[]): Promise<unknown> => {
    const procurado = porCanal.get(nome);
    if (!procurado) throw new Error('Operação desconhecida.');
    try {
      guardar(procurado.canal, permissao);
      return await procurado.atendente(pedido, ...argumentos);
    } catch (erro) {
      throw Object.assign(new Error(comPonto(comoFrase(erro))), campoRecusado(erro));
    }
  };
}
