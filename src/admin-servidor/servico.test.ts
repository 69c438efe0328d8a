/*
 * Runs the office service over HTTP on temporary folders and checks what survives restarts,
 * crashes, failed writes and repeated requests, and who may call what. Most tests begin with
 * `abrirEscritorio`, which starts a service and hands out its people, its folder and a function
 * that sends requests. To see what is on disk rather than in memory, they open a second service on
 * the same folder. Started services are collected in `abertos` and stopped after each test.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { novaPessoa, novoEscritorio } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { derrubar, recriar } from '../../testing/queda.js';
import { escritorioLocal, semPesquisa } from '../../testing/servico-local.js';
import { SEM_SERVICOS } from '../central-servidor/sem-servicos.js';
import { criarServidorCentral } from '../central-servidor/servidor.js';
import type { Escrita } from '../http/uma-vez.js';
import { revogar } from './administracao/comercial.js';
import { lerEstado } from './arquivos.js';
import { abrirEstado } from './estado-guardado.js';
import type { PesquisaPublica } from './local.js';
import { ROTAS } from './rotas.js';
import { criarServico, type Servico } from './servico.js';

/**
 * The token has 24 characters, the shortest that `criarServico` accepts.
 */
const OPCOES = { ownerEmail: 'dono@pradolemos.adv.br', bootstrapToken: 'x'.repeat(24), pesquisa: semPesquisa };
const abertos: Servico[] = [];
// `splice(0)` empties the list while handing it over, so no service is stopped again after the
// next test.
afterEach(() => Promise.all(abertos.splice(0).map(({ parar }) => parar())));

/**
 * Registers the service before starting it, so that it is stopped even if the test fails later on.
 */
async function escutar(servico: Servico) {
  abertos.push(servico);
  return criarPedidor((await servico.iniciar()).port);
}

/**
 * Here `estado` is the path of the state file, not the state itself; that one comes from
 * `servico.getBase()`.
 */
async function abrirEscritorio(pesquisa?: PesquisaPublica) {
  const diretorio = join(novaPasta(), 'servico');
  const aberto = escritorioLocal(diretorio, pesquisa);
  return { ...aberto, diretorio, estado: join(diretorio, 'admin-estate.json'), pedir: await escutar(aberto.servico) };
}

/**
 * Reads through a service that is never started: creating one loads the file, so this shows what
 * was saved and not what the running service remembers.
 */
const clientesEm = (diretorio: string): string[] =>
  criarServico({ ...OPCOES, diretorio })
    .getBase()
    .operacional.clientes.map(({ titulo }) => titulo);

test('the state outlives the service, in a file for its owner alone; sessions and secrets don’t', async () => {
  const { servico, pedir, helena, diretorio, estado } = await abrirEscritorio();
  // Starting alone writes nothing; the file appears with the first change.
  expect(readdirSync(diretorio)).toEqual([]);
  await pedir('POST clientes', { titulo: 'Padaria Sol' }, helena);
  expect(readFileSync(estado, 'utf8')).not.toContain(helena.token);
  // The mask removes the bits for the file type and leaves the permissions: 0o700 for the folder
  // and 0o600 for the file, which give group and others nothing.
  expect([statSync(diretorio).mode & 0o777, statSync(estado).mode & 0o777]).toEqual([0o700, 0o600]);

  const outro = criarServico({ ...OPCOES, diretorio });
  expect(outro.getBase()).toEqual(servico.getBase());
  // The second service has the same accounts but an empty list of sessions, so a token from the
  // first one means nothing to it.
  expect(await (await escutar(outro))('GET sessao', undefined, helena)).toMatchObject({ status: 401 });
});

