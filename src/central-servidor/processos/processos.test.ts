/*
 * Tests what hangs on a lawsuit: its phases, its action items and their board, deadlines from
 * intimations, and the timeline. Each test works on a fresh office in which Helena manages, Ana
 * may read lawsuits but not change them, and Beto has no access to them. The clock stands still,
 * so stamps can be compared exactly and what is overdue doesn't depend on the day of the run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { escritorioNoServidor, novaPessoa, SERVICOS } from '../../../testing/escritorio-no-servidor.js';
import { auditoria } from '../atividade/auditoria.js';
import { criarLancamento, mudarSituacao } from '../financeiro/livro-caixa.js';
import { concederAcessoRegistro } from '../registros/acessos.js';
import { criarRegistro } from '../registros/registros.js';
import { definir, historico, resumo } from './fases.js';
import { linhaDoTempo } from './linha-do-tempo.js';
import { gerar } from './prazos.js';
import { criar, kanban, listar, mudarStatus, remover } from './providencias.js';

// A Wednesday night in São Paulo, when it is Thursday in UTC.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 13, 22) }));
// Without this the frozen date would stay in force after the test.
afterEach(() => vi.useRealTimers());

/**
 * Gives an office with two lawsuits, one open to its members and one restricted. Tests add more
 * with novo, and eventos reads the activity feed with the newest entry first.
 */
function comProcessos() {
  const escritorio = escritorioNoServidor();
  const { db, helena } = escritorio;
  const novo = (titulo: string, visibilidade = 'escritorio') =>
    criarRegistro(db, helena.token, 'processos', { titulo, visibilidade }).id;
  const eventos = () =>
    db.prepare('SELECT acao, titulo FROM eventos_operacionais ORDER BY id DESC').all() as Record<string, string>[];
  return { ...escritorio, comum: novo('Souza × Banco'), restrito: novo('Sigiloso', 'restrito'), novo, eventos };
}
const titulos = (itens: readonly { titulo: string }[]) => itens.map(({ titulo }) => titulo);

test('a lawsuit goes from phase to phase, and the office sees how many stand in each', () => {
  const { db, helena, ana, beto, comum, restrito, novo, eventos } = comProcessos();
  expect(historico(db, ana.token, comum)).toMatchObject({ atual: null, historico: [] });
  // The spaces are trimmed before storing, which is why the plain 'Recurso' on the next line
  // counts as the same phase.
  definir(db, helena.token, comum, { fase: ' Recurso ' });
  expect(() => definir(db, helena.token, comum, { fase: 'Recurso' })).toThrow('O processo já está nesta fase.');
  // The note lets the same phase be entered again, and its 500 characters are cut to 400.
  definir(db, helena.token, comum, { fase: 'Recurso', observacao: 'x'.repeat(500) });
  const { atual, historico: mudancas } = historico(db, ana.token, comum);
  // Newest first: the change with the long note, then the first one without any.
  expect([atual, ...mudancas.map(({ observacao }) => observacao.length)]).toEqual(['Recurso', 400, 0]);
  expect(eventos()[0]).toEqual({ acao: 'fase alterada', titulo: 'Fase: Recurso' });
  expect(auditoria(db, helena.token).eventos).toContainEqual(
    expect.objectContaining({ acao: 'processos-fase alterada', autorEmail: helena.email }),
  );

  // Whatever an office calls a phase is counted, also what means something to the language.
  for (const fase of ['constructor', '__proto__', '__proto__']) definir(db, helena.token, novo(fase), { fase });
  definir(db, helena.token, restrito, { fase: 'Sentença' });
  // What Ana sees: the common lawsuit, the three from the loop and the one without a phase make 5,
  // of which 4 are classified. The restricted one is missing from both numbers.
  const contadas = { totalProcessos: 5, classificados: 4, semFase: 1 };
  novo('Sem fase');
  // The two phases that have one lawsuit each are ordered as text, where the capital R comes
  // before the small c.
  expect(resumo(db, ana.token)).toMatchObject({
    ...contadas,
    porFase: [
      { fase: '__proto__', quantidade: 2 },
      { fase: 'Recurso', quantidade: 1 },
      { fase: 'constructor', quantidade: 1 },
    ],
  });
  // Helena also sees the restricted lawsuit and its phase, so both counts are one higher than
  // Ana's.
  expect(resumo(db, helena.token)).toMatchObject({ totalProcessos: 6, classificados: 5 });
  expect(() => resumo(db, beto.token)).toThrow('Peça ao gerente do escritório o acesso aos processos');
  expect(() => historico(db, ana.token, restrito)).toThrow('Peça ao gerente do escritório o acesso a isto');
  expect(() => definir(db, ana.token, comum, { fase: 'Recurso' })).toThrow('Seu perfil não permite alterar processos');
  // A missing phase, one that is too short once trimmed, and one a single character over the
  // limit.
  for (const fase of [undefined, ' x ', 'x'.repeat(61)]) {
    expect(() => definir(db, helena.token, comum, { fase })).toThrow('Informe a fase.');
  }
});

