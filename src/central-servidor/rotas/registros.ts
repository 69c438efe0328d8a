/*
 * Ties the record requests to the functions that carry them out. A handler passes on the database,
 * the caller's token, what the path named and, where there is one, the body; it decides nothing
 * itself.
 */
import { rota } from '../central.js';
import { atualizarRegistro, concederAcessoRegistro, criarRegistro, detalheRegistro, registros } from '../registros.js';

/** A record may hold 8,000 letters of description and 12,000 of fields, each of up to three bytes and often escaped. */
const LIMITE_DO_REGISTRO = 100_000;

/**
 * The two routes that take a whole record raise the body limit; the one that grants access does
 * not.
 */
export const rotasDeRegistros = [
  rota('GET {registro}', ({ db }, { token, em }) => ({ registros: registros(db, token, em.registro) })),
  rota(
    'POST {registro}',
    ({ db }, { token, em, corpo }) => ({ registro: criarRegistro(db, token, em.registro, corpo) }),
    { status: 201, limite: LIMITE_DO_REGISTRO },
  ),
  rota('GET {registro}/{id}', ({ db }, { token, em }) => ({
    registro: detalheRegistro(db, token, em.registro, em.id),
  })),
  rota(
    'POST {registro}/{id}',
    ({ db }, { token, em, corpo }) => ({ registro: atualizarRegistro(db, token, em.registro, em.id, corpo) }),
    { limite: LIMITE_DO_REGISTRO },
  ),
  rota('POST permissoes-registro', ({ db }, { token, corpo }) => concederAcessoRegistro(db, token, corpo)),
];
