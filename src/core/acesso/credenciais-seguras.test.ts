import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { ProtecaoDeSegredos } from '../../shared/sistema.js';
import { chaveLembrada } from './chave-ia.js';
import { criar } from './credenciais-seguras.js';

/** Protects nothing, but shows whether a text went through it. */
const protecao: ProtecaoDeSegredos = {
  disponivel: () => true,
  armazenamento: () => 'gnome_libsecret',
  cifrar: (texto) => Buffer.from(`cifrado:${texto}`),
  // Throwing on a missing prefix imitates a key store that can't open a secret encrypted
  // elsewhere.
  decifrar: (bytes) => {
    const texto = bytes.toString();
    if (!texto.startsWith('cifrado:')) throw new Error('Chave errada');
    return texto.slice('cifrado:'.length);
  },
};

let pasta: string;
let arquivo: string;
beforeEach(() => {
  // The subfolder doesn't exist yet, so saving has to create it, and its mode can be checked too.
  pasta = join(novaPasta(), 'dados');
  arquivo = join(pasta, 'credenciais-escritorio.v1.json');
});

test('a secret is kept protected, for its owner alone, until it is cleared', () => {
  const cofre = criar({ pasta, protecao, plataforma: 'linux' });
  // Clearing what was never saved succeeds as well.
  expect(cofre.limpar('escritorio')).toBe(true);
  cofre.salvar('escritorio', ' Ana@Escritorio.example ', 'segredo');
  expect(JSON.parse(readFileSync(arquivo, 'utf8'))).toEqual({
    versao: 1,
    email: 'ana@escritorio.example',
    valor: Buffer.from('cifrado:segredo').toString('base64'),
  });
  expect([statSync(pasta).mode & 0o777, statSync(arquivo).mode & 0o777]).toEqual([0o700, 0o600]);
  expect(cofre.ler('escritorio')).toEqual({ email: 'ana@escritorio.example', segredo: 'segredo' });
  expect(cofre.resumo('escritorio')).toEqual({ disponivel: true, lembrado: true, email: 'ana@escritorio.example' });
  // Each kind has its own file, so saving one leaves the others empty.
  expect(cofre.ler('administracao')).toBeUndefined();

  cofre.limpar('escritorio');
  expect(cofre.resumo('escritorio')).toEqual({ disponivel: true, lembrado: false, email: '' });
  // An empty folder also shows that writing left no temporary file behind.
  expect(readdirSync(pasta)).toEqual([]);
});

test.each<[string, NodeJS.Platform, Partial<ProtecaoDeSegredos>]>([
  ['a plain-text storage', 'linux', { armazenamento: () => 'basic_text' }],
  ['a storage without a name', 'linux', { armazenamento: undefined }],
  ['another system', 'freebsd', {}],
  ['no protection now', 'win32', { disponivel: () => false }],
])('with %s nothing is kept and nothing is read', (_caso, plataforma, diferenca) => {
  // The secret is first saved under a working protection. The file is thus there, and the empty
  // summary below comes from the refusal to read it, not from its absence.
  criar({ pasta, protecao, plataforma: 'linux' }).salvar('escritorio', 'ana@escritorio.example', 'segredo');
  const cofre = criar({ pasta, protecao: { ...protecao, ...diferenca }, plataforma });
  expect(() => cofre.salvar('escritorio', 'ana@escritorio.example', 'segredo')).toThrow(
    'O sistema não tem onde guardar a senha com segurança',
  );
  expect(cofre.resumo('escritorio')).toEqual({ disponivel: false, lembrado: false, email: '' });
});

test('only an e-mail with a secret of 6 to 256 characters is kept', () => {
  const cofre = criar({ pasta, protecao, plataforma: 'win32' });
  // One case below the lower limit, one above the upper, and an e-mail that is blank once trimmed.
  for (const [email, segredo] of [
    ['ana@escritorio.example', '12345'],
    ['ana@escritorio.example', 'x'.repeat(257)],
    [' ', 'segredo'],
  ] as const) {
    expect(() => cofre.salvar('escritorio', email, segredo)).toThrow('Credenciais para memorização inválidas');
  }
  expect(cofre.salvar('escritorio', 'ana@escritorio.example', 'x'.repeat(256))).toBe(true);
});

test('a damaged file, another version and another installation’s secret read as nothing', () => {
  const cofre = criar({ pasta, protecao, plataforma: 'darwin' });
  cofre.salvar('escritorio', 'ana@escritorio.example', 'segredo');
  const guardado = JSON.parse(readFileSync(arquivo, 'utf8'));
  for (const conteudo of [
    '{',
    'null',
    JSON.stringify({ ...guardado, versao: 2 }),
    JSON.stringify({ ...guardado, valor: '' }),
    JSON.stringify({ ...guardado, valor: Buffer.from('outra').toString('base64') }),
  ]) {
    // In turn: broken JSON, JSON that is no record, an unknown version, an empty value, and bytes
    // that the protection refuses to decrypt. The first and the last throw inside the reading,
    // which turns both into undefined.
    writeFileSync(arquivo, conteudo);
    expect(cofre.ler('escritorio')).toBeUndefined();
  }
});

test('a remembered cloud-model key counts only in its own form', () => {
  const cofre = criar({ pasta, protecao, plataforma: 'win32' });
  for (const [chave, esperada] of [
    ['sk-curta', undefined],
    ['sk-com.ponto_1234567890', undefined],
    ['sk-proj_1234567890-abc', 'sk-proj_1234567890-abc'],
  ] as const) {
    // The vault takes all three, since it checks only the length; the form is checked when the key
    // is read back. The first is too short after its prefix, and the second has a dot.
    cofre.salvar('apiOpenAI', 'openai-api', chave);
    expect(chaveLembrada(cofre)).toBe(esperada);
  }
});

test('the system’s key store is left alone while nothing is remembered', () => {
  const disponivel = vi.fn(() => true);
  expect(criar({ pasta, protecao: { ...protecao, disponivel } }).ler('escritorio')).toBeUndefined();
  // Without a file the reading ends before it asks about the protection.
  expect(disponivel).not.toHaveBeenCalled();
});
