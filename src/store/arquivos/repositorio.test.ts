/*
 * Runs the repository of linked files on a real temporary folder, with the dialogs, the system's
 * opener and the record check replaced by small functions. A test first decides what the dialog
 * answers, through `escolher` or by setting `noDialogo`, and then calls the repository. The
 * outcome is read from three places: the answer, the index and the files on disk.
 */
import { readdirSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { ItemRepositorio } from '../../shared/store/arquivos.js';
import { criar, lerIndice, PASTA_REPOSITORIO } from './repositorio.js';

/**
 * `raiz` holds the files that are picked or saved through the dialogs, `pasta` inside it the
 * application's data.
 */
let raiz: string;
let pasta: string;
/**
 * Looked up at each dialog call, so a test may replace it after the repository was created.
 */
let noDialogo: (opcoes: { nome?: string }) => string | undefined;
let repositorio: ReturnType<typeof criar>;

beforeEach(() => {
  raiz = novaPasta();
  pasta = join(raiz, 'dados');
  repositorio = criar({
    pasta,
    dialogos: { abrir: async () => noDialogo({}), salvar: async (opcoes) => noDialogo(opcoes) },
    abrirCaminho: async () => '',
    // Any id except 'ausente' passes as an existing record.
    validarVinculo: (_escopo, id) => id !== 'ausente',
  });
});

/**
 * Growing an empty file with `truncateSync` gives it an exact size without writing 20 MB of
 * content.
 */
function escolher(nome: string, tamanho = 1): void {
  writeFileSync(join(raiz, nome), '');
  truncateSync(join(raiz, nome), tamanho);
  noDialogo = () => join(raiz, nome);
}
const anexar = (escopo: unknown, id: unknown, meta?: unknown) =>
  repositorio.anexar(escopo, id, 'janela', meta) as Promise<ItemRepositorio>;
/**
 * The index lies in the same folder as the files and is left out of the count.
 */
const guardados = () => readdirSync(join(pasta, PASTA_REPOSITORIO)).filter((nome) => nome !== 'indice.json');

test('each upload is a new version of its category', async () => {
  escolher('Contrato.DOCX');
  const contratos = [];
  for (const _ of [1, 2, 3]) contratos.push(await anexar('cliente', 'c1', { categoria: 'Contratos', setor: 'Cível' }));
  expect(contratos.map(({ versao }) => versao)).toEqual([1, 2, 3]);
  // The type is stored in lower case, while the name keeps the case of the chosen file.
  expect(contratos[0]).toMatchObject({ nome: 'Contrato.DOCX', tipo: '.docx', setor: 'Cível', tamanho: 1, ativo: true });
  expect(await anexar('cliente', 'c1')).toMatchObject({ categoria: 'Outros', versao: 1 });
  expect(await anexar('cliente', 'c2', { categoria: 'Contratos' })).toMatchObject({ versao: 1 });

  // An archived version still counts: 3 stays the highest number, so the next upload is 4 and not
  // 3 again.
  repositorio.arquivar('cliente', 'c1', contratos[2]!.id);
  expect(await anexar('cliente', 'c1', { categoria: 'Contratos' })).toMatchObject({ versao: 4 });
  expect(repositorio.listar('cliente', 'c1').map(({ ativo }) => ativo)).toEqual([true, true, false, true, true]);
  expect(lerIndice(pasta)[2]?.arquivadoEm).toMatch(/Z$/);
  // Five files of c1 and one of c2: archiving deletes none.
  expect(guardados()).toHaveLength(6);
});

test('two uploads at the same time both stay', async () => {
  escolher('a.txt');
  // Both calls have opened the dialog before either goes on; the second must still count the entry
  // of the first.
  expect((await Promise.all([anexar('cliente', 'c1'), anexar('cliente', 'c1')])).map(({ versao }) => versao)).toEqual([
    1, 2,
  ]);
  expect(lerIndice(pasta)).toHaveLength(2);
});

test('checks the record before it asks for a file, and the file before it copies it', async () => {
  // Any dialog call would fail with another message, which proves that the link is checked first.
  // 'constructor' is a property that every plain object inherits, so it must not pass as a scope.
  noDialogo = () => expect.unreachable();
  await expect(anexar('cliente', 'a b')).rejects.toThrow('Vínculo documental inválido');
  await expect(anexar('constructor', 'c1')).rejects.toThrow('Vínculo documental inválido');
  await expect(anexar('cliente', 'ausente')).rejects.toThrow('Salve o cadastro antes de anexar');

  const MAXIMO = 20 * 1024 * 1024;
  for (const [nome, tamanho] of [
    ['vazio.pdf', 0],
    ['grande.pdf', MAXIMO + 1],
    ['programa.exe', 1],
  ] as const) {
    escolher(nome, tamanho);
    await expect(anexar('cliente', 'c1')).rejects.toThrow('Escolha PDF, Word, imagem ou texto de até 20 MB');
  }
  // `lerIndice` has to come first, as it creates the folder that `guardados` reads.
  expect([lerIndice(pasta), guardados()]).toEqual([[], []]);
  escolher('grande.pdf', MAXIMO);
  expect(await anexar('cliente', 'c1')).toMatchObject({ tamanho: MAXIMO });
});

test('only models carry a name of their own', async () => {
  escolher('base.docx');
  const nomear = (escopo: string, nomePersonalizado: string) => anexar(escopo, 'escritorio', { nomePersonalizado });
  expect(await nomear('modelo', ' Procuração ')).toMatchObject({ nome: 'Procuração', arquivoOriginal: 'base.docx' });
  // A blank name falls back to that of the file, and outside 'modelo' a name is ignored.
  expect(await nomear('modelo', ' ')).toMatchObject({ nome: 'base.docx' });
  expect(await nomear('cliente', 'Procuração')).toMatchObject({ nome: 'base.docx' });
  for (const nome of ['n'.repeat(181), 'duas\nlinhas']) {
    await expect(nomear('modelo', nome)).rejects.toThrow('Dê um nome ao modelo, de até 180 caracteres.');
  }
});

test('an entry is opened and saved only from its own record, while its file is there', async () => {
  escolher('recibo.pdf');
  const { id } = await anexar('financeiro', 'f1');
  expect(await repositorio.abrir('financeiro', 'f1', id)).toEqual({ sucesso: true });
  noDialogo = ({ nome }) => join(raiz, `cópia de ${nome}`);
  expect(await repositorio.baixar('financeiro', 'f1', id, 'janela')).toEqual({ sucesso: true });
  expect(statSync(join(raiz, 'cópia de recibo.pdf')).size).toBe(1);
  // The id is right, but it belongs to f1.
  await expect(repositorio.abrir('financeiro', 'f2', id)).rejects.toThrow('Este arquivo não existe mais');

  // The entry stays in the index without its file, which gives a different message.
  rmSync(join(pasta, PASTA_REPOSITORIO, `${id}.pdf`));
  await expect(repositorio.abrir('financeiro', 'f1', id)).rejects.toThrow('O arquivo não está mais neste computador');
});

test('an index that cannot be read is never replaced', async () => {
  lerIndice(pasta);
  // Valid JSON, but not a list. The upload reads the index before it copies, so no file is left
  // behind.
  writeFileSync(join(pasta, PASTA_REPOSITORIO, 'indice.json'), '{}');
  escolher('a.pdf');
  await expect(anexar('cliente', 'c1')).rejects.toThrow('O arquivo indice.json está danificado.');
  expect(guardados()).toEqual([]);
  expect(() => lerIndice(pasta)).toThrow('O arquivo indice.json está danificado.');
});
