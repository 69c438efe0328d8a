/*
 * Tries the handlers for signing in, signing out and changing the password, with the account and
 * the remembered login kept in a test folder and the office server mocked. The handlers get the
 * same `configuracao`, `sessao` and `aoSair` that the tests hold, so a test changes the situation
 * by writing to those objects and reads the session from them. Whether a login is still remembered
 * is seen by starting again: the session is cleared and the saved login tried against the account.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { ClienteOperacional } from '../../client/cliente-operacional.js';
import { campoRecusado } from '../../shared/recusa-de-campo.js';
import { mensagemDe } from '../../shared/texto.js';
import { entrarComAcessoSalvo } from './acesso-salvo.js';
import { atendentesDeAcesso } from './atendentes.js';
import { type Credenciais, criar } from './credenciais-seguras.js';
import type { SessaoLocal } from './sessao.js';

const EMAIL = 'ana@escritorio.example';
const SENHA = 'segredo da Ana';
const pedido = { janela: undefined };

let pasta: string;
let configuracao: { centralUrl?: string; adminUrl?: string; emailProprietario?: string; modoHomologacao: boolean };
let sessao: SessaoLocal;
/**
 * Whether encryption is available just now; the credential store asks through a function, so a
 * test can switch it midway.
 */
let protegido: boolean;
let credenciais: Credenciais;
let operacional: ClienteOperacional;
let aoSair: (() => unknown)[];
const esquecerCopias = vi.fn();
const abrirEscritorioLocal = vi.fn(async (): Promise<unknown> => undefined);
let acesso: ReturnType<typeof atendentesDeAcesso>;
let avisar: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  pasta = novaPasta();
  configuracao = { emailProprietario: EMAIL, modoHomologacao: false };
  sessao = { ativa: false };
  protegido = true;
  // `cifrar` only turns the text into bytes and `String` turns them back, so a saved login can be
  // read again without the system's encryption.
  credenciais = criar({
    pasta,
    protecao: { disponivel: () => protegido, cifrar: (texto) => Buffer.from(texto), decifrar: String },
    plataforma: 'win32',
  });
  // Signing out of the server fails here, so a local sign-in that succeeds shows it doesn't depend
  // on that answer.
  operacional = {
    modoCentral: () => Boolean(configuracao.centralUrl),
    sair: vi.fn(async () => {
      throw new Error('Servidor fora do ar');
    }),
    login: vi.fn(),
  } as Partial<ClienteOperacional> as ClienteOperacional;
  aoSair = [];
  acesso = atendentesDeAcesso({
    pasta,
    configuracao,
    sessao,
    credenciais,
    operacional,
    aoSair,
    aoEntrarNoServidor: [],
    esquecerCopias,
    abrirEscritorioLocal,
    pastaDaEquipe: join(pasta, 'equipe'),
  });
  avisar = vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

/** A new start of the application on the same data folder. */
function reiniciar(): boolean {
  // The flag is cleared on the same object, since the handlers hold it too; a true result can then
  // come only from the saved login.
  sessao.ativa = false;
  entrarComAcessoSalvo(pasta, credenciais, sessao);
  return sessao.ativa;
}

test('the first start asks for the e-mail, creates the account and remembers the owner', () => {
  // No account is made without the owner's e-mail, which stays correctable until the account
  // exists: `emailCorrigivel` turns false below.
  configuracao.emailProprietario = '';
  expect(() => acesso.criarContaLocal(pedido, SENHA)).toThrow('Informe o seu e-mail');
  acesso.definirEmailProprietario(pedido, EMAIL);
  expect(acesso.statusLocal(pedido)).toEqual({
    inicializado: false,
    email: EMAIL,
    emailCorrigivel: true,
    autenticado: false,
    comEquipe: false,
    lembrar: { disponivel: true, lembrado: false, email: '' },
    homologacao: false,
  });
  expect(acesso.criarContaLocal(pedido, SENHA, true)).toBe(true);
  expect(acesso.statusLocal(pedido)).toEqual({
    inicializado: true,
    email: EMAIL,
    emailCorrigivel: false,
    autenticado: true,
    comEquipe: false,
    lembrar: { disponivel: true, lembrado: true, email: EMAIL },
    homologacao: false,
  });
  expect(reiniciar()).toBe(true);
});

