/*
 * Keeps the items of an office's modules in one table, itens_modulares, and reads them back by
 * office and module. A token is first turned into a member, and the office comes from that member,
 * not from the request. Writes share a transaction with the event or notice that tells of them.
 * Rows with an origem are copies from a desktop: importarLegado adds and renews them, atualizar
 * refuses them, and only managers can read them.
 */
import { randomUUID } from 'node:crypto';
import { mudou, preparar as prepararPacote } from '../../contracts/migracao-modulos.js';
import { conferirTipo, type ItemLimpo, limpar, protegerTexto } from '../../contracts/modulos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import {
  ENCERRADOS_NA_LISTA,
  encerrado,
  type ItemModular,
  type ListaDeItens,
  nomeDaMudanca,
  type TipoDeItem,
} from '../../shared/server/itens-modulares.js';
import type { Acao } from '../../shared/server/permissoes.js';
import { registroDoJson } from '../../shared/texto.js';
import { anunciarCopia, registrarEvento } from '../atividade/atividade.js';
import { exigirVinculo, gestor, type Membro, moduloPermitido, type Vinculo } from '../contas/sessoes.js';
import { marcaDe } from '../diario.js';
import { type Banco, transacao } from '../transacao.js';

/** Drafts, agenda, tasks and the other simple items that an office shares. */

/** Each by its name: of what a list doesn't show, the long texts above all, nothing is read. */
const COLUNAS = `id, escritorio_id, titulo, descricao, situacao, criado_por, atualizado_por, criado_em, atualizado_em,
  origem, id_origem`;

interface LinhaDeItem {
  id: string;
  escritorio_id: string;
  titulo: string;
  descricao: string;
  /** A JSON object of texts. */
  dados: string;
  situacao: string;
  criado_por: string;
  atualizado_por: string;
  criado_em: string;
  atualizado_em: string;
  /**
   * Decides visibilidade in formatar: 'legado-local' gives 'restrito', null gives 'escritorio'.
   */
  origem: 'legado-local' | null;
  /**
   * The item's id on its desktop. The import finds an earlier copy by it, within office and
   * module, and so doesn't add that item twice.
   */
  id_origem: string | null;
}

type Corpo = Readonly<Record<string, unknown>>;

/** Whether a member may see or change the items of a module. */
export function alcancaModulo(vinculo: Vinculo, tipo: string, acao: Acao): boolean {
  // Where conferirTipo answers 'gestor', acao plays no part: managers may both see and change. Any
  // other answer is checked together with the action.
  const classe = conferirTipo(tipo);
  return classe === 'gestor' ? gestor(vinculo) : moduloPermitido(vinculo, classe, acao);
}

function exigirAcesso(db: Banco, token: string, tipo: string, acao: Acao): Membro {
  const membro = exigirVinculo(db, token);
  return alcancaModulo(membro.vinculo, tipo, acao)
    ? membro
    : erro('Peça ao gerente do escritório o acesso a esta página', 403);
}

const formatar = (linha: LinhaDeItem): ItemModular & { escritorioId: string } => ({
  id: linha.id,
  escritorioId: linha.escritorio_id,
  titulo: linha.titulo,
  descricao: linha.descricao,
  // One item whose fields can't be read must not take all others from the office.
  dados: (registroDoJson(linha.dados) as Record<string, string> | undefined) ?? {},
  situacao: linha.situacao,
  criadoPor: linha.criado_por,
  atualizadoPor: linha.atualizado_por,
  criadoEm: linha.criado_em,
  atualizadoEm: linha.atualizado_em,
  visibilidade: linha.origem ? 'restrito' : 'escritorio',
  origem: linha.origem,
  idOrigem: linha.id_origem,
});

function obter(db: Banco, { vinculo }: Membro, tipo: string, id: string): LinhaDeItem {
  // An id that isn't 36 hex digits or hyphens never reaches the query. It ends in the same 404 as
  // an id of another office or module, so the answer doesn't tell them apart.
  const linha =
    /^[0-9a-fA-F-]{36}$/.test(id) &&
    db
      .prepare<string[], LinhaDeItem>('SELECT * FROM itens_modulares WHERE id = ? AND escritorio_id = ? AND modulo = ?')
      .get(id, vinculo.escritorio_id, tipo);
  return linha || erro('Isto não existe mais', 404);
}

/** A copy that somebody has taken over as an item of the office is done with, also once that one has left the list. */
const NAO_ASSUMIDA = `id NOT IN (
  SELECT iif(json_valid(dados), coalesce(json_extract(dados, '$.copiaDe'), ''), '') FROM itens_modulares
  WHERE escritorio_id = @escritorio AND modulo = @tipo)`;

/**
 * The items of a module, those that are still open first. Copies from a desktop are for managers; they take no place in
 * the list of others. The long text of a draft comes with its details only: a list of them would weigh more than a desktop
 * accepts.
 */
