import { createHash } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import type { Acao } from '../../shared/server/permissoes.js';
import { TIPOS_DE_REGISTRO, type TipoDeRegistro, type Visibilidade } from '../../shared/server/registros.js';
import { comoTexto } from '../../shared/texto.js';
import { exigirModulo, exigirVinculo, gestor, type Membro } from '../contas/sessoes.js';
import { lembrado, marcaDe } from '../diario.js';
import type { Banco } from '../transacao.js';

/** Who may see and who may change a lawsuit, a client or a document, and so all that hangs on it. */

export interface LinhaDeRegistro {
  id: string;
  escritorio_id: string;
  tipo: TipoDeRegistro;
  titulo: string;
  descricao: string;
  criado_por: string;
  criado_em: string;
  visibilidade: Visibilidade;
  atualizado_em: string | null;
  origem: 'legado-local' | null;
  id_origem: string | null;
  /** A JSON object. */
  conteudo: string | null;
  cliente_central_id: string | null;
  /** Whether whoever asked may read and change it. */
  pode_ler: 0 | 1;
  pode_editar: 0 | 1;
}

/** Managers, its author and whoever was let in. What the whole office may read, only they may change. */
const PODE_EDITAR = '(@gestor OR r.criado_por = @usuario OR coalesce(p.pode_editar, 0))';
const PODE_LER = `(@gestor OR r.criado_por = @usuario OR r.visibilidade = 'escritorio' OR coalesce(p.pode_ler, 0))`;

const doEscritorio = (registros: string): string => `FROM ${registros}
  LEFT JOIN permissoes_registros p ON p.registro_id = r.id AND p.usuario_id = @usuario
  WHERE r.escritorio_id = @escritorio AND r.tipo = @tipo`;
const DO_ESCRITORIO = doEscritorio('registros r');
const SELECAO = `SELECT r.*, ${PODE_LER} AS pode_ler, ${PODE_EDITAR} AS pode_editar ${DO_ESCRITORIO}`;

/** Those that a member may read, for whoever joins them to what hangs on them; takes the values of `quemPede`. */
export const VISIVEIS = `(SELECT r.id, r.titulo ${DO_ESCRITORIO} AND ${PODE_LER})`;
/** The same in two parts: what the whole office may read is reckoned once for everybody. */
export const ABERTOS = `(SELECT id FROM registros
  WHERE escritorio_id = @escritorio AND tipo = @tipo AND visibilidade = 'escritorio')`;
export const RESTRITOS = `(SELECT r.id ${DO_ESCRITORIO} AND r.visibilidade = 'restrito' AND ${PODE_LER})`;

const listados = (registros: string): string =>
  `SELECT r.id, ${PODE_EDITAR} AS pode_editar ${doEscritorio(registros)} AND ${PODE_LER}`;
/** Their ids alone, newest first, and whether he may change each. */
export const LISTADOS = `${listados('registros r')} ORDER BY r.criado_em DESC, r.rowid DESC`;
/** The same of those among `@ids`, which are looked up one by one. */
export const LISTADOS_ENTRE = listados('json_each(@ids) i CROSS JOIN registros r ON r.id = i.value');

export const quemPede = ({ usuario, vinculo }: Membro, tipo: TipoDeRegistro) => ({
  usuario: usuario.id,
  gestor: Number(gestor(vinculo)),
  escritorio: vinculo.escritorio_id,
  tipo,
});

export const conferirTipo = (tipo: unknown): TipoDeRegistro =>
  TIPOS_DE_REGISTRO.find((conhecido) => conhecido === tipo) ?? erro('Tipo inválido', 404);

/** A record of the caller's office, whether or not he may see it: the row says so. */
export function obter(db: Banco, membro: Membro, tipo: unknown, id: unknown): LinhaDeRegistro {
  const quem = quemPede(membro, conferirTipo(tipo));
  const texto = comoTexto(id);
  const linha =
    /^[0-9a-fA-F-]{36}$/.test(texto) &&
    db.prepare<object, LinhaDeRegistro>(`${SELECAO} AND r.id = @id`).get({ ...quem, id: texto });
  return linha || erro('Isto não existe mais, ou você não tem acesso', 404);
}

/**
 * Tells readers of whatever hangs on lawsuits apart: all who may read the same restricted ones see the same, and most may
 * read none.
 */
export function visaoDe(db: Banco, membro: Membro): string {
  const { usuario, vinculo } = membro;
  if (gestor(vinculo)) return 'gestor';
  exigirModulo(vinculo, 'processos', 'visualizar');
  const marca = marcaDe(db, vinculo.escritorio_id, usuario.id, 'processos');
  return lembrado(db, `visao ${usuario.id}`, marca, () => {
    const restritos = db
      .prepare<object, string>(
        `SELECT r.id ${DO_ESCRITORIO} AND r.visibilidade = 'restrito' AND ${PODE_LER} ORDER BY r.id`,
      )
      .pluck()
      .all(quemPede(membro, 'processos'));
    return restritos.length ? createHash('sha256').update(restritos.join()).digest('base64url') : 'membro';
  });
}

/** The ids of those that a member may see. */
export function idsVisiveis(db: Banco, membro: Membro, tipo: TipoDeRegistro = 'processos'): Set<string> {
  exigirModulo(membro.vinculo, tipo, 'visualizar');
  const consulta = db.prepare<object, string>(`SELECT r.id ${DO_ESCRITORIO} AND ${PODE_LER}`).pluck();
  return new Set(consulta.all(quemPede(membro, tipo)));
}

/**
 * Whether the caller may see or change a record, for all that hangs on one. Opens no transaction, so it may stand inside
 * one.
 */
export function checarAcessoRegistro(
  db: Banco,
  token: string,
  tipo: TipoDeRegistro,
  id: unknown,
  acao: Extract<Acao, 'visualizar' | 'editar'> = 'visualizar',
): Membro & { registro: LinhaDeRegistro } {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, tipo, acao);
  const registro = obter(db, membro, tipo, id);
  const [pode, pedido] =
    acao === 'editar' ? [registro.pode_editar, 'que deixe você alterar isto'] : [registro.pode_ler, 'o acesso a isto'];
  return pode ? { ...membro, registro } : erro(`Peça ao gerente do escritório ${pedido}`, 403);
}
