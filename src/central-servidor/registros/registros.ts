import { createHash, randomUUID } from 'node:crypto';
import { limpar } from '../../contracts/modulos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { Acao } from '../../shared/server/permissoes.js';
import {
  type ConcessaoRegistro,
  type RegistroEscritorio,
  TIPOS_DE_REGISTRO,
  type TipoDeRegistro,
  type Visibilidade,
} from '../../shared/server/registros.js';
import { comoRegistro, comoTexto, registroDoJson } from '../../shared/texto.js';
import { auditar, registrarEvento } from '../atividade/atividade.js';
import { exigirGestor } from '../contas/equipe.js';
import { exigirModulo, exigirVinculo, gestor, type Membro, vinculoEm } from '../contas/sessoes.js';
import { esconderTarefas } from '../monitor/tarefa-de-triagem.js';
import { type Banco, transacao } from '../transacao.js';

/** Lawsuits, clients and documents of an office, each as far as its reader may see it. */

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

type Corpo = Readonly<Record<string, unknown>>;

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

const conferirTipo = (tipo: unknown): TipoDeRegistro =>
  TIPOS_DE_REGISTRO.find((conhecido) => conhecido === tipo) ?? erro('Tipo inválido', 404);

export function formatar(linha: LinhaDeRegistro): RegistroEscritorio {
  // One record whose fields can't be read must not take all others from the office.
  const conteudo = (registroDoJson(linha.conteudo) as Record<string, string> | undefined) ?? null;
  return {
    id: linha.id,
    escritorioId: linha.escritorio_id,
    titulo: linha.titulo,
    descricao: linha.descricao,
    criadoPor: linha.criado_por,
    criadoEm: linha.criado_em,
    atualizadoEm: linha.atualizado_em,
    visibilidade: linha.visibilidade,
    podeEditar: Boolean(linha.pode_editar),
    origem: linha.origem,
    idOrigem: linha.id_origem,
    clienteCentralId: linha.cliente_central_id,
    conteudo,
    dados: linha.origem ? {} : (conteudo ?? {}),
  };
}

function obter(db: Banco, membro: Membro, tipo: unknown, id: unknown): LinhaDeRegistro {
  const quem = quemPede(membro, conferirTipo(tipo));
  const texto = comoTexto(id);
  const linha =
    /^[0-9a-fA-F-]{36}$/.test(texto) &&
    db.prepare<object, LinhaDeRegistro>(`${SELECAO} AND r.id = @id`).get({ ...quem, id: texto });
  return linha || erro('Registro não encontrado', 404);
}

/**
 * Tells readers of whatever hangs on lawsuits apart: all who may read the same restricted ones see the same, and most may
 * read none.
 */
export function visaoDe(db: Banco, membro: Membro): string {
  if (gestor(membro.vinculo)) return 'gestor';
  exigirModulo(membro.vinculo, 'processos', 'visualizar');
  const restritos = db
    .prepare<object, string>(
      `SELECT r.id ${DO_ESCRITORIO} AND r.visibilidade = 'restrito' AND ${PODE_LER} ORDER BY r.id`,
    )
    .pluck()
    .all(quemPede(membro, 'processos'));
  return restritos.length ? createHash('sha256').update(restritos.join()).digest('base64url') : 'membro';
}

/** Only their ids, for whatever hangs on lawsuits. */
export function idsVisiveis(db: Banco, membro: Membro, tipo: TipoDeRegistro = 'processos'): Set<string> {
  exigirModulo(membro.vinculo, tipo, 'visualizar');
  const consulta = db.prepare<object, string>(`SELECT r.id ${DO_ESCRITORIO} AND ${PODE_LER}`).pluck();
  return new Set(consulta.all(quemPede(membro, tipo)));
}

export function detalheRegistro(db: Banco, token: string, tipo: string, id: string): RegistroEscritorio {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, conferirTipo(tipo), 'visualizar');
  const linha = obter(db, membro, tipo, id);
  return linha.pode_ler ? formatar(linha) : erro('Registro não encontrado', 404);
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
  const pode = acao === 'editar' ? registro.pode_editar : registro.pode_ler;
  return pode ? { ...membro, registro } : erro('Registro não autorizado', 403);
}

function lerVisibilidade(valor: unknown): Visibilidade {
  const texto = valor === undefined ? 'escritorio' : comoTexto(valor);
  return texto === 'escritorio' || texto === 'restrito' ? texto : erro('Visibilidade inválida');
}

function lerTextos(titulo: unknown, descricao: unknown): { titulo: string; descricao: string } {
  const textos = { titulo: comoTexto(titulo).trim(), descricao: comoTexto(descricao).trim() };
  const aceitos = textos.titulo.length >= 2 && textos.titulo.length <= 180 && textos.descricao.length <= 8_000;
  return aceitos ? textos : erro('Título ou descrição inválidos');
}