export function listar(db: Banco, token: string, tipo: string, inteiro = false): ListaDeItens {
  const { vinculo } = exigirAcesso(db, token, tipo, 'visualizar');
  // Both the count and the reading below use this text, so that omitidos is reckoned over the same
  // rows. Members get only rows without origem; managers also get the copies not yet taken over.
  const doModulo = `FROM itens_modulares WHERE escritorio_id = @escritorio AND modulo = @tipo
    AND (origem IS NULL ${gestor(vinculo) ? `OR ${NAO_ASSUMIDA}` : ''})`;
  const onde = { escritorio: vinculo.escritorio_id, tipo };
  const situacoes = db
    .prepare<object, { situacao: string; total: number }>(
      `SELECT situacao, count(*) AS total ${doModulo} GROUP BY situacao`,
    )
    .all(onde);
  // Which states count as closed is decided by encerrado, not in SQL. If none occurs, finais is
  // empty: NOT IN then holds for all rows and IN for none.
  const finais = situacoes.filter(encerrado);
  // Only dados of more than 12,000 characters lose their texto; shorter ones come whole.
  // Unreadable JSON is passed on as it is, because json_remove would fail on it and with it the
  // whole list. The rowid settles the order of items changed at the same moment.
  const ler = (quais: string, limite: number) =>
    db
      .prepare<object, LinhaDeItem>(
        `SELECT ${COLUNAS}, CASE WHEN length(dados) <= 12000 OR NOT json_valid(dados) THEN dados
           ELSE json_remove(dados, '$.texto') END AS dados
         ${doModulo} AND situacao ${quais} (SELECT value FROM json_each(@finais))
         ORDER BY atualizado_em DESC, rowid DESC LIMIT @limite`,
      )
      .all({ ...onde, finais: JSON.stringify(finais.map(({ situacao }) => situacao)), limite })
      .map(formatar);
  // To SQLite a limit of -1 means no limit.
  const encerrados = ler('IN', inteiro ? -1 : ENCERRADOS_NA_LISTA);
  // With 40 and 30 rows in two closed states and 50 of them read, 20 are left out. With inteiro it
  // comes to 0.
  const omitidos = finais.reduce((soma, { total }) => soma + total, 0) - encerrados.length;
  return { registros: [...ler('NOT IN', -1), ...encerrados], omitidos };
}

/** The mark of such a list, which managers share, and everybody else. */
export function marcaDaLista(db: Banco, token: string, tipo: string): string {
  const { vinculo } = exigirAcesso(db, token, tipo, 'visualizar');
  // Managers and members need different marks because listar gives them different rows.
  return marcaDe(db, vinculo.escritorio_id, gestor(vinculo) ? 'gestor' : 'membro', tipo);
}

export function detalhe(db: Banco, token: string, tipo: string, id: string): ItemModular {
  // The row comes with its whole texto, unlike in a long list entry. A manager can still open a
  // copy that was taken over, since obter doesn't filter those out.
  const membro = exigirAcesso(db, token, tipo, 'visualizar');
  const linha = obter(db, membro, tipo, id);
  return linha.origem && !gestor(membro.vinculo)
    ? erro('Isto não existe mais, ou você não tem acesso', 404)
    : formatar(linha);
}

type NovoItem = ItemLimpo & { idOrigem?: string };

