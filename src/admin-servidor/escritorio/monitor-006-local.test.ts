/*
 * Checks how the lawsuit monitor decides what is news, for whom, and when a source is asked again.
 * Tests built on monitorado share one pattern: register a lawsuit, put answers into fontes, then
 * call depois, which moves a hand-held clock and runs one tick. A source's first answer for a
 * lawsuit serves as the starting point and raises no alert, so a test that wants news needs an
 * earlier tick. Results are read from the counts of the tick, from the panel of a given account or
 * straight from the state. The last test drives the monitor through a simulated quarter instead.
 */
import { expect, test } from 'vitest';
import { escritorioLocal, semPesquisa } from '../../../testing/servico-local.js';
import { viverTrimestre } from '../../../testing/trimestre-no-servidor.js';
import { type EntradaMonitor, escolherAlertas } from '../../contracts/acompanhamento.js';
import { criar as criarItem, detalhe } from './itens.js';
import { criar, numero } from './monitor-006-local.js';
import { atualizarDado, registrarDado } from './registros.js';

const CNJ = '5000002-62.2026.8.13.0024';
const HORA = 60 * 60_000;

function monitorado() {
  const escritorio = escritorioLocal();
  const { estado, helena } = escritorio;
  let momento = Date.parse('2027-01-04T12:00:00.000Z');
  let escritas = 0;
  const fontes: Record<'datajud' | 'djen', readonly EntradaMonitor[] | Error> = { datajud: [], djen: [] };
  // Looks into fontes at the time of the query, so a test can swap an answer between two ticks; an
  // Error put there makes that source fail.
  const consultar = (fonte: keyof typeof fontes) => async () => {
    const resposta = fontes[fonte];
    if (resposta instanceof Error) throw resposta;
    return resposta;
  };
  const conta = (pessoa: { id: string }) => estado.operacional.usuarios.find(({ id }) => id === pessoa.id)!;
  const monitor = criar({
    state: estado,
    // Counts what the monitor asks to save; registering a lawsuit through registrarDado doesn't
    // pass here.
    salvar: () => void escritas++,
    ajustes: { ativo: true },
    consultas: { datajud: consultar('datajud'), djen: consultar('djen') },
    datajudHabilitado: () => true,
    agora: () => momento,
  });
  return {
    ...escritorio,
    fontes,
    monitor,
    conta,
    // A function, because a plain number copied into this object would stay at zero.
    escritas: () => escritas,
    processo(numeroCNJ: string, visibilidade = 'escritorio') {
      const dados = { titulo: 'Silva x Banco', dados: { numeroCNJ }, visibilidade };
      const criadoEm = new Date(momento).toISOString();
      // registrarDado isn't given the test's clock, so the time of registration is set to it
      // afterwards.
      return Object.assign(registrarDado(estado, conta(helena), 'processos', dados), { criadoEm });
    },
    // Takes a negative time too, and returns the promise of the tick, so a test can change the
    // state while answers are still on their way.
    depois: (tempo: number) => {
      momento += tempo;
      return monitor.tick();
    },
  };
}

const publicacao = (chave: string, titulo: string): EntradaMonitor => ({ chave, titulo, data: '2027-01-04' });

