/*
 * Starts the whole desktop core on temporary folders and talks to it as the pages do, by request
 * name through `atender`. The tests follow what spans several services: signing in and out, the
 * switch between local and server mode, renamed clients, timers and an interrupted import.
 * Accounts are written straight to the folder before a start, because the core reads its mode and
 * remembered login while it is being created.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import type { Minuta } from '../shared/documents/minutas.js';
import { PEDIDOS } from '../shared/ponte.js';
import type { Dialogos } from '../shared/sistema.js';
import type { Processo } from '../shared/store/processos.js';
import * as autenticacao from './acesso/conta-local.js';
import { criar as criarCredenciais } from './acesso/credenciais-seguras.js';
import type { Ambiente } from './ambiente.js';
import { lerConfiguracao } from './configuracao.js';
import { criarServicos } from './servicos.js';

const [EMAIL, SENHA] = ['ana@escritorio.example', 'segredo da Ana'];
/**
 * Replaces the system's key store with a reversible no-op: `cifrar` wraps the text in bytes and
 * `String` turns those bytes back into the same text.
 */
const protecao = {
  disponivel: () => true,
  armazenamento: () => 'secret-service',
  cifrar: (texto: string) => Buffer.from(texto),
  decifrar: String,
};

let pasta: string;
let pastaAplicativo: string;
beforeEach(() => {
  pasta = novaPasta();
  pastaAplicativo = novaPasta();
});
afterEach(() => vi.restoreAllMocks());

/**
 * Each call builds a new core over the same two folders, like a restart of the application.
 * `dialogos` is empty by default, so a test whose request opens a dialog has to pass its own.
 */
function iniciar(ambiente: NodeJS.ProcessEnv = {}, dialogos = {} as Dialogos) {
  const configuracao = lerConfiguracao({ ambiente, pasta, pastaAplicativo, empacotado: false });
  const contexto = { pasta, configuracao, empacotado: false, versao: '6.0.0', protecao, dialogos };
  const { atender } = criarServicos(contexto as Partial<Ambiente> as Ambiente);
  return (metodo: keyof typeof PEDIDOS, ...argumentos: unknown[]) =>
    atender({ janela: undefined }, PEDIDOS[metodo].canal, argumentos);
}

test('only local mode signs a remembered owner in, and server mode doesn’t forget the login', async () => {
  autenticacao.criar(pasta, SENHA, EMAIL);
  criarCredenciais({ pasta, protecao }).salvar('escritorio', EMAIL, SENHA);
  writeFileSync(join(pastaAplicativo, 'configuracao-distribuicao.json'), '{"servidorUrl":"https://central.example"}');
  const central = iniciar();
  // In server mode the saved login is reported as remembered but not used: `autenticado` stays
  // false.
  expect(await central('statusLocal')).toMatchObject({ autenticado: false, lembrar: { lembrado: true } });
  await expect(central('listarClientes')).rejects.toThrow('Isto só existe sem o servidor do escritório.');

  writeFileSync(join(pastaAplicativo, 'configuracao-distribuicao.json'), '{}');
  // Nobody calls `entrarLocal` here. The list answers because the restart in local mode signed the
  // owner in with the saved login, which the start in server mode had left in place.
  expect(await iniciar()('listarClientes')).toEqual([]);
});

test('a dialog that outlives the session gives nothing away', async () => {
  autenticacao.criar(pasta, SENHA, EMAIL);
  // The real resolver arrives when the dialog opens, so the choice can be made after the sign-out.
  // Called before that, this placeholder would swallow the path and `copia` would stay pending.
  let escolher = (_caminho: string) => {};
  const salvar = () => new Promise<string>((cumprir) => (escolher = cumprir));
  const pedir = iniciar({}, { salvar } as Partial<Dialogos> as Dialogos);
  await pedir('entrarLocal', EMAIL, SENHA);
  const copia = pedir('exportarBackup', 'frase longa do escritório');
  await pedir('sairLocal');
  escolher(join(pastaAplicativo, 'copia.vestorinbackup'));
  expect(await copia).toEqual({ cancelado: true });
});

test('what is written of a lawsuit names its client as he is called today', async () => {
  autenticacao.criar(pasta, SENHA, EMAIL);
  const propostos: unknown[] = [];
  // Records the proposed name and resolves to undefined, which counts as a cancelled dialog, so no
  // file is written.
  const salvar = async ({ nome }: { nome: string }) => void propostos.push(nome);
  const pedir = iniciar({}, { salvar } as Partial<Dialogos> as Dialogos);
  await pedir('entrarLocal', EMAIL, SENHA);
  const dados = { cliente: 'Marcia', area: 'Cível', responsavel: 'Ana' };
  const processo = (await pedir('salvarProcesso', dados)) as Processo;
  // The lawsuit was saved with the client called `Marcia`; renaming goes through the client's own
  // record. The export has to propose `Márcia Prado` although nobody saved the lawsuit again.
  await pedir('salvarCliente', { id: processo.clienteId, nome: 'Márcia Prado' });
  const minuta = (await pedir('salvarMinuta', {
    processoId: processo.id,
    titulo: 'Recurso',
    texto: 'Texto',
  })) as Minuta;
  await pedir('exportarMinuta', minuta.id, 'docx');
  expect(propostos).toEqual(['Recurso — Márcia Prado.docx']);
});

test('monitoring answers its owner, and rests in server mode', async () => {
  autenticacao.criar(pasta, SENHA, EMAIL);
  // Has to come before `iniciar`, so that the timers set by the core are fake ones: they can be
  // counted and do not fire during the test.
  vi.useFakeTimers();
  const pedir = iniciar();
  await expect(pedir('alertasContar')).rejects.toThrow('Entre de novo para continuar.');
  await pedir('entrarLocal', EMAIL, SENHA);
  expect(await pedir('alertasContar')).toBe(0);
  expect(await pedir('painelCentral')).toMatchObject({ eventos: [], totalPendentes: 0 });
  expect(await pedir('bancoAtualizarAgora')).toMatchObject({ atualizados: 0, pendentesRestantes: 0 });
  expect(await pedir('alertasVerificarAgora')).toMatchObject({ verificados: 0 });
  expect(await pedir('verificarMonitoramentoOficial')).toMatchObject({ consultados: 0 });
  const relogios = vi.getTimerCount();
  expect(relogios).toBeGreaterThan(0);
  iniciar({ VESTORIN_CENTRAL_URL: 'https://central.example' });
  // The first core's timers are still pending, so an unchanged count shows that the core in server
  // mode set none of its own.
  expect(vi.getTimerCount()).toBe(relogios);
  vi.useRealTimers();
});

test('what can’t be undone is told and keeps no office closed', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A journal cut off in the middle of its JSON: the import it belongs to can't be undone from it.
  // The owner has to be told, and the office still has to open.
  writeFileSync(join(pasta, '.migracao-em-andamento.json'), '{"pasta":');
  autenticacao.criar(pasta, SENHA, EMAIL);
  const pedir = iniciar();
  await pedir('entrarLocal', EMAIL, SENHA);
  expect(await pedir('recadosDoInicio')).toEqual([expect.stringMatching(/^Uma importação foi interrompida/)]);
  expect(await pedir('listarClientes')).toEqual([]);
});
