import type { Atendentes, CanalDoServidor, Pedido } from '../shared/pedidos.js';
import { comoTexto } from '../shared/texto.js';
import type { SessaoRemota } from './sessao-remota.js';

/** One argument as one piece of a path: an id must never lead to another route. */
export function trecho(argumento: unknown): string {
  const texto = String(argumento ?? '');
  if (!texto || texto === '.' || texto === '..') throw new Error('Identificador inválido');
  return encodeURIComponent(texto);
}

/** Answers the path of a route, each `{}` of it filled with the next argument, which is then used up. */
type Caminho = (rota: string, argumentos: unknown[]) => string;

export const caminhoDe: Caminho = (rota, argumentos) =>
  `/v1/operacional/${rota.replaceAll('{}', () => trecho(argumentos.shift()))}`;

/** Where a request goes and what it brings there. */
function montar({ rota, campos }: CanalDoServidor, argumentos: readonly unknown[], caminhoDe: Caminho) {
  const [method, caminho] = rota.split(' ') as ['GET' | 'POST', string];
  const restantes = [...argumentos];
  const completo = caminhoDe(caminho, restantes);
  if (method === 'GET') return { method, completo, dados: undefined };
  const chave = comoTexto(restantes[campos?.length ?? 1]) || undefined;
  const dados = campos ? Object.fromEntries(campos.map((campo, i) => [campo, restantes[i]])) : (restantes[0] ?? {});
  return { method, completo, dados, chave };
}

/** Passes on to a server whatever the pages ask of it; the server alone decides who may. */
export function atendentesDoServidor<P extends Readonly<Record<string, CanalDoServidor>>>(
  servidor: Pick<SessaoRemota, 'chamar'>,
  pedidos: P,
  caminho = caminhoDe,
): Atendentes<P> {
  const atendentes = Object.entries(pedidos).map(([metodo, canal]) => [
    metodo,
    (_pedido: Pedido, ...argumentos: unknown[]) => {
      const { completo, ...chamada } = montar(canal, argumentos, caminho);
      const tempo = canal.segundos && canal.segundos * 1_000;
      return servidor.chamar(completo, { ...chamada, tempo, auth: !canal.aberta, repassar: chamada.method === 'GET' });
    },
  ]);
  // Made from the rows themselves, whose types say what the server answers.
  return Object.fromEntries(atendentes);
}
