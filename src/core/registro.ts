import { type Atendentes, CANAIS, type Metodo, type Pedido } from './canais.js';
import { comoFrase } from './falhas.js';

interface Permissao {
  ambiente: NodeJS.ProcessEnv;
  sessao: { readonly ativa: boolean };
}

type Atendente = (pedido: Pedido, ...argumentos: unknown[]) => unknown;

/** Mode and session are read at every request: a sign-in or a sign-out counts from the next one on. */
function guardar(metodo: Metodo, { ambiente, sessao }: Permissao): void {
  if (CANAIS[metodo].guarda !== 'local') return;
  if (ambiente.VESTORIN_CENTRAL_URL) {
    throw new Error('Módulos jurídicos locais ainda não migrados ao servidor central');
  }
  if (!sessao.ativa) throw new Error('Faça login para acessar os dados locais');
}

/** The one door of the pages: every request passes its guard, then its handler. */
export function criarRegistro(atendentes: Atendentes<Metodo>, permissao: Permissao) {
  return async (pedido: Pedido, metodo: string, argumentos: unknown[]): Promise<unknown> => {
    if (!Object.hasOwn(atendentes, metodo)) throw new Error('Operação desconhecida.');
    try {
      guardar(metodo as Metodo, permissao);
      return await (atendentes[metodo as Metodo] as Atendente)(pedido, ...argumentos);
    } catch (erro) {
      throw new Error(comoFrase(erro));
    }
  };
}
