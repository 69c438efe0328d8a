/*
 * Exercises the handlers that send files to the office server, fetch copies and read documents,
 * with real files on disk but a mocked server and mocked dialogs. Each test sets what the dialog
 * picks and what the server answers, then looks at the result, at the calls made and at the disk.
 * Several cases also check that a refusal comes before the next step, be it the request or the
 * dialog. The handlers are built once, and the state they read is renewed before each test.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { MAIOR_ARQUIVO_DO_REGISTRO } from '../shared/server/registros.js';
import { atendentesDeArquivosDoServidor } from './arquivos.js';
import type { ClienteOperacional } from './cliente-operacional.js';

const pedido = { janela: undefined };
const CONTRATO = Buffer.from('Contrato de honorários');

let pasta: string;
let ativado: boolean;
const chamar = vi.fn<ClienteOperacional['chamar']>();
/**
 * Stands for both dialogs, opening and saving. After a reset it gives undefined, which the
 * handlers take as cancelled.
 */
const escolher = vi.fn();
/**
 * status reads ativado at the moment of the call, so a test changes the membership by assigning
 * the variable.
 */
const arquivos = atendentesDeArquivosDoServidor({
  operacional: { chamar, status: async () => ({ ativado }) } as unknown as ClienteOperacional,
  dialogos: { abrir: escolher, salvar: escolher },
  lerDocumento: async (caminho) => ({ nome: caminho, formato: 'pdf', texto: '' }) as never,
});

beforeEach(() => {
  pasta = novaPasta();
  ativado = true;
  chamar.mockReset().mockResolvedValue({});
  escolher.mockReset();
});

/**
 * The digest fits the content unless campos says otherwise: it is spread last, so even an
 * undefined in it replaces the good value.
 */
const receber = (campos: object = {}) =>
  chamar.mockResolvedValue({
    arquivo: {
      nome: 'contrato.pdf',
      base64: CONTRATO.toString('base64'),
      sha256: createHash('sha256').update(CONTRATO).digest('hex'),
      ...campos,
    },
  });

test('a chosen file goes to the record that the page named', async () => {
  const arquivo = join(pasta, 'contrato.pdf');
  writeFileSync(arquivo, CONTRATO);
  // Nothing was chosen, so no request goes out; the list of calls below would show one more.
  expect(await arquivos.operacionalArquivoEnviar(pedido, 'processos', 'p1')).toEqual({ cancelado: true });
  escolher.mockResolvedValue(arquivo);
  chamar.mockResolvedValue({ arquivo: { id: 'a1' } });
  expect(await arquivos.operacionalArquivoEnviar(pedido, 'processos', 'p1')).toEqual({ arquivo: { id: 'a1' } });
  const dados = { nome: 'contrato.pdf', base64: CONTRATO.toString('base64') };
  const envio = { method: 'POST', dados, tempo: 65_000, chave: expect.any(String) };
  expect(chamar.mock.calls).toEqual([['/v1/operacional/processos/p1/arquivos', envio]]);
  // Once more, however late: the server knows it by its key. Another file has another one.
  await arquivos.operacionalArquivoEnviar(pedido, 'processos', 'p1');
  // The key is a digest of name and content together, so new content under the same name makes a
  // new key.
  writeFileSync(arquivo, 'Aditivo');
  await arquivos.operacionalArquivoEnviar(pedido, 'processos', 'p1');
  const [primeira, repetida, outra] = chamar.mock.calls.map(([, chamada]) => chamada?.chave);
  expect([repetida === primeira, outra === primeira]).toEqual([true, false]);
});

// Both limits from either side: at least 1 byte, at most MAIOR_ARQUIVO_DO_REGISTRO. A case without
// a size makes a folder instead of a file.
test.each([
  ['empty', 0, false],
  ['as large as one may be', MAIOR_ARQUIVO_DO_REGISTRO, true],
  ['a byte larger', MAIOR_ARQUIVO_DO_REGISTRO + 1, false],
  ['a folder', undefined, false],
])('a file that is %s', async (_caso, bytes, aceito) => {
  const arquivo = join(pasta, 'prova.txt');
  if (bytes === undefined) mkdirSync(arquivo);
  else writeFileSync(arquivo, Buffer.alloc(bytes));
  escolher.mockResolvedValue(arquivo);
  const envio = arquivos.operacionalArquivoEnviar(pedido, 'clientes', 'c1');
  if (aceito) expect(await envio).toEqual({});
  else await expect(envio).rejects.toThrow('O arquivo está vazio ou passa de 5 MB');
  // A refused file is never sent: its size is checked before the request.
  expect(chamar).toHaveBeenCalledTimes(aceito ? 1 : 0);
});

