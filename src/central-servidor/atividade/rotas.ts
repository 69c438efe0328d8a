/*
 * Ties two GET routes to their readers, handing each the database and the caller's token.
 */
import { rota } from '../central.js';
import { auditoria } from './auditoria.js';
import { atividades } from './novidades.js';

export const rotasDaAtividade = [
  rota('GET atividade', ({ db }, { token }) => atividades(db, token)),
  rota('GET auditoria', ({ db }, { token }) => auditoria(db, token)),
];
