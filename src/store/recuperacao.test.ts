/*
 * Checks that a data folder left in the middle of a change is put right at the next start. Each
 * test fills a new, empty folder, runs the recovery or a change across several lists, and compares
 * messages and files on disk. Failing disks are simulated by swapping functions on `fs`, and each
 * swap is put back in a `finally` so that it can't reach the next test.
 */
import fs, { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { serializar } from '../disk/json.js';
import type { Minuta } from '../shared/documents/minutas.js';
import type { Cliente } from '../shared/store/clientes.js';
import type { Processo } from '../shared/store/processos.js';
import { dadosParaBackup } from './backup/conteudo-a-gravar.js';
import { COLECOES } from './colecoes.js';
import { emConjunto } from './mudanca-conjunta.js';
import { prepararDados, recuperarDados } from './recuperacao.js';

const UUID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});
function gravar(nome: string, texto = ''): void {
  mkdirSync(dirname(join(pasta, nome)), { recursive: true });
  writeFileSync(join(pasta, nome), texto);
}

/**
 * Answers contents and not names, since kept work may lie under a name the test doesn't know. Each
 * entry must be a file: reading a subfolder would throw.
 */
const conteudosEm = (nome: string) =>
  readdirSync(join(pasta, nome)).map((outro) => readFileSync(join(pasta, nome, outro), 'utf8'));

test.each([
  ['importação', '.migracao-em-andamento.json', `backup-migracao-2027-01-02-${UUID}`],
  ['restauração', '.restauracao-em-andamento.json', `restauracao-${UUID}`],
  ['conversão de clientes', '.conversao-clientes-pendente.json', `resguardo-clientes-${UUID}`],
])('the work that was done after a failed %s is kept, and its owner learns where', (nome, marcador, guarda) => {
  gravar(`${guarda}/cadastro-clientes.json`, 'antes');
  gravar('cadastro-clientes.json', 'um dia de trabalho');
  gravar(marcador, JSON.stringify({ pasta: guarda }));
  const [recado, ...outros] = recuperarDados(pasta);
  expect(recado).toMatch(new RegExp(`^Uma ${nome} que tinha falhado foi desfeita agora`));
  expect(recado).toContain(join(pasta, guarda));
  expect(outros).toEqual([]);
  expect(readFileSync(join(pasta, 'cadastro-clientes.json'), 'utf8')).toBe('antes');
  // The second run finds no marker and reports nothing. It also clears leftovers again, so the
  // next check shows that a `restauracao-` folder survives clearing while it holds work.
  expect(recuperarDados(pasta)).toEqual([]);
  expect(conteudosEm(guarda)).toContain('um dia de trabalho');
});

test('a marker that leads nowhere is told once, and nothing that may still help is cleared away', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const guarda = `restauracao-${UUID}`;
  gravar(`${guarda}/cadastro-clientes.json`, 'antes');
  gravar('cadastro-clientes.json', 'agora');
  // Cut-off JSON fails to parse, and that error carries no `code`, so `desfazer` gives the marker
  // up for good instead of asking to try again.
  gravar('.restauracao-em-andamento.json', '{"pas');
  expect(recuperarDados(pasta)).toEqual([expect.stringMatching(/^Uma restauração .* não pôde ser desfeita, porque/)]);
  // The marker was put aside under a longer name with the same beginning: it leads to no second
  // undoing, yet `limpar` still sees it and spares the guard folder.
  expect(recuperarDados(pasta)).toEqual([]);
  expect(conteudosEm(guarda)).toEqual(['antes']);
});

test('a full disk keeps nothing from being undone', () => {
  const guarda = `restauracao-${UUID}`;
  gravar(`${guarda}/cadastro-clientes.json`, 'antes');
  gravar('cadastro-clientes.json', 'agora');
  gravar('.restauracao-em-andamento.json', JSON.stringify({ pasta: guarda }));
  const original = fs.writeFileSync;
  fs.writeFileSync = () => {
    throw Object.assign(new Error('ENOSPC'), { code: 'ENOSPC' });
  };
  // Named imports from `node:fs` keep the old function until this call carries the change over to
  // them; the same holds for putting it back.
  syncBuiltinESMExports();
  try {
    expect(recuperarDados(pasta)).toHaveLength(1);
  } finally {
    fs.writeFileSync = original;
    syncBuiltinESMExports();
  }
  expect(readFileSync(join(pasta, 'cadastro-clientes.json'), 'utf8')).toBe('antes');
  expect(conteudosEm(guarda)).toContain('agora');
});

