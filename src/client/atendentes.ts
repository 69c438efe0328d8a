import type { pedidosDoServidor } from '../shared/operacional.js';
import type { Atendentes, CanalDoServidor, Pedido } from '../shared/pedidos.js';
import type { ClienteOperacional } from './cliente-operacional.js';

/** One argument as one piece of a path: an id must never lead to another route. */
export function trecho(argumento: unknown): string {
  const texto = String(argumento ?? '');
  if (!texto || texto === '.' || texto === '..') throw new Error('Identificador inválido');
  return encodeURIComponent(texto);
}

/** The path of a route, each `{}` of it filled with the next argument, which is then used up. */
export const caminhoDe = (rota: string, argumentos: unknown[]): string =>
  `/v1/operacional/${rota.replaceAll('{}', () => trecho(argumentos.shift()))}`;

/** Where a request goes and what it brings there. */
function montar({ rota, campos }: CanalDoServidor, argumentos: readonly unknown[]) {
  const [method, caminho] = rota.split(' ') as ['GET' | 'POST', string];
  const restantes = [...argumentos];
  const completo = caminhoDe(caminho, restantes);
  if (method === 'GET') return { method, caminho: completo, dados: undefined };
  const dados = campos ? Object.fromEntries(campos.map((campo, i) => [campo, restantes[i]])) : (restantes[0] ?? {});
  return { method, caminho: completo, dados };
}

/** Passes on to the office server whatever the pages ask of it; the server alone decides who may. */
export function atendentesDoServidor(
  operacional: ClienteOperacional,
  pedidos: typeof pedidosDoServidor,
): Atendentes<typeof pedidosDoServidor> {
  const atendentes = Object.entries(pedidos).map(([metodo, canal]) => [
    metodo,
    (_pedido: Pedido, ...argumentos: unknown[]) => {
      const { method, caminho, dados } = montar(canal, argumentos);
      const tempo = canal.segundos && canal.segundos * 1_000;
      return operacional.chamar(caminho, { method, dados, tempo });
    },
  ]);
  // Made from the rows themselves, whose types say what the server answers.
  return Object.fromEntries(atendentes);
}
