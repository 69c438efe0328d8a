/*
 * Binds the paths of records, their access, files and migration to the functions that do the work.
 * The handlers only pass on the token, the parts of the path and the body: membership and rights
 * are checked in the functions they call. Those that write lawsuits also notify the monitor.
 */
import { rota } from '../central.js';
import { abrirCopias, acessosAsCopias, acessosDoRegistro, concederAcessoRegistro } from './acessos.js';
import { guardarArquivo, lerArquivo, listarArquivos } from './arquivos.js';
import { importarLegado } from './legado.js';
import { listar, marcaDaLista, mudancas } from './listas.js';
import { atualizarRegistro, criarRegistro, detalheRegistro } from './registros.js';

/** A record may hold 8,000 letters of description and 12,000 of fields, each of up to three bytes and often escaped. */
const LIMITE_DO_REGISTRO = 100_000;
/** The largest file in base64, and its name. */
const LIMITE_DO_ARQUIVO = 7_000_000;
/**
 * For the import of legacy data, which brings many records in one body.
 */
const LIMITE_DA_COPIA = 1_100_000;

export const rotasDeRegistros = [
  rota('GET {registro}', ({ db }, { token, em }) => listar(db, token, em.registro), {
    // Makes the same checks as `listar` but reads no records, so the mark costs far less than the
    // list.
    marca: ({ db }, { token, em }) => marcaDaLista(db, token, em.registro),
  }),
  rota('GET {registro}/desde/{marca}', ({ db }, { token, em }) => mudancas(db, token, em.registro, em.marca)),
  rota(
    'POST {registro}',
    ({ db, monitor }, { token, em, corpo }) => {
      const registro = criarRegistro(db, token, em.registro, corpo);
      // Comes after `criarRegistro` has returned, so its transaction is over and the monitor can
      // find the lawsuit. Clients and documents don't concern it.
      if (em.registro === 'processos') monitor.notarProcessos(registro.id);
      return { registro };
    },
    { status: 201, limite: LIMITE_DO_REGISTRO },
  ),
  rota('GET {registro}/{id}', ({ db }, { token, em }) => ({
    registro: detalheRegistro(db, token, em.registro, em.id),
  })),
  rota(
    'POST {registro}/{id}',
    ({ db, monitor }, { token, em, corpo }) => {
      const registro = atualizarRegistro(db, token, em.registro, em.id, corpo);
      // Any change notifies, even one of the title alone: the handler doesn't know whether the
      // number is another.
      if (em.registro === 'processos') monitor.notarProcessos(registro.id);
      return { registro };
    },
    { limite: LIMITE_DO_REGISTRO },
  ),
  rota('POST permissoes-registro', ({ db }, { token, corpo }) => concederAcessoRegistro(db, token, corpo)),
  rota('GET {registro}/{id}/acessos', ({ db }, { token, em }) => acessosDoRegistro(db, token, em.registro, em.id)),
  rota('GET migracao/acessos', ({ db }, { token }) => acessosAsCopias(db, token)),
  rota('POST migracao/acessos', ({ db }, { token, corpo }) => abrirCopias(db, token, corpo)),
  rota('GET {registro}/{id}/arquivos', ({ db }, { token, em }) => ({
    arquivos: listarArquivos(db, token, em.registro, em.id),
  })),
  rota(
    'POST {registro}/{id}/arquivos',
    ({ db }, { token, em, corpo }) => ({ arquivo: guardarArquivo(db, token, em.registro, em.id, corpo) }),
    { status: 201, limite: LIMITE_DO_ARQUIVO },
  ),
  rota('GET {registro}/{id}/arquivos/{arquivoId}', ({ db }, { token, em }) => ({
    arquivo: lerArquivo(db, token, { tipo: em.registro, ...em }),
  })),
  rota(
    'POST migracao/legado',
    ({ db, monitor }, { token, corpo }) => {
      // One import may bring many lawsuits, so the monitor is then notified without an id.
      const copiados = importarLegado(db, token, corpo);
      monitor.notarProcessos();
      return copiados;
    },
    { limite: LIMITE_DA_COPIA },
  ),
];
