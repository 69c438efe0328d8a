/*
 * Registers accounts, checks logins and tells an account what it may currently do. Accounts live
 * in the state's operational section, which has to be begun before anything else here reads it.
 * Membership is looked up anew for each status, so a change made by a manager shows without a new
 * login.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { conferirSenha, hashSenha, lerEmail, lerSenha, SENHA_DE_NINGUEM } from '../../http/seguranca.js';
import type { SessaoOperacional } from '../../shared/acesso.js';
import { agoraIso } from '../../shared/datas.js';
import { PADRAO_COLABORADOR } from '../../shared/server/permissoes.js';
import { TIPOS_DE_REGISTRO } from '../../shared/server/registros.js';
import { comoTexto, emailComparavel } from '../../shared/texto.js';
import type { ContaOperacional, EstadoAdministrativo } from '../estado.js';
import { membroAtivo } from './membros.js';

/** Accounts of people who work in an office. An account alone reaches nothing: a manager makes it a member. */

type Corpo = Readonly<Record<string, unknown>>;

/**
 * Begins the section where there is none. Lists that aren't arrays raise an error, since the rest
 * of the code searches and extends them without checking.
 */
export function iniciar(estado: EstadoAdministrativo): void {
  estado.operacional ??= { usuarios: [], processos: [], clientes: [], documentos: [] };
  const listas = ['usuarios', ...TIPOS_DE_REGISTRO] as const;
  if (!listas.every((nome) => Array.isArray(estado.operacional[nome]))) throw new Error('Dados operacionais inválidos');
}

/**
 * Picks the fields one by one because the stored account also holds what was derived from the
 * password.
 */
const contaPublica = ({ id, nome, email, criadoEm }: ContaOperacional) => ({ id, nome, email, criadoEm });

/**
 * Both sides are brought to NFC, so an accented letter typed as one character matches the same
 * letter written as a base letter with a combining accent.
 */
export const contaDoEmail = ({ operacional }: EstadoAdministrativo, email: unknown): ContaOperacional | undefined =>
  operacional.usuarios.find((conta) => conta.email.normalize('NFC') === emailComparavel(email).normalize('NFC'));

/** What can be an account: whatever can't is refused before anything is counted or derived. */
export function lerNovaConta(corpo: Corpo): Record<'email' | 'nome' | 'senha', string> {
  const email = lerEmail(corpo.email);
  const nome = comoTexto(corpo.nome).trim();
  // Counted after trimming, so spaces can't make up the three characters.
  if (nome.length < 3 || nome.length > 120) erro('Informe o nome');
  return { email, nome, senha: lerSenha(corpo.senha) };
}

export async function registrar(estado: EstadoAdministrativo, corpo: Corpo) {
  const { email, nome, senha: digitada } = lerNovaConta(corpo);
  // Reads the state at each call, which is why it can be asked again after the wait.
  const exigirLivre = () => contaDoEmail(estado, email) && erro('Já existe uma conta com este e-mail', 409);
  exigirLivre();
  const senha = await hashSenha(digitada);
  // Somebody else may have registered it while the password was being derived.
  exigirLivre();
  const conta: ContaOperacional = { id: randomUUID(), email, nome, ...senha, criadoEm: agoraIso() };
  estado.operacional.usuarios.push(conta);
  return contaPublica(conta);
}

/**
 * An unknown e-mail is still checked, against a placeholder, and then refused for want of an
 * account. It gets the same 401 and the same text as a wrong password.
 */
export async function login(estado: EstadoAdministrativo, corpo: Corpo): Promise<ContaOperacional> {
  const conta = contaDoEmail(estado, lerEmail(corpo.email));
  const confere = await conferirSenha(corpo.senha, conta ?? SENHA_DE_NINGUEM);
  return conta && confere ? conta : erro('E-mail ou senha incorretos', 401);
}

/**
 * Without a membership the office and the profile are null and the permissions empty. A member
 * without a list of his own gets the default; an empty list stays empty, because `??` replaces
 * only null and undefined.
 */
export function status(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
): Omit<SessaoOperacional, 'autenticado' | 'modoCentral'> {
  const membro = membroAtivo(estado, conta);
  return {
    usuario: contaPublica(conta),
    ativado: membro !== null,
    escritorio: membro && { id: membro.escritorio.id, nome: membro.escritorio.nome },
    perfil: membro?.vinculo.perfil ?? null,
    permissoes: membro ? (membro.vinculo.permissoes ?? PADRAO_COLABORADOR) : [],
    ...(!membro && impedimentoDe(estado, conta)),
  };
}

/** Why a former member waits in vain. */
function impedimentoDe(
  { comercial }: EstadoAdministrativo,
  conta: ContaOperacional,
): Pick<SessaoOperacional, 'impedimento'> {
  const vinculos = comercial.vinculos.filter(({ email }) => email === conta.email);
  // Someone who never had a membership gets no reason at all.
  if (!vinculos.length) return {};
  // One active membership among several is enough for `suspenso`: it is still there but doesn't
  // count at the moment. With none active it is `encerrado`.
  return { impedimento: vinculos.some(({ ativo }) => ativo) ? 'suspenso' : 'encerrado' };
}