test('action items are added together or not at all, and go their way', () => {
  const { db, escritorioId, helena, comum, eventos } = comProcessos();
  const item = (titulo: string, prazo = '') => ({ titulo, prazo });
  const lista = {
    itens: [item('Juntar procuração'), item('Protocolar', '2027-01-12'), item('Pagar custas', '2027-01-13')],
  };
  // Items come back by due date, not in the order they were sent, and the one without a date comes
  // last.
  expect(titulos(criar(db, helena.token, comum, lista).providencias)).toEqual([
    'Protocolar',
    'Pagar custas',
    'Juntar procuração',
  ]);
  // A batch makes one entry in the feed, however many items it has.
  expect(eventos()[0]).toEqual({ acao: 'providência', titulo: '3 providências' });
  // In the first body a good item stands before the bad one, so the refusal comes from a later
  // item. The 51 items of the last body are too short as well, yet the message is about their
  // number: that is checked first.
  for (const [corpo, recusa] of [
    [{ itens: [item('Certo'), item('x')] }, 'Escreva o que fazer.'],
    [{ itens: [null] }, 'Escreva o que fazer.'],
    [item('Impossível', '2027-02-30'), 'Informe uma data válida.'],
    [{ itens: Array(51).fill(item('x')) }, 'No máximo 50 providências por vez.'],
  ] as const) {
    expect(() => criar(db, helena.token, comum, corpo)).toThrow(recusa);
  }

  // The day is that of the office: what is due today isn't late yet, whatever the day elsewhere.
  const [ontem, deHoje] = listar(db, helena.token, comum).providencias;
  expect([ontem!.atrasada, deHoje!.atrasada]).toEqual([true, false]);
  // The frozen clock makes the expected completion stamp exact. An item that is done is no longer
  // late, though its date has passed.
  expect(mudarStatus(db, helena.token, ontem!.id, { status: 'feito' })).toMatchObject({
    statusRotulo: 'Concluído',
    atrasada: false,
    concluidoEm: new Date().toISOString(),
  });
  // What is done moves to the end, even behind items without a date.
  expect(titulos(listar(db, helena.token, comum).providencias).at(-1)).toBe('Protocolar');
  // Taking an item up again clears its completion date.
  expect(mudarStatus(db, helena.token, ontem!.id, { status: 'fazendo' }).concluidoEm).toBe('');
  // Every plain object inherits 'constructor', so a careless lookup by key would accept it as a
  // status.
  expect(() => mudarStatus(db, helena.token, ontem!.id, { status: 'constructor' })).toThrow('Status inválido.');

  // Rita may edit lawsuits in general, but that isn't enough for this item until she is granted
  // access to its lawsuit.
  const rita = novaPessoa(db, escritorioId, 'Rita Sá', ['processos.editar']);
  const mudar = () => mudarStatus(db, rita.token, ontem!.id, { status: 'feito' });
  expect(mudar).toThrow('Peça ao gerente do escritório que deixe você alterar isto');
  const acesso = { tipo: 'processos', registroId: comum, usuarioId: rita.id, ler: true, editar: true };
  concederAcessoRegistro(db, helena.token, acesso);
  expect(mudar().statusRotulo).toBe('Concluído');
  // Editing doesn't include deleting: Rita neither manages the office nor created the item.
  expect(() => remover(db, rita.token, ontem!.id)).toThrow('Só o gerente ou quem criou pode excluir.');
  remover(db, helena.token, ontem!.id);
  expect(() => remover(db, helena.token, ontem!.id)).toThrow('Isto não existe mais');
});

test('the board shows each member what is still to be done, however much was done before', () => {
  const { db, helena, ana, beto, comum, restrito } = comProcessos();
  const cinquenta = (titulo: string) => ({ itens: Array(50).fill({ titulo, prazo: '2026-01-05' }) });
  // A batch takes at most 50 items, so 41 of them are needed for 2050.
  for (let vez = 0; vez < 41; vez++) criar(db, helena.token, comum, cinquenta('Antiga'));
  db.exec("UPDATE proc_providencias SET status = 'feito', concluido_em = '2026-01-05'");
  criar(db, helena.token, comum, { titulo: 'Sem prazo' });
  criar(db, helena.token, comum, { titulo: 'Atrasada', prazo: '2027-01-04' });
  criar(db, helena.token, restrito, { titulo: 'Sigilosa', prazo: '2027-01-04' });
  // Done items are listed last, so this is one of the 2050 old ones, marked as done a second time.
  const [ultima] = listar(db, helena.token, comum).providencias.slice(-1);
  mudarStatus(db, helena.token, ultima!.id, { status: 'feito' });

  const { colunas, atrasadas } = kanban(db, ana.token);
  const [aFazer, fazendo, feito] = colunas;
  expect(aFazer!.itens.map(({ titulo, processoTitulo }) => [titulo, processoTitulo])).toEqual([
    ['Atrasada', 'Souza × Banco'],
    ['Sem prazo', 'Souza × Banco'],
  ]);
  // Ana's two open items and 1998 done ones make 2000: where the board leaves something out, it is
  // done work. Only 'Atrasada' is late, as the other open item has no date.
  expect([atrasadas, fazendo!.itens.length, feito!.itens.length]).toEqual([1, 0, 1998]);
  // What was done last is there too.
  expect(feito!.itens.some(({ id }) => id === ultima!.id)).toBe(true);
  const inteiro = kanban(db, ana.token, true);
  // omitidos says how many were left out, so with those shown it must add up to the full column.
  expect(inteiro.colunas[2]!.itens.length).toBe(1998 + (kanban(db, ana.token).omitidos ?? 0));
  expect(inteiro.omitidos).toBe(0);
  // Helena's second late item is the one in the restricted lawsuit, which Ana isn't shown.
  expect(kanban(db, helena.token).atrasadas).toBe(2);
  expect(() => kanban(db, beto.token)).toThrow('Peça ao gerente do escritório o acesso aos processos');
});

