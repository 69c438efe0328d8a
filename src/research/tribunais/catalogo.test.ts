/*
 * Checks the catalogue of courts together with the choice of the page on which a search opens. The
 * first tests cover the listing and the way from a CNJ number to its court; the next ones the
 * order in which a court's pages are tried and the address finally opened, with its hint and
 * alternatives. The last two tables cover what a lawyer types: whether it can be searched, and how
 * it is written. The tests run on the real catalogue, so a changed court, page or hint can break
 * them.
 */
import { expect, test } from 'vitest';
import { formatarValor, validarBusca } from './busca.js';
import { doNumero, listar, obter } from './catalogo.js';
import { enderecoConsulta, ordemConsultas } from './destino.js';

/**
 * Builds a CNJ number of 20 digits (7 + 2 + 4 + 1 + 2 + 4) in which only the branch, the court and
 * the origin vary. The check digits are a fixed 00, so these cases can't serve to test check
 * digits.
 */
const numero = (j: string, tr: string, origem = '0001') => `0001234-00.2024.${j}.${tr}.${origem}`;

test('every court has a code of its own and opens on official pages alone', () => {
  const tribunais = listar();
  expect(tribunais).toHaveLength(92);
  // Branch and court digits together are the key of the lookup by number; with a duplicate, the
  // later court would silently replace the earlier one there.
  expect(new Set(tribunais.map(({ j, tr }) => j + tr)).size).toBe(92);
  for (const { sigla, portal, consultas } of tribunais) {
    for (const endereco of [portal, ...consultas.map(({ url }) => url)]) {
      // URL gives an empty port when the address names none or the scheme's default, so any other
      // port fails here. The second argument of expect puts the court's abbreviation in the
      // failure message.
      expect(new URL(endereco), sigla).toMatchObject({ protocol: 'https:', port: '' });
      expect(new URL(endereco).hostname, sigla).toMatch(/\.jus\.br$/);
    }
  }
  expect(tribunais.find(({ sigla }) => sigla === 'TRT2')).toMatchObject({ uf: 'SP', buscas: ['numero'] });
  // Its own page leaves out the search by "oab"; the court still lists it because its PJe page
  // contributes it, the list being the union over all pages.
  expect(tribunais.find(({ sigla }) => sigla === 'TJRJ')?.buscas).toEqual(['numero', 'documento', 'nome', 'oab']);
  expect(obter('tre-df')?.nome).toBe('Tribunal Regional Eleitoral — Distrito Federal e Territórios');
});

// The undefined rows are codes that no court in the catalogue has, and a number that lost its
// first digit: with 19 digits nothing is looked up, since every later digit would have shifted by
// one place.
test.each([
  [numero('8', '07'), 'TJDFT'],
  [numero('8', '26'), 'TJSP'],
  [numero('4', '06'), 'TRF6'],
  [numero('5', '00'), 'TST'],
  [numero('5', '24'), 'TRT24'],
  [numero('6', '27'), 'TRE-TO'],
  [numero('9', '13'), 'TJMMG'],
  [numero('3', '00'), 'STJ'],
  [numero('9', '01'), undefined],
  [numero('7', '01'), undefined],
  [numero('2', '00'), undefined],
  [numero('8', '26').slice(1), undefined],
])('%s belongs to %s', (processo, sigla) => expect(doNumero(processo)?.sigla).toBe(sigla));

// A page without an id is named by its system, hence the mixed names in the lists. The origin at
// the end of the number steers the order: for TRF2, 5001 brings the ES page forward, while 0000
// brings the second instance forward. The row with an empty abbreviation shows that the number
// alone is enough to find the court.
test.each([
  ['TJSP', numero('8', '26'), ['eproc', 'esaj']],
  ['TJPE', numero('8', '17'), ['tjpe-pje', 'proprio']],
  ['TRF2', numero('4', '02', '5001'), ['trf2-es', 'trf2-rj', 'trf2-2g']],
  ['TRF2', numero('4', '02', '0000'), ['trf2-2g', 'trf2-rj', 'trf2-es']],
  ['TRF1', numero('4', '01', '0000'), ['trf1-2g', 'trf1-1g']],
  ['', numero('4', '01', '3400'), ['trf1-1g', 'trf1-2g']],
  ['TRF4', numero('4', '04', '7000'), ['trf4-pr', 'trf4-rs', 'trf4-sc', 'trf4-2g']],
  ['TRF4', numero('4', '04', '0000'), ['trf4-2g', 'trf4-rs', 'trf4-pr', 'trf4-sc']],
  ['TRF5', numero('4', '05', '0000'), ['trf5-2g', 'trf5-1g']],
  ['TJAP', numero('8', '03'), []],
  ['XX', '', []],
])('%s tries the pages for %s in this order: %j', (sigla, valor, ordem) =>
  expect(ordemConsultas({ sigla, valor }).map(({ id, sistema }) => id ?? sistema)).toEqual(ordem),
);

