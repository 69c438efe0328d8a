/*
 * Checks the Word writer from outside: it generates whole documents, unpacks the zip and looks at
 * the XML inside. Most tests reduce that XML to short codes or numbers, so that a layout can be
 * compared at a glance. One test asks formaDoTexto directly which role each line gets.
 */
import { expect, test } from 'vitest';
import { lerXml } from '../../formats/arvore-xml.js';
import { zipEntries } from '../../formats/zip.js';
import { gerar } from './docx-minimo.js';
import { formaDoTexto } from './forma-do-texto.js';
import type { Timbre } from './timbre.js';

/**
 * The ampersand and the lower-case colour are deliberate: the header must show them as '&amp;' and
 * 'ABCDEF'.
 */
const TIMBRE: Timbre = { nomeEscritorio: 'Souza & Lima', corPrimaria: '#abcdef', logo: null, rodape: '', contato: '' };
/**
 * Zeros are enough here, since the kind is taken from the address and unreadable dimensions are
 * tolerated.
 */
const imagem = (tipo: string, tamanho = 100) => `data:image/${tipo};base64,${Buffer.alloc(tamanho).toString('base64')}`;

/**
 * Pictures turn into meaningless text here; for them the tests use only the part's name.
 */
const partesDe = (titulo: string, corpo: string, assinatura: string | null = null, timbre = TIMBRE) =>
  new Map([...zipEntries(gerar(titulo, corpo, assinatura, timbre))].map(([nome, bytes]) => [nome, bytes.toString()]));
const documentoDe = (...argumentos: Parameters<typeof partesDe>) => partesDe(...argumentos).get('word/document.xml')!;

/** How each line stands: its alignment, and i(ndented), b(old), n(ext to what follows), w(hole). */
function formas(corpo: string): string[] {
  const marcas = [
    ['i', '<w:ind '],
    ['b', '<w:b/>'],
    ['n', '<w:keepNext/>'],
    ['w', '<w:keepLines/>'],
  ] as const;
  // The empty title adds no paragraph of its own, so the results match the lines of the body. What
  // stands before the first paragraph is cut off.
  return documentoDe('', corpo)
    .split('<w:p>')
    .slice(1)
    .map((paragrafo) => {
      const [, alinhamento] = /<w:jc w:val="(\w+)"/.exec(paragrafo) ?? [];
      // The alignment comes first and the letters follow in the order of the table: 'left b n' is
      // a bold line on the left, tied to the next.
      return [alinhamento, ...marcas.filter(([, tag]) => paragrafo.includes(tag)).map(([letra]) => letra)].join(' ');
    });
}

test.each([
  'I — CONSULTA FORMULADA',
  'DOS FATOS',
  'CLÁUSULA 3ª - do preço',
  'EXCELENTÍSSIMO SENHOR JUIZ',
  'À  AUTORIDADE DE TRÂNSITO',
  'Processo nº 1',
  'OUTORGADO(A)',
  'SEGUNDA PARTE',
  'CONTRATANTE / PRIMEIRA PARTE',
  ' PODERES ESPECIAIS ',
])('a heading: %s', (linha) => expect(formas(`${linha}\nFim.`)).toEqual(['left b n', 'both i']));

// Near misses of the headings above: mixed case, a value after the colon, too many characters,
// numbered items that end in a semicolon, a registration, a sum of money, and a clause that runs
// on into its text.
test.each([
  'ANA',
  'Dos fatos',
  'DE fato',
  'OUTORGADO(A): Ana',
  'A'.repeat(130),
  'IX–1',
  'I – a citação do réu;',
  'II — A CITAÇÃO DO RÉU;',
  'OAB/SP 123.456',
  'R$ 1.500,00',
  'CLÁUSULA 1ª. O contratado obriga-se.',
])('no heading: %s', (linha) => expect(formas(`${linha}\nfim`)).toEqual(['both i', 'both i']));

