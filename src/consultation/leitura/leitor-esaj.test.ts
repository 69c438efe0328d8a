/*
 * Feeds small e-SAJ pages to interpretar and checks both what a reading holds and why a screen is
 * refused. The builders below make table rows and a whole page whose header, movements or ending a
 * test can replace, so each case changes just the part that it is about. Several expected numbers
 * come from the limits of the e-SAJ reader together with those applied when the reading is put
 * together.
 */
import { describe, expect, test } from 'vitest';
import { capturaDeHtml } from './captura.js';
import { interpretar } from './leitor-esaj.js';
import { SEM_MOVIMENTOS } from './resposta-da-leitura.js';

const NUMERO = '1000111-22.2024.8.26.0100';
const ler = (html: string, numero = NUMERO) => interpretar(numero, capturaDeHtml(html), { identificar: () => null });
/**
 * Hands back what was thrown, or undefined when the screen was read after all; the comparison with
 * a reason then fails instead of passing unnoticed.
 */
const recusa = (html: string, numero?: string) => {
  try {
    ler(html, numero);
  } catch (erro) {
    return erro;
  }
  return undefined;
};

/**
 * The line breaks and spaces around the date and the name belong to the case: the reading must
 * come out without them.
 */
const movimento = (data: string, nome: string, complemento = '') => `
  <tr class="containerMovimentacao"><td class="dataMovimentacao">
      ${data}
    </td><td><a href="#"><img src="doc.png"></a></td>
    <td class="descricaoMovimentacao"><a href="#">
      ${nome}</a><br/><span style="font-style: italic;">${complemento}</span></td></tr>`;
/**
 * The cell begins with the party's name, and each lawyer follows after a line break. The reader
 * depends on that order to tell them apart.
 */
const parte = (polo: string, nome: string, ...advogados: string[]) => `
  <tr><td class="label"><span class="tipoDeParticipacao">${polo}&nbsp;</span></td><td class="nomeParteEAdvogado">
    ${nome}${advogados.map((advogado) => `<br /><span>${advogado}</span>`).join('')}</td></tr>`;

/** Like the court's: the header stands before the body, whole lists are folded away behind short ones. */
const processo = (mudanca: { cabecalho?: string; fim?: string; movimentos?: string } = {}) => `<html><head></head>
  <div class="unj-entity-header">${
    mudanca.cabecalho ??
    `<span id="numeroProcesso" class="unj-larger-1">${NUMERO}</span> <span class="unj-tag" id="labelSituacaoProcesso">Extinto</span>
     <span class="unj-tag">Prioridade</span><div><span class="unj-label">Classe</span><div id="classeProcesso">Procedimento Comum</div></div>
     <span id="foroProcesso">Foro Central</span><span id="varaProcesso">3ª Vara Cível</span>`
  }</div><body><h2>Partes do processo</h2>
  <table id="tablePartesPrincipais">${parte('Reqte', 'Ana Prado')}</table>
  <table id="tableTodasPartes" style="display: none">
    ${parte('Reqte', 'Ana Prado (123.456.789-09)', 'Advogada:&nbsp Bia Reis', 'Advogado: Caio Lima', 'Advogada: Bia Reis')}
    ${parte('TerIntCer', 'Rocha &amp; Filhos Advogados')}</table>
  <h2>Movimentações</h2><table><thead><tr><th>Data</th><th></th><th>Movimento</th></tr></thead>
    <tbody id="tabelaUltimasMovimentacoes">${movimento('05/03/2024', 'Juntada')}</tbody>
    <tbody id="tabelaTodasMovimentacoes" style="display: none">${
      mudanca.movimentos ??
      movimento('05/03/2024', 'Juntada', 'CPF 123.456.789-09') +
        movimento('05/03/2024', 'Juntada', 'CPF 123.456.789-09') +
        movimento('31/02/2024', 'Dia que não existe') +
        movimento('01/02/2024', 'Distribuído')
    }</tbody></table>${mudanca.fim ?? ''}</body></html>`;

