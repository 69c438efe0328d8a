/*
 * Runs the request handlers against a real temporary folder, with only the dialogs and the opening
 * of files replaced by functions. One suite goes through both kinds of attachment, document
 * requests and task proofs, by way of a table that gives their handlers equal names. The tests
 * then compare three things: the answer, the JSON record and the files left in the storage folder.
 * The last tests cover what differs between the kinds, and the links of repository files.
 */
import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson, lerJson } from '../../disk/json.js';
import type { FiltroDeArquivo } from '../../shared/sistema.js';
import type { AnexoArquivo, SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import type { Tarefa } from '../../shared/store/cadastros.js';
import { atendentesDeArquivos, vinculoExiste } from './atendentes.js';

const MIB = 1024 * 1024;
const UUID = '0f8fad5b-d9cb-469f-a165-70867728950e';
/**
 * The replaced dialogs never look at the window, so a plain string will do.
 */
const pedido = { janela: 'janela' };

/**
 * Plays the user's disk, with the data folder inside it, so that even a path leading out of the
 * data folder ends in temporary space.
 */
let raiz: string;
let pasta: string;
/** What the user does in a dialog: chooses a path or closes it. */
let noDialogo: (opcoes: { nome?: string; filtro?: FiltroDeArquivo }) => string | undefined;
let abertos: string[];
let atendentes: ReturnType<typeof atendentesDeArquivos>;

// Each test gets new folders and records, but noDialogo keeps its last value: a test has to set it
// before anything opens a dialog.
beforeEach(() => {
  raiz = novaPasta();
  pasta = join(raiz, 'dados');
  mkdirSync(pasta);
  gravarJson(join(pasta, 'processos-demo.json'), [{ id: 'p1', numeroInterno: 1 }]);
  gravarJson(join(pasta, 'documentos-demo.json'), [{ id: 'd1', processoId: 'p1', nome: 'RG', status: 'Pendente' }]);
  gravarJson(join(pasta, 'cadastro-prazos.json'), [{ id: 't1', titulo: 'Protocolar', status: 'Aberto' }]);
  gravarJson(join(pasta, 'cadastro-clientes.json'), [{ id: 'c1' }]);
  gravarJson(join(pasta, 'cadastro-financeiro.json'), [{ id: 'f1' }]);
  abertos = [];
  // The dialogs look up noDialogo at each call, so a test can change the answer without building
  // the handlers again.
  atendentes = atendentesDeArquivos({
    pasta,
    dialogos: { abrir: async () => noDialogo({}), salvar: async (opcoes) => noDialogo(opcoes) },
    // An empty answer means success, and a text is the reason for failure. The first opening in a
    // test succeeds and later ones fail.
    abrirCaminho: async (caminho) => {
      abertos.push(caminho);
      return abertos.length > 1 ? 'Nenhum programa abre este arquivo' : '';
    },
  });
});

function arquivo(nome: string, conteudo = nome): string {
  writeFileSync(join(raiz, nome), conteudo);
  return join(raiz, nome);
}
const escolher = (caminho: string | undefined) => {
  noDialogo = () => caminho;
};

const RECUSA = 'Escolha PDF, Word, imagem ou texto de até 15 MB';
const alvo = { processoId: 'p1', documentoId: 'd1' };
/**
 * The calls are wrapped in functions because atendentes has no value yet when this table is built.
 */
const familias = {
  'a document request': {
    guarda: 'anexos-laboratorio',
    colecao: 'documentos-demo.json',
    campo: 'anexo',
    anexar: () => atendentes.anexarArquivo(pedido, alvo),
    abrir: () => atendentes.abrirAnexo(pedido, alvo),
    baixar: () => atendentes.baixarAnexo(pedido, alvo),
    remover: () => atendentes.removerAnexo(pedido, alvo),
  },
  'a task': {
    guarda: 'comprovantes-tarefas',
    colecao: 'cadastro-prazos.json',
    campo: 'comprovante',
    anexar: () => atendentes.anexarTarefa(pedido, 't1'),
    abrir: () => atendentes.abrirTarefa(pedido, 't1'),
    baixar: () => atendentes.baixarTarefa(pedido, 't1'),
    remover: () => atendentes.removerComprovante(pedido, 't1'),
  },
} as const;

describe.each(Object.entries(familias))('the file of %s', (_nome, familia) => {
  const guardados = () => readdirSync(join(pasta, familia.guarda));
  // Reads from the disk each time, so it shows what was really saved and not what a handler
  // answered.
  const registro = () => (lerJson(join(pasta, familia.colecao)) as Record<string, unknown>[])[0]!;
  const anexoDe = (resposta: unknown) => (resposta as Record<string, AnexoArquivo | undefined>)[familia.campo];
  // Writes the attachment straight into the collection, past all checks, as a restored backup or
  // another window could. It leaves the first record as the only one.
  const registrar = (anexo: Partial<AnexoArquivo>) =>
    gravarJson(join(pasta, familia.colecao), [{ ...registro(), [familia.campo]: anexo }]);

  test('is copied, opened, saved elsewhere, replaced and removed', async () => {
    escolher(arquivo('Procuração.PDF', 'um'));
    const primeiro = anexoDe(await familia.anexar());
    expect(primeiro).toMatchObject({ nome: 'Procuração.PDF', tamanho: 2 });
    // The stored name is a generated one with the extension in lower case; the user's own name
    // lives on only in the record.
    expect(primeiro?.arquivo).toMatch(/^[0-9a-f-]{36}\.pdf$/);
    expect(anexoDe(registro())).toEqual(primeiro);

    expect(await familia.abrir()).toEqual({ sucesso: true });
    expect(abertos).toEqual([join(pasta, familia.guarda, primeiro!.arquivo)]);
    await expect(familia.abrir()).rejects.toThrow('Nenhum programa abre este arquivo');

    noDialogo = ({ nome }) => join(raiz, `cópia de ${nome}`);
    // A second hard link to the user's existing file tells replacing from overwriting: had the
    // copy been written into the old file, antes would read "um" too.
    linkSync(arquivo('cópia de Procuração.PDF', 'do usuário'), join(raiz, 'antes'));
    expect(await familia.baixar()).toEqual({ sucesso: true });
    expect(readFileSync(join(raiz, 'cópia de Procuração.PDF'), 'utf8')).toBe('um');
    // Written over, it would be lost on a full disk.
    expect(readFileSync(join(raiz, 'antes'), 'utf8')).toBe('do usuário');

    // These are 254 bytes in UTF-8, and common file systems allow 255 for a name. Saving by way of
    // a temporary name made longer than this one would fail.
    escolher(join(raiz, 'ã'.repeat(127)));
    expect(await familia.baixar()).toEqual({ sucesso: true });

    escolher(arquivo('vazio.txt', ''));
    const segundo = anexoDe(await familia.anexar());
    expect(segundo).toMatchObject({ nome: 'vazio.txt', tamanho: 0 });
    // An empty file is accepted like others, and the first copy is gone once the second has taken
    // its place.
    expect(guardados()).toEqual([segundo?.arquivo]);
    escolher(undefined);
    expect([await familia.anexar(), await familia.baixar()]).toEqual([{ cancelado: true }, { cancelado: true }]);
    expect(await familia.remover()).toEqual({ sucesso: true });
    expect([anexoDe(registro()) ?? null, guardados()]).toEqual([null, []]);
  });

  test('is refused when it is too large, of another kind or no file', async () => {
    escolher(arquivo('prova.png'));
    // Truncating to a greater length makes the file grow, here to 15,728,641 bytes, one more than
    // is allowed. Exactly 15,728,640 pass below.
    truncateSync(join(raiz, 'prova.png'), 15 * MIB + 1);
    await expect(familia.anexar()).rejects.toThrow(RECUSA);
    truncateSync(join(raiz, 'prova.png'), 15 * MIB);
    expect(anexoDe(await familia.anexar())).toMatchObject({ tamanho: 15 * MIB });
    escolher(arquivo('prova.exe'));
    await expect(familia.anexar()).rejects.toThrow(RECUSA);
    // A folder with an accepted extension passes a check of the name alone, so this needs a look
    // at what is on the disk.
    mkdirSync(join(raiz, 'pasta.pdf'));
    escolher(join(raiz, 'pasta.pdf'));
    await expect(familia.anexar()).rejects.toThrow(RECUSA);
    // The one file is the prova.png accepted above: the later refusals neither add a copy nor take
    // it away.
    expect(guardados()).toHaveLength(1);
  });

  test('leaves no copy when its record vanished while the dialog was open', async () => {
    noDialogo = () => {
      // The record was still there when the operation began, so the error must come from the
      // second look, after the copy was made.
      gravarJson(join(pasta, familia.colecao), []);
      return arquivo('tarde.pdf');
    };
    await expect(familia.anexar()).rejects.toThrow('não existe mais');
    expect(guardados()).toEqual([]);
  });

  test('takes the place of another that came while the dialog was open', async () => {
    noDialogo = () => {
      registrar({ arquivo: `${UUID}.pdf`, nome: 'outra janela.pdf' });
      // The storage folder doesn't exist before the first attachment, so the test makes it itself.
      mkdirSync(join(pasta, familia.guarda));
      writeFileSync(join(pasta, familia.guarda, `${UUID}.pdf`), '');
      return arquivo('novo.pdf');
    };
    const anexado = anexoDe(await familia.anexar());
    // The other window's file has to go as well, though the record named none when the dialog was
    // opened.
    expect(guardados()).toEqual([anexado?.arquivo]);
  });

  test('never leads outside its folder, whatever a backup recorded', async () => {
    const alheio = join(pasta, 'processos-demo.json');
    // Joined to the storage folder, this name would lead to the file of lawsuits.
    registrar({ arquivo: '../processos-demo.json', nome: 'x.pdf' });
    await expect(familia.abrir()).rejects.toThrow('Nenhum arquivo anexado');
    await expect(familia.baixar()).rejects.toThrow('Nenhum arquivo anexado');
    escolher(arquivo('novo.pdf'));
    await familia.anexar();
    // Attaching deletes the file that was recorded before, so a path followed blindly would have
    // cost the lawsuits here.
    expect(existsSync(alheio)).toBe(true);

    // Now the name is well formed, but a symbolic link behind it leads outside; it is treated as a
    // missing file.
    symlinkSync(alheio, join(pasta, familia.guarda, `${UUID}.pdf`));
    registrar({ arquivo: `${UUID}.pdf`, nome: 'x.pdf' });
    await expect(familia.abrir()).rejects.toThrow('O arquivo não está mais neste computador');
    await expect(familia.baixar()).rejects.toThrow('O arquivo não está mais neste computador');
  });

  test('is proposed under a plain name, with the extension that it is stored with', async () => {
    const propostos: unknown[] = [];
    noDialogo = ({ nome, filtro }) => {
      propostos.push(nome);
      expect(filtro?.extensoes).toEqual(['pdf']);
      return undefined;
    };
    mkdirSync(join(pasta, familia.guarda));
    writeFileSync(join(pasta, familia.guarda, `${UUID}.pdf`), '');
    // In turn: a path with slashes, one with backslashes and an extension in capitals, a foreign
    // extension, a name that is only dots, and none at all.
    for (const nome of ['../../.bashrc', 'C:\\Users\\Ana\\rg.PDF', 'Contrato.exe', '..', undefined]) {
      registrar({ arquivo: `${UUID}.pdf`, nome });
      await familia.baixar();
    }
    // Only the last part of a path is kept, and .pdf is added unless the name already ends so in
    // any letter case. Where nothing usable remains, "anexo" takes over.
    expect(propostos).toEqual(['.bashrc.pdf', 'rg.PDF', 'Contrato.exe.pdf', 'anexo.pdf', 'anexo.pdf']);
  });

  test('stays for another record that names it too, as a damaged backup may bring them', async () => {
    mkdirSync(join(pasta, familia.guarda));
    writeFileSync(join(pasta, familia.guarda, `${UUID}.pdf`), '');
    registrar({ arquivo: `${UUID}.pdf`, nome: 'rg.pdf' });
    // The second record is an exact copy, id included, and goes on naming the old file after the
    // first has got a new one.
    gravarJson(join(pasta, familia.colecao), [registro(), { ...registro() }]);
    escolher(arquivo('novo.pdf'));
    await familia.anexar();
    expect(guardados()).toContain(`${UUID}.pdf`);
  });

  test('stays replaced when the system holds on to the old one', async () => {
    const avisos = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // A folder stands in for a file that can't be deleted.
    mkdirSync(join(pasta, familia.guarda, `${UUID}.pdf`), { recursive: true });
    registrar({ arquivo: `${UUID}.pdf`, nome: 'antigo.pdf' });
    escolher(arquivo('novo.pdf'));
    expect(anexoDe(await familia.anexar())?.nome).toBe('novo.pdf');
    // The failed deletion ends in a warning, not in an error, because the new file is already
    // recorded.
    expect(avisos).toHaveBeenCalledOnce();
    avisos.mockRestore();
  });
});

test('attaching marks a request as received but leaves the status of a task', async () => {
  escolher(arquivo('rg.pdf'));
  expect(((await atendentes.anexarArquivo(pedido, alvo)) as SolicitacaoDocumento).status).toBe('Recebido');
  expect(((await atendentes.anexarTarefa(pedido, 't1')) as Tarefa).status).toBe('Aberto');
});

test('a request goes with its file', async () => {
  escolher(arquivo('rg.pdf'));
  await atendentes.anexarArquivo(pedido, alvo);
  expect(atendentes.removerAnexo(pedido, alvo)).toEqual({ sucesso: true });
  expect(readdirSync(join(pasta, 'anexos-laboratorio'))).toEqual([]);
  // Removing the file doesn't set the status back to Pendente.
  expect(atendentes.listarDocumentos(pedido, 'p1')).toMatchObject([{ anexo: null, status: 'Recebido' }]);

  await atendentes.anexarArquivo(pedido, alvo);
  // The wrong id must be refused before anything is deleted: the next line still finds the
  // request.
  expect(() => atendentes.excluirDocumento(pedido, { ...alvo, documentoId: 'd2' })).toThrow('não existe mais');
  expect(atendentes.excluirDocumento(pedido, alvo)).toEqual({ sucesso: true });
  expect(readdirSync(join(pasta, 'anexos-laboratorio'))).toEqual([]);
  expect(atendentes.listarDocumentos(pedido, 'p1')).toEqual([]);
});

// Except for the model's, each wrong id exists in another collection, so a lookup in the wrong one
// would show. Fees hang on a lawsuit, hence p1.
test.each([
  ['cliente', 'c1', 'p1'],
  ['honorarios', 'p1', 'f1'],
  ['financeiro', 'f1', 'c1'],
  ['modelo', 'escritorio', 'c1'],
] as const)('repository files of %s belong to %s, not to %s', (escopo, certo, errado) => {
  expect([vinculoExiste(pasta, escopo, certo), vinculoExiste(pasta, escopo, errado)]).toEqual([true, false]);
});