test('each entry that comes after the first answer is told once, to those who may see its lawsuit', async () => {
  const { processo, fontes, depois, monitor, conta, helena, ana, beto, escritas } = monitorado();
  // Restricted, so that helena sees it and ana, of the same office, doesn't; the end of the test
  // depends on this.
  processo(CNJ, 'restrito');
  const [citacao, sentenca] = [publicacao('1', 'Citação'), publicacao('2', 'Sentença')];
  fontes.djen = [citacao];
  // One lawsuit and two sources make two queries. The publication that is already there gives no
  // news.
  expect(await depois(0)).toEqual({ ativo: true, realizados: 2, novos: 0, erros: 0 });
  // The new entry stands twice in one answer and must still be told once.
  fontes.djen = [citacao, sentenca, sentenca];
  fontes.datajud = new Error('HTTP 503');
  // The failed query counts as done and as an error, and doesn't keep the other source from
  // bringing its news.
  expect(await depois(6 * HORA)).toEqual({ ativo: true, realizados: 2, novos: 1, erros: 1 });
  expect(await depois(60_000)).toEqual({ ativo: true, realizados: 0, novos: 0, erros: 0 });
  // Nothing was due the last time, and nothing had changed.
  expect(escritas()).toBe(4);

  const { eventos, naoLidos, alvos } = monitor.painel(conta(helena));
  expect([naoLidos, eventos]).toMatchObject([1, [{ titulo: 'Sentença', prioridadeTriagem: 'revisar_com_prioridade' }]]);
  // Datajud comes first, so the failure stays with its own target and leaves the one of djen
  // clear.
  expect(alvos.map(({ ultimaFalha }) => ultimaFalha)).toEqual(['HTTP 503', '']);
  const marcas = [monitor.ler, monitor.desler, monitor.ler].map((marcar) => {
    marcar(conta(helena), eventos[0]!.id);
    return monitor.painel(conta(helena)).naoLidos;
  });
  expect(marcas).toEqual([0, 1, 0]);
  // The first was there when the lawsuit was registered: of it no alert speaks.
  expect(monitor.painel(conta(helena)).publicadosAntes).toMatchObject({
    total: 1,
    ultimos: [{ processo: 'Silva x Banco', data: '2027-01-04' }],
  });
  // The history holds both publications, also the first, which raised no alert.
  expect(monitor.andamentos(conta(helena), eventos[0]!.registroId).movimentacoes).toHaveLength(2);

  expect(monitor.painel(conta(ana))).toMatchObject({ alvos: [], eventos: [], publicadosAntes: { total: 0 } });
  // An event that the account may not see is refused as if it didn't exist; beto, without access
  // to lawsuits at all, is refused the panel itself.
  expect(() => monitor.ler(conta(ana), eventos[0]!.id)).toThrow('Evento não encontrado');
  expect(() => monitor.painel(conta(beto))).toThrow('Peça ao gerente do escritório o acesso aos processos');
});

test('a colleague’s reading counts for those who joined him after it, whatever the clock said', async () => {
  const { estado, processo, fontes, depois, monitor, conta, helena, ana } = monitorado();
  processo(CNJ);
  await depois(0);
  fontes.djen = [publicacao('1', 'Citação')];
  await depois(6 * HORA);
  const { eventos, leituras } = estado.monitor006local as { eventos: object[]; leituras: object[] };
  // Puts the detection years before anybody joined, so that the date of the event can't decide the
  // result.
  Object.assign(eventos[0]!, { detectadoEm: '2020-01-01T12:00:00.000Z' });
  monitor.ler(conta(helena), monitor.painel(conta(helena)).eventos[0]!.id);
  // The reading happens on 4 January 2027. For a member since 1 January the event is still unread;
  // for one since 1 February it counts as read.
  const naoLidos = ['2027-01-01T12:00:00.000Z', '2027-02-01T12:00:00.000Z'].map((ativadoEm) => {
    Object.assign(estado.comercial.vinculos.find(({ id }) => id === ana.vinculoId)!, { ativadoEm });
    return monitor.painel(conta(ana)).naoLidos;
  });
  expect(naoLidos).toEqual([1, 0]);
  // Now the reading is dated a day before the detection, and the event is unread again for ana,
  // though her membership still dates from February.
  Object.assign(leituras[0]!, { em: '2019-12-31T12:00:00.000Z' });
  expect(monitor.painel(conta(ana)).naoLidos).toBe(1);
});

