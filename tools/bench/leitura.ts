/*
 * Times two readers of court pages, one for e-SAJ and one generic, against parse5 parsing the same
 * HTML. The pages are generated in two sizes from repeated table rows and blocks of script, so
 * that size and content are the same at every run. The measuring is done in medir, while medidas,
 * the name the other benches export too, goes through medirSemTradutor.
 */
import { capturaDeHtml } from '../../src/consultation/leitura/captura.js';
import { interpretar as noEsaj } from '../../src/consultation/leitura/leitor-esaj.js';
import { interpretar } from '../../src/consultation/leitura/leitor-generico.js';
import { identificar } from '../../src/research/situacao/situacao.js';
import { comparar, type Medida } from './medida.js';
import { medirSemTradutor } from './sem-tradutor.js';

const NUMERO = '1000111-22.2024.8.26.0100';

/** A movement as courts write it: far more markup and white space than text. */
const linha = (ordem: number) => {
  const link = (conteudo: string) => `
            <a class="documento"
               id="documento-${ordem}"
               title="Visualizar o documento em inteiro teor"
               href="#autos"
               target="_blank"
               onclick="javascript:abrirDocumento(event, this, 'PROCESSO0000', ${ordem}, '#autos')">
                ${conteudo}
            </a>`;
  // Days run from 1 to 28 and then start over, so they are valid in March: ordem 30 gives 30 % 28
  // + 1 = 3, written 03/03/2024. Many rows therefore share a date.
  return `
    <tr class="${ordem % 2 ? 'fundoClaro' : 'fundoEscuro'} movimentacao" style="">
        <td class="dataMovimentacao" width="120" style="vertical-align: top">
            ${String((ordem % 28) + 1).padStart(2, '0')}/03/2024
        </td>
        <td width="20" valign="top" aria-hidden="true">${link('<img width="16" height="16" border="0" src="/doc.png" />')}
        </td>
        <td class="descricaoMovimentacao" style="vertical-align: top; padding-bottom: 5px">${link('Certid&atilde;o expedida')}
            <br />
            <span style="font-style: italic;">
                Processo digital, certid&atilde;o ${ordem}
            </span>
        </td>
    </tr>`;
};
/** A fifth of such a page is scripts. */
const SCRIPT = `<script>${"if (a < b && c['x'] > 1) { jQuery('#parte').show(); } // mostra\n".repeat(600)}</script>`;
/**
 * tamanho is the goal for the rows alone, and the scripts come on top. A script block has about
 * 38,400 characters and is repeated once for each started 200,000: 144,000 gets one and ends near
 * 180 kB, 3,200,000 gets 16 and ends near 4 MB. The script contains < and &&, which a parser must
 * not take for markup.
 */
const pagina = (tamanho: number) => {
  const linhas = Array.from({ length: Math.ceil(tamanho / linha(0).length) }, (_, ordem) => linha(ordem));
  return `<html><head>${SCRIPT.repeat(Math.ceil(tamanho / 200_000))}</head>
    <body><b id="numeroProcesso">${NUMERO}</b><div id="classeProcesso">Comum</div>
    <h2>Partes do processo</h2><table id="tableTodasPartes"><tr><td>Reqte</td><td>Ana Prado</td></tr></table>
    <h2>Movimentações</h2><table><tr><th>Data</th><th>Movimento</th></tr>
    <tbody id="tabelaTodasMovimentacoes">${linhas.join('')}</tbody></table></body></html>`;
};

/** Reading a court's page takes no longer than a browser's parser needs for the markup alone. */
export async function medir(): Promise<Medida[]> {
  const { parse } = await import('parse5');
  const medidas: Medida[] = [];
  for (const [tamanho, nome, vezes] of [
    [144_000, '180 kB', 99],
    [3_200_000, '4 MB', 15],
  ] as const) {
    // Built once for each size, so both readers and parse5 work on the same string.
    const html = pagina(tamanho);
    for (const [sistema, ler] of Object.entries({ 'e-SAJ': noEsaj, 'outro sistema': interpretar })) {
      // The capture is made inside the timed function, so its cost counts as part of reading.
      const tempos = await comparar(
        () => ler(NUMERO, capturaDeHtml(html), { identificar }),
        () => parse(html),
        vezes,
      );
      medidas.push({ nome: `ler uma página de tribunal de ${nome} (${sistema})`, ...tempos, limite: 1 });
    }
  }
  return medidas;
}

export const medidas = (): Promise<Medida[]> => medirSemTradutor('leitura');
