/*
 * Runs a change under `derrubar`, rebuilds folders from the disk states that it returns, and reads
 * them through the program's own collections, where a half-written file would fail as damaged. The
 * state in `depois` must hold the new record or attachment; the others may still lack it.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { derrubar, recriar } from '../../testing/queda.js';
import { anexosDeSolicitacoes } from '../store/arquivos/anexos.js';
import { solicitarDocumento } from '../store/arquivos/solicitacoes.js';
import { COLECOES } from '../store/colecoes.js';
import { salvarProcesso } from '../store/processos/processos.js';

test('what was confirmed outlasts a power cut; a crash before that leaves the old or the new records, all whole', async () => {
  const pasta = novaPasta();
  const salvar = (cliente: string) => salvarProcesso(pasta, { cliente, area: 'Civil', responsavel: 'Bia' });
  const clientes = (em: string) => COLECOES.processos.ler(em).map(({ cliente }) => cliente);
  salvar('Ana');

  const { mortes, cortes, depois } = await derrubar(pasta, () => salvar('Caio'));
  expect(clientes(recriar(depois))).toEqual(['Ana', 'Caio']);
  // Joined into texts, equal lists fall together in the set. Both outcomes have to turn up below,
  // so states that all showed the old list would fail as well.
  const vistos = new Set([...mortes, ...cortes].map((disco) => clientes(recriar(disco)).join()));
  expect(vistos).toEqual(new Set(['Ana', 'Ana,Caio']));
});

test('so does an attached file, in a folder that it is the first to lie in', async () => {
  const pasta = novaPasta();
  const { id: processoId } = salvarProcesso(pasta, { cliente: 'Ana', area: 'Civil', responsavel: 'Bia' });
  const { id: documentoId } = solicitarDocumento(pasta, { processoId, nome: 'Procuração' });
  const escolhido = join(novaPasta(), 'procuração.pdf');
  // The dialog answers with the chosen path at once, so nothing waits for a user.
  const anexos = anexosDeSolicitacoes({
    pasta,
    dialogos: { abrir: async () => escolhido, salvar: async () => undefined },
    abrirCaminho: async () => '',
  });
  const bytes = Buffer.from('%PDF-1.7');
  writeFileSync(escolhido, bytes);

  const { cortes, depois } = await derrubar(pasta, () => anexos.anexar({ processoId, documentoId }, undefined));
  for (const disco of [...cortes, depois]) {
    const em = recriar(disco);
    const [solicitacao] = COLECOES.solicitacoes.ler(em);
    const { arquivo } = solicitacao?.anexo ?? {};
    // A record that names an attachment needs its bytes on the disk, whole, at that same moment.
    // One without an attachment is fine in any state but the last.
    if (arquivo) expect(readFileSync(join(em, 'anexos-laboratorio', arquivo))).toEqual(bytes);
    else expect(disco).not.toBe(depois);
  }
});
