import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { descendentes, lerXml, textoXml } from '../../formats/arvore-xml.js';
import { zipEntries } from '../../formats/zip.js';
import { atendentesDeRelatorios } from './atendentes.js';
import { normalizar } from './tabela.js';

const pedido = { janela: 'a janela' };
const tabela = (colunas: number, linhas: number, celula: unknown = 'x') => ({
  cabecalhos: Array.from({ length: colunas }, (_, indice) => `Coluna ${indice + 1}`),
  linhas: Array.from({ length: linhas }, () => Array.from({ length: colunas }, () => celula)),
});

/** Exports to a file of its own; what is printed stays HTML. */
async function exportar(entrada: unknown, formato: string) {
  // A new folder for each call keeps one export from reading another's file.
  const arquivo = join(novaPasta(), 'relatorio');
  const dialogos: unknown[] = [];
  const { exportarRelatorio } = atendentesDeRelatorios({
    dialogos: {
      abrir: async () => undefined,
      salvar: async (opcoes) => {
        // Keeps the options of the dialog so that a test can check what the user would be asked.
        dialogos.push(opcoes);
        return arquivo;
      },
    },
    imprimirPdf: async ({ html }) => Buffer.from(html),
  });
  expect(await exportarRelatorio(pedido, entrada, formato)).toEqual({ salvo: true });
  return { bytes: readFileSync(arquivo), dialogos };
}

/** The sheet's cells by their references, figures with the format that they are shown in, and where its filter lies. */
function lerFolha(bytes: Buffer) {
  const parte = (nome: string) => lerXml(zipEntries(bytes).get(nome)!.toString());
  const [folha, estilos] = [parte('xl/worksheets/sheet1.xml'), parte('xl/styles.xml')];
  // Holds the formats that the workbook defines for itself; a style that uses another one reads as
  // '' below.
  const formatos = new Map(
    [...descendentes(estilos, 'numFmt')].map(({ atributos }) => [atributos.numFmtId, atributos.formatCode]),
  );
  // Limited to cellXfs, because a cell's s attribute is a position in that list and styles.xml can
  // hold xf elements elsewhere too.
  const [daCelula] = descendentes(estilos, 'cellXfs');
  const doEstilo = [...descendentes(daCelula!, 'xf')].map(({ atributos }) => formatos.get(atributos.numFmtId) ?? '');
  const celulas = [...descendentes(folha, 'c')].map((celula) => {
    const { r, s, t } = celula.atributos;
    // A cell with a type attribute is read as text; without one it is a number, paired with the
    // format of its style.
    return [r, t ? textoXml(celula) : [Number(textoXml(celula)), doEstilo[Number(s)]]];
  });
  const [filtro] = descendentes(folha, 'autoFilter');
  return { celulas: Object.fromEntries(celulas), filtro: filtro?.atributos.ref };
}

/**
 * Covers the awkward cells: quotes and markup, a control character that XML can't hold, text that
 * looks like a formula, and an empty day, percentage and cell.
 */
const FIGURAS = {
  titulo: 'Receitas & despesas',
  periodo: 'Desde 01/03/2025',
  cabecalhos: ['Cliente', 'Valor', 'Em', 'Parte', 'Tempo'],
  linhas: [
    ['"Souza" <d\'Ávila>\v', { reais: 2150.37 }, { dia: '2025-03-07' }, { porcento: 12.5 }, { segundos: 5400 }],
    ['=1+1', 12, { dia: '' }, { porcento: null }, undefined],
  ],
};

test('a report becomes a workbook that can be added up and sorted', async () => {
  const { bytes, dialogos } = await exportar(FIGURAS, 'xlsx');
  // Figures are stored as numbers: 7 March 2025 is day 45723, 12.5% is 0.125, and 5400 seconds are
  // 5400 / 86400 = 0.0625 of a day. '=1+1' stays text, and the empty cells of row 6 are missing
  // from the sheet.
  expect(lerFolha(bytes)).toEqual({
    celulas: {
      A1: 'Receitas & despesas',
      A2: 'Período: Desde 01/03/2025',
      A4: 'Cliente',
      B4: 'Valor',
      C4: 'Em',
      D4: 'Parte',
      E4: 'Tempo',
      A5: '"Souza" <d\'Ávila>',
      B5: [2150.37, expect.stringContaining('R$')],
      C5: [45_723, 'dd/mm/yyyy'],
      D5: [0.125, '0.00%'],
      E5: [0.0625, '[h]:mm:ss'],
      A6: '=1+1',
      B6: [12, ''],
    },
    filtro: 'A4:E6',
  });
  expect(dialogos).toEqual([
    {
      janela: 'a janela',
      titulo: 'Exportar relatório',
      nome: 'Vestorin-Relatorio.xlsx',
      filtro: { nome: 'Excel', extensoes: ['xlsx'] },
    },
  ]);
  // The widest report allowed, with no rows: column 35 is AI, as 26 + 9, and the filter covers the
  // headings alone.
  const vazio = lerFolha((await exportar(tabela(35, 0), 'xlsx')).bytes);
  expect(vazio).toMatchObject({
    celulas: { A1: 'Relatório Vestorin', A2: 'Período: Todo o período', Z4: 'Coluna 26', AI4: 'Coluna 35' },
    filtro: 'A4:AI4',
  });
});

