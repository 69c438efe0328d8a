/*
 * Runs the office server on a real port and talks to it as a client would. The first two tests
 * share one server and its database, while the third starts its own with a certificate.
 */
import { once } from 'node:events';
import { join } from 'node:path';
import { connect } from 'node:tls';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { novoCertificado } from '../../testing/certificado.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarEscritorio, incluirGerente } from './contas/equipe.js';
import { criarServidorCentral } from './servidor.js';

const servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') });
let base = '';
beforeAll(async () => {
  base = `http://127.0.0.1:${await servidor.iniciar()}/v1/operacional`;
});
afterAll(() => servidor.parar());

/**
 * Without `dados` it asks by GET, with them by POST. The answer is read as JSON whatever its
 * status, so refusals can be compared too.
 */
async function pedir(caminho: string, dados?: unknown, token?: string) {
  const resposta = await fetch(`${base}/${caminho}`, {
    method: dados === undefined ? 'GET' : 'POST',
    headers: token ? { authorization: `Bearer ${token}` } : {},
    body: dados === undefined ? undefined : JSON.stringify(dados),
  });
  // biome-ignore lint/suspicious/noExplicitAny: the test says what it expects of each answer
  return { status: resposta.status, corpo: (await resposta.json()) as Record<string, any> };
}

test("whoever made an account but belongs to no office can't have the server read megabytes", async () => {
  const conta = { email: 'estranho@exemplo.br', senha: 'cartório 2027', nome: 'Estranho' };
  await pedir('registrar', conta);
  const { token } = (await pedir('login', conta)).corpo;
  const headers = { authorization: `Bearer ${token}` };
  // The body isn't even JSON: the refusal has to come from the missing membership, not from what
  // was sent.
  const resposta = await fetch(`${base}/biblioteca`, { method: 'POST', headers, body: 'x'.repeat(500_000) });
  expect([resposta.status, await resposta.json()]).toEqual([403, { erro: 'Você não faz parte deste escritório' }]);
});

test('from the first account to the first shared client', async () => {
  const helena = { email: ' Helena@PradoLemos.adv.br', senha: 'cartório 2027', nome: 'Helena Prado' };
  expect(await pedir('registrar', helena)).toMatchObject({ status: 201, corpo: { ativado: false } });
  // The first address had a leading space and capitals; this one differs in nothing else, so both
  // must count as the same account.
  expect(await pedir('registrar', { ...helena, email: 'helena@pradolemos.adv.br' })).toEqual({
    status: 409,
    corpo: { erro: 'Já existe uma conta com este e-mail' },
  });
  // Made straight in the database, between registering and logging in: that is why `ativado` is
  // false above and true below.
  incluirGerente(servidor.db, criarEscritorio(servidor.db, { nome: 'Prado & Lemos' }).id, helena.email);
  expect(await pedir('login', { ...helena, senha: 'outra' })).toMatchObject({ status: 401 });
  const { corpo } = await pedir('login', helena);
  expect(corpo).toMatchObject({ ativado: true, escritorio: { nome: 'Prado & Lemos' }, perfil: 'gerente' });

  expect(await pedir('clientes', { titulo: 'Padaria Sol' }, corpo.token)).toMatchObject({ status: 201 });
  expect((await pedir('clientes', undefined, corpo.token)).corpo.registros).toHaveLength(1);
  // SQLite doesn't go below the present size, so 1 means not one page more. The 50,000 letters
  // then fail as they would on a full disk.
  servidor.db.pragma('max_page_count = 1');
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await pedir('biblioteca', { titulo: 'Petição', texto: 'x'.repeat(50_000) }, corpo.token)).toEqual({
    status: 507,
    corpo: { erro: expect.stringContaining('O disco do servidor está cheio') },
  });
  registro.mockRestore();
  servidor.db.pragma('max_page_count = 1000000');
  // With a session an unknown path is a 404; without one the session is refused first, hence 401
  // below.
  expect(await pedir('inexistente', undefined, corpo.token)).toMatchObject({ status: 404 });
  expect(await pedir('inexistente')).toMatchObject({ status: 401 });
});

test('with a certificate it speaks HTTPS, and takes a renewed one while it runs', async () => {
  const seguro = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db'), tls: novoCertificado('0a') });
  const port = await seguro.iniciar();
  // Opens a new connection each time, since one that is already open keeps the certificate of its
  // handshake. The request written by hand shows that the server also answers behind it.
  const serie = async (): Promise<string> => {
    const ponta = connect({ port, host: '127.0.0.1', rejectUnauthorized: false });
    await once(ponta, 'secureConnect');
    const { serialNumber } = ponta.getPeerCertificate();
    ponta.write('GET /v1/health HTTP/1.1\r\nhost: a\r\n\r\n');
    expect(String((await once(ponta, 'data'))[0])).toContain('{"ativo":true');
    ponta.destroy();
    return serialNumber;
  };
  expect(await serie()).toBe('0A');
  const novo = novoCertificado('0b');
  // A key that belongs to another certificate is refused, and the old pair must stay in use: the
  // serial number is still 0A afterwards.
  expect(() => seguro.trocarCertificado({ ...novo, key: novoCertificado('0c').key })).toThrow();
  expect(await serie()).toBe('0A');
  seguro.trocarCertificado(novo);
  expect(await serie()).toBe('0B');
  await seguro.parar();
});
