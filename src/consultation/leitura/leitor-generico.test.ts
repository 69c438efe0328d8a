/*
 * Exercises the general reader from raw HTML to the finished reading, with `ler` turning a string
 * of markup into a capture and passing it to `interpretar`. Two sample screens, `eproc` and `pje`,
 * carry the same kinds of facts in very different markup, and the tests either read them as they
 * stand or add to them, swap a count or join a second page. Small builders make the tables of
 * parties and movements, the public list and the search form. The closing table of cases covers
 * the refusals, where no reading comes back and the error must carry a given `motivo`. Fixtures
 * are shared constants, so a change to one moves the expected counts of several tests.
 */
import { describe, expect, test } from 'vitest';
import { capturaDeHtml } from './captura.js';
import { interpretar } from './leitor-generico.js';

/**
 * Stripped of its punctuation this has exactly 20 digits, the length that `interpretar` demands
 * before it looks at the page.
 */
const NUMERO = '5000111-22.2024.4.03.6100';
/**
 * The court's `sigla` is in lower case on purpose: the expected `fonte` begins with "TRF3", so the
 * reading also shows that it is put in capitals. Leaving out `numero`, or passing undefined, asks
 * for `NUMERO`.
 */
const ler = (html: string, numero = NUMERO) =>
  interpretar(numero, capturaDeHtml(html), { identificar: () => null, sigla: 'trf3', sistemaNome: 'PJe' });
const item = (html: string) => ler(html).itens[0];

/** Systems whose tables name the sides as columns, with all data in labelled pairs. */
const eproc = `<ul><li><a href="?acao=eventos">Pautas</a></li></ul>
  <fieldset><legend>Capa do Processo</legend>
    <dt>Nº do Processo: </dt><dd>${NUMERO}</dd><dt>Situação: </dt><dd>MOVIMENTO</dd>
    <dt>Órgão Julgador: </dt><dd>2ª Vara Federal</dd><dt>Classe da ação: </dt><dd>Procedimento Comum</dd>
    <dt>Processos relacionados:</dt><table><tr><tr><td><a href="?a">${NUMERO}/TRF</a></td><td>|</td><td>2o. grau</td></tr></table></fieldset>
  <fieldset><legend>Assuntos</legend><table><tr><th>Código</th><th>Descrição</th><th>Principal</th></tr>
    <tr><td>1</td><td>Honorários</td><td>Não</td></tr><tr><td>2</td><td>Aposentadoria</td><td>Sim</td></tr></table></fieldset>
  <fieldset><legend>Partes e Representantes</legend><table><tr><th>AUTOR</th><th>RÉU</th></tr>
    <tr><td>&nbsp; - ANA PRADO&nbsp;(017.**********)<br/><br/>&nbsp;&nbsp;&nbsp;BIA REIS&nbsp;&nbsp;SP120662<br/></td>
      <td>&nbsp; - INSTITUTO DO SEGURO (INSS)&nbsp;(29.9**************)<br/><br/>&nbsp;&nbsp;PROCURADORIA REGIONAL&nbsp;PRF3<br>
        &nbsp;&nbsp;CAIO LIMA&nbsp;RJ98765<br></td></tr>
    <tr><th colspan=2>PERITO</th></tr><tr><td colspan=2>&nbsp; DAVI NUNES&nbsp;(795.**********)</td></tr></table></fieldset>
  <div><strong>Valor da Causa:</strong> <span>107.181,33</span></div>
  <table><tr><th>Evento</th><th>Data/Hora</th><th>Descrição</th><th>Usuário</th></tr>
    <tr><td>42</td><td>26/03/2026 09:58:02</td><td>Expedida intimação<br>Refer. ao Evento 41<br/>Prazo: 5 dias</td><td>SEC</td></tr>
    <tr><td>41</td><td>25/03/2026 10:00:00</td><td>Sentença</td><td>ju1</td></tr></table>`;

/**
 * The count below the table equals the number of rows given, so by default nothing is reported as
 * standing on another page. Representatives and lawyers are rows too and belong to that count.
 */
