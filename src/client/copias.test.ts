/*
 * Copies from a folder of JSON files straight into the server's own import functions, which the
 * mocked chamar calls in place of a request. Before each test the folder, the server, the session
 * and the copies are made anew. The tests prepare a copy, then confirm it with its token and the
 * office's name, one package per call, and look at what the server holds, what was left out and
 * who is refused.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { escritorioNoServidor, registros } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { importarLegado as importarItens, listar } from '../central-servidor/itens/itens.js';
import { importarLegado } from '../central-servidor/registros/legado.js';
import { gravarJson } from '../disk/json.js';
import type { SessaoOperacional } from '../shared/acesso.js';
import { COLECOES } from '../store/colecoes.js';
import type { ClienteOperacional } from './cliente-operacional.js';
import { criarCopias } from './copias.js';

const pedido = { janela: undefined };
const NOME = 'Prado & Lemos';

let pasta: string;
let servidor: ReturnType<typeof escritorioNoServidor>;
/**
 * The mocked status reads this variable at each call, so a test changes who is signed in by
 * assigning to it.
 */
let sessao: SessaoOperacional;
let copias: ReturnType<typeof criarCopias>;
const chamar = vi.fn<ClienteOperacional['chamar']>();

beforeEach(() => {
  pasta = novaPasta();
  servidor = escritorioNoServidor();
  const { db, escritorioId, helena } = servidor;
  const escritorio = { id: escritorioId, nome: NOME };
  sessao = { autenticado: true, ativado: true, modoCentral: true, perfil: 'gerente', escritorio };
  chamar.mockReset().mockImplementation(async (caminho, chamada) => {
    const importar = caminho.endsWith('migracao/legado') ? importarLegado : importarItens;
    // The round trip through JSON gives the importer what a request body would carry: fields that
    // are undefined vanish, and no object is shared with the packages waiting in the client.
    return importar(db, helena.token, JSON.parse(JSON.stringify(chamada?.dados)));
  });
  const operacional = { chamar, status: async () => sessao } as unknown as ClienteOperacional;
  copias = criarCopias({ pasta, operacional, colecoes: COLECOES });
});
// Here and not at the end of the test that fakes the clock, so that a failure there doesn't leave
// later tests with a frozen date.
afterEach(() => vi.useRealTimers());

const guardar = (arquivo: string, valor: unknown) => gravarJson(join(pasta, arquivo), valor);
const guardarClientes = (quantos: number, campos: object = {}) =>
  guardar(
    'cadastro-clientes.json',
    Array.from({ length: quantos }, (_, i) => ({ id: `c${i}`, nome: `Cliente ${i}`, ...campos })),
  );
const guardarProcessos = (quantos: number, clienteDe: (i: number) => string) =>
  guardar(
    'processos-demo.json',
    Array.from({ length: quantos }, (_, i) => ({ id: `p${i}`, area: 'Cível', clienteId: clienteDe(i) })),
  );
const noDisco = () => readdirSync(pasta).map((nome) => [nome, readFileSync(join(pasta, nome), 'utf8')]);

/**
 * Each confirmation sends one package and tells how many are left, so this repeats until faltam is
 * 0. An error ends it, and calling it again with the same token goes on from the package that
 * failed.
 */
async function copiarTudo(token: string) {
  let andamento = await copias.atendentes.operacionalConfirmarMigracao(pedido, token, NOME);
  while (andamento.faltam) andamento = await copias.atendentes.operacionalConfirmarMigracao(pedido, token, NOME);
  return andamento;
}

