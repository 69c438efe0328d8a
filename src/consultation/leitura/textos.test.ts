/*
 * Takes court pages from markup to meaning, step by step: first the text that a page shows, then a
 * date at the start of a line, then the removal of personal documents. The last table feeds huge
 * or endless markup to the whole readers and bounds the processor time they take together. Each
 * table row is a case of its own, and no state passes between them.
 */
import { expect, test } from 'vitest';
import { capturaDeHtml } from './captura.js';
import { dataNoInicio } from './datas.js';
import { interpretar as interpretarEsaj } from './leitor-esaj.js';
import { interpretar } from './leitor-generico.js';
import { lerLista } from './leitor-lista.js';
import { limpar, semDocumentos } from './privacidade-consulta.js';

// A lone surrogate such as `&#xD800;` is no character and becomes U+FFFD. A cell with a line break
// inside ends its line, so `x` follows a newline and not a tab. A row of two `th` only names
// columns and vanishes, while a single `th` stays.
test.each([
  ['<p>Ana&nbsp \n  Prado</p><p>R&eacute;u &#233; &#xD800;</p>', 'Ana Prado\nRéu é \uFFFD'],
  ['<tr><td>Reqte</td><td>Ana<br>Advogada: Bia</td><td>x</td></tr>', 'Reqte\tAna\nAdvogada: Bia\nx'],
  ['<b>Um</b> <i>dois</i><script>var a = "<p>três</p>"</script><!-- quatro --><span hidden>cinco</span>', 'Um dois'],
  ['<tr><th>Data</th><th>Movimento</th></tr><tr><th>Polo ativo</th></tr>', 'Polo ativo'],
])('what %s shows', (html, texto) => expect(capturaDeHtml(html).texto).toBe(texto));

test.each([
  ['14/11/2024 às 10:30 - Juntada de petição', '2024-11-14', 'Juntada de petição'],
  ['14/11/2024 10:30:59', '2024-11-14', ''],
  ['2024-11-14T10:30:00.255Z | Despacho', '2024-11-14', 'Despacho'],
  ['14 nov. 2024', '2024-11-14', ''],
  ['1 de março de 2024, 10:30 Sentença', '2024-03-01', 'Sentença'],
  ['31/02/2024 Sentença', undefined],
  ['14 De Novembro de 2024', undefined],
  ['14 dezembr 2024', undefined],
  ['Publicado em 14/11/2024', undefined],
])('%s begins with a date', (texto, data, resto?: string) => {
  // A row without a date makes the whole expression undefined, so one assertion covers both
  // readings and refusals.
  expect(dataNoInicio(texto)).toEqual(data && { data, resto });
});

test('documents go, whole numbers only; lawsuit numbers stay', () => {
  const fica = '1234567890123 000123456789 A12345678909 1000111-22.2024.8.26.0100 10001112220248260100';
  expect(limpar(fica)).toBe(fica);
  // Four marks are joined by commas, then the replacement doubles the last one, with a space
  // between and a full stop after: five marks for five documents.
  expect(limpar('123.456.789-09, 12.345.678/0001-95, 12.ABC.345/01DE-35, 12345678909 12345678000195.')).toBe(
    Array.from({ length: 4 }, () => '[documento removido]')
      .join(', ')
      .replace(/, (\S+ \S+)$/, ', $1 [documento removido].'),
  );
});

test.each([
  ['ANA - CPF: 123.456.789-09', 'ANA'],
  ['ANA (017.**********)', 'ANA'],
  ['BANCO - CNPJ nº 00.3XX.XXX/XXXX-XX - Pessoa Jurídica', 'BANCO'],
  ['ANA ***.456.789-** e BIA', 'ANA e BIA'],
  ['BANCO UM (BRASIL) S.A.', 'BANCO UM (BRASIL) S.A.'],
])('%s, without a trace of the document', (texto, limpo) => expect(semDocumentos(texto)).toBe(limpo));

const MUITO = 200_000;
test.each([
  ['blanks', `<p>ANA${'&nbsp;'.repeat(MUITO)}-${' '.repeat(MUITO)}(cpf</p>`],
  ['what never ends', '<script><!--<table><tr><td id="'.repeat(MUITO / 10)],
  ['nesting', '<div><table><tr><td>'.repeat(MUITO / 4)],
  ['numbers', '<li>1000111-22.2024.8.26.0100 <b>'.repeat(MUITO / 10)],
  ['titles', '<p>Eventos</p>'.repeat(MUITO / 10)],
  ['colons', `<p>Polo ativo</p><p>${':'.repeat(MUITO)}x</p>`],
  ['digits', `<p>${'1'.repeat(MUITO * 5)}</p>`],
  ['dates', '<tr><td>01/02/2024</td><td>a b c</td></tr>'.repeat(MUITO / 10)],
])('a page full of %s holds nobody up', (_nome, html) => {
  const inicio = process.cpuUsage();
  const opcoes = { identificar: () => null };
  for (const ler of [interpretarEsaj, interpretar]) {
    try {
      ler('10001112220248260100', capturaDeHtml(html), opcoes);
    } catch (erro) {
      // A reader may refuse such a page, but only with an error that bears a `motivo`; a stack
      // overflow has none and fails the test.
      expect(erro).toHaveProperty('motivo');
    }
  }
  try {
    lerLista(capturaDeHtml(html), opcoes);
  } catch (erro) {
    expect(erro).toHaveProperty('motivo');
  }
  // Microseconds of processor time, so three seconds for all three readers together.
  expect(process.cpuUsage(inicio).user).toBeLessThan(3000_000);
});