test('clears what killed writes have left, and nothing else', () => {
  // `notas.tmp` stays because `TEMPORARIO` asks for a UUID before `.tmp`, or for the exact name
  // `processos-demo.json.tmp`.
  const ficam = [
    'processos-demo.json',
    'notas.tmp',
    `anexos-laboratorio/${UUID}.pdf`,
    `backup-migracao-2027-01-02-${UUID}/auditoria-importacao.json`,
    `backup-migracao-2027-01-02-${UUID}/cadastro-clientes.json`,
  ];
  // No marker lies here, so `limpar` goes on to the guard folders. Both `backup-migracao-` folders
  // match `COM_COPIAS`, and only the one holding nothing but `preparo` goes.
  const restos = [
    'processos-demo.json.tmp',
    `cadastro-prazos.json.${UUID}.tmp`,
    `backups-automaticos/Vestorin-1.vestorinbackup.${UUID}.tmp`,
    `backup-migracao-2027-01-03-${UUID}/preparo/processos-demo.json`,
    `restauracao-${UUID}/preparo/anexos-laboratorio/${UUID}.pdf`,
  ];
  for (const nome of [...ficam, ...restos]) gravar(nome);
  expect(recuperarDados(pasta)).toEqual([]);
  const arquivos = readdirSync(pasta, { recursive: true, withFileTypes: true }).filter((item) => item.isFile());
  expect(arquivos.map((item) => join(item.parentPath, item.name)).sort()).toEqual(
    ficam.map((nome) => join(pasta, nome)).sort(),
  );
});

test('a damaged file that can begin anew is put aside and told; what the office wrote itself stays for a backup', () => {
  // The line breaks and braces inside the text look like the bounds of a record and must not
  // mislead the salvage.
  const alertas = Array.from({ length: 9 }, (_, id) => ({ id, tipo: `Intimação\n  {\n  }` }));
  // Cut short, with a piece missing in its middle.
  const inteiro = serializar(alertas);
  // Record 3 is lost from its id on and record 8 loses its end, which leaves 0, 1, 2 and 4 to 7
  // whole.
  gravar(
    'alertas-djen.json',
    inteiro.slice(0, inteiro.indexOf('"id": 3')) + inteiro.slice(inteiro.indexOf('"id": 4') - 9, -9),
  );
  // An empty file has no whole record, so it is put aside with no new one in its place, unlike the
  // alerts, which appear twice below.
  gravar('consumo-ia-nuvem-lab.json');
  gravar('cadastro-agenda.json', '[{"id"');
  const [recado, ...outros] = prepararDados(pasta, String);
  expect(recado).toMatch(/^Havia arquivos danificados: novidades e contagem de uso da IA\./);
  expect(recado).toContain('confira no DJEN as dos últimos dias');
  expect(outros).toEqual([]);
  expect(COLECOES.alertas.ler(pasta).map(({ id }) => id)).toEqual([0, 1, 2, 4, 5, 6, 7]);
  const nomes = readdirSync(pasta).map((nome) => nome.replace(/-[0-9a-f-]{36}$/, ''));
  expect(nomes.sort()).toEqual([
    'alertas-djen.json',
    'alertas-djen.json.danificado',
    'arquivos-do-escritorio.json',
    'cadastro-agenda.json',
    'consumo-ia-nuvem-lab.json.danificado',
  ]);
});

test('a list whose file has gone is missed at the next start, and in backups until it is back', () => {
  gravar('cadastro-agenda.json', '[{"id":"e1"}]');
  gravar('cadastro-pecas.json', '[]');
  gravar('cadastro-pecas/cadastro-pecas-2.json', '[]');
  gravar('alertas-djen.json', '[]');
  expect(prepararDados(pasta, String)).toEqual([]);
  // Put aside, and told as such.
  gravar('alertas-djen.json', '[{"id"');
  for (const nome of ['cadastro-agenda.json', 'cadastro-pecas/cadastro-pecas-2.json']) fs.rmSync(join(pasta, nome));
  // The alerts file is gone from its place as well, but `prepararDados` passes it on as already
  // put aside, so it isn't named among the missing.
  expect(prepararDados(pasta, String)).toEqual([
    expect.stringMatching(/^Havia arquivos danificados: novidades/),
    expect.stringContaining('da última vez: cadastro-agenda.json, cadastro-pecas-2.json.'),
  ]);
  expect(prepararDados(pasta, String)).toEqual([]);
  expect(dadosParaBackup(pasta).perdidos).toEqual(['“cadastro-agenda.json”', '“cadastro-pecas-2.json”']);
  gravar('cadastro-agenda.json', '[{"id":"e1"}]');
  expect(dadosParaBackup(pasta).perdidos).toEqual(['“cadastro-pecas-2.json”']);
});

