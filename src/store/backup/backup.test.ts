/*
 * Backs up, verifies and restores a small office in a temporary folder, with real files and real
 * encryption. The setup fills that folder anew for each test, and simulated dialogs answer with
 * the path in `escolhido`, so a test picks the file to save or open by assigning that variable
 * before the call. Most checks take a snapshot of the folder's contents, run an operation and
 * compare again, which shows both what came back and that a refused operation touched nothing. Two
 * tests replace functions of `node:fs` to imitate a failing disk and have to put them back, as the
 * module is shared by the tests that follow.
 */
import { randomBytes } from 'node:crypto';
import fs, {
  fstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { basename, dirname, join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { beforeEach, describe, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { conteudoDe } from '../../../testing/queda.js';
import { gravarArquivo } from '../../disk/arquivo.js';
import { diaDoCarimbo, hoje } from '../../shared/datas.js';
import type { Minuta } from '../../shared/documents/minutas.js';
import { COLECOES } from '../colecoes.js';
import { prepararDados, recuperarDados } from '../recuperacao.js';
import { copiasDeRestauracao, criar } from './backup.js';
import { criar as criarAutomatico } from './backup-local-automatico.js';
import { cifrarBlocos } from './blocos-cifrados.js';
import { bytesDoBackup, dadosParaBackup, textoDoBackup } from './conteudo-a-gravar.js';

const MIB = 1024 * 1024;
/**
 * Has 25 characters, within the 12 to 256 that the error messages ask for.
 */
const SENHA = 'frase longa do escritório';
const ANEXO = '0f8fad5b-d9cb-469f-a165-70867728950e.pdf';
const COMPROVANTE = '7c9e6679-7425-40de-944b-e07fc1f90ae7.png';
const VINCULADO = { id: '16fd2706-8baf-433b-82eb-8c7fada847da', tipo: '.docx' };
/**
 * Archived, since `ativo` is false: while it stays so, an export doesn't report the document as
 * lost when its file is gone.
 */
const ITEM = { ...VINCULADO, escopo: 'cliente', entidadeId: 'c1', nome: 'Contrato', ativo: false };
/**
 * Goes into the unencrypted backups. The folder gets another text, with one lawsuit in it, so a
 * restored bank can be told from the one that was there.
 */
const BANCO = '{"versao":1,"processos":{}}';
const ARQUIVO_VINCULADO = `documentos-vinculados-v522/${VINCULADO.id}.docx`;

let raiz: string;
let pasta: string;
/**
 * What both dialogs answer. Undefined stands for a dialog that the user closed.
 */
let escolhido: string | undefined;
let proposto: string;
let backup: ReturnType<typeof criar>;
/**
 * The bank's text at the moment the callback runs, not at the end of the restore: it equals the
 * restored text only if the file was in place before the callback was called.
 */
let bancoRelido: string | undefined;

beforeEach(() => {
  raiz = novaPasta();
  pasta = join(raiz, 'dados');
  escolhido = join(raiz, 'copia.vestorinbackup');
  gravar('cadastro-clientes.json', [{ id: 'c1', nome: 'João Gonçalves' }]);
  gravar('processos-demo.json', [{ id: 'p1', numeroInterno: 7, clienteId: 'c1', cliente: 'João Gonçalves' }]);
  // The null and the path that leads out of the folder are there on purpose: an export has to get
  // past both, and the first test expects it to report nothing as lost.
  gravar('documentos-demo.json', [{ id: 'd1', anexo: { arquivo: ANEXO } }, null, { anexo: { arquivo: '../segredo' } }]);
  gravar('cadastro-prazos.json', [{ id: 't1', comprovante: { arquivo: COMPROVANTE } }]);
  gravar('escritorio-config.json', { nome: 'Souza & Lima' });
  gravar('documentos-vinculados-v522/indice.json', [ITEM]);
  // The length leaves a remainder of 2 when divided by 3, so its Base64 form ends in padding. The
  // empty file on the next line is the other extreme: it has to come back as a file with no bytes,
  // not go missing.
  gravar(`anexos-laboratorio/${ANEXO}`, randomBytes(100_001));
  gravar(`comprovantes-tarefas/${COMPROVANTE}`, Buffer.alloc(0));
  gravar(ARQUIVO_VINCULADO, randomBytes(50_000));
  // Only the first `{}` is replaced, which gives `{"versao":1,"processos":{"1":{…}}}`.
  gravar('banco-processos.json', Buffer.from(BANCO.replace('{}', '{"1":{"numero":"1","monitorado":true}}')));
  gravar('alertas-djen.json', [{ id: 'a1', lido: false }]);
  backup = criar({
    pasta,
    relerBanco: () => {
      bancoRelido = conteudo()['banco-processos.json'];
    },
    dialogos: {
      abrir: async () => escolhido,
      salvar: async ({ nome }) => {
        proposto = nome;
        return escolhido;
      },
    },
  });
});

/**
 * Buffers are written byte for byte, which is how the tests plant broken JSON; anything else
 * becomes JSON. The indentation of two spaces is the one a restore writes too, and the snapshots
 * compare files as text, so another one would make equal data look changed.
 */
function gravar(nome: string, conteudo: unknown): void {
  mkdirSync(dirname(join(pasta, nome)), { recursive: true });
  writeFileSync(join(pasta, nome), Buffer.isBuffer(conteudo) ? conteudo : JSON.stringify(conteudo, null, 2));
}

const conteudo = () => conteudoDe(pasta);
/**
 * Throws until a first restore has made the folder. Besides the safety copies it lists the damaged
 * files that were set aside with them.
 */
const copias = (): string[] => readdirSync(join(pasta, 'backups-pre-restauracao'));

/**
 * Returns the path of the safety copy, which tests assign to `escolhido` to undo the restore. A
 * cancelled dialog becomes an error, so a test that forgot to choose a file can't pass unnoticed.
 * `legado` is the permission to read a backup without encryption.
 */
async function restaurar(senha = SENHA, legado?: boolean): Promise<string> {
  const resposta = await backup.importar('janela', senha, legado);
  if ('cancelado' in resposta) throw new Error('cancelado');
  return resposta.backupSeguranca;
}

// biome-ignore lint/suspicious/noExplicitAny: the content of a backup, to be spoilt in any way
type Aberto = any;

/** A backup as older versions left it: not encrypted. */
function escreverAberto(mudar: (aberto: Aberto) => void = () => {}): void {
  // The content comes in pieces of text, joined here into one JSON document that `mudar` may
  // spoil. It is taken from the folder at the time of the call: what a test writes there before is
  // in the backup, what it writes afterwards is not.
  const aberto = JSON.parse([...textoDoBackup({ ...dadosParaBackup(pasta), banco: gzipSync(BANCO) })].join(''));
  mudar(aberto);
  escolhido = join(raiz, 'antigo.json');
  writeFileSync(escolhido, JSON.stringify(aberto));
}

test('an office whose folder is lost comes back whole from its backup', async () => {
  expect(await backup.exportar('janela', SENHA)).toEqual({ sucesso: true, perdidos: [] });
  expect(proposto).toBe(`Vestorin-backup-${hoje()}.vestorinbackup`);
  // The mask drops the bits for the file type; what remains lets the owner alone read and write.
  expect(statSync(escolhido!).mode & 0o777).toBe(0o600);
  const verificado = await backup.verificar('janela', SENHA);
  expect(verificado).toMatchObject({ sucesso: true, processos: 1, semRestaurar: true });
  // A new instance on each call, so the answer can come only from the disk. There are no automatic
  // copies here, hence it is the time recorded for the backup saved by hand.
  const ultimoBackup = () => criarAutomatico({ pasta }).status().ultimoBackup;
  expect(diaDoCarimbo(ultimoBackup() ?? '')).toBe(hoje());

  const antes = conteudo();
  rmSync(pasta, { recursive: true });
  // The record lay in the lost folder. Without it and without copies there is no moment left to
  // report, and that must be null rather than an error.
  expect(ultimoBackup()).toBeNull();
  const copiaDoVazio = await restaurar();
  // A restore records when the backup was made, not when it was restored: the data are only as
  // recent as that.
  expect(verificado).toMatchObject({ geradoEm: ultimoBackup() });
  // A match, not equality, because the restored folder has more files than the one before.
  expect(conteudo()).toMatchObject(antes);
  expect(bancoRelido).toBe(antes['banco-processos.json']);
  expect(conteudo()['sequencia-processos.json']).toBe('{\n  "ultimo": 0\n}');
  // The setup wrote seven JSON files at this level. A restore also writes the collections the
  // office had not used yet, so this number changes with the set of files it writes.
  expect(readdirSync(pasta).filter((nome) => nome.endsWith('.json'))).toHaveLength(24);

  // The copy of what was there before is a backup like any other.
  escolhido = copiaDoVazio;
  // This copy was taken when the folder was gone, so it restores to an office with empty lists,
  // and this second restore leaves a safety copy of its own.
  await restaurar();
  expect(conteudo()).toMatchObject({ 'processos-demo.json': '[]', 'escritorio-config.json': '{}' });
  expect(copias()).toHaveLength(2);
  expect(copiasDeRestauracao(pasta)).toMatchObject({ quantas: 2, bytes: expect.any(Number) });
});

test('drafts lie in several files, and a backup brings back those of its day alone', async () => {
  // Each draft has 100,000 letters, so 50 of them come to about 5 MB, enough to spread the
  // collection over several files as more are added.
  const novas = (quantas: number, texto: string) =>
    Array.from({ length: quantas }, (_, id) => ({ id: `${texto}${id}`, texto: texto.repeat(100_000) }) as Minuta);
  const { minutas } = COLECOES;
  minutas.gravar(pasta, novas(50, 'a'));
  minutas.gravar(pasta, [...minutas.ler(pasta), ...novas(1, 'b')]);
  const antes = minutas.ler(pasta);
  await backup.exportar('janela', SENHA);

  // These changes come after the export and leave three files. The restore has to get rid of what
  // the later ones added, or drafts of both days would be mixed; its safety copy must then bring
  // back all 82.
  minutas.gravar(pasta, [...minutas.ler(pasta), ...novas(30, 'c')]);
  minutas.gravar(pasta, [...minutas.ler(pasta), ...novas(1, 'd')]);
  const depois = minutas.ler(pasta);
  expect(minutas.partes(pasta)).toHaveLength(3);
  const copia = await restaurar();
  expect(minutas.ler(pasta)).toEqual(antes);
  escolhido = copia;
  await restaurar();
  expect(minutas.ler(pasta)).toEqual(depois);
});

test('a backup never takes the place of the data, and one that was cut short says so', async () => {
  await backup.exportar('janela', SENHA);
  // The attachments alone have some 150,000 random bytes, so 4000 are certain to cut the backup in
  // the middle.
  writeFileSync(escolhido!, readFileSync(escolhido!).subarray(0, 4000));
  await expect(restaurar()).rejects.toThrow('Este backup está danificado (formato).');
  // One path is an existing data file, the other a place in a subfolder that need not exist: the
  // data folder is refused as a whole, not just the names in use.
  for (const nome of ['processos-demo.json', 'backups-automaticos/copia.vestorinbackup']) {
    escolhido = join(pasta, nome);
    await expect(backup.exportar('janela', SENHA)).rejects.toThrow('Salve o backup em outra');
  }
});

test('a closed dialog is an answer', async () => {
  escolhido = undefined;
  // The three are called apart from their object, so they can't rely on `this`.
  for (const operacao of [backup.exportar, backup.verificar, backup.importar]) {
    expect(await operacao('janela', SENHA)).toEqual({ cancelado: true });
  }
});

test('damaged files fail an export each; one restore heals them all and keeps their bytes', async () => {
  // Five kinds of damage: text that breaks off, an object where a list belongs, null, nesting 5000
  // levels deep, and an index whose id would lead out of its folder.
  const danificados = Object.entries({
    'cadastro-clientes.json': '[{"id":"c1","nome":"Ana',
    'documentos-demo.json': '{}',
    'central-monitoramento-v1.json': 'null',
    'cadastro-departamentos.json': `${'['.repeat(5000)}${']'.repeat(5000)}`,
    'documentos-vinculados-v522/indice.json': '[{"id":"../../processos-demo","tipo":".json"}]',
  });
  await backup.exportar('janela', SENHA);
  const exportado = readFileSync(escolhido!);
  for (const [nome, texto] of danificados) {
    // One at a time, and removed again afterwards: otherwise the first damaged file would make
    // every later export fail and hide whether the others are noticed.
    gravar(nome, Buffer.from(texto));
    await expect(backup.exportar('janela', SENHA), nome).rejects.toThrow();
    rmSync(join(pasta, nome));
  }
  // The failed exports all aimed at this file. It keeps its bytes, and the next check shows that
  // no half-written file stays beside it.
  expect(readFileSync(escolhido!)).toEqual(exportado);
  expect(readdirSync(raiz).sort()).toEqual(['copia.vestorinbackup', 'dados']);

  for (const [nome, texto] of danificados) gravar(nome, Buffer.from(texto));
  const copia = await restaurar();
  for (const [nome, texto] of danificados) {
    // A damaged file is kept under the safety copy's name, with its own name in place of the
    // extension: `X.vestorinbackup` goes with `X-indice.json`.
    expect(readFileSync(copia.replace('.vestorinbackup', `-${basename(nome)}`), 'utf8')).toBe(texto);
  }
  await backup.exportar('janela', SENHA);
  escolhido = copia;
  await restaurar();
});

test('a backup says which documents it lacks and whose they are; a restore brings them back', async () => {
  gravar('cadastro-clientes.json', [{ id: 'c1', nome: 'Ana Souza' }]);
  await backup.exportar('janela', SENHA);
  const inteiro = escolhido;
  let incompleto: typeof escolhido;
  rmSync(join(pasta, ARQUIVO_VINCULADO));
  escolhido = join(raiz, 'sem o contrato.vestorinbackup');
  // Whoever archived it has given it up.
  expect(await backup.exportar('janela', SENHA)).toEqual({ sucesso: true, perdidos: [] });
  // Active again, the same missing file now counts as lost and is reported with its client's name.
  gravar('documentos-vinculados-v522/indice.json', [{ ...ITEM, ativo: true }]);
  expect(await backup.exportar('janela', SENHA)).toEqual({ sucesso: true, perdidos: ['“Contrato” (Ana Souza)'] });
  expect(await backup.verificar('janela', SENHA)).toMatchObject({ perdidos: ['“Contrato” (Ana Souza)'] });
  // The other file is the last one to have it.
  [escolhido, incompleto] = [inteiro, escolhido];
  await expect(backup.exportar('janela', SENHA)).rejects.toThrow('Falta neste computador “Contrato” (Ana Souza)');
  // So it is with the clients' own data: a start made another list of their names.
  rmSync(join(pasta, 'cadastro-clientes.json'));
  // The start builds a new client list from the names in the lawsuits, so the file exists again
  // but without the clients' own data. The export must notice that, even with a password that
  // doesn't open the chosen backup.
  prepararDados(pasta, String);
  for (const senha of [SENHA, 'outra frase longa']) {
    await expect(backup.exportar('janela', senha)).rejects.toThrow('Falta neste computador o cadastro dos clientes');
  }
  escolhido = incompleto;
  await restaurar();
  escolhido = inteiro;
  await restaurar();
  expect(Object.keys(conteudo())).toContain(ARQUIVO_VINCULADO);
});

test('what lies on a bad sector keeps nobody from saving, nor from restoring what was there', async () => {
  await backup.exportar('janela', SENHA);
  const inteiro = escolhido;
  const antes = conteudo();
  // The inode stays the same when a file is renamed or overwritten in place, while a file newly
  // created beside it has another. So the fault follows the old file and spares its replacement.
  const numeroDe = (nome: string) => statSync(join(pasta, nome)).ino;
  /** By the disk's own numbers: another name doesn't help. */
  const ruins = new Map([
    [numeroDe(`anexos-laboratorio/${ANEXO}`), 'EIO'],
    [numeroDe(ARQUIVO_VINCULADO), 'EACCES'],
  ]);
  const { openSync, readSync, readFileSync: ler } = fs;
  // A file that doesn't exist gives undefined instead of an error, and then the key 0, which isn't
  // in the map: it counts as sound.
  const codigoDe = (caminho: string) => ruins.get(statSync(caminho, { throwIfNoEntry: false })?.ino ?? 0);
  const falhar = (code = 'EIO') => {
    throw Object.assign(new Error(code), { code });
  };
  // The attachment opens, gives its first bytes and fails at any later position; the linked
  // document can't even be opened. Each stands for a different moment at which an export may meet
  // the fault.
  Object.assign(fs, {
    openSync: (caminho: string, modo: string, direitos?: number) =>
      codigoDe(caminho) === 'EACCES' ? falhar('EACCES') : openSync(caminho, modo, direitos),
    // It opens, begins well, and fails.
    readSync: (descritor: number, bytes: Buffer, inicio = 0, quantos = bytes.length, posicao = 0) =>
      ruins.has(fstatSync(descritor).ino) && posicao ? falhar() : readSync(descritor, bytes, inicio, quantos, posicao),
    readFileSync: (caminho: string, opcoes: null) =>
      codigoDe(caminho) ? falhar(codigoDe(caminho)) : ler(caminho, opcoes),
  });
  // Carries the replaced functions over to the named imports of `node:fs`. Without it, modules
  // that import `openSync` by name would go on using the real one.
  syncBuiltinESMExports();
  try {
    // The chosen file is still the whole backup, which may be the last to have what can't be read
    // here. Under another name the export succeeds and reports one loss: the attachment, as the
    // linked document is archived.
    await expect(backup.exportar('janela', SENHA)).rejects.toThrow('pode ser o último a ter isso');
    escolhido = join(raiz, 'sem o anexo.vestorinbackup');
    expect(await backup.exportar('janela', SENHA)).toMatchObject({ perdidos: [expect.any(String)] });
    gravar('processos-demo.json', [{ id: 'p2' }]);
    // Documents may be missing from a backup, records may not: once these two can't be read, the
    // export fails under any name. The restore below still has to work on the same disk.
    for (const nome of ['processos-demo.json', 'banco-processos.json']) ruins.set(numeroDe(nome), 'EIO');
    await expect(backup.exportar('janela', SENHA)).rejects.toThrow('EIO');
    escolhido = inteiro;
    await restaurar();
  } finally {
    // In `finally`, so that a failed check doesn't leave the broken functions to the next tests.
    Object.assign(fs, { openSync, readSync, readFileSync: ler });
    syncBuiltinESMExports();
  }
  expect(conteudo()).toMatchObject(antes);
  const guardados = copias().filter((nome) => nome.endsWith('.json'));
  // Greedy up to the last UUID and its hyphen, the pattern leaves the original file name. Only the
  // two unreadable record files were set aside.
  expect(guardados.map((nome) => nome.replace(/.*[0-9a-f-]{36}-/, '')).sort()).toEqual([
    'banco-processos.json',
    'processos-demo.json',
  ]);
});

describe('a backup that is not encrypted', () => {
  test('needs the permission and, for the safety copy, a password', async () => {
    escreverAberto();
    const antes = conteudo();
    // Three refusals in turn: without the permission, with it but without a password for the
    // safety copy, and on verifying, which is called without a permission. Only both together let
    // the restore through.
    await expect(restaurar()).rejects.toThrow('Este backup é antigo e não tem senha.');
    await expect(restaurar('', true)).rejects.toThrow('A senha do backup tem de 12 a 256 caracteres');
    await expect(backup.verificar('janela', SENHA)).rejects.toThrow('Este backup é antigo e não tem senha');
    expect(conteudo()).toEqual(antes);
    await restaurar(SENHA, true);
  });

  test('of an older version is completed and leaves the repository as it is', async () => {
    escreverAberto((aberto) => {
      aberto.formato = 'morvane-v3-backup';
      delete aberto.repositorio;
      delete aberto.comprovantes;
      delete aberto.banco;
      delete aberto.arquivos['alertas-djen.json'];
      delete aberto.arquivos['sequencia-processos.json'];
      delete aberto.arquivos['cadastro-clientes.json'];
      // With the lawsuit of the setup, the numbers are none, "x", 41 and 7. Null and text are
      // passed over and the highest number counts, so the sequence expected below is 41.
      aberto.arquivos['processos-demo.json'].unshift(null, { numeroInterno: 'x' }, { numeroInterno: 41 });
    });
    // Written after the backup was made, so it exists in the folder alone. The restore replaces it
    // with a list built from the lawsuits, where only c1 appears.
    gravar('cadastro-clientes.json', [{ id: 'c2' }]);
    const antes = conteudo();
    await restaurar(SENHA, true);
    const depois = conteudo();
    expect(JSON.parse(depois['sequencia-processos.json']!)).toEqual({ ultimo: 41 });
    // Its lawsuits had their clients by name alone.
    expect(JSON.parse(depois['cadastro-clientes.json']!)).toMatchObject([{ id: 'c1', revisaoIdentidade: true }]);
    // The backup has no entry for these, and what it lacks stays as it was instead of being
    // emptied.
    for (const nome of [ARQUIVO_VINCULADO, 'banco-processos.json', 'alertas-djen.json']) {
      expect(depois[nome]).toBe(antes[nome]);
    }
    expect(depois['documentos-vinculados-v522/indice.json']).toBe(antes['documentos-vinculados-v522/indice.json']);
  });

  const lista = (tamanho: number) => new Array(tamanho).fill(0);
  const fundo = JSON.parse(`${'['.repeat(1000)}${']'.repeat(1000)}`);
  // Each row has the expected message, which names the damaged part, and the change that causes
  // it. The upper-case attachment name is among them: only the exact form of a name is accepted.
  test.each<[string, (aberto: Aberto) => void]>([
    ['Este backup está danificado (formato).', (aberto) => (aberto.versao = 2)],
    ['Este backup está danificado (formato).', (aberto) => delete aberto.arquivos],
    ['Este backup está danificado (cadastro-prazos.json).', ({ arquivos }) => delete arquivos['cadastro-prazos.json']],
    ['Este backup está danificado (cadastro-pecas.json).', ({ arquivos }) => (arquivos['cadastro-pecas.json'] = null)],
    [
      'Este backup está danificado (escritorio-config.json).',
      ({ arquivos }) => (arquivos['escritorio-config.json'] = []),
    ],
    [
      'Este backup está danificado (cadastro-clientes.json).',
      ({ arquivos }) => (arquivos['cadastro-clientes.json'] = fundo),
    ],
    [
      'Este backup está danificado (central-monitoramento-v1.json).',
      ({ arquivos }) => (arquivos['central-monitoramento-v1.json'].alvos = lista(501)),
    ],
    [
      'Este backup está danificado (monitoramento-fontes-piloto.json).',
      ({ arquivos }) => (arquivos['monitoramento-fontes-piloto.json'].alvos = lista(1001)),
    ],
    ['Este backup está danificado (anexos-laboratorio).', ({ anexos }) => (anexos[ANEXO.toUpperCase()] = '')],
    ['Este backup está danificado (anexos-laboratorio).', ({ anexos }) => (anexos['../../evil.pdf'] = '')],
    ['Este backup está danificado (anexos-laboratorio).', ({ anexos }) => (anexos[ANEXO] = 'não é Base64')],
    ['Este backup está danificado (banco-processos.json).', (aberto) => (aberto.banco = 'x')],
    ['Este backup está danificado (comprovantes-tarefas).', ({ comprovantes }) => (comprovantes[COMPROVANTE] = 3)],
    [
      'Este backup está danificado (documentos-vinculados-v522/indice.json).',
      ({ repositorio }) => (repositorio.arquivos = {}),
    ],
    [
      'Este backup está danificado (documentos-vinculados-v522/indice.json).',
      ({ repositorio }) => (repositorio.indice[0].entidadeId = 'a/b'),
    ],
  ])('is refused before anything is written: %s', async (mensagem, estragar) => {
    escreverAberto(estragar);
    // `escreverAberto` writes outside the data folder, so the snapshot is the untouched office.
    const antes = conteudo();
    await expect(restaurar(SENHA, true)).rejects.toThrow(mensagem);
    expect(conteudo()).toEqual(antes);
  });

  test('may be no backup at all', async () => {
    // Both are valid JSON, so it is their shape that must be refused, not their syntax.
    for (const texto of ['null', '[{"cliente":"Ana"}]']) {
      writeFileSync(escolhido!, texto);
      await expect(restaurar(SENHA, true)).rejects.toThrow('não é um backup do Vestorin. Uma lista de processos');
    }
  });
});

describe('an office with more files than one text can carry', () => {
  const GRANDE = '16fd2706-8baf-433b-82eb-8c7fada847db.pdf';
  /** What such an office gets, of one that takes less time. */
  beforeEach(() => {
    // Random bytes don't compress, so the file fills at least three whole blocks and part of
    // another, as the tests that cut or swap blocks need.
    gravar(`anexos-laboratorio/${GRANDE}`, randomBytes(4 * MIB));
    gravar('documentos-demo.json', [
      { id: 'd1', anexo: { arquivo: ANEXO } },
      { id: 'd2', anexo: { arquivo: GRANDE } },
    ]);
    // Written in blocks directly, because an export would choose that form only for far more data,
    // and this runs before each test of the group.
    gravarArquivo(
      escolhido!,
      cifrarBlocos(bytesDoBackup({ ...dadosParaBackup(pasta), banco: gzipSync(BANCO) }), SENHA),
    );
  });

  test('comes back whole elsewhere, and its safety copy restores from any folder', async () => {
    // Enough for the export itself to choose the form in blocks, as version 2 in the first line of
    // the file shows.
    gravar(`anexos-laboratorio/${GRANDE}`, randomBytes(45 * MIB));
    await backup.exportar('janela', SENHA);
    expect(readFileSync(escolhido!).subarray(0, 60).toString()).toContain('vestorin-backup-criptografado","versao":2');
    expect(await backup.verificar('janela', SENHA)).toMatchObject({ sucesso: true, processos: 1 });
    const antes = conteudo();
    await restaurar();
    const copia = copias()[0]!;
    const fora = join(raiz, 'outro disco.vestorinbackup');
    // Moved out before the data folder is deleted, and under another name: the copy must depend on
    // neither its place nor what it was called.
    renameSync(join(pasta, 'backups-pre-restauracao', copia), fora);
    rmSync(pasta, { recursive: true });
    escolhido = fora;
    await restaurar();
    expect(conteudo()).toMatchObject(antes);
  });

  // The first row flips the lowest bit of a single byte. The second finds the size of the last
  // block as the remainder of everything after the first line, divided by the size of a whole
  // block, 1 MiB and 16 bytes.
  test.each<[string, (bytes: Buffer) => Buffer]>([
    ['a bit of its last file', (bytes) => bytes.fill(bytes.at(-100)! ^ 1, bytes.length - 100, bytes.length - 99)],
    ['the last block', (bytes) => bytes.subarray(0, -((bytes.length - bytes.indexOf('\n') - 1) % (MIB + 16)))],
    ['the end of a block', (bytes) => bytes.subarray(0, -1)],
    ['everything but the first line', (bytes) => bytes.subarray(0, bytes.indexOf('\n') + 1)],
    [
      'the order of two blocks',
      (bytes) => {
        // The blocks begin after the first line break. Blocks 0, 1, 2, 3… are written as 0, 2, 1,
        // 3…: each is intact in itself, so only a check of their order can notice.
        const inicio = bytes.indexOf('\n') + 1;
        const bloco = MIB + 16;
        const parte = (numero: number) => bytes.subarray(inicio + numero * bloco, inicio + (numero + 1) * bloco);
        return Buffer.concat([
          bytes.subarray(0, inicio),
          parte(0),
          parte(2),
          parte(1),
          bytes.subarray(inicio + 3 * bloco),
        ]);
      },
    ],
  ])('a file that lost %s changes nothing', async (_, estragar) => {
    writeFileSync(escolhido!, estragar(readFileSync(escolhido!)));
    const antes = conteudo();
    const alterado = 'A senha não confere, ou o backup está danificado';
    await expect(restaurar()).rejects.toThrow(alterado);
    await expect(backup.verificar('janela', SENHA)).rejects.toThrow(alterado);
    expect(conteudo()).toEqual(antes);
    // The refusal comes without leaving a working folder or a safety copy behind.
    expect(readdirSync(pasta)).not.toContainEqual(expect.stringMatching(/^(restauracao|backups)-/));
  });

  test('needs its password', async () => {
    // Long enough to pass the rule on length, this one fails only when the file is opened; the
    // next is refused for its five characters.
    await expect(restaurar('outra frase longa')).rejects.toThrow('A senha não confere, ou o backup está danificado');
    await expect(restaurar('curta')).rejects.toThrow('A senha do backup tem de 12 a 256 caracteres');
  });
});

test('work goes on while a backup is written: it has the records of its beginning, or of a new one when a file goes', async () => {
  // The size keeps the export busy long enough for the changes below to fall in the middle of it.
  gravar(`anexos-laboratorio/${ANEXO}`, randomBytes(60 * MIB));
  const exportar = async () => {
    const exportacao = backup.exportar('janela', SENHA);
    await new Promise(setImmediate);
    // Wrapped in an object on purpose: an async function that returned the promise itself would
    // make its caller wait for the whole export. The turn of the event loop before it lets the
    // export begin.
    return { exportacao };
  };
  const { exportacao: primeira } = await exportar();
  gravar('processos-demo.json', []);
  await primeira;
  expect(await backup.verificar('janela', SENHA)).toMatchObject({ processos: 1 });

  gravar('processos-demo.json', [{}, {}]);
  const { exportacao } = await exportar();
  gravar('processos-demo.json', []);
  // A document of the first reading is gone, so that reading can't be completed. The export begins
  // again with the present records, and the backup has 0 lawsuits, not the 2 it started with.
  rmSync(join(pasta, ARQUIVO_VINCULADO));
  gravar('documentos-vinculados-v522/indice.json', []);
  await exportacao;
  expect(await backup.verificar('janela', SENHA)).toMatchObject({ processos: 0 });
});

test.each([
  ['an import', `backup-migracao-${VINCULADO.id}`, '.migracao-em-andamento.json'],
  ['a change of names', `mudanca-${VINCULADO.id}`, '.mudanca-em-andamento.json'],
])('nothing of %s that had failed comes back over a restored office', async (_, guarda, marcador) => {
  await backup.exportar('janela', SENHA);
  // Leaves what an interrupted operation would: a folder with the earlier data and a marker that
  // points to it. Were the marker to survive the restore, the next recovery would put those old
  // records over the restored ones.
  gravar(`${guarda}/processos-demo.json`, [{ id: 'antes dela' }]);
  gravar(marcador, { pasta: guarda, anexosNovos: [] });
  await restaurar();
  const restaurado = conteudo();
  expect(recuperarDados(pasta)).toEqual([]);
  // In this direction, every file present after the recovery must have the text it had before, so
  // nothing was added or changed.
  expect(restaurado).toMatchObject(conteudo());
});

test('a disk that is full before all files are there changes nothing', async () => {
  await backup.exportar('janela', SENHA);
  // With the folder gone, the restore has to write the attachments again and so meets the full
  // disk.
  rmSync(join(pasta, 'anexos-laboratorio'), { recursive: true });
  const antes = readdirSync(pasta);
  const { writev } = fs;
  // Reports the error through the callback, as the real function does, without writing a byte.
  const cheio = (_descritor: number, _partes: unknown, pronto: (erro: Error) => void) => pronto(new Error('ENOSPC'));
  fs.writev = cheio as unknown as typeof writev;
  syncBuiltinESMExports();
  try {
    await expect(restaurar()).rejects.toThrow('ENOSPC');
  } finally {
    fs.writev = writev;
    syncBuiltinESMExports();
  }
  expect(readdirSync(pasta)).toEqual(antes);
});

test('a restore that fails changes nothing', async () => {
  await backup.exportar('janela', SENHA);
  rmSync(join(pasta, 'comprovantes-tarefas'), { recursive: true });
  // A plain file where the restore needs a folder, so creating that folder fails with EEXIST. The
  // comparison at the end includes this file too.
  writeFileSync(join(pasta, 'comprovantes-tarefas'), 'no caminho');
  const antes = conteudo();
  await expect(restaurar()).rejects.toThrow('EEXIST');
  expect(conteudo()).toEqual(antes);
});
