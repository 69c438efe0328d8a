/*
 * Serves the records of an office, the access to them and the import of older data. The kind of
 * record comes from the path and goes along to each function. Creating and updating also note an
 * event and, for cases, tell the monitor, all before the one save. Changes of access and the
 * import leave an audit line after it.
 */
import { semHistorico } from '../../../contracts/migracao-juridica.js';
import { rota } from '../../local.js';
import { abrirCopias, acessosAsCopias, acessosDoRegistro } from '../acessos.js';
import { registrarEvento } from '../atividade.js';
import { importarLegado } from '../legado.js';
import { membroAtivo } from '../membros.js';
import { atualizarDado, comoVisto, concederRegistro, dados, detalharDado, registrarDado } from '../registros.js';

/** A record may hold 8,000 letters of description and 12,000 of fields, each of up to three bytes and often escaped. */
const LIMITE_DO_REGISTRO = 100_000;
/**
 * Eleven times the limit of a single record; only the import uses it.
 */
const LIMITE_DA_COPIA = 1_100_000;

/**
 * comoVisto is called twice over: first with the account and the kind, then with a record. The
 * list also sends each record through semHistorico, which the single-record rows leave out.
 */
export const rotasDeRegistros = [
  rota('GET {registro}', ({ estado }, conta, { em }) => ({
    registros: dados(estado, conta, em.registro)
      .registros.map(comoVisto(estado, conta, em.registro))
      .map(semHistorico),
  })),
  rota(
    'POST {registro}',
    ({ estado, monitor, salvar }, conta, { em, corpo }) => {
      const registro = registrarDado(estado, conta, em.registro, corpo);
      const { id: registroId, titulo } = registro;
      // Noted before the save, so that the record and its event are written together or not at
      // all.
      registrarEvento(estado, conta, { modulo: em.registro, acao: 'criado', registroId, titulo });
      // Also before the save: whatever this may change in the state goes into the same write.
      if (em.registro === 'processos') monitor.notarProcessos();
      salvar();
      return { registro: comoVisto(estado, conta, em.registro)(registro) };
    },
    { status: 201, limite: LIMITE_DO_REGISTRO },
  ),
  rota('GET {registro}/{id}', ({ estado }, conta, { em }) => ({
    registro: comoVisto(estado, conta, em.registro)(detalharDado(estado, conta, em.registro, em.id)),
  })),
  rota(
    'POST {registro}/{id}',
    ({ estado, monitor, salvar }, conta, { em, corpo }) => {
      const registro = atualizarDado(estado, conta, em.registro, em.id, corpo);
      const { id: registroId, titulo } = registro;
      registrarEvento(estado, conta, { modulo: em.registro, acao: 'atualizado', registroId, titulo });
      if (em.registro === 'processos') monitor.notarProcessos();
      salvar();
      return { registro: comoVisto(estado, conta, em.registro)(registro) };
    },
    { limite: LIMITE_DO_REGISTRO },
  ),
  rota('POST permissoes-registro', ({ estado, salvar, auditar }, conta, { corpo }) => {
    const concessao = concederRegistro(estado, conta, corpo);
    salvar();
    // Needed only for the audit line, which is written even when no active membership is found.
    const escritorioId = membroAtivo(estado, conta)?.escritorio.id;
    auditar('permissao-registro-alterada', conta.id, { escritorioId, registroId: concessao.registroId });
    return concessao;
  }),
  rota('GET {registro}/{id}/acessos', ({ estado }, conta, { em }) =>
    acessosDoRegistro(estado, conta, em.registro, em.id),
  ),
  rota('GET migracao/acessos', ({ estado }, conta) => acessosAsCopias(estado, conta)),
  rota('POST migracao/acessos', ({ estado, salvar, auditar }, conta, { corpo }) => {
    const acessos = abrirCopias(estado, conta, corpo);
    salvar();
    const escritorioId = membroAtivo(estado, conta)?.escritorio.id;
    // A true `ler` is logged as granted, a false one as revoked.
    const acao = corpo.ler ? 'acesso-copias-concedido' : 'acesso-copias-revogado';
    auditar(acao, conta.id, { escritorioId, usuarioId: corpo.usuarioId });
    return acessos;
  }),
  rota(
    'POST migracao/legado',
    ({ estado, monitor, salvar, auditar }, conta, { corpo }) => {
      const resultado = importarLegado(estado, conta, corpo);
      // Unlike the rows above, this tells the monitor without looking at which kinds came in.
      monitor.notarProcessos();
      salvar();
      const { importados, ignorados } = resultado;
      const escritorioId = membroAtivo(estado, conta)?.escritorio.id;
      auditar('migracao-juridica-004a', conta.id, { escritorioId, importados, ignorados });
      return resultado;
    },
    { limite: LIMITE_DA_COPIA },
  ),
];
