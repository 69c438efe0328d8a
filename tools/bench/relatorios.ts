/*
 * Times the two file formats of a report: a spreadsheet against only compressing its sheet, and a
 * PDF against the browser printing the same page alone. Each reference starts from the output of
 * our own code, the sheet taken out of a finished spreadsheet and the HTML made by paraImprimir,
 * so both sides handle the same text. Files for the browser live in a temporary folder that is
 * removed at the end.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deflateRawSync } from 'node:zlib';
import { paraImprimir, xlsx } from '../../src/agenda-finance/relatorios/formatos.js';
import { normalizar, type Tabela } from '../../src/agenda-finance/relatorios/tabela.js';
import { zipEntries } from '../../src/formats/zip.js';
import { criarImpressora } from '../../src/platform/impressao.js';
import { localizarNavegador } from '../../src/platform/localizar-navegador.js';
import { comparar, type Medida } from './medida.js';

/**
 * The cells differ from one another and hold accents, a dash and an ampersand, which has to be
 * escaped in XML and HTML.
 */
const criarTabela = (linhas: number): Tabela =>
  normalizar({
    titulo: 'Receitas, despesas e honorários',
    cabecalhos: Array.from({ length: 10 }, (_, coluna) => `Coluna ${coluna + 1}`),
    linhas: Array.from({ length: linhas }, (_, linha) =>
      Array.from({ length: 10 }, (_, coluna) => `Honorários ${linha}/${coluna} — Souza & Cia.`),
    ),
  });

/** The browser prints the same page by itself, from a file. */
function soNavegador(pasta: string): void {
  // The browser gets a profile inside the temporary folder, apart from that of the person running
  // it.
  const argumentos = ['--headless', '--disable-pdf-tagging', `--user-data-dir=${join(pasta, 'perfil')}`];
  // Chromium refuses to run as root with its sandbox on. On Windows getuid does not exist, and the
  // optional call then skips this.
  if (process.getuid?.() === 0) argumentos.push('--no-sandbox');
  const destino = `--print-to-pdf=${join(pasta, 'relatorio.pdf')}`;
  // Blocks until the browser exits, so its start and end are part of the time; a failing exit code
  // throws and stops the benchmark.
  execFileSync(localizarNavegador(), [...argumentos, destino, join(pasta, 'relatorio.html')], { stdio: 'ignore' });
}

/** Reports as files. */
export async function medidas(): Promise<Medida[]> {
  const grande = criarTabela(12_000);
  // Raw deflate is the compression used inside a zip file, so this sheet is the right input for
  // the reference.
  const folha = zipEntries(xlsx(grande)).get('xl/worksheets/sheet1.xml')!;
  const planilha = await comparar(
    () => xlsx(grande),
    () => deflateRawSync(folha),
    5,
  );
  const pasta = mkdtempSync(join(tmpdir(), 'vestorin-bench-'));
  try {
    const impressao = paraImprimir(criarTabela(3000));
    // Must be on disk before the comparison, because soNavegador opens it by this name.
    writeFileSync(join(pasta, 'relatorio.html'), impressao.html);
    const imprimirPdf = criarImpressora();
    const pdf = await comparar(
      () => imprimirPdf(impressao),
      () => soNavegador(pasta),
      3,
    );
    return [
      { nome: 'Planilha de 12.000 linhas e 10 colunas (só comprimir o mesmo texto)', ...planilha, limite: 5 },
      { nome: 'PDF de 3.000 linhas e 10 colunas (o navegador sozinho)', ...pdf, limite: 1.2 },
    ];
  } finally {
    // Runs also when printing fails, and takes the browser profile and the PDF with it.
    rmSync(pasta, { recursive: true });
  }
}
