/*
 * Lists, reads, creates, updates and imports the items of an office's modules, whose type comes
 * from the path. The writes save before they answer, and raise the size limit of the body to fit
 * what they carry.
 */
import { rota } from '../../local.js';
import { atualizar, criar, detalhe, importarLegado, listar } from '../itens.js';

/** A draft may hold 185,000 letters of up to three bytes. */
const LIMITE_DO_ITEM = 600_000;
/**
 * Applies to the import alone, and is nearly twice what a single item may take.
 */
const LIMITE_DA_COPIA = 1_100_000;

export const rotasDeItens = [
  rota('GET modulos/{tipo}', ({ estado }, conta, { em }) => listar(estado, conta, em.tipo)),
  rota('GET modulos/{tipo}/todos', ({ estado }, conta, { em }) => listar(estado, conta, em.tipo, true)),
  rota(
    'POST modulos/{tipo}',
    ({ estado, salvar }, conta, { em, corpo }) => {
      const registro = criar(estado, conta, em.tipo, corpo);
      // If this throws, the client gets a failure instead of a record that was never stored.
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
  rota(
    'POST modulos/importar-legado',
    ({ estado, salvar }, conta, { corpo }) => {
      const resultado = importarLegado(estado, conta, corpo);
      salvar();
      return resultado;
    },
    { limite: LIMITE_DA_COPIA },
  ),
];