test('a document has its name above the text, or whom it speaks to', () => {
  // Only the first three lines matter, each as its role and its text.
  const comeco = (titulo: string, texto: string) =>
    formaDoTexto(titulo, texto)
      .slice(0, 3)
      .map(({ papel, texto }) => `${papel}: ${texto}`);
  const titulo = 'Procuração judicial';
  // The shorter 'PROCURAÇÃO' counts as the document's name, so the given title isn't put above it
  // as well.
  expect(comeco(titulo, 'PROCURAÇÃO\nANA SOUZA\nx.')).toEqual([
    'titulo: PROCURAÇÃO',
    'secao: ANA SOUZA',
    'paragrafo: x.',
  ]);
  expect(comeco(titulo, 'procuração judicial\nAna')).toEqual(['titulo: procuração judicial', 'paragrafo: Ana']);
  // An ordinary sentence comes first, so the title is added above it in capitals.
  expect(comeco(titulo, 'Ana nomeia Rui.')).toEqual(['titulo: PROCURAÇÃO JUDICIAL', 'paragrafo: Ana nomeia Rui.']);
  expect(comeco(titulo, 'DOS FATOS\nx')[0]).toBe('titulo: PROCURAÇÃO JUDICIAL');
  // Lines that address a court open the document, and no title is placed over them.
  const peticao = ['AO JUÍZO DA 1ª VARA', 'Juízo de origem: 2ª Vara', 'Ana vem dizer.'];
  expect(comeco('Apelação', peticao.join('\n'))).toEqual(
    ['inicio', 'inicio', 'paragrafo'].map((papel, indice) => `${papel}: ${peticao[indice]}`),
  );
  // The name may also follow the address, and is then recognised there.
  expect(comeco('Minuta de acordo', 'AO JUÍZO DA 1ª VARA\nACORDO\nx')[1]).toBe('titulo: ACORDO');
});

test('place, date and signatures stay together, on a page with text', () => {
  // Place and date, a blank line, a line to sign on and the name below it. The last two merge into
  // one paragraph, so this makes two.
  const fecho = ['Rio de Janeiro, 12/03/2025', '', '_'.repeat(38), 'ANA SOUZA'];
  const juntas = Array(2).fill('center n w');
  // The sentence before the closing gains 'n', which keeps it on the same page as the signatures.
  // CRLF line ends must give the same result.
  expect(formas(['Pede deferimento.', '', ...fecho].join('\r\n'))).toEqual(['both i n', ...juntas]);
  expect(formas(['Niterói, 1º de março de 2025', ...fecho.slice(1)].join('\n'))).toEqual(juntas);
  // LibreOffice would tear a name from its line, and count blank lines as paragraphs.
  expect(documentoDe('', fecho.join('\n'))).toContain('_</w:t><w:br/><w:t xml:space="preserve">ANA SOUZA<');
  expect(formas('a\n\n\nb')).toHaveLength(2);
  const quatro = [...fecho, ...fecho.slice(1), ...fecho.slice(1), ...fecho.slice(1)];
  expect(formas(quatro.join('\n'))).toEqual(Array(5).fill('center n w'));
  // Twelve signatures of three lines each, plus the date, make thirteen paragraphs that hold
  // together.
  const doze = [fecho[0], ...Array(12).fill(['', fecho[2], 'ANA SOUZA', 'representada por Eva Souza']).flat()];
  expect(formas(doze.join('\n'))).toEqual(Array(13).fill('center n w'));
  // A date followed by ordinary lines, or by one long paragraph, is no closing and stays body
  // text.
  expect(formas([fecho[0], ...Array(9).fill('a')].join('\n'))).toEqual(Array(10).fill('both i'));
  expect(formas([fecho[0], 'a'.repeat(650)].join('\n'))).toEqual(['both i', 'both i']);
  // Some 196,000 characters that keep starting like a date. A pattern that backtracks over them
  // would exceed the limit, which is in microseconds: two seconds of processor time.
  const inicio = process.cpuUsage();
  formas(', 1 de '.repeat(28_000));
  expect(process.cpuUsage(inicio).user).toBeLessThan(2000_000);
});

test('the parts of a document with pictures name one another', () => {
  // XML allows neither the vertical tab nor a lone surrogate; both must vanish, leaving 'Texto
  // <b>' to be escaped.
  const partes = partesDe('Carta', 'Texto\v\ud800 <b>', imagem('png'), { ...TIMBRE, logo: imagem('jpeg') });
  expect([...partes.keys()]).toEqual([
    '[Content_Types].xml',
    '_rels/.rels',
    'word/document.xml',
    'word/header1.xml',
    'word/footer1.xml',
    'word/_rels/document.xml.rels',
    'word/media/logo.jpg',
    'word/_rels/header1.xml.rels',
    'word/media/assinatura.png',
  ]);
  // The second argument of expect names the part that fails to parse.
  for (const [nome, xml] of partes) if (!nome.includes('media')) expect(() => lerXml(xml), nome).not.toThrow();
  expect(partes.get('[Content_Types].xml')!.match(/Extension="\w+"/g)).toEqual(
    ['rels', 'xml', 'jpg', 'png'].map((extensao) => `Extension="${extensao}"`),
  );
  // The body embeds the signature by this id, so the relationship must carry the very same one or
  // Word can't find the picture.
  expect(partes.get('word/_rels/document.xml.rels')).toContain('Id="rIdSig"');
  expect(partes.get('word/document.xml')).toMatch(
    />CARTA<.*>Texto &lt;b&gt;<.*r:embed="rIdSig".*sem certificado digital/,
  );
  expect(partes.get('word/header1.xml')).toMatch(/r:embed="rIdLogo".*w:val="ABCDEF".*>Souza &amp; Lima</);
});

