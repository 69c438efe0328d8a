/*
 * Ties the HTTP routes to the library functions, handing each the database, the token and, where
 * needed, the body or the id from the path. Access is checked inside those functions, not here.
 * Creating and changing an item set a size limit of their own, as they carry a full text.
 */
import { rota } from '../central.js';
import { atualizar, buscar, criar, listar, obter, remover } from './biblioteca.js';

/** A text may have 200,000 letters, each of up to three bytes and some escaped. */
const LIMITE_DO_ITEM = 1_000_000;

export const rotasDaBiblioteca = [
  rota('GET biblioteca', ({ db }, { token }) => listar(db, token)),
  rota('POST biblioteca', ({ db }, { token, corpo }) => criar(db, token, corpo), {
    status: 201,
    limite: LIMITE_DO_ITEM,
  }),
  rota('POST biblioteca/buscar', ({ db }, { token, corpo }) => buscar(db, token, corpo)),
  rota('GET biblioteca/{id}', ({ db }, { token, em }) => obter(db, token, em.id)),
  rota('POST biblioteca/{id}', ({ db }, { token, em, corpo }) => atualizar(db, token, em.id, corpo), {
    limite: LIMITE_DO_ITEM,
  }),
  rota('POST biblioteca/{id}/remover', ({ db }, { token, em }) => remover(db, token, em.id)),
];