/** Stores an item inside the caller's transaction. */
function inserir(db: Banco, membro: Membro, tipo: string, { idOrigem, ...item }: NovoItem) {
  const { usuario, vinculo } = membro;
  // One time serves as both criado_em and atualizado_em, so a new item shows no change. idOrigem
  // was split off before and isn't part of what is returned.
  const novo = { id: randomUUID(), ...item, criadoPor: usuario.id, atualizadoEm: agoraIso() };
  db.prepare(
    `INSERT INTO itens_modulares (id, escritorio_id, modulo, titulo, descricao, dados, situacao, criado_por,
       atualizado_por, criado_em, atualizado_em, origem, id_origem) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(
    novo.id,
    vinculo.escritorio_id,
    tipo,
    item.titulo,
    item.descricao,
    JSON.stringify(item.dados),
    item.situacao,
    usuario.id,
    usuario.id,
    novo.atualizadoEm,
    novo.atualizadoEm,
    idOrigem ? 'legado-local' : null,
    idOrigem ?? null,
  );
  return novo;
}

export const criar = (db: Banco, token: string, tipo: string, corpo: Corpo) =>
  transacao(db, () => {
    const membro = exigirAcesso(db, token, tipo, 'editar');
    const item = inserir(db, membro, tipo, limpar(corpo, tipo));
    registrarEvento(db, membro, { modulo: tipo, acao: 'criado', registroId: item.id, titulo: item.titulo });
    return item;
  });

export const atualizar = (db: Banco, token: string, tipo: string, id: string, corpo: Corpo) =>
  transacao(db, () => {
    const membro = exigirAcesso(db, token, tipo, 'editar');
    const linha = obter(db, membro, tipo, id);
    // Stands before the merge and the write, because the import overwrites a copy with what its
    // desktop holds and would undo a change made here.
    if (linha.origem) erro('As cópias não mudam. Cadastre de novo o que ainda vale', 409);
    const { titulo, descricao, dados, situacao } = formatar(linha);
    // The body is spread last, so it wins: with only a situacao in it, title, description and
    // dados stay as stored. A dados in the body replaces the stored object as a whole, not field
    // by field.
    const item = limpar({ titulo, descricao, dados, situacao, ...corpo }, tipo);
    protegerTexto(dados, item.dados);
    const atualizadoPor = membro.usuario.id;
    const atualizadoEm = agoraIso();
    // The id alone is enough here, as obter has matched office and module. Without dados in the
    // body the stored text goes back untouched; otherwise unreadable dados would be overwritten by
    // the empty object that formatar puts in its place.
    db.prepare(
      `UPDATE itens_modulares SET titulo = ?, descricao = ?, dados = ?, situacao = ?, atualizado_por = ?,
         atualizado_em = ? WHERE id = ?`,
    ).run(
      item.titulo,
      item.descricao,
      corpo.dados === undefined ? linha.dados : JSON.stringify(item.dados),
      item.situacao,
      atualizadoPor,
      atualizadoEm,
      linha.id,
    );
    const acao = nomeDaMudanca(linha, item);
    registrarEvento(db, membro, { modulo: tipo, acao, registroId: linha.id, titulo: item.titulo });
    return { id: linha.id, ...item, atualizadoPor, atualizadoEm };
  });

/** Copies items of a desktop, each once. Nobody can have changed a copy: what has changed on its desktop, it takes over. */
export function importarLegado(db: Banco, token: string, corpo: Corpo) {
  const membro = exigirVinculo(db, token);
  const { vinculo } = membro;
  if (!gestor(vinculo)) erro('Só o gerente copia dados para o servidor', 403);
  // Runs before the transaction opens, so a package that is refused here has written nothing.
  const pacote = Object.entries(prepararPacote(corpo)) as [TipoDeItem, (ItemLimpo & { idOrigem: string })[]][];
  return transacao(db, () => {
    const importados: Partial<Record<TipoDeItem, number>> = {};
    const ignorados: Partial<Record<TipoDeItem, number>> = {};
    const renovados: Partial<Record<TipoDeItem, number>> = {};
    const assumidos: Partial<Record<TipoDeItem, number>> = {};
    // livre is 1 while no item of the office names the copy in its copiaDe.
    const copiados = db.prepare<object, LinhaDeItem & { livre: 0 | 1 }>(
      `SELECT *, ${NAO_ASSUMIDA} AS livre FROM itens_modulares WHERE escritorio_id = @escritorio AND modulo = @tipo
       AND origem = 'legado-local' AND id_origem IN (SELECT value FROM json_each(@ids))`,
    );
    const renovar = db.prepare(
      `UPDATE itens_modulares SET titulo = @titulo, descricao = @descricao, situacao = @situacao, dados = @dados,
         atualizado_por = @quem, atualizado_em = @agora WHERE id = @id`,
    );
    for (const [tipo, itens] of pacote) {
      // A JSON array lets one parameter carry any number of ids.
      const ids = JSON.stringify(itens.map(({ idOrigem }) => idOrigem));
      const copias = new Map(
        copiados.all({ escritorio: vinculo.escritorio_id, tipo, ids }).map((copia) => [copia.id_origem, copia]),
      );
      const contagem = { importados: 0, ignorados: 0, renovados: 0, assumidos: 0 };
      for (const { idOrigem, ...item } of itens) {
        const copia = copias.get(idOrigem);
        // ignorados counts every item that already had a copy, also the renewed ones. Of 10 items
        // with 6 known, 2 of these changed and one of the two taken over: importados 4, ignorados
        // 6, renovados 1, assumidos 1.
        contagem[copia ? 'ignorados' : 'importados']++;
        if (!copia) inserir(db, membro, tipo, { idOrigem, ...item });
        else if (mudou(formatar(copia), item)) {
          const { titulo, descricao, situacao } = item;
          const dados = JSON.stringify(item.dados);
          renovar.run({ id: copia.id, titulo, descricao, situacao, dados, quem: membro.usuario.id, agora: agoraIso() });
          // A copy that was taken over is renewed too, but counted apart, since it no longer shows
          // in the list.
          contagem[copia.livre ? 'renovados' : 'assumidos']++;
        }
      }
      importados[tipo] = contagem.importados;
      ignorados[tipo] = contagem.ignorados;
      if (contagem.renovados) renovados[tipo] = contagem.renovados;
      if (contagem.assumidos) assumidos[tipo] = contagem.assumidos;
    }
    // Changes to taken-over copies alone aren't announced: no list would show anything new.
    if ([importados, renovados].some((quais) => Object.values(quais).some(Boolean))) anunciarCopia(db, membro);
    return { importados, ignorados, renovados, assumidos, originaisPreservados: true, registrosRestritos: true };
  });
}