test('the system in which a lawsuit runs is tried first', () => {
  // No number is passed, so the known system is the only thing that can change the order; "Outros"
  // matches no page and gives the same order as "eproc".
  const ordem = (sistemaConhecido: string) =>
    ordemConsultas({ sigla: 'TJSP', sistemaConhecido }).map(({ sistema }) => sistema);
  expect([ordem('SAJ'), ordem('eproc'), ordem('Outros')]).toEqual([
    ['esaj', 'eproc'],
    ['eproc', 'esaj'],
    ['eproc', 'esaj'],
  ]);
});

test('e-SAJ opens with the search in its address', () => {
  // The number goes in as bare digits and must come back punctuated, which the split into address
  // fields below also shows.
  const destino = enderecoConsulta({ sigla: 'TJSP', valor: '00012340020248260100' });
  expect(destino).toMatchObject({ sistema: 'esaj', preenchidoNaUrl: true, valor: '0001234-00.2024.8.26.0100' });
  expect(destino.alternativas.map(({ sistema }) => sistema)).toEqual(['eproc']);
  const campos = new URL(destino.url).searchParams;
  // The number is spread over two fields: its first 13 digits, punctuated, and its last four. The
  // branch and court digits between them, 8.26, appear in neither.
  expect(Object.fromEntries(campos)).toMatchObject({
    cbPesquisa: 'NUMPROC',
    numeroDigitoAnoUnificado: '0001234-00.2024',
    foroNumeroUnificado: '0100',
  });

  // Cuts the raw address instead of reading searchParams, which would decode it and hide whether a
  // space was written as %20 and "&" as %26. An unescaped "&" in a name would end the parameter
  // early.
  const enderecoDe = (tipo: 'documento' | 'nome' | 'oab', valor: string) =>
    enderecoConsulta({ sigla: 'tjsp', tipo, valor }).url.split('&dadosConsulta.valorConsulta=')[1];
  expect(enderecoDe('oab', '123456 sp')).toBe('123456SP&cdForo=-1');
  expect(enderecoDe('documento', '529.982.247-25')).toBe('52998224725&cdForo=-1');
  expect(enderecoDe('nome', ' João  & Filhos ')).toBe('Jo%C3%A3o%20%26%20Filhos&cdForo=-1&chNmCompleto=true');
});

// The first two rows differ only in the origin: 0000 makes the address end in 2, any other in 1.
// The third shows the number stripped of its punctuation.
test.each([
  ['5', '02', '0001', 'https://pje.trt2.jus.br/consultaprocessual/detalhe-processo/0001234-00.2024.5.02.0001/1'],
  ['5', '02', '0000', 'https://pje.trt2.jus.br/consultaprocessual/detalhe-processo/0001234-00.2024.5.02.0000/2'],
  ['8', '11', '0001', 'https://consultaprocessual.tjmt.jus.br/consulta-retorno?numeroUnico=00012340020248110001'],
])('where a lawsuit has an address of its own, it opens there: %s %s %s', (j, tr, origem, url) => {
  const destino = enderecoConsulta({ sigla: '', valor: numero(j, tr, origem) });
  // The court's ordinary search page stays as the one alternative, for when the direct address
  // doesn't help.
  expect(destino).toMatchObject({ url, preenchidoNaUrl: true, alternativas: [{ url: destino.urlDaBusca }] });
});

