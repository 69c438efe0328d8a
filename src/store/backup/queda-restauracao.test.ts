import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testes/pasta-de-testes.js';
import { conteudoDe, derrubar, recriar } from '../../../testes/queda.js';
import { restaurar } from '../../../testes/restaurar.js';
import { gravarJson } from '../../disco/json.js';
import { criar } from './backup.js';

const SENHA = 'frase longa do escritório';
const ID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let raiz: string;
beforeEach(() => {
  raiz = novaPasta();
});

/** An office whose every file says which one it is. */
function criarEscritorio(nome: string): string {
  const pasta = join(raiz, nome);
  for (const parte of ['anexos-laboratorio', 'documentos-vinculados-v522']) {
    mkdirSync(join(pasta, parte), { recursive: true });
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

const copiasDe = (pasta: string): string[] =>
  readdirSync(pasta, { recursive: true, encoding: 'utf8' }).filter((nome) => nome.endsWith('.vestorinbackup'));

test('a restore that dies leaves every file whole, and a copy that brings the former state back', async () => {
  const arquivo = join(raiz, 'copia.vestorinbackup');
  const outro = criarEscritorio('backup');
  await criar({ pasta: outro, dialogos: { abrir: async () => undefined, salvar: async () => arquivo } }).exportar(
    undefined,
    SENHA,
  );
  const origem = criarEscritorio('atual');
  const antes = conteudoDe(origem);
  const depois = conteudoDe(outro);

  const { mortes } = await derrubar(origem, () => restaurar(origem, arquivo, SENHA));
  const quedas = mortes.map(recriar);
  const comecadas = quedas.filter((pasta) => copiasDe(pasta).length);
  expect(comecadas.length).toBeGreaterThan(8);
  for (const pasta of quedas) {
    const agora = conteudoDe(pasta);
    for (const nome of Object.keys(antes)) expect([antes[nome], depois[nome]]).toContain(agora[nome]);
    if (!comecadas.includes(pasta)) expect(agora).toEqual(antes);
  }
  for (const pasta of [comecadas[0]!, comecadas.at(-1)!]) {
    await restaurar(pasta, join(pasta, copiasDe(pasta)[0]!), SENHA);
    expect(conteudoDe(pasta)).toMatchObject(antes);
  }
});
