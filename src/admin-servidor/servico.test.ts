import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { novaPasta } from '../../testes/pasta-de-testes.js';
import { criarPedidor } from '../../testes/pedir.js';
import { escritorioLocal } from '../../testes/servico-local.js';

const diretorio = join(novaPasta(), 'servico');
const { servico, helena, ana } = escritorioLocal(diretorio);
const pedir = criarPedidor((await servico.iniciar()).port);
afterAll(() => servico.parar());

test('a colleague who registers is let in by the manager and works at once', async () => {
  const dora = { email: ' Dora@PradoLemos.adv.br', nome: 'Dora Sales', senha: 'cartório 2027' };
  const convite = { email: dora.email, nome: dora.nome };
  expect(await pedir('POST equipe/adicionar', convite, helena)).toMatchObject({ status: 409 });
  expect(await pedir('POST registrar', dora)).toMatchObject({ status: 201, corpo: { ativado: false } });
  expect(await pedir('POST equipe/adicionar', convite, ana)).toMatchObject({ status: 403 });
  expect(await pedir('POST equipe/adicionar', convite, helena)).toMatchObject({ status: 201 });

  const { corpo } = await pedir('POST login', dora);
  expect(corpo).toMatchObject({ ativado: true, escritorio: { nome: 'Prado & Lemos' }, perfil: 'colaborador' });
  expect(await pedir('POST clientes', { titulo: 'Padaria Sol' }, helena)).toMatchObject({ status: 201 });
  expect((await pedir('GET clientes', undefined, corpo)).corpo.registros).toHaveLength(1);

  const guardado = readFileSync(join(diretorio, 'admin-estate.json'), 'utf8');
  expect(JSON.parse(guardado)).toEqual(servico.getBase());
  expect(guardado).not.toContain(corpo.token);
  expect(statSync(join(diretorio, 'admin-estate.json')).mode & 0o777).toBe(0o600);
});