test('the other systems open on their page, and what a court can’t search on the nearest one', () => {
  // The catalogue's first page opens here, although ordemConsultas puts the PJe page first for the
  // same court: the order of tries and the page opened for the user are separate choices.
  expect(enderecoConsulta({ sigla: 'TJPE', valor: numero('8', '17') })).toMatchObject({
    sistema: 'proprio',
    preenchidoNaUrl: false,
  });
  // The origin 0000 would favour the second instance, but a page asked for by its id wins.
  expect(enderecoConsulta({ sigla: 'TRF2', consultaId: 'trf2-es', valor: numero('4', '02', '0000') })).toMatchObject({
    consultaId: 'trf2-es',
    dica: 'Pesquise pelo campo indicado; o Vestorin tenta preencher o valor para você.',
  });
  // The only page of this court searches by number alone. It opens all the same, with a warning
  // placed before the page's own hint.
  expect(enderecoConsulta({ sigla: 'TRT2', tipo: 'nome', valor: 'Ana Souza' })).toMatchObject({
    sistema: 'pjejt',
    dica: expect.stringMatching(/^Este tipo de busca pode não estar disponível .* Digite o número do processo/),
    alternativas: [],
  });
  // A court without any query page falls back to its portal.
  expect(enderecoConsulta({ sigla: 'TJAP' })).toMatchObject({
    sistema: 'portal',
    rotulo: 'Portal do tribunal',
    url: 'https://www.tjap.jus.br/',
    dica: 'Abra a consulta processual no portal e pesquise.',
  });
  expect(() => enderecoConsulta({ sigla: 'XX', tipo: 'nome', valor: 'Ana Souza' })).toThrow('Tribunal não encontrado.');
});

const SO_UM = 'Pesquise por um só: o nome, o CPF ou CNPJ, a OAB com a UF ou o número do processo.';
// An empty message means that the value can be searched. Words of one letter don't count towards a
// full name, so "Ana B" fails and "Ana Bo" passes; a document is taken out before counting, which
// leaves "Ana 529.982.247-25" with a single word.
test.each([
  ['numero', '0001234-00.2024.8.26.010', 'Informe o número CNJ completo (20 dígitos).'],
  ['documento', '529.982.247-25', ''],
  ['documento', '111.111.111-11', 'CPF inválido (confira os dígitos).'],
  ['documento', '11.222.333/0001-81', ''],
  ['documento', '11.222.333/0001-80', 'CNPJ inválido (confira os dígitos).'],
  // Its digits alone are a valid CPF.
  ['documento', 'ABC20007000120', 'Informe um CPF (11 dígitos) ou CNPJ (14 dígitos).'],
  ['nome', 'Ana B', 'Informe o nome completo (nome e sobrenome).'],
  ['nome', 'Ana Bo', ''],
  ['nome', 'Ana 529.982.247-25', 'Informe o nome completo (nome e sobrenome).'],
  ['nome', 'Ana Souza, CPF 529.982.247-25', SO_UM],
  ['nome', 'Apelação Cível nº 0001234-00.2024.8.26.0100', SO_UM],
  ['documento', 'CPF 529.982.247-25', ''],
  ['oab', '123456', 'Informe a OAB no formato 123456/UF.'],
  ['oab', '123456 - sp', ''],
  ['legislacao', 'x', 'Tipo de busca inválido.'],
])('%s "%s": "%s"', (tipo, valor, mensagem) => expect(validarBusca(tipo, valor)).toBe(mensagem));

// Formatting never rejects: "1.234" fits neither the CPF nor the CNPJ pattern and stays as bare
// digits, and a registration without its state stays as typed. "as const" keeps the first column
// as literal types, which formatarValor demands and validarBusca, taking any string, doesn't.
test.each([
  ['documento', '11222333000181', '11.222.333/0001-81'],
  ['documento', '1.234', '1234'],
  ['oab', '123456', '123456'],
  ['oab', 'OAB/SP 123.456', '123456/SP'],
  ['oab', '123456sp', '123456/SP'],
  ['numero', ' 123-4 ', '123-4'],
  ['nome', '“José da  Silva 529.982.247-25”;', 'José da Silva'],
] as const)('%s %s is written %s', (tipo, valor, escrito) => expect(formatarValor(tipo, valor)).toBe(escrito));
