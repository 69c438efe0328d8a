import type { Atendentes } from '../../shared/pedidos.js';
import type { Dialogos } from '../../shared/sistema.js';
import type { pedidosDeMigracao } from '../../shared/store/migracao.js';
import { criar } from './migracao.js';

/** Answers the requests of the migration wizard. */
export function atendentesDeMigracao(contexto: {
  pasta: string;
  dialogos: Dialogos;
}): Atendentes<typeof pedidosDeMigracao> {
  const migracao = criar(contexto);
  return {
    previsualizarMigracao: ({ janela }) => migracao.previsualizar(janela),
    mapearMigracao: (_pedido, token, mapeamento) => migracao.mapear(token, mapeamento),
    revisarMigracao: (_pedido, token, linha, campos, descartar) => migracao.revisar(token, linha, campos, descartar),
    confirmarMigracao: (_pedido, token) => migracao.importar(token),
  };
}
