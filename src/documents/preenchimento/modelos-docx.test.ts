/*
 * Fills small models built in memory and one saved by a word processor, then checks the filled
 * text, the refusals and the limits of the archive reader. One set of sources goes through
 * valoresDe to give the values the tests share. modeloDe wraps a body in a ZIP, gerar fills and
 * packs it, and unzipDocx opens the result again, so reading and writing are tested as a pair. A
 * test that needs other sources spreads them into a new object and leaves the shared ones as they
 * are.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import { montarZip } from '../../../testing/zip-de-teste.js';
import { compactar } from '../../formats/compactar.js';
import type { Cliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { analisar, gerar } from './modelos-docx.js';
import { unzipDocx } from './pacote-docx.js';
import { explicarFaltas, type Valores, valoresDe } from './valores.js';

/** Saved by a word processor: texts cut into runs, a text box in a paragraph, empty paragraphs, a header. */
const MODELO = readFileSync(join(import.meta.dirname, '../../../testing/amostras/modelo-escritorio.docx'));
const DOCUMENTO = 'word/document.xml';

/**
 * The name holds &, which XML must escape, and $&, which String.replace would swap for the matched
 * text if it stood in a replacement string. Both have to reach the document as written.
 */
const cliente = { id: 'c1', nome: 'Ana & $& Filhos', documento: '529.982.247-25', cidade: 'Niterói' } as Cliente;
const processo = {
  id: 'p1',
  clienteId: 'c1',
  cliente: 'Ana',
  numero: '0000001-45.2024.8.26.0100',
  juizo: ' 2ª Vara ',
  valorCausa: 1234.5,
} as Processo;
/**
 * Months of a Date count from 0, so 2025, 2, 5 is 5 March 2025.
 */
const fontes = {
  processo,
  cliente,
  identidade: {
    nomeExibicao: 'Souza Advogados',
    corPrimaria: '',
    logo: null,
    observacaoRodape: '',
    contatoCabecalho: '',
  },
  configuracao: { nome: 'Meu escritório', nomePerfil: 'Helena', oab: '123456-SP' } as never,
  agora: new Date(2025, 2, 5),
};
const valores = valoresDe(fontes);

/**
 * The blank or > required after w:t keeps out longer names such as w:tab and w:tbl. Entities stay
 * encoded, and an emptied text still gives an empty string, so the list shows that no text element
 * was lost.
 */
const textos = (xml: string) => [...xml.matchAll(/<w:t(?: [^>]*)?>([^<]*)/g)].map(([, texto]) => texto);
const modeloDe = (corpo: string, outros: Record<string, string> = {}) =>
  montarZip({ '[Content_Types].xml': '', [DOCUMENTO]: `<w:body>${corpo}</w:body>`, ...outros });
/**
 * The cast lets a test pass two fields instead of the full set of values.
 */
const preenchido = (corpo: string, dados: object = valores) =>
  unzipDocx(gerar(modeloDe(corpo), dados as Valores).docx)
    .get(DOCUMENTO)!
    .toString();

test("a word processor's model is filled where its texts are cut, around a text box and within it", () => {
  const campos = ['cliente', 'cpf', 'numeroCNJ', 'cidade', 'dataExtenso', 'juizo', 'escritorio'];
  expect(analisar(MODELO)).toEqual({ campos, desconhecidos: [] });
  const antes = unzipDocx(MODELO);
  const depois = unzipDocx(gerar(MODELO, valores).docx);
  expect([...depois.keys()]).toEqual([...antes.keys()]);
  const mudaram = [...antes.keys()].filter((nome) => !antes.get(nome)!.equals(depois.get(nome)!));
  expect(mudaram).toEqual([DOCUMENTO, 'word/header1.xml']);
  expect(textos(depois.get(DOCUMENTO)!.toString())).toEqual([
    'OUTORGANTE: Ana &amp; $&amp; Filhos',
    '',
    '',
    ', CPF 529.982.247-25.',
    'Antes da caixa',
    'Processo 0000001-45.2024.8.26.0100',
    'Processo 0000001-45.2024.8.26.0100',
    ' e depois dela: Niterói, 5 de março de 2025.',
    ' 2ª Vara ',
    '',
    '',
    ' competente &amp; outros',
  ]);
  // Whole text elements are cut out, attributes included, because filling may add xml:space to
  // one. What is left, such as runs, formatting and the text box, must match to the character.
  const semTextos = (xml: Buffer) => xml.toString().replace(/<w:t[ >].*?<\/w:t>/g, '');
  expect(semTextos(depois.get(DOCUMENTO)!)).toBe(semTextos(antes.get(DOCUMENTO)!));
});

