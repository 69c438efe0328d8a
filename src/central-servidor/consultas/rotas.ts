import { rota } from '../central.js';
import { revisar, statusDaIA } from './revisao.js';

/** A document may have 30,000 letters, each of up to three bytes and often escaped. */
const LIMITE_DA_REVISAO = 200_000;

export const rotasDeConsultas = [
  rota('POST pesquisas/unificada', ({ pesquisas }, { token, corpo }) => pesquisas.pesquisar(token, corpo)),
  rota('GET fontes/status', ({ pesquisas }, { token }) => pesquisas.fontes(token)),
  rota('GET ia/status', ({ db, servicos }, { token }) => statusDaIA(db, servicos.ia, token)),
  rota('POST ia/revisar', ({ db, servicos }, { token, corpo }) => revisar(db, servicos.ia, token, corpo), {
    limite: LIMITE_DA_REVISAO,
  }),
];