test('signing in ends the office-server session and remembers only when asked', () => {
  acesso.criarContaLocal(pedido, SENHA, true);
  sessao.ativa = false;
  // A refused password changes nothing: the server session isn't ended, and the login remembered
  // earlier stays.
  expect(() => acesso.entrarLocal(pedido, EMAIL, 'errada', true)).toThrow('E-mail ou senha incorretos');
  expect(sessao.ativa).toBe(false);
  expect(operacional.sair).not.toHaveBeenCalled();
  expect(credenciais.ler('escritorio')).toBeDefined();

  // Not asking to be remembered also drops the login saved before, so the restart finds none.
  expect(acesso.entrarLocal(pedido, EMAIL, SENHA, null)).toBe(true);
  expect(sessao.ativa).toBe(true);
  expect(operacional.sair).toHaveBeenCalledOnce();
  expect(reiniciar()).toBe(false);

  acesso.entrarLocal(pedido, EMAIL, SENHA, true);
  expect(reiniciar()).toBe(true);
  // Without encryption the new login isn't kept, and the one saved just before must go as well;
  // otherwise the restart would still sign in.
  protegido = false;
  acesso.entrarLocal(pedido, EMAIL, SENHA, true);
  protegido = true;
  expect(reiniciar()).toBe(false);
});

test('a new password is remembered in place of the old one', () => {
  expect(() => acesso.alterarSenhaLocal(pedido, SENHA, 'senha nova')).toThrow('Entre de novo para continuar');
  acesso.criarContaLocal(pedido, SENHA, true);
  acesso.alterarSenhaLocal(pedido, SENHA, 'senha nova');
  // The restart tries the saved password against the changed account, so it succeeds only if the
  // new one replaced the old.
  expect(reiniciar()).toBe(true);

  // Once the login is forgotten, a change of password doesn't save one again.
  acesso.esquecerAcessoLocal(pedido);
  acesso.alterarSenhaLocal(pedido, 'senha nova', SENHA);
  expect(reiniciar()).toBe(false);
  expect(() => acesso.esquecerAcessoLocal(pedido)).toThrow('Entre de novo para continuar');
});

test('a failing memory never undoes what was done, and keeps no old password', () => {
  acesso.criarContaLocal(pedido, SENHA, true);
  // The old password is already saved by now. When the new one can't be, `lembrar` clears the
  // entry, because the outdated one would be refused at the next start.
  vi.spyOn(credenciais, 'salvar').mockImplementation(() => {
    throw new Error('Disco cheio');
  });
  expect(acesso.alterarSenhaLocal(pedido, SENHA, 'senha nova')).toBe(true);
  expect(credenciais.ler('escritorio')).toBeUndefined();
  expect(acesso.entrarLocal(pedido, EMAIL, 'senha nova', true)).toBe(true);
  // One warning for each failed save: at the change of password and at the sign-in.
  expect(avisar).toHaveBeenCalledTimes(2);
});

test('a remembered login that no longer holds is forgotten; the account stays', () => {
  acesso.criarContaLocal(pedido, SENHA, true);
  // Saved past the handlers, so that the remembered password and the account disagree.
  credenciais.salvar('escritorio', EMAIL, 'senha de antes');
  const conta = readFileSync(join(pasta, 'acesso-local.json'), 'utf8');
  expect(reiniciar()).toBe(false);
  expect(avisar).toHaveBeenCalledWith('Acesso local salvo precisa ser confirmado novamente');
  expect(credenciais.ler('escritorio')).toBeUndefined();
  expect(readFileSync(join(pasta, 'acesso-local.json'), 'utf8')).toBe(conta);
});

