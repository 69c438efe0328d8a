import type { AndamentosDoProcesso } from '../../../shared/server/monitor-do-servidor.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { lerMomento } from '../itens/datas-dos-itens.js';

/** What the sources have told of a lawsuit, the latest first: the server goes by when it read each of them. */
export async function lerAndamentos(id: string): Promise<AndamentosDoProcesso> {
  const andamentos = await vestorin.operacionalProcessoAndamentos(id);
  const quando = ({ data }: AndamentosDoProcesso['movimentacoes'][number]) => lerMomento(data ?? '');
  const movimentacoes = andamentos.movimentacoes.toSorted((a, b) => ordemDeTexto(quando(b), quando(a)));
  return { ...andamentos, movimentacoes };
}