test('of many movements the latest are shown, of alerts those that nobody has read', async () => {
  const { processo, fontes, depois, monitor, conta, helena } = monitorado();
  const { id } = processo(CNJ);
  // Date.UTC accepts a day of zero or less and goes back into earlier months, so 149 days before 4
  // January 2027 gives 8 August 2026.
  const antes = (dias: number) => new Date(Date.UTC(2027, 0, 4 - dias)).toISOString();
  // The source answers with the oldest first: index 0 is 199 days back, index 199 is day zero.
  fontes.datajud = Array.from({ length: 200 }, (_, dias) => ({ titulo: 'Despacho', data: antes(199 - dias) }));
  await depois(0);
  const { movimentacoes } = monitor.andamentos(conta(helena), id);
  // Newest first, and cut at 150 of the 200: from day zero to 149 days back.
  expect([movimentacoes[0]?.data, movimentacoes.at(-1)?.data]).toEqual([antes(0), antes(149)]);
  // After the holidays one reading brings weeks of them: yesterday's stands first.
  fontes.djen = ['2027-01-05', '2027-01-07'].map((data, vez) => ({ chave: `${vez}`, titulo: 'Intimação', data }));
  // The clock now stands at 8 January, after both publications.
  await depois(96 * HORA);
  const { eventos } = monitor.painel(conta(helena));
  expect(eventos.map(({ dataEvento }) => dataEvento)).toEqual(['2027-01-07', '2027-01-05']);
  // With room for one alert, the unread one is chosen although a read one stands before it.
  expect(escolherAlertas([{ lido: true }, { lido: false }, { lido: true }], 1)).toEqual([{ lido: false }]);
});

test('what an earlier release knew by another key is no news, and is known by the lasting one from then on', async () => {
  const { processo, fontes, depois } = monitorado();
  processo(CNJ);
  fontes.djen = [{ chave: '9', titulo: 'Citação' }];
  await depois(0);
  // In the first round the old key 9 is recognised and the entry becomes known as marca. In the
  // second the old key 10 matches nothing, so only the stored marca can keep it from being news.
  for (const chaveAntiga of ['9', '10']) {
    fontes.djen = [{ chave: 'marca', chaveAntiga, titulo: 'Citação' }];
    expect(await depois(6 * HORA)).toMatchObject({ novos: 0 });
  }
});

test('what a source answers is kept, also when a change that failed meanwhile put everything back', async () => {
  const { estado, processo, fontes, depois } = monitorado();
  processo(CNJ);
  const primeira = depois(0);
  // Swaps the section for an equal copy while the first answers are pending. If they were written
  // to the old object, the next tick would take its publication for a starting point and report no
  // news.
  estado.monitor006local = structuredClone(estado.monitor006local);
  await primeira;
  fontes.djen = [{ chave: '1', titulo: 'Sentença' }];
  expect(await depois(6 * HORA)).toMatchObject({ novos: 1 });
});

test('another number begins anew, what wasn’t read stays, and a suspended office isn’t followed', async () => {
  const { estado, processo, fontes, depois, monitor, conta, helena } = monitorado();
  const { id } = processo(CNJ);
  await depois(0);
  fontes.djen = [publicacao('6', 'Sentença de outro processo')];
  expect(await depois(6 * HORA)).toMatchObject({ novos: 1 });
  const registro = estado.operacional.processos.find((um) => um.id === id)!;
  // What was asked for the earlier number, and comes only after the change, is somebody else's.
  fontes.djen = [publicacao('6', 'Sentença de outro processo'), publicacao('8', 'Apelação de outro processo')];
  // Not awaited yet: the queries for the earlier number are under way while the lawsuit changes
  // below.
  const resposta = depois(6 * HORA);
  registro.dados = { cnj: '1000001-45.2026.8.26.0100' };
  registro.conteudo = null;
  // Has to run before the pending answers are awaited, or the change of number would be noticed
  // too late for them.
  monitor.notarProcessos();
  await resposta;
  expect(JSON.stringify(estado.monitor006local)).not.toContain('Apelação de outro processo');
  fontes.djen = [publicacao('7', 'Despacho')];
  // The new number is asked for at once, with no time passed, and its first answer is a starting
  // point again.
  expect(await depois(0)).toMatchObject({ realizados: 2, novos: 0 });
  expect(monitor.painel(conta(helena))).toMatchObject({
    alvos: [{ numero: '10000014520268260100' }, {}],
    eventos: [{ titulo: 'Sentença de outro processo' }],
    naoLidos: 1,
  });
  // Twelve hours would make both sources due, so the zero comes from the suspension alone.
  estado.comercial.escritorios[0]!.status = 'suspenso';
  expect(await depois(12 * HORA)).toMatchObject({ realizados: 0 });
});

