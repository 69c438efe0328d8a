import { createHash } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testes/pasta-de-testes.js';
import { conteudoDe, derrubarSempre } from '../../../testes/queda.js';
import { montarZip } from '../../../testes/zip-de-teste.js';
import { recuperar } from './diario-importacao.js';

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
  raiz = novaPasta();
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

const importar = (pasta: string) => ({
  modulo: new URL('../../../testes/importar.js', import.meta.url).href,
  operacao: 'importar',
  argumentos: [pasta, exportacao],
});
const recuperacao = (pasta: string) => ({
  modulo: new URL('./diario-importacao.js', import.meta.url).href,
  operacao: 'recuperar',
  argumentos: [pasta],
});

test('an import or a recovery that dies anywhere leaves the store as it was before, from the next start on', async () => {
  const importacoes = await derrubarSempre(antes, importar);
  const ultima = importacoes.at(-1)!;
  expect(Object.keys(conteudoDe(ultima))).toHaveLength(9); // all six data files, two attachments and the journal
  const recuperacoes = await derrubarSempre(ultima, recuperacao);
  for (const pasta of [...importacoes, ...recuperacoes]) {
    recuperar(pasta);
    expect(conteudoDe(pasta)).toEqual(conteudoDe(antes));
  }
}, 60_000);
