/*
 * Connects the requests of the migration wizard to one migration object, which all handlers share,
 * so a token passes from step to step within the same instance.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { Dialogos } from '../../shared/sistema.js';
import type { pedidosDeMigracao } from '../../shared/store/migracao.js';
import { criar } from './migracao.js';

/** Answers the requests of the migration wizard. */
export function atendentesDeMigracao(contexto: {
  pasta: string;
  dialogos: Dialogos;
  /** Has the new lawsuits followed. */
  aoRegistrar(): void;
}): Atendentes<typeof pedidosDeMigracao> {
  const migracao = criar(contexto);
  return {
    previsualizarMigracao: ({ janela }) => migracao.previsualizar(janela),
    retomarMigracao: () => migracao.retomar(),
    mapearMigracao: (_pedido, token, mapeamento) => migracao.mapear(token, mapeamento),
    revisarMigracao: (_pedido, token, linha, campos, descartar) => migracao.revisar(token, linha, campos, descartar),
    confirmarMigracao(_pedido, token) {
      const resultado = migracao.importar(token);
      // Runs only once `importar` has returned: if it throws, nothing is announced and the error
      // goes on to the caller.
      contexto.aoRegistrar();
      return resultado;
    },
  };
}
