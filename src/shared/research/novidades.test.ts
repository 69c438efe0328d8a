/*
 * Pins down which rows of a lawsuit count as news and which ones the screens leave out as
 * repeated. Short texts such as "10 Despacho | 11 Sentença" are turned into acts of a named
 * source, and most cases compare what was known before with what is read now. `contados` fixes the
 * calendar for the table of cases, while the later tests set their own moments, because the day of
 * following, the last answer and the present decide the outcome together. Expected names stand in
 * the order in which the rows were read.
 */
import { expect, test } from 'vitest';
import { type Ato, atosNovos, publicacoesNovas, quemMostra, semRepetidos } from './novidades.js';

/**
 * It doesn't end in 0000, so the lawsuit began in the first instance and rows marked G2 count as
 * those of an appeal.
 */
const NUMERO = '00012347220248190001';
/**
 * `robô` and `janela` differ in name only: `quemMostra` makes both "tribunal e-SAJ", while
 * `recurso` becomes "tribunal e-SAJ recurso". Both kinds of `estatística` share one source,
 * whatever their degree.
 */
const FONTES: Readonly<Record<string, Omit<Ato, 'id' | 'data' | 'nome'>>> = {
  robô: { fonte: 'TJSP — consulta pública (e-SAJ)', oficial: true },
  janela: { fonte: 'TJSP — e-SAJ (consulta assistida)', oficial: true },
  recurso: { fonte: 'TJSP — e-SAJ (consulta assistida)', oficial: true, grau: 'G2' },
  eproc: { fonte: 'TJSP — eproc (consulta assistida)', oficial: true },
  estatística: { fonte: 'DataJud/CNJ', grau: 'G1' },
  'estatística do recurso': { fonte: 'DataJud/CNJ', grau: 'G2' },
  MNI: { fonte: 'MNI' },
};
/** "10 Despacho | 11 Sentença", of June; or whole dates. */
const linhas = (fonte: string, texto: string): Ato[] =>
  texto.split(' | ').map((linha) => {
    const [quando = '', ...nome] = linha.split(' ');
    // Two characters are a day of June, so "10" becomes 2024-06-10; anything longer is taken as a
    // whole date, with its hour if it has one.
    const data = quando.length > 2 ? quando : `2024-06-${quando}`;
    // The id joins the source's key and the whole line: the same line under the same key is a
    // known row, but under `janela` it is new even if `robô` had it.
    return { ...FONTES[fonte]!, id: `${fonte} ${linha}`, data, nome: nome.join(' ') };
  });
const ler = (leitura: Record<string, string>) =>
  Object.entries(leitura).flatMap(([fonte, texto]) => linhas(fonte, texto));

/** What is told at the end of June of a lawsuit that is followed since the 5th, and whose known sources answered since. */
function contados(antes: Record<string, string>, agora: Record<string, string>): string[] {
  const conhecidos = ler(antes);
  // Only sources with rows in `antes` get an answer, dated after the lawsuit was followed. A
  // source that appears in `agora` alone is therefore treated as answering for the first time.
  const respostas = Object.fromEntries(conhecidos.map((ato) => [quemMostra(NUMERO, ato), '2024-06-20T12:00:00Z']));
  const quando = { seguidoEm: '2024-06-05T12:00:00Z', agora: '2024-06-28T12:00:00Z' };
  // The parameter `agora` holds the rows read now; the moment of the same name comes in with
  // `quando`.
  return atosNovos({ numero: NUMERO, conhecidos, lidos: ler(agora), respostas, ...quando }).map(({ nome }) => nome);
}

