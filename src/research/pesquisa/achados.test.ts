/*
 * Checks how findings about one lawsuit, from several sources, merge into a single record. Each
 * test passes findings that share a number to consolidarProcessos and reads a field or two of the
 * record: the date of the statistics, the time of the last reading at the court, and the class and
 * court, which must not depend on the order of the findings.
 */
import { expect, test } from 'vitest';
import type { ItemPesquisa } from '../../shared/research/pesquisa.js';
import { consolidarProcessos } from './achados.js';

const item = (fonte: string, mais: Partial<ItemPesquisa> = {}): ItemPesquisa => ({
  tipo: 'processo',
  numero: '00012347220248190001',
  fonte,
  ...mais,
});

test('the statistics are as recent as the newest of the lawsuit’s instances', () => {
  // The newest comes first, so a merge that just kept the last date would give 2021-03-01.
  const [processo] = consolidarProcessos([
    item('DataJud/CNJ', { data: '2026-12-10' }),
    item('DataJud/CNJ', { data: '2021-03-01' }),
  ]);
  expect(processo?.estatisticaDe).toBe('2026-12-10');
});

test('what the court shows the lawyer’s own access is a reading there, unless it is the head alone', () => {
  const [copia, hoje] = ['2026-12-01T12:00:00.000Z', '2027-01-02T12:00:00.000Z'];
  const lidoEm = (movimentos: ItemPesquisa['movimentos']) =>
    consolidarProcessos([
      item('Banco interno Vestorin', { doBanco: true, conferidoNoTribunalEm: copia }),
      item('Tribunal — acesso do advogado (MNI)', { movimentos, consultadoEm: hoje }),
    ])[0]?.conferidoNoTribunalEm;
  // With a movement, hoje replaces the time of the stored copy; with an empty list, the copy's
  // time stays.
  expect([lidoEm([{ data: '2026-12-30', nome: 'Conclusão' }]), lidoEm([])]).toEqual([hoje, copia]);
});

test.each([
  ['00012347220248190001', 'Procedimento Comum Cível', '2ª Vara Cível'],
  ['00012347220248190000', 'Agravo de Instrumento', '5ª Câmara de Direito Privado'],
])(
  'of a lawsuit on appeal, %s is told by the instance of its number, whatever comes first',
  (numero, classe, orgao) => {
    const deCima = { numero, classe: 'Agravo de Instrumento', orgao: '5ª Câmara de Direito Privado' };
    const deBaixo = { numero, classe: 'Procedimento Comum Cível', orgao: '2ª Vara Cível' };
    // In the third pair the appeal comes from the court's own page, which goes before other
    // sources; the instance of the number must still decide.
    const capas = [
      [item('DataJud/CNJ', { ...deCima, grau: 'G2' }), item('DataJud/CNJ', { ...deBaixo, grau: 'G1' })],
      [item('DJEN/CNJ', { ...deCima, tipo: 'publicacao' }), item('DJEN/CNJ', { ...deBaixo, tipo: 'publicacao' })],
      [item('TJRJ', { ...deCima, oficial: true, grau: 'G2' }), item('DataJud/CNJ', { ...deBaixo, grau: 'G1' })],
    ];
    for (const itens of capas) {
      expect(consolidarProcessos(itens)).toMatchObject([{ classe, orgao }]);
      expect(consolidarProcessos(itens.toReversed())).toMatchObject([{ classe, orgao }]);
    }
  },
);

test('a line of a court’s list is the class only of a lawsuit of which nobody else tells it', () => {
  const linha = 'Comum · Ana · 12/03/2024';
  const daLista = item('TJSP — consulta pública', { oficial: true, classe: linha, descricao: linha, movimentos: [] });
  const classeDe = (...itens: ItemPesquisa[]) => consolidarProcessos(itens)[0]?.classe;
  const estatistica = item('DataJud/CNJ', { classe: 'Procedimento Comum Cível' });
  // The line is blanked before the class is chosen, so the statistics win in either order; alone,
  // it comes back as a last resort.
  expect([classeDe(daLista, estatistica), classeDe(estatistica, daLista), classeDe(daLista)]).toEqual([
    'Procedimento Comum Cível',
    'Procedimento Comum Cível',
    linha,
  ]);
});
