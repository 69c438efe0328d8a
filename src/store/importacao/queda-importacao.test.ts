/*
 * Interrupts an import, and then the recovery from it, and checks what the next start makes of
 * each disk state that derrubar reports. Every state is rebuilt in a folder, recovered and
 * compared with the store before the import or with the finished one. A mixture of the two fails
 * the test.
 */
import { createHash } from 'node:crypto';
import { cpSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { previsualizar } from '../../../testing/importar.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { conteudoDe, type Disco, derrubar, recriar } from '../../../testing/queda.js';
import { montarZip } from '../../../testing/zip-de-teste.js';
import { recuperar } from './diario-importacao.js';

const CNJ = '0001234-72.2024.8.19.0001';
const PDF = Buffer.from('%PDF-1.7 petição inicial');
/**
 * The reference "inicial" ties the attachment to its document, and the hash is computed from the
 * very bytes that go into the archive.
 */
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
  // The name differs from the "Ana Souza" of the list in case and spacing, so the import meets a
  // client who is already registered.
  writeFileSync(join(antes, 'cadastro-clientes.json'), '[{"id":"c1","nome":"ANA  SOUZA","documento":""}]');
  writeFileSync(join(antes, 'processos-demo.json'), '[{"id":"p1","numeroInterno":7,"clienteId":"c1"}]\n');
  writeFileSync(join(antes, 'documentos-demo.json'), '[]');
  writeFileSync(join(antes, 'cadastro-prazos.json'), '[{"id":"t1"}]');
});

const DIARIO = '.migracao-em-andamento.json';

/** The store as the next start has it. */
function recomecar(disco: Disco): Record<string, string> {
  const pasta = recriar(disco);
  recuperar(pasta);
  return conteudoDe(pasta);
}

test('an import or a recovery cut short anywhere leaves the store as it was; a confirmed import stays', async () => {
  const pasta = novaPasta();
  // The import works on a copy, because the original folder is what the recovered states are
  // compared with.
  cpSync(antes, pasta, { recursive: true });
  const importacao = await derrubar(pasta, await previsualizar(pasta, exportacao));
  const depois = conteudoDe(pasta);
  expect(Object.keys(depois)).toHaveLength(8); // all six data files and two attachments
  // Recovery after a finished import must change nothing.
  expect(recomecar(importacao.depois)).toEqual(depois);

  // The last state that still has the marker leaves the recovery something to undo. That recovery
  // is then interrupted in its turn.
  const pelaMetade = recriar(importacao.mortes.findLast((disco) => disco.has(DIARIO))!);
  const recuperacao = await derrubar(pelaMetade, () => recuperar(pelaMetade));
  // The states of both runs go through the same check, so a recovery that was itself cut short
  // must be repeatable.
  for (const disco of [importacao, recuperacao].flatMap(({ mortes, cortes }) => [...mortes, ...cortes])) {
    // Without its marker an import may be complete, though nobody was told yet.
    expect(disco.has(DIARIO) ? [conteudoDe(antes)] : [conteudoDe(antes), depois]).toContainEqual(recomecar(disco));
  }
});
