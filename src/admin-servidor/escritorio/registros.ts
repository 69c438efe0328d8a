/*
 * Reads, creates, changes and shares an office's records inside the administrative state it is
 * handed. Requests pass through a membership check, then the permission for the kind, then the
 * rule for the single record; erro ends a refused request before the record is touched.
 * Registration and update reuse dados for the first two checks. Records are handed on as the
 * stored objects, except in comoVisto, so changing one changes the state, and nothing here calls a
 * save.
 */
import { randomUUID } from 'node:crypto';
import { limpar } from '../../contracts/modulos.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { Acao } from '../../shared/server/permissoes.js';
import {
  type ConcessaoRegistro,
  type RegistroEscritorio,
  TIPOS_DE_REGISTRO,
  type TipoDeRegistro,
} from '../../shared/server/registros.js';
import { comoTexto, somenteDigitos } from '../../shared/texto.js';
import type { ContaOperacional, EstadoAdministrativo, RegistroLocal } from '../estado.js';
import { registrarEvento } from './atividade.js';
import { exigirGerente } from './equipe.js';
import { esconderNumero, renumerar } from './itens.js';
import { exigirMembro, gerente, type MembroLocal, membroAtivo, permitido } from './membros.js';

/**
 * Lawsuits, clients and documents of an office. Unlike on the central server, whoever may change a kind may change every
 * record of it that isn't restricted.
 */

type Corpo = Readonly<Record<string, unknown>>;

/**
 * Gives back the list's own literal, so the result can index operacional without an arbitrary key
 * from a request.
 */
const tipoConhecido = (tipo: unknown): TipoDeRegistro | undefined =>
  TIPOS_DE_REGISTRO.find((conhecido) => conhecido === tipo);

function podeRegistro(
  membro: MembroLocal,
  tipo: TipoDeRegistro,
  registro: RegistroLocal,
  acao: Extract<Acao, 'visualizar' | 'editar'>,
): boolean {
  // The permission for the kind comes first and binds managers and authors too; nothing below can
  // widen it.
  if (!permitido(membro, tipo, acao)) return false;
  if (gerente(membro) || registro.visibilidade !== 'restrito' || registro.criadoPor === membro.usuario.id) return true;
  const acesso = registro.acessos?.find(({ usuarioId }) => usuarioId === membro.usuario.id);
  // Without an entry the answer is false: being restricted means closed until somebody is let in.
  return acao === 'editar' ? acesso?.editar === true : acesso?.ler === true;
}

/**
 * The array is new but its records are the stored ones: change them here, but push to
 * operacional[tipo].
 */
const doEscritorio = ({ operacional }: EstadoAdministrativo, { escritorio }: MembroLocal, tipo: TipoDeRegistro) =>
  operacional[tipo].filter(({ escritorioId }) => escritorioId === escritorio.id);

/** The records of a kind that somebody may read, oldest first, and his membership. */
export function dados(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  pedido: string,
): { membro: MembroLocal; tipo: TipoDeRegistro; registros: RegistroLocal[] } {
  const tipo = tipoConhecido(pedido) ?? erro('Tipo de registro inválido');
  const membro = exigirMembro(estado, conta);
  if (!permitido(membro, tipo, 'visualizar')) erro(`Seu perfil não permite consultar ${tipo}`, 403);
  const registros = doEscritorio(estado, membro, tipo);
  return { membro, tipo, registros: registros.filter((um) => podeRegistro(membro, tipo, um, 'visualizar')) };
}

/**
 * Searches only what the caller may read, so a hidden record and a missing one give the same 404.
 */
export const detalharDado = (
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  tipo: string,
  id: string,
): RegistroLocal =>
  dados(estado, conta, tipo).registros.find((registro) => registro.id === id) ??
  erro('Isto não existe mais, ou você não tem acesso', 404);

/** Makes of records what a member gets: whether he may change each. Who else was let in is for managers. */
export function comoVisto(estado: EstadoAdministrativo, conta: ContaOperacional, tipo: TipoDeRegistro) {
  const membro = exigirMembro(estado, conta);
  return (guardado: RegistroLocal): RegistroEscritorio => {
    const { acessos: _acessos, ...registro } = guardado;
    // Asks about the stored record: without its acessos, a restricted one would seem closed to a
    // member who was granted editing.
    return { ...registro, podeEditar: podeRegistro(membro, tipo, guardado, 'editar') };
  };
}

const TITULO = { minimo: 2, maximo: 180 };
const MAIOR_DESCRICAO = 8_000;
const tituloAceito = ({ length }: string): boolean => length >= TITULO.minimo && length <= TITULO.maximo;