export const criarRegistro = (db: Banco, token: string, tipo: string, corpo: Corpo) =>
  transacao(db, () => {
    const conhecido = conferirTipo(tipo);
    const membro = exigirVinculo(db, token);
    const { usuario, vinculo } = membro;
    exigirModulo(vinculo, conhecido, 'editar');
    const textos = lerTextos(corpo.titulo, corpo.descricao);
    const visibilidade = lerVisibilidade(corpo.visibilidade);
    if (visibilidade === 'restrito' && !gestor(vinculo)) erro('Somente gerente cria registros restritos', 403);
    const { dados } = limpar({ ...textos, dados: corpo.dados || {} }, conhecido);
    const novo = {
      id: randomUUID(),
      escritorioId: vinculo.escritorio_id,
      ...textos,
      dados,
      criadoPor: usuario.id,
      criadoEm: agoraIso(),
      visibilidade,
    };
    db.prepare(
      `INSERT INTO registros (id, escritorio_id, tipo, titulo, descricao, criado_por, criado_em, visibilidade, conteudo)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      novo.id,
      novo.escritorioId,
      conhecido,
      novo.titulo,
      novo.descricao,
      usuario.id,
      novo.criadoEm,
      visibilidade,
      JSON.stringify(dados),
    );
    auditar(db, `${conhecido}-criado`, usuario.id, vinculo.escritorio_id, { registroId: novo.id, visibilidade });
    registrarEvento(db, membro, { modulo: conhecido, acao: 'criado', registroId: novo.id, titulo: novo.titulo });
    return novo;
  });

const CAMPOS_EDITAVEIS = ['titulo', 'descricao', 'visibilidade', 'dados'];

export const atualizarRegistro = (db: Banco, token: string, tipo: string, id: string, corpo: Corpo) =>
  transacao(db, () => {
    const membro = exigirVinculo(db, token);
    const { usuario, vinculo } = membro;
    exigirModulo(vinculo, conferirTipo(tipo), 'editar');
    const linha = obter(db, membro, tipo, id);
    if (!linha.pode_ler) erro('Registro não encontrado', 404);
    if (!linha.pode_editar) erro('Sem permissão para editar registro', 403);
    if (linha.origem) {
      erro('Cópia em conferência: edição dos dados originais ainda não disponível nesta etapa', 409);
    }
    if (!comoRegistro(corpo) || Object.keys(corpo).some((campo) => !CAMPOS_EDITAVEIS.includes(campo))) {
      erro('Campos inválidos');
    }
    const { titulo = linha.titulo, descricao = linha.descricao } = corpo;
    const textos = lerTextos(titulo, descricao);
    const visibilidade = corpo.visibilidade === undefined ? linha.visibilidade : lerVisibilidade(corpo.visibilidade);
    if (visibilidade !== linha.visibilidade && !gestor(vinculo)) {
      erro('Somente gestor pode alterar a visibilidade', 403);
    }
    const conteudo =
      corpo.dados === undefined
        ? linha.conteudo
        : JSON.stringify(limpar({ ...textos, dados: corpo.dados }, linha.tipo).dados);
    db.prepare(
      `UPDATE registros SET titulo = ?, descricao = ?, visibilidade = ?, conteudo = ?, atualizado_em = ? WHERE id = ?`,
    ).run(textos.titulo, textos.descricao, visibilidade, conteudo, agoraIso(), linha.id);
    if (visibilidade === 'restrito' && linha.visibilidade !== visibilidade) esconderTarefas(db, linha.id);
    auditar(db, `${linha.tipo}-atualizado`, usuario.id, vinculo.escritorio_id, { registroId: linha.id, visibilidade });
    registrarEvento(db, membro, {
      modulo: linha.tipo,
      acao: 'atualizado',
      registroId: linha.id,
      titulo: textos.titulo,
    });
    return formatar(obter(db, membro, tipo, id));
  });

export const concederAcessoRegistro = (db: Banco, token: string, corpo: Corpo): ConcessaoRegistro =>
  transacao(db, () => {
    const membro = exigirGestor(db, token);
    const { usuario, vinculo } = membro;
    const { ler, editar } = corpo;
    const { id: registroId, tipo, titulo } = obter(db, membro, corpo.tipo, corpo.registroId);
    const usuarioId = comoTexto(corpo.usuarioId);
    if (!vinculoEm(db, usuarioId, vinculo.escritorio_id)) erro('Colaborador não encontrado neste escritório', 404);
    if (typeof ler !== 'boolean' || typeof editar !== 'boolean' || (editar && !ler)) erro('Permissões inválidas');
    if (ler) {
      db.prepare(
        `INSERT OR REPLACE INTO permissoes_registros
         (registro_id, usuario_id, pode_ler, pode_editar, concedido_por, atualizado_em) VALUES (?, ?, 1, ?, ?, ?)`,
      ).run(registroId, usuarioId, Number(editar), usuario.id, agoraIso());
    } else {
      db.prepare('DELETE FROM permissoes_registros WHERE registro_id = ? AND usuario_id = ?').run(
        registroId,
        usuarioId,
      );
    }
    const acao = ler ? 'acesso-registro-concedido' : 'acesso-registro-revogado';
    auditar(db, acao, usuario.id, vinculo.escritorio_id, { registroId, usuarioId, edicao: editar });
    // The lists that are open at that moment take it in.
    registrarEvento(db, membro, { modulo: tipo, acao: 'acesso-alterado', registroId, titulo });
    return { registroId, usuarioId, ler, editar };
  });