test('a lawsuit is followed from the moment in which it is entered, on both servers', async () => {
  const monitor = { ...semPesquisa.monitor, ajustes: { ativo: true } };
  const local = await abrirEscritorio({ ...semPesquisa, monitor });
  // `ajustes` is spread separately, since replacing it whole would lose the other settings of the
  // monitor.
  const seguindo = { ...SEM_SERVICOS.monitor, ajustes: { ...SEM_SERVICOS.monitor.ajustes, ativo: true } };
  const central = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db'), servicos: { monitor: seguindo } });
  const helena = novaPessoa(central.db, novoEscritorio(central.db, 'Prado & Lemos'), 'Helena Prado', [], 'gerente');
  const pedirAoCentral = criarPedidor(await central.iniciar());
  // The same steps run against both servers, so a difference between them fails here.
  for (const [pedir, quem] of [
    [local.pedir, local.helena],
    [pedirAoCentral, helena],
  ] as const) {
    const processo = { titulo: 'Silva x Banco', dados: { numeroCNJ: '5000002-62.2026.8.13.0024' } };
    const { id } = (await pedir('POST processos', processo, quem)).corpo.registro;
    expect((await pedir(`GET processos/${id}/andamentos`, undefined, quem)).corpo.alvos).toHaveLength(2);
  }
  // The central server is not in `abertos`, so the test has to stop it itself.
  await central.parar();
});

test('a change that was answered outlasts a power cut; a crash before that leaves the old or the new state, whole', async () => {
  const { pedir, helena, diretorio } = await abrirEscritorio();
  const incluir = (titulo: string) => pedir('POST clientes', { titulo }, helena);
  await incluir('Ana');
  const { mortes, cortes, depois } = await derrubar(diretorio, () => incluir('Caio'));
  // Once the answer is out, the change must be on disk even if the power goes at that moment.
  expect(clientesEm(recriar(depois))).toEqual(['Ana', 'Caio']);
  const pastas = [...mortes, ...cortes].map(recriar);
  // Comparing sets demands both outcomes: an interruption early enough to keep only Ana, one late
  // enough to show Caio too, and nothing else, such as an empty or unreadable state.
  expect(new Set(pastas.map((pasta) => clientesEm(pasta).join()))).toEqual(new Set(['Ana', 'Ana,Caio']));
  // What the crash has left half written goes with the next start.
  for (const pasta of pastas) expect(readdirSync(pasta)).toEqual(['admin-estate.json']);
});

test('what could not be written has not happened, and is entered once when it can', async () => {
  // Keeps the expected failures out of the test output and records them for the check below.
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { pedir, helena, diretorio, estado } = await abrirEscritorio();
  const { id: processoId } = (await pedir('POST processos', { titulo: 'Cobrança' }, helena)).corpo.registro;
  const termos = { processoId, titulo: 'Acordo', valorAcordoCentavos: 100_000, percentualBp: 3_000 };
  const { id } = (await pedir('POST financeiro/acordos', termos, helena)).corpo.acordo;
  // The bytes from before the failures, put back later to make the file writable again.
  const antes = readFileSync(estado);
  const receber = (chave?: string) => {
    const dados = { tipo: 'recebimento', valorCentavos: 10_000, descricao: 'Alvará' };
    return pedir(`POST financeiro/acordos/${id}/lancamentos`, dados, helena, chave);
  };

  rmSync(estado);
  // A folder in the place of the state file makes every save fail, while the service goes on
  // running.
  mkdirSync(estado);
  // Each attempt has its own key, so each is a new entry and not a repetition of the one before.
  for (const chave of ['a', 'b', 'c']) {
    expect(await receber(chave)).toEqual({
      status: 500,
      corpo: { erro: 'O servidor do escritório falhou. Tente de novo' },
    });
  }
  expect(registro).toHaveBeenCalledWith('Admin API:', expect.any(String));
  registro.mockRestore();
  // Reading needs only the state in memory, so it works while nothing can be saved.
  expect(await pedir('GET clientes', undefined, helena)).toMatchObject({ status: 200 });
  rmSync(estado, { recursive: true });
  writeFileSync(estado, antes);

  // Key `c` has failed before and must now be carried out, not answered with the old failure. The
  // total of 10,000 proves that the three failed attempts were undone in memory; had they stayed,
  // it would be 40,000.
  expect(await receber('c')).toMatchObject({ status: 201, corpo: { acordo: { totais: { recebimento: 10_000 } } } });
  // What failed left no line in the log either.
  const linhas = readFileSync(join(diretorio, 'auditoria-admin.ndjson'), 'utf8').split('\n');
  // Three failures and one success leave a single line, for an entry is noted only when it was
  // saved.
  expect(linhas.filter((linha) => linha.includes('lancamento-recebimento'))).toHaveLength(1);
});