test('a copy is saved for its owner only, and never over another file', async () => {
  const destino = join(pasta, 'copia.pdf');
  escolher.mockResolvedValue(destino);
  receber();
  expect(await arquivos.operacionalArquivoBaixar(pedido, 'processos', 'p1', 'a1')).toEqual({
    salvo: true,
    nome: 'copia.pdf',
  });
  expect(readFileSync(destino)).toEqual(CONTRATO);
  // The mask leaves the permission bits without the file type. Windows doesn't keep such bits, so
  // there is nothing to compare there.
  if (process.platform !== 'win32') expect(statSync(destino).mode & 0o777).toBe(0o600);
  writeFileSync(destino, 'outro');
  await expect(arquivos.operacionalArquivoBaixar(pedido, 'processos', 'p1', 'a1')).rejects.toThrow(
    'Escolha outro nome',
  );
  // A failed write removes what it left behind, but not when the name was taken: that file belongs
  // to somebody else and must stay.
  expect(readFileSync(destino, 'utf8')).toBe('outro');
});

// The digest is compared as it stands, in small letters. Without content and digest there are no
// bytes, but even those have a digest, which is never equal to undefined.
test.each([
  ['another content', { base64: Buffer.from('outro').toString('base64') }],
  ['a digest in capitals', { sha256: createHash('sha256').update(CONTRATO).digest('hex').toUpperCase() }],
  ['no content', { base64: undefined, sha256: undefined }],
])('a file that arrives with %s is refused before anything is asked', async (_caso, campos) => {
  receber(campos);
  await expect(arquivos.operacionalArquivoBaixar(pedido, 'processos', 'p1', 'a1')).rejects.toThrow(
    'O arquivo chegou danificado. Tente de novo',
  );
  // The content is checked before the dialog opens, so nobody picks a place for a file that can't
  // be saved.
  expect(escolher).not.toHaveBeenCalled();
});

// Folders go first, by the Windows rule that takes both slashes, then invisible characters, then
// dots and spaces at the end. Only the last ending counts: pdf, docx and txt stay in the letters
// they came in, and anything else gets .txt after it. So "Contrato.lnk. " becomes "Contrato.lnk"
// and then "Contrato.lnk.txt", while ".." loses everything and falls back to "arquivo".
test.each([
  ['..\\..\\Startup\\a.bat', 'a.bat.txt', 'txt'],
  ['../../.ssh/authorized_keys', 'authorized_keys.txt', 'txt'],
  ['Contrato assinado.pdf.exe', 'Contrato assinado.pdf.exe.txt', 'txt'],
  ['Contrato.lnk. ', 'Contrato.lnk.txt', 'txt'],
  ['Contrato\u202efdp.exe', 'Contratofdp.exe.txt', 'txt'],
  ['Petição.DOCX', 'Petição.DOCX', 'DOCX'],
  ['peti\u0000ção\n.pdf', 'petição.pdf', 'pdf'],
  ['..', 'arquivo.txt', 'txt'],
  [undefined, 'arquivo.txt', 'txt'],
])('the name %j of a colleague’s file proposes %s', async (nome, proposto, extensao) => {
  receber({ nome });
  await arquivos.operacionalArquivoBaixar(pedido, 'processos', 'p1', 'a1');
  const filtro = { nome: 'Arquivo', extensoes: [extensao] };
  expect(escolher).toHaveBeenCalledWith(expect.objectContaining({ nome: proposto, filtro }));
  // The dialog was cancelled, and a proposed name alone writes nothing.
  expect(existsSync(join(pasta, proposto))).toBe(false);
});

test('only members of an office have documents read for review', async () => {
  ativado = false;
  await expect(arquivos.operacionalImportarDocumentoIA(pedido)).rejects.toThrow(
    'Peça ao gerente do escritório que inclua você na equipe.',
  );
  ativado = true;
  escolher.mockResolvedValue('peça.pdf');
  expect(await arquivos.operacionalImportarDocumentoIA(pedido)).toMatchObject({ nome: 'peça.pdf' });
});
