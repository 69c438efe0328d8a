/*
 * Creates, changes and shows the records of an office. Each operation first establishes the
 * caller's membership and right to the module; detail and update then fetch the row through
 * `obter`, which also says what the caller may do with it. Writes run in one transaction together
 * with their audit entry and event, and an update also carries a changed lawsuit number over to
 * the monitor's items. `formatar` turns rows into the shape that callers receive.
 */
import { randomUUID } from 'node:crypto';
import { limpar } from '../../contracts/modulos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { RegistroEscritorio, Visibilidade } from '../../shared/server/registros.js';
import { comoRegistro, comoTexto, registroDoJson, somenteDigitos } from '../../shared/texto.js';
import { auditar, registrarEvento } from '../atividade/atividade.js';
import { exigirModulo, exigirVinculo, gestor } from '../contas/sessoes.js';
import { numeroRegistro } from '../monitor/alvos.js';
import { esconderTarefas, renumerarItens } from '../monitor/tarefa-de-triagem.js';
import { type Banco, transacao } from '../transacao.js';
import { conferirTipo, type LinhaDeRegistro, obter } from './visibilidade.js';

/** Lawsuits, clients and documents of an office. */

type Corpo = Readonly<Record<string, unknown>>;

/**
 * Needs a row selected with `pode_editar`, which depends on who asks. A row read straight from the
 * table has no such column and would come out as not editable.
 */
export function formatar(linha: LinhaDeRegistro): RegistroEscritorio {
  // One record whose fields can't be read must not take all others from the office.
  const conteudo = (registroDoJson(linha.conteudo) as Record<string, string> | undefined) ?? null;
  // A copy, which has an `origem`, shows its fields in `conteudo` alone and has empty `dados`.
  // Other records have them in both.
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

export function detalheRegistro(db: Banco, token: string, tipo: string, id: string): RegistroEscritorio {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, conferirTipo(tipo), 'visualizar');
  const linha = obter(db, membro, tipo, id);
  // `obter` also returns rows of the office that the caller may not read. The message and status
  // are those of a missing record, so the answer doesn't reveal that this one exists.
  return linha.pode_ler ? formatar(linha) : erro('Isto não existe mais, ou você não tem acesso', 404);
}

function lerVisibilidade(valor: unknown): Visibilidade {
  // Only an absent value falls back to the whole office. Any other text is refused, so a mistyped
  // `restrito` can't open a record to everybody.
  const texto = valor === undefined ? 'escritorio' : comoTexto(valor);
  return texto === 'escritorio' || texto === 'restrito' ? texto : erro('Escolha quem vê');
}

function lerTextos(titulo: unknown, descricao: unknown): { titulo: string; descricao: string } {
  // Trimmed before measuring: a title of one letter between spaces has length 1 and is refused.
  // The trimmed texts are the ones stored.
  const textos = { titulo: comoTexto(titulo).trim(), descricao: comoTexto(descricao).trim() };
  const aceitos = textos.titulo.length >= 2 && textos.titulo.length <= 180 && textos.descricao.length <= 8_000;
  return aceitos ? textos : erro('Dê um título, de 2 a 180 caracteres');
}

