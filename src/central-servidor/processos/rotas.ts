/*
 * Ties the routes for lawsuits, their to-do items and their deadlines to the functions that answer
 * them. The handlers hold no logic of their own: they unpack the database, the token, the id from
 * the path and the body, and hand them on. Access to the to-do items is checked inside the
 * functions called, not here.
 */
import { rota } from '../central.js';
import { definir, historico, resumo } from './fases.js';
import { linhaDoTempo } from './linha-do-tempo.js';
import { calcular, gerar, sugestoes } from './prazos.js';
import { criar, kanban, listar, marcaDoQuadro, mudarStatus, remover } from './providencias.js';

/**
 * The id means a lawsuit in paths under processos, but a single item in those under providencias.
 * The deadline calculator is passed in from servicos as an argument.
 */
export const rotasDeProcessos = [
  rota('GET processos/fases/resumo', ({ db }, { token }) => resumo(db, token)),
  rota('GET processos/{id}/fases', ({ db }, { token, em }) => historico(db, token, em.id)),
  rota('POST processos/{id}/fase', ({ db }, { token, em, corpo }) => definir(db, token, em.id, corpo), {
    status: 201,
  }),
  rota('GET processos/{id}/linha-tempo', ({ db }, { token, em }) => linhaDoTempo(db, token, em.id)),
  rota('GET processos/{id}/providencias', ({ db }, { token, em }) => listar(db, token, em.id)),
  rota('POST processos/{id}/providencias', ({ db }, { token, em, corpo }) => criar(db, token, em.id, corpo), {
    status: 201,
    // Fifty items at once, each with a title and a name.
    limite: 100_000,
  }),
  rota('GET providencias/kanban', ({ db }, { token }) => kanban(db, token), {
    // Gets the same token as the board, since the mark depends on what this member may see.
    marca: ({ db }, { token }) => marcaDoQuadro(db, token),
  }),
  rota('GET providencias/kanban/todos', ({ db }, { token }) => kanban(db, token, true), {
    // The full board can share the mark of the short one: both come from the same items and differ
    // only in how many done ones they hold.
    marca: ({ db }, { token }) => marcaDoQuadro(db, token),
  }),
  rota('POST providencias/{id}/status', ({ db }, { token, em, corpo }) => mudarStatus(db, token, em.id, corpo)),
  rota('POST providencias/{id}/remover', ({ db }, { token, em }) => remover(db, token, em.id)),
  rota('GET prazos/sugestoes', ({ db }, { token }) => sugestoes(db, token)),
  rota('POST prazos/calcular', ({ db, servicos }, { token, corpo }) =>
    calcular(db, token, corpo, servicos.calcularPrazo),
  ),
  rota(
    'POST processos/{id}/prazo-intimacao',
    ({ db, servicos }, { token, em, corpo }) => gerar(db, token, em.id, corpo, servicos.calcularPrazo),
    { status: 201 },
  ),
];
