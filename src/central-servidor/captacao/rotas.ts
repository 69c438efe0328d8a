/*
 * Binds the paths under `captacao/` to the functions of the captacao module. Each row picks from
 * the server and the request only what its function takes: the database, the session token and,
 * where needed, the id in the path and the body.
 */
import { rota } from '../central.js';
import { atualizar, converter, criar, funil, listar, mover, origens, remover } from './captacao.js';

export const rotasDaCaptacao = [
  rota('GET captacao/leads', ({ db }, { token }) => listar(db, token)),
  rota('POST captacao/leads', ({ db }, { token, corpo }) => criar(db, token, corpo), { status: 201 }),
  rota('POST captacao/leads/{id}', ({ db }, { token, em, corpo }) => atualizar(db, token, em.id, corpo)),
  rota('POST captacao/leads/{id}/etapa', ({ db }, { token, em, corpo }) => mover(db, token, em.id, corpo)),
  rota('POST captacao/leads/{id}/converter', ({ db }, { token, em }) => converter(db, token, em.id)),
  rota('POST captacao/leads/{id}/remover', ({ db }, { token, em }) => remover(db, token, em.id)),
  rota('GET captacao/funil', ({ db }, { token }) => funil(db, token)),
  rota('GET captacao/origens', ({ db }, { token }) => origens(db, token)),
];