// The result is the bare digits. A numero inside conteudo isn't taken for the number of the
// lawsuit, while one at the top level is, even beside an empty dados.
test.each([
  [{ conteudo: { numero: CNJ } }, ''],
  [{ dados: { numeroProcesso: CNJ } }, '50000026220268130024'],
  [{ dados: {}, numero: CNJ }, '50000026220268130024'],
])('the number of %o', (processo, esperado) => {
  expect(numero(processo)).toBe(esperado);
});

test('a damaged section stops the service from starting', () => {
  // Only eventos is wrong here, an object in place of a list, and criar must refuse before any
  // tick runs.
  const state = { ...escritorioLocal().estado, monitor006local: { alvos: [], eventos: {}, leituras: [] } };
  expect(() => criar({ ...semPesquisa.monitor, state, salvar: () => undefined })).toThrow(
    'Dados do monitor local inválidos',
  );
});

test('a clock that ran ahead for a moment keeps no lawsuit from being followed', async () => {
  const { processo, depois } = monitorado();
  processo(CNJ);
  const ano = 365 * 24 * HORA;
  await depois(ano);
  // The last check now lies a year in the future, yet both sources are asked. A minute later the
  // usual interval holds again.
  expect(await depois(-ano)).toMatchObject({ realizados: 2 });
  expect(await depois(60_000)).toMatchObject({ realizados: 0 });
});

test('a slip in the number, or a suspension, keeps nothing from being told', async () => {
  const { estado, processo, fontes, depois, conta, helena } = monitorado();
  const { id } = processo(CNJ);
  fontes.djen = [publicacao('1', 'Citação')];
  await depois(0);
  const mudar = (numeroCNJ: string) => atualizarDado(estado, conta(helena), 'processos', id, { dados: { numeroCNJ } });
  const prazo = { titulo: 'Apelação', dados: { processoId: id, numeroCNJ: CNJ } };
  const item = criarItem(estado, conta(helena), 'prazos', prazo);
  mudar('1000001-45.2026.8.26.0100');
  // The deadline is linked by processoId, so it follows the lawsuit to the mistaken number.
  expect(detalhe(estado, conta(helena), 'prazos', item.id).dados.numeroCNJ).toBe('1000001-45.2026.8.26.0100');
  fontes.djen = [];
  await depois(HORA);
  // Back at the first number, what was known of it still counts: publication 1 is old and only 2
  // is news. Starting anew would have swallowed both.
  mudar(CNJ);
  fontes.djen = [publicacao('1', 'Citação'), publicacao('2', 'Sentença')];
  expect(await depois(HORA)).toMatchObject({ novos: 1 });

  estado.comercial.escritorios[0]!.status = 'suspenso';
  await depois(HORA);
  estado.comercial.escritorios[0]!.status = 'ativo';
  // Published around the suspension, it is told once the office is active again, not taken for a
  // first answer.
  fontes.djen = [...fontes.djen, publicacao('3', 'Despacho')];
  expect(await depois(HORA)).toMatchObject({ novos: 1 });
});

test('a copy that was registered anew tells its news there, once', async () => {
  const { estado, processo, fontes, depois, monitor, conta, helena } = monitorado();
  // The origem is what makes this record a copy, so it is set before the first tick.
  const copia = Object.assign(processo(CNJ, 'restrito'), { origem: 'legado-local' as const });
  fontes.djen = [publicacao('1', 'Citação')];
  await depois(0);
  fontes.djen = [publicacao('1', 'Citação'), publicacao('2', 'Sentença')];
  expect(await depois(24 * HORA)).toMatchObject({ novos: 1 });
  await depois(HORA);
  processo(CNJ);
  fontes.djen = [...fontes.djen, { ...publicacao('3', 'Despacho'), data: '2027-01-05' }];
  // The new lawsuit is due at once. Publications 1 and 2 are known through its copy, which leaves
  // 3 as the only news.
  expect(await depois(60_000)).toMatchObject({ realizados: 2, novos: 1 });
  // Two queries, not four: the copy is no longer followed.
  expect(await depois(24 * HORA)).toMatchObject({ realizados: 2, novos: 0 });
  // What the copy had is long known in the office.
  expect(monitor.painel(conta(helena))).toMatchObject({ naoLidos: 2, publicadosAntes: { total: 0 } });
  // The copy has no targets left, but keeps the two publications found while it was followed.
  expect(monitor.andamentos(conta(helena), copia.id)).toMatchObject({ alvos: [], total: 2 });
  expect(estado.operacional.processos).toHaveLength(2);
});