const tabelaDePartes = (polo: string, ...pessoas: string[]) => `<div class="rich-panel-header">${polo}</div><table>
  <thead><tr><th>Participante</th><th>Situação</th></tr></thead><tbody>${pessoas
    .map((pessoa) => `<tr><td><span><div>${pessoa}</div></span></td><td>Ativo</td></tr>`)
    .join('')}</tbody></table><span>${pessoas.length} resultados encontrados</span>`;
/**
 * `total` is separate from the rows so that a page can claim more movements than it shows. The
 * second column holds a dated link in the same shape as a movement, which must not be read as one.
 */
const tabelaDeMovimentos = (total: number, ...linhas: string[]) => `<div>Movimentações do Processo</div><table>
  <tr><th>Movimento</th><th>Documento</th></tr>${linhas
    .map(
      (linha) =>
        `<tr><td><div><span>${linha}</span></div></td><td><a href="#">14/02/2025 12:46:59 - Despacho</a></td></tr>`,
    )
    .join('')}</table><span>${total} resultados encontrados</span>`;
/** Systems with a table for each side, and lists that come page by page. */
const pje = `<table><tr><td><div><label>Número Processo</label></div><div>${NUMERO}</div></td>
    <td><div><label>Classe Judicial</label></div><div>JUIZADO ESPECIAL (436)</div></td>
    <td><div><b>Órgão Julgador</b><br />3ª Vara<div><br /><b>Endereço</b><br />Rua Um, 2</div></div></td></tr></table>
  ${tabelaDePartes(
    'Polo ativo',
    'ANA PRADO registrado(a) civilmente como JOÃO PRADO - CPF: 123.456.789-09 (AUTOR)<ul><li>Defensoria Pública da União</li></ul>',
    '&#160;&#160;DEFENSORIA PUBLICA DA UNIAO - CNPJ: 00.375.114/0001-16 (REPRESENTANTE)',
    '&#160;&#160;BIA REIS - OAB SP12345 - CPF: 987.654.321-00 (ADVOGADO)',
  )}
  ${tabelaDePartes('Polo Passivo', 'ASSOCIAÇÃO DOS ADVOGADOS - CNPJ: 00.3XX.XXX/XXXX-XX (REU)')}
  ${tabelaDeMovimentos(5, '09/07/2025 10:24:53 - Arquivado', '01/04/2025 10:11:54 - Juntada', '01/04/2025 10:11:53 - Juntada')}
  <div>Documentos juntados ao processo</div><table><tr><th>Documento</th></tr>${'<tr><td>01/04/2025 10:11:51 - Despacho</td></tr>'.repeat(9)}</table>`;

