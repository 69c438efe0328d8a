/*
 * Exercises the bank of lawsuits through its public calls, against real files and mostly with a
 * clock that the test itself moves. Readings built by mov, item, daTela and diario go into
 * registrarResultado; the tests check the counts and changes that come back, and then the record
 * that obter shows. What counts as news depends on when following began and which sources had
 * answered, so the order of following, moving the clock and reading is part of each scenario.
 * Tests of the file overwrite banco-processos.json and open another bank on the same folder,
 * because an open one keeps what it has read in memory.
 */
import { mkdirSync, readdirSync, readFileSync, rmdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import {
  FONTE_MNI,
  type ItemPesquisa,
  type Movimentacao,
  type ProcessoConsolidado,
} from '../../shared/research/pesquisa.js';
import { consolidarProcessos } from '../pesquisa/achados.js';
import { criar } from './banco-processos.js';
import type { ParaGuardar } from './extrair.js';
import { registroVazio } from './registro.js';

/**
 * The quick way of reading the bank's file counts on exactly 23 bytes in front of each record: two
 * quotes, 20 digits and a colon. Test numbers therefore have 20 digits as well.
 */
const NUMERO = '00012347220248190001';
const OUTRO = '50000015120248260100';
const DATAJUD = 'DataJud/CNJ';
const TELA = 'TJRJ — consulta pública';
const MINUTO = 60_000;
const HORA = 60 * MINUTO;

const mov = (data: string, nome = 'Despacho', mais: Partial<Movimentacao> = {}): Movimentacao => ({
  data,
  nome,
  ...mais,
});

const item = (movimentos: readonly Movimentacao[], mais: Partial<ItemPesquisa> = {}): ItemPesquisa => ({
  tipo: 'processo',
  numero: NUMERO,
  fonte: DATAJUD,
  movimentos,
  ...mais,
});
const resultado = (...itens: ItemPesquisa[]): ParaGuardar => ({ itens });
/**
 * A reading of the court's own page, dated 10:00Z and so two hours before the test clock starts.
 * What a test passes in mais comes last and can replace the source, the instance or the time of
 * reading.
 */
const daTela = (movimentos: readonly Movimentacao[], mais: Partial<ItemPesquisa> = {}): ItemPesquisa =>
  item(movimentos, { fonte: TELA, oficial: true, consultadoEm: '2024-06-01T10:00:00.000Z', ...mais });

/**
 * The bank reads relogio.agora at each call, so a test moves time by adding to it. Since opcoes is
 * spread last, a test that passes its own agora or aoMudar no longer uses the relogio or the mock
 * returned here. Passing base opens a second bank on an existing folder.
 */
function novoBanco(opcoes: Partial<Parameters<typeof criar>[0]> = {}) {
  const relogio = { agora: Date.parse('2024-06-01T12:00:00.000Z') };
  const aoMudar = vi.fn();
  const base = opcoes.base ?? novaPasta();
  const banco = criar({ base, agora: () => relogio.agora, aoMudar, ...opcoes });
  return { banco, relogio, aoMudar, base, arquivo: join(base, 'banco-processos.json') };
}
/**
 * Goes past the bank's memory to what is really on disk, which is how tests tell a change that was
 * written from one that was merely made. It throws while no file has been written yet.
 */
const guardado = (arquivo: string, numero = NUMERO) => JSON.parse(readFileSync(arquivo, 'utf8')).processos[numero];
const nomes = (movimentos: readonly Movimentacao[] = []) => movimentos.map(({ nome }) => nome);

test('a lawsuit found by a search is kept, unfollowed and without news, and stands in the file as one compact object', () => {
  const { banco, aoMudar, arquivo } = novoBanco();
  // Accented letters left small among capitals are raised: 'AçãO DE COBRANçA' must come out as
  // 'AÇÃO DE COBRANÇA', while 'Maria', in ordinary writing, stays as it is.
  const processo = {
    numero: '0001234-72.2024.8.19.0001',
    tribunal: 'TJRJ',
    classe: 'AçãO DE COBRANçA',
    partes: ['JOSé DA SILVA', 'Maria'],
    fontes: [DATAJUD],
    publicacoes: 2,
  } as unknown as ProcessoConsolidado;
  const escrita = banco.registrarResultado({
    processos: [processo],
    itens: [item([mov('2024-05-02'), mov('2024-05-10')])],
  });
  expect(escrita).toMatchObject({ novosProcessos: 1, comNovidade: 0, novasMovimentacoes: 0, mudancas: [] });
  expect(aoMudar).not.toHaveBeenCalled();
  // The first reading sets ultimaConsulta to the test clock, 12:00Z, and the next query six hours
  // later, 18:00Z. The last movement is the one with the latest date, although the source listed
  // it second.
  expect(banco.obter(NUMERO)).toMatchObject({
    numeroFormatado: '0001234-72.2024.8.19.0001',
    tribunal: 'TJRJ',
    classe: 'AÇÃO DE COBRANÇA',
    partes: ['JOSÉ DA SILVA', 'Maria'],
    ultimoMovimento: { data: '2024-05-10', nome: 'Despacho' },
    quantidadeMovimentos: 2,
    publicacoes: 2,
    novidades: 0,
    monitorado: false,
    ultimaConsulta: '2024-06-01T12:00:00.000Z',
    proximaConsulta: '2024-06-01T18:00:00.000Z',
    situacao: { codigo: 'andamento' },
  });
  // Parsing and writing the text again must give the same text, which rules out spaces and line
  // breaks. The exact beginning matters too: the reader that cuts the file into records compares
  // these bytes, and with another layout the whole file has to be parsed as one text.
  const texto = readFileSync(arquivo, 'utf8');
  expect(texto).toBe(JSON.stringify(JSON.parse(texto)));
  expect(texto.startsWith(`{"versao":1,"processos":{"${NUMERO}":{"numero":`)).toBe(true);
  // The mask drops the bits that tell the type of file, so that permissions alone are compared:
  // reading and writing for the owner, nothing for others.
  expect(statSync(arquivo).mode & 0o777).toBe(0o600);
  // The plain list holds followed lawsuits, so this one is missing until monitorados is false. The
  // search text 'jose da' finds 'JOSÉ DA SILVA', without regard to accents or capitals.
  expect(banco.listar()).toEqual([]);
  expect(banco.listar({ monitorados: false, q: 'jose da' })).toHaveLength(1);
});

test('class and court are those of the instance that the number names, and the court’s own page says them last', () => {
  const { banco } = novoBanco();
  // Registers one reading and joins the court, class and body that the record holds afterwards.
  // Empty parts drop out, which is why the results further down begin with the class when no court
  // is known.
  const ler = (classe: string, orgao: string, mais: Partial<ItemPesquisa> = {}) => {
    const lido = item([mov('2024-05-02')], { classe, orgao, ...mais });
    banco.registrarResultado({ itens: [lido], processos: consolidarProcessos([lido]) });
    const { tribunal, classe: guardada, orgao: guardado } = banco.obter(NUMERO)!;
    return [tribunal, guardada, guardado].filter(Boolean).join(', ');
  };
  // Who published last is seldom the court in which it runs.
  expect(ler('Recurso Especial', 'Secretaria', { tribunal: 'STJ' })).toBe('STJ, Recurso Especial, Secretaria');
  // The number carries 8.19, which stands for TJRJ, so this reading displaces the one of STJ. The
  // next line brings STJ again and must leave the record as it is: coming later is not enough.
  expect(ler('Cobrança', 'Núcleo 4.0', { tribunal: 'TJRJ' })).toBe('TJRJ, Cobrança, Núcleo 4.0');
  expect(ler('Recurso Especial', 'Secretaria', { tribunal: 'STJ' })).toBe('TJRJ, Cobrança, Núcleo 4.0');
  banco.remover(NUMERO);
  const oficial = { fonte: TELA, oficial: true, consultadoEm: '2024-06-01T10:00:00.000Z' };
  // With the record removed, no court is known and the instance alone decides. '2ª Vara Cível'
  // takes the place of '5ª Câmara Cível', but the chamber in the third reading doesn't take it
  // back, since the number belongs to the first instance.
  expect(ler('Agravo de Instrumento', '5ª Câmara Cível')).toBe('Agravo de Instrumento, 5ª Câmara Cível');
  expect(ler('Cobrança', '2ª Vara Cível')).toBe('Cobrança, 2ª Vara Cível');
  expect(ler('Apelação', '1ª Câmara Cível')).toBe('Cobrança, 2ª Vara Cível');
  // A reading of the court's page displaces what other sources said. After it neither an
  // unofficial reading of the right instance nor an official one of the appeal, marked G2, may
  // change class or body.
  expect(ler('Monitória', 'Núcleo 4.0', oficial)).toBe('Monitória, Núcleo 4.0');
  expect(ler('Cobrança', '2ª Vara Cível')).toBe('Monitória, Núcleo 4.0');
  expect(ler('Apelação', '1ª Câmara Cível', { ...oficial, grau: 'G2' })).toBe('Monitória, Núcleo 4.0');
});

test('news are what a source brings beyond what it had brought; a new source brings its history first', () => {
  const { banco } = novoBanco();
  const ler = (...itens: ItemPesquisa[]) => banco.registrarResultado(resultado(...itens)).novasMovimentacoes;
  banco.monitorar(NUMERO);
  expect(ler(item([mov('2024-05-02'), mov('2024-05-10')]))).toBe(0); // nothing was known
  expect(ler(item([mov('2024-05-10'), mov('2024-05-09', 'Juntada')]))).toBe(1); // posted late by a known source
  expect(ler(item([mov('2024-04-01', 'Distribuído')]))).toBe(0); // it only reaches further back
  // The MNI answers for the first time. Ofício of 3 May lies before what was known up to 10 May
  // and counts as history; Sentença of 20 May lies after it and is the one piece of news.
  expect(ler(item([mov('2024-05-03', 'Ofício'), mov('2024-05-20', 'Sentença')], { fonte: 'MNI' }))).toBe(1);
  expect(ler(item([mov('2024-05-20', 'Sentença')]))).toBe(0); // the same act from another source
  // Two are unseen at this point: Juntada, which DataJud posted late, and Sentença from the MNI.
  // The same Sentença from DataJud has added nothing.
  expect(banco.obter(NUMERO)?.novidades).toBe(2);
  banco.marcarVisto(NUMERO);
  expect(banco.estatisticas()).toMatchObject({ total: 1, comNovidade: 0, novidades: 0, intervaloHoras: 6 });
  // toBe compares identity, not content: while nothing changes, both calls must return the very
  // same array instead of building a new one.
  expect(banco.listar()).toBe(banco.listar());
  expect(ler(item([mov('2024-05-21', 'Recurso')]))).toBe(1);
  // This list is taken while Recurso is the only unseen movement. Acórdão comes afterwards, so
  // marking what this list shows as seen must leave Acórdão new.
  const vistos = banco.listar();
  expect(ler(item([mov('2024-05-22', 'Acórdão')]))).toBe(1);
  banco.marcarTodosVistos(vistos); // what came since nobody has seen
  expect(banco.obter(NUMERO)?.movimentos.filter(({ nova }) => nova)).toMatchObject([{ nome: 'Acórdão' }]);
  expect(banco.estatisticas().novidades).toBe(1);
  banco.marcarTodosVistos();
  expect(banco.estatisticas()).toMatchObject({ total: 1, novidades: 0 });
  // One of them wasn't dealt with after all; what the bank doesn't hold can't be new.
  banco.marcarNovos([{ numero: NUMERO, novas: [...vistos[0]!.novas, 'outra'] }]);
  // The earlier list names Recurso as new, and 'outra' is the id of no movement held here, so the
  // count goes to 1 and not 2. The mark devolvido stays until the lawsuit is marked as seen again.
  expect(banco.obter(NUMERO)).toMatchObject({ novidades: 1, movimentoNovo: { nome: 'Recurso' }, devolvido: true });
  banco.marcarTodosVistos();
  expect(banco.obter(NUMERO)).toMatchObject({ novidades: 0, devolvido: false });
});

test('the first update tells how things stood, whichever of its sources answers first', () => {
  const { banco } = novoBanco();
  const ler = (...itens: ItemPesquisa[]) => banco.registrarResultado(resultado(...itens), { origem: 'atualizacao' });
  banco.monitorar(NUMERO);
  // The page and the statistics of the appeal answer in separate calls, yet both belong to the
  // first update. Neither may tell a change, even though the second brings a later and weightier
  // act than the first.
  expect(ler(daTela([mov('2024-02-01', 'Remetidos os autos em grau de recurso')])).mudancas).toEqual([]);
  expect(ler(item([mov('2024-05-20', 'Trânsito em julgado')], { grau: 'G2' })).mudancas).toEqual([]);
  // This call ends the first update. From here on an act that arrives is a change, as the next
  // line shows with 'Definitivo' of 21 May.
  banco.registrarConsulta(NUMERO);
  expect(ler(item([mov('2024-05-21', 'Definitivo')])).mudancas).toHaveLength(1);
});

test("what the court's page told already isn't news again in the words of another source", () => {
  const { banco } = novoBanco();
  const ler = (...itens: ItemPesquisa[]) => banco.registrarResultado(resultado(...itens)).novasMovimentacoes;
  // Both sources answer once before anything is counted. Otherwise the readings below would be a
  // first answer, which counts as history, and the test would prove nothing about equal acts in
  // different words.
  banco.registrarResultado(resultado(item([mov('2024-04-01')]), daTela([mov('2024-04-01', 'Distribuído')])));
  expect(ler(daTela([mov('2024-05-10', 'Julgado procedente o pedido')]))).toBe(1);
  // Procedência of 10 May is the page's 'Julgado procedente o pedido' in the words of the
  // statistics. Publicação of 12 May is the one act that the page hasn't told, hence 1 out of 2.
  expect(ler(item([mov('2024-05-10T14:00:00Z', 'Procedência'), mov('2024-05-12T09:00:00Z', 'Publicação')]))).toBe(1);
});

test('what happened since the office follows a lawsuit is news, even when its sources took days to answer', () => {
  const { banco, relogio } = novoBanco();
  // The date is part of the name, so that acts of different days can't be taken for one another.
  const leitura = (...dias: readonly string[]) => resultado(daTela(dias.map((data) => mov(data, `Ato de ${data}`))));
  banco.monitorar(OUTRO);
  banco.monitorar(NUMERO);
  // This lawsuit is read at the very moment in which following begins. An act of that same day is
  // then part of how things stood, and no change is told.
  expect(banco.registrarResultado(resultado(item([mov('2024-06-01')], { numero: OUTRO }))).mudancas).toEqual([]);
  relogio.agora += 5 * 24 * HORA;
  const [mudanca] = banco.registrarResultado(leitura('2024-05-31', '2024-06-01', '2024-06-04')).mudancas;
  // Following began on 1 June and the first answer comes five days later. The acts of 1 and 4 June
  // are told, the newest first; that of 31 May came before and stays silent.
  expect(mudanca?.novas.map(({ data }) => data)).toEqual(['2024-06-04', '2024-06-01']);
});

test('an act that only the statistics bring is news: of another instance, or of the day on which the court was read', () => {
  const { banco, relogio } = novoBanco();
  const ler = (...itens: ItemPesquisa[]) => nomes(banco.registrarResultado(resultado(...itens)).mudancas[0]?.novas);
  const pagina = [mov('2024-05-31', 'Publicação'), mov('2024-05-12', 'Conclusos para decisão')];
  banco.registrarResultado(resultado(item([mov('2024-05-01')]), daTela(pagina)), { monitorar: true });
  // The page shows an act on 12 May as well, but the statistics speak of instance G2. An act of
  // another instance can't be covered by this page, so it is news.
  expect(ler(item([mov('2024-05-12', 'Não-Provimento')], { grau: 'G2' }))).toEqual(['Não-Provimento']);
  // In G1, Conclusão of 12 May is the page's 'Conclusos para decisão', so nothing is told.
  expect(ler(item([mov('2024-05-12', 'Conclusão')], { grau: 'G1' }))).toEqual([]);

  relogio.agora += 5 * HORA;
  const manha = { consultadoEm: new Date(relogio.agora).toISOString() };
  ler(daTela([mov('2024-06-01', 'Conclusos para julgamento')], manha));
  // The page was read at 17:00Z and the act happened at 21:00Z of the same day. That the page
  // covers 1 June can't mean that it showed this act, so it has to be told.
  expect(ler(item([mov('2024-06-01T21:00:00Z', 'Procedência')]))).toEqual(['Procedência']);
  // The court's page tells the same the next day, in its own words, and another act besides.
  const depois = [mov('2024-06-01', 'Julgado procedente o pedido'), mov('2024-06-01', 'Expedida certidão')];
  expect(ler(daTela(depois, { consultadoEm: '2024-06-02T12:00:00.000Z' }))).toEqual(['Expedida certidão']);
  // What was told stays in sight until somebody has seen it.
  expect(nomes(banco.obter(NUMERO)?.movimentos)).toContain('Procedência');
  banco.marcarVisto(NUMERO);
  // Once somebody has seen it, the row from the statistics may give way to the page's own words
  // for the same act. Before that it had to stay, or the notice would point to a movement that is
  // no longer there.
  expect(nomes(banco.obter(NUMERO)?.movimentos)).not.toContain('Procedência');
});

test('an act that the pages of both instances have under one name is two, however often they are read', () => {
  const { banco, relogio } = novoBanco();
  // Two pages are registered together, that of the appeal with one more act, 'Distribuído', and
  // that of the first instance. Whatever is passed in stands on both pages.
  const ler = (...movimentos: readonly Movimentacao[]) =>
    banco.registrarResultado(
      resultado(daTela([...movimentos, mov('2024-05-11', 'Distribuído')], { grau: 'G2' }), daTela(movimentos)),
    ).novasMovimentacoes;
  banco.monitorar(NUMERO);
  ler(mov('2024-05-10'));
  relogio.agora += 24 * HORA;
  const conclusos = mov('2024-06-02', 'Conclusos');
  // Conclusos stands on both pages and counts as 2. The same reading again gives 0, since each
  // page finds its own row. Then Despacho, the default name of mov, joins on both pages: 2 again,
  // while Conclusos adds nothing.
  expect([ler(conclusos), ler(conclusos), ler(conclusos, mov('2024-06-02'))]).toEqual([2, 0, 2]);
});

/** What a search of the lawsuit's number brings of the gazette. */
const diario = (...publicacoes: readonly string[]): ParaGuardar => ({
  tipo: 'cnj',
  identificador: NUMERO,
  fontes: [{ nome: 'DJEN/CNJ', estado: 'consultada' }],
  itens: publicacoes.map((chave) => ({
    tipo: 'publicacao',
    numero: NUMERO,
    fonte: 'DJEN/CNJ',
    chave,
    especie: 'Intimação',
    data: chave.slice(0, 10),
  })),
});

// Runs twice, because following a lawsuit and having it in the portfolio must bring its
// publications alike. Movements differ in this: a place in the portfolio alone doesn't have them
// told.
test.each([
  ['followed', (banco: ReturnType<typeof criar>) => banco.monitorar(NUMERO)],
  ['registered', (banco: ReturnType<typeof criar>) => banco.definirCarteira([NUMERO])],
])('what the gazette publishes of a %s lawsuit is news once, whoever reads it', (_como, seguir) => {
  const { banco, relogio } = novoBanco();
  const ler = (...publicacoes: readonly string[]) =>
    banco
      .registrarResultado(diario(...publicacoes))
      .mudancas.flatMap(({ publicacoes }) => publicacoes.map(({ chave }) => chave));
  // The gazette answers with no publication for a number that the bank doesn't hold. That must not
  // create a record, so obter gives null afterwards.
  expect(ler()).toEqual([]);
  expect(banco.obter(NUMERO)).toBeNull();
  seguir(banco);
  relogio.agora += 24 * HORA;
  // A search for the lawyer finds one before the gazette has answered for the lawsuit.
  const daOab = diario('2024-06-02 da OAB');
  // A search of type oab isn't an answer of the gazette for this lawsuit. The next reading by
  // number therefore still counts as the first, and must tell what was published since following
  // began on 1 June, including the publication of 2 June.
  banco.registrarResultado({ ...daOab, tipo: 'oab', processos: consolidarProcessos(daOab.itens!) });
  expect(ler('2024-05-31', '2024-06-01', '2024-06-02')).toEqual(['2024-06-02', '2024-06-01']);
  expect(banco.obter(NUMERO)?.diarioEm).toBe('2024-06-02T12:00:00.000Z');
  // The lid was closed between the answer and the end of the search.
  relogio.agora += 16 * HORA;
  // The clock stands at 4:00Z on 3 June, but the gazette answered at 19:00Z on 2 June. diarioEm
  // has to take the time of the answer: with the later one, what was published in between would
  // count as checked.
  const fontes = [{ nome: 'DJEN/CNJ', estado: 'consultada', conferidoEm: '2024-06-02T19:00:00.000Z' }] as const;
  banco.registrarResultado({ ...diario(), fontes });
  expect(banco.obter(NUMERO)?.diarioEm).toBe('2024-06-02T19:00:00.000Z');
  // The last answer covered 2 June, yet both a second publication of that day and a late one of 1
  // June are told. A day that has been read isn't closed; what counts is whether the publication
  // was known.
  expect(ler('2024-05-31', '2024-06-01 tardia', '2024-06-02', '2024-06-02 outra')).toEqual([
    '2024-06-02 outra',
    '2024-06-01 tardia',
  ]);
  // It only reaches further back.
  expect(ler('2023-01-01')).toEqual([]);
});

test('what the gazette had when a number was entered is found for a week, and only while a deadline may run', () => {
  // Counts back from the real clock, unlike the fixed June date of the other tests. The bank's own
  // clock is set to the moment in which the number was entered.
  const dias = (quantos: number) => Date.now() - quantos * 24 * HORA;
  // Plays one case: a number entered cadastrado days ago, with a publication of publicado days
  // ago. Gives 1 when the list of earlier publications holds the lawsuit, and 0 otherwise.
  const achados = ([cadastrado, publicado]: readonly [number, number]) => {
    const { banco } = novoBanco({ agora: () => dias(cadastrado) });
    banco.definirCarteira([NUMERO]);
    const lido = diario(new Date(dias(publicado)).toISOString());
    const processos = consolidarProcessos(lido.itens!);
    // What was published before the number was entered is no change, so it isn't told as news. It
    // can be found solely through the list with publicadosAntes.
    expect(banco.registrarResultado({ ...lido, processos }).mudancas).toEqual([]);
    // What comes next is told by itself, and what had been there isn't.
    const depois = diario(new Date(dias(publicado)).toISOString(), new Date(dias(0)).toISOString());
    banco.registrarResultado({ ...depois, processos: consolidarProcessos(depois.itens!) });
    return banco.listar({ daCasa: true, publicadosAntes: true }).length;
  };
  const casos = [
    [0, 2],
    [6, 9],
    [8, 10],
    [0, 40],
  ] as const;
  // Entered today and published 2 days ago is found, and so is entered 6 and published 9 days ago.
  // A number entered 8 days ago is past the week, and a publication 40 days old is past its
  // deadline.
  expect(casos.map(achados)).toEqual([1, 1, 0, 0]);
});

test('what the gazette had before is known, too, where a search for the lawyer brought later news first', () => {
  const { banco, relogio } = novoBanco();
  banco.definirCarteira([NUMERO]);
  relogio.agora += 48 * HORA;
  for (const lido of [
    { ...diario('2024-06-03'), tipo: 'oab' as const },
    diario('2024-05-28', '2024-05-30', '2024-06-03'),
    diario('2024-05-28', '2024-05-30', '2024-06-03', '2024-06-03 outra'),
  ]) {
    banco.registrarResultado({ ...lido, processos: consolidarProcessos(lido.itens!) });
  }
  // The number was entered on 1 June, so 30 May is the latest publication from before. The
  // lawyer's search brought 3 June first, which must not hide the earlier ones, and the later
  // reading with one more publication must not lose the date again.
  expect(banco.obter(NUMERO)).toMatchObject({ ultimaPublicacao: '2024-06-03', publicadoSemAviso: '2024-05-30' });
});

test('of a record of an earlier version, what was published since its last reading is news, on that very day as well', () => {
  const { banco, relogio, base, arquivo } = novoBanco();
  banco.registrarResultado(resultado(item([mov('2024-05-10', 'Indeferida a extinção do processo')])), {
    monitorar: true,
  });
  // Taking seguidoEm out gives the record the shape of an earlier version, which didn't note since
  // when a lawsuit is followed. The bank then has to judge by the last query and the last
  // publication it knew.
  const { seguidoEm: _seguidoEm, ...lido } = guardado(arquivo);
  const registro = { ...lido, ultimaConsulta: '2024-06-01T12:00:00.000Z' };
  for (const [ultimaPublicacao, novas] of [
    ['', ['2024-06-01']],
    ['2024-05-28', ['2024-06-01', '2024-05-30']],
  ] as const) {
    // The stored label 'Extinto' differs from what the movement 'Indeferida a extinção do
    // processo' yields now. With 28 May as the last known publication, those of 30 May and 1 June
    // are expected as news, and the differing label isn't.
    const antigo = { ...registro, ultimaPublicacao, situacao: { ...registro.situacao, rotulo: 'Extinto' } };
    writeFileSync(arquivo, JSON.stringify({ versao: 1, processos: { [NUMERO]: antigo } }));
    // A new bank is needed: the first has its records in memory and wouldn't see the file that was
    // just overwritten.
    const atualizado = criar({ base, agora: () => relogio.agora + HORA });
    const [mudanca] = atualizado.registrarResultado(diario('2024-05-28', '2024-05-30', '2024-06-01')).mudancas;
    expect(mudanca?.publicacoes.map(({ data }) => data)).toEqual(novas);
    // Today's rules call it otherwise: nothing has changed.
    expect(mudanca?.situacaoDepois).toBe('');
  }
});

test('of an appeal whose page no earlier version read, its last month is news and not its whole history', () => {
  const { banco, relogio, base, arquivo } = novoBanco();
  const primeiroGrau = daTela([mov('2022-11-03', 'Remetidos os autos em grau de recurso')]);
  banco.registrarResultado(resultado(primeiroGrau), { monitorar: true });
  // Without respostas the record doesn't say which pages have answered. Following since January
  // 2022 makes the history of the appeal look like news by date alone, since its first act is of
  // December 2022.
  const { respostas: _respostas, ...antigo } = { ...guardado(arquivo), seguidoEm: '2022-01-10T12:00:00.000Z' };
  writeFileSync(arquivo, JSON.stringify({ versao: 1, processos: { [NUMERO]: antigo } }));
  const atualizado = criar({ base, agora: () => relogio.agora + 50 * HORA });
  // The appeal's page may answer only some days after the first update.
  atualizado.registrarResultado(resultado(primeiroGrau));
  const recurso = [mov('2024-05-20', 'Negado provimento ao recurso'), mov('2022-12-01', 'Distribuído por sorteio')];
  const ler = () => atualizado.registrarResultado(resultado(primeiroGrau, daTela(recurso, { grau: 'G2' }))).mudancas[0];
  // The act of 20 May 2024 lies within the last month and is told. 'Distribuído por sorteio' of
  // December 2022 isn't, although it is later than the day on which following began.
  expect(nomes(ler()?.novas)).toEqual(['Negado provimento ao recurso']);
  // The helper reads this array at each call, so adding to its front puts a newer act at the top
  // of the appeal's page. Now that the page has answered once, the new act alone is told.
  recurso.unshift(mov('2024-06-03', 'Embargos de declaração'));
  expect(nomes(ler()?.novas)).toEqual(['Embargos de declaração']);
});

test('what the alert box cannot take is not known yet: the next reading finds it again', () => {
  const { banco, aoMudar, arquivo } = novoBanco();
  banco.registrarResultado(resultado(item([mov('2024-05-10')])), { monitorar: true });
  // The mock fails once and then works again, as a disk would after space was made. The first
  // reading had no change to tell, so the failure meets the next one.
  aoMudar.mockImplementationOnce(() => {
    throw new Error('Disco cheio');
  });
  const ler = () => banco.registrarResultado(resultado(item([mov('2024-05-11', 'Sentença')])));
  expect(ler).toThrow('Disco cheio');
  // Two more writes of the same record follow the failure. Were the untold movement already in
  // memory, they would carry it into the file and nobody would hear of it; the file must still
  // hold 1 movement.
  banco.marcarVisto(NUMERO);
  banco.registrarConsulta(NUMERO);
  expect(guardado(arquivo).movimentos).toHaveLength(1);
  expect(ler().novasMovimentacoes).toBe(1);
});

test('changes are told before the file knows them: after a crash in between they are found again', () => {
  const noDisco: number[] = [];
  // Notes how many movements the file holds at the moment of telling. The callback uses arquivo,
  // which is assigned by this same statement; that works because the bank doesn't call it before
  // the first change.
  const { banco, arquivo } = novoBanco({ aoMudar: () => noDisco.push(guardado(arquivo).movimentos.length) });
  banco.registrarResultado(resultado(item([mov('2024-05-10')])), { monitorar: true });
  banco.registrarResultado(resultado(item([mov('2024-05-11')])));
  // The first reading tells nothing, so there is one entry. It is 1, the state before the change,
  // while the file holds 2 afterwards: telling comes first and writing second.
  expect(noDisco).toEqual([1]);
  expect(guardado(arquivo).movimentos).toHaveLength(2);
});

test('movements that the cap let go never come back as news', () => {
  const { banco, relogio } = novoBanco();
  // Following has to begin in June 2019, before the first movement of 2020. Otherwise the old
  // movements would be silent because of their age, and the test wouldn't show that the bank
  // remembers what it let go.
  relogio.agora -= 5 * 365 * 24 * HORA;
  banco.monitorar(NUMERO);
  relogio.agora += 5 * 365 * 24 * HORA;
  const dia = (indice: number) => new Date(Date.UTC(2020, 0, 1 + indice)).toISOString();
  const antigos = Array.from({ length: 300 }, (_, indice) => mov(dia(indice)));
  const recentes = Array.from({ length: 300 }, (_, indice) => mov(dia(300 + indice), 'Juntada'));
  // 600 movements come in and at most 400 stay. When the page brings its 300 old ones again, those
  // that had to go must still count as known, so the result is 0.
  banco.registrarResultado(resultado(daTela(antigos), item(recentes)));
  expect(banco.obter(NUMERO)?.quantidadeMovimentos).toBeLessThanOrEqual(400);
  expect(banco.registrarResultado(resultado(daTela(antigos))).novasMovimentacoes).toBe(0);

  // What two sources tell alike gives way before what one alone tells.
  const despachos = Array.from({ length: 219 }, (_, indice) => dia(indice).slice(0, 10));
  // The page and the statistics bring 220 rows each, the same acts in different words. Together
  // these 440 exceed the cap of 400.
  const ler = (...novos: readonly Movimentacao[]) =>
    banco.registrarResultado(
      resultado(
        daTela([...novos, mov('2019-12-01', 'Julgado procedente o pedido'), ...despachos.map((data) => mov(data))], {
          numero: OUTRO,
        }),
        item([mov('2019-12-01', 'Procedência'), ...despachos.map((data) => mov(data, 'Mero expediente'))], {
          numero: OUTRO,
        }),
      ),
    );
  ler();
  // The statistics' 220 rows gave way and the page's 220 stayed. Among them is the judgment of
  // December 2019, the oldest of the acts; had the oldest rows been cut instead, the situation
  // would no longer be 'sentenciado'.
  expect(banco.obter(OUTRO)).toMatchObject({ quantidadeMovimentos: 220, situacao: { codigo: 'sentenciado' } });
  expect(ler().novasMovimentacoes).toBe(0);
  // What the page adds to a day of which another source's rows had to go is news.
  expect(ler(mov(despachos[2]!, 'Sentença')).novasMovimentacoes).toBe(1);

  // However long a lawsuit is, what the statistics enter late is told.
  const dias = Array.from({ length: 400 }, (_, indice) => dia(indice).slice(0, 10));
  const numero = '9'.repeat(20);
  const lerLongo = (...tardios: readonly Movimentacao[]) => {
    const daEstatistica = [...tardios, ...dias.map((data) => mov(data, 'Mero expediente'))];
    const pagina = dias.map((data) => mov(data));
    return banco.registrarResultado(resultado(daTela(pagina, { numero }), item(daEstatistica, { numero })));
  };
  lerLongo();
  // The page's 400 rows fill the cap by themselves, so there is no room for the statistics' equal
  // rows. An act that the statistics add late, on the 391st day, must count all the same.
  expect(lerLongo(mov(dias[390]!, 'Trânsito em julgado')).novasMovimentacoes).toBe(1);
});

test('equal acts that the court lists apart stay apart; complements tell others apart or are added later', () => {
  const { banco } = novoBanco();
  const juntada = mov('2024-05-10', 'Juntada de documento');
  banco.registrarResultado(resultado(daTela([juntada, juntada, juntada])));
  // Equal rows of one page are counted, not merged: three known and three read leave nothing new.
  expect(banco.registrarResultado(resultado(daTela([juntada, juntada, juntada]))).novasMovimentacoes).toBe(0);
  expect(banco.obter(NUMERO)?.quantidadeMovimentos).toBe(3);
  // Four equal rows against three known ones make exactly one new act.
  expect(banco.registrarResultado(resultado(daTela(Array(4).fill(juntada)))).novasMovimentacoes).toBe(1);

  // The court completes the text of an act later, and not every way of reading brings it.
  const decisao = (complemento: string) => resultado(daTela([mov('2024-05-12', 'Decisão', { complemento }), juntada]));
  // The four readings differ in the text of the complement alone. The first brings the decision
  // and counts as 1; the others find the same act again, whether its text has come or is missing
  // once more.
  const contadas = ['', 'Defiro.', '', 'Defiro.'].map((texto) => banco.registrarResultado(decisao(texto)));
  expect(contadas.map(({ novasMovimentacoes }) => novasMovimentacoes)).toEqual([1, 0, 0, 0]);
  // Nobody has seen it yet, whatever its text.
  expect(banco.obter(NUMERO)?.movimentos[0]).toMatchObject({ complemento: 'Defiro.', nova: true });

  const suspensao = (mais: Partial<Movimentacao>) => item([mov('2024-05-11', 'Suspensão', mais)], { numero: OUTRO });
  banco.registrarResultado(
    resultado(suspensao({ complemento: 'um' }), suspensao({ complemento: 'outro' }), suspensao({})),
  );
  banco.registrarResultado(resultado(suspensao({ complementos: ['Tema 1', ''] })));
  banco.registrarResultado(resultado(suspensao({ complementos: ['Tema 2'] })));
  const complementos = banco.obter(OUTRO)?.movimentos.map(({ complementos }) => complementos);
  // The three rows 'um', 'outro' and the one without a complement stay three. 'Tema 1' is added to
  // one of them, without the empty entry beside it, and 'Tema 2' neither replaces it nor makes a
  // fourth row.
  expect(complementos).toEqual([['Tema 1'], undefined, undefined]);
});

// Each case holds its name, the names expected as news, and a reading before and after. A changed
// status rewrites the row, while another date or another party makes a new one. In the last case
// the hours vanish from two petitions and a third comes at 17:00Z on 12 May: one is news, not
// three.
test.each<[string, string[], ItemPesquisa, ItemPesquisa]>([
  [
    'what has become of a hearing, which its court writes into the old text',
    [],
    daTela([mov('2024-05-10', 'Audiência Designada', { complemento: 'Conciliação 15/09\n Situacão: Pendente' })]),
    daTela([mov('2024-05-10', 'Audiência Designada', { complemento: 'Conciliação 15/09 Situacão: Realizada' })]),
  ],
  [
    'a hearing that was moved',
    ['Audiência Designada'],
    daTela([mov('2024-05-10', 'Audiência Designada', { complemento: 'Conciliação 15/09 Situacão: Pendente' })]),
    daTela([mov('2024-05-10', 'Audiência Designada', { complemento: 'Conciliação 22/09 Situacão: Pendente' })]),
  ],
  [
    'the summons of the other party, where a summary shows the last act alone',
    ['Intimação'],
    daTela([mov('2024-05-10', 'Intimação', { complemento: 'Ao autor' })]),
    daTela([mov('2024-05-10', 'Intimação', { complemento: 'Ao réu' })]),
  ],
  [
    'a lawsuit that the statistics send again with other hours, and with one act more',
    ['Petição'],
    item(['2024-05-10T14:00:00Z', '2024-05-12T14:00:00Z'].map((data) => mov(data, 'Petição'))),
    item(['2024-05-10', '2024-05-12', '2024-05-12T17:00:00Z'].map((data) => mov(data, 'Petição'))),
  ],
])('one act, one notice: %s', (_caso, novas, antes, depois) => {
  const { banco } = novoBanco();
  banco.registrarResultado(resultado(antes), { monitorar: true });
  const ler = () => nomes(banco.registrarResultado(resultado(depois)).mudancas[0]?.novas);
  // The second reading comes twice. It has to tell its news the first time and nothing the second,
  // which would fail if the changed row weren't kept.
  expect([ler(), ler()]).toEqual([novas, []]);
  // Rows before plus news: the hearing whose status changed stays at 1 + 0 = 1, and the petitions
  // go to 2 + 1 = 3.
  expect(banco.obter(NUMERO)?.movimentos).toHaveLength(antes.movimentos!.length + novas.length);
});

test('a movement of which only the code was known finds its name, and isn’t news for that', () => {
  const { banco } = novoBanco();
  const daLei = { codigo: '123', nomeNaFonte: 'Movimento nacional 123' };
  const porMni = (nome: string, mais: Partial<Movimentacao> = {}) =>
    banco.registrarResultado(resultado(item([mov('2024-05-20', nome, { ...daLei, ...mais })], { fonte: FONTE_MNI })));
  // The name is a stopgap made from the code, and semNome says so. The bank must not offer it as
  // the name of code 123, hence undefined on the next line.
  porMni('código 123', { semNome: true });
  expect(banco.nomesDe(NUMERO).movimentos.get('123')).toBeUndefined();
  // Another lawsuit, from another source, teaches the bank that code 123 is 'Remessa'. nomesDe for
  // the first lawsuit then finds that name too.
  banco.registrarResultado(resultado(item([mov('2024-05-01', 'Remessa', { codigo: '123' })], { numero: OUTRO })));
  expect(porMni(banco.nomesDe(NUMERO).movimentos.get('123')!).novasMovimentacoes).toBe(0);
  // One row, not two: the row that bore the code has been given its name, and the act wasn't
  // entered a second time.
  expect(nomes(banco.obter(NUMERO)?.movimentos)).toEqual(['Remessa']);
});

test('the system in which a lawsuit runs is that of its first instance, and is remembered', () => {
  const { banco, base } = novoBanco();
  const comSistema = (sistema: string | undefined, grau: string) => item([mov('2024-05-10')], { sistema, grau });
  // Both instances name a system, and SAJ of the first instance wins over eproc of the appeal. The
  // next reading names none and must not erase what is known.
  banco.registrarResultado(resultado(comSistema('SAJ', 'G1'), comSistema('eproc', 'G2')));
  banco.registrarResultado(resultado(comSistema(undefined, 'G1')));
  expect([banco.sistemaDe(NUMERO), banco.sistemaDe(OUTRO)]).toEqual(['SAJ', '']);
  // A second bank on the same folder has nothing but the file to go by, so this shows that the
  // system is stored.
  expect(novoBanco({ base }).banco.sistemaDe(NUMERO)).toBe('SAJ');
  // A new reading of the first instance does change the answer, which the eproc of the appeal
  // could not do above.
  banco.registrarResultado(resultado(comSistema('eproc', 'G1')));
  expect(banco.sistemaDe(NUMERO)).toBe('eproc');
});

test("the court's own page wins over other sources, and an older reading never over a newer one", () => {
  const { banco } = novoBanco();
  const detalhes = { foro: 'Capital' };
  banco.registrarResultado(
    resultado(
      item([mov('2024-05-10', 'Conclusão'), mov('2024-05-11', 'Publicação')]),
      daTela([mov('2024-05-10', 'Conclusos para decisão')], {
        classe: 'Cobrança',
        partes: ['Ana'],
        etiquetas: ['Suspenso'],
        detalhes,
      }),
    ),
  );
  // On 10 May the page's 'Conclusos para decisão' takes the place of the statistics' Conclusão.
  // Publicação of 11 May has no counterpart on the page and stays.
  expect(nomes(banco.obter(NUMERO)?.movimentos)).toEqual(['Publicação', 'Conclusos para decisão']);
  expect(banco.obter(NUMERO)).toMatchObject({
    situacao: { codigo: 'suspenso', conferidoEm: '2024-06-01T10:00:00.000Z', fonte: TELA },
  });

  // This reading is of 30 May and arrives after that of 1 June. The time of reading decides and
  // not the order of arrival, so the class 'Antiga' is passed over.
  banco.registrarResultado(resultado(daTela([], { consultadoEm: '2024-05-30T10:00:00.000Z', classe: 'Antiga' })));
  expect(banco.obter(NUMERO)?.classe).toBe('Cobrança');
  banco.registrarResultado(resultado(daTela([], { consultadoEm: '2024-06-02T10:00:00.000Z', classe: 'Execução' })));
  // A newer reading replaces what it brings, here the class. Parties, labels and details that it
  // doesn't mention stay as the earlier page had them.
  expect(banco.obter(NUMERO)).toMatchObject({ classe: 'Execução', partes: ['Ana'], etiquetas: ['Suspenso'], detalhes });
  // A clock that ran ahead doesn't keep later readings out.
  banco.registrarResultado(resultado(daTela([], { consultadoEm: '2025-06-02T10:00:00.000Z' })));
  banco.registrarResultado(resultado(daTela([], { consultadoEm: '2024-06-03T10:00:00.000Z', classe: 'Inventário' })));
  expect(banco.obter(NUMERO)?.classe).toBe('Inventário');
});

test('an update that takes an earlier reading doesn’t set back when the court was read', () => {
  const { banco } = novoBanco();
  const ler = (consultadoEm: string) => {
    banco.registrarResultado(resultado(daTela([mov('2024-05-10')], { consultadoEm })));
    return banco.obter(NUMERO)?.tribunalEm;
  };
  const ultima = '2024-06-01T11:00:30.000Z';
  // The second reading is 30 seconds older than the first. tribunalEm must stay at 11:00:30, or
  // the court would seem to have been read earlier than it was.
  expect([ler(ultima), ler('2024-06-01T11:00:00.000Z')]).toEqual([ultima, ultima]);
  // A clock that ran ahead is forgotten.
  expect([ler('2025-06-01T11:00:00.000Z'), ler(ultima)].at(-1)).toBe(ultima);
});

test('what was decided after the court’s page was read goes before its label, and only what the page showed is the court’s', () => {
  const { banco } = novoBanco();
  const etiquetas = ['Em grau de recurso', 'Tramitação prioritária'];
  const situacao = () => banco.obter(NUMERO)?.situacao;
  banco.registrarResultado(resultado(daTela([mov('2024-05-10', 'Remetidos os autos')], { etiquetas, detalhes: {} })));
  // A line of a list shows nothing of the lawsuit.
  banco.registrarResultado(resultado(daTela([], { consultadoEm: '2024-06-20T10:00:00.000Z' })));
  // The line of a list is dated 20 June, but it shows neither movements nor labels. The label
  // still counts as checked on 1 June, when the page itself was read.
  expect(situacao()).toMatchObject({ codigo: 'recurso', conferidoEm: '2024-06-01T10:00:00.000Z' });
  // Robots and summaries show movements, and no labels.
  const semEtiquetas = { consultadoEm: '2024-07-20T10:00:00.000Z' };
  banco.registrarResultado(resultado(daTela([mov('2024-07-01', 'Julgado procedente o pedido')], semEtiquetas)));
  // The judgment of 1 July is later than the label read on 1 June and goes before 'Em grau de
  // recurso'. The court's page showed it, so conferidoEm moves to the time of this reading.
  expect(situacao()).toMatchObject({ codigo: 'sentenciado', conferidoEm: '2024-07-20T10:00:00.000Z' });
  banco.registrarResultado(resultado(item([mov('2024-08-01T10:00:00.000Z', 'Trânsito em julgado')])));
  // Trânsito em julgado comes from the statistics. It decides the situation but wasn't seen on the
  // court's page, so conferidoEm must be gone. The priority still comes from the label 'Tramitação
  // prioritária'.
  expect(situacao()).toMatchObject({ codigo: 'transitado', prioridade: true });
  expect(situacao()).not.toHaveProperty('conferidoEm');
});

test('the page of an appeal that is over, read by hand, closes no lawsuit', () => {
  const { banco, relogio } = novoBanco();
  banco.monitorar(NUMERO);
  // Reads the appeal's own page, which says 'Baixado' and lists 'Baixa Definitiva', and gives back
  // the situation of the lawsuit as a whole.
  const lerRecurso = (consultadoEm = '2024-06-01T10:00:00.000Z') => {
    const recurso = { grau: 'G2', etiquetas: ['Baixado'], detalhes: {}, consultadoEm };
    banco.registrarResultado(resultado(daTela([mov('2024-05-31', 'Baixa Definitiva')], recurso)));
    return banco.obter(NUMERO)?.situacao?.codigo;
  };
  banco.registrarResultado(resultado(item([mov('2024-05-10', 'Remetidos os autos ao Tribunal de Justiça')])));
  // The appeal has ended, which sends the lawsuit back to its first instance and doesn't end it.
  // It therefore stays 'andamento' and is not taken for closed.
  expect(lerRecurso()).toBe('andamento');
  // Nor does it take the label of the lawsuit's own page away.
  banco.registrarResultado(resultado(daTela([mov('2024-05-11')], { etiquetas: ['Suspenso'], detalhes: {} })));
  expect(lerRecurso()).toBe('suspenso');
  // Nor does it make that label younger than it is.
  relogio.agora += 30 * 24 * HORA;
  expect(lerRecurso('2024-07-01T10:00:00.000Z')).toBe('suspenso');
  // The appeal was read on 1 July, but the label 'Suspenso' comes from the lawsuit's own page of 1
  // June and keeps that date.
  expect(banco.obter(NUMERO)?.situacao?.conferidoEm).toBe('2024-06-01T10:00:00.000Z');
  banco.registrarResultado(resultado(item([mov('2024-06-20T10:00:00.000Z', 'Procedência')])));
  // Procedência of 20 June lies after the label's date of 1 June and so prevails. Had the reading
  // of the appeal moved that date to 1 July, the lawsuit would wrongly stay 'suspenso'.
  expect(banco.obter(NUMERO)?.situacao?.codigo).toBe('sentenciado');
});

test('a lawsuit that moved to eproc is no longer “migrado” once it is read there, whether or not its news were seen', () => {
  const { banco, relogio } = novoBanco();
  const ler = (fonte: string, ...movimentos: readonly Movimentacao[]) =>
    banco.registrarResultado(
      resultado(daTela(movimentos, { fonte, consultadoEm: new Date(relogio.agora).toISOString() })),
    );
  banco.monitorar(NUMERO);
  ler('TJSP — e-SAJ', mov('2024-05-10'));
  // Following began on 1 June and the acts below are of 4 June. The clock has to pass them before
  // they are read.
  relogio.agora += 5 * 24 * HORA;
  ler('TJSP — e-SAJ', mov('2024-06-04', 'Processo migrado para o eproc'), mov('2024-05-10'));
  expect(banco.obter(NUMERO)?.situacao?.codigo).toBe('migrado');
  ler('TJSP — eproc', mov('2024-06-04', 'Recebidos os autos'), mov('2024-05-10'));
  // The move and 'Recebidos os autos' are both of 4 June and both unseen, hence 2. Although the
  // older system's row about the move is still held for its notice, it no longer decides the
  // situation.
  expect(banco.obter(NUMERO)).toMatchObject({ novidades: 2, situacao: { codigo: 'andamento' } });
});

test('a lawsuit that ended in one system and is read in two ends once, though nobody has seen it yet', () => {
  const { banco, relogio } = novoBanco();
  const ler = (fonte: string, ...movimentos: readonly Movimentacao[]) => {
    // Each reading takes place a day after the one before, so that it counts as the newer one and
    // its situation would win.
    relogio.agora += 24 * HORA;
    const pagina = daTela(movimentos, { fonte, consultadoEm: new Date(relogio.agora).toISOString() });
    return banco.registrarResultado(resultado(pagina)).mudancas.map(({ situacaoDepois }) => situacaoDepois);
  };
  const noEsaj = () => ler('TJSP — e-SAJ', mov('2024-06-02', 'Arquivado Definitivamente'), mov('2024-05-10'));
  const noEproc = () => ler('TJSP — eproc', mov('2024-06-02', 'Baixa Definitiva'), mov('2024-05-10'));
  banco.monitorar(NUMERO);
  ler('TJSP — e-SAJ', mov('2024-05-10'));
  relogio.agora += 2 * 24 * HORA;
  noEsaj();
  noEproc();
  // Each system has told the ending once in its own words, 'Arquivado Definitivamente' and 'Baixa
  // Definitiva' of the same day. Reading them in turn four more times must tell neither a new act
  // nor a change of situation back and forth.
  expect([noEsaj(), noEproc(), noEsaj(), noEproc()].flat()).toEqual([]);
});

test('what a page lists last of a day stands last, whatever hour another source tells', () => {
  const { banco } = novoBanco();
  const suspenso = mov('2024-06-01', 'Processo suspenso');
  banco.registrarResultado(
    resultado(daTela([suspenso]), item([mov('2024-06-01T13:00:00.000Z', 'Suspensão ou sobrestamento')])),
  );
  // The page lists the newest act first and gives no hours. Its order puts 'Levantada a suspensão'
  // after the suspension, and that must hold against the 13:00Z which the statistics give for the
  // suspension; going by hours, the lawsuit would still be suspended.
  banco.registrarResultado(resultado(daTela([mov('2024-06-01', 'Levantada a suspensão do processo'), suspenso])));
  expect(banco.obter(NUMERO)).toMatchObject({
    situacao: { codigo: 'andamento' },
    ultimoMovimento: { nome: 'Levantada a suspensão do processo' },
  });
});

test('a line of a result list becomes the class only of a lawsuit that has none', () => {
  const { banco } = novoBanco();
  const linha = 'Cobrança - Recebido em 02/05/2024';
  // In a result list the class is the same text as the description. That tells a line of a list
  // from a class that the lawsuit's page shows.
  const daLista = (numero: string) => daTela([], { numero, classe: linha, descricao: linha });
  banco.registrarResultado(resultado(daTela([mov('2024-05-10')], { classe: 'Procedimento Comum Cível' })));
  banco.registrarResultado(resultado(daLista(NUMERO), daLista(OUTRO)));
  // The first lawsuit has a proper class and keeps it. The second has none, and the line is better
  // than nothing.
  expect([banco.obter(NUMERO)?.classe, banco.obter(OUTRO)?.classe]).toEqual(['Procedimento Comum Cível', linha]);
});

test("a copy, which takes part in every search like the bank's own, brings nothing back and makes nothing look new", () => {
  const { banco, relogio } = novoBanco();
  banco.definirCarteira([OUTRO]);
  // The number stands in the portfolio, but no source has told anything of it yet, so there is no
  // copy to offer to a search.
  expect(banco.cache_item(OUTRO)).toBeNull();
  banco.registrarResultado(resultado(item([mov('2024-05-10')])));
  const copia = banco.cache_item(NUMERO)!;
  expect(copia).toMatchObject({ doBanco: true, data: '2024-05-10', atualizadoEm: '2024-06-01T12:00:00.000Z' });
  // The bank's time of 12:00Z is shown as 09:00, the hour in Brasília, three hours behind UTC.
  expect(copia.aviso).toBe('Dados guardados em 01/06/2024, 09:00.');

  relogio.agora += HORA;
  const processo = { numero: NUMERO, fontes: [copia.fonte] } as unknown as ProcessoConsolidado;
  // Neither does what a silent source had answered before.
  const antiga = { ...item([mov('2024-05-09')]), doArquivo: true } as const;
  // The result names the copy's source and DataJud, but the DataJud item is marked doArquivo, an
  // older answer. Neither may renew atualizadoEm, although an hour has passed, and the bank must
  // not appear among its own sources.
  banco.registrarResultado({ itens: [copia, antiga], processos: [{ ...processo, fontes: [copia.fonte, DATAJUD] }] });
  expect(banco.obter(NUMERO)).toMatchObject({ atualizadoEm: '2024-06-01T12:00:00.000Z', fontes: [DATAJUD] });
  banco.registrarResultado({ itens: [copia], processos: [{ ...processo, fontes: [copia.fonte, 'DJEN/CNJ'] }] });
  // DJEN/CNJ is a source that the record didn't have and is added. The name under which the copy
  // took part is left out again.
  expect(banco.obter(NUMERO)?.fontes).toEqual([DATAJUD, 'DJEN/CNJ']);
});

test('changes of followed lawsuits go to whoever tells of them', () => {
  const { banco, aoMudar } = novoBanco();
  const ler = (...movimentos: Movimentacao[]) =>
    banco.registrarResultado(resultado(item(movimentos)), { origem: 'atualizacao' });
  ler(mov('2024-05-10'));
  ler(mov('2024-05-11'));
  banco.definirCarteira([NUMERO]);
  ler(mov('2024-05-11', 'Juntada'));
  // Two new acts have come by now, one while nobody followed the lawsuit and one while it merely
  // stood in the portfolio. Neither is told to aoMudar.
  expect(aoMudar).not.toHaveBeenCalled();
  banco.monitorar(NUMERO);
  const escrita = ler(mov('2024-05-12', 'Processo suspenso'));
  // The id isn't written out but checked for its form, 24 hexadecimal digits. The act is told
  // although it is dated before following began, because a source that had already answered brings
  // it as something new.
  const mudanca = {
    numero: NUMERO,
    novas: [{ id: expect.stringMatching(/^[0-9a-f]{24}$/), data: '2024-05-12', nome: 'Processo suspenso' }],
    situacaoAntes: 'Em andamento',
    situacaoDepois: 'Suspenso',
  };
  expect(escrita.mudancas).toMatchObject([mudanca]);
  // aoMudar gets the same changes that the call returns, and gets them once, so a caller that also
  // passes on the returned ones would tell them twice.
  expect(aoMudar).toHaveBeenCalledExactlyOnceWith(escrita.mudancas);
  // A label alone changes the situation without a movement.
  expect(
    banco.registrarResultado(resultado(daTela([], { etiquetas: ['Arquivado'], detalhes: {} }))).mudancas,
  ).toMatchObject([{ novas: [], situacaoAntes: 'Suspenso', situacaoDepois: 'Arquivado' }]);
});

test('a followed lawsuit is due every six hours, sooner and with growing patience after failures', () => {
  const { banco, relogio } = novoBanco();
  banco.monitorar(NUMERO, true, { tribunal: 'TJRJ' });
  // 'sem número' is no valid number and drops out without an error, so a bad entry doesn't stop
  // the rest of the portfolio from being registered.
  banco.definirCarteira([OUTRO, 'sem número']);
  expect(banco.pendentes()).toEqual([NUMERO, OUTRO]);
  // Even when asked for no places at all, the bank hands out one lawsuit, so the queue can't come
  // to a standstill.
  expect(banco.pendentes(0)).toEqual([NUMERO]);
  expect(banco.listar()).toHaveLength(1);
  expect(banco.listar({ daCasa: true })).toHaveLength(2);
  expect(banco.estatisticas(true).total).toBe(2);
  const espera = () => (Date.parse(banco.obter(NUMERO)!.proximaConsulta) - relogio.agora) / MINUTO;
  const esperas = Array.from({ length: 7 }, () => {
    banco.registrarConsulta(NUMERO, { sucesso: false, erro: 'fora do ar' });
    return espera();
  });
  // The wait doubles with each failure in a row, 2, 4, 8 and so on, and stops growing at 64
  // minutes. A court that is down for long is still tried about once an hour.
  expect(esperas).toEqual([2, 4, 8, 16, 32, 64, 64]);
  expect(banco.obter(NUMERO)).toMatchObject({ ultimaFalha: 'fora do ar', ultimaConsulta: '' });
  // The lawsuit would have to wait 64 minutes after its seventh failure. This call makes it due at
  // once.
  banco.adiantarFalhos(); // somebody presses for it
  expect(banco.pendentes()).toContain(NUMERO);
  banco.registrarConsulta(NUMERO);
  expect(espera()).toBe(360);
  // A source that matters was silent.
  banco.registrarConsulta(NUMERO, { sucesso: false, erro: 'fora do ar' });
  const emParte = Array.from({ length: 7 }, () => {
    banco.registrarConsulta(NUMERO, { emParte: true });
    return espera();
  });
  // An answer in part is tried again after an hour, six times. At the seventh the bank settles for
  // what there is and goes back to six hours, 360 minutes, so that one silent source doesn't keep
  // the lawsuit in the queue for good.
  expect(emParte).toEqual([60, 60, 60, 60, 60, 60, 360]);
  // One that wasn't asked for comes before those that made its source rest.
  banco.registrarConsulta(NUMERO);
  // The full query above starts the count afresh. Seven answers in part with poupada then give 30
  // minutes and not 360: a source that wasn't asked hasn't failed, and such turns don't use up the
  // patience.
  for (let vez = 0; vez < 7; vez++) banco.registrarConsulta(NUMERO, { emParte: true, poupada: true });
  expect(espera()).toBe(30);
  banco.registrarConsulta(NUMERO);
  expect(banco.obter(NUMERO)?.ultimaFalha).toBe('');
  expect(banco.pendentes()).toEqual([OUTRO]);
  relogio.agora += 7 * HORA;
  // Seven hours are more than the six between queries, so NUMERO is due again. OUTRO goes first,
  // since it hasn't been queried yet.
  expect(banco.pendentes()).toEqual([OUTRO, NUMERO]);
  banco.definirCarteira([]);
  banco.monitorar(NUMERO, false);
  expect(banco.pendentes()).toEqual([]);
});

test('a followed lawsuit that goes by another number stays followed', () => {
  const { banco } = novoBanco();
  const seguidos = () => banco.listar().map(({ numero }) => numero);
  banco.definirCarteira([NUMERO, OUTRO]);
  // What goes over to the new number is that somebody follows the lawsuit. NUMERO merely stands in
  // the portfolio at this point, so OUTRO isn't followed afterwards.
  banco.renumerar({ de: NUMERO, para: OUTRO });
  expect(seguidos()).toEqual([]);
  banco.monitorar(NUMERO);
  banco.renumerar({ de: NUMERO, para: '' });
  banco.renumerar({ de: NUMERO, para: OUTRO });
  // The old number still stands in the portfolio and stays followed beside the new one. Where it
  // has left the portfolio, as in the next test, the new number alone remains.
  expect(seguidos().sort()).toEqual([NUMERO, OUTRO]);
});

test('what happened under the new number before the office knew it is news, and what was told under the old one isn’t', () => {
  const { banco, relogio } = novoBanco();
  const ler = (numero: string, ...dias: readonly string[]) =>
    banco
      .registrarResultado(
        resultado(
          daTela(
            dias.map((data) => mov(data, `Ato de ${data}`)),
            { numero },
          ),
        ),
      )
      .mudancas.flatMap(({ novas }) => novas.map(({ data }) => data));
  banco.definirCarteira([NUMERO]);
  banco.monitorar(NUMERO);
  relogio.agora += 10 * 24 * HORA;
  expect(ler(NUMERO, '2024-05-01', '2024-06-05')).toEqual(['2024-06-05']);
  relogio.agora += 10 * 24 * HORA;
  banco.definirCarteira([OUTRO]);
  banco.renumerar({ de: NUMERO, para: OUTRO });
  expect(banco.listar().map(({ numero }) => numero)).toEqual([OUTRO]);
  // 5 June was told under the old number and 1 May lies before following began. What remains is 15
  // June, although OUTRO itself was entered on 21 June: the beginning and the known acts are
  // carried over from the old number.
  expect(ler(OUTRO, '2024-05-01', '2024-06-05', '2024-06-15')).toEqual(['2024-06-15']);
  const lido = diario('2024-05-20', '2024-06-15');
  // The helper writes the first number into its publications, so both the items and the identifier
  // have to be changed, or the answer would belong to the old number.
  const itens = lido.itens!.map((publicacao) => ({ ...publicacao, numero: OUTRO }));
  const [mudanca] = banco.registrarResultado({ ...lido, itens, identificador: OUTRO }).mudancas;
  expect(mudanca?.publicacoes.map(({ data }) => data)).toEqual(['2024-06-15']);
});

test('under its right number, a lawsuit tells of its appeal too what came since the office follows it', () => {
  const { banco, relogio } = novoBanco();
  banco.monitorar(NUMERO);
  relogio.agora += 100 * 24 * HORA;
  banco.renumerar({ de: NUMERO, para: OUTRO });
  relogio.agora += HORA;
  const primeiroGrau = daTela([mov('2024-06-10', 'Remetidos os autos em grau de recurso')], { numero: OUTRO });
  const recurso = daTela([mov('2024-07-02', 'Negado provimento ao recurso')], { numero: OUTRO, grau: 'G2' });
  const [mudanca] = banco.registrarResultado(resultado(primeiroGrau, recurso)).mudancas;
  // The office has followed the lawsuit since 1 June, while OUTRO has existed for an hour. The
  // acts of 10 June and 2 July are told of both instances, even though it is the first answer of
  // either page under this number.
  expect(nomes(mudanca?.novas)).toEqual(['Negado provimento ao recurso', 'Remetidos os autos em grau de recurso']);
});

test('a lawsuit that a search found is asked for as soon as somebody follows it, unless the gazette has answered', () => {
  const { banco, relogio } = novoBanco();
  const achado = (numero: string) => ({ itens: [item([mov('2024-05-10')], { numero })] });
  const [daBusca, doNumero, daLista] = ['7'.repeat(20), '8'.repeat(20), '9'.repeat(20)] as const;
  for (const numero of [NUMERO, OUTRO, doNumero, daLista]) banco.registrarResultado(achado(numero));
  // For this number the gazette has answered already, so entering it in the portfolio leaves
  // nothing urgent to ask.
  banco.registrarResultado({ ...diario(), identificador: doNumero });
  relogio.agora += 5 * MINUTO;
  banco.monitorar(NUMERO);
  banco.definirCarteira([OUTRO, doNumero]);
  banco.registrarResultado(achado(daBusca), { monitorar: true });
  // The order among them isn't the point here, so both sides are sorted. doNumero is missing
  // because of the gazette's answer, and daLista because nobody follows it yet.
  expect(banco.pendentes().sort()).toEqual([NUMERO, OUTRO, daBusca].sort());
  expect([NUMERO, doNumero].map((numero) => banco.obter(numero)?.ultimaConsulta)).toEqual([
    '',
    '2024-06-01T12:00:00.000Z',
  ]);
  // What came since a search of weeks ago is how things stood.
  relogio.agora += 30 * 24 * HORA;
  const lido = item([mov('2024-05-10'), mov('2024-06-20', 'Sentença')], { numero: daLista });
  expect(banco.registrarResultado({ itens: [lido] }, { monitorar: true }).novasMovimentacoes).toBe(0);
});

test('a clock that ran ahead keeps no lawsuit waiting', () => {
  const { banco, relogio } = novoBanco();
  banco.definirCarteira([NUMERO, OUTRO]);
  relogio.agora += 365 * 24 * HORA;
  banco.registrarConsulta(NUMERO);
  relogio.agora -= 365 * 24 * HORA;
  // The query left NUMERO with a due date in June 2025. Once the clock is right again, that date
  // can't be real, so the lawsuit counts as due instead of waiting a year. OUTRO still goes first,
  // as it was never queried.
  expect(banco.pendentes()).toEqual([OUTRO, NUMERO]);
  banco.registrarConsulta(NUMERO);
  // A query with the right clock puts the due date in order: NUMERO waits its six hours, and OUTRO
  // alone is pending.
  expect(banco.quantosPendentes()).toBe(1);
});

test('a large portfolio leaves half of the places to the followed lawsuits', () => {
  const { banco, relogio } = novoBanco();
  const numeros = Array.from({ length: 30 }, (_, indice) => String(indice).padStart(20, '0'));
  banco.definirCarteira(numeros);
  relogio.agora += HORA;
  for (const numero of [NUMERO, OUTRO, '9'.repeat(20)]) banco.monitorar(numero);
  // The portfolio has waited an hour longer and would fill the four places by age alone. Two
  // places go to followed lawsuits and two to the portfolio, taking turns so that neither waits
  // for the other.
  expect(banco.pendentes(4)).toEqual([NUMERO, ...numeros.slice(0, 2), OUTRO]);
  // With places for everybody, the 30 of the portfolio and the 3 followed ones come out, none of
  // them twice.
  expect(banco.pendentes(100)).toHaveLength(33);

  // After a weekend all of them are due, and somebody registers one more.
  for (const numero of banco.pendentes(100)) banco.registrarConsulta(numero);
  relogio.agora += 60 * HORA;
  const novo = '8'.repeat(20);
  banco.definirCarteira([...numeros, novo]);
  // The 33 others have been due since six hours after their last query, but somebody who registers
  // a lawsuit is waiting to see it, so the new one goes first.
  expect(banco.pendentes(6).indexOf(novo)).toBe(0);
  // An import leaves most places to the others.
  const importados = Array.from({ length: 50 }, (_, indice) => String(7e19 + indice * 1e5));
  // The imported numbers are computed as floating-point values. Near 7e19 these lie 8192 apart, so
  // steps of 1e5 keep the fifty distinct, and below 1e21 String still writes the 20 digits in
  // full.
  banco.definirCarteira([...numeros, novo, ...importados]);
  // 51 lawsuits have never been queried. They get 2 of the 6 places, a third, so a large import
  // can't push the daily work aside.
  expect(banco.pendentes(6).filter((numero) => numero === novo || importados.includes(numero))).toHaveLength(2);
});

test('a full bank lets go what searches found, and nothing that the office follows', () => {
  const { base, arquivo } = novoBanco();
  const numeros = Array.from({ length: 20_000 }, (_, indice) => String(indice).padStart(20, '0'));
  const registros = numeros.map((numero, indice) => {
    // The times aren't real ones but sort as text: T0, T1, T10. Records 0 and 1 would be the first
    // to go by age, and are the followed one and the one in the portfolio.
    const registro = {
      ...registroVazio(numero, `2020-01-01T${indice}`, 'pesquisa'),
      monitorado: indice === 0,
      carteira: indice === 1,
    };
    return `"${numero}":${JSON.stringify(registro)}`;
  });
  writeFileSync(arquivo, `{"versao":1,"processos":{${registros.join()}}}`);
  const banco = criar({ base });
  banco.registrarResultado(resultado(item([mov('2024-05-10')])));
  // One lawsuit more than 20,000 makes the bank let go of some. The two oldest are spared because
  // the office has them, so record 10, the next in the order of text, has to go.
  expect([0, 1, 10].map((indice) => banco.obter(numeros[indice]) !== null)).toEqual([true, true, false]);
});

test('monitoring, the portfolio, notes and markers touch only what they name', () => {
  const { banco, base } = novoBanco();
  expect(() => banco.monitorar('123')).toThrow('Número CNJ inválido.');
  expect(banco.monitorar(NUMERO, false)).toEqual({ ok: true, monitorado: false });
  expect(banco.anotar(NUMERO, { resumo: 'x' })).toEqual({ ok: false });
  // Ending to follow an unknown number and writing a note on one create no record, and nothing is
  // written: the folder is still empty.
  expect(readdirSync(base)).toEqual([]);

  banco.definirCarteira([NUMERO]);
  expect(banco.obter(NUMERO)).toMatchObject({ carteira: true, monitorado: false });
  // Four notes leave two clients. 'Ana Maria' has the id of Ana and isn't entered again, 'Ana'
  // without an id is matched by name, and Rui is new.
  for (const cliente of [{ id: '1', nome: 'Ana' }, { id: '1', nome: 'Ana Maria' }, { nome: 'Ana' }, { nome: 'Rui' }]) {
    banco.anotar(NUMERO, { resumo: 'Cobrança contra Rui', cliente });
  }
  expect(banco.obter(NUMERO)).toMatchObject({
    resumoBusca: 'Cobrança contra Rui',
    clientes: [
      { id: '1', nome: 'Ana' },
      { id: '', nome: 'Rui' },
    ],
  });
  // Names of clients may change elsewhere, so this bank looks them up by id when it shows a
  // record: id 1 becomes 'Ana Prado', while Rui, who has no id, keeps the stored name. The search
  // must find the current name as well.
  const comNomes = criar({ base, nomesDosClientes: () => new Map([['1', 'Ana Prado']]) });
  expect(comNomes.obter(NUMERO)?.clientes.map(({ nome }) => nome)).toEqual(['Ana Prado', 'Rui']);
  expect(comNomes.listar({ q: 'prado', monitorados: false })).toHaveLength(1);

  banco.definirVerificacao(NUMERO, { motivo: 'O site pediu verificação.' });
  expect(banco.obter(NUMERO)?.verificacao).toMatchObject({ tipo: 'verificacao', em: '2024-06-01T12:00:00.000Z' });
  // A court that gives no answer the next time hasn't shown the rest either.
  banco.definirVerificacao(NUMERO, { tipo: 'manual', motivo: 'Só o 1º grau foi lido.', emParte: true });
  banco.definirVerificacao(NUMERO, { tipo: 'manual', motivo: 'O tribunal não foi lido.', causa: 'prazo' });
  expect(banco.obter(NUMERO)?.verificacao).toMatchObject({ causa: 'prazo', emParte: true });
  banco.definirVerificacao(NUMERO, null);
  expect(banco.obter(NUMERO)?.verificacao).toBeNull();
  expect(banco.remover(NUMERO)).toEqual({ removido: true });
  expect(banco.remover(NUMERO)).toEqual({ removido: false });
});

test('a stay that waits for another lawsuit carries a note, which is never stored', () => {
  const { banco, arquivo } = novoBanco();
  banco.registrarResultado(resultado(item([mov('2024-05-10', 'Recurso Especial Repetitivo')])));
  const nota = 'Sobrestamento: o processo aguarda tema repetitivo do STJ (não é um recurso deste processo).';
  expect(banco.obter(NUMERO)?.movimentos[0]?.nota).toBe(nota);
  // The note is worked out when a record is shown. The whole text of the file is searched, so no
  // other field or value of this record may contain the word either.
  expect(readFileSync(arquivo, 'utf8')).not.toContain('nota');
});

test('what is on disk is read again, in whatever layout another program left it, older records included', () => {
  const { banco, base, arquivo } = novoBanco();
  // Quotes, braces and a backslash inside a name are what could mislead the search for a record's
  // end, which counts braces byte by byte. Inside a text it must ignore them and skip whatever
  // follows a backslash; the second record shows that the cut fell in the right place.
  banco.registrarResultado(resultado(item([mov('2024-05-10', 'Diz que "}" é {\\}')]), item([], { numero: OUTRO })));
  const antes = banco.listar({ monitorados: false });
  expect(criar({ base }).listar({ monitorados: false })).toEqual(antes);

  const { situacao: _situacao, monitorado: _monitorado, verificacao: _nenhuma, ...antigo } = guardado(arquivo);
  // Indentation and a missing version make the quick reader give up, so the file is parsed as one
  // text. The fields taken out above are those that an older record may lack.
  writeFileSync(arquivo, JSON.stringify({ processos: { [NUMERO]: antigo } }, null, 1));
  const relido = criar({ base });
  // Without the field monitorado an older record counts as followed, and its missing situation is
  // worked out from the movements.
  expect(relido.listar()).toMatchObject([{ numero: NUMERO, monitorado: true, situacao: { codigo: 'andamento' } }]);
  relido.renumerar({ de: NUMERO, para: OUTRO });
  expect(relido.listar()).toMatchObject([{ numero: OUTRO }]);
  // The situation worked out on reading becomes part of the record's bytes, so the write that
  // renumerar causes puts it into the file.
  expect(guardado(arquivo).situacao.codigo).toBe('andamento');
});

test('a large bank is read ahead of need, in pieces: who comes in between has it whole and loses no write', async () => {
  const { base, arquivo } = novoBanco();
  const numeros = Array.from({ length: 2000 }, (_, indice) => String(indice).padStart(20, '0'));
  const registros = numeros.map((numero) => `"${numero}":${JSON.stringify(registroVazio(numero, '', 'pesquisa'))}`);
  writeFileSync(arquivo, `{"versao":1,"processos":{${registros.join()}}}`);

  // The three pauses in milliseconds let the call below come at different points of the reading in
  // pieces, from its very beginning onwards.
  for (const espera of [0, 10, 20]) {
    const banco = criar({ base });
    const adiantada = banco.adiantar();
    await esperar(espera);
    // This call can't wait, so it reads the rest of the file at once; the reading ahead must then
    // neither start over nor replace what was changed. At 10 ms the call takes back a following
    // that doesn't exist, so the count stays at 2000 instead of 2001.
    banco.monitorar(NUMERO, espera !== 10);
    await adiantada;
    expect(banco.listar()).toHaveLength(espera === 10 ? 2000 : 2001);
    // Another bank reads from disk what this one shows from memory; the two would differ if a
    // write had been lost.
    expect(criar({ base }).listar()).toEqual(banco.listar());
  }
});

test('nulls that a foreign file brings among the data close nobody’s lawsuits', () => {
  const { banco, base, arquivo } = novoBanco();
  banco.registrarResultado(resultado(item([mov('2024-05-10')], { partes: ['Ana'] })), { monitorar: true });
  // Nulls of three kinds: among the parties, in place of the class, and as the sole movement. The
  // first and the last are dropped from their lists, and the class keeps the default of an empty
  // record.
  const nulos = { ...guardado(arquivo), partes: [null, 'Ana'], classe: null, movimentos: [null] };
  // Without spaces the file has the layout that is cut record by record; with one it has to be
  // parsed whole. Both ways must treat nulls alike.
  for (const espacos of [0, 1]) {
    writeFileSync(arquivo, JSON.stringify({ versao: 1, processos: { [NUMERO]: nulos } }, null, espacos));
    expect(criar({ base }).listar()).toMatchObject([{ partes: ['Ana'], classe: '', quantidadeMovimentos: 0 }]);
  }
});

test('of a damaged file the whole records are kept, and the file itself is put aside', async () => {
  const { banco, base, arquivo } = novoBanco();
  banco.monitorar(NUMERO);
  banco.monitorar(OUTRO);
  // The cut takes the end of the second record, OUTRO, and leaves the first whole. The reader
  // keeps NUMERO, fails at the damage and can't parse the whole text either, so 1 record is saved.
  const cortado = readFileSync(arquivo, 'utf8').slice(0, -40);
  for (const [conteudo, salvos] of [
    [cortado, 1],
    ['', 0],
    ['[1]', 0],
  ] as const) {
    writeFileSync(arquivo, conteudo);
    const aoEstranhar = vi.fn();
    const danificado = criar({ base, aoEstranhar });
    await danificado.adiantar();
    expect(danificado.listar()).toHaveLength(salvos);
    expect(aoEstranhar).toHaveBeenCalledExactlyOnceWith(salvos);
    // Reading and listing leave the damaged file untouched, byte for byte. It is moved aside no
    // sooner than something has to be written.
    expect(readFileSync(arquivo, 'utf8')).toBe(conteudo);
    // As long as no new one could be written, the damaged file is all that there is.
    mkdirSync(`${arquivo}.novo`);
    // The folder stands where the new file would be written, so the write fails as it would on a
    // full disk. The damaged file must still be in its place then.
    expect(() => danificado.monitorar(OUTRO)).toThrow();
    expect(readFileSync(arquivo, 'utf8')).toBe(conteudo);
    rmdirSync(`${arquivo}.novo`);
    // The same call again: the change had stayed in memory, and now it reaches the disk together
    // with what was saved.
    danificado.monitorar(OUTRO);
    const aoLado = readdirSync(base).filter((nome) => nome.endsWith('.estranho'));
    // toContain and not toEqual, because the loop uses one folder and the files put aside in
    // earlier rounds are still there.
    expect(aoLado.map((nome) => readFileSync(join(base, nome), 'utf8'))).toContain(conteudo);
    // The saved records and OUTRO: 1 + 1 after the cut file, 0 + 1 after the others.
    expect(criar({ base }).listar()).toHaveLength(salvos + 1);
  }
});

test('a restored file takes the place of what was read, also while it is being read', async () => {
  const { banco, base, arquivo } = novoBanco();
  banco.monitorar(NUMERO);
  // This copy holds NUMERO alone. The file gets OUTRO as well on the next line, so the final list
  // shows which of the two was read.
  const restaurado = readFileSync(arquivo);
  banco.monitorar(OUTRO);
  const aberto = criar({ base });
  const adiantada = aberto.adiantar();
  writeFileSync(arquivo, restaurado);
  // Nothing is awaited since adiantar was called, so the reading of the former file is still under
  // way. reler has to come after the new file stands; the content read for the former one is then
  // thrown away, and the file is read again.
  aberto.reler();
  await adiantada;
  expect(aberto.listar().map(({ numero }) => numero)).toEqual([NUMERO]);
});

test('what belongs together is written once, and as far as it came', () => {
  const { banco, arquivo, base } = novoBanco();
  const falhar = () => {
    banco.monitorar(NUMERO);
    // Inside the batch the first change is made but not written, so the folder is still empty. The
    // invalid number then ends the batch with an error.
    expect(readdirSync(base)).toEqual([]);
    banco.monitorar('123');
  };
  expect(() => banco.deUmaVez(falhar)).toThrow('Número CNJ inválido.');
  // The error reached the caller, yet the change made before it was written. deUmaVez bundles
  // writes; it doesn't undo what was done before a failure.
  expect(guardado(arquivo).monitorado).toBe(true);
});

test('a write that fails says so and is made up for by the next one', () => {
  const base = join(novaPasta(), 'dados');
  // A plain file under the folder's name keeps the bank from creating its folder, which makes the
  // first write fail without any mock.
  writeFileSync(base, 'a file where the folder should be');
  const { banco, arquivo } = novoBanco({ base });
  expect(() => banco.monitorar(NUMERO)).toThrow();
  rmSync(base);
  banco.monitorar(OUTRO);
  // Both numbers are in the file, though NUMERO's own write failed. The change stayed in memory,
  // and each write is of the whole bank, so the next one brought it along.
  expect(Object.keys(JSON.parse(readFileSync(arquivo, 'utf8')).processos)).toEqual([NUMERO, OUTRO]);
});
