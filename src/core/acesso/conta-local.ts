import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { gravarJson, lerJson } from '../../disk/json.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import { comoRegistro, emailComparavel } from '../../shared/texto.js';

interface ContaLocal {
  email: string;
  salt: string;
  hash: string;
}

const NOME_ARQUIVO = 'acesso-local.json';
const FALHAS_ATE_BLOQUEAR = 5;
const BLOQUEIO_MS = 60_000;

/**
 * By the e-mail as typed, so that a mistyped address never locks the owner's. The moments are those of the process: a
 * clock that is set back must not lengthen the minute.
 */
const tentativas = new Map<string, { falhas: number; bloqueadoAte: number }>();

const arquivoDe = (pasta: string): string => join(pasta, NOME_ARQUIVO);

export function status(pasta: string): { inicializado: boolean; email: string } {
  const inicializado = existsSync(arquivoDe(pasta));
  try {
    return { inicializado, email: emailComparavel(lerConta(pasta)?.email) };
  } catch {
    return { inicializado, email: '' };
  }
}

export function criar(pasta: string, senha: unknown, email: string): true {
  if (existsSync(arquivoDe(pasta))) throw new Error('A conta deste computador já existe. Entre com ela');
  if (!senhaAceita(senha)) throw new Error('Escolha uma senha de 8 a 256 caracteres');
  // Written whole or not at all: half an account would lock its owner out for good.
  gravar(pasta, { email, ...protegida(senha) });
  return true;
}

export function autenticar(pasta: string, email: unknown, senha: unknown): true {
  const digitado = emailComparavel(email);
  const { falhas, bloqueadoAte } = tentativas.get(digitado) ?? { falhas: 0, bloqueadoAte: 0 };
  if (bloqueadoAte > performance.now()) throw recusaDe('senha', 'Muitas tentativas. Espere um minuto');

  const conta = lerConta(pasta);
  if (!conta) throw new Error('Crie primeiro a conta deste computador');
  if (digitado === emailComparavel(conta.email) && senhaConfere(conta, senha)) {
    tentativas.delete(digitado);
    return true;
  }

  const bloquear = falhas + 1 === FALHAS_ATE_BLOQUEAR;
  tentativas.set(digitado, {
    falhas: bloquear ? 0 : falhas + 1,
    bloqueadoAte: bloquear ? performance.now() + BLOQUEIO_MS : 0,
  });
  throw recusaDe('senha', 'E-mail ou senha incorretos');
}

export function alterarSenha(pasta: string, email: string, atual: unknown, nova: unknown): true {
  if (!senhaAceita(nova)) throw new Error('A nova senha tem de 8 a 256 caracteres');
  autenticar(pasta, email, atual);
  gravar(pasta, { ...lerConta(pasta), ...protegida(nova) });
  return true;
}

const senhaAceita = (senha: unknown): senha is string =>
  typeof senha === 'string' && senha.length >= 8 && senha.length <= 256;

function senhaConfere({ salt, hash }: ContaLocal, senha: unknown): boolean {
  if (typeof senha !== 'string' || senha.length >= 512) return false;
  const esperado = Buffer.from(hash, 'hex');
  const recebido = derivar(senha, salt);
  return recebido.length === esperado.length && timingSafeEqual(recebido, esperado);
}

/** What the account file keeps in place of a password, under a salt of its own. */
function protegida(senha: string) {
  const salt = randomBytes(32).toString('hex');
  return { salt, hash: derivar(senha, salt).toString('hex'), algoritmo: 'scrypt-N32768' };
}

/** These parameters need 32 MiB and a little more, just over what Node allows by itself. */
const derivar = (senha: string, salt: string): Buffer =>
  scryptSync(senha, Buffer.from(salt, 'hex'), 64, { N: 32768, r: 8, p: 1, maxmem: 128 * 1024 * 1024 });

/** Fails, with the way out, where there is an account that can't be read. */
export const exigirLegivel = (pasta: string): void => void lerConta(pasta);

function lerConta(pasta: string): ContaLocal | undefined {
  const conteudo = lerOuDanificada(pasta);
  if (conteudo === undefined) return undefined;
  const conta = comoRegistro(conteudo);
  const { email, salt, hash } = conta ?? {};
  if (typeof email !== 'string' || typeof salt !== 'string' || typeof hash !== 'string') {
    throw danificada(pasta);
  }
  return { ...conta, email, salt, hash };
}

function lerOuDanificada(pasta: string): unknown {
  try {
    return lerJson(arquivoDe(pasta));
  } catch (erro) {
    // A disk that can't be read today says so itself.
    throw (erro as NodeJS.ErrnoException).code ? erro : danificada(pasta);
  }
}

/** Nobody gets in by damaging a file: who may delete it may also read the data beside it. */
const danificada = (pasta: string): Error =>
  new Error(
    `O arquivo da conta deste computador está danificado. Os dados do escritório continuam guardados. Para criar uma senha nova, feche o Vestorin, apague o arquivo ${arquivoDe(pasta)} e abra de novo.`,
  );

const gravar = (pasta: string, conta: object): void => gravarJson(arquivoDe(pasta), conta, { modo: 0o600 });
