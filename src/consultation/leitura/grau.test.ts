/*
 * Checks when a lawsuit's screen is marked as second degree, by its address or by fields that only
 * an e-SAJ appeal has. Each case goes through lerProcesso, so the choice of reader is exercised
 * together with the mark.
 */
import { expect, test } from 'vitest';
import { capturaDeHtml } from './captura.js';
import { lerProcesso } from './escolher-leitor.js';

const NUMERO = '1000111-22.2024.8.26.0100';
const generica = `<p>Processo: ${NUMERO}</p><h2>Movimentações</h2><p>01/02/2027 Conclusos</p>`;
/**
 * The numeroProcesso element is enough for lerProcesso to take the e-SAJ reader, as no system is
 * named here. Only the inserted field differs between the cases.
 */
const esaj = (campos: string) => `<span id="numeroProcesso">${NUMERO}</span><span id="classeProcesso">Apelação</span>
  ${campos}<table id="tabelaTodasMovimentacoes"><tr><td>01/02/2027</td><td>Conclusos</td></tr></table>`;
/**
 * A result row that tells just the latest movement, instead of a page with a list of them.
 */
const resumo = `<table><tr><th>Processo</th><th>Última movimentação</th></tr>
  <tr><td>${NUMERO}</td><td>Conclusos (01/02/2027)</td></tr></table>`;

// Near misses stand among the cases: "pje.trf5" is a bare regional host and gives G2, but
// "pje1g.trf5" and "pje.tjma" don't. For trt2 the last step of the path decides, /2 against /1.
// Where nothing matches, the field is absent instead of naming the first degree.
test.each([
  ['https://pje2g-consultapublica.trf1.jus.br/consultapublica/ConsultaPublica/listView.seam', generica, 'G2'],
  ['https://pje2g-consultapublica.trf1.jus.br/consultapublica/ConsultaPublica/listView.seam', resumo, 'G2'],
  ['https://pje.trf5.jus.br/pjeconsulta/ConsultaPublica/listView.seam', generica, 'G2'],
  ['https://eproc.trf2.jus.br/eproc/externo_controlador.php', generica, 'G2'],
  ['https://eproc.trf4.jus.br/eproc2trf4/externo_controlador.php', generica, 'G2'],
  ['https://pje.tjpe.jus.br/2g/ConsultaPublica/listView.seam', generica, 'G2'],
  ['https://pje.trt2.jus.br/consultaprocessual/detalhe-processo/1000111-22.2024.5.02.0001/2', generica, 'G2'],
  ['https://esaj.tjsp.jus.br/cposg/show.do', esaj('<span id="relatorProcesso">Ana Prado</span>'), 'G2'],
  // A robot reads pages without an address.
  ['', esaj('<span id="orgaoJulgadorProcesso">5ª Câmara</span>'), 'G2'],
  ['https://esaj.tjsp.jus.br/cpopg/show.do', esaj('<span id="varaProcesso">3ª Vara</span>'), undefined],
  ['https://pje1g-consultapublica.trf1.jus.br/consultapublica/ConsultaPublica/listView.seam', resumo, undefined],
  ['https://pje1g.trf5.jus.br/pjeconsulta/ConsultaPublica/listView.seam', generica, undefined],
  ['https://eproc.jfrj.jus.br/eproc/externo_controlador.php', generica, undefined],
  ['https://eproc1g.trf6.jus.br/eproc/externo_controlador.php', generica, undefined],
  ['https://pje.tjma.jus.br/pje/ConsultaPublica/listView.seam', generica, undefined],
  ['https://pje.trt2.jus.br/consultaprocessual/detalhe-processo/1000111-22.2024.5.02.0002/1', generica, undefined],
])('%s shows acts of the instance that it names', (url, html, grau) => {
  const { itens } = lerProcesso(NUMERO, capturaDeHtml(html, { url }), { identificar: () => null });
  expect(itens[0]?.grau).toBe(grau);
});
