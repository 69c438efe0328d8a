/*
 * Runs prepararPastaDados on real temporary folders and checks when it creates, copies or reuses
 * the data folder. Each test begins with a fresh applications folder that holds neither the data
 * folder nor the former one; criarAnterior adds the latter where a test needs it. Failures come
 * from a spread of the fs module with one function replaced, handed in as fsImpl, so the rest
 * still works on the disk.
 */
import fs, {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { ANTERIOR } from '../store/produto-anterior.js';
import { prepararPastaDados } from './compat-legado.js';

let aplicativos: string;
let pasta: string;
let anterior: string;
beforeEach(() => {
  aplicativos = novaPasta();
  pasta = join(aplicativos, 'Vestorin');
  anterior = join(aplicativos, ANTERIOR.pastaDados);
});

const quando = new Date('2020-03-04T05:06:07Z');
/**
 * Each file holds its own relative name, so a mixed-up copy would show. Mode 0o400 has no write
 * bit, which makes descarregar skip the file instead of opening it with r+.
 */
function criarAnterior() {
  mkdirSync(join(anterior, 'anexos'), { recursive: true });
  for (const nome of ['processos-demo.json', 'anexos/contrato.pdf']) {
    writeFileSync(join(anterior, nome), nome, { mode: 0o400 });
    utimesSync(join(anterior, nome), quando, quando);
  }
}

test('a first start without a former folder creates an empty one', () => {
  expect(prepararPastaDados(aplicativos)).toEqual({ pasta, migrada: false });
  expect(readdirSync(pasta)).toEqual([]);
});

test('the former folder is copied whole, once, and stays as it was', () => {
  criarAnterior();
  expect(prepararPastaDados(aplicativos)).toEqual({ pasta, migrada: true, origem: anterior });
  for (const raiz of [pasta, anterior]) {
    expect(readFileSync(join(raiz, 'anexos/contrato.pdf'), 'utf8')).toBe('anexos/contrato.pdf');
    expect(statSync(join(raiz, 'processos-demo.json')).mtime).toEqual(quando);
  }
  expect(readdirSync(anterior)).toEqual(['anexos', 'processos-demo.json']);
  expect(statSync(pasta).mode & 0o777).toBe(0o700);
  expect(JSON.parse(readFileSync(join(pasta, 'origem-dos-dados.json'), 'utf8'))).toEqual({
    copiadoDe: anterior,
    em: expect.stringMatching(/^\d{4}-.*Z$/),
    observacao: 'A pasta original foi preservada sem alterações.',
  });

  // The data folder exists by now, so the second call returns before it looks at the former one.
  writeFileSync(join(anterior, 'novo.json'), '[]');
  expect(prepararPastaDados(aplicativos)).toEqual({ pasta, migrada: false });
  expect(readdirSync(pasta)).not.toContain('novo.json');
});

test('what links lead to is copied, the folder itself included; new work never reaches it', () => {
  const outroDisco = novaPasta();
  criarAnterior();
  renameSync(join(anterior, 'anexos'), join(outroDisco, 'anexos'));
  renameSync(anterior, join(outroDisco, 'dados'));
  symlinkSync(join(outroDisco, 'dados'), anterior);
  symlinkSync(join(outroDisco, 'anexos'), join(anterior, 'anexos'));
  // Seen from the real folder, dados, this leads to outroDisco, which contains dados. The relative
  // path back is 'dados', without a leading '..', so levaAAlgo leaves the link out; for anexos it
  // is '../dados', and that one is copied.
  symlinkSync('..', join(anterior, 'acima'));
  symlinkSync('nada', join(anterior, 'perdido'));

  expect(prepararPastaDados(aplicativos).migrada).toBe(true);
  // Had the copy kept links, these two removals would delete the files on outroDisco.
  rmSync(join(pasta, 'anexos/contrato.pdf'));
  rmSync(join(pasta, 'processos-demo.json'));
  expect(readdirSync(join(outroDisco, 'anexos'))).toEqual(['contrato.pdf']);
  expect(readdirSync(join(outroDisco, 'dados'))).toContain('processos-demo.json');
  expect(readdirSync(pasta)).toEqual(['anexos', 'origem-dos-dados.json']);
});

test('a data folder that cannot be read stops the start', () => {
  mkdirSync(pasta);
  const semPermissao = {
    ...fs,
    readdirSync: (() => {
      throw new Error('EACCES');
    }) as unknown as typeof fs.readdirSync,
  };
  expect(() => prepararPastaDados(aplicativos, { fsImpl: semPermissao })).toThrow('EACCES');
});

test('a copy that fails leaves nothing behind, and the next start copies again', () => {
  criarAnterior();
  const discoCheio = {
    ...fs,
    // Only the note of origin is written through this function: cpSync has already filled the
    // temporary folder when it throws, so there is a whole copy to remove.
    writeFileSync: () => {
      throw new Error('ENOSPC');
    },
  };
  expect(() => prepararPastaDados(aplicativos, { fsImpl: discoCheio })).toThrow('ENOSPC');
  expect(readdirSync(aplicativos)).toEqual([ANTERIOR.pastaDados]);
  expect(prepararPastaDados(aplicativos).migrada).toBe(true);
});