export function registrarDado(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  pedido: string,
  corpo: Corpo,
): RegistroLocal {
  // Runs for its checks: whoever may not view a kind can't register in it either.
  const { membro, tipo } = dados(estado, conta, pedido);
  if (!permitido(membro, tipo, 'editar')) erro('Peça ao gerente do escritório que deixe você cadastrar', 403);
  const titulo = comoTexto(corpo.titulo).trim();
  const descricao = comoTexto(corpo.descricao).trim();
  if (!tituloAceito(titulo)) erro('Dê um título, de 2 a 180 caracteres');
  if (descricao.length > MAIOR_DESCRICAO) erro('A descrição é longa demais');
  // Any value other than 'restrito' opens the record to the office, whereas atualizarDado refuses
  // unknown values.
  const restrito = corpo.visibilidade === 'restrito';
  if (restrito && !gerente(membro)) erro('Só o gerente escolhe quem vê', 403);
  const campos = limpar({ titulo, descricao, dados: corpo.dados || {} }, tipo).dados;
  const registro: RegistroLocal = {
    id: randomUUID(),
    escritorioId: membro.escritorio.id,
    titulo,
    descricao,
    conteudo: campos,
    dados: campos,
    visibilidade: restrito ? 'restrito' : 'escritorio',
    acessos: [],
    criadoPor: conta.id,
    criadoEm: agoraIso(),
  };
  estado.operacional[tipo].push(registro);
  return registro;
}

export function atualizarDado(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  pedido: string,
  id: string,
  corpo: Corpo,
): RegistroLocal {
  const { membro, tipo } = dados(estado, conta, pedido);
  // Searches the whole office, as the right to edit is checked next; a missing id gets the same
  // 403.
  const registro = doEscritorio(estado, membro, tipo).find((outro) => outro.id === id);
  if (!registro || !podeRegistro(membro, tipo, registro, 'editar'))
    erro('Peça ao gerente do escritório que deixe você alterar isto', 403);
  if (registro.origem) {
    erro('As cópias não mudam. Cadastre de novo o que ainda vale', 409);
  }
  // Only an absent or null field keeps the old text: an empty descricao clears it, while an empty
  // titulo fails the length check.
  const titulo = comoTexto(corpo.titulo ?? registro.titulo).trim();
  const descricao = comoTexto(corpo.descricao ?? registro.descricao).trim();
  if (!tituloAceito(titulo) || descricao.length > MAIOR_DESCRICAO) erro('Dados inválidos');
  // Fields that are sent replace the whole stored set; nothing is merged.
  const campos =
    corpo.dados === undefined ? registro.dados : limpar({ titulo, descricao, dados: corpo.dados }, tipo).dados;
  // Merely sending visibilidade takes a manager, even with the value unchanged. The default covers
  // undefined only, so null is refused.
  const { visibilidade = registro.visibilidade } = corpo;
  if (corpo.visibilidade !== undefined && !gerente(membro)) erro('Só o gerente muda quem vê', 403);
  if (visibilidade !== 'escritorio' && visibilidade !== 'restrito') erro('Escolha quem vê');
  const escrito = comoTexto(campos?.numeroCNJ).trim();
  // Both numbers go through somenteDigitos, so spellings it makes equal count as no change.
  const [antes, numero] = [registro.dados?.numeroCNJ, escrito].map(somenteDigitos) as [string, string];
  const restrito = visibilidade === 'restrito';
  // This and the next step must precede the assignment below, which overwrites the old number and
  // visibility they depend on. A first number has no antes and skips renumerar.
  if (tipo === 'processos' && antes && antes !== numero) renumerar(estado, registro, antes, escrito, restrito);
  // Going from 'escritorio' to 'restrito' with the same number runs only this step; a restricted
  // lawsuit that swaps one number for another runs both.
  if (restrito && (registro.visibilidade !== visibilidade || antes !== numero)) esconderNumero(estado, id, numero);
  // The acessos stay as they are, so a record that is opened and later restricted again gets its
  // earlier grants back.
  return Object.assign(registro, {
    titulo,
    descricao,
    conteudo: campos,
    dados: campos,
    visibilidade,
    atualizadoEm: agoraIso(),
  });
}

export function concederRegistro(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  corpo: Corpo,
): ConcessaoRegistro {
  const membro = exigirGerente(estado, conta);
  const tipo = tipoConhecido(corpo.tipo);
  const { registroId } = corpo;
  if (!tipo || typeof registroId !== 'string') erro('Registro inválido');
  const registro = doEscritorio(estado, membro, tipo).find(({ id }) => id === registroId);
  const colega = estado.operacional.usuarios.find(({ id }) => id === corpo.usuarioId);
  // A colleague without an active membership yields undefined, which never equals the office's id.
  const escritorioDoColega = colega && membroAtivo(estado, colega)?.escritorio.id;
  if (!registro || !colega || escritorioDoColega !== membro.escritorio.id) {
    erro('Escolha alguém do escritório', 403);
  }
  // The lists that are open at that moment take it in.
  registrarEvento(estado, conta, { modulo: tipo, acao: 'acesso-alterado', registroId, titulo: registro.titulo });
  const usuarioId = colega.id;
  const ler = corpo.ler === true;
  // Editing needs reading: ler false with editar true is stored as both false.
  const editar = ler && corpo.editar === true;
  // Dropping the old entry keeps one per person; podeRegistro takes the first it finds, so a
  // leftover would outrank the new one.
  registro.acessos = (registro.acessos ?? []).filter((acesso) => acesso.usuarioId !== usuarioId);
  // That somebody was kept out is remembered too: opening all copies to him must not take it back.
  registro.acessos.push({ usuarioId, ler, editar });
  return { registroId, usuarioId, ler, editar };
}