// Each case gives its name, the rows known, the rows read and the names told. In the first,
// "Expedição de Certidão" is the same in both sources and is paired first; that uses up the only
// known act of the 10th, so the "Alvará" is told although it shares a word with it. In the evening
// case, 01:30 UTC on the 11th may also meet acts of the 10th and pairs with "Conclusos para
// decisão", while 13:30 looks at the 11th alone, finds nothing and is told.
test.each<[string, Record<string, string>, Record<string, string>, string[]]>([
  [
    'an act is told beside one that another source had told, whichever is listed first',
    { estatística: '01 Distribuição | 10 Expedição de Certidão' },
    { janela: '10 Expedição de Alvará de Levantamento | 10 Expedição de Certidão' },
    ['Expedição de Alvará de Levantamento'],
  ],
  [
    'what the window shows is new to the robot that read the same page, and alike acts of one day are several',
    { robô: '01 Distribuído | 10 Certidão de Remessa Expedida | 10 Petição Juntada' },
    { janela: '10 Certidão de Decurso de Prazo Expedida | 10 Contestação Juntada' },
    ['Certidão de Decurso de Prazo Expedida', 'Contestação Juntada'],
  ],
  [
    'words that stand in acts of any kind make no two acts alike',
    { estatística: '10 Expedição de documento | 11 Evolução da Classe Processual | 12 Procedência' },
    {
      janela:
        '10 Proferido despacho de mero expediente | 10 Expedição de Outros documentos | 11 Processo suspenso | 12 Alterada a classe para Procedimento Comum',
    },
    ['Proferido despacho de mero expediente', 'Processo suspenso', 'Alterada a classe para Procedimento Comum'],
  ],
  [
    'a line of a result list stands for its own act alone',
    { robô: '22 Disponibilizado no DJ Eletrônico' },
    { estatística: '22 Procedência | 23 Trânsito em julgado' },
    ['Procedência', 'Trânsito em julgado'],
  ],
  [
    'a page that is read late tells what came since the lawsuit is followed, and nothing twice',
    { estatística: '12 Improcedência | 13 Mero expediente | 14 Documento' },
    {
      janela:
        '04 Distribuído | 10 Conclusos para decisão | 12 Julgado improcedente o pedido | 13 Despacho | 14 AR Positivo Juntado',
    },
    ['Conclusos para decisão'],
  ],
  [
    'a source that is new to the lawsuit tells what is later than all that was known, a future hearing aside',
    { estatística: '01 Distribuição | 2024-08-20 Audiência' },
    { janela: '2024-05-30 Petição Juntada | 03 Sentença' },
    ['Sentença'],
  ],
  [
    'a source that only reaches further back tells history',
    { janela: '04 Despacho | 10 Sentença' },
    { janela: '01 Distribuído | 04 Conclusos para Despacho | 04 Despacho | 10 Sentença' },
    [],
  ],
  [
    'both instances may have the same act on one day',
    { estatística: '10 Conclusão', 'estatística do recurso': '08 Distribuição' },
    { 'estatística do recurso': '10 Conclusão', recurso: '08 Distribuído por sorteio | 10 Conclusos para o Relator' },
    ['Conclusos para o Relator'],
  ],
  [
    'an evening in Brazil is the next day in UTC',
    { janela: '10 Conclusos para decisão | 10 Sentença' },
    { estatística: '2024-06-11T01:30:00.000Z Conclusão | 2024-06-11T13:30:00.000Z Conclusão' },
    ['Conclusão'],
  ],
  [
    'a lawsuit that moved to another system isn’t told anew, but for what came there on that very day',
    { janela: '04 Distribuído | 10 Remetido ao DJE | 10 Petição Juntada | 12 Processo migrado para o eproc' },
    { eproc: '04 Distribuído por sorteio | 10 CONTESTAÇÃO | 10 Disponibilizado no DJEN | 12 Decisão interlocutória' },
    ['Decisão interlocutória'],
  ],
  [
    'nor is it where the old page wasn’t read since',
    { janela: '04 Distribuído | 10 Petição Juntada | 12 Conclusos para Despacho' },
    { eproc: '04 Distribuído por sorteio | 10 CONTESTAÇÃO | 12 Decisão interlocutória' },
    ['Decisão interlocutória'],
  ],
  [
    'nor is it once the new system’s page, read in part at first, is read whole',
    { janela: '10 Remetido ao DJE | 12 Processo migrado para o eproc', eproc: '13 Despacho' },
    { eproc: '10 Disponibilizado no DJEN | 13 Despacho' },
    [],
  ],
  [
    'what the page that it has left goes on with takes no judgment from the new one',
    { janela: '04 Distribuído | 12 Processo migrado para o eproc | 13 Certidão de Publicação Expedida | 14 Prazo' },
    { eproc: '04 Distribuído por sorteio | 13 Julgado procedente o pedido' },
    ['Julgado procedente o pedido'],
  ],
  [
    'of a lawsuit that had moved before somebody followed it, the new system’s page tells what came since',
    { janela: '2024-03-10 Processo migrado para o eproc' },
    { eproc: '2024-05-20 Decisão interlocutória | 07 Conclusos para julgamento' },
    ['Conclusos para julgamento'],
  ],
])('%s', (_caso, antes, agora, novos) => expect(contados(antes, agora)).toEqual(novos));

