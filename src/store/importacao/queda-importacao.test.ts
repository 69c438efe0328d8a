import { createHash } from 'node:crypto';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { derrubar } from '../../../ferramentas/queda.js';
import { recuperar } from './diario-importacao.js';
import { montarZip } from './zip-de-teste.js';

const CNJ = '0001234-72.2024.8.19.0001';
const PDF = Buffer.from('%PDF-1.7 petição inicial');
const MANIFESTO = {
  versao: 1,
  registros: {
    documentos: [{ processo: CNJ, ref: 'inicial', nome: 'Petição inicial' }],
    tarefas: [{ processo: CNJ, titulo: 'Conferir a inicial', data: '2024-05-10' }],
    financeiros: [{ processo: CNJ, descricao: 'Custas', tipo: 'Despesa', valor: 120.5 }],
  },
  anexos: [
    {
      processo: CNJ,
      ref: 'inicial',
      arquivo: 'anexos/inicial.pdf',
      sha256: createHash('sha256').update(PDF).digest('hex'),
    },
  ],
};

let raiz: string;
let exportacao: string;
let antes: string;
beforeEach(() => {
  raiz = mkdtempSync(join(tmpdir(), 'vestorin-'));
  exportacao = join(raiz, 'exportacao.zip');
  writeFileSync(
    exportacao,
    montarZip({
      'processos.csv': `cliente;numero;area;responsavel\nAna Souza;${CNJ};Cível;Dra. Lima`,
      'vestorin-migracao.json': JSON.stringify(MANIFESTO),
      'anexos/inicial.pdf': PDF,
    }),
  );

  // This office has no finance entries yet: a recovery deletes the file that the import made.
  antes = join(raiz, 'antes');
  mkdirSync(join(antes, 'anexos-laboratorio'), { recursive: true });
  writeFileSync(join(antes, 'anexos-laboratorio', 'anterior.pdf'), PDF);
  writeFileSync(join(antes, 'cadastro-clientes.json'), '[{"id":"c1","nome":"ANA  SOUZA","documento":""}]');
  writeFileSync(join(antes, 'processos-demo.json'), '[{"id":"p1","numeroInterno":7,"clienteId":"c1"}]\n');
  writeFileSync(join(antes, 'documentos-demo.json'), '[]');
  writeFileSync(join(antes, 'cadastro-prazos.json'), '[{"id":"t1"}]');
});
afterEach(() => rmSync(raiz, { recursive: true }));

/** Every file of a data folder but the backups of imports and the temporary files of a crash, which nothing reads. */
const conteudo = (pasta: string): Record<string, string> =>
  Object.fromEntries(
    readdirSync(pasta, { recursive: true, encoding: 'utf8' })
      .filter((nome) => !/^backup-migracao-|\.tmp$/.test(nome) && statSync(join(pasta, nome)).isFile())
      .map((nome) => [nome, readFileSync(join(pasta, nome), 'utf8')]),
  );

const importar = (pasta: string) => ({
  modulo: new URL('../../../ferramentas/importar.ts', import.meta.url).href,
  operacao: 'importar',
  argumentos: [pasta, exportacao],
});
const recuperacao = (pasta: string) => ({
  modulo: new URL('./diario-importacao.ts', import.meta.url).href,
  operacao: 'recuperar',
  argumentos: [pasta],
});

/** Kills an operation at each of its changes to the disk, every time on a new copy; answers what it left behind. */
async function derrubarSempre(operacao: typeof importar, origem: string): Promise<string[]> {
  const quedas: string[] = [];
  for (let mudanca = 1; ; mudanca += 8) {
    const lote = Array.from({ length: 8 }, async (_, indice) => {
      const pasta = mkdtempSync(join(raiz, 'queda-'));
      cpSync(origem, pasta, { recursive: true });
      return (await derrubar(operacao(pasta), mudanca + indice)) ? pasta : undefined;
    });
    const pastas = await Promise.all(lote);
    quedas.push(...pastas.filter((pasta) => pasta !== undefined));
    if (pastas.includes(undefined)) return quedas;
  }
}

test('an import or a recovery that dies anywhere leaves the store as it was before, from the next start on', async () => {
  const importacoes = await derrubarSempre(importar, antes);
  const ultima = importacoes.at(-1)!;
  expect(Object.keys(conteudo(ultima))).toHaveLength(9); // all six data files, two attachments and the journal
  const recuperacoes = await derrubarSempre(recuperacao, ultima);
  for (const pasta of [...importacoes, ...recuperacoes]) {
    recuperar(pasta);
    expect(conteudo(pasta)).toEqual(conteudo(antes));
  }
}, 60_000);
