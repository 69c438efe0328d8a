/*
 * Pins how `contexto` picks its values and how `preencher` puts them into a text and sorts the
 * placeholders into used and missing.
 */
import { expect, test } from 'vitest';
import { contexto, preencher } from './modelos-de-texto.js';

/**
 * It is 23:00 local time: west of Greenwich UTC has already reached 2 March, so a date read in UTC
 * would fail there.
 */
const HOJE = new Date(2026, 2, 1, 23);

test('a template is filled with what is known, and says what is missing', () => {
  // An empty `numeroCNJ` gives way to `numero`. The one space in `vara` counts as found, so
  // `orgao` isn't asked, and trimming leaves nothing.
  const processo = {
    titulo: 'Souza × Banco',
    dados: {
      numeroCNJ: '',
      numero: '00000014520248260100',
      area: 'Civil',
      vara: ' ',
      orgao: '2ª Vara',
      cliente: 'Ana',
    },
  };
  const valores = contexto(
    processo,
    undefined,
    { area: 'Consumidor', cidade: ' ', honorarios: 'R$& $1 {{area}}' },
    HOJE,
  );
  // `$&` and `$1` must come out as typed, not as replacement patterns.
  expect(
    preencher(
      '{{ Cliente_Nome }}, autos {{numero_cnj}} ({{area}}, {{vara}}): {{honorarios}}. {{cidade}}, {{data_extenso}} ({{data_hoje}})',
      valores,
    ),
  ).toEqual({
    texto:
      'Ana, autos 0000001-45.2024.8.26.0100 (Consumidor, {{vara}}): R$& $1 {{area}}. {{cidade}}, 1º de março de 2026 (01/03/2026)',
    faltando: ['vara', 'cidade'],
    usadas: ['cliente_nome', 'numero_cnj', 'area', 'honorarios', 'data_extenso', 'data_hoje'],
  });
});

test('only placeholders are touched, and each is told once', () => {
  // Names that objects inherit, such as `constructor`, count as missing: just the context's own
  // keys are looked up.
  const modelo = '{{numero-cnj}} {{área}} {cidade} {{ Constructor }} {{constructor}} {{__proto__}}';
  expect(preencher(modelo, contexto())).toEqual({
    texto: '{{numero-cnj}} {{área}} {cidade} {{constructor}} {{constructor}} {{__proto__}}',
    faltando: ['numero-cnj', 'área', 'constructor', '__proto__'],
    usadas: [],
  });
  expect(preencher(undefined)).toEqual({ texto: '', faltando: [], usadas: [] });
});

test("the client's record comes before what the lawsuit says", () => {
  const valores = contexto({ dados: { cliente: 'Ana' } }, { titulo: 'Ana Souza', dados: { cnpj: '11' } }, null, HOJE);
  expect(valores).toMatchObject({ cliente_nome: 'Ana Souza', cliente_cpfcnpj: '11', cliente_email: '' });
});
