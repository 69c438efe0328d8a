/*
 * Checks who may see and change a record, from its creation through access granted and revoked,
 * and how a record with damaged content is shown. The steps of the first test build on the same
 * two clients, one open to the office and one restricted.
 */
import { expect, test } from 'vitest';
import { escritorioNoServidor, registros } from '../../../testing/escritorio-no-servidor.js';
import { auditoria } from '../atividade/auditoria.js';
import { concederAcessoRegistro } from './acessos.js';
import { atualizarRegistro, criarRegistro, detalheRegistro } from './registros.js';
import { checarAcessoRegistro } from './visibilidade.js';

const titulos = (lista: readonly { titulo: string }[]) => lista.map(({ titulo }) => titulo);

test('each member sees and changes only what is meant for him', () => {
  const { db, helena, ana, beto, carla } = escritorioNoServidor();
  const comum = criarRegistro(db, helena.token, 'clientes', { titulo: 'Padaria Sol', dados: { telefone: '11 5555' } });
  const restrito = criarRegistro(db, helena.token, 'clientes', { titulo: 'Sigiloso', visibilidade: 'restrito' });
  expect(titulos(registros(db, helena.token, 'clientes'))).toEqual(['Sigiloso', 'Padaria Sol']);
  expect(titulos(registros(db, ana.token, 'clientes'))).toEqual(['Padaria Sol']);
  // Carla belongs to another office and gets an empty list, while Beto below lacks the module and
  // is refused outright.
  expect(registros(db, carla.token, 'clientes')).toEqual([]);
  expect(() => registros(db, beto.token, 'clientes')).toThrow('Seu perfil não permite consultar clientes');
  // The detail answers as if the record didn't exist, whereas `checarAcessoRegistro` tells the
  // same person to ask the manager.
  expect(() => detalheRegistro(db, ana.token, 'clientes', restrito.id)).toThrow(
    'Isto não existe mais, ou você não tem acesso',
  );
  expect(() => checarAcessoRegistro(db, ana.token, 'clientes', restrito.id)).toThrow(
    'Peça ao gerente do escritório o acesso a isto',
  );

  const acesso = { tipo: 'clientes', registroId: restrito.id, usuarioId: ana.id, ler: true, editar: false };
  concederAcessoRegistro(db, helena.token, acesso);
  expect(titulos(registros(db, ana.token, 'clientes'))).toEqual(['Sigiloso', 'Padaria Sol']);
  expect(() => concederAcessoRegistro(db, helena.token, { ...acesso, usuarioId: carla.id })).toThrow(
    'Esta pessoa não está mais no escritório',
  );
  // Granting with `ler: false` takes the access back, and the list is down to the open client
  // again.
  concederAcessoRegistro(db, helena.token, { ...acesso, ler: false });
  expect(registros(db, ana.token, 'clientes')).toHaveLength(1);
  // The audit comes newest first, so the revocation stands before the grant.
  const acoes = auditoria(db, helena.token).eventos.map(({ acao }) => acao);
  expect(acoes.slice(0, 2)).toEqual(['acesso-registro-revogado', 'acesso-registro-concedido']);

  // Ana can read this client, but the refusal comes from the module, before the record is looked
  // at.
  expect(() => atualizarRegistro(db, ana.token, 'clientes', comum.id, { titulo: 'X' })).toThrow('alterar clientes');
  // Only the description is sent: the title and the fields must come through untouched.
  const editado = atualizarRegistro(db, helena.token, 'clientes', comum.id, { descricao: 'Nova sede' });
  expect(editado).toMatchObject({ titulo: 'Padaria Sol', descricao: 'Nova sede', dados: { telefone: '11 5555' } });
});

test('a record whose fields cannot be read shows without them, the others as always', () => {
  const { db, helena } = escritorioNoServidor();
  const inteiro = criarRegistro(db, helena.token, 'clientes', {
    titulo: 'Padaria Sol',
    dados: { telefone: '11 5555' },
  });
  const { id } = criarRegistro(db, helena.token, 'clientes', { titulo: 'Danificado', dados: { telefone: '11 6666' } });
  // Nine characters of the JSON leave `{"telefon`, which can't be parsed. The record must still be
  // listed, with empty `dados`, and not bring down the whole list.
  db.prepare('UPDATE registros SET conteudo = substr(conteudo, 1, 9) WHERE id = ?').run(id);
  expect(registros(db, helena.token, 'clientes').map(({ id: deles, dados }) => [deles, dados])).toEqual([
    [id, {}],
    [inteiro.id, { telefone: '11 5555' }],
  ]);
});