test('several lists change together, long ones in their parts; a disk that drops meanwhile takes no later work back', () => {
  const { minutas, processos, clientes } = COLECOES;
  const longas = Array.from({ length: 5 }, (_, id) => ({ id: `m${id}`, texto: 'x'.repeat(700_000) }) as Minuta);
  minutas.gravar(pasta, longas.slice(0, 4));
  minutas.gravar(pasta, longas);
  clientes.gravar(pasta, [{ id: 'c1', nome: 'Ana' } as Cliente]);
  const mudar = (nome: string) =>
    emConjunto(pasta, ({ ler, gravar: trocar }) => {
      trocar(minutas, ler(minutas).slice(1));
      // The second change to a list goes on from the first.
      trocar(minutas, ler(minutas).slice(1));
      trocar(clientes, [{ id: 'c1', nome } as Cliente]);
    });
  mudar('Bia');
  // Two cuts take m0 and m1; had the second started from the disk again, m1 would still be here.
  expect(minutas.ler(pasta).map(({ id }) => id)).toEqual(['m2', 'm3', 'm4']);

  const { renameSync } = fs;
  let caiu = false;
  // Renames work until the clients' file is to be replaced; that one and all later ones fail, so
  // the change can't be rolled back by renaming either.
  fs.renameSync = (de, para) => {
    caiu ||= para === join(pasta, clientes.arquivo);
    if (caiu) throw Object.assign(new Error('EIO'), { code: 'EIO' });
    renameSync(de, para);
  };
  syncBuiltinESMExports();
  try {
    expect(() => mudar('Caio')).toThrow('EIO');
  } finally {
    fs.renameSync = renameSync;
    syncBuiltinESMExports();
  }
  // These writes come after the failure and before the recovery. Undoing the change only in
  // `recuperarDados` would take them back with it, hence it must have nothing left to report.
  processos.gravar(pasta, [{ id: 'novo' } as Processo]);
  minutas.gravar(pasta, [...minutas.ler(pasta), { id: 'nova' } as Minuta]);
  expect(recuperarDados(pasta)).toEqual([]);
  expect(processos.ler(pasta)).toHaveLength(1);
  expect(minutas.ler(pasta).at(-1)?.id).toBe('nova');
  expect(clientes.ler(pasta)).toMatchObject([{ nome: 'Bia' }]);
});

test('a program that keeps a change’s marker open for a moment undoes nothing', () => {
  const { clientes, processos } = COLECOES;
  // `process.platform` is read-only, so it is redefined through its descriptor, which also serves
  // to put it back.
  const sistema = Object.getOwnPropertyDescriptor(process, 'platform')!;
  const { unlinkSync } = fs;
  // More often than one attempt to remove it waits for.
  let recusas = 9;
  fs.unlinkSync = (caminho) => {
    if (recusas-- > 0) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
    unlinkSync(caminho);
  };
  syncBuiltinESMExports();
  Object.defineProperty(process, 'platform', { ...sistema, value: 'win32' });
  try {
    emConjunto(pasta, ({ gravar: trocar }) => {
      trocar(clientes, [{ id: 'c1', nome: 'Bia' } as Cliente]);
      trocar(processos, [{ id: 'p1', cliente: 'Bia' } as Processo]);
    });
  } finally {
    Object.defineProperty(process, 'platform', sistema);
    fs.unlinkSync = unlinkSync;
    syncBuiltinESMExports();
  }
  expect([clientes.ler(pasta), processos.ler(pasta)]).toMatchObject([[{ nome: 'Bia' }], [{ cliente: 'Bia' }]]);
  // A marker left behind would make this run return both lists to their former state.
  expect(recuperarDados(pasta)).toEqual([]);
});
