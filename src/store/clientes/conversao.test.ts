/*
 * Runs the conversion that links lawsuits to client records against real files and compares what
 * is on disk before and after. Every test starts in a fresh `dados` folder, fills it through
 * `gravar` or with raw text, calls `executar` or the start-up functions around it, and reads the
 * files back. After a successful run come inputs that are refused, then failures and stops midway,
 * where the marker file tells the next start that something has to be undone. `fs` is imported
 * whole as well, because one test replaces a member of it.
 */
import fs, { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { conteudoDe, derrubar, recriar } from '../../../testing/queda.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { prepararDados, recuperarDados } from '../recuperacao.js';
import { executar } from './conversao.js';

const PROCESSOS = 'processos-demo.json';
const CLIENTES = 'cadastro-clientes.json';
const MARCADOR = '.conversao-clientes-pendente.json';

let raiz: string;
let pasta: string;
beforeEach(() => {
  raiz = novaPasta();
  pasta = join(raiz, 'dados');
  mkdirSync(pasta);
});

const gravar = (arquivo: string, valor: unknown): void => writeFileSync(join(pasta, arquivo), JSON.stringify(valor));
const ler = <T>(arquivo: string): T[] => JSON.parse(readFileSync(join(pasta, arquivo), 'utf8'));
/**
 * Raw text, not parsed values, so even a rewrite with the same content in another format shows. A
 * missing file counts as undefined: one that was created and not taken back is a difference too.
 */
const dados = (em = pasta): (string | undefined)[] =>
  [PROCESSOS, CLIENTES].map((nome) =>
    fs.existsSync(join(em, nome)) ? readFileSync(join(em, nome), 'utf8') : undefined,
  );

/**
 * With client c1 on file, p1 (no link) and p2 (link to nobody) need a client, which makes 2.
 * Without c1, p3's link is dangling as well, which makes 3. The blank name of p4 never gets one.
 */
const ANTIGOS = [
  { id: 'p1', cliente: ' João da Silva ', status: 'Ativo' },
  { id: 'p2', cliente: 'João da Silva', clienteId: 'apagado' },
  { id: 'p3', cliente: 'Outro nome', clienteId: 'c1' },
  { id: 'p4', cliente: '  ' },
  null,
];

test('each lawsuit that names its client only by text gets a provisional client of its own', () => {
  gravar(PROCESSOS, ANTIGOS);
  gravar(CLIENTES, [{ id: 'c1', nome: 'Ana' }, null]);
  const antes = dados();
  const { associados, backup } = executar(pasta);
  expect(associados).toBe(2);

  const [ana, primeiro, segundo] = ler<Cliente>(CLIENTES);
  expect(ana).toEqual({ id: 'c1', nome: 'Ana' });
  expect(primeiro).toEqual({
    id: expect.stringMatching(/^[0-9a-f-]{36}$/),
    nome: 'João da Silva',
    documento: '',
    observacoes: 'Cadastro criado a partir do processo: confira os dados.',
    criadoEm: expect.stringMatching(/Z$/),
    atualizadoEm: primeiro!.criadoEm,
    revisaoIdentidade: true,
  });
  // Same name as p1's client, yet a second record: it takes the id p2 already pointed to. Both
  // carry the same time because one run reads the clock once.
  expect(segundo).toEqual({ ...primeiro, id: 'apagado' });
  // Only p1 changes. The slice ends before the null entry, which the rewritten list no longer has,
  // while the backup still does.
  expect(ler<Processo>(PROCESSOS)).toEqual([{ ...ANTIGOS[0], clienteId: primeiro!.id }, ...ANTIGOS.slice(1, 4)]);

  expect(dados(join(pasta, backup!))).toEqual(antes);
  expect(statSync(join(pasta, backup!)).mode & 0o777).toBe(0o700);
  expect(fs.existsSync(join(pasta, MARCADOR))).toBe(false);
  const depois = readdirSync(pasta);
  // Every named lawsuit has a valid link now, so this run returns before it makes a backup folder.
  expect(executar(pasta)).toEqual({ associados: 0 });
  expect(readdirSync(pasta)).toEqual(depois);
});

test('clients whose file is away for one start have their lawsuits again when it is back', () => {
  const processos = ['p1', 'p2'].map((id) => ({ id, numeroInterno: 1, cliente: 'Ana', clienteId: 'c1' }));
  gravar(PROCESSOS, processos);
  const [recado, ...outros] = prepararDados(pasta, String);
  expect(recado).toContain('O arquivo cadastro-clientes.json sumiu');
  expect(outros).toEqual([]);
  // One client for two lawsuits: p1 brings c1 into the known ids, and p2 then finds its link
  // valid. As the id comes from the link, the lawsuits stay unchanged.
  expect(ler<Cliente>(CLIENTES).map(({ id }) => id)).toEqual(['c1']);
  expect(ler(PROCESSOS)).toEqual(processos);
  expect(prepararDados(pasta, String)).toEqual([]);
});

// In the last case p1 and p2 still yield new clients. With p5 alone there would be nothing to
// convert, and `executar` would return before it looks at dangling links.
test.each([
  ['a damaged file of lawsuits', '[{"id":', '[]', 'O arquivo processos-demo.json está danificado.'],
  ['a client file that is no list', JSON.stringify(ANTIGOS), '{}', 'O arquivo cadastro-clientes.json está danificado.'],
  [
    'a lawsuit without a client name that points to nobody',
    JSON.stringify([...ANTIGOS, { id: 'p5', cliente: '', clienteId: 'sumido' }]),
    '[{"id":"c1"}]',
    'Os clientes de uma versão anterior não puderam ser ligados aos processos',
  ],
])('%s stops the conversion before it writes, and the office may open', (_, processos, clientes, mensagem) => {
  writeFileSync(join(pasta, PROCESSOS), processos);
  writeFileSync(join(pasta, CLIENTES), clientes);
  expect(() => executar(pasta)).toThrow(mensagem);
  expect(fs.existsSync(join(pasta, MARCADOR))).toBe(false);
  // No backup folder either: the checks come before the first file is prepared.
  expect(readdirSync(pasta)).toEqual([CLIENTES, PROCESSOS]);
  expect(dados()).toEqual([processos, clientes]);
});

test('a failure between the two files takes the first one back', () => {
  gravar(PROCESSOS, ANTIGOS);
  const antes = dados();
  const original = fs.renameSync;
  // Fails only when the lawsuits are moved into place, the second of the two files, so the clients
  // have been replaced by then.
  fs.renameSync = (de, para) => {
    if (para === join(pasta, PROCESSOS)) throw new Error('Acesso negado ao arquivo');
    original(de, para);
  };
  // Modules that import `renameSync` by name see the replacement only after this call, and the
  // original only after the one in `finally`.
  syncBuiltinESMExports();
  try {
    expect(() => executar(pasta)).toThrow('Acesso negado ao arquivo');
  } finally {
    fs.renameSync = original;
    syncBuiltinESMExports();
  }
  expect(fs.existsSync(join(pasta, MARCADOR))).toBe(false);
  expect(dados()).toEqual(antes);
});

test.each([
  // So begins many an office: no client was ever registered.
  [undefined, 3],
  [[{ id: 'c1' }], 2],
])('a conversion cut short anywhere leaves data that the next start puts right: %j', async (clientes, associados) => {
  gravar(PROCESSOS, ANTIGOS);
  if (clientes) gravar(CLIENTES, clientes);
  const antes = conteudoDe(pasta);
  const { mortes, cortes, depois } = await derrubar(pasta, () => executar(pasta));
  expect(executar(recriar(depois))).toEqual({ associados: 0 });
  const interrompidas = [...mortes, ...cortes].filter((disco) => disco.has(MARCADOR));
  // Keeps the loop below from passing because it had hardly any interrupted state to check.
  expect(interrompidas.length).toBeGreaterThan(4);
  for (const disco of interrompidas) {
    const em = recriar(disco);
    expect(recuperarDados(em)).toEqual([]);
    // Everything in the folder is as it was, so the conversion can run again from the start and
    // reach the same count.
    expect(conteudoDe(em)).toEqual(antes);
    expect(executar(em)).toMatchObject({ associados });
  }
});

// The first is valid JSON with a name that fails the pattern, the second is cut off. The third
// fits the pattern, 36 hex digits, but no such folder exists, hence the other message.
test.each([
  ['{"pasta":"../fora"}', 'O registro do que havia antes está danificado'],
  ['{"pas', 'O registro do que havia antes está danificado'],
  [`{"pasta":"resguardo-clientes-${'a'.repeat(36)}"}`, 'A cópia do que havia antes sumiu'],
])('a marker that leads nowhere stops everything and stays: %s', (marcador, mensagem) => {
  gravar(PROCESSOS, ANTIGOS);
  writeFileSync(join(pasta, MARCADOR), marcador);
  expect(() => executar(pasta)).toThrow(mensagem);
  // Were the marker removed, the next start would take half-converted files for good ones.
  expect(fs.existsSync(join(pasta, MARCADOR))).toBe(true);
  expect(ler(PROCESSOS)).toEqual(ANTIGOS);
});