describe('a lawsuit of any system', () => {
  test('is read where tables name the sides', () => {
    // Events are numbered, so the newest one, 42, tells how many there are although only two rows
    // are present. The subject marked "Sim" as the main one comes first, even though its row is
    // second. `toMatchObject` compares arrays by length, so an extra party or lawyer would fail
    // here, while the empty object accepts whatever details the expert has.
    expect(item(eproc)).toMatchObject({
      fonte: 'TRF3 — PJe (consulta assistida)',
      classe: 'Procedimento Comum',
      orgao: '2ª Vara Federal',
      assuntos: ['Aposentadoria', 'Honorários'],
      etiquetas: ['MOVIMENTO'],
      partes: ['ANA PRADO (Autor)', 'INSTITUTO DO SEGURO (INSS) (Réu)', 'DAVI NUNES (Perito)'],
      movimentos: [
        { data: '2026-03-26', nome: 'Expedida intimação', complemento: 'Refer. ao Evento 41 Prazo: 5 dias' },
        { data: '2026-03-25', nome: 'Sentença' },
      ],
      detalhes: { valorAcao: '107.181,33', partes: [{ advogados: ['BIA REIS'] }, { advogados: ['CAIO LIMA'] }, {}] },
    });
    expect(ler(eproc).avisos).toContain('Movimentações não lidas: 40 de 42. Veja-as na página do tribunal.');
  });

  test('is read where each side has its table, without documents or representatives', () => {
    // Four rows name people on the two sides, but only two are parties: the representative is
    // dropped and the lawyer goes under the party above. The association of lawyers stays a party,
    // because its role is "REU" and the word in its name doesn't count.
    expect(item(pje)).toMatchObject({
      classe: 'JUIZADO ESPECIAL (436)',
      orgao: '3ª Vara',
      etiquetas: [],
      partes: ['ANA PRADO registrado(a) civilmente como JOÃO PRADO (Autor)', 'ASSOCIAÇÃO DOS ADVOGADOS (Réu)'],
      detalhes: { partes: [{ advogados: ['BIA REIS'] }, { advogados: [] }] },
    });
    // Searches the whole reading as one string, so that a CPF left in any field is found, wherever
    // it is nested. The second alternative makes sure that a removed number leaves no notice in
    // its place.
    expect(JSON.stringify(ler(pje))).not.toMatch(/\d{3}\.\d{3}\.\d{3}-\d{2}|documento removido/);
  });

  // Initials are short and full of dots, and easily taken for noise or a repeated entry. Each form
  // is tried in both layouts, since rows and columns tell parties from lawyers by different signs.
  test.each(['S. D. B. F.', 'J.A.S.', 'M. C.', 'J B S', 'JS'])(
    'keeps %s, whom the court shows by initials',
    (iniciais) => {
      const advogada = 'BIA REIS - OAB SP12345 (ADVOGADO)';
      const emTabelas = tabelaDePartes(
        'Polo ativo',
        'ANA PRADO (AUTOR)',
        `${iniciais} (AUTOR)`,
        advogada,
        `${iniciais} (AUTOR)`,
      );
      // Here a leading dash marks a party, and a line without one that ends in a registration such
      // as SP12345 is a lawyer of the party before it.
      const emColunas = `<table><tr><th>AUTOR</th><th>RÉU</th></tr><tr><td>- ANA PRADO<br>- ${iniciais}&nbsp;(017.**********)<br>BIA REIS SP12345
      <br>- ${iniciais}</td><td></td></tr></table>`;
      for (const partes of [emTabelas, emColunas]) {
        // The lawyer belongs to the nearest party above, not to the whole side, so the first and
        // the third have none. Equal names must stay two entries: merging them would lose a person
        // and shift the lawyers.
        expect(item(`<p>Processo: ${NUMERO}</p>${partes}`)?.detalhes).toMatchObject({
          partes: [
            { nome: 'ANA PRADO', advogados: [] },
            { nome: iniciais, polo: 'Autor', advogados: ['BIA REIS'] },
            // Another child of the same family.
            { nome: iniciais, advogados: [] },
          ],
        });
      }
    },
  );

  // These names contain the very words and endings that usually mark a representative or a
  // registration, such as "OAB/RS". The place in the list has to decide, not the name alone.
  test.each([
    'DEFENSORIA PÚBLICA DA UNIÃO',
    'PROCURADORIA DA FAZENDA NACIONAL',
    'ORDEM DOS ADVOGADOS DO BRASIL - OAB/RS',
    'CAIXA DE ASSISTÊNCIA DOS ADVOGADOS OAB RJ',
  ])('keeps %s where it is a party itself, with its lawyers', (nome) => {
    // The same public defender's office stands in the other column without a dash, below a party.
    // There it is neither a party nor a named lawyer, so only the person with a registration is
    // expected under `advogados`.
    const tabela = `<table><tr><th>AUTOR</th><th>RÉU</th></tr><tr><td>- ${nome}&nbsp;(26.9**************)<br>BIA REIS SP12345</td>
      <td>- ANA PRADO<br>DEFENSORIA PÚBLICA DA UNIÃO DPU1<br>CAIO LIMA RJ98765</td></tr></table>`;
    expect(item(`<p>Processo: ${NUMERO}</p>${tabela}`)?.detalhes).toMatchObject({
      partes: [
        { nome, advogados: ['BIA REIS'] },
        { nome: 'ANA PRADO', advogados: ['CAIO LIMA'] },
      ],
    });
  });

  test('says how many parties stand on further pages of the court’s lists', () => {
    // `replace` with a string changes only the first match, which is the count of the "Polo ativo"
    // table.
    const longa = pje.replace('3 resultados encontrados', '40 resultados encontrados');
    // The list claims 40 rows and shows 3, so 37 are unread. The total adds them to the 2 parties
    // that were read, 37 + 2 = 39, because lawyers and representatives among the rows read are not
    // parties.
    expect(ler(longa).avisos).toContain('Partes não lidas: 37 de 39. Veja-as na página do tribunal.');
    expect(ler(pje).avisos.join()).not.toContain('Partes não lidas');
  });

  test('takes further pages of one list of movements together', () => {
    const pagina2 = tabelaDeMovimentos(5, '03/03/2025 08:00:00 - Conclusos', '01/03/2025 08:00:00 - Distribuído');
    // One page gives its 3 rows, not the 5 it claims, and none of the nine dated rows in the table
    // of documents.
    expect(item(pje)?.quantidadeMovimentos).toBe(3);
    const inteiro = ler(pje + pagina2);
    // The two "Juntada" are a second apart and both must survive the joining of pages.
    expect(inteiro.itens[0]?.movimentos?.map(({ nome }) => nome)).toEqual([
      'Arquivado',
      'Juntada',
      'Juntada',
      'Conclusos',
      'Distribuído',
    ]);
    // With 3 + 2 rows read out of 5 no movement is missing, so just the standing advice to check
    // the court's page is left.
    expect(inteiro.avisos).toHaveLength(1);
  });

  test('is read from a timeline without tables, oldest first', () => {
    // The menu at the top repeats the section titles and must not open or close the real section.
    // The line "11:00" has no day of its own and takes 14 November from above, while the petition
    // after "Documentos" lies outside the timeline.
    const html = `<nav><p>Movimentações</p><p>Documentos</p></nav><p>Processo: ${NUMERO}</p><p>Polo ativo</p><p>Ana Prado</p><p>Bia Reis - OAB/SP 12345</p><p>Polo passivo</p>
      <p>Banco Um (RÉU)</p><h2>Movimentações (3)</h2><p>▼ Mostrar todas</p><p>14 nov. 2024</p><p>10:30</p><p>Distribuído</p>
      <p>Vara Um</p><p>11:00</p><p>Concluso</p><p>20/11/2024 às 09:00 - Sentença</p><h2>Documentos</h2><p>21/11/2024 Petição</p>`;
    // The result is turned round to newest first. A party without a role in brackets is given the
    // name of its side instead.
    expect(item(html)).toMatchObject({
      partes: ['Ana Prado (Polo ativo)', 'Banco Um (Réu)'],
      movimentos: [
        { data: '2024-11-20', nome: 'Sentença' },
        { data: '2024-11-14', nome: 'Concluso' },
        { data: '2024-11-14', nome: 'Distribuído', complemento: 'Vara Um' },
      ],
    });
  });

  test('labels side by side are titles of columns, not values of one another', () => {
    // The row of titles comes before the real data, so reading "Vara" as the value of "Foro", or
    // "Obs." as that of "Juiz", would win over the labels further down.
    const html = `<table><tr><td>Foro</td><td>Vara</td><td>Juiz</td><td>Obs.</td></tr><tr><td>Foro Um</td><td>1ª</td></tr></table>${eproc}`;
    expect(item(html)?.detalhes).toMatchObject({ juiz: '', vara: '2ª Vara Federal' });
  });
});