describe('an e-SAJ lawsuit', () => {
  // The folded list has four rows and the short one a single row, so three movements prove that
  // the folded one was read. The fourth row is dated 31/02, a day that the calendar lacks; it is
  // left out but still counted, hence "1 de 4". The two equal rows of 05/03 must both stay.
  test('is read from its whole lists, with equal movements apart and without documents', () => {
    const { itens, processos, avisos, detalhe } = ler(processo());
    expect(itens[0]).toMatchObject({
      numero: '10001112220248260100',
      classe: 'Procedimento Comum',
      orgao: 'Foro Central · 3ª Vara Cível',
      partes: ['Ana Prado ([documento removido]) (Requerente)', 'Rocha & Filhos Advogados (TerIntCer)'],
      etiquetas: ['Extinto', 'Prioridade'],
      quantidadeMovimentos: 3,
      leituraPorTexto: false,
    });
    expect(itens[0]?.movimentos).toEqual([
      { data: '2024-03-05', nome: 'Juntada', codigo: '', complemento: 'CPF [documento removido]' },
      { data: '2024-03-05', nome: 'Juntada', codigo: '', complemento: 'CPF [documento removido]' },
      { data: '2024-02-01', nome: 'Distribuído', codigo: '', complemento: '' },
    ]);
    // Bia Reis stands twice in the cell and is kept once, in the place where she first appears.
    expect(itens[0]?.detalhes).toMatchObject({ partes: [{ advogados: ['Bia Reis', 'Caio Lima'] }, { advogados: [] }] });
    expect(processos[0]?.ultimaMovimentacao?.data).toBe('2024-03-05');
    expect(avisos).toEqual(['Movimentações não lidas: 1 de 4. Veja-as na página do tribunal.']);
    expect(detalhe).toBe('Tela do processo lida no e-SAJ: 2 partes e 3 movimentações.');
  });

  test('says how many parties its page doesn’t show', () => {
    const partes = (quantas: number) =>
      Array.from({ length: quantas }, (_, ordem) => parte('Reqte', `Ana Prado ${ordem}`)).join('');
    // The extra table comes after the page's own table of the same id, and the first element with
    // an id wins. That is why the next line takes the id from the first one, which is recognised
    // by the style that follows it.
    const com = (quantas: number) => `${processo()}<table id="tableTodasPartes">${partes(quantas)}</table>`;
    const ler120 = ler(com(120).replace('id="tableTodasPartes" style', 'style'));
    // The reader passes on 80 of the 120 rows and reports 40 as left out. The notice says 60, so
    // 20 of those passed on are counted as unread too.
    expect(ler120.avisos).toContain('Partes não lidas: 60 de 120. Veja-as na página do tribunal.');
    expect(ler(processo()).avisos.join()).not.toContain('Partes não lidas');
  });

  test('lists its incidents without the titles of the table, or says that it has none', () => {
    const incidentes = (linhas: string) =>
      ler(processo({ fim: `<h2>Incidentes, ações incidentais, recursos</h2><table>${linhas}</table>` })).itens[0]
        ?.detalhes;
    // A row of titles and an empty row: neither may turn into an incident.
    const titulos = '<tr class="label"><th>Recebido em</th><th>Classe</th></tr><tr><td></td><td></td></tr>';
    const linha = (texto: string) =>
      `<tr><td>14/07/2025</td><td><a href="/show.do?processo.codigo=1">${texto}</a></td></tr>`;
    // A full lawsuit number moves from the description to its own field, and the brackets around
    // it go too. "00001" is no such number, so it stays in the description and numero is empty.
    expect(
      incidentes(
        titulos + linha('Cumprimento de sentença &nbsp;(0000333-44.2025.8.26.0100)') + linha('Agravo - 00001'),
      ),
    ).toMatchObject({
      recursos: [
        { data: '2025-07-14', descricao: 'Cumprimento de sentença', numero: '00003334420258260100' },
        { data: '2025-07-14', descricao: 'Agravo - 00001', numero: '' },
      ],
    });
    // The sentence stands in a table row of its own, so it must be skipped as an incident and
    // still set semRecursos.
    expect(incidentes('<tr><td>Não há incidentes vinculados a este processo.</td></tr>')).toMatchObject({
      recursos: [],
      semRecursos: true,
    });
  });

  // Only the header is replaced; parties and movements stay. The appeal's section and chamber fill
  // the places of forum and court. The incident has no numeroProcesso element, so its number comes
  // from the title, and the other lawsuit's number in the link must not be taken for it.
  test.each([
    [
      'an appeal',
      `<span id="numeroProcesso">${NUMERO}</span><div id="classeProcesso">Apelação Cível</div><div id="secaoProcesso">Direito Privado</div>
       <div id="orgaoJulgadorProcesso">9ª Câmara</div><div id="relatorProcesso">Davi Nunes</div><span id="situacaoProcesso">Encerrado</span>`,
      { classe: 'Apelação Cível', orgao: 'Direito Privado · 9ª Câmara', etiquetas: ['Encerrado'] },
    ],
    [
      'an incident, whose class and number are its title',
      `<span class="unj-larger">Cumprimento de sentença&nbsp;(${NUMERO})</span><a href="/x">1000999-88.2020.8.26.0100</a>`,
      { classe: 'Cumprimento de sentença' },
    ],
  ])('%s has fields of its own', (_nome, cabecalho, esperado) => {
    expect(ler(processo({ cabecalho })).itens[0]).toMatchObject(esperado);
  });

  test('is read from what it shows when the court renames its elements', () => {
    // The order matters: only once its id is gone does the folded body begin with "<tbody" and its
    // style, which the second pattern looks for. What remains is the short list, hence one
    // movement, and the class has to be found by its printed label.
    const html = processo()
      .replaceAll(/id="(?!numeroProcesso)\w+"/g, '')
      .replaceAll(/<tbody +style.*?<\/tbody>/gs, '');
    expect(ler(html).itens[0]).toMatchObject({
      classe: 'Procedimento Comum',
      leituraPorTexto: true,
      quantidadeMovimentos: 1,
    });
  });

  // Three numbers meet here. Of 650 rows the reader takes 600, which is the quantity stated; the
  // item carries 400 of them, and the notice counts 650 − 400 = 250 as unread. Rows are taken from
  // the top, so "Ato 0" is the latest.
  test('keeps the newest of more movements than it can, and says how many are left', () => {
    const movimentos = Array.from({ length: 650 }, (_, ordem) => movimento('05/03/2024', `Ato ${ordem}`)).join('');
    const { itens, avisos } = ler(processo({ movimentos }));
    expect(itens[0]).toMatchObject({ quantidadeMovimentos: 600, ultimoMovimento: { nome: 'Ato 0' } });
    expect(itens[0]?.movimentos).toHaveLength(400);
    expect(avisos[0]).toContain('não lidas: 250 de 650');
  });

  test('says when it has no movement', () => {
    // An empty whole list makes the reader fall back on the short one, so the date of its single
    // row is removed as well; a row without a date gives no movement.
    const vazio = ler(processo({ movimentos: '' }).replace('05/03/2024', ''));
    expect(vazio).toMatchObject({ avisos: ['Nenhuma movimentação foi lida.'], incompleta: true, ...SEM_MOVIMENTOS });
    // A complete reading must not have these keys at all, not even with a false value.
    expect(ler(processo())).toSatisfy((leitura: object) => !('incompleta' in leitura || 'falta' in leitura));
  });
});

