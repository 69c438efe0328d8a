/*
 * Exports one temporary office, 'backup', and imports it into another, 'atual', while the import
 * is cut short or refused, then checks what a later start makes of the folder. Snapshots from
 * `conteudoDe` taken before and after are compared, so a mixture of both offices shows up as a
 * difference. The first test rebuilds disk states that `derrubar` returns; the other two make
 * single `fs` functions fail. Modules that import names from node:fs see such a replacement only
 * after `syncBuiltinESMExports`, so that call follows both the mocking and its undoing.
 */
import { randomUUID } from 'node:crypto';
import fs, { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { basename, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { conteudoDe, type Disco, derrubar, recriar } from '../../../testing/queda.js';
import { gravarJson, lerJson } from '../../disk/json.js';
import { recuperarDados } from '../recuperacao.js';
import { criar } from './backup.js';

const SENHA = 'frase longa do escritório';
/**
 * Repeats the value of `MARCADOR` in restauracao.ts and has to change with it. Otherwise the first
 * test would no longer recognise the moments of the swap and would try just one in ten of them.
 */
const MARCADOR = '.restauracao-em-andamento.json';
const ID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let raiz: string;
beforeEach(() => {
  raiz = novaPasta();
});

/** An office whose every file says which one it is. */
function criarEscritorio(nome: string): string {
  const pasta = join(raiz, nome);
  for (const parte of ['anexos-laboratorio', 'documentos-vinculados-v522']) {
    mkdirSync(join(pasta, parte), { recursive: true });
    // Both offices use the same file name with other content: 6000 bytes for 'backup', 5000 for
    // 'atual'. The restore therefore can't take the file for one already in its place and has to
    // replace it.
    writeFileSync(join(pasta, parte, `${ID}.txt`), nome.repeat(1000));
  }
  const item = { id: ID, tipo: '.txt', escopo: 'cliente', entidadeId: 'c1', nome };
  gravarJson(join(pasta, 'documentos-vinculados-v522', 'indice.json'), [item]);
  gravarJson(join(pasta, 'documentos-demo.json'), [{ nome, anexo: { arquivo: `${ID}.txt` } }]);
  for (const colecao of ['processos-demo', 'cadastro-clientes', 'apontamentos-horas']) {
    gravarJson(join(pasta, `${colecao}.json`), [{ nome }]);
  }
  return pasta;
}

test('a restore cut short anywhere leaves one office or the other; a confirmed one stays', async () => {
  const arquivo = join(raiz, 'copia.vestorinbackup');
  const outro = criarEscritorio('backup');
  const dialogos = { abrir: async () => arquivo, salvar: async () => arquivo };
  await criar({ pasta: outro, dialogos }).exportar(undefined, SENHA);
  const pasta = criarEscritorio('atual');
  // A part that the backup office doesn't have, so the old state holds more than a mere
  // counterpart of each restored file.
  gravarJson(join(pasta, 'cadastro-pecas', 'cadastro-pecas-2.json'), [{ nome: 'atual' }], { criarPasta: true });
  const antes = conteudoDe(pasta);
  const { mortes, cortes, depois } = await derrubar(pasta, () => criar({ pasta, dialogos }).importar(undefined, SENHA));
  const restaurado = conteudoDe(pasta);
  expect(restaurado).toMatchObject(conteudoDe(outro));

  // Plays the next start on one disk state: rebuilds it as a folder, lets recovery run without
  // complaint and returns what is left.
  const recomecar = (disco: Disco) => {
    const em = recriar(disco);
    expect(recuperarDados(em)).toEqual([]);
    // Nothing of it stays but the safety copy.
    expect(readdirSync(em).filter((nome) => /^restauracao-|em-andamento|tmp$/.test(nome))).toEqual([]);
    return conteudoDe(em);
  };
  // A finished restore has no marker any more, so the next start must not take it back.
  expect(recomecar(depois)).toEqual(restaurado);
  // While files are only being prepared, every moment is like the next.
  const momentos = [...mortes, ...cortes].filter((disco, indice) => disco.has(MARCADOR) || indice % 10 === 0);
  const finais = momentos.map(recomecar);
  // Equal to one whole snapshot or the other: a folder with some files of each office fails here.
  for (const final of finais) expect([antes, restaurado]).toContainEqual(final);
  // Without this the loop above would also pass if no tried moment ever led back to the old
  // office.
  expect(finais).toContainEqual(antes);
});

test.each([
  'cadastro-clientes.json',
  'processos-demo.json',
  'banco-processos.json',
  'documentos-vinculados-v522/indice.json',
])('a restore that %s refused, being open elsewhere, takes nothing back on the next day', async (preso) => {
  const arquivo = join(raiz, 'copia.vestorinbackup');
  const dialogos = { abrir: async () => arquivo, salvar: async () => arquivo };
  const outro = criarEscritorio('backup');
  // A fresh name that the current office can't have. Taking the restore back means removing this
  // file, not putting an older one in its place.
  const novo = `anexos-laboratorio/${randomUUID()}.txt`;
  writeFileSync(join(outro, novo), 'novo');
  gravarJson(join(outro, 'documentos-demo.json'), [{ nome: 'backup', anexo: { arquivo: basename(novo) } }]);
  // One process here and none in the current office, so the incoming database differs from the one
  // in place and has to be swapped too.
  writeFileSync(join(outro, 'banco-processos.json'), '{"versao":1,"processos":{"1":{}}}');
  await criar({ pasta: outro, dialogos }).exportar(undefined, SENHA);
  const pasta = criarEscritorio('atual');
  writeFileSync(join(pasta, 'banco-processos.json'), '{"versao":1,"processos":{}}');
  const antes = conteudoDe(pasta);

  // The real functions, taken before the spies replace them: a mock that called `fs.openSync`
  // would call itself without end.
  const { openSync, renameSync, rmSync } = fs;
  const recusar = (caminho: unknown) => {
    if (caminho === join(pasta, preso)) throw Object.assign(new Error('EPERM'), { code: 'EPERM' });
  };
  // Reading stays possible, as with a file that another program holds; just opening it in another
  // mode is refused.
  vi.spyOn(fs, 'openSync').mockImplementation((caminho, modo, ...resto) => {
    if (modo !== 'r') recusar(caminho);
    return openSync(caminho, modo, ...resto);
  });
  // Just the target counts. Moving the held file away goes through, but nothing can be renamed
  // into its place.
  vi.spyOn(fs, 'renameSync').mockImplementation((de, para) => {
    recusar(para);
    renameSync(de, para);
  });
  // What has just come is looked through by the virus scanner.
  vi.spyOn(fs, 'rmSync').mockImplementation((caminho, opcoes) => {
    if (caminho === join(pasta, novo)) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
    rmSync(caminho, opcoes);
  });
  syncBuiltinESMExports();
  try {
    await expect(criar({ pasta, dialogos }).importar(undefined, SENHA)).rejects.toThrow('EPERM');
  } finally {
    // The originals have to be back before the second sync hands them to the named imports. The
    // checks below write and read files with them.
    vi.restoreAllMocks();
    syncBuiltinESMExports();
  }
  // Nobody names the file that stayed.
  expect({ ...conteudoDe(pasta), [novo]: undefined }).toEqual({ ...antes, [novo]: undefined });
  // Work done after the failed import. The import has already taken itself back, so the next start
  // must find nothing to undo and leave this deadline where it is.
  gravarJson(join(pasta, 'cadastro-prazos.json'), [{ nome: 'prazo do dia seguinte' }]);
  const depois = conteudoDe(pasta);
  expect(recuperarDados(pasta)).toEqual([]);
  expect(conteudoDe(pasta)).toEqual(depois);
});

test('a marker that nobody can remove takes nothing back on the next day', async () => {
  const arquivo = join(raiz, 'copia.vestorinbackup');
  const dialogos = { abrir: async () => arquivo, salvar: async () => arquivo };
  await criar({ pasta: criarEscritorio('backup'), dialogos }).exportar(undefined, SENHA);
  const pasta = criarEscritorio('atual');
  // Refuses each unlink, whatever the path, while `rmSync` and `renameSync` go on working.
  vi.spyOn(fs, 'unlinkSync').mockImplementation(() => {
    throw Object.assign(new Error('EPERM'), { code: 'EPERM' });
  });
  syncBuiltinESMExports();
  try {
    await expect(criar({ pasta, dialogos }).importar(undefined, SENHA)).rejects.toThrow('EPERM');
  } finally {
    vi.restoreAllMocks();
    syncBuiltinESMExports();
  }
  // Starts from the old office's record, since the failed import was taken back, and adds one
  // more. If the next start undid the restore a second time, the added one would be lost.
  const doDiaSeguinte = [{ nome: 'atual' }, { nome: 'processo do dia seguinte' }];
  gravarJson(join(pasta, 'processos-demo.json'), doDiaSeguinte);
  // What it returns doesn't matter here, unlike above: the marker may still be there, and the
  // day's work has to survive it.
  recuperarDados(pasta);
  expect(lerJson(join(pasta, 'processos-demo.json'))).toEqual(doDiaSeguinte);
});
