/*
 * Validates and stores the offices and their memberships inside the administrative state. Each
 * save reads and checks all its input first and touches the stored records last, so a thrown
 * refusal cannot leave a half-made change. Existing records are changed in place and keep their
 * identity. Nothing here writes the state out, so persisting it is up to the caller.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { lerEmail } from '../../http/seguranca.js';
import { agoraIso } from '../../shared/datas.js';
import { cnpjValido, cpfValido, documentoLimpo } from '../../shared/identificadores.js';
import { ESTADOS_DO_ESCRITORIO, type Escritorio } from '../../shared/server/administracao.js';
import { PADRAO_COLABORADOR, PERFIS, type Permissao, permissoesValidas } from '../../shared/server/permissoes.js';
import { comoRegistro, emailComparavel } from '../../shared/texto.js';
import type { ContaOperacional, EstadoAdministrativo, Vinculo } from '../estado.js';

/** Offices and who belongs to them. A refused change leaves everything as it was. */

export function iniciar(estado: EstadoAdministrativo): void {
  // Creates the section only when it is absent. The other functions read its lists directly, so
  // this has to run before them.
  estado.comercial ??= { escritorios: [], vinculos: [] };
  const { escritorios, vinculos } = estado.comercial;
  if (!Array.isArray(escritorios) || !Array.isArray(vinculos)) throw new Error('Dados comerciais inválidos');
}

/**
 * The length is measured before trimming, so surrounding spaces count towards the limit.
 */
function campo(valor: unknown, maximo = 160): string {
  return typeof valor === 'string' && valor.length <= maximo ? valor.trim() : erro('Campo inválido');
}

const lerPermissoes = (lista: unknown): Permissao[] => permissoesValidas(lista) ?? erro('Confira as permissões');

/** A CPF or CNPJ without its separators, however it was typed. */
export function documentos(valor: unknown): string {
  // A missing value becomes empty text and is asked for as a document, instead of being refused as
  // an invalid field.
  const limpo = documentoLimpo(campo(valor ?? '', 22));
  if (limpo.length !== 11 && limpo.length !== 14) erro('Informe o CPF ou o CNPJ');
  // Repeated digits such as 111.111.111-11 satisfy the CPF check-digit arithmetic, so they are
  // refused before it.
  if (new Set(limpo).size === 1) erro('Este CPF ou CNPJ não existe. Confira os números');
  if (limpo.length === 11) return cpfValido(limpo) ? limpo : erro('Este CPF não existe. Confira os números');
  return cnpjValido(limpo) ? limpo : erro('Este CNPJ não existe. Confira os números');
}

export const escritorio = ({ comercial }: EstadoAdministrativo, id: unknown): Escritorio =>
  comercial.escritorios.find((outro) => outro.id === id) ?? erro('Este escritório não existe mais', 404);

export function salvarEscritorio(estado: EstadoAdministrativo, dados: unknown, id?: string): Escritorio {
  const atual = id === undefined ? undefined : escritorio(estado, id);
  const corpo = comoRegistro(dados) ?? erro('Confira os dados do escritório');
  // Collected in a separate object, because any of these reads may throw and the stored office
  // must not be touched until all have passed.
  const campos = {
    nome: campo(corpo.nome),
    responsavel: campo(corpo.responsavel, 130),
    documento: documentos(corpo.documento),
    email: lerEmail(corpo.email),
    status: ESTADOS_DO_ESCRITORIO.find((conhecido) => conhecido === corpo.status) ?? erro('Escolha a situação'),
  };
  if (campos.nome.length < 3 || campos.responsavel.length < 3) erro('Informe o nome do escritório e o responsável');
  const { escritorios } = estado.comercial;
  // The office being edited is left out of the comparison, or it could never be saved again with
  // its own document.
  if (escritorios.some((outro) => outro !== atual && outro.documento === campos.documento)) {
    erro('Já existe um escritório com este CPF ou CNPJ', 409);
  }
  const agora = agoraIso();
  // The id and criadoEm survive because campos holds neither of them.
  if (atual) return Object.assign(atual, campos, { atualizadoEm: agora });
  const novo = { id: randomUUID(), ...campos, criadoEm: agora, atualizadoEm: agora };
  escritorios.push(novo);
  return novo;
}