test('an intimation becomes an action item with its deadline', () => {
  const { db, helena, ana, comum } = comProcessos();
  const corpo = {
    inicio: '2027-02-01',
    dias: 5,
    evento: 'publicacao_dje',
    tribunal: 'TJSP',
    unidade: 'Capital',
    titulo: 'Embargos de declaração',
    responsavel: 'Ana',
  };
  const { calcularPrazo } = SERVICOS;
  // 1 February 2027 is a Monday. Five business days from Tuesday the 2nd skip the weekend and end
  // on Monday the 8th.
  expect(gerar(db, helena.token, comum, corpo, calcularPrazo).providencias).toMatchObject([
    { titulo: 'Embargos de declaração', responsavel: 'Ana', prazo: '2027-02-08', status: 'a_fazer' },
  ]);
  const recusado = () => gerar(db, helena.token, comum, { ...corpo, dias: 0 }, calcularPrazo);
  // A refused calculation has to arrive as status 400, a mistake in the request.
  expect(recusado).toThrow(expect.objectContaining({ message: 'Informe um prazo de 1 a 730 dias', status: 400 }));
  expect(() => gerar(db, ana.token, comum, corpo, calcularPrazo)).toThrow('Seu perfil não permite alterar processos');
  // Neither refusal above left an item behind.
  expect(listar(db, ana.token, comum).providencias).toHaveLength(1);
});

test('the timeline tells each member what happened, money only to those who may see it', () => {
  const { db, escritorioId, helena, ana, comum } = comProcessos();
  const receita = { natureza: 'custa', descricao: 'Preparo', valorCentavos: 25_000, processoId: comum };
  const { lancamento } = criarLancamento(db, helena.token, receita);
  mudarSituacao(db, helena.token, lancamento.id, 'liquidar', { dataLiquidacao: '2027-01-10' });
  definir(db, helena.token, comum, { fase: 'Recurso', observacao: 'Apelação' });
  const numero = '0'.repeat(20);
  db.prepare("INSERT INTO monitor006_alvos (escritorio_id, registro_id, fonte, numero) VALUES (?, ?, 'djen', ?)").run(
    escritorioId,
    comum,
    numero,
  );
  // The title serves as id and signature too, which keeps the rows distinct. All three share one
  // detection stamp.
  const novo = db.prepare(
    `INSERT INTO monitor006_eventos (id, escritorio_id, registro_id, fonte, assinatura, numero, titulo, data_evento,
     detalhes, detectado_em) VALUES (@titulo, ?, ?, 'djen', @titulo, ?, @titulo, @data, '', '2027-01-12T15:00:00Z')`,
  );
  // A Brazilian date, an ISO stamp and no date at all; the last falls back to the day of
  // detection, 12 January.
  for (const [titulo, data] of [
    ['Intimação', '11/01/2027'],
    ['Sentença', '2027-01-12T00:00:00'],
    ['Juntada', null],
  ]) {
    novo.run({ titulo, data }, escritorioId, comum, numero);
  }
  // Its stamp is of the next day, in UTC.
  const linhaPara = (token: string) =>
    linhaDoTempo(db, token, comum).linha.map(({ dataExibicao, titulo }) => `${dataExibicao} ${titulo}`);
  // On 12 January 'Juntada' comes first because it carries a full stamp, while 'Sentença' has only
  // a day.
  const doProcesso = ['13/01/2027 Recurso', '12/01/2027 Juntada', '12/01/2027 Sentença', '11/01/2027 Intimação'];
  expect(linhaPara(ana.token)).toEqual(doProcesso);
  // Only Helena gets the ledger entry, placed at its settlement on the 10th although it was
  // created on the 13th.
  expect(linhaPara(helena.token)).toEqual([...doProcesso, '10/01/2027 Custas: R$\u00a0250,00']);
});
