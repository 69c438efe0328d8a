import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { novaPasta } from '../../testes/pasta-de-testes.js';
import { criarEscritorio, incluirGerente } from './equipe.js';
import { criarServidorCentral } from './servidor.js';

const servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') });
let base = '';
beforeAll(async () => {
  base = `http://127.0.0.1:${await servidor.iniciar()}/v1/operacional`;
});
afterAll(() => servidor.parar());

async function pedir(caminho: string, dados?: unknown, token?: string) {
  const resposta = await fetch(`${base}/${caminho}`, {
    method: dados === undefined ? 'GET' : 'POST',
    headers: token ? { authorization: `Bearer ${token}` } : {},
    body: dados === undefined ? undefined : JSON.stringify(dados),
  });
  // biome-ignore lint/suspicious/noExplicitAny: the test says what it expects of each answer
  return { status: resposta.status, corpo: (await resposta.json()) as Record<string, any> };
}

test('from the first account to the first shared client', async () => {
  const helena = { email: ' Helena@PradoLemos.adv.br', senha: 'cartório 2027', nome: 'Helena Prado' };
  expect(await pedir('registrar', helena)).toMatchObject({ status: 201, corpo: { ativado: false } });
  expect(await pedir('registrar', { ...helena, email: 'helena@pradolemos.adv.br' })).toEqual({
    status: 409,
    corpo: { erro: 'E-mail já cadastrado' },
  });
  incluirGerente(servidor.db, criarEscritorio(servidor.db, { nome: 'Prado & Lemos' }).id, helena.email);
  expect(await pedir('login', { ...helena, senha: 'outra' })).toMatchObject({ status: 401 });
  const { corpo } = await pedir('login', helena);
  expect(corpo).toMatchObject({ ativado: true, escritorio: { nome: 'Prado & Lemos' }, perfil: 'gerente' });

  expect(await pedir('clientes', { titulo: 'Padaria Sol' }, corpo.token)).toMatchObject({ status: 201 });
  expect((await pedir('clientes', undefined, corpo.token)).corpo.registros).toHaveLength(1);
  expect(await pedir('inexistente', undefined, corpo.token)).toMatchObject({ status: 404 });
  expect(await pedir('inexistente')).toMatchObject({ status: 401 });
});