/**
 * Called without rows it gives the headings alone, as a search without results does. The closing
 * sentence mentions secrecy on every such page and must not lead to the reason `sigilo`.
 */
const lista = (
  ...linhas: string[]
) => `<table id="f:processosTable"><tr><th></th><th>Processo</th><th>Última movimentação</th></tr>
  ${linhas.map((linha) => `<tr><td><a href="#"><span class="sr-only">Ver</span></a></td>${linha}</tr>`).join('')}</table>
  <p>A consulta não retornará qualquer resultado de processos sob segredo de justiça.</p>`;

test('a public list tells the last movement of the lawsuit asked for', () => {
  const linha = `<td>COMUM <a href="#"><b>${NUMERO} - Dano</b></a> ANA X BANCO</td><td>Arquivado (09/07/2025 10:24:53)</td>`;
  const { itens, avisos } = ler(lista(linha));
  expect(itens[0]).toMatchObject({
    leituraResumo: true,
    descricao: `COMUM ${NUMERO} - Dano ANA X BANCO`,
    movimentos: [{ data: '2025-07-09', nome: 'Arquivado' }],
  });
  // An exact comparison: a summary carries this one notice and not the usual advice about checking
  // the data.
  expect(avisos).toEqual(['O tribunal só mostrou o resumo e a última movimentação.']);
});