test('signing out ends every service, whichever fails, and forgets the login', () => {
  acesso.criarContaLocal(pedido, SENHA, true);
  const ultimo = vi.fn();
  // One service throws at once and another rejects later; the last must still be called, so
  // neither kind of failure may stop the round.
  aoSair.push(
    () => {
      throw new Error('falhou');
    },
    async () => Promise.reject(new Error('falhou')),
    ultimo,
  );
  expect(acesso.sairLocal(pedido)).toBe(true);
  expect(ultimo).toHaveBeenCalledOnce();
  expect(sessao.ativa).toBe(false);
  expect(reiniciar()).toBe(false);
});

test('only a successful office-server sign-in ends the local session, with all that runs for it', async () => {
  acesso.criarContaLocal(pedido, SENHA);
  // The request names no e-mail, so it can't match the account's. The account file has to be gone
  // before the later refusals are reached.
  await expect(acesso.operacionalLogin(pedido, {})).rejects.toThrow('Este e-mail não é o da conta deste computador');
  writeFileSync(join(pasta, 'acesso-local.json'), '');
  await expect(acesso.operacionalLogin(pedido, {})).rejects.toThrow(
    'O arquivo da conta deste computador está danificado',
  );
  rmSync(join(pasta, 'acesso-local.json'));
  abrirEscritorioLocal.mockRejectedValueOnce(new Error('Arquivo danificado: admin-estate.json'));
  await expect(acesso.operacionalLogin(pedido, {})).rejects.toThrow(
    /não abriu\. Arquivo danificado: admin-estate\.json\. Avise quem cuida do computador/,
  );
  // The address stays in the shared configuration for the sign-ins that follow.
  abrirEscritorioLocal.mockImplementationOnce(async () => {
    configuracao.adminUrl = 'http://127.0.0.1:8787';
  });
  // The page reminds of a forgotten password only where it was the password that was refused.
  const recusas = { 'E-mail ou senha inválidos': [401, 'senha'], 'Sem contato com o servidor': [undefined, undefined] };
  for (const [mensagem, [status, campo]] of Object.entries(recusas)) {
    vi.mocked(operacional.login).mockRejectedValueOnce(Object.assign(new Error(mensagem), { status }));
    // The failure is caught as a value, so its message and field can be compared together: a 401
    // points to `senha`, a failure without status to no field.
    const falha = await Promise.resolve(acesso.operacionalLogin(pedido, {})).catch((erro: unknown) => erro);
    expect([mensagemDe(falha), campoRecusado(falha)?.campo]).toEqual([mensagem, campo]);
  }
  // The refused sign-ins have left the local session and the copies alone.
  expect(sessao.ativa).toBe(true);
  expect(esquecerCopias).not.toHaveBeenCalled();
  aoSair.push(vi.fn());
  const resposta = { autenticado: true, ativado: true, modoCentral: false };
  vi.mocked(operacional.login).mockResolvedValueOnce(resposta);
  expect(await acesso.operacionalLogin(pedido, {})).toBe(resposta);
  expect(sessao.ativa).toBe(false);
  expect(aoSair[0]).toHaveBeenCalledOnce();
  expect(esquecerCopias).toHaveBeenCalledOnce();
  // Leaving the server passes its failure on, unlike the local sign-in, yet the copies are
  // forgotten all the same: this is the second call.
  await expect(acesso.operacionalSair(pedido)).rejects.toThrow('Servidor fora do ar');
  expect(esquecerCopias).toHaveBeenCalledTimes(2);
});

test('server mode has no local owner', () => {
  // Set after the handlers were made, so they must look at the address when called, not once at
  // creation.
  configuracao.centralUrl = 'https://central.example';
  const recusa = 'Este computador trabalha com o servidor do escritório. Entre com a conta de lá';
  expect(() => acesso.definirEmailProprietario(pedido, EMAIL)).toThrow(recusa);
  expect(() => acesso.criarContaLocal(pedido, SENHA)).toThrow(recusa);
  expect(() => acesso.entrarLocal(pedido, EMAIL, SENHA)).toThrow(recusa);
  // The status is still answered in server mode, where the three calls above refuse.
  expect(acesso.statusLocal(pedido)).toMatchObject({ inicializado: false, autenticado: false });
});