test('what is printed says the same, and markup in it stays text', async () => {
  const { bytes } = await exportar({ ...tabela(1, 1, '<b>José</b> & filhos'), periodo: 'Março' }, 'pdf');
  expect(bytes.toString()).toContain('<td>&lt;b&gt;José&lt;/b&gt; &amp; filhos</td>');
  expect(bytes.toString()).toMatch(/Período: Março · Emitido em \d\d\/\d\d\/\d{4}, \d\d:\d\d/);
  // A situacao given in the report takes the place of the line made from periodo.
  const figuras = await exportar({ ...FIGURAS, situacao: 'Situação em 07/03/2025' }, 'pdf');
  // Tags become spaces and runs of white space become one, so the row reads as a line of text; \s
  // also matches a no-break space.
  const texto = figuras.bytes
    .toString()
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ');
  expect(texto).toContain('R$ 2.150,37 07/03/2025 12,5% 01:30:00');
  expect(texto).toContain('Situação em 07/03/2025 · Emitido');
});

test.each([
  ['nothing', undefined, 'O relatório é grande demais para um arquivo'],
  ['no column', tabela(0, 1), 'O relatório é grande demais para um arquivo'],
  ['36 columns', tabela(36, 1), 'O relatório é grande demais para um arquivo'],
  ['12,001 rows', tabela(1, 12_001), 'Um arquivo leva até 12.000 linhas, e o relatório tem 12.001'],
  [
    'a row that is too short',
    { ...tabela(2, 1), linhas: [['só uma']] },
    'O relatório tem uma linha que não pode ser escrita',
  ],
  [
    'a cell that no spreadsheet holds',
    tabela(1, 1, 'x'.repeat(32_768)),
    'Um texto do relatório é longo demais para o Excel',
  ],
])('a report with %s is refused before anybody is asked for a file', async (_nome, entrada, recusa) => {
  // If the dialog were opened, the error would be 'perguntou' and the expected refusal wouldn't
  // match.
  const { exportarRelatorio } = atendentesDeRelatorios({
    dialogos: { abrir: async () => undefined, salvar: () => Promise.reject(new Error('perguntou')) },
    imprimirPdf: async () => Buffer.alloc(0),
  });
  await expect(exportarRelatorio(pedido, entrada, 'xlsx')).rejects.toThrow(recusa);
});

test('the largest report is accepted; long titles are cut, and a closed dialog is an answer', async () => {
  // 12,000 rows is the last size accepted, one below the 12,001 refused above.
  const entrada = { ...tabela(1, 12_000, 'x'.repeat(100)), titulo: 't'.repeat(200), cabecalhos: ['c'.repeat(250)] };
  const { titulo, cabecalhos, linhas } = normalizar(entrada);
  // The title is cut from 200 characters to 150 and the heading from 250 to 200, while the rows
  // all stay.
  expect([titulo.length, cabecalhos[0]?.length, linhas.length]).toEqual([150, 200, 12_000]);
  const { exportarRelatorio } = atendentesDeRelatorios({
    dialogos: { abrir: async () => undefined, salvar: async () => undefined },
    // Printing would fail the test, which shows that nothing is generated once the dialog is
    // closed.
    imprimirPdf: () => Promise.reject(new Error('imprimiu')),
  });
  expect(await exportarRelatorio(pedido, entrada, 'pdf')).toEqual({ cancelado: true });
  // The dialog here answers as closed, so getting the error and not cancelado shows that the
  // format is checked first.
  await expect(exportarRelatorio(pedido, entrada, 'doc')).rejects.toThrow('Escolha Excel ou PDF');
});
