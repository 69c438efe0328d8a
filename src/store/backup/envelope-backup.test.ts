/*
 * Checks the encrypted envelope from both directions: what cifrar writes is opened here with plain
 * scrypt and Web Crypto, and a fixed envelope made elsewhere is opened with decifrar. The refusals
 * start from that same fixed envelope and change one field at a time, so that each message has a
 * single cause.
 */
import { scryptSync, webcrypto } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import { cifrar, cifrarTexto, decifrar, PREFIX } from './envelope-backup.js';

const { subtle } = webcrypto;

/**
 * Eighteen characters, within the 12 to 256 allowed; the accented letters make the key depend on
 * the text being encoded as UTF-8.
 */
const SENHA = 'procuração de 2019';
const conteudo = { nome: 'João 🏛️', vazio: null, numeros: [1, 2.5] };

/** Written by another program, with the tag of the former product. */
const ANTIGO = {
  formato: 'morvane-backup-criptografado',
  versao: 1,
  algoritmo: 'AES-256-GCM+scrypt',
  sal: 'AAECAwQFBgcICQoLDA0ODw==',
  iv: 'ZGVmZ2hpamtsbW5v',
  tag: '93q5rb4Lt65oB29CPLUeUQ==',
  conteudo: 'R2Ru0Y9kzgK4TxwWNu14dO+LSMquy8F2FjMWAAh7WmJLbt0c6PtISQxzg5cGGreIwMtJ+6oCZp55BmBh',
};

test('whoever knows the format can open a backup without this program', async () => {
  // What remains in aberto is the part that isn't Base64, so a field added to the envelope fails
  // the next check.
  const { sal, iv, tag, conteudo: cifrado, ...aberto } = cifrar(conteudo, SENHA);
  expect(aberto).toEqual({ formato: PREFIX, versao: 1, algoritmo: 'AES-256-GCM+scrypt' });
  const bytes = (...base64: string[]) => Buffer.concat(base64.map((texto) => Buffer.from(texto, 'base64')));
  // These cost settings take about 32 MiB, hence the higher maxmem. They must equal those of
  // derivarChave, or the key differs.
  const senha = scryptSync(SENHA, bytes(sal), 32, { N: 2 ** 15, r: 8, p: 1, maxmem: 2 ** 27 });
  const chave = await subtle.importKey('raw', senha, 'AES-GCM', false, ['decrypt']);
  // Web Crypto wants the tag right after the encrypted bytes, while the envelope keeps it apart.
  // Each text is decoded before joining, since padding may end the first one.
  const texto = await subtle.decrypt({ name: 'AES-GCM', iv: bytes(iv) }, chave, bytes(cifrado, tag));
  expect(JSON.parse(Buffer.from(texto).toString())).toEqual(conteudo);
});

test('an envelope of the former product opens', async () => {
  expect(await decifrar(ANTIGO, SENHA)).toEqual({ formato: 'morvane-v3-backup', cliente: 'João Gonçalves' });
});

test('a text in pieces of any length is one text', async () => {
  // The lengths make the Base64 carry take each value: after these pieces 1, 2, 0, 1, 1, 0 and 1
  // bytes are left over.
  const partes = ['"', 'a', 'çã', '🏛️', '', 'x'.repeat(100_001), '"'];
  const envelope = JSON.parse([...cifrarTexto(partes, SENHA)].join(''));
  expect(Object.keys(envelope).sort()).toEqual(Object.keys(ANTIGO).sort());
  expect(await decifrar(envelope, SENHA)).toBe(JSON.parse(partes.join('')));
});

describe('refuses', () => {
  const SEM_SENHA = 'A senha do backup tem de 12 a 256 caracteres';
  // 11 and 257 lie just outside the limits; the number has twelve digits but is no string.
  test.each(['', 'x'.repeat(11), 'x'.repeat(257), undefined, 123456789012])('the password %j', async (senha) => {
    expect(() => cifrar(conteudo, senha)).toThrow(SEM_SENHA);
    await expect(decifrar(ANTIGO, senha)).rejects.toThrow(SEM_SENHA);
  });

  const ALTERADO = 'A senha não confere, ou o backup está danificado';
  // The first five rows fail on form, before any key is derived. The last two are well formed and
  // fail only when GCM checks the tag, with the same message as a wrong password.
  test.each<[string, object, string]>([
    ['another format', { formato: 'vestorin-v3-backup' }, 'Este backup está danificado (formato).'],
    ['another version', { versao: 2 }, 'Este backup está danificado (formato).'],
    ['a salt outside Base64', { sal: 'AAECAwQFBgcICQoLDA0OD*==' }, 'Este backup está danificado (cabeçalho).'],
    ['a missing tag', { tag: undefined }, 'Este backup está danificado (cabeçalho).'],
    ['a salt of 15 bytes', { sal: 'AAECAwQFBgcICQoLDA0O' }, 'Este backup está danificado (cabeçalho).'],
    ['an altered tag', { tag: '83q5rb4Lt65oB29CPLUeUQ==' }, ALTERADO],
    ['altered content', { conteudo: ANTIGO.conteudo.replace('R2', 'R3') }, ALTERADO],
  ])('%s', async (_caso, mudanca, mensagem) => {
    await expect(decifrar({ ...ANTIGO, ...mudanca }, SENHA)).rejects.toThrow(mensagem);
  });

  test('another password, and what is no envelope', async () => {
    await expect(decifrar(ANTIGO, 'procuração de 2020')).rejects.toThrow(ALTERADO);
    await expect(decifrar(null, SENHA)).rejects.toThrow('Este backup está danificado (formato).');
  });
});