// The value of uf is itself a placeholder, which shows that a value just written isn't filled
// again. When a placeholder is cut over two texts, the value goes into the first, and the second
// keeps its rest with xml:space, without which the leading blank could be dropped. Decoding once
// turns &amp;lt; into &lt; and encoding turns it back, while &#123; does count as a brace.
test.each([
  ['two in one text', '<w:t>{{uf}}{{ cidade }}!</w:t>', '<w:t>{{cidade}}X!</w:t>'],
  [
    'the space that was left over',
    '<w:t>{{uf</w:t><w:t>}} e</w:t>',
    '<w:t>{{cidade}}</w:t><w:t xml:space="preserve"> e</w:t>',
  ],
  ['entities are read once', '<w:t>&amp;lt; &#123;{cidade}}</w:t>', '<w:t>&amp;lt; X</w:t>'],
  ['a text without an end', '<w:t/><w:t>{{cidade}}</w:t>', '<w:t/><w:t>X</w:t>'],
])('%s', (_nome, antes, depois) => {
  expect(preenchido(`<w:p a="1">${antes}</w:p><w:p/>`, { uf: '{{cidade}}', cidade: 'X' })).toBe(
    `<w:body><w:p a="1">${depois}</w:p><w:p/></w:body>`,
  );
});

test('a document with a gap is never made', () => {
  // Footnotes are not among the parts that are filled, so {{nota}} is neither an unknown field nor
  // a gap.
  const paragrafo = (texto: string) => modeloDe(`<w:p><w:t>${texto}</w:t></w:p>`, { 'word/footnotes.xml': '{{nota}}' });
  // Unknown names are refused before missing values. Names must match exactly, capitals and
  // accents included, and the empty name in {{ }} counts as no placeholder at all.
  for (const [texto, recusa] of [
    ['{{Cliente}} {{oab}}', 'O Vestorin não conhece estes marcadores do modelo: Cliente'],
    ['{{email}} {{cliente}} {{uf}}', 'Falta no cadastro o que o modelo pede: email, uf'],
    [
      '{{endereço}} {{numero_processo}} {{cliente}}',
      'do modelo: endereço, numero_processo. Os que ele preenche: cliente, ',
    ],
    ['{cliente} {{ }}', 'Este arquivo não tem marcadores como {{cliente}}.'],
  ] as const) {
    expect(() => gerar(paragrafo(texto), valores)).toThrow(recusa);
  }
  const explicar = () => ['Escolha-o.', 'Escreva-o.'];
  expect(() => gerar(paragrafo('{{uf}}'), valores, explicar)).toThrow('pede: uf. Escolha-o. Escreva-o.');
});

test('what an office fills in by hand stays, and is told', () => {
  const modelo = modeloDe('<w:p><w:t>{{cidade}}, {{valor por extenso}}</w:t></w:p>');
  // A name with a blank in it goes to aMao, so it is neither unknown nor missing. The model still
  // needs a field such as cidade, or gerar would refuse it as having no placeholders.
  expect(gerar(modelo, valores)).toMatchObject({ campos: ['cidade'], aMao: ['valor por extenso'] });
});

