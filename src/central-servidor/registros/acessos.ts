import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type {
  AcessoAoRegistro,
  AcessosAsCopias,
  ConcessaoRegistro,
  TipoDeRegistro,
} from '../../shared/server/registros.js';
import { comoTexto } from '../../shared/texto.js';
import { auditar, registrarEvento } from '../atividade/atividade.js';
import { exigirGestor } from '../contas/equipe.js';
import { vinculoEm } from '../contas/sessoes.js';
import { type Banco, transacao } from '../transacao.js';
import { detalheRegistro } from './registros.js';
import { obter } from './visibilidade.js';

/** Who has been let into records, for the managers of an office. */

export function acessosDoRegistro(
  db: Banco,
  token: string,
  tipo: TipoDeRegistro,
  id: string,
): { acessos: AcessoAoRegistro[] } {
  exigirGestor(db, token);
  const registro = detalheRegistro(db, token, tipo, id);
  const linhas = db
    .prepare<[string], { usuarioId: string; editar: 0 | 1 }>(
      `SELECT usuario_id AS usuarioId, pode_editar AS editar FROM permissoes_registros
       WHERE registro_id = ? AND pode_ler = 1`,
    )
    .all(registro.id);
  return { acessos: linhas.map(({ usuarioId, editar }) => ({ usuarioId, editar: editar === 1 })) };
}

const COPIAS = `registros WHERE escritorio_id = @escritorio AND origem = 'legado-local'`;

/** How many copies of a desktop's clients and lawsuits the office has, and how many of them each member was let into, or kept out of. */
export function acessosAsCopias(db: Banco, token: string): AcessosAsCopias {
  const onde = { escritorio: exigirGestor(db, token).vinculo.escritorio_id };
  const porPessoa = db
    .prepare<object, AcessosAsCopias['porPessoa'][number]>(
      `SELECT usuario_id AS usuarioId, sum(pode_ler) AS quantas, sum(pode_ler = 0) AS negadas
       FROM permissoes_registros WHERE registro_id IN (SELECT id FROM ${COPIAS}) GROUP BY usuario_id`,
    )
    .all(onde);
  const total = db.prepare<object, number>(`SELECT count(*) FROM ${COPIAS}`).pluck().get(onde)!;
  return { total, porPessoa };
}

/**
 * Lets a member into all copies at once, or out of them; a copy that he was kept out of by itself stays closed. Nobody
 * changes what was copied; he may work on the lawsuits: write down what is to be done, add files and book their money.
 */
export const abrirCopias = (db: Banco, token: string, corpo: Readonly<Record<string, unknown>>): AcessosAsCopias =>
  transacao(db, () => {
    const membro = exigirGestor(db, token);
    const { usuario, vinculo } = membro;
    const usuarioId = comoTexto(corpo.usuarioId);
    if (!vinculoEm(db, usuarioId, vinculo.escritorio_id)) erro('Esta pessoa não está mais no escritório', 404);
    if (typeof corpo.ler !== 'boolean') erro('Permissões inválidas');
    const dados = { escritorio: vinculo.escritorio_id, usuario: usuarioId, gestor: usuario.id, agora: agoraIso() };
    db.prepare(
      corpo.ler
        ? `INSERT OR REPLACE INTO permissoes_registros
             (registro_id, usuario_id, pode_ler, pode_editar, concedido_por, atualizado_em)
           SELECT id, @usuario, 1, 1, @gestor, @agora FROM ${COPIAS} AND id NOT IN (
             SELECT registro_id FROM permissoes_registros WHERE usuario_id = @usuario AND pode_ler = 0)`
        : `DELETE FROM permissoes_registros
           WHERE usuario_id = @usuario AND pode_ler = 1 AND registro_id IN (SELECT id FROM ${COPIAS})`,
    ).run(dados);
    const acao = corpo.ler ? 'acesso-copias-concedido' : 'acesso-copias-revogado';
    auditar(db, acao, usuario.id, vinculo.escritorio_id, { usuarioId });
    // The lists that are open at that moment take it in.
    for (const modulo of ['clientes', 'processos']) {
      registrarEvento(db, membro, {
        modulo,
        acao: 'acesso-alterado',
        registroId: null,
        titulo: 'Cópias de um computador',
      });
    }
    return acessosAsCopias(db, token);
  });

/** Lets a member into one record, or out of it. */
export const concederAcessoRegistro = (
  db: Banco,
  token: string,
  corpo: Readonly<Record<string, unknown>>,
): ConcessaoRegistro =>
  transacao(db, () => {
    const membro = exigirGestor(db, token);
    const { usuario, vinculo } = membro;
    const { ler, editar } = corpo;
    const { id: registroId, tipo, titulo } = obter(db, membro, corpo.tipo, corpo.registroId);
    const usuarioId = comoTexto(corpo.usuarioId);
    if (!vinculoEm(db, usuarioId, vinculo.escritorio_id)) erro('Esta pessoa não está mais no escritório', 404);
    if (typeof ler !== 'boolean' || typeof editar !== 'boolean' || (editar && !ler)) erro('Permissões inválidas');
    // That somebody was kept out is remembered too: opening all copies to him must not take it back.
    db.prepare(
      `INSERT INTO permissoes_registros (registro_id, usuario_id, pode_ler, pode_editar, concedido_por, atualizado_em)
       VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET pode_ler = excluded.pode_ler,
         pode_editar = excluded.pode_editar, concedido_por = excluded.concedido_por, atualizado_em = excluded.atualizado_em`,
    ).run(registroId, usuarioId, Number(ler), Number(editar), usuario.id, agoraIso());
    const acao = ler ? 'acesso-registro-concedido' : 'acesso-registro-revogado';
    auditar(db, acao, usuario.id, vinculo.escritorio_id, { registroId, usuarioId, edicao: editar });
    // The lists that are open at that moment take it in.
    registrarEvento(db, membro, { modulo: tipo, acao: 'acesso-alterado', registroId, titulo });
    return { registroId, usuarioId, ler, editar };
  });
