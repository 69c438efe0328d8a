/*
 * Ties the finance paths to the functions that do the work: each handler takes the database, the
 * token, the parts of the path and the body, and passes them on without deciding anything itself.
 * Routes that create something answer 201. The lists of agreements and entries, the summary and
 * the health page also give a marca, a text that changes when their answer may have changed. A new
 * route that depends on further input has to bring that input into its marca.
 */
import { rota } from '../central.js';
import { criar, detalhes, lancar, listar, revisar } from './acordos.js';
import { conciliar } from './conciliacao.js';
import { criarLancamento, listarLancamentos, mudarSituacao, registrarHoras } from './livro-caixa.js';
import { marcaDoDinheiro } from './marcas.js';
import { repasseAcordo, repassesAcordoLista } from './repasses.js';
import { resumo } from './resumo.js';
import { saudeFinanceira } from './saude-financeira.js';

/** The longest statement has 1,500 lines of about 60 bytes, each with the id of its entry. */
const LIMITE_DO_EXTRATO = 200_000;

export const rotasDoFinanceiro = [
  rota('GET financeiro/acordos', ({ db }, { token }) => listar(db, token), {
    // The mark checks the right to view by itself, so a member without it is refused here just as
    // in the handler.
    marca: ({ db }, { token }) => marcaDoDinheiro(db, token, 'acordos'),
  }),
  rota('POST financeiro/acordos', ({ db }, { token, corpo }) => criar(db, token, corpo), { status: 201 }),
  rota('GET financeiro/acordos/{id}', ({ db }, { token, em }) => detalhes(db, token, em.id)),
  rota('POST financeiro/acordos/{id}', ({ db }, { token, em, corpo }) => revisar(db, token, em.id, corpo)),
  rota('POST financeiro/acordos/{id}/lancamentos', ({ db }, { token, em, corpo }) => lancar(db, token, em.id, corpo), {
    status: 201,
  }),
  rota('GET financeiro/acordos/{id}/repasses', ({ db }, { token, em }) => repassesAcordoLista(db, token, em.id)),
  rota(
    'POST financeiro/acordos/{id}/repasses',
    ({ db }, { token, em, corpo }) => repasseAcordo(db, token, em.id, corpo),
    { status: 201 },
  ),
  rota('GET financeiro/lancamentos', ({ db }, { token }) => listarLancamentos(db, token), {
    // The two lists, the summary and the health page share the subject 'lancamentos', so a change
    // to the ledger is meant to show in the marks of all four.
    marca: ({ db }, { token }) => marcaDoDinheiro(db, token, 'lancamentos'),
  }),
  rota('GET financeiro/lancamentos/todos', ({ db }, { token }) => listarLancamentos(db, token, {}, true), {
    marca: ({ db }, { token }) => marcaDoDinheiro(db, token, 'lancamentos'),
  }),
  rota('POST financeiro/lancamentos', ({ db }, { token, corpo }) => criarLancamento(db, token, corpo), { status: 201 }),
  rota('POST financeiro/lancamentos/{id}/{acao}', ({ db }, { token, em, corpo }) =>
    mudarSituacao(db, token, em.id, em.acao, corpo),
  ),
  rota('POST financeiro/horas', ({ db }, { token, corpo }) => registrarHoras(db, token, corpo), { status: 201 }),
  rota('POST financeiro/resumo', ({ db }, { token, corpo }) => resumo(db, token, corpo), {
    // The period comes in the body, so the body is part of the mark; without it, January and
    // February asked on the same day would have the same mark for different sums.
    marca: ({ db }, { token, corpo }) => marcaDoDinheiro(db, token, 'lancamentos', JSON.stringify(corpo)),
  }),
  rota('POST financeiro/conciliar', ({ db }, { token, corpo }) => conciliar(db, token, corpo), {
    limite: LIMITE_DO_EXTRATO,
  }),
  rota('GET financeiro/saude', ({ db }, { token }) => saudeFinanceira(db, token), {
    // No extra part is needed, as this answer depends on the member, the data and the day alone.
    // The day matters because an entry becomes overdue, or moves to a nearer band, without anybody
    // changing it.
    marca: ({ db }, { token }) => marcaDoDinheiro(db, token, 'lancamentos'),
  }),
];
