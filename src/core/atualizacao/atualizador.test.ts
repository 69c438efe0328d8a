/*
 * Runs the updater against a local publication and a new folder for each test, from the version
 * document to the started installer. The publication records the names requested from it, which is
 * how the tests tell a download from a reused file. Downloads, digests and the start of the
 * installer are real; only `aoPronta` and `sair` are mocks, and single tests replace `fetch` or
 * `console.warn`.
 */
import { appendFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, type Mock, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { criarPublicacao } from '../../../testing/publicacao.js';
import { executarSeparado } from '../../platform/sistema.js';
import type { NovaVersao } from '../../shared/atualizacao.js';
import { criar, maisNova, validarManifesto } from './atualizador.js';

let publicacao: Awaited<ReturnType<typeof criarPublicacao>>;
let pasta: string;
let aoPronta: Mock<(nova: NovaVersao) => void>;
let sair: Mock<() => void>;

beforeEach(async () => {
  publicacao = await criarPublicacao();
  pasta = join(novaPasta(), 'atualizacoes');
  aoPronta = vi.fn();
  sair = vi.fn();
});
afterEach(() => {
  vi.restoreAllMocks();
  publicacao.fechar();
});

/**
 * Far below the default of 400 MiB, so that a test can exceed the limit with a small body.
 */
const MAIOR_INSTALADOR = 1024 * 1024;

/**
 * Each call gives an updater that remembers no ready version but shares the folder, as after a
 * restart. The path and query of the origin must be dropped, or no request would find its
 * document.
 */
const iniciar = () =>
  criar({
    versaoAtual: '6.0.9',
    origem: `${publicacao.origem}/ignorado?x`,
    pasta,
    maiorInstalador: MAIOR_INSTALADOR,
    aoPronta,
    sair,
    executar: executarSeparado,
  });

// Parts are compared as numbers: 10 against 9 makes 6.0.10 newer, where comparing text would say
// the opposite. A version of another form is never newer, even with a higher first number.
test.each([
  ['6.0.10', '6.0.9', true],
  ['7.0.0', '6.9.9', true],
  ['6.0.9', '6.0.9', false],
  ['5.9.9', '6.0.0', false],
  ['7.0', '6.0.0', false],
  ['7.0.0-beta', '6.0.0', false],
])('%s newer than %s: %s', (primeira, segunda, esperado) => expect(maisNova(primeira, segunda)).toBe(esperado));

test('a version document must say everything in its own form', () => {
  const manifesto = { versao: '6.1.0', arquivo: 'Vestorin-Setup-6.1.0.exe', sha256: 'a'.repeat(64) };
  // Notes that are too long are cut, not refused.
  expect(validarManifesto({ ...manifesto, notas: 'x'.repeat(600) }).notas).toHaveLength(500);
  // Each row spoils one field of a valid document. The name with `../` matters most, because the
  // name is joined to the download folder.
  for (const [mudanca, recusa] of [
    [{ versao: '6.1' }, 'Versão anunciada inválida.'],
    [{ arquivo: '../Vestorin-Setup-6.1.0.exe' }, 'Nome do instalador inválido.'],
    [{ arquivo: 'Vestorin-Setup-6.1.0.msi' }, 'Nome do instalador inválido.'],
    [{ sha256: 'a'.repeat(63) }, 'Impressão digital (SHA-256) inválida.'],
  ] as const) {
    expect(() => validarManifesto({ ...manifesto, ...mudanca })).toThrow(recusa);
  }
  expect(() => validarManifesto(null)).toThrow('Manifesto de atualização inválido.');
});

test('finds a new version, downloads it once and starts its installer', async () => {
  const atualizador = iniciar();
  await expect(atualizador.instalar()).rejects.toThrow('Não há nova versão pronta.');
  const arquivo = publicacao.publicar('6.0.10', { notas: 'Backup mais rápido.' });
  const achada = { nova: true, pronta: true, versao: '6.0.10' };
  // Two checks at once share one promise, so the document and the installer are each requested
  // once. The third check reads the document again, finds the installer's digest unchanged, and
  // neither downloads nor announces it.
  expect(await Promise.all([atualizador.verificar(), atualizador.verificar()])).toEqual([achada, achada]);
  expect(await atualizador.verificar()).toEqual(achada);
  expect(publicacao.pedidos).toEqual(['versao.json', arquivo, 'versao.json']);
  const nova = { versao: '6.0.10', notas: 'Backup mais rápido.' };
  expect(aoPronta.mock.calls).toEqual([[nova]]);
  expect(atualizador.status()).toEqual({ versaoAtual: '6.0.9', pronta: nova, erro: '' });

  // The new updater has nothing ready in memory, but the file on disk has the announced digest, so
  // the check takes it without a download.
  const reaberto = iniciar();
  await reaberto.verificar();
  expect(publicacao.pedidos.filter((nome) => nome === arquivo)).toHaveLength(1);

  expect(await reaberto.instalar()).toEqual({ instalando: true, versao: '6.0.10' });
  expect(sair).toHaveBeenCalledOnce();
  const iniciado = join(pasta, `${arquivo}.iniciado`);
  // `instalar` answers once the installer has started, not when it ends, so its output has to be
  // waited for.
  await expect.poll(() => existsSync(iniciado) && readFileSync(iniciado, 'utf8')).toBe('/S --force-run --updated\n');
});

// The preparations are functions because this table is built before `beforeEach` has created the
// publication.
test.each<[string, () => unknown, object]>([
  ['nothing published', () => undefined, { nova: false }],
  ['the running version', () => publicacao.publicar('6.0.9'), { nova: false, versao: '6.0.9' }],
  [
    'a server in trouble',
    () => publicacao.responder(503),
    { nova: false, erro: 'Não foi possível saber se há nova versão. O Vestorin tenta de novo mais tarde.' },
  ],
  ['a redirect', () => publicacao.responder(302), { nova: false, erro: 'fetch failed' }],
  [
    'an endless document',
    () => publicacao.responder(200, `{"versao":"${'9'.repeat(65_536)}"}`),
    { nova: false, erro: 'Manifesto de atualização inválido.' },
  ],
])('downloads nothing after %s', async (_caso, preparar, resposta) => {
  // The endless document has 65,536 digits and 13 other characters, just over the limit of 64 KiB,
  // so it fails while being read. The redirect fails inside `fetch`, which was told not to follow
  // any.
  preparar();
  const atualizador = iniciar();
  expect(await atualizador.verificar()).toEqual(resposta);
  expect(publicacao.pedidos).toEqual(['versao.json']);
  expect(atualizador.status().pronta).toBeNull();
});

test('an installer of another digest, or an endless one, leaves no file and keeps the earlier update', async () => {
  const atualizador = iniciar();
  const anterior = publicacao.publicar('6.1.0');
  await atualizador.verificar();

  // The digest has the right form, so the document passes and the mismatch shows only after the
  // download.
  publicacao.publicar('6.2.0', { sha256: '0'.repeat(64) });
  expect((await atualizador.verificar()).erro).toMatch(/^A nova versão chegou danificada/);
  publicacao.publicar('6.3.0');
  const { fetch } = globalThis;
  const enorme = new Response(new Uint8Array(MAIOR_INSTALADOR + 1));
  // The first request, for the version document, still reaches the publication; the second gets a
  // body one byte over the limit.
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(fetch).mockResolvedValueOnce(enorme);
  expect((await atualizador.verificar()).erro).toBe('O arquivo da nova versão é grande demais e foi descartado.');
  // The partial file is deleted on failure, and older installers go only after a new one has taken
  // its place, so 6.1.0 is still there to install.
  expect(readdirSync(pasta)).toEqual([anterior]);
  expect(atualizador.status()).toMatchObject({
    pronta: { versao: '6.1.0' },
    erro: 'O arquivo da nova versão é grande demais e foi descartado.',
  });

  const atual = publicacao.publicar('6.4.0');
  await atualizador.verificar();
  // A successful download deletes the other files in the folder and clears the earlier error.
  expect(readdirSync(pasta)).toEqual([atual]);
  expect(atualizador.status()).toMatchObject({ pronta: { versao: '6.4.0' }, erro: '' });
});

test('an installer that was changed is refused, and downloaded again by the next check', async () => {
  const atualizador = iniciar();
  const arquivo = publicacao.publicar('6.1.0');
  await atualizador.verificar();
  // Added bytes change the digest, which `instalar` computes again just before starting the file.
  appendFileSync(join(pasta, arquivo), 'echo intruso\n');
  await expect(atualizador.instalar()).rejects.toThrow(
    'O arquivo da nova versão foi mudado. O Vestorin o baixa de novo.',
  );
  expect(sair).not.toHaveBeenCalled();
  // The announced version is the same as the ready one, so only the failed digest makes this check
  // download it again.
  await atualizador.verificar();
  expect(await atualizador.instalar()).toMatchObject({ instalando: true });
});

test('an installer that does not start leaves the application running', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const atualizador = iniciar();
  // The download is intact and its digest matches, but its first line names an interpreter that
  // does not exist, so only the start fails.
  publicacao.publicar('6.1.0', {}, '#!/programa/que/falta\n');
  await atualizador.verificar();
  await expect(atualizador.instalar()).rejects.toThrow('O sistema não deixou a instalação começar.');
  expect(sair).not.toHaveBeenCalled();
});

test.each([
  ['https://vestorin.example', true],
  ['http://localhost:8080', true],
  ['http://vestorin.example', false],
  ['http://127.0.0.1.example', false],
  ['ftp://localhost', false],
  ['vestorin.example', false],
])('update origin %s: %s', (endereco, aceita) => {
  // The origin is checked on creation, before any request. Host names must match exactly:
  // `127.0.0.1.example` only begins like the local address and is refused.
  const criado = () => criar({ versaoAtual: '6.0.0', origem: endereco, pasta, aoPronta, sair, executar: vi.fn() });
  if (aceita) expect(criado).not.toThrow();
  else expect(criado).toThrow('Atualização só por HTTPS.');
});
