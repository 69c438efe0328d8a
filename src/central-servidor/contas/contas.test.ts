/*
 * Tests accounts, sessions, memberships and the limiter of sign-in attempts. The tests of accounts
 * take their database and people from `escritorioNoServidor`, while most of those of the limiter
 * hand it a clock of their own, so that no test waits for real minutes. Refusals are recognised by
 * their message, so that rewording one in the code breaks the test.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { escritorioNoServidor, novoEscritorio } from '../../../testing/escritorio-no-servidor.js';
import { criarLimitador } from '../../http/limitador.js';
import {
  abrirSessao,
  alternar,
  escritoriosDoUsuario,
  lerNome,
  limparSessoes,
  registrar,
  sair,
  status,
} from './contas.js';
import { adicionarColaborador, equipe, incluirGerente, mudarSituacao, revogar } from './equipe.js';

test('a session belongs to the oldest office that is open, until its owner changes to another', () => {
  const { db, escritorioId, ana, carla } = escritorioNoServidor();
  const outro = novoEscritorio(db, 'Alves Advocacia');
  // Ana is a collaborator in one office and a manager in the other, so the profile too shows which
  // one a session is in.
  incluirGerente(db, outro, ana.email);
  const token = abrirSessao(db, ana.id);
  expect(status(db, token)).toMatchObject({ ativado: true, escritorio: { id: escritorioId }, perfil: 'colaborador' });
  expect(escritoriosDoUsuario(db, token).map(({ nome, perfil }) => [nome, perfil])).toEqual([
    ['Alves Advocacia', 'gerente'],
    ['Prado & Lemos', 'colaborador'],
  ]);
  expect(alternar(db, token, outro)).toMatchObject({ escritorio: { id: outro }, perfil: 'gerente' });
  // Somebody else's office, an id that doesn't exist and no id at all get the same refusal.
  for (const alheio of [status(db, carla.token).escritorio?.id, 'x', undefined]) {
    expect(() => alternar(db, token, alheio)).toThrow('Você não faz parte deste escritório');
  }

  // Suspension leaves Ana's older session without an office instead of moving it; only a new
  // session opens in the other one.
  mudarSituacao(db, escritorioId, 'suspenso');
  expect(status(db, ana.token)).toMatchObject({ ativado: false, escritorio: null, perfil: null, permissoes: [] });
  expect(status(db, abrirSessao(db, ana.id))).toMatchObject({ escritorio: { id: outro } });
  expect(sair(db, token)).toEqual(sair(db, token));
  expect(() => status(db, token)).toThrow('Entre de novo para continuar');
});

test('a name gives no orders to the terminal that shows it', () => {
  // The escape character goes and its printable rest `[8m` stays, harmless as plain text. The tab
  // turns into a space, so the two words don't run together.
  expect(lerNome(' Helena\tPrado\u001b[8m\u202e ')).toBe('Helena Prado[8m');
  expect(() => lerNome('\u001b\u0000\u0007 a')).toThrow('Informe o nome, com 3 a 120 caracteres');
});

test('two registrations of one e-mail at once make one account', async () => {
  const { db } = escritorioNoServidor();
  const conta = { email: 'rita@prado.adv.br', nome: 'Rita Sá', senha: 'cartório 2027' };
  // Both calls find the address free before either inserts, so the check after the derivation has
  // to turn one away. The capitals and the space show that the address is brought to one form
  // first.
  const respostas = await Promise.allSettled([
    registrar(db, conta),
    registrar(db, { ...conta, email: ' RITA@prado.adv.br' }),
  ]);
  expect(respostas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
});

test('a session that has ended opens nothing and is cleared away', () => {
  const { db, ana, beto } = escritorioNoServidor();
  // The end is set to the present moment, which already counts as over.
  db.prepare('UPDATE sessoes SET expira_em = ? WHERE usuario_id = ?').run(Date.now(), ana.id);
  expect(() => status(db, ana.token)).toThrow('Entre de novo para continuar');
  limparSessoes(db);
  expect(db.prepare('SELECT count(*) FROM sessoes WHERE usuario_id = ?').pluck().get(ana.id)).toBe(0);
  expect(status(db, beto.token).ativado).toBe(true);
});

test('whoever was taken out of an office stays on its list, and out', () => {
  const { db, helena, ana } = escritorioNoServidor();
  revogar(db, ana.vinculoId);
  expect(status(db, ana.token)).toMatchObject({ ativado: false, impedimento: 'encerrado' });
  expect(equipe(db, helena.token).vinculos.find(({ id }) => id === ana.vinculoId)).toMatchObject({ ativo: 0 });
  expect(() => adicionarColaborador(db, helena.token, { email: ana.email, nome: 'Ana Lemos' })).toThrow(
    'foi encerrado',
  );
  expect(() => revogar(db, 'x')).toThrow('Esta pessoa não está mais no escritório');
});

test('an account is tried six times in a quarter of an hour, however its e-mail is written', () => {
  let agora = 0;
  const tentar = criarLimitador(() => agora);
  // Six attempts in four spellings fill the count of a single account, and the seventh is refused.
  for (const email of ['a@x.com', ' a@x.com', 'A@x.com\t', 'a@X.com', 'a@x.com', 'a@x.com']) tentar('1.1.1.1', email);
  expect(() => tentar('1.1.1.1', 'a@x.com')).toThrow('Muitas tentativas. Espere 15 minutos');
  tentar('1.1.1.1', 'b@x.com').acertou();
  tentar('2.2.2.2', 'a@x.com');
  // At exactly 15 minutes the attempts still count; one millisecond later they don't.
  agora = 15 * 60_000;
  expect(() => tentar('1.1.1.1', 'a@x.com')).toThrow('Muitas tentativas');
  agora++;
  tentar('1.1.1.1', 'a@x.com').acertou();
  // Had the success above not cleared the count, these six would make seven and the last would
  // throw.
  for (let vez = 0; vez < 6; vez++) tentar('1.1.1.1', 'a@x.com');
});

test('whoever guesses finds no way around that: neither made-up accounts nor the many addresses of one connection', () => {
  const tentar = criarLimitador(() => 0);
  const adivinhar = (endereco: string) => {
    for (let vez = 0; vez < 6; vez++) tentar(endereco, 'a@x.com');
  };
  // The first two addresses share their first four groups and so one count; the third differs in
  // the fourth group and starts afresh.
  adivinhar('2001:db8::1');
  expect(() => tentar('2001:db8:0:0:5::9', 'a@x.com')).toThrow('Muitas tentativas');
  adivinhar('2001:db8:0:1::1');

  adivinhar('1.1.1.1');
  // Succeeding with one account must not clear what was counted against another, as the check
  // after `inventar` shows.
  tentar('1.1.1.1', 'b@x.com').acertou();
  // No account repeats here, so only a limit on the address itself can end the loop.
  const inventar = () => {
    for (let conta = 0; conta < 200_000; conta++) tentar('1.1.1.1', `${conta}@x.com`);
  };
  expect(inventar).toThrow('Muitas tentativas');
  expect(() => tentar('1.1.1.1', 'a@x.com')).toThrow('Muitas tentativas');
  // IPv4 addresses in IPv6 form count as the IPv4 ones they hold. Were they grouped by their
  // leading groups, the second of these would already be refused.
  adivinhar('::ffff:2.2.2.2');
  adivinhar('::ffff:2.2.2.3');
  expect(() => tentar('2.2.2.2', 'a@x.com')).toThrow('Muitas tentativas');
  adivinhar('127.0.0.1');
  for (const mesmo of ['127.9.8.7', '::1', '::ffff:127.0.0.1'])
    expect(() => tentar(mesmo, 'a@x.com')).toThrow('Muitas tentativas');
});

test('an address has two passwords checked at a time, whatever comes of them', async () => {
  const tentar = criarLimitador();
  let juntas = 0;
  const conferir = async (email: string) => {
    // A third check at once would fail here and lower the number of those fulfilled.
    expect(++juntas).toBeLessThanOrEqual(2);
    await setImmediate();
    juntas--;
    if (email > '5') throw new Error('Senha errada');
  };
  const emails = Array.from({ length: 9 }, (_, n) => `${n}@x.com`);
  const feitas = await Promise.allSettled(emails.map((email) => tentar('1.1.1.1', email).naVez(() => conferir(email))));
  // Accounts 0 to 4 pass and 5 to 8 throw. Those that throw must give their place back too, or the
  // later ones would never get a turn.
  expect(feitas.filter(({ status }) => status === 'fulfilled')).toHaveLength(5);
});

test('an address is one account, and hides nothing', async () => {
  const { db } = escritorioNoServidor();
  const nova = { nome: 'José Sá', senha: 'cartório 2027' };
  // The same letter, once as `e` with a combining accent and once as a single character.
  await registrar(db, { ...nova, email: 'jose\u0301@prado.adv.br' });
  await expect(registrar(db, { ...nova, email: 'jos\u00e9@prado.adv.br' })).rejects.toThrow(
    'Já existe uma conta com este e-mail',
  );
  // In an address invisible characters are refused, whereas in a name they are dropped.
  for (const email of ['rb.vda\u202e@prado.adv.br', 'ana\u200b@prado.adv.br', 'ana\u0007@prado.adv.br']) {
    await expect(registrar(db, { ...nova, email })).rejects.toThrow('Confira o e-mail');
  }
});
