/*
 * Answers two reads about what happened in an office: its activity and its audit.
 */
import { rota } from '../../local.js';
import { auditoriaDoEscritorio } from '../auditoria.js';
import { atividades } from '../novidades.js';

export const rotasDaAtividade = [
  rota('GET atividade', ({ estado }, conta) => atividades(estado, conta)),
  rota('GET auditoria', auditoriaDoEscritorio),
];
