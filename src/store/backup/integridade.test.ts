/*
 * Runs verificar on data folders filled by hand and compares its warnings as short texts. Each
 * test gets its own folder from beforeEach, and gravar puts sound or broken files into it. The
 * large test also compares the folder before and after, since a check must leave the data as they
 * were.
 */
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES, DO_COMPUTADOR } from '../colecoes.js';
import { verificar } from './integridade.js';

const UUID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
});

/**
 * A string is written as it stands, which lets a test store broken JSON; any other value is turned
 * into JSON first.
 */
function gravar(nome: string, conteudo: unknown): void {
  mkdirSync(dirname(join(pasta, nome)), { recursive: true });
  writeFileSync(join(pasta, nome), typeof conteudo === 'string' ? conteudo : JSON.stringify(conteudo));
}

const avisos = (): string[] => verificar(pasta).avisos.map(({ tipo, descricao }) => `${tipo}: ${descricao}`);

test('an office without data has nothing to report', () => {
  const relatorio = verificar(pasta);
  expect(relatorio).toMatchObject({ avisos: [], total: 0, modificouDados: false });
  // One zero for each list that the report counts, even though none of their files exist.
  expect(Object.values(relatorio.contagens)).toEqual([0, 0, 0, 0, 0, 0, 0, 0]);
  expect(readdirSync(pasta)).toEqual([]);
});

test('finds what is broken, in the same order each time, and changes nothing', () => {
  // p1 and p2 carry the same number, with and without separators. Only p2 has a broken link, c9;
  // the empty clienteId and the empty numbers of p3 and p4 count as not filled in.
  gravar('processos-demo.json', [
    { id: 'p1', cliente: 'Ana', clienteId: 'c1', numero: '0001234-72.2024.8.19.0001' },
    { id: 'p2', clienteId: 'c9', numero: '00012347220248190001' },
    { id: 'p3', clienteId: '', numero: '' },
    { id: 'p4', numero: '' },
  ]);
  // c1 stands three times and so gives two warnings, with the one for null between them. The
  // documents of c2 and c3 differ only in letters, so they would count as equal if letters were
  // dropped.
  gravar('cadastro-clientes.json', [
    { id: 'c1', documento: '529.982.247-25' },
    { id: 'c1', documento: '52998224725' },
    null,
    { id: 'c1' },
    { id: 'c2', documento: '12ABC34501DE35' },
    { id: 'c3', documento: '12ABD34501DF35' },
  ]);
  gravar('cadastro-financeiro.json', [{ id: 'f1', processoId: 'p9' }]);
  gravar('cadastro-prazos.json', '[{"id":');
  gravar('cadastro-colaboradores.json', [{ id: 'a1', departamentoId: 'x' }]);
  gravar('apontamentos-horas.json', {});
  gravar('central-monitoramento-v1.json', { versao: 1, alvos: [], eventos: [null], historico: [] });
  // d1 names a valid file that is missing, its capitals notwithstanding; the name in d2 is not one
  // of a stored file and is passed over; the file of d3 is created below.
  gravar('documentos-demo.json', [
    { id: 'd1', processoId: 'p1', anexo: { arquivo: `${UUID.toUpperCase()}.PDF`, nome: 'RG' } },
    { id: 'd2', processoId: 'p1', anexo: { arquivo: 'contrato.pdf' } },
    { id: 'd3', processoId: 'p1', anexo: { arquivo: `${UUID}.txt` } },
  ]);
  gravar(`anexos-laboratorio/${UUID}.txt`, '');
  // The first entry lacks its file, the empty one names none, and null ends the reading, so the
  // missing .txt after it gives no warning.
  gravar('documentos-vinculados-v522/indice.json', [{ id: UUID, tipo: '.pdf' }, {}, null, { id: UUID, tipo: '.txt' }]);

  // Names, modification times and JSON texts together show a file that was added, removed or
  // rewritten, even with equal content.
  const estado = () =>
    readdirSync(pasta, { recursive: true, encoding: 'utf8' }).map((nome) => {
      const { mtimeMs } = statSync(join(pasta, nome));
      return [nome, mtimeMs, nome.endsWith('.json') && readFileSync(join(pasta, nome), 'utf8')];
    });
  const antes = estado();
  expect(avisos()).toEqual([
    'clientes: Registro repetido',
    'clientes: Registro danificado',
    'clientes: Registro repetido',
    'prazos: Arquivo danificado',
    'horas: Arquivo danificado',
    'central: Registro danificado',
    'processos: O cliente não existe mais',
    'financeiro: O processo não existe mais',
    'colaboradores: O departamento não existe mais',
    'clientes: Mesmo CPF, CNPJ ou número CNJ em dois cadastros',
    'processos: Mesmo CPF, CNPJ ou número CNJ em dois cadastros',
    'documentos: Falta o arquivo de “RG” (Ana)',
    'repositorio: Falta o arquivo de “documento”',
    'repositorio: Arquivo danificado',
  ]);
  // The six clients include null and the repeated ones, because entries are counted as stored; an
  // unusable file counts as 0.
  expect(verificar(pasta)).toMatchObject({ total: 14, contagens: { processos: 4, clientes: 6, prazos: 0, horas: 0 } });
  expect(estado()).toEqual(antes);
});

test('every file that the application writes is looked at, and the process bank by who has it in memory', () => {
  const linhas = Object.values({ ...COLECOES, ...DO_COMPUTADOR });
  for (const { arquivo } of linhas) gravar(arquivo, '{"id":');
  const semBanco = () => {
    throw new Error('EIO');
  };
  const ilegiveis = verificar(pasta, semBanco).avisos.filter(({ descricao }) => descricao.startsWith('Arquivo'));
  // Types are counted, not warnings; the one on top of the rows is the process bank, whose reader
  // throws.
  expect(new Set(ilegiveis.map(({ tipo }) => tipo)).size).toBe(linhas.length + 1);
});

test('a broken repository index is one warning', () => {
  gravar('documentos-vinculados-v522/indice.json', 'nada');
  expect(avisos()).toEqual(['repositorio: Arquivo danificado']);
});