test('a large office goes up in packages; one that fails is sent again, and the next copy finds it all there', async () => {
  // An "á" takes two bytes in UTF-8: a client weighs over 4,000 bytes and all 400 over 1.6 MB,
  // more than one package holds.
  guardarClientes(400, { observacoes: 'á'.repeat(2_000) });
  guardarProcessos(320, (i) => `c${i}`);
  const antes = noDisco();
  const { token, quantidades, escritorio } = await copias.atendentes.operacionalPrepararMigracao(pedido);
  expect([escritorio, quantidades]).toEqual([NOME, { clientes: 400, processos: 320 }]);
  // Two clicks at once. The spaces around the first name are trimmed, so it passes and marks the
  // copy as being sent; the second finds that mark and is refused.
  const cliques = [` ${NOME} `, NOME].map((nome) =>
    copias.atendentes.operacionalConfirmarMigracao(pedido, token, nome),
  );
  expect((await Promise.allSettled(cliques)).map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  // Fails the next call only. The package stays first in the queue, which is why the totals below
  // still come to 400 and 320 with nothing ignored.
  chamar.mockRejectedValueOnce(new Error('a conexão foi interrompida'));
  await expect(copiarTudo(token)).rejects.toThrow('a conexão foi interrompida');
  expect(await copiarTudo(token)).toMatchObject({
    importados: { clientes: 400, processos: 320 },
    ignorados: { clientes: 0, processos: 0 },
    faltam: 0,
  });
  const processos = registros(servidor.db, servidor.helena.token, 'processos');
  // 320 different central ids mean that each lawsuit was tied to a client of its own, though the
  // two may have travelled in different packages.
  expect(new Set(processos.map(({ clienteCentralId }) => clienteCentralId)).size).toBe(320);
  const outra = await copias.atendentes.operacionalPrepararMigracao(pedido);
  expect((await copiarTudo(outra.token)).ignorados).toEqual({ clientes: 400, processos: 320 });
  expect(noDisco()).toEqual(antes);
});

test('what no server takes stays here and is named; the rest goes', async () => {
  const [grande, bom] = [
    { id: 'c0', nome: 'Grande', observacoes: 'x'.repeat(50_000) },
    { id: 'c1', nome: 'Bom' },
  ];
  // Of five records two go up, c1 and p1. c0 is too large, its lawsuit p0 falls with it, and the
  // second c1 is a repeat. p0 has no field that could serve as a title, so it is named by its
  // position, counted from 1.
  guardar('cadastro-clientes.json', [grande, bom, bom]);
  guardarProcessos(2, (i) => `c${i}`);
  const previa = await copias.atendentes.operacionalPrepararMigracao(pedido);
  expect(previa).toMatchObject({
    total: 2,
    deFora: [
      { titulo: 'Grande (clientes)', motivo: 'Registro individual excede 50 KB' },
      { titulo: 'Bom (clientes)', motivo: 'Registro repetido' },
      { titulo: 'Registro 1 (processos)', motivo: 'O cliente deste processo não está na cópia' },
    ],
  });
  expect((await copiarTudo(previa.token)).importados).toEqual({ clientes: 1, processos: 1 });
});

test('only the manager who prepared a copy sends it, to that office, within ten minutes', async () => {
  const { operacionalPrepararMigracao: preparar, operacionalConfirmarMigracao: confirmar } = copias.atendentes;
  expect(await preparar(pedido)).toMatchObject({ total: 0, deFora: [] });
  guardarClientes(1);
  // Only Date is faked: the copy measures its validity by it, while promises and timers run as
  // usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  const primeira = await preparar(pedido);
  // A copy keeps one preparation at a time, so this one makes the first token worthless.
  const { token } = await preparar(pedido);
  await expect(confirmar(pedido, primeira.token, NOME)).rejects.toThrow('A conferência ficou velha.');
  await expect(confirmar(pedido, token, 'PRADO & LEMOS')).rejects.toThrow(
    'Digite o nome do escritório como aparece aqui',
  );
  const gerente = sessao;
  // Each case changes one thing about the session while token and name stay right. The last office
  // has the same name and another id: it is the id that counts.
  for (const outra of [
    { perfil: 'colaborador' as const },
    { ativado: false },
    { escritorio: { id: 'x', nome: NOME } },
  ]) {
    sessao = { ...gerente, ...outra };
    await expect(confirmar(pedido, token, NOME)).rejects.toThrow('A conferência ficou velha.');
  }
  sessao = { ...gerente, perfil: 'colaborador' };
  await expect(preparar(pedido)).rejects.toThrow('Só o gerente copia dados para o servidor');
  sessao = gerente;
  // 601 seconds, one more than the ten minutes that a preparation holds.
  vi.advanceTimersByTime(601_000);
  await expect(confirmar(pedido, token, NOME)).rejects.toThrow('A conferência ficou velha.');
  const ultima = await preparar(pedido);
  copias.esquecer();
  await expect(confirmar(pedido, ultima.token, NOME)).rejects.toThrow('A conferência ficou velha.');
  expect(chamar).not.toHaveBeenCalled();
  // An object where a list belongs stops the preparation; it isn't taken for an empty list.
  guardar('cadastro-clientes.json', { nenhum: true });
  await expect(preparar(pedido)).rejects.toThrow('O arquivo cadastro-clientes.json está danificado.');
});

test('records of the other lists become items of texts', async () => {
  const { operacionalPrepararModulos: preparar, operacionalConfirmarModulos: confirmar } = copias.atendentes;
  expect(await preparar(pedido)).toMatchObject({ quantidades: {}, total: 0 });
  // f1 has a number, a boolean, a null and a list, to show what becomes of each; f2 has no field
  // for a title or a description, so both are filled in.
  guardar('cadastro-financeiro.json', [
    { id: 'f1', descricao: 'Honorários', valor: 1500, pago: false, processoId: null, parcelas: [1] },
    { id: 'f2', status: 'Pago' },
  ]);
  guardar('cadastro-colaboradores.json', [{ id: 'ana', nome: 'Ana' }]);
  guardar('processos-demo.json', [{ id: 'p1', cliente: 'Padaria Sol', numero: '' }]);
  guardar('cadastro-agenda.json', [{ id: 'a1', titulo: 'Audiência', responsavelId: 'ana', processoId: 'p1' }]);
  const { token, quantidades } = await preparar(pedido);
  // Only types with records are counted here, unlike the copy of clients and lawsuits, which also
  // names its empty lists.
  expect(quantidades).toEqual({ agenda: 1, financeiro: 2 });
  expect(await confirmar(pedido, token, NOME)).toMatchObject({ importados: { financeiro: 2 }, faltam: 0 });
  expect(listar(servidor.db, servidor.helena.token, 'agenda').registros).toMatchObject([
    { dados: { responsavel: 'Ana', processo: 'Padaria Sol' } },
  ]);
  const { registros: itens } = listar(servidor.db, servidor.helena.token, 'financeiro');
  expect(itens.map(({ titulo, descricao, situacao }) => [titulo, descricao, situacao])).toEqual([
    ['Registro 2', 'Importação para conferência', 'Pago'],
    ['Honorários', 'Honorários', 'ativo'],
  ]);
  // Number and boolean became texts, null became an empty one, and the list parcelas stayed
  // behind. With no lawsuit behind processoId, no field processo was added.
  expect(itens[1]?.dados).toEqual({ id: 'f1', descricao: 'Honorários', valor: '1500', pago: 'false', processoId: '' });
});
