/*
 * Runs the functions of the funnel on the office of `escritorioNoServidor`, through the tokens of
 * its people. One lead is taken from creation to client and checked against who may see, change or
 * remove it; then a client record is made to fail, and the figures are checked with values at the
 * edges. The steps of the first test build on each other.
 */
import { expect, test, vi } from 'vitest';
import { escritorioNoServidor, novaPessoa, registros } from '../../../testing/escritorio-no-servidor.js';
import { atualizarRegistro } from '../registros/registros.js';
import { atualizar, converter, criar, funil, listar, mover, origens, remover } from './captacao.js';

test('a lead goes through the funnel and becomes a client', () => {
  const { db, escritorioId, helena, ana, beto, carla } = escritorioNoServidor();
  const dados = {
    nome: ' Padaria Sol ',
    contato: '11 5555',
    origem: ' ',
    valorCentavos: 12.5,
    observacoes: 'Ligar às 9h',
  };
  const { lead } = criar(db, helena.token, dados);
  expect(lead).toMatchObject({ nome: 'Padaria Sol', origem: 'Outro', valorCentavos: 13, etapaRotulo: 'Novo contato' });
  // The stage sent here has no effect: after creation only `mover` and `converter` change it.
  expect(atualizar(db, helena.token, lead.id, { area: 'Civil', etapa: 'perdido' }).lead).toMatchObject({
    area: 'Civil',
    contato: '11 5555',
    valorCentavos: 13,
    etapa: 'novo',
  });
  // Every object has a `constructor`, so this would pass a lookup by key, but not one in the list
  // of stages.
  expect(() => mover(db, helena.token, lead.id, { etapa: 'constructor' })).toThrow('Etapa inválida.');
  // The stage alone makes no client; `converter` looks at `clienteId` and still goes through.
  mover(db, helena.token, lead.id, { etapa: 'ganho' });

  const { clienteCriado, clienteId } = converter(db, helena.token, lead.id);
  expect(clienteCriado).toBe(true);
  expect(registros(db, ana.token, 'clientes')).toMatchObject([
    {
      id: clienteId,
      titulo: 'Padaria Sol',
      descricao: 'Origem: Outro · Ligar às 9h',
      dados: { nomeCompleto: 'Padaria Sol', telefone: '11 5555' },
    },
  ]);
  expect(() => converter(db, helena.token, lead.id)).toThrow('Esta pessoa já é cliente.');

  expect(listar(db, ana.token).leads).toHaveLength(1);
  // Of a client who is hidden from her, the figures stay.
  const esconder = (visibilidade: string) =>
    atualizarRegistro(db, helena.token, 'clientes', clienteId, { visibilidade });
  esconder('restrito');
  // The lead follows the client's record out of Ana's list, while `funil` counts the whole office
  // and still has one won.
  expect([listar(db, ana.token).leads, listar(db, helena.token).leads.length, funil(db, ana.token).ganhos]).toEqual([
    [],
    1,
    1,
  ]);
  esconder('escritorio');
  expect(listar(db, ana.token).leads).toHaveLength(1);
  expect(listar(db, carla.token).leads).toEqual([]);
  expect(() => listar(db, beto.token)).toThrow('Peça ao gerente do escritório o acesso aos clientes');
  expect(() => mover(db, ana.token, lead.id, { etapa: 'novo' })).toThrow(
    'Peça ao gerente do escritório o acesso aos clientes',
  );
  // Carla passes the check of access but can't see the lead, so she gets the answer for one that
  // is gone.
  expect(() => remover(db, carla.token, lead.id)).toThrow('Esta pessoa não está mais na captação');
  const rita = novaPessoa(db, escritorioId, 'Rita Sá', ['clientes.editar']);
  expect(() => remover(db, rita.token, lead.id)).toThrow('Só o gerente ou quem criou pode excluir.');
  remover(db, rita.token, criar(db, rita.token, { nome: 'Engano' }).lead.id);
  for (const nome of [null, 'x', 'x'.repeat(161)]) {
    expect(() => criar(db, rita.token, { nome })).toThrow('Informe o nome.');
  }
});

test('a client record that fails leaves a lead that can be converted again', () => {
  const { db, helena } = escritorioNoServidor();
  const { lead } = criar(db, helena.token, { nome: 'Padaria Sol' });
  const falha = vi.spyOn(console, 'error').mockReturnValue();
  // Every insert into `registros` now fails, so `criarRegistro` throws and `criarCliente` returns
  // ''.
  db.exec("CREATE TRIGGER cheio BEFORE INSERT ON registros BEGIN SELECT RAISE(FAIL, 'disco cheio'); END");
  const resposta = converter(db, helena.token, lead.id);
  expect(resposta).toMatchObject({ clienteCriado: false, clienteId: '', lead: { etapa: 'ganho', clienteId: '' } });
  expect(falha.mock.lastCall).toContain('disco cheio');
  falha.mockRestore();
  db.exec('DROP TRIGGER cheio');
  expect(converter(db, helena.token, lead.id).clienteCriado).toBe(true);
});

test('figures count what is closed, and stand whatever was typed', () => {
  const { db, helena } = escritorioNoServidor();
  expect(funil(db, helena.token)).toMatchObject({ total: 0, taxaConversao: 0, valorEmAbertoCentavos: 0 });
  const novos = (quantos: number, etapa: string, valorCentavos: unknown, origem: string) => {
    for (let vez = 0; vez < quantos; vez++) criar(db, helena.token, { nome: 'Lead', etapa, valorCentavos, origem });
  };
  // 29 of 200 closed ones is 14.5 percent on paper, but 29 / 200 * 100 comes out just below it and
  // rounds to 14.
  novos(29, 'ganho', 1_000, 'Site');
  novos(171, 'perdido', 500, 'site');
  // 9e18 is capped at the largest safe integer; '1e999' is infinite and -10 negative, and both
  // become 0. The open value is thus twice the cap.
  novos(2, 'novo', 9e18, 'Site');
  novos(1, 'proposta', '1e999', 'Site');
  novos(1, 'contato', -10, 'Site');
  expect(funil(db, helena.token)).toMatchObject({
    total: 204,
    ganhos: 29,
    perdidos: 171,
    emAberto: 4,
    // 14.4999…
    taxaConversao: 14,
    valorGanhoCentavos: 29_000,
    valorEmAbertoCentavos: 2 * Number.MAX_SAFE_INTEGER,
  });
  // Origins are grouped as typed, so 'site' and 'Site' stay apart. Of the 33 under 'Site' 4 are
  // open and don't count in the rate: 29 of 29 is 100.
  expect(origens(db, helena.token).origens).toMatchObject([
    { origem: 'site', total: 171, ganhos: 0, taxaConversao: 0 },
    { origem: 'Site', total: 33, ganhos: 29, emAberto: 4, taxaConversao: 100, valorGanhoCentavos: 29_000 },
  ]);
  // Open leads come before closed ones, and the last created of them was the one in 'contato'.
  const [primeiro] = listar(db, helena.token).leads;
  expect(primeiro).toMatchObject({ etapa: 'contato', valorCentavos: 0 });
});