test('the first answer since a lawsuit is followed tells how things stood, whatever a search had found before', () => {
  const leitura = {
    numero: NUMERO,
    conhecidos: linhas('janela', '01 Distribuído'),
    lidos: linhas('janela', '01 Distribuído | 19 Despacho | 26 Sentença'),
    respostas: { 'tribunal e-SAJ': '2024-06-03T12:00:00Z' },
    seguidoEm: '2024-06-26T12:00:00Z',
  };
  const novos = (agora: string) => atosNovos({ ...leitura, agora }).map(({ nome }) => nome);
  // On the day of following itself nothing is news yet; a day later that day counts, so the act of
  // the 26th is told and that of the 19th is not.
  expect(novos('2024-06-26T18:00:00Z')).toEqual([]);
  expect(novos('2024-06-27T12:00:00Z')).toEqual(['Sentença']);
  // This answer came an hour before the following began, but days are compared, not hours. The
  // source has thus answered already, and both unknown rows are news.
  const respostas = { 'tribunal e-SAJ': '2024-06-26T11:00:00Z' };
  expect(atosNovos({ ...leitura, respostas, agora: '2024-06-26T18:00:00Z' })).toHaveLength(2);
  // The clock was a year ahead on the day on which somebody began to follow it.
  const adiantado = { ...leitura, seguidoEm: '2025-06-02T12:00:00Z', agora: '2024-06-27T12:00:00Z' };
  // A start later than the present is dropped, so the answer of 3 June counts and both rows are
  // told. Without any answer there is nothing to measure from, and none is.
  expect(atosNovos(adiantado)).toHaveLength(2);
  expect(atosNovos({ ...adiantado, respostas: {} })).toEqual([]);
});

test('the screens show in other words only what the court’s page hasn’t, once it was read after that day', () => {
  const atos = ler({
    janela: '10 Despacho | 12 Ato ordinatório praticado | 20 Certidão',
    estatística: '10 Mero expediente | 11 Procedência | 12 Trânsito em julgado | 12 Documento | 20 Conclusão',
  });
  // "Mero expediente" pairs with "Despacho", and the vague "Documento" takes the act left on the
  // 12th, while "Trânsito em julgado" is too definite for that. "Conclusão" stays because page
  // rows of the 20th, the day of reading, aren't compared.
  expect(semRepetidos(NUMERO, atos, '2024-06-20').map(({ nome }) => nome)).toEqual([
    'Despacho',
    'Ato ordinatório praticado',
    'Certidão',
    'Procedência',
    'Trânsito em julgado',
    'Conclusão',
  ]);
  // Read that day, the page may not have had it yet.
  expect(semRepetidos(NUMERO, atos, '2024-06-12').map(({ nome }) => nome)).toContain('Documento');
  const mudou = ler({
    eproc: '12 Decisão interlocutória | 10 CONTESTAÇÃO',
    janela: '10 Petição Juntada | 09 Remetido ao DJE',
  });
  // No row announces the move, so every act of the old page may be paired whatever its name:
  // "Petição Juntada" gives way to "CONTESTAÇÃO" of the same day. On the 9th the new page has
  // nothing, so that row stays.
  expect(semRepetidos(NUMERO, mudou, '2024-06-20').map(({ nome }) => nome)).toEqual([
    'Decisão interlocutória',
    'CONTESTAÇÃO',
    'Remetido ao DJE',
  ]);
  const noDia = ler({
    janela: '11 Certidão de Publicação Expedida | 10 Sentença | 10 Processo migrado para o eproc',
    eproc: '11 Despacho | 10 Decisão interlocutória | 10 Recebidos os autos',
  });
  // The move is dated the 10th, so from that day on unlike names no longer pair. Only the row that
  // announces the move is still absorbed by an act of the new page.
  expect(semRepetidos(NUMERO, noDia, '2024-06-20').map(({ nome }) => nome)).toEqual([
    'Certidão de Publicação Expedida',
    'Sentença',
    'Despacho',
    'Decisão interlocutória',
    'Recebidos os autos',
  ]);
});

test('what the gazette adds is news for thirty days after its day, and always without one', () => {
  const ineditas = ['2024-04-01', '2024-05-10', '2024-06-05', '2024-06-20', ''].map((data) => ({ data }));
  const novas = (respondeuEm: string) =>
    publicacoesNovas(ineditas, {
      respondeuEm,
      seguidoEm: '2024-06-05T12:00:00Z',
      agora: '2024-06-28T12:00:00Z',
    }).map(({ data }) => data);
  // Without an earlier answer only the day of following and later ones count. With one on 6 June
  // the limit is thirty days before, 7 May, which lets 10 May in and keeps 1 April out.
  expect(novas('')).toEqual(['2024-06-05', '2024-06-20', '']);
  // An answer in the future was a wrong clock's.
  for (const em of ['2024-06-06T12:00:00Z', '2025-06-06T12:00:00Z'])
    expect(novas(em)).toEqual(['2024-05-10', '2024-06-05', '2024-06-20', '']);
});
