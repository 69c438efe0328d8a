/*
 * Gives a normalised table its two shapes: the bytes of a workbook, and an HTML page with a footer
 * that is later printed as a PDF. Both put the title and the situation above the headings and
 * rows. The workbook writer gets the cells as they are, while the printed page turns each one into
 * text first.
 */
import { escaparXml } from '../../formats/escapar-xml.js';
import { escreverXlsx } from '../../formats/escrever-xlsx.js';
import { type Celula, escreverCelula } from '../../shared/agenda-finance/relatorios.js';
import type { Impressao } from '../../shared/sistema.js';
import type { Tabela } from './tabela.js';

export const xlsx = ({ titulo, situacao, cabecalhos, linhas }: Tabela): Buffer =>
  escreverXlsx({ aba: 'Relatorio', acima: [titulo, situacao], cabecalhos, linhas });

/**
 * The fixed layout shares the width out evenly among the columns, and long words break inside
 * their cell, so a wide table stays on the page.
 */
const ESTILO = `
  @page { size: A4 landscape; margin: 16mm }
  body { margin: 0; font: 10pt Arial, sans-serif; color: #15233b }
  h1 { margin: 0; font-size: 19pt; color: #173a63; overflow-wrap: anywhere }
  table { width: 100%; margin: 12pt 0; border-collapse: collapse; table-layout: fixed; font-size: 8pt }
  th, td { padding: 4pt; border: 0.5pt solid #b9c3d3; text-align: left; vertical-align: top; overflow-wrap: anywhere }
  th { background: #173a63; color: #fff }
  tr { break-inside: avoid }
  tbody tr:nth-child(even) { background: #f4f6fa }
  .n { text-align: right }`;

function escreverLinha(celulas: readonly Celula[], tipo = 'td'): string {
  const escritas = celulas.map((celula) => {
    // Cells that aren't plain text are aligned to the right through the class n in ESTILO.
    const classe = typeof celula === 'string' ? '' : ' class="n"';
    // The cell is written out first and escaped after, so markup inside a report shows as text.
    return `<${tipo}${classe}>${escaparXml(escreverCelula(celula))}</${tipo}>`;
  });
  return `<tr>${escritas.join('')}</tr>`;
}

/** The document that is printed as a PDF; its headings appear again on each page. */
export function paraImprimir({ titulo, situacao, cabecalhos, linhas }: Tabela, agora = new Date()): Impressao {
  const corpo = linhas.map((linha) => escreverLinha(linha)).join('');
  // The footer's pageNumber and totalPages are class names that Chromium fills in when it prints.
  return {
    html: `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>${escaparXml(titulo)}</title><style>${ESTILO}</style>
<h1>${escaparXml(titulo)}</h1>
<p>${escaparXml(situacao)} · Emitido em ${agora.toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' })}</p>
<table><thead>${escreverLinha(cabecalhos, 'th')}</thead><tbody>${corpo}</tbody></table></html>`,
    rodape: `<p style="width: 100%; margin: 0 16mm; font: 7pt Arial, sans-serif; text-align: right">Página <span class="pageNumber"></span> de <span class="totalPages"></span></p>`,
    semMarcas: true,
  };
}