test('a copy of a lawsuit that was registered anew counts no more, though a source answers for neither', async () => {
  const { processo, fontes, depois, monitor, conta, helena } = monitorado();
  fontes.datajud = new Error('HTTP 503');
  Object.assign(processo(CNJ, 'restrito'), { origem: 'legado-local' });
  await depois(0);
  processo(CNJ);
  for (let vez = 0; vez < 2; vez++) await depois(HORA);
  const { conferencia } = monitor.painel(conta(helena));
  // The total is one although two records exist, so the copy has left the count even with datajud
  // failing for both.
  expect(conferencia).toMatchObject({ processos: { total: 1, calados: 0 }, djen: { total: 1, calados: 0 } });
});

test('a lawsuit registered anew tells what its copy hadn’t told yet, and no history', async () => {
  const { processo, fontes, depois } = monitorado();
  fontes.datajud = [publicacao('1', 'Distribuição')];
  // Keeps the copy from ever getting a first answer of djen, so there is no starting point that
  // the new lawsuit could take over.
  fontes.djen = new Error('HTTP 503');
  Object.assign(processo(CNJ, 'restrito'), { origem: 'legado-local' });
  await depois(0);
  await depois(60_000);
  processo(CNJ);
  await depois(0);
  fontes.djen = [publicacao('2', 'Intimação')];
  // Hence publication 2 is itself the first answer, and no news.
  expect(await depois(HORA)).toEqual({ ativo: true, realizados: 2, novos: 0, erros: 0 });

  const outro = '5000003-47.2026.8.13.0024';
  // This time djen answers the copy with an empty list, and that is a starting point.
  fontes.djen = [];
  Object.assign(processo(outro, 'restrito'), { origem: 'legado-local' });
  await depois(0);
  fontes.djen = [publicacao('3', 'Citação')];
  // Too soon for the copy to be asked again, so publication 3 is still untold when the lawsuit is
  // registered, and the next tick tells it.
  await depois(60_000);
  processo(outro);
  expect(await depois(0)).toMatchObject({ realizados: 2, novos: 1 });
});

test('a quarter in the service tells each publication and each act once', async () => {
  const { estado, helena } = escritorioLocal();
  const conta = estado.operacional.usuarios.find(({ id }) => id === helena.id)!;
  const registrar = (titulo: string, numeroCNJ: string, mais: object) =>
    Object.assign(registrarDado(estado, conta, 'processos', { titulo, dados: { numeroCNJ } }), mais);
  const { contadas, devidas } = await viverTrimestre(
    {
      registrar(titulo, numeroCNJ, criadoEm) {
        const { id } = registrar(titulo, numeroCNJ, { criadoEm });
        // Hands back a function bound to the new record, by which the simulation changes that
        // lawsuit later on.
        return (mudanca) => atualizarDado(estado, conta, 'processos', id, mudanca);
      },
      copiar: (numeroCNJ, criadoEm) =>
        registrar('Cópia', numeroCNJ, { criadoEm, origem: 'legado-local', visibilidade: 'restrito' }),
      mudarEscritorio(status) {
        estado.comercial.escritorios[0]!.status = status;
      },
      // Builds a new monitor for each check, so what it knows from one to the next has to come
      // from the state.
      conferir: (consultas, agora) =>
        criar({
          ...{ state: estado, salvar: () => undefined, ajustes: { ativo: true }, consultas },
          datajudHabilitado: () => true,
          agora: () => agora,
        }).tick({ limite: 30 }),
      // Leaves out events that raise no alert, and renames dataEvento to the data that
      // viverTrimestre works with.
      contadas: () =>
        (estado.monitor006local as { eventos: Record<'fonte' | 'numero' | 'titulo' | 'dataEvento', string>[] }).eventos
          .filter((evento) => 'notificavel' in evento && evento.notificavel)
          .map(({ dataEvento, ...evento }) => ({ ...evento, data: dataEvento })),
    },
    false,
  );
  expect(contadas).toEqual(devidas);
});
