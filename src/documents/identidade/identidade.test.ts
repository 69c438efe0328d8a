/*
 * Exercises the letterhead and signature services together with the real collections, on files in
 * a folder prepared before each test. Some tests write those files directly, to stand for data
 * that never went through a save.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES } from '../../store/colecoes.js';
import { criar as criarAssinaturas } from './assinaturas-visuais.js';
import { criar as criarIdentidade } from './identidade-documentos.js';

const PNG = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
/**
 * The size counts decoded bytes, the opening ones included; zeros fill the rest. It must not be
 * smaller than the opening bytes, or Buffer.alloc throws.
 */
const imagem = (tamanho: number, tipo = 'png', inicio = PNG) =>
  `data:image/${tipo};base64,${Buffer.concat([inicio, Buffer.alloc(tamanho - inicio.length)]).toString('base64')}`;

let pasta: string;
let identidade: ReturnType<typeof criarIdentidade>;
let assinaturas: ReturnType<typeof criarAssinaturas>;
beforeEach(() => {
  pasta = novaPasta();
  identidade = criarIdentidade({ pasta, colecao: COLECOES.identidade });
  assinaturas = criarAssinaturas({ pasta, colecao: COLECOES.assinaturas });
});

test('the letterhead keeps what is not sent', () => {
  const padrao = { nomeExibicao: '', corPrimaria: '#173A63', logo: null, observacaoRodape: '', contatoCabecalho: null };
  expect(identidade.obter()).toEqual(padrao);
  // The largest logo that is accepted; one byte more is refused in the table below.
  const logo = imagem(1_800_000);
  const salva = { ...padrao, nomeExibicao: 'n'.repeat(120), corPrimaria: '#ABCDEF', logo };
  // The leading space must go before the cut to 120: cutting first would leave only 119 letters.
  expect(identidade.salvar({ nomeExibicao: ` ${'n'.repeat(130)}`, corPrimaria: ' #abcdef ', logo })).toEqual(salva);
  // A null name counts as not sent, but a blank contact is a value and is kept as ''.
  expect(identidade.salvar({ contatoCabecalho: ' ', nomeExibicao: null })).toEqual({ ...salva, contatoCabecalho: '' });
  expect(identidade.salvar({ contatoCabecalho: null }).contatoCabecalho).toBeNull();
  // A colour with five digits falls back to the default, not to the #ABCDEF saved before.
  expect(identidade.salvar({ logo: '', corPrimaria: '#12345' })).toMatchObject({ logo: null, corPrimaria: '#173A63' });
});

// Each row fails for one reason: a byte too many, a byte too few, another picture type, markup
// behind the base64, and a value that is no text.
test.each([
  [imagem(1_800_001), 'O logo deve ter no máximo 1,8 MB'],
  [imagem(63), 'Este arquivo não é uma imagem PNG ou JPEG'],
  [imagem(99, 'gif'), 'Escolha um logo em PNG ou JPEG'],
  [`${imagem(99)}"><script>`, 'Escolha um logo em PNG ou JPEG'],
  [7, 'Escolha um logo em PNG ou JPEG'],
])('a logo that documents cannot carry is refused (%#)', (logo, recusa) => {
  expect(() => identidade.salvar({ logo })).toThrow(recusa);
  // A restored one counts as none.
  writeFileSync(join(pasta, COLECOES.identidade.arquivo), JSON.stringify({ logo, nomeExibicao: 'Souza' }));
  // The name survives although the logo beside it is dropped.
  expect(identidade.obter()).toMatchObject({ logo: null, nomeExibicao: 'Souza', contatoCabecalho: null });
});

test("the local account has one signature, and others' stay", () => {
  const alheia = { userId: 'outra', imagem: 'x', atualizadoEm: '', tipo: 'visual-não-certificada' as const };
  COLECOES.assinaturas.gravar(pasta, [alheia]);
  expect([assinaturas.minhas(), assinaturas.minhaImagem()]).toEqual([[], null]);
  assinaturas.salvar(imagem(50));
  const maior = imagem(1_500_000);
  assinaturas.salvar(maior);
  // The exact match also proves that the picture is left out of the list.
  expect(assinaturas.minhas()).toEqual([{ tipo: alheia.tipo, atualizadoEm: expect.stringMatching(/Z$/) }]);
  expect(assinaturas.minhaImagem()).toBe(maior);
  assinaturas.excluir();
  expect(COLECOES.assinaturas.ler(pasta)).toEqual([alheia]);
});

// Sizes stand one byte outside the limits of 50 and 1,500,000. The last two rows claim one type
// and begin with the other's bytes.
test.each([
  [undefined, 'Escolha uma imagem PNG ou JPEG'],
  [imagem(1_500_001), 'A imagem passa de 1,5 MB'],
  [imagem(99, 'svg+xml'), 'Escolha uma imagem PNG ou JPEG'],
  [imagem(49), 'Este arquivo não é uma imagem PNG ou JPEG'],
  [imagem(99, 'png', Buffer.from([0xff, 0xd8])), 'Este arquivo não é uma imagem PNG ou JPEG'],
  [imagem(99, 'jpeg'), 'Este arquivo não é uma imagem PNG ou JPEG'],
])('a signature that is no picture is refused (%#)', (valor, recusa) => {
  expect(() => assinaturas.salvar(valor)).toThrow(recusa);
  // The file holds an object where a list belongs. Deleting reads before it writes, so it throws
  // instead of replacing the damaged file with an empty list.
  writeFileSync(join(pasta, COLECOES.assinaturas.arquivo), '{}');
  expect(() => assinaturas.excluir()).toThrow('O arquivo assinaturas-visuais.json está danificado.');
});