export const criarRegistro = (db: Banco, token: string, tipo: string, corpo: Corpo) =>
  transacao(db, () => {
    const conhecido = conferirTipo(tipo);
    const membro = exigirVinculo(db, token);
    const { usuario, vinculo } = membro;
    exigirModulo(vinculo, conhecido, 'editar');
    const textos = lerTextos(corpo.titulo, corpo.descricao);
    const visibilidade = lerVisibilidade(corpo.visibilidade);
    // Checked apart from the right to edit: a member who may create records still can't create a
    // restricted one.
    if (visibilidade === 'restrito' && !gestor(vinculo)) erro('Só o gerente escolhe quem vê', 403);
    // What is stored is what `limpar` returns for this kind, not the `dados` as they were sent.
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

/** What people call a lawsuit by, which may be an agency's number or an old one, and none of a court. */
const numeroEscrito = (linha: Pick<LinhaDeRegistro, 'conteudo'>): string =>
  numeroRegistro(linha) || comoTexto(registroDoJson(linha.conteudo)?.numeroCNJ).trim();

/**
 * A body with any other field is refused whole, so nobody believes that a change to, say, `origem`
 * was saved.
 */
const CAMPOS_EDITAVEIS = ['titulo', 'descricao', 'visibilidade', 'dados'];

export const atualizarRegistro = (db: Banco, token: string, tipo: string, id: string, corpo: Corpo) =>
  transacao(db, () => {
    const membro = exigirVinculo(db, token);
    const { usuario, vinculo } = membro;
    exigirModulo(vinculo, conferirTipo(tipo), 'editar');
    const linha = obter(db, membro, tipo, id);
    // The order of refusals matters: who can't read gets a 404, who can only read a 403, and only
    // someone who may edit learns that the record is a copy.
    if (!linha.pode_ler) erro('Isto não existe mais, ou você não tem acesso', 404);
    if (!linha.pode_editar) erro('Peça ao gerente do escritório que deixe você alterar isto', 403);
    if (linha.origem) {
      erro('As cópias não mudam. Cadastre de novo o que ainda vale', 409);
    }
    if (!comoRegistro(corpo) || Object.keys(corpo).some((campo) => !CAMPOS_EDITAVEIS.includes(campo))) {
      erro('Confira os campos');
    }
    // Defaults apply to absent fields only, so a partial change keeps the rest. The stored texts
    // go through the same limits again.
    const { titulo = linha.titulo, descricao = linha.descricao } = corpo;
    const textos = lerTextos(titulo, descricao);
    const visibilidade = corpo.visibilidade === undefined ? linha.visibilidade : lerVisibilidade(corpo.visibilidade);
    // Compared with the stored value, so an author who isn't a manager may send back the present
    // visibility but not another.
    if (visibilidade !== linha.visibilidade && !gestor(vinculo)) {
      erro('Só o gerente muda quem vê', 403);
    }
    // Without `dados` the stored text is written back as it is, neither parsed nor cleaned again.
    const conteudo =
      corpo.dados === undefined
        ? linha.conteudo
        : JSON.stringify(limpar({ ...textos, dados: corpo.dados }, linha.tipo).dados);
    db.prepare(
      `UPDATE registros SET titulo = ?, descricao = ?, visibilidade = ?, conteudo = ?, atualizado_em = ? WHERE id = ?`,
    ).run(textos.titulo, textos.descricao, visibilidade, conteudo, agoraIso(), linha.id);
    const escrito = numeroEscrito({ conteudo });
    // `linha` was read before the update and still holds the old number. Both go through
    // `somenteDigitos`, so the same digits written with other punctuation are no change.
    const [antes, numero] = [numeroEscrito(linha), escrito].map(somenteDigitos) as [string, string];
    const restrito = visibilidade === 'restrito';
    // Without an old number there is nothing to find items by. The new number is passed on as it
    // was written, not as it was compared.
    if (linha.tipo === 'processos' && antes && antes !== numero) {
      renumerarItens(db, linha.id, antes, escrito, restrito);
    }
    // Runs when the record becomes restricted, or when its number changes while it is restricted.
    // A restricted record that keeps its number, or one open to the office, is skipped. It takes
    // the new number, so it comes after the renumbering.
    if (restrito && (linha.visibilidade !== visibilidade || antes !== numero)) esconderTarefas(db, linha.id, numero);
    auditar(db, `${linha.tipo}-atualizado`, usuario.id, vinculo.escritorio_id, { registroId: linha.id, visibilidade });
    registrarEvento(db, membro, {
      modulo: linha.tipo,
      acao: 'atualizado',
      registroId: linha.id,
      titulo: textos.titulo,
    });
    // Read again, so that the answer has the new `atualizado_em` and the rights that hold after
    // the change.
    return formatar(obter(db, membro, tipo, id));
  });