const formulario = '<label>Processo</label><input name="fPP:numProcesso"><button>Pesquisar</button>';
const link = (numero: string) => `<li><a href="/p?n=${numero}">${numero}</a> 01/02/2024 Ação</li>`;
const OUTROS = ['5000001-11.2024.4.03.6100', '5000002-11.2024.4.03.6100'];
// Several pages hold the signs of more than one reason, and the expected one shows which wins: a
// message about simultaneous searches beats the captcha next to it, and a reCAPTCHA badge beside a
// plain form is no captcha to solve. In the second `outro_processo` case the number asked for is
// on the page, but only as a link, while the label names another lawsuit.
test.each([
  ['numero', eproc, '1'],
  ['vazia', ''],
  ['outro_processo', eproc, OUTROS[0]],
  ['outro_processo', `${eproc}<p>Processo originário</p><a href="/p">${OUTROS[0]}</a>`, OUTROS[0]],
  ['nao_encontrado', `${formulario}<b>Sua pesquisa não encontrou nenhum processo disponível.</b>${lista()}`],
  ['captcha', `${formulario}<img src="data:image/png;base64,"><input id="txtInfraCaptcha">`],
  [
    'formulario',
    `${formulario}${lista()}<div class="grecaptcha-badge"><iframe src="https://x/recaptcha/api2/anchor"></iframe></div>`,
  ],
  ['sigilo', `<p>Processo ${NUMERO}</p><p>Este processo tramita em segredo de justiça.</p>`],
  ['fora_do_ar', `<p>Sua sessão expirou.</p>${formulario}`],
  ['recusado', `<td id="mensagemRetorno"><li>O valor informado é inválido.</li></td>${formulario}`],
  ['fora_do_ar', `<li>Não foi possível executar esta operação. Tente novamente mais tarde.</li>${formulario}`],
  ['muitos', `<li>Foram encontrados muitos processos. Por favor, refine sua busca.</li>${formulario}`],
  ['ocupado', `<p>Foram identificadas multiplas consultas simultâneas</p>${formulario}<div class="g-recaptcha"></div>`],
  ['lista', `<ul>${[NUMERO, ...OUTROS].map(link).join('')}</ul>`],
  ['login', '<form><input name="txtUsuario"><input type="password" name="pwdSenha"></form>'],
  ['nao_reconhecido', `<tr><td>Comum</td><td>${NUMERO}</td><td>12/03/2024</td><td>Ana Prado</td></tr>`],
  ['nao_reconhecido', '<p>Consulta pública</p><input type="password">'],
])('%s: no reading, and a reason', (motivo, html, numero?: string) => {
  // The pattern wants at least ten characters and no braces, so a message whose placeholders were
  // not filled in fails.
  expect(() => ler(html, numero)).toThrow(
    expect.objectContaining({ motivo, message: expect.stringMatching(/^[^{}]{10,}$/) }),
  );
});
