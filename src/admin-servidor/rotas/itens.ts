/*
 * Maps the HTTP routes for an office's items, and for the import of older data, to functions that
 * work on the shared state in memory. A route that writes changes the state first, then saves it,
 * and answers only after the save; a route that reads skips the save.
 */
import { atividades, atualizar, criar, detalhe, importarLegado as importarItens, listar } from '../itens.js';
import { importarLegado } from '../legado.js';
import { rota } from '../local.js';
import { membroAtivo } from '../membros.js';

/** A draft may hold 185,000 letters of up to three bytes. */
const LIMITE_DO_ITEM = 600_000;
const LIMITE_DA_COPIA = 1_100_000;

export const rotasDeItens = [
  rota('GET modulos/{tipo}', ({ estado }, conta, { em }) => ({ registros: listar(estado, conta, em.tipo) })),
  rota(
    'POST modulos/{tipo}',
    ({ estado, salvar }, conta, { em, corpo }) => {
      const registro = criar(estado, conta, em.tipo, corpo);
      // If `criar` throws, this is not reached; if saving throws, the caller gets no record.
      salvar();
      return { registro };
    },
    { status: 201, limite: LIMITE_DO_ITEM },
  ),
  rota('GET modulos/{tipo}/{id}', ({ estado }, conta, { em }) => ({
    registro: detalhe(estado, conta, em.tipo, em.id),
  })),
  rota(
    'POST modulos/{tipo}/{id}',
    ({ estado, salvar }, conta, { em, corpo }) => {
      const registro = atualizar(estado, conta, em.tipo, em.id, corpo);
      salvar();
      return { registro };
    },
    { limite: LIMITE_DO_ITEM },
  ),
  rota('GET atividade', ({ estado }, conta) => atividades(estado, conta)),
  rota(
    'POST modulos/importar-legado',
    ({ estado, salvar }, conta, { corpo }) => {
      const resultado = importarItens(estado, conta, corpo);
      salvar();
      return resultado;
    },
    { limite: LIMITE_DA_COPIA },
  ),
  rota(
    'POST migracao/legado',
    ({ estado, salvar, auditar }, conta, { corpo }) => {
      const { clientes, processos } = estado.operacional;
      // Setting a list's length back cuts off what was appended: with 10 clients before and 13
      // after the import, a failed save returns the list to its first 10.
      const antes = [clientes.length, processos.length] as const;
      const resultado = importarLegado(estado, conta, corpo);
      try {
        salvar();
      } catch (falha) {
        // Told as failed, nothing of it may reach the disk with the next change.
        [clientes.length, processos.length] = antes;
        throw falha;
      }
      const { importados, ignorados } = resultado;
      const escritorioId = membroAtivo(estado, conta)?.escritorio.id;
      // Comes after the save, so an import that could not be stored leaves no audit entry.
      auditar('migracao-juridica-004a', conta.id, { escritorioId, importados, ignorados });
      return resultado;
    },
    { limite: LIMITE_DA_COPIA },
  ),
];