test('the letterhead makes room for itself, and says nothing twice', () => {
  // Top and bottom page margins, in twentieths of a point.
  const margens = (timbre: Partial<Timbre>) => {
    const xml = documentoDe('', '', null, { ...TIMBRE, ...timbre });
    return /w:top="(\d+)".*w:bottom="(\d+)"/.exec(xml)?.slice(1).map(Number);
  };
  // Lengths sit at the edges: 45 letters still leave the top at 2200, while a 46th and a contact
  // line raise it. The bottom grows from 1350 to 1800 only for the longer footer texts.
  expect(margens({ nomeEscritorio: 'n'.repeat(45) })).toEqual([2200, 1350]);
  expect(margens({ nomeEscritorio: 'n'.repeat(46), contato: 'c'.repeat(65), rodape: 'r'.repeat(54) })).toEqual([
    2730, 1350,
  ]);
  expect(margens({ nomeEscritorio: 'n', contato: 'c'.repeat(66), rodape: 'r'.repeat(99) })).toEqual([2560, 1800]);
  // Takes the text behind the first ' · ' separator in the footer.
  const rodape = (timbre: Partial<Timbre>) =>
    partesDe('', '', null, { ...TIMBRE, ...timbre })
      .get('word/footer1.xml')!
      .match(/(?<=> · )[^<]+/)?.[0];
  expect(rodape({})).toBe('Documento elaborado no Vestorin');
  // A contact equal to the footer note is printed once.
  expect(rodape({ rodape: 'Rua A', contato: 'Rua A' })).toBe('Rua A');
  expect(rodape({ rodape: 'Rua A', contato: 'a@b.c' })).toBe('Rua A · a@b.c');
});

// In the second row both pictures are bad, and the message shows that the signature is checked
// first.
test.each([
  [imagem('gif'), null, 'Imagem de assinatura: escolha uma imagem PNG ou JPEG'],
  [imagem('png', 1_500_001), imagem('gif'), 'Imagem de assinatura: a imagem é grande demais'],
  [null, imagem('gif'), 'Logo do escritório: escolha uma imagem PNG ou JPEG'],
  [null, imagem('png', 1_800_001), 'Logo do escritório: a imagem é grande demais'],
])('a picture that no document can carry is refused (%#)', (assinatura, logo, recusa) =>
  expect(() => gerar('', '', assinatura, { ...TIMBRE, logo })).toThrow(recusa),
);

test('pictures keep their proportions, and small ones their size', () => {
  // Just the two fields that the size is read from: width at byte 16, height at byte 20.
  const png = (largura: number, altura: number) => {
    const bytes = Buffer.alloc(64);
    bytes.writeUInt32BE(largura, 16);
    bytes.writeUInt32BE(altura, 20);
    return `data:image/png;base64,${bytes.toString('base64')}`;
  };
  // A segment of its own before the frame header, as cameras write them.
  const jpeg = Buffer.from('ffd8ffe000041234ffc0000b08006400c8', 'hex').toString('base64');
  const medidas = (logo: string) =>
    /cx="(\d+)" cy="(\d+)"/
      .exec(partesDe('', '', null, { ...TIMBRE, logo }).get('word/header1.xml')!)!
      .slice(1)
      .map(Number);
  // A square is bound by the height of 540,000, a wide picture by the width of 1,440,000. Small
  // ones get 9,525 units a pixel: 20 × 10 gives 190,500 × 95,250.
  expect(medidas(png(1000, 1000))).toEqual([540_000, 540_000]);
  expect(medidas(png(1000, 100))).toEqual([1_440_000, 144_000]);
  expect(medidas(png(20, 10))).toEqual([190_500, 95_250]);
  // The frame header says 200 × 100, hence twice as wide as high. Both labels give the same size
  // because the bytes decide, not the type in the address.
  for (const tipo of ['jpeg', 'png']) {
    expect(medidas(`data:image/${tipo};base64,${jpeg}`)).toEqual([1_080_000, 540_000]);
  }
  // Without usable dimensions the picture fills the whole box.
  expect(medidas(png(0, 0))).toEqual([1_440_000, 540_000]);
});