/** Creates a membership, or changes the one of the id: its office and its e-mail stay for good. */
export function salvarVinculo(estado: EstadoAdministrativo, dados: unknown, id?: string): Vinculo {
  const { vinculos } = estado.comercial;
  const atual = id === undefined ? undefined : vinculos.find((outro) => outro.id === id);
  if (id !== undefined && !atual) erro('Esta pessoa não está mais no escritório', 404);
  const corpo = comoRegistro(dados) ?? erro('Confira os dados do colaborador');
  // These defaults apply only to undefined: an edit may omit office and e-mail, but an explicit
  // null counts as an attempt to change them.
  const { escritorioId = atual?.escritorioId, email: endereco = atual?.email, ativo } = corpo;
  if (atual && (escritorioId !== atual.escritorioId || emailComparavel(endereco) !== atual.email)) {
    erro('O escritório e o e-mail não mudam. Inclua a pessoa de novo', 409);
  }
  const doEscritorio = escritorio(estado, escritorioId);
  const email = lerEmail(endereco);
  const nome = campo(corpo.nome, 120);
  if (nome.length < 3) erro('Informe o nome');
  const pedido = corpo.perfil ?? atual?.perfil ?? 'colaborador';
  const perfil = PERFIS.find((conhecido) => conhecido === pedido) ?? erro('Escolha o perfil');
  if (typeof ativo !== 'boolean') erro('Diga se a pessoa continua no escritório');
  // Leaves out the membership being edited, so an active one does not conflict with itself.
  const doMesmoEmail = vinculos.filter((outro) => outro !== atual && outro.email === email);
  // These two rules bind active memberships only, so somebody can still be deactivated in an
  // office that is closed.
  if (ativo) {
    if (doEscritorio.status !== 'ativo') erro('O escritório está fechado: ninguém é incluído nele', 409);
    if (doMesmoEmail.some((outro) => outro.ativo)) erro('Esta pessoa já está num escritório', 409);
  }
  // An inactive membership blocks a new one too: a person returning to the same office is
  // reactivated by editing the old record, not by adding a second.
  if (!atual && doMesmoEmail.some((outro) => outro.escritorioId === doEscritorio.id)) {
    erro('Esta pessoa já esteve no escritório', 409);
  }
  const permissoes = corpo.permissoes === undefined ? undefined : lerPermissoes(corpo.permissoes);
  const agora = agoraIso();
  // Object.assign skips an undefined source, so an edit that sends no permissions keeps the
  // current ones, while an empty list, if accepted, replaces them.
  if (atual) return Object.assign(atual, { nome, perfil, ativo, atualizadoEm: agora }, permissoes && { permissoes });
  // The default permissions are copied, so that the memberships do not share one array with the
  // constant.
  const novo: Vinculo = {
    id: randomUUID(),
    escritorioId: doEscritorio.id,
    email,
    nome,
    perfil,
    ativo,
    permissoes: permissoes ?? [...PADRAO_COLABORADOR],
    ultimoAcessoEm: null,
    ativadoEm: null,
    criadoEm: agora,
    atualizadoEm: agora,
  };
  vinculos.push(novo);
  return novo;
}

/** Binds a membership to the account that works through it from now on. */
export function vincularConta(vinculo: Vinculo, conta: ContaOperacional): void {
  // The link is written on both sides, membership and account, and the two must agree.
  vinculo.ativadoPor = conta.id;
  vinculo.ativadoEm = agoraIso();
  conta.vinculoId = vinculo.id;
}

/** Ends a membership; its place in the office stays taken. */
export function revogar({ comercial }: EstadoAdministrativo, id: string): Vinculo {
  const vinculo =
    comercial.vinculos.find((outro) => outro.id === id) ?? erro('Esta pessoa não está mais no escritório', 404);
  // The record is kept rather than removed, since salvarVinculo looks for it when the same e-mail
  // is added to that office again.
  return Object.assign(vinculo, { ativo: false, ativadoPor: null });
}