// A search that ran to the end of the text from each open tag would take quadratic time here. The
// longest piece has 12 characters, so its part has 6,000,000 bytes and stays below the reader's
// limit of 20,000,000.
test('millions of tags that never end take no longer than others', () => {
  const inicio = process.cpuUsage();
  for (const trecho of ['<w:p>', '<w:p ', '<w:t>', '{{ ', '{{á', '<w:p><w:t>{{']) {
    expect(
      analisar(compactar(Object.entries({ '[Content_Types].xml': '', [DOCUMENTO]: trecho.repeat(500_000) }))),
    ).toEqual({
      campos: [],
      desconhecidos: [],
    });
  }
  // The time is in microseconds, so the bound is 10 seconds. CPU time is measured because waiting
  // for other programs doesn't count in it.
  expect(process.cpuUsage(inicio).user).toBeLessThan(10_000_000);
});

describe('what is no model', () => {
  const zip = modeloDe('<w:p/>');
  // Each case changes its own copy, so the shared archive stays whole for the next one.
  const comByte = (posicao: number, valor: number) => {
    const copia = Buffer.from(zip);
    copia[posicao] = valor;
    return copia;
  };
  // This signature starts the first directory record. From there, offset 8 holds the flags, 10 the
  // compression method and 24 the size after inflating.
  const diretorio = zip.indexOf('PK\x01\x02');
  const danificado = compactar([[DOCUMENTO, '<w:p/>']]);
  // A local header has 30 bytes before the name, so with a name of 17 the data starts at 47. The
  // low bits of 0xff announce a deflate block of the reserved type, which can't be inflated. The
  // refusal lacks "do Word" because it comes from inflar.
  danificado[30 + DOCUMENTO.length] = 0xff;
  test.each([
    ['no bytes', null, 'O arquivo do Word está vazio ou é grande demais'],
    ['too large', Buffer.alloc(22_000_001), 'O arquivo do Word está vazio ou é grande demais'],
    ['not a ZIP', Buffer.alloc(100), 'O arquivo do Word está danificado'],
    ['encrypted', comByte(diretorio + 8, 1), 'O arquivo do Word tem senha. Tire-a e anexe de novo'],
    ['another method', comByte(diretorio + 10, 9), 'O arquivo do Word está danificado'],
    ['a false size', comByte(diretorio + 24, 9), 'O arquivo do Word está danificado'],
    ['damaged', danificado, 'O arquivo está danificado'],
    ['a path upwards', modeloDe('', { 'word/../x': '' }), 'O arquivo do Word está danificado'],
    ['a workbook', montarZip({ '[Content_Types].xml': '' }), 'Este arquivo não é do Word'],
  ])('%s', (_nome, bytes, recusa) => expect(() => unzipDocx(bytes)).toThrow(recusa));
});

test('each value as the paper says it, and what it lacks in words that lead on', () => {
  expect(valores).toMatchObject({ valorCausa: '1.234,50', cnpj: '', data: '05/03/2025', oab: 'OAB/SP 123.456' });
  expect(valores).toMatchObject({ escritorio: 'Souza Advogados', advogado: 'Helena' });
  // No registration under a colleague's name, no placeholder for the office's, no amount where there is none.
  const identidade = { ...fontes.identidade, nomeExibicao: '' };
  const outro = { ...fontes, identidade, processo: { ...processo, responsavel: 'Caio', valorCausa: 0 } };
  expect(valoresDe(outro)).toMatchObject({ advogado: 'Caio', oab: '', escritorio: '', valorCausa: '' });
  // With a client at hand, the gaps can be found in the client's form and need no explanation.
  // Without one, cpf leads to the missing link, and parteContraria has a sentence of its own.
  expect(explicarFaltas(['cpf', 'uf'], fontes)).toEqual([]);
  expect(explicarFaltas(['cpf', 'parteContraria'], { ...fontes, cliente: undefined })).toHaveLength(2);
});
