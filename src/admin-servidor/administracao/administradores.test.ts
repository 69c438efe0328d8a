/*
 * Tests the administration of the office server: the owner's beginning, delegates, invitations,
 * passwords, lockouts, offices and what survives a broken disk. Each test gets a service of its
 * own on an empty folder and speaks to it over HTTP, through `administrar` under /v1/ and
 * `escritorio` at the root of the same port. The clock is a false one that moves only through
 * `passar`, which is how sessions, invitations and waits run out at once. Most tests begin with
 * `entrarComoDono`, since nothing else can be done before there is an owner.
 */
import { appendFileSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../../testing/pedir.js';
import { semPesquisa } from '../../../testing/servico-local.js';
import { secretTotp, totp } from '../../http/seguranca.js';
import type { Local } from '../local.js';
import { criarServico, type Servico } from '../servico.js';
import { entrar } from './entrada.js';

const DONO = { email: 'dono@pradolemos.adv.br', senha: 'primeira senha' };
const TOKEN = 'chave-de-primeiro-acesso';
const MINUTO = 60_000;

let diretorio: string;
let servico: Servico;
let administrar: ReturnType<typeof criarPedidor>;
let escritorio: ReturnType<typeof criarPedidor>;

/**
 * Also called a second time inside a test, on the same folder. The port may then be another, so
 * both askers are made anew. The owner's e-mail comes with a space and capitals, and still has to
 * match the plain one in `DONO`.
 */
async function abrir() {
  servico = criarServico({
    diretorio,
    ownerEmail: ' Dono@PradoLemos.adv.br',
    bootstrapToken: TOKEN,
    pesquisa: semPesquisa,
  });
  const { port } = await servico.iniciar();
  administrar = criarPedidor(port, '/v1/');
  escritorio = criarPedidor(port);
}

beforeEach(async () => {
  // Only `Date` is false. The timers stay real, because the HTTP requests wait on them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-10T12:00:00Z') });
  diretorio = novaPasta();
  await abrir();
});
afterEach(async () => {
  vi.useRealTimers();
  await servico.parar();
});

const passar = (ms: number) => vi.setSystemTime(Date.now() + ms);

/** From nothing to the owner's open session. */
async function entrarComoDono() {
  const { corpo } = await administrar('POST bootstrap', { ...DONO, bootstrapToken: TOKEN });
  // A function and not a value: the code depends on the time, and after `passar` the old one would
  // no longer do.
  const codigo = () => totp(corpo.secretTotp);
  // The owner can sign in only after proving with a first code that he has the secret.
  await administrar('POST bootstrap/ativar', { bootstrapToken: TOKEN, codigo: codigo() });
  // Answers the whole response, so that a test can look at a refusal too. It reads `administrar`
  // when called, and so still works after the service was opened again.
  const entrar = (senha = DONO.senha) => administrar('POST login', { ...DONO, senha, codigo: codigo() });
  return { token: (await entrar()).corpo.token as string, codigo, entrar };
}

/** Invites, accepts and activates an administrator and answers his sign-in. */
async function incluirDelegado(dono: { token: string }, permissoes: string[]) {
  const email = 'rui@pradolemos.adv.br';
  const senha = 'senha do Rui';
  const { corpo } = await administrar('POST convites', { email, permissoes }, dono);
  // `corpo` carries the invitation's code. The answer brings the secret from which his codes are
  // made.
  const aceite = await administrar('POST convites/aceitar', { ...corpo, email, senha });
  const entrar = (caminho = 'login') =>
    administrar(`POST ${caminho}`, { email, senha, codigo: totp(aceite.corpo.secretTotp) });
  // Password and code are right, but the account isn't active yet; the same three fields sent to
  // `convites/ativar` make it so.
  expect(await entrar()).toMatchObject({ status: 401 });
  expect(await entrar('convites/ativar')).toMatchObject({ status: 200 });
  return entrar;
}

test('the owner begins once, with the chosen token, and signs in with the code of the moment', async () => {
  const primeira = { ...DONO, bootstrapToken: TOKEN };
  // The right token with another e-mail is refused, and so is the right e-mail with another token
  // below. Neither attempt uses up the owner's one beginning.
  expect(await administrar('POST bootstrap', { ...primeira, email: 'outro@exemplo.com' })).toMatchObject({
    status: 403,
  });
  expect(await administrar('POST bootstrap', { ...primeira, bootstrapToken: `${TOKEN}x` })).toMatchObject({
    status: 403,
  });
  const dono = await entrarComoDono();
  expect(await administrar('POST bootstrap', primeira)).toEqual({
    status: 409,
    corpo: { erro: 'A administração já tem proprietário' },
  });
  const { corpo } = await administrar('GET session', undefined, dono);
  expect(corpo.conta).toMatchObject({ email: DONO.email, papel: 'proprietario', ativo: true, revogadoEm: null });
  // Searches the answer as text, so that a secret would be found at whatever depth it stood.
  expect(JSON.stringify(corpo)).not.toMatch(/salt|hash|totp/i);
  // Only who is signed in learns that an address doesn't exist; without a session the answer is
  // 401 for that too.
  expect(await administrar('GET inexistente', undefined, dono)).toMatchObject({ status: 404 });
  expect(await administrar('GET inexistente')).toMatchObject({ status: 401 });
  // The office's own API knows nothing of this session.
  expect(await escritorio('GET sessao', undefined, dono)).toMatchObject({ status: 401 });
  // Eight hours to the millisecond: the session is already over at its limit, not just after it.
  passar(8 * 60 * MINUTO);
  expect(await administrar('GET session', undefined, dono)).toMatchObject({ status: 401 });
});

test('a delegate does what he was given, until the owner decides otherwise', async () => {
  const dono = await entrarComoDono();
  const entrar = await incluirDelegado(dono, ['escritorios.ler']);
  const { token, conta } = (await entrar()).corpo;
  expect(await administrar('GET escritorios', undefined, { token })).toMatchObject({ status: 200 });
  // The last of these would stop his own account, and even that isn't his to do.
  for (const linha of ['GET auditoria', 'GET accounts', 'POST escritorios', `POST accounts/${conta.id}/revogar`]) {
    expect(await administrar(linha, {}, { token }), linha).toMatchObject({ status: 403 });
  }
  const permissoes = ['administradores.gerenciar', 'auditoria.ler'];
  expect(await administrar(`POST accounts/${conta.id}/permissoes`, { permissoes }, dono)).toMatchObject({
    status: 200,
  });
  // 401 and not 403: the change ended the session that he had, though his account is still good.
  // He has to sign in again to get the new permissions.
  expect(await administrar('GET escritorios', undefined, { token })).toMatchObject({ status: 401 });
  const outra = (await entrar()).corpo;
  // `administradores.gerenciar` doesn't open the list of administrators, which stays with the
  // owner; `auditoria.ler`, given with it, does open the log.
  expect(await administrar('GET accounts', undefined, outra)).toEqual({
    status: 403,
    corpo: { erro: 'Só o proprietário vê os administradores' },
  });
  const { eventos } = (await administrar('GET auditoria', undefined, outra)).corpo;
  expect(eventos.map((evento: { acao: string }) => evento.acao)).toEqual(
    expect.arrayContaining(['bootstrap-criado', 'convite-aceito', 'delegado-ativado', 'permissoes-alteradas']),
  );

  const revogada = await administrar(`POST accounts/${conta.id}/revogar`, {}, dono);
  expect(revogada.corpo.conta).toMatchObject({ ativo: false, revogadoEm: expect.any(String) });
  // The revocation reaches the session that is already open, and the sign-in and a new activation
  // after it.
  expect(await administrar('GET auditoria', undefined, outra)).toMatchObject({ status: 401 });
  expect(await entrar()).toMatchObject({ status: 401 });
  expect(await entrar('convites/ativar')).toMatchObject({ status: 403 });
});

test('an invitation is for one person and one day', async () => {
  const dono = await entrarComoDono();
  const email = 'rui@pradolemos.adv.br';
  const convidar = (permissoes: unknown) => administrar('POST convites', { email, permissoes }, dono);
  // An empty list and a repeated permission are both malformed, hence 400. The next one is well
  // formed but can't be given by invitation, hence 403, although the owner can give it to an
  // existing account.
  expect(await convidar([])).toMatchObject({ status: 400 });
  expect(await convidar(['auditoria.ler', 'auditoria.ler'])).toMatchObject({ status: 400 });
  expect(await convidar(['administradores.gerenciar'])).toMatchObject({ status: 403 });
  const { convite } = (await convidar(['auditoria.ler'])).corpo;
  // The code appears only in the answer to the invitation. The state on the disk must not hold it
  // in a readable form.
  expect(readFileSync(join(diretorio, 'admin-estate.json'), 'utf8')).not.toContain(convite);
  // While one invitation is pending, the same e-mail gets no second.
  expect(await convidar(['auditoria.ler'])).toMatchObject({ status: 409 });

  const aceitar = (dados: object) =>
    administrar('POST convites/aceitar', { convite, email, senha: 'longa o bastante', ...dados });
  expect(await aceitar({ email: 'outro@exemplo.com' })).toMatchObject({ status: 403 });
  // A code that lost its first nine characters, as when it is badly copied, gets a message of its
  // own.
  expect(await aceitar({ convite: convite.slice(9) })).toMatchObject({
    corpo: { erro: 'Confira o código do convite' },
  });
  // Exactly one day, at which the invitation no longer holds. The owner's session of eight hours
  // is over as well, so he signs in again below.
  passar(24 * 60 * MINUTO);
  expect(await aceitar({})).toMatchObject({ corpo: { erro: 'Este convite já não vale. Peça outro' } });

  const outro = (await dono.entrar()).corpo;
  // The expired invitation doesn't stand in the way of a new one for the same e-mail. Both stay in
  // the list, the older first.
  const { corpo } = await administrar('POST convites', { email, permissoes: ['auditoria.ler'] }, outro);
  const [vencido, pendente] = (await administrar('GET accounts', undefined, outro)).corpo.convites;
  expect([vencido.estado, pendente.estado]).toEqual(['expirado', 'pendente']);
  expect(await administrar(`POST convites/${pendente.id}/revogar`, {}, outro)).toMatchObject({ status: 200 });
  expect(await aceitar({ convite: corpo.convite })).toMatchObject({ status: 403 });
  // What was already revoked can't be revoked again: 409, not a silent success.
  expect(await administrar(`POST convites/${pendente.id}/revogar`, {}, outro)).toMatchObject({ status: 409 });
});

test('a new password ends every session; a forgotten one is mended from the desktop', async () => {
  const dono = await entrarComoDono();
  // `dados` comes last and replaces the right values, so each call spells out only what it
  // changes.
  const mudar = (dados: object) =>
    administrar('POST account/password', { senhaAtual: DONO.senha, codigo: dono.codigo(), ...dados }, dono);
  // The new password has to differ from the current one.
  expect(await mudar({ novaSenha: DONO.senha })).toMatchObject({ status: 400 });
  expect(await mudar({ senhaAtual: 'outra coisa', novaSenha: 'segunda senha' })).toMatchObject({ status: 401 });
  expect(await mudar({ novaSenha: 'segunda senha' })).toMatchObject({ status: 200 });
  // The session that asked for the change ends too.
  expect(await administrar('GET session', undefined, dono)).toMatchObject({ status: 401 });
  expect(await dono.entrar()).toMatchObject({ status: 401 });
  expect(await dono.entrar('segunda senha')).toMatchObject({ status: 200 });

  // Called on the service itself, without HTTP, so a refusal comes as a rejection that carries the
  // status.
  const recuperar = (codigo: string) =>
    servico.recuperarSenhaProprietarioLocal({ email: DONO.email, codigo, novaSenha: 'terceira senha' });
  for (let vez = 0; vez < 5; vez++) await expect(recuperar('000000')).rejects.toMatchObject({ status: 401 });
  // The sixth attempt has the right code and is still refused: after five failures the code isn't
  // what decides. Fifteen minutes later it is accepted.
  await expect(recuperar(dono.codigo())).rejects.toMatchObject({ status: 429 });
  passar(15 * MINUTO);
  expect(await recuperar(dono.codigo())).toEqual({ alterada: true });
  expect(await dono.entrar('terceira senha')).toMatchObject({ status: 200 });
});

test('a session holds for the account as it was when its password was checked', async () => {
  const conta = { email: DONO.email, ativo: true, versaoPermissoes: 1, totpSecret: secretTotp() };
  const abertas: unknown[] = [];
  const local = {
    estado: { accounts: [conta] },
    // Stands in for the wait before the password check. During it the permissions change from
    // version 1 to 2, as if the owner had decided just then.
    limitar: () => ({
      async naVez() {
        conta.versaoPermissoes = 2;
        return true;
      },
      acertou() {},
    }),
    sessoesDoConsole: { abrir: (sessao: unknown) => abertas.push(sessao) },
    salvar() {},
    auditar() {},
  } as unknown as Local;
  await entrar(local, { ...DONO, codigo: totp(conta.totpSecret) }, '');
  // The session has to carry version 1, the one read before the wait. With 2 it would pass for a
  // session opened after the change.
  expect(abertas).toMatchObject([{ versao: 1 }]);
});

test('an owner from before accounts had versions gets in', async () => {
  const dono = await entrarComoDono();
  // Stopped first, so that the running service can't write over the file that is edited here.
  await servico.parar();
  const arquivo = join(diretorio, 'admin-estate.json');
  // Takes the field out of the state, and with it what an older account wouldn't have. The service
  // then reads the file afresh.
  writeFileSync(arquivo, readFileSync(arquivo, 'utf8').replace(/"versaoPermissoes": *1,/, ''));
  await abrir();
  expect(await administrar('GET session', undefined, (await dono.entrar()).corpo)).toMatchObject({ status: 200 });
});

test('six failures for an account make everybody at that address wait, however the e-mail is written', async () => {
  const dono = await entrarComoDono();
  // Six different spellings, in capitals and behind different blanks. They have to count as one
  // account; counted apart, each would have a single failure.
  for (const email of ['', ' ', '\t', '  ', ' \t', '\t ']) {
    await administrar('POST login', { email: `${email}${DONO.email.toUpperCase()}`, senha: 'palpite' });
  }
  expect(await dono.entrar()).toMatchObject({ status: 429 });
  // One millisecond past the fifteen minutes.
  passar(15 * MINUTO + 1);
  expect(await dono.entrar()).toMatchObject({ status: 200 });
});

test('an office gets its first manager, who can be stopped and let in again', async () => {
  const dono = await entrarComoDono();
  const dados = {
    nome: 'Prado & Lemos',
    responsavel: 'Helena Prado',
    documento: '11.222.333/0001-81',
    status: 'ativo',
  };
  const { corpo } = await administrar('POST escritorios', { ...dados, email: 'contato@pradolemos.adv.br' }, dono);
  // Kept as digits only: 11.222.333/0001-81 becomes 11222333000181.
  expect(corpo.escritorio).toMatchObject({ documento: '11222333000181' });
  const gestores = `escritorios/${corpo.escritorio.id}/gestores`;
  const helena = { email: 'helena@pradolemos.adv.br', nome: 'Helena Prado', senha: 'cartório 2027' };
  const incluir = () => administrar(`POST ${gestores}`, helena, dono);
  // The manager needs an account at the office's own API first, which `registrar` makes just
  // below.
  expect(await incluir()).toMatchObject({ status: 409, corpo: { erro: expect.stringContaining('Ninguém tem conta') } });
  await escritorio('POST registrar', helena);
  const { gestor } = (await incluir()).corpo;
  // Signs in after the inclusion, so that the answer already shows her as an active manager.
  const sessao = (await escritorio('POST login', helena)).corpo;
  expect(sessao).toMatchObject({ ativado: true, perfil: 'gerente' });
  expect(await incluir()).toMatchObject({ status: 409 });

  expect(await administrar(`POST ${gestores}/${gestor.id}/desativar`, {}, dono)).toMatchObject({ status: 200 });
  // Her session is still the same one; only the right to the office is gone, hence 403. Once she
  // is included again, it works without a new sign-in.
  expect(await escritorio('GET equipe', undefined, sessao)).toMatchObject({ status: 403 });
  expect(await incluir()).toMatchObject({ status: 201 });
  expect(await escritorio('GET equipe', undefined, sessao)).toMatchObject({ status: 200 });
  // Letting her in again revived the record that was there and didn't add a second one.
  expect((await administrar(`GET ${gestores}`, undefined, dono)).corpo.gestores).toHaveLength(1);

  const suspenso = { ...dados, email: 'contato@pradolemos.adv.br', status: 'suspenso' };
  await administrar(`POST escritorios/${corpo.escritorio.id}`, suspenso, dono);
  // Suspending the office stops its manager as well, though nothing was done to her.
  expect(await escritorio('GET equipe', undefined, sessao)).toMatchObject({ status: 403 });
});

test('an account whose secret could not be saved, or was lost, is not in the way later', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const estado = join(diretorio, 'admin-estate.json');
  // A folder in the place of the state file makes every saving fail. The real file waits under
  // another name until `permitir` puts it back.
  const impedir = () => {
    renameSync(estado, `${estado}.guardado`);
    mkdirSync(estado);
  };
  const permitir = () => {
    rmSync(estado, { recursive: true });
    renameSync(`${estado}.guardado`, estado);
  };
  // There is no state file yet at this point, so the folder alone is enough.
  mkdirSync(estado);
  expect(await administrar('POST bootstrap', { ...DONO, bootstrapToken: TOKEN })).toEqual({
    status: 500,
    corpo: { erro: 'O servidor do escritório falhou. Tente de novo' },
  });
  rmSync(estado, { recursive: true });

  // Works only if the failed attempt left no half-made owner in memory, who would answer it with
  // 409.
  const dono = await entrarComoDono();
  const email = 'rui@pradolemos.adv.br';
  const { convite } = (await administrar('POST convites', { email, permissoes: ['auditoria.ler'] }, dono)).corpo;
  const aceitar = () => administrar('POST convites/aceitar', { convite, email, senha: 'senha do Rui' });
  impedir();
  expect(await aceitar()).toMatchObject({ status: 500 });
  permitir();
  // The same invitation is still good, since the acceptance that failed to be saved must not have
  // spent it.
  expect(await aceitar()).toMatchObject({ status: 201 });
  // He closed the window before his telephone had the secret.
  await incluirDelegado(dono, ['auditoria.ler']);
  // The owner and one Rui: the second invitation replaced the account that was never activated.
  expect((await administrar('GET accounts', undefined, dono)).corpo.contas).toHaveLength(2);
});

test('a line of the log that a power cut left broken hides no other', async () => {
  const dono = await entrarComoDono();
  const log = join(diretorio, 'auditoria-admin.ndjson');
  // Cut off in the middle and without a line break, as a power cut leaves it. The sign-in that
  // follows has to start on a line of its own, or it would be lost with the fragment.
  appendFileSync(log, '{"em":"2027-03-10T12:00:00.000Z","acao":"conv');
  await dono.entrar();
  const { eventos } = (await administrar('GET auditoria', undefined, dono)).corpo;
  // Complete and in order, oldest first: the sign-in before the broken line and the one after it
  // are both there, and the fragment isn't.
  expect(eventos.map(({ acao, autorEmail }: { acao: string; autorEmail: string }) => [acao, autorEmail])).toEqual([
    ['bootstrap-criado', 'Sistema'],
    ['proprietario-ativado', DONO.email],
    ['login', DONO.email],
    ['login', DONO.email],
  ]);
});
