/*
 * Ties the paths under modulos to the item functions, handing on the database, the token, the
 * parts of the path and the body. Access is checked in those functions, so a handler that reads or
 * writes by itself would skip it.
 */
import { rota } from '../central.js';
import { atualizar, criar, detalhe, importarLegado, listar, marcaDaLista } from './itens.js';

/** A draft may hold 185,000 letters of up to three bytes. */
const LIMITE_DO_ITEM = 600_000;
/**
 * Larger than the limit for one item, because a copy brings many in a single body.
 */
const LIMITE_DA_COPIA = 1_100_000;

export const rotasDeItens = [
  rota('GET modulos/{tipo}', ({ db }, { token, em }) => listar(db, token, em.tipo), {
    // Takes the same token and type as the list.
    marca: ({ db }, { token, em }) => marcaDaLista(db, token, em.tipo),
  }),
  rota('GET modulos/{tipo}/todos', ({ db }, { token, em }) => listar(db, token, em.tipo, true), {
    marca: ({ db }, { token, em }) => marcaDaLista(db, token, em.tipo),
  }),
  rota('POST modulos/{tipo}', ({ db }, { token, em, corpo }) => ({ registro: criar(db, token, em.tipo, corpo) }), {
    status: 201,
    limite: LIMITE_DO_ITEM,
  }),
  rota('GET modulos/{tipo}/{id}', ({ db }, { token, em }) => ({ registro: detalhe(db, token, em.tipo, em.id) })),
  rota(
    'POST modulos/{tipo}/{id}',
    ({ db }, { token, em, corpo }) => ({ registro: atualizar(db, token, em.tipo, em.id, corpo) }),
    { limite: LIMITE_DO_ITEM },
  ),
  rota('POST modulos/importar-legado', ({ db }, { token, corpo }) => importarLegado(db, token, corpo), {
    limite: LIMITE_DA_COPIA,
  }),
];
