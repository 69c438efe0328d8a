/*
 * Prints a small page to PDF and reads the result back with pdftotext and pdfinfo, while a local
 * server notes whether the page asked for its image. A second printer, given a browser that cannot
 * start, must fail with a readable message.
 */
import { execFileSync } from 'node:child_process';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test } from 'vitest';
import { criarImpressora } from '../src/platform/impressao.js';

const ler = (programa: string, argumentos: string[], pdf: Buffer) =>
  execFileSync(programa, argumentos, { input: pdf, encoding: 'utf8' });

test('a page is printed with its own size and margins’ texts, and neither runs scripts nor fetches anything', async () => {
  const pedidos: unknown[] = [];
  const servidor = createServer((pedido, resposta) => {
    pedidos.push(pedido.url);
    resposta.end();
  });
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));
  try {
    const pdf = await criarImpressora()({
      html: `<!doctype html><style>@page { size: A4 landscape; margin: 16mm }</style>
        <img src="http://127.0.0.1:${(servidor.address() as AddressInfo).port}/espia.png">
        <script>document.write('escrito por um script')</script>
        <p>Petição nº 7</p><p style="break-before: page">Segunda folha</p>`,
      rodape:
        '<p style="font-size: 8px">Página <span class="pageNumber"></span> de <span class="totalPages"></span></p>',
    });
    // pdftotext ends each page with a form feed, so two pages split into three pieces, the last
    // one empty.
    const folhas = ler('pdftotext', ['-layout', '-', '-'], pdf).split('\f');
    expect(folhas.map((folha) => folha.trim().split(/\n+/))).toEqual([
      ['Petição nº 7', 'Página 1 de 2'],
      ['Segunda folha', 'Página 2 de 2'],
      [''],
    ]);
    // The width exceeds the height: A4 lying on its side, as the page's own style asks.
    expect(ler('pdfinfo', ['-'], pdf)).toMatch(/Page size: +841\.92 x 594\.96 pts \(A4\)/);
    expect(pedidos).toEqual([]);
  } finally {
    servidor.close();
  }
  // /bin/false exits at once with a failure, so no browser ever answers.
  const quebrado = criarImpressora({ ...process.env, VESTORIN_NAVEGADOR: '/bin/false' });
  await expect(quebrado({ html: '' })).rejects.toThrow('Não foi possível gerar o PDF.');
});