/**
 * A search form appears in many of the cases below, since courts show it beside their answers; it
 * may be the reason only when nothing more telling is on the screen.
 */
const formulario = '<form><input name="numeroDigitoAnoUnificado"><input type="submit" value="Consultar"></form>';
// Cases without a number use NUMERO, because undefined brings in the default of ler. Several
// screens carry two signs and fix which one wins: "nothing found" over the verification box, a
// list over the form beside it, and the form over a notice of maintenance on another day. A
// password field inside a hidden form doesn't mean secrecy. The last screen names the right
// lawsuit but shows no class, party or movement, so it isn't a reading.
test.each([
  ['numero', processo(), '123'],
  ['vazia', ' ', NUMERO],
  ['outro_processo', processo(), '1000999-88.2020.8.26.0100'],
  [
    'nao_encontrado',
    `<li>Não existem informações disponíveis para os parâmetros.</li>${formulario}<div class="g-recaptcha"></div>`,
  ],
  ['captcha', `${formulario}<div class="g-recaptcha"></div>`],
  ['sigilo', `${formulario}<input type="password" id="senhaProcesso">`],
  ['lista', `${formulario}<li><a class="linkProcesso" href="a">${NUMERO}</a> 01/02/2024 - 3ª Câmara</li>`],
  [
    'lista',
    `<input type="radio" name="processoSelecionado"><em>${NUMERO}</em><em>01/09/2016</em><b>Apelação</b>${formulario}`,
  ],
  ['login', '<h1>Entrar com identificação</h1><input name="username"><input type="password" name="password">'],
  ['formulario', `${formulario}<form hidden><input type="password" id="senhaProcesso"></form>`],
  ['formulario', `${formulario}<p>No domingo o sistema estará em manutenção.</p>`],
  ['fora_do_ar', '<h1>503 Service Temporarily Unavailable</h1><hr>nginx'],
  ['nao_reconhecido', `<h1>Bem-vindo</h1><p>${NUMERO}</p>`],
])('%s: no reading, and a reason', (motivo, html, numero?: string) => {
  // Braces are excluded so that a message with an unfilled placeholder fails.
  expect(recusa(html, numero)).toMatchObject({ motivo, message: expect.stringMatching(/^[^{}]{10,}$/) });
});
