import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { recuperarDados } from './recuperacao.js';

const UUID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});
function gravar(nome: string, texto = ''): void {
  mkdirSync(dirname(join(pasta, nome)), { recursive: true });
  writeFileSync(join(pasta, nome), texto);
}

test('tells of the work that was done after a failed import, and where it is kept', () => {
  const guarda = `backup-migracao-2027-01-02-${UUID}`;
  gravar(`${guarda}/cadastro-clientes.json`, 'antes');
  gravar('cadastro-clientes.json', 'um dia de trabalho');
  gravar('.migracao-em-andamento.json', JSON.stringify({ pasta: guarda, anexosNovos: [] }));
  const [recado, ...outros] = recuperarDados(pasta);
  expect(recado).toMatch(/^Uma importação que tinha falhado foi desfeita agora/);
  expect(recado).toContain(join(pasta, guarda));
  expect(outros).toEqual([]);
  expect(readFileSync(join(pasta, 'cadastro-clientes.json'), 'utf8')).toBe('antes');
  const guardados = readdirSync(join(pasta, guarda)).map((nome) => readFileSync(join(pasta, guarda, nome), 'utf8'));
  expect(guardados).toContain('um dia de trabalho');
});

test('clears what killed writes have left, and nothing else', () => {
  const ficam = [
    'processos-demo.json',
    'notas.tmp',
    `anexos-laboratorio/${UUID}.pdf`,
    `backup-migracao-2027-01-02-${UUID}/auditoria-importacao.json`,
    `backup-migracao-2027-01-02-${UUID}/cadastro-clientes.json`,
  ];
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
