/*
 * Runs the document requests of lawsuits on JSON files in a temporary folder. The setup stores two
 * lawsuits, because a request is refused for a lawsuit that isn't stored. The tests follow a
 * request from its creation through file and status to its deletion, and check both the answers
 * and what is left on disk.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import {
  atualizarStatusDocumento,
  excluirAnexoDocumento,
  excluirDocumento,
  listarDocumentos,
  salvarAnexoDocumento,
  solicitarDocumento,
} from './solicitacoes.js';

let pasta: string;
beforeEach(() => {
  pasta = novaPasta();
  // Only p1 and p2 exist; p3 below is well formed but unknown.
  gravarJson(join(pasta, 'processos-demo.json'), [
    { id: 'p1', numeroInterno: 1 },
    { id: 'p2', numeroInterno: 2 },
  ]);
});

test('a document is asked for once in each lawsuit', () => {
  // The name is trimmed, and a note that isn't text becomes empty instead of being refused.
  const rg = solicitarDocumento(pasta, { processoId: 'p1', nome: ' Cédula de Identidade É ', observacao: 7 });
  expect(rg).toMatchObject({ nome: 'Cédula de Identidade É', observacao: '', status: 'Pendente', recebidoEm: null });
  // The same name is free in another lawsuit. In p1 it is taken even in capitals, the accented É
  // included.
  const outro = solicitarDocumento(pasta, { processoId: 'p2', nome: 'CÉDULA DE IDENTIDADE É' });
  expect(() => solicitarDocumento(pasta, { processoId: 'p1', nome: 'CÉDULA DE IDENTIDADE É' })).toThrow(
    'Este documento já foi pedido neste processo',
  );
  expect(listarDocumentos(pasta, 'p1')).toEqual([rg]);
  expect(listarDocumentos(pasta, 'p2')).toEqual([outro]);
});

/**
 * One message covers name and note. The cases lie just outside the limits: 1 and 151 characters
 * for a name of 2 to 150, 501 for a note of up to 500.
 */
const nomeInvalido = 'Dê o nome do documento, de até 150 caracteres';
test.each([
  [{ processoId: 'p1', nome: 'R' }, nomeInvalido],
  [{ processoId: 'p1', nome: 'R'.repeat(151) }, nomeInvalido],
  [{ processoId: 'p1', nome: 'RG', observacao: 'x'.repeat(501) }, nomeInvalido],
  [{ processoId: ' ', nome: 'RG' }, 'Identificador do processo inválido'],
  [{ processoId: 'p'.repeat(129), nome: 'RG' }, 'Identificador do processo inválido'],
  [{ processoId: 'p3', nome: 'RG' }, 'Processo não encontrado'],
  [[], 'Confira os dados do pedido'],
])('refuses the request %o', (dados, mensagem) => {
  expect(() => solicitarDocumento(pasta, dados)).toThrow(mensagem);
  // A refused request must not be stored.
  expect(listarDocumentos(pasta, 'p1')).toEqual([]);
});

test('the file makes a request received, and the two part again', () => {
  const alvo = { processoId: 'p1', documentoId: solicitarDocumento(pasta, { processoId: 'p1', nome: 'RG' }).id };
  const anexo = { arquivo: 'a.pdf', nome: 'rg.pdf', tamanho: 1, anexadoEm: '' };
  const recebida = salvarAnexoDocumento(pasta, { ...alvo, anexo });
  expect(recebida).toMatchObject({ anexo, status: 'Recebido', recebidoEm: recebida.atualizadoEm });
  expect(recebida.recebidoEm).toMatch(/Z$/);

  // Going back to pending clears the date of receipt but keeps the file.
  const pendente = atualizarStatusDocumento(pasta, { ...alvo, status: 'Pendente' });
  expect(pendente).toMatchObject({ anexo, status: 'Pendente', recebidoEm: null });
  atualizarStatusDocumento(pasta, { ...alvo, status: 'Recebido' });
  // Removing the file, in turn, leaves the status alone.
  expect(excluirAnexoDocumento(pasta, alvo)).toMatchObject({ anexo: null, status: 'Recebido' });

  // Compared byte by byte, to show that a refused change doesn't touch the stored list.
  const antes = readFileSync(join(pasta, 'documentos-demo.json'));
  expect(() => atualizarStatusDocumento(pasta, { ...alvo, status: 'Extraviado' })).toThrow(
    'Escolha pendente ou recebido',
  );
  // The id exists, but in p1.
  expect(() => excluirDocumento(pasta, { ...alvo, processoId: 'p2' })).toThrow(
    'Este pedido de documento não existe mais',
  );
  expect(readFileSync(join(pasta, 'documentos-demo.json'))).toEqual(antes);
  excluirDocumento(pasta, alvo);
  expect(listarDocumentos(pasta, 'p1')).toEqual([]);
});

test('requests that came with the same id are changed and deleted one at a time', () => {
  // The same id in two lawsuits, so only id and lawsuit together name a request.
  const [rg, cpf] = [
    { id: 'd1', processoId: 'p1', nome: 'RG' },
    { id: 'd1', processoId: 'p2', nome: 'CPF' },
  ];
  gravarJson(join(pasta, 'documentos-demo.json'), [rg, cpf]);
  const alvo = { processoId: 'p1', documentoId: 'd1' };
  atualizarStatusDocumento(pasta, { ...alvo, status: 'Recebido' });
  // The twin in p2 keeps exactly its old fields; a change by id alone would have given it a
  // status.
  expect(listarDocumentos(pasta, 'p2')).toEqual([cpf]);
  excluirDocumento(pasta, alvo);
  expect([listarDocumentos(pasta, 'p1'), listarDocumentos(pasta, 'p2')]).toEqual([[], [cpf]]);
});