test('an entry whose answer got lost is not made twice, also by a service that has started anew', async () => {
  const { pedir, helena, ana, diretorio, servico } = await abrirEscritorio();
  // All requests share the key `a`; only the title and the person vary.
  const incluir = (titulo: string, quem = helena) => pedir('POST clientes', { titulo }, quem, 'a');
  const primeira = await incluir('Padaria Sol');
  // The whole answer is equal, the id of the record included, so the first one was given again.
  expect(await incluir('Padaria Sol')).toEqual(primeira);
  // The same key with other content is no repetition. It is refused, and the message names what
  // was entered the first time.
  expect(await incluir('Padaria do Sol')).toMatchObject({
    status: 409,
    corpo: { erro: expect.stringContaining('como “Padaria Sol”') },
  });
  // A key counts for one person only: Ana does not get Helena's answer but is judged by her own
  // rights.
  expect(await incluir('Padaria Sol', ana)).toMatchObject({ status: 403 });
  // Whoever has lost the place in the office does not get the stored answer either.
  revogar(servico.getBase(), helena.vinculoId);
  expect(await incluir('Padaria Sol')).toMatchObject({ status: 403 });
  expect(clientesEm(diretorio)).toEqual(['Padaria Sol']);
  // The finished entry is part of the saved state, which is how a restarted service can recognise
  // a repetition.
  expect(criarServico({ ...OPCOES, diretorio }).getBase().escritasFeitas).toHaveLength(1);
});

test('half of a refused change is not saved with the next one', () => {
  const diretorio = novaPasta();
  // Works on the stored state directly, without a server and with a preparation that does nothing.
  const { estado, fazerUmaVez, salvar } = abrirEstado(diretorio, () => {});
  const recusada = () => {
    estado.accounts.push({ id: 'meia conta' } as never);
    // The action asks for a save before it fails, so `fazerUmaVez` must hold back that save as
    // well as undo the change.
    salvar();
    throw new Error('Recusado');
  };
  expect(() => fazerUmaVez('helena', { chave: 'a' } as Escrita, () => {}, recusada)).toThrow('Recusado');
  // A save writes what is in memory; a leftover of the refused change would reach the disk here.
  salvar();
  expect(lerEstado(diretorio)).toEqual({ accounts: [], invitations: [] });
});

// The first case breaks off inside a secret, and the expected message must not quote any of it.
test.each([
  ['{"accounts":[{"totpSecret":"SEGREDO', 'O arquivo admin-estate.json está danificado.'],
  ['{"accounts":[]}', 'Base administrativa inválida'],
  ['{"accounts":[],"invitations":[],"comercial":{}}', 'Dados comerciais inválidos'],
  ['{"accounts":[],"invitations":[],"operacional":{"usuarios":[]}}', 'Dados operacionais inválidos'],
])('a state that reads %s is left alone', (conteudo, recusa) => {
  const diretorio = novaPasta();
  const estado = join(diretorio, 'admin-estate.json');
  writeFileSync(estado, conteudo);
  // Given an `Error`, `toThrow` compares the whole message; a string would accept any message that
  // contains it.
  expect(() => criarServico({ ...OPCOES, diretorio })).toThrow(new Error(recusa));
  expect(readFileSync(estado, 'utf8')).toBe(conteudo);
});

/**
 * These office routes are skipped below, since they serve people who have not signed in or are
 * leaving.
 */
const ABERTAS = ['POST registrar', 'POST login', 'GET sessao', 'POST sair'];
/**
 * Values for placeholders that need a particular word; any other placeholder gets the id of Ana's
 * membership.
 */
const EXEMPLOS: Record<string, string> = { registro: 'clientes', tipo: 'tarefas' };

