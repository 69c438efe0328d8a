/*
 * Kills a restore at many points of its work on the disk and checks what each dead run left
 * behind. One made-up office is exported as a backup and restored over copies of a second one, and
 * since their contents differ, each file shows which state it is in. The safety copy that a killed
 * run has made must then bring the former state back.
 */
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { derrubar } from '../../ferramentas/queda.js';
import { restaurar } from '../../ferramentas/restaurar.js';
import { criar } from './backup.js';
import { gravarJson } from './colecao.js';

const SENHA = 'frase longa do escritório';
const ID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let raiz: string;
beforeEach(() => {
  raiz = mkdtempSync(join(tmpdir(), 'vestorin-'));
});
afterEach(() => rmSync(raiz, { recursive: true }));

/** An office whose every file says which one it is. */
function criarEscritorio(nome: string): string {
  const pasta = join(raiz, nome);
  for (const parte of ['anexos-laboratorio', 'documentos-vinculados-v522']) {
    mkdirSync(join(pasta, parte), { recursive: true });
    // Long enough, and of one repeated word, so that a file cut short or mixed from both offices
    // equals neither.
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

/** Every file but the safety copies and the temporary files of a crash, which nothing reads. */
const conteudo = (pasta: string): Record<string, string> =>
  Object.fromEntries(
    readdirSync(pasta, { recursive: true, encoding: 'utf8' })
      .filter((nome) => !/^backups-|\.tmp$/.test(nome) && statSync(join(pasta, nome)).isFile())
      .map((nome) => [nome, readFileSync(join(pasta, nome), 'utf8')]),
  );

const copiasDe = (pasta: string): string[] =>
  readdirSync(pasta, { recursive: true, encoding: 'utf8' }).filter((nome) => nome.endsWith('.vestorinbackup'));

/** Kills a restore at many of its changes to the disk, each time on a new copy; answers what it left behind. */
async function derrubarMuitasVezes(origem: string, arquivo: string): Promise<string[]> {
  const modulo = new URL('../../ferramentas/restaurar.ts', import.meta.url).href;
  const quedas: string[] = [];
  // Each round kills eight runs side by side, five changes apart: 1, 6 and so on up to 36, and the
  // next round begins at 41.
  for (let mudanca = 1; ; mudanca += 8 * 5) {
    const lote = Array.from({ length: 8 }, async (_, indice) => {
      const pasta = mkdtempSync(join(raiz, 'queda-'));
      cpSync(origem, pasta, { recursive: true });
      const queda = { modulo, operacao: 'restaurar', argumentos: [pasta, arquivo, SENHA] };
      // A run that ends before its change is reached wasn't killed and leaves no folder to look
      // at.
      return (await derrubar(queda, mudanca + indice * 5)) ? pasta : undefined;
    });
    const pastas = await Promise.all(lote);
    quedas.push(...pastas.filter((pasta) => pasta !== undefined));
    // One survivor means that the restore has no further changes to be killed at; the kills of
    // this round have already been added.
    if (pastas.includes(undefined)) return quedas;
  }
}

test('a restore that dies leaves every file whole, and a copy that brings the former state back', async () => {
  const arquivo = join(raiz, 'copia.vestorinbackup');
  const outro = criarEscritorio('backup');
  await criar({ pasta: outro, dialogos: { abrir: async () => undefined, salvar: async () => arquivo } }).exportar(
    undefined,
    SENHA,
  );
  const origem = criarEscritorio('atual');
  const antes = conteudo(origem);
  const depois = conteudo(outro);

  const quedas = await derrubarMuitasVezes(origem, arquivo);
  // Runs that got as far as writing a safety copy.
  const comecadas = quedas.filter((pasta) => copiasDe(pasta).length);
  // Without enough of these, the checks below would pass while proving little.
  expect(comecadas.length).toBeGreaterThan(8);
  for (const pasta of quedas) {
    const agora = conteudo(pasta);
    // A file that is missing fails here too, since it is neither the old nor the new content.
    for (const nome of Object.keys(antes)) expect([antes[nome], depois[nome]]).toContain(agora[nome]);
    // Until a safety copy exists, nothing of the office may have changed.
    if (!comecadas.includes(pasta)) expect(agora).toEqual(antes);
  }
  // The folders are in the order of the change at which they were killed, so these are the
  // earliest and the latest run with a copy.
  for (const pasta of [comecadas[0]!, comecadas.at(-1)!]) {
    await restaurar(pasta, join(pasta, copiasDe(pasta)[0]!), SENHA);
    expect(conteudo(pasta)).toMatchObject(antes);
  }
});
