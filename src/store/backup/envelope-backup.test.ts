import { spawnSync } from 'node:child_process';
import { describe, expect, test } from 'vitest';
import { cifrar, cifrarTexto, decifrar } from './envelope-backup.js';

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

/** Opens an envelope, encrypts what was in it anew and answers that envelope. */
const OUTRO_PROGRAMA = `
import base64, hashlib, json, os, sys
from cryptography.hazmat.primitives.ciphers.aead import AESGCM
senha = sys.argv[1].encode()
chave = lambda sal: AESGCM(hashlib.scrypt(senha, salt=sal, n=32768, r=8, p=1, maxmem=2**27, dklen=32))
texto = lambda b: base64.b64encode(b).decode()
e = json.load(sys.stdin)
sal, iv, tag, cifrado = (base64.b64decode(e[c], validate=True) for c in ('sal', 'iv', 'tag', 'conteudo'))
aberto = chave(sal).decrypt(iv, cifrado + tag, None)
sal, iv = os.urandom(16), os.urandom(12)
novo = chave(sal).encrypt(iv, aberto, None)
e.update(sal=texto(sal), iv=texto(iv), tag=texto(novo[-16:]), conteudo=texto(novo[:-16]))
print(json.dumps(e))
`;
const python = (...argumentos: string[]) =>
  spawnSync('python3', argumentos, { input: JSON.stringify(cifrar(conteudo, SENHA)), encoding: 'utf8' });

test.skipIf(python('-c', 'import cryptography').status !== 0)(
  'another program opens an envelope and writes one that opens here',
  () => {
    const { stdout, stderr } = python('-c', OUTRO_PROGRAMA, SENHA);
    expect(stderr).toBe('');
    expect(decifrar(JSON.parse(stdout), SENHA)).toEqual(conteudo);
  },
);

test('an envelope of the former product opens', () => {
  expect(decifrar(ANTIGO, SENHA)).toEqual({ formato: 'morvane-v3-backup', cliente: 'João Gonçalves' });
});

test('a text in pieces of any length is one text', () => {
  const partes = ['"', 'a', 'çã', '🏛️', '', 'x'.repeat(100_001), '"'];
  const envelope = JSON.parse([...cifrarTexto(partes, SENHA)].join(''));
  expect(Object.keys(envelope).sort()).toEqual(Object.keys(ANTIGO).sort());
  expect(decifrar(envelope, SENHA)).toBe(JSON.parse(partes.join('')));
});

describe('refuses', () => {
  const SEM_SENHA = 'Defina uma senha para o backup com pelo menos 12 caracteres';
  test.each(['', 'x'.repeat(11), 'x'.repeat(257), undefined, 123456789012])('the password %j', (senha) => {
    expect(() => cifrar(conteudo, senha)).toThrow(SEM_SENHA);
    expect(() => decifrar(ANTIGO, senha)).toThrow(SEM_SENHA);
  });

  const ALTERADO = 'Senha incorreta ou arquivo de backup alterado';
  test.each<[string, object, string]>([
    ['another format', { formato: 'vestorin-v3-backup' }, 'Backup protegido inválido'],
    ['another version', { versao: 2 }, 'Backup protegido inválido'],
    ['a salt outside Base64', { sal: 'AAECAwQFBgcICQoLDA0OD*==' }, 'Cabeçalho do backup inválido'],
    ['a missing tag', { tag: undefined }, 'Cabeçalho do backup inválido'],
    ['a salt of 15 bytes', { sal: 'AAECAwQFBgcICQoLDA0O' }, 'Tamanho dos dados cifrados inválido'],
    ['an altered tag', { tag: '83q5rb4Lt65oB29CPLUeUQ==' }, ALTERADO],
    ['altered content', { conteudo: ANTIGO.conteudo.replace('R2', 'R3') }, ALTERADO],
  ])('%s', (_caso, mudanca, mensagem) => {
    expect(() => decifrar({ ...ANTIGO, ...mudanca }, SENHA)).toThrow(mensagem);
  });

  test('another password, and what is no envelope', () => {
    expect(() => decifrar(ANTIGO, 'procuração de 2020')).toThrow(ALTERADO);
    expect(() => decifrar(null, SENHA)).toThrow('Backup protegido inválido');
  });
});