test('no route answers a stranger, nor somebody who belongs to the office no more', async () => {
  const { pedir, servico, ana } = await abrirEscritorio();
  // The administration lies directly under `/v1/`, outside the prefix that `pedir` uses for the
  // office.
  const administrar = criarPedidor((servico.server.address() as AddressInfo).port, '/v1/');
  revogar(servico.getBase(), ana.vinculoId);
  for (const { linha, padrao } of ROTAS) {
    const pedido = linha.replace(/\{(\w+)\}/g, (_, nome: string) => EXEMPLOS[nome] ?? ana.vinculoId);
    // A route's line does not show its prefix, so its pattern is tried on the office path to tell
    // the two kinds apart.
    const doEscritorio = padrao.test(`/v1/operacional/${pedido.split(' ')[1]}`);
    if (!doEscritorio) {
      expect([401, 403], linha).toContain((await administrar(pedido, {}, ana)).status);
    } else if (!ABERTAS.includes(linha)) {
      // Without a session the answer is 401. Ana's session still holds after she was removed, so
      // she gets 403.
      expect(await pedir(pedido, {}), linha).toMatchObject({ status: 401 });
      expect(await pedir(pedido, {}, ana), linha).toMatchObject({ status: 403 });
    }
  }
});

test('a member searches the public sources six times a minute, if the manager lets him', async () => {
  const pesquisar = vi.fn().mockResolvedValue({ status: 'parcial_por_cobertura', itens: [] });
  const { pedir, helena, ana, beto } = await abrirEscritorio({ ...semPesquisa, pesquisar });
  const buscar = (valor: string, quem = helena) => pedir('POST pesquisas/unificada', { valor, assincrona: true }, quem);
  expect(await buscar('Maria da Silva', ana)).toEqual({
    status: 403,
    corpo: { erro: 'Peça ao gerente do escritório o acesso às pesquisas' },
  });
  expect(await buscar('Maria da Silva')).toEqual({
    status: 200,
    corpo: { status: 'parcial_por_cobertura', itens: [] },
  });
  // Values that are refused count too: one good search and these five make six, and the seventh
  // gets 429.
  for (let vez = 0; vez < 5; vez++) expect(await buscar('123')).toMatchObject({ status: 400 });
  expect(await buscar('Maria da Silva')).toMatchObject({ status: 429 });
  // Only the first good search reached the source; neither Ana's, nor the malformed ones, nor the
  // one over the limit did.
  expect(pesquisar).toHaveBeenCalledOnce();
  const permissoes = ['pesquisas.utilizar'];
  await pedir('POST equipe/permissoes', { vinculoId: beto.vinculoId, permissoes }, helena);
  // Beto has a count of his own, so he can search although Helena has used hers up.
  expect(await buscar('Maria da Silva', beto)).toMatchObject({ status: 200 });
  expect(await pedir('GET fontes/status', undefined, ana)).toMatchObject({ corpo: { datajud: { habilitado: false } } });
});

test('a manager reads what happened in his office, and nothing of another', async () => {
  const { pedir, helena, ana, carla } = await abrirEscritorio();
  const { id } = (await pedir('POST clientes', { titulo: 'Padaria Sol' }, helena)).corpo.registro;
  await pedir('POST equipe/permissoes', { vinculoId: ana.vinculoId, permissoes: [] }, helena);
  await pedir('POST permissoes-registro', { tipo: 'clientes', registroId: id, usuarioId: ana.id, ler: true }, helena);
  const { eventos } = (await pedir('GET auditoria', undefined, helena)).corpo;
  expect(eventos).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ acao: 'clientes-criado', autorEmail: helena.email, detalhes: { registroId: id } }),
      expect.objectContaining({ acao: 'permissoes-colaborador-alteradas', autorEmail: helena.email, detalhes: {} }),
      expect.objectContaining({ acao: 'permissao-registro-alterada', autorEmail: helena.email }),
    ]),
  );
  // `arrayContaining` would accept further entries, so the number is checked as well.
  expect(eventos).toHaveLength(3);
  // Carla may read an audit, but hers is empty; Ana, who is no manager, may not read any.
  expect((await pedir('GET auditoria', undefined, carla)).corpo.eventos).toEqual([]);
  expect(await pedir('GET auditoria', undefined, ana)).toMatchObject({ status: 403 });
});
