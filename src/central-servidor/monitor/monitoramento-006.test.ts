/*
 * Drives the lawsuit monitor through whole sweeps against an office's database, with sources that
 * answer from a map and a clock that stands still until a test moves it. A test registers
 * lawsuits, puts answers or errors into `fontes`, and calls `depois`, which moves the clock and
 * sweeps. What the sweep stored is then read back through the panel, a lawsuit's own page or plain
 * SQL. Order matters: the first answer of a source sets what was there before, so a test that
 * wants an alert sweeps once before it adds the movement.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { escritorioNoServidor, novaPessoa } from '../../../testing/escritorio-no-servidor.js';
import type { EntradaMonitor } from '../../contracts/acompanhamento.js';
import { conferidoAte } from '../../shared/consultation/conferencia.js';
import type { FonteDoMonitor } from '../../shared/server/monitor-do-servidor.js';
import { atividades } from '../atividade/novidades.js';
import {
  atualizar as atualizarItem,
  criar as criarItem,
  detalhe as detalheItem,
  listar as listarItens,
} from '../itens/itens.js';
import { importarLegado } from '../registros/legado.js';
import { atualizarRegistro, criarRegistro, detalheRegistro } from '../registros/registros.js';
import { criar } from './monitoramento-006.js';
import { prepararBanco } from './tabelas.js';

/**
 * With the punctuation gone, digits 13 to 15 of this number are 826, which `temRobo` accepts: it
 * is followed at three sources. Those of `DE_MG` are 813, so it has only datajud and djen. The
 * counts of examined targets below rest on this.
 */
const DE_SP = '1000001-45.2026.8.26.0100';
const DE_MG = '5000002-11.2026.8.13.0024';
const MINUTO = 60_000;

/** An office whose sources say what the test tells them to, on a clock that the test moves. */
function monitorado({ ia = undefined as Parameters<typeof criar>[0]['ia'] } = {}) {
  // Each call makes its own office, clock and answers, so tests share no state. `ajustes` and
  // `fontes` are handed out by reference: a test changes them in place, and the next sweep works
  // with what they hold then.
  const escritorio = escritorioNoServidor();
  const { db, helena } = escritorio;
  let momento = Date.parse('2027-01-04T12:00:00.000Z');
  const fontes = new Map<string, readonly EntradaMonitor[] | Error>();
  const perguntas: string[] = [];
  const consultar = (fonte: FonteDoMonitor) => async (numero: string) => {
    perguntas.push(fonte);
    // An answer for one source and number, written in digits alone, goes before the one for the
    // whole source, and a source without either answers with an empty list. An empty list set for
    // a number counts as an answer and doesn't fall through to the general one.
    const resposta = fontes.get(`${fonte} ${numero}`) ?? fontes.get(fonte) ?? [];
    if (resposta instanceof Error) throw resposta;
    return resposta;
  };
  const ajustes = { ativo: true, tribunalAtivo: true, resumosAtivos: false, provedorIA: 'ollama' };
  // Every call builds another monitor on the same database, clock and sources, as if the server
  // had been started again or a second process ran beside the first.
  const ligar = () =>
    criar({
      db,
      ajustes,
      ia,
      // Read from `momento` at each call, not once, so a monitor that already exists follows the
      // clock when `depois` moves it.
      agora: () => new Date(momento).toISOString(),
      consultas: { datajud: consultar('datajud'), djen: consultar('djen'), tribunal: consultar('tribunal') },
      datajudHabilitado: () => true,
      temRobo: (numero) => numero.slice(13, 16) === '826',
    });
  const monitor = ligar();
  return {
    ...escritorio,
    ajustes,
    fontes,
    perguntas,
    monitor,
    ligar,
    // The restricted ones are seen by fewer members, which the tests on rights rely on. The number
    // may be anything, also text that isn't a court number.
    processo(numeroCNJ: string, visibilidade = 'escritorio') {
      const dados = { titulo: 'Silva x Banco', dados: { numeroCNJ, responsavel: 'Helena Prado' }, visibilidade };
      const registro = criarRegistro(db, helena.token, 'processos', dados);
      // The record has to be dated by the test's clock: the panel compares this column with a
      // limit reckoned from that clock when it looks for what was published before the
      // registration.
      db.prepare('UPDATE registros SET criado_em = ? WHERE id = ?').run(new Date(momento).toISOString(), registro.id);
      return registro;
    },
    // Moves the clock first and sweeps then, so what is found is dated after the step. Zero sweeps
    // at the present moment, and a negative number turns the clock back.
    depois: (minutos: number) => {
      momento += minutos * MINUTO;
      return monitor.varrer();
    },
    // Titles of what the panel shows, read and unread alike, so a title here doesn't tell that it
    // is still unread.
    alertas: (pessoa = helena) => monitor.painel(pessoa.token).eventos.map(({ titulo }) => titulo),
  };
}

/**
 * The title serves as key, too: two movements of the same title are one entry to the monitor,
 * whatever their details. The day is a single digit, 1 to 9, as the zero before it is fixed.
 */
const movimento = (titulo: string, dia = 1): EntradaMonitor => ({ titulo, data: `2027-01-0${dia}`, chave: titulo });

test('what was there before is no news; each later entry is told once', async () => {
  const { processo, fontes, depois, alertas, monitor, helena, db } = monitorado();
  const { id } = processo(DE_SP);
  // The same movement twice in one answer is kept once: the lawsuit's page further down lists a
  // single one.
  fontes.set('datajud', [movimento('Distribuição'), movimento('Distribuição')]);
  expect(await depois(0)).toMatchObject({ alvosExaminados: 3, novos: 0, falhas: 0 });
  expect(alertas()).toEqual([]);

  fontes.set('datajud', [{ ...movimento('Distribuição'), detalhes: 'Outro texto' }, movimento('Sentença', 4)]);
  // A target that has answered is due again after 360 minutes. At 359 nothing is examined, and one
  // minute later all three sources are.
  expect(await depois(359)).toMatchObject({ alvosExaminados: 0 });
  expect(await depois(1)).toMatchObject({ alvosExaminados: 3, novos: 1 });
  // The answer still holds the same two movements, so a sweep that finds them again must add
  // nothing.
  expect(await depois(360)).toMatchObject({ novos: 0 });
  expect(monitor.painel(helena.token)).toMatchObject({
    naoLidos: 1,
    eventos: [{ titulo: 'Sentença', prioridadeTriagem: 'revisar_com_prioridade', lido: false }],
  });
  expect(monitor.andamentos(helena.token, id).movimentacoes).toMatchObject([
    { titulo: 'Sentença', novidade: true },
    { titulo: 'Distribuição', novidade: false },
  ]);
  // Each alert is also written as a line among the office's activities. It must be there once,
  // like the alert itself.
  const avisos = db.prepare("SELECT titulo, autor_email FROM eventos_operacionais WHERE acao = 'nova movimentação'");
  expect(avisos.all()).toEqual([{ titulo: 'Sentença', autor_email: 'Vestorin Monitor' }]);
});

test('signatures are those of every earlier release', async () => {
  const { processo, fontes, depois, db } = monitorado();
  processo(DE_MG);
  // The second entry has no field at all and gets a signature like any other, hence two rows. The
  // expected values are fixed text: a change to what goes into a signature, or to its order, shows
  // here before it makes stored entries look new.
  fontes.set('djen', [{ chave: '9', data: '2027-01-04', titulo: 'Intimação · ação', codigo: '' }, {}]);
  await depois(0);
  expect(db.prepare('SELECT assinatura FROM monitor006_eventos ORDER BY titulo').pluck().all()).toEqual([
    '3b82de24d7f73371859bb1f9e3f10080956485ab22af00a533c45e702cccea85',
    'f0b790755ed04cff9672ad1991295fc3f9debd4955c0cac95938b9de31768640',
  ]);
});

test('what an earlier release knew by another key is no news, and is known by the lasting one from then on', async () => {
  const { processo, fontes, depois } = monitorado();
  processo(DE_MG);
  fontes.set('djen', [{ ...movimento('Intimação'), chave: '9' }]);
  await depois(0);
  // Known only through `chaveAntiga`, which is the key that the first sweep stored.
  fontes.set('djen', [{ ...movimento('Intimação'), chave: 'marca', chaveAntiga: '9' }]);
  expect(await depois(360)).toMatchObject({ novos: 0 });
  // The old key matches nothing now. That it is still no news proves that the sweep before stored
  // the entry under its lasting key as well.
  fontes.set('djen', [{ ...movimento('Intimação'), chave: 'marca', chaveAntiga: '10' }]);
  expect(await depois(360)).toMatchObject({ novos: 0 });
});

test('a source that fails is asked again later and later, and hides nothing that it told before', async () => {
  const { processo, fontes, depois, monitor, helena, perguntas } = monitorado();
  processo(DE_MG);
  fontes.set('djen', new Error('DJEN/CNJ respondeu HTTP 503.'));
  await depois(0);
  const esperas: number[] = [];
  let espera = 0;
  while (esperas.length < 7) {
    // Emptied in place, because the sources push into this same array; a new one wouldn't receive
    // their questions.
    perguntas.length = 0;
    espera++;
    await depois(1);
    // Without a question the minute just adds to the wait, which starts at zero again only after
    // the source was asked.
    if (!perguntas.includes('djen')) continue;
    esperas.push(espera);
    espera = 0;
  }
  // The wait doubles with each failure in a row, from 2 minutes up to 32. The next would be 64,
  // but an hour is the limit, so it stays at 60.
  expect(esperas).toEqual([2, 4, 8, 16, 32, 60, 60]);
  expect(monitor.painel(helena.token).alvos.find(({ fonte }) => fonte === 'djen')).toMatchObject({
    baseline: false,
    ultimaConsulta: null,
    ultimaFalha: 'DJEN/CNJ respondeu HTTP 503.',
  });
  // The first answer after nothing but failures is still the first answer: it sets what was there
  // before, and tells no news.
  fontes.set('djen', [movimento('Intimação')]);
  expect(await depois(60)).toMatchObject({ falhas: 0, novos: 0 });
});

test('targets follow the lawsuits: another number, no number, a suspended office, a court that is switched off', async () => {
  const { db, helena, processo, fontes, depois, alertas, monitor, ajustes, escritorioId } = monitorado();
  const fontesDe = () =>
    monitor.painel(helena.token).alvos.map(({ fonte, numero }) => `${fonte} ${numero.slice(0, 7)}`);
  const { id } = processo(DE_SP);
  await depois(0);
  fontes.set('djen', [movimento('Intimação')]);
  await depois(360);
  expect(alertas()).toEqual(['Intimação']);

  // Kept from before the number changes, to play a question that is still on its way while the
  // lawsuit gets another number.
  const pedido = db.prepare<[], Parameters<typeof monitor.baseline>[0]>('SELECT * FROM monitor006_alvos').get()!;
  // Here the number comes in the field `cnj` instead of `numeroCNJ`, and the targets follow it
  // just the same.
  atualizarRegistro(db, helena.token, 'processos', id, { dados: { cnj: DE_MG } });
  // Both targets of the new number are examined at once, without waiting for 360 minutes. The
  // gazette's movement is no news, being the first answer for this number. The court has no target
  // any more, as 813 isn't read by a robot.
  expect(await depois(0)).toMatchObject({ alvosExaminados: 2, novos: 0 });
  expect(fontesDe().sort()).toEqual(['datajud 5000002', 'djen 5000002']);
  // What was asked for the earlier number, and comes only now, is somebody else's.
  expect(monitor.baseline(pedido, [movimento('Sentença', 4)])).toEqual({ novos: 0, descartado: true });
  // Nobody has read it yet; once read, it says nothing about the lawsuit.
  expect(alertas()).toEqual(['Intimação']);
  // A read alert is shown only while a target of the same source has the number it was found for.
  // That target now has another, so the alert leaves the panel with this reading.
  monitor.ler(helena.token, monitor.painel(helena.token).eventos[0]!.id);
  expect(alertas()).toEqual([]);
  expect(monitor.andamentos(helena.token, id).movimentacoes).toMatchObject([{ novidade: false }]);

  atualizarRegistro(db, helena.token, 'processos', id, { dados: { numeroCNJ: DE_SP } });
  ajustes.tribunalAtivo = false;
  monitor.sincronizar();
  expect(fontesDe()).toHaveLength(2);
  atualizarRegistro(db, helena.token, 'processos', id, { dados: { numeroCNJ: 'a distribuir' } });
  monitor.sincronizar();
  expect(fontesDe()).toEqual([]);

  processo(DE_SP);
  // Two targets, from datajud and djen, belong to the lawsuit just made: the court is still
  // switched off, and the first lawsuit has no number to ask for.
  expect(monitor.sincronizar()).toBe(2);
  db.prepare("UPDATE escritorios SET status = 'suspenso' WHERE id = ?").run(escritorioId);
  monitor.sincronizar();
  expect(db.prepare('SELECT count(*) FROM monitor006_alvos').pluck().get()).toBe(0);
});

test('a long lawsuit is followed like any other and takes no alert away', async () => {
  const { processo, fontes, depois, alertas } = monitorado();
  processo(DE_MG);
  await depois(0);
  fontes.set('djen', [movimento('Intimação')]);
  await depois(360);
  processo(DE_SP);
  fontes.set(
    'datajud',
    Array.from({ length: 2_000 }, (_, ordem) => movimento(`Movimento ${ordem}`)),
  );
  // Overrides the general answer for the first lawsuit, so the 2,000 movements belong to the
  // second one alone. There they are its first answer, and none of them becomes an alert.
  fontes.set('datajud 50000021120268130024', []);
  expect(await depois(1)).toMatchObject({ falhas: 0, novos: 0 });
  expect(alertas()).toEqual(['Intimação']);
});

test('whatever is unread can be read, however much came after it', async () => {
  const { processo, fontes, depois, monitor, helena, alertas } = monitorado();
  processo(DE_MG);
  await depois(0);
  fontes.set('djen', [movimento('Contestar em 15 dias')]);
  await depois(360);
  const outras = Array.from({ length: 1_100 }, (_, ordem) => movimento(`Despacho ${ordem}`));
  fontes.set('djen', [movimento('Contestar em 15 dias'), ...outras]);
  await depois(360);
  // There are 1,101 unread, but the count stops at 1,000 and the panel shows 80 of them. The rest
  // must move up as these are read.
  expect([monitor.painel(helena.token).naoLidos, alertas().length]).toEqual([1_000, 80]);

  const lidas = new Set<string>();
  // Starts at 1 only to enter the loop. Each round reads up to 80, so 13 rounds take 1,040, the
  // fourteenth takes the last 61, and the fifteenth finds zero and ends it. While more than are
  // counted remain, the count stays at 1,000, so it can't serve to tell how many rounds are left.
  for (let naoLidos = 1; naoLidos; ) {
    const painel = monitor.painel(helena.token);
    for (const { id, lido, titulo } of painel.eventos) {
      if (!lido) monitor.ler(helena.token, id);
      lidas.add(titulo);
    }
    ({ naoLidos } = painel);
  }
  expect(lidas.size).toBe(1_101);
});

test('a new colleague finds what nobody has dealt with, not what the others had read before', async () => {
  const { db, escritorioId, processo, fontes, depois, monitor, helena, alertas } = monitorado();
  processo(DE_MG);
  await depois(0);
  fontes.set('djen', [movimento('Lida por Helena'), movimento('Esquecida')]);
  await depois(360);
  const { eventos } = monitor.painel(helena.token);
  monitor.ler(helena.token, eventos.find(({ titulo }) => titulo === 'Lida por Helena')!.id);
  const [davi, elisa] = ['Davi Melo', 'Elisa Prado'].map((nome) => novaPessoa(db, escritorioId, nome));
  // A member counts as joined from the later of two dates, account and membership. With all
  // accounts dated early, the memberships set below decide.
  db.exec("UPDATE usuarios SET criado_em = '2027-01-01T12:00:00.000Z'");
  const entrar = db.prepare('UPDATE vinculos SET criado_em = ? WHERE id = ?');
  entrar.run('2027-01-01T12:00:00.000Z', davi!.vinculoId);
  entrar.run('2027-01-05T12:00:00.000Z', elisa!.vinculoId);
  const naoLidos = (...quem: (typeof davi)[]) => quem.map((um) => monitor.painel(um!.token).naoLidos);
  // The reading was made on 4 January at 18:00. Whoever joined on the 1st has both alerts to read;
  // for the one who joined on the 5th, a colleague had already dealt with one of them.
  expect(naoLidos(davi, elisa)).toEqual([2, 1]);
  expect(alertas(elisa)).toHaveLength(2);

  // Whoever was interrupted takes his own mark back, and nobody else's.
  const lida = eventos.find(({ titulo }) => titulo === 'Lida por Helena')!.id;
  // Writes a mark of her own with an empty moment. A member's own mark goes before those of
  // colleagues, so the alert is unread for her although the earlier reading still stands.
  monitor.desler(elisa!.token, lida);
  expect(naoLidos(helena, elisa)).toEqual([1, 2]);
  monitor.ler(elisa!.token, lida);
  monitor.desler(helena.token, lida);
  expect(naoLidos(helena, elisa)).toEqual([2, 1]);

  // What is read from now on, each reads for himself: also what was found under a clock that was behind.
  db.exec("UPDATE monitor006_eventos SET detectado_em = '2020-01-01T12:00:00.000Z'");
  // Takes the clock to 5 January at 18:00, past the moment when the later colleague joined. The
  // readings that follow are therefore no longer from before her time, and don't count for her.
  await depois(24 * 60);
  for (const { id } of eventos) monitor.ler(helena.token, id);
  expect(naoLidos(davi, elisa)).toEqual([2, 1]);
  // Or read under one.
  db.exec(`UPDATE monitor006_eventos SET detectado_em = '2027-01-04T12:00:00.000Z';
    UPDATE monitor006_leituras SET lido_em = '2020-01-01T12:00:00.000Z'`);
  expect(naoLidos(davi, elisa)).toEqual([2, 1]);
});

test('a summons from before the registration is told for a week, to those who may see its lawsuit', async () => {
  const { db, processo, fontes, depois, monitor, helena, ana } = monitorado();
  // What a copy had before it was registered anew is long known in the office.
  const deCasa = '1000003-30.2026.8.13.0100';
  fontes.set('djen 10000033020268130100', [movimento('Citação', 3)]);
  const copia = processo(deCasa, 'restrito').id;
  db.prepare("UPDATE registros SET origem = 'legado-local', id_origem = id WHERE id = ?").run(copia);
  await depois(0);
  // A minute has to pass: what the copy had found excuses the new record only if it was detected
  // strictly before that record was made. At the same moment, the summons would be shown as
  // published before.
  await depois(1);
  processo(deCasa);
  processo(DE_MG);
  processo(DE_SP, 'restrito');
  // The second entry is older than the span that is told about, and its date must appear in
  // neither list.
  fontes.set('djen 50000021120268130024', [movimento('Intimação', 2), { titulo: 'Citação', data: '2025-03-01' }]);
  fontes.set('djen 10000014520268260100', [movimento('Intimação', 3)]);
  await depois(0);
  const dias = (quem: typeof helena) => monitor.painel(quem.token).publicadosAntes?.ultimos.map(({ data }) => data);
  // Newest first. The restricted lawsuit adds 3 January for the one member who may see it. The
  // summons of the copy has the same date, and would show as a further one if it were told.
  expect([dias(helena), dias(ana)]).toEqual([['2027-01-03', '2027-01-02'], ['2027-01-02']]);
  expect(monitor.painel(helena.token).naoLidos).toBe(0);
  // Eight days on, no lawsuit is new enough any more. Nothing in the database has to change for
  // this: the limit moves with the clock.
  await depois(8 * 24 * 60);
  expect(dias(helena)).toEqual([]);
});

test('the panel says who is silent and since when, each member of the lawsuits that he may see', async () => {
  const { processo, fontes, depois, monitor, helena, ana } = monitorado();
  processo(DE_MG);
  processo(DE_SP, 'restrito');
  const conferencia = (pessoa = helena) => monitor.painel(pessoa.token).conferencia!;
  expect(conferencia()).toMatchObject({ processos: { total: 0 } });
  await depois(0);
  expect(conferidoAte(conferencia())).toBe('2027-01-04T12:00:00.000Z');
  fontes.set('djen', new Error('HTTP 503'));
  fontes.set('tribunal', new Error('O tribunal não mostrou o processo.'));
  // Swept hour by hour rather than in one step, so that the failures pile up while datajud goes on
  // answering.
  for (let hora = 0; hora < 48; hora++) await depois(60);
  const calado = { calados: 2, falharam: 2, desde: '2027-01-04T12:00:00.000Z' };
  // The gazette is silent for both lawsuits since its last answer, but neither lawsuit counts as
  // silent, because datajud still answers for them. The member without the restricted one gets the
  // same moment with counts of one.
  expect(conferencia()).toMatchObject({ djen: calado, processos: { total: 2, calados: 0 } });
  expect(conferencia(ana)).toMatchObject({ djen: { ...calado, calados: 1, falharam: 1 }, processos: { total: 1 } });
  expect(conferidoAte(conferencia())).toBe('');
  // Where only the court answers, its lawsuit has been checked all the same.
  fontes.set('datajud', new Error('HTTP 503')).delete('tribunal');
  for (let hora = 0; hora < 48; hora++) await depois(60);
  expect(conferencia().processos).toMatchObject({ total: 2, calados: 1 });
});

test('a court that has more of a lawsuit elsewhere wasn’t read, and its page says so', async () => {
  const { processo, fontes, depois, monitor, helena } = monitorado();
  const { id } = processo(DE_SP);
  const semTribunal = () => monitor.painel(helena.token).conferencia?.tribunais.calados;
  const falta = 'Só o sistema antigo do tribunal foi lido.';
  // The answer stays an ordinary list and carries the gap as a property beside its entries. While
  // the gap is stored, the court's consultation isn't counted as an answer, though its movements
  // are kept.
  fontes.set('tribunal', Object.assign([movimento('Processo migrado para o eproc')], { falta }));
  await depois(0);
  expect(semTribunal()).toBe(1);
  expect(monitor.andamentos(helena.token, id).alvos).toContainEqual(expect.objectContaining({ falta }));
  // A list without the property clears the gap at the next reading, and the court counts as having
  // answered.
  fontes.set('tribunal', [movimento('Processo migrado para o eproc')]);
  await depois(360);
  expect(semTribunal()).toBe(0);
});

test('a server that asks nobody any more doesn’t go on saying that all is quiet', async () => {
  const { processo, depois, monitor, helena, ajustes } = monitorado();
  processo(DE_MG);
  await depois(0);
  expect(monitor.painel(helena.token).conferencia?.processos.calados).toBe(0);
  ajustes.ativo = false;
  // Nobody is asked in these 40 hours, so no failure is stored either. Silence is reckoned from
  // the last answer to the present hour, which is why it shows all the same.
  await depois(40 * 60);
  expect(monitor.painel(helena.token).conferencia?.processos.calados).toBe(1);
});

test('neither a second copy of a lawsuit nor its new record tells what was there before', async () => {
  const { db, processo, fontes, depois } = monitorado();
  const copiar = (numeroCNJ: string) => {
    const { id } = processo(numeroCNJ, 'restrito');
    db.prepare("UPDATE registros SET origem = 'legado-local', id_origem = id WHERE id = ?").run(id);
  };
  fontes.set('datajud', [movimento('Distribuição')]);
  fontes.set('djen', [movimento('Intimação')]);
  copiar(DE_MG);
  await depois(0);
  fontes.set('djen', [movimento('Intimação'), movimento('Citação', 5)]);
  expect(await depois(3 * 24 * 60)).toMatchObject({ novos: 1 });
  // The second copy gets targets of its own, yet both movements are known from the first copy of
  // this number. Without that, the summons would be told a second time.
  copiar(DE_MG);
  expect(await depois(1)).toMatchObject({ alvosExaminados: 2, novos: 0 });

  fontes.set(`djen ${DE_SP.replace(/\D/g, '')}`, new Error('HTTP 503'));
  copiar(DE_SP);
  await depois(0);
  await depois(1);
  // Registered anew before the gazette has answered for the copy, which has its turn first.
  processo(DE_SP);
  await depois(0);
  fontes.delete(`djen ${DE_SP.replace(/\D/g, '')}`);
  expect(await depois(10)).toMatchObject({ alvosExaminados: 2, novos: 0 });

  // What the copy hadn't told yet is news all the same.
  const outro = '1000003-30.2026.8.13.0100';
  copiar(outro);
  fontes.set('djen', []);
  await depois(0);
  // The copy was read at this very moment and isn't due a minute later, so the summons is first
  // found once the new record exists. It must be told then, as the copy never had it.
  fontes.set('djen', [movimento('Citação', 4)]);
  await depois(1);
  processo(outro);
  expect(await depois(1)).toMatchObject({ alvosExaminados: 2, novos: 1 });

  // Also where nobody had told anything of the copy.
  const calado = '5000003-47.2026.8.13.0024';
  const doCalado = `djen ${calado.replace(/\D/g, '')}`;
  fontes.set('datajud', []).set(doCalado, new Error('HTTP 503'));
  copiar(calado);
  await depois(0);
  await depois(2 * 24 * 60);
  processo(calado);
  // The copy was made on 7 January by the test's clock, and this is dated the 8th. So it came
  // while the lawsuit was already followed, and is news although it stands in the gazette's first
  // answer.
  fontes.set(doCalado, [movimento('Citação', 8)]);
  expect(await depois(1)).toMatchObject({ novos: 1 });
});

test('a copy of a lawsuit that was registered anew keeps nobody waiting for a court that shows neither', async () => {
  const { db, helena, processo, fontes, depois, monitor, perguntas } = monitorado();
  const { id } = processo(DE_SP, 'restrito');
  db.prepare("UPDATE registros SET origem = 'legado-local', id_origem = id WHERE id = ?").run(id);
  fontes.set('tribunal', new Error('O tribunal não mostrou o processo.'));
  await depois(0);
  processo(DE_SP, 'restrito');
  for (let vez = 0; vez < 3; vez++) await depois(60);
  const { conferencia } = monitor.painel(helena.token);
  // Two records carry the number, but only the new one is still asked for at the gazette and
  // counted. The copy must not appear as a second, silent lawsuit.
  expect(conferencia).toMatchObject({ processos: { total: 1, calados: 0 }, djen: { total: 1, calados: 0 } });
  perguntas.length = 0;
  await depois(24 * 60);
  // One question to each source in this sweep, not one per record.
  expect(perguntas.sort()).toEqual(['datajud', 'djen', 'tribunal']);
});

test('members see and do what their rights allow', async () => {
  const { db, escritorioId, helena, ana, beto, carla, processo, fontes, depois, alertas, monitor } = monitorado();
  const { id } = processo(DE_MG, 'restrito');
  await depois(0);
  fontes.set('djen', [movimento('Intimação')]);
  await depois(360);
  const alerta = monitor.painel(helena.token).eventos[0]!.id;

  expect(alertas(ana)).toEqual([]);
  expect(monitor.painel(carla.token)).toMatchObject({ alvos: [], naoLidos: 0 });
  expect(() => monitor.painel(beto.token)).toThrow('Peça ao gerente do escritório o acesso aos processos');
  expect(() => monitor.andamentos(ana.token, id)).toThrow('Este processo não existe mais, ou você não tem acesso');
  // The same refusal as for an alert that doesn't exist, so it doesn't give away that a restricted
  // lawsuit has news.
  expect(() => monitor.ler(ana.token, alerta)).toThrow('Esta novidade não existe mais');
  expect(() => monitor.criarTarefa(ana.token, alerta)).toThrow('Peça ao gerente do escritório o acesso à agenda');
  await expect(monitor.resumir(ana.token, alerta)).rejects.toThrow('Peça ao gerente do escritório o acesso à IA');

  const davi = novaPessoa(db, escritorioId, 'Davi Melo', [], 'gerente');
  // The monitor lives by a clock of its own, which mustn't make him a colleague who came later.
  db.exec("UPDATE usuarios SET criado_em = ''; UPDATE vinculos SET criado_em = ''");
  monitor.ler(helena.token, alerta);
  // Reading twice changes nothing: a stored mark is rewritten only when it turns from read to
  // unread or back, so the first moment stays.
  monitor.ler(helena.token, alerta);
  expect(monitor.painel(helena.token)).toMatchObject({ naoLidos: 0, eventos: [{ lido: true }] });
  expect(monitor.painel(davi.token).naoLidos).toBe(1);

  const { tarefaId } = monitor.criarTarefa(helena.token, alerta);
  // An alert has one task for the whole office. Whoever asks second gets the existing one, told by
  // `reutilizada`.
  expect(monitor.criarTarefa(davi.token, alerta)).toEqual({ tarefaId, reutilizada: true });
  const tarefa = db
    .prepare<[string], Record<string, string>>('SELECT * FROM itens_modulares WHERE id = ?')
    .get(tarefaId);
  expect(tarefa?.situacao).toBe('Aberto');
  expect(tarefa?.dados).toContain('Helena Prado');
  // Tasks can be read by members who may not see the lawsuit. For a restricted one, neither the
  // movement's title nor the number may therefore stand in them.
  expect(JSON.stringify(tarefa)).not.toMatch(/Intimação|5000002/);
});

test('a lawsuit restricted later takes its name out of the tasks made before', async () => {
  const { db, escritorioId, helena, processo, fontes, depois, monitor } = monitorado();
  const { id } = processo(DE_MG);
  await depois(0);
  // A title is cut here between two words.
  fontes.set('djen', [movimento(`${'Sentença contra a Padaria Sol'.padEnd(125)}e outros`)]);
  await depois(360);
  monitor.criarTarefa(helena.token, monitor.painel(helena.token).eventos[0]!.id);
  for (const tabela of ['itens_modulares', 'eventos_operacionais']) {
    // As an earlier version wrote it.
    db.exec(`UPDATE ${tabela} SET titulo = replace(titulo, 'novidade', 'publicação/movimentação')`);
  }
  criarItem(db, helena.token, 'tarefas', { titulo: 'Ligar', dados: { processoId: id, numeroCNJ: DE_MG } });
  const publicacao = { titulo: 'Sentença', dados: { processoId: id, numeroCNJ: DE_MG } };
  const { id: publicacaoId } = criarItem(db, helena.token, 'publicacoes', publicacao);
  const elisa = novaPessoa(db, escritorioId, 'Elisa Prado', ['agenda.visualizar']);
  // Reads tasks and activities together, since the name and number have to vanish from both. This
  // member has a right to the agenda alone.
  const visto = () => JSON.stringify([listarItens(db, elisa.token, 'tarefas'), atividades(db, elisa.token)]);
  expect(visto()).toMatch(/Padaria Sol.*5000002/);
  atualizarRegistro(db, helena.token, 'processos', id, { visibilidade: 'restrito' });
  expect(visto()).toContain('processo de acesso restrito');
  expect(visto()).not.toMatch(/Padaria Sol|5000002/);
  expect(detalheItem(db, helena.token, 'publicacoes', publicacaoId).dados.numeroCNJ).toBe(DE_MG);
  // Whoever may see the lawsuit finds it by the link.
  const vinculos = () => listarItens(db, helena.token, 'tarefas').registros.map(({ dados }) => dados.processoId);
  expect(vinculos()).toEqual([id, id]);
  // Earlier versions made tasks without it.
  db.exec("UPDATE itens_modulares SET dados = json_remove(dados, '$.processoId') WHERE titulo <> 'Ligar'");
  prepararBanco(db);
  expect(vinculos()).toEqual([id, id]);
  // Whoever looked into it found that it is about another lawsuit.
  const { id: tarefaId } = listarItens(db, helena.token, 'tarefas').registros.find(({ titulo }) => titulo !== 'Ligar')!;
  const dados = { numeroCNJ: DE_SP, processoId: 'outro' };
  atualizarItem(db, helena.token, 'tarefas', tarefaId, { dados });
  // Changing the number rewrites what is linked to the lawsuit. This task was linked elsewhere by
  // hand, so it has to stay exactly as it was saved.
  atualizarRegistro(db, helena.token, 'processos', id, { dados: { numeroCNJ: '' } });
  expect(detalheItem(db, helena.token, 'tarefas', tarefaId).dados).toEqual(dados);
});

test('a summary is written once, and one that fails lets the others have their turn', async () => {
  const pedidos: string[] = [];
  const ia = {
    async analisar(_escritorio: string, { texto }: { texto: string }) {
      const titulo = /Movimentação: (.*)/.exec(texto)![1]!;
      pedidos.push(titulo);
      if (titulo.startsWith('CPF')) throw new Error('Tire os dados pessoais do texto.');
      return { texto: `Resumo de ${titulo}` };
    },
  };
  const { helena, ajustes, processo, fontes, depois, monitor } = monitorado({ ia });
  processo(DE_MG);
  await depois(0);
  fontes.set('djen', [movimento('Despacho', 1), movimento('CPF 1', 2), movimento('CPF 2', 3)]);
  await depois(360);
  const alerta = monitor.painel(helena.token).eventos.find(({ titulo }) => titulo === 'Despacho')!.id;
  // Summaries were off while the alerts were found, so none was asked for yet. From here on each
  // sweep asks for one.
  ajustes.resumosAtivos = true;
  await depois(1);
  await depois(1);
  await depois(1);
  // Latest movement first: days 3, 2 and 1. The refused ones aren't tried again before the third
  // had its turn; otherwise the first would block the queue for good.
  expect(pedidos).toEqual(['CPF 2', 'CPF 1', 'Despacho']);
  expect(await monitor.resumir(helena.token, alerta)).toMatchObject({ resumoIA: 'Resumo de Despacho' });
  expect(pedidos).toHaveLength(3);
  const [outro] = monitor.painel(helena.token).eventos;
  await expect(monitor.resumir(helena.token, outro!.id)).rejects.toMatchObject({
    message: 'Tire os dados pessoais do texto.',
    // From 500 up a sentence stays inside the server.
    status: 400,
  });
  ajustes.provedorIA = 'openai';
  await expect(monitor.resumir(helena.token, outro!.id)).rejects.toThrow('precisam de uma IA no servidor');
});

test('through a month of failing sources and restarts each new movement is told exactly once', async () => {
  const { db, processo, fontes, depois, ligar } = monitorado();
  // A generator of pseudo-random numbers with a fixed start, so each run goes through the same
  // month. Products stay far below 2^53 and are exact. The first draw makes 11 × 48,271 = 530,981,
  // which is 21 for `sortear(40)`. Adding or moving a draw changes the whole month after it.
  let estado = 11;
  const sortear = (ate: number): number => {
    estado = (estado * 48_271) % 2_147_483_647;
    return estado % ate;
  };
  const existentes = [DE_SP, DE_MG].flatMap((numero) => {
    processo(numero);
    return ['datajud', 'djen'].map((fonte) => ({
      chave: `${fonte} ${numero.replace(/\D/g, '')}`,
      movimentos: [movimento(`Distribuição ${fonte} ${numero}`)],
    }));
  });
  for (const { chave, movimentos } of existentes) fontes.set(chave, [...movimentos]);
  await depois(0);

  const novos: string[] = [];
  for (let hora = 0; hora < 24 * 30; hora++) {
    for (const { chave, movimentos } of existentes) {
      // One chance in 40 for each of four sources over 720 hours makes about 72 new movements. The
      // check for more than 50 below makes sure that the month wasn't an empty one.
      if (!sortear(40)) {
        novos.push(`Ato ${novos.length}`);
        // `Date.UTC` carries hours beyond 23 into the following days. The movement is dated one
        // hour before the sweep that can find it first.
        const data = new Date(Date.UTC(2027, 0, 4, 12 + hora)).toISOString();
        movimentos.push({ ...movimento(novos.at(-1)!), data });
      }
      // One answer in four fails. A movement added in such an hour stays in `movimentos` and is
      // offered with the next answer that succeeds.
      fontes.set(chave, sortear(4) ? [...movimentos] : new Error('A fonte não respondeu'));
    }
    // A second process that takes over while the first still waits for an answer.
    await Promise.all([depois(60), sortear(10) ? undefined : ligar().varrer({ forcar: true })]);
  }
  for (const { chave, movimentos } of existentes) fontes.set(chave, movimentos);
  await depois(24 * 60);

  expect(novos.length).toBeGreaterThan(50);
  // Compared as sorted lists, not as sets: a movement told twice fails just as one that was lost.
  // Alerts and activities are checked apart, as either could be written without the other.
  const contados = db.prepare('SELECT titulo FROM monitor006_eventos WHERE notificavel = 1').pluck().all();
  const avisados = db.prepare("SELECT titulo FROM eventos_operacionais WHERE autor_id = 'monitor-006'").pluck().all();
  expect(contados.sort()).toEqual([...novos].sort());
  expect(avisados.sort()).toEqual([...novos].sort());
});

test('a clock that ran ahead for a moment keeps no lawsuit from being followed', async () => {
  const { processo, depois } = monitorado();
  processo(DE_MG);
  const ano = 365 * 24 * 60;
  await depois(ano);
  // Their next turn had been reckoned a year ahead. Both are examined all the same once the clock
  // is right, and after that the usual wait applies.
  expect(await depois(-ano)).toMatchObject({ alvosExaminados: 2 });
  expect(await depois(1)).toMatchObject({ alvosExaminados: 0 });
});

test('a source that is silent twice in a row rests for minutes, not for good, whatever the clock says', async () => {
  const { processo, fontes, depois, perguntas } = monitorado();
  let decorrido = 0;
  let passo = 0;
  // Elapsed time is kept apart from the date here: each look at it adds `passo`, so with 30,000
  // every question seems to take half a minute or more. With zero, time stands still.
  const relogio = vi.spyOn(performance, 'now').mockImplementation(() => (decorrido += passo));
  onTestFinished(() => relogio.mockRestore());
  processo(DE_MG);
  await depois(0);
  fontes.set('djen', new Error('HTTP 503'));
  passo = 30_000;
  await depois(365 * 24 * 60);
  // One silence may be the lawsuit's own.
  perguntas.length = 0;
  // The second question in vain, after the first wait of 2 minutes. From here on the source itself
  // rests, not just this lawsuit's target.
  await depois(2);
  expect(perguntas).toContain('djen');
  passo = 0;
  perguntas.length = 0;
  await depois(4);
  // By date the target is due, both after the 4 minutes and with the clock turned back. Still
  // nobody asks, because the rest is measured in elapsed time, which hasn't moved since `passo`
  // became zero.
  await depois(-365 * 24 * 60);
  expect(perguntas).not.toContain('djen');
  decorrido += 6 * MINUTO;
  await depois(6);
  expect(perguntas).toContain('djen');
});

test('a new lawsuit is read before all others that are due', async () => {
  const { processo, fontes, depois, monitor, db } = monitorado();
  for (let ordem = 10; ordem < 30; ordem++) processo(`50000${ordem}-11.2026.8.13.0024`);
  await monitor.varrer({ limite: 50 });
  await depois(24 * 60);
  // One minute short of the wait, so at the next step the targets read a day after the start fall
  // due together with those of the new lawsuit.
  await depois(360 - 1);
  fontes.set('djen', [movimento('Citação')]);
  processo(DE_MG);
  await depois(1);
  const lido = "SELECT count(*) FROM monitor006_alvos WHERE numero LIKE '5000002%' AND baseline";
  expect(db.prepare(lido).pluck().get()).toBe(2);

  // Courts never show some lawsuits: asked in vain again and again, they keep nobody else waiting.
  fontes.set('tribunal', new Error('O tribunal não mostrou o processo.'));
  for (let ordem = 30; ordem < 60; ordem++) processo(`10000${ordem}-45.2026.8.26.0100`);
  for (let hora = 0; hora < 48; hora++) await depois(60);
  // The clock stands at 7 January, 18:00, when this is counted. No gazette target may have its
  // last answer from before that day, although thirty court targets failed over and over
  // meanwhile.
  const calados = "SELECT count(*) FROM monitor006_alvos WHERE fonte = 'djen' AND ultima_consulta < '2027-01-07'";
  expect(db.prepare(calados).pluck().get()).toBe(0);
});

// Each row gives the visibility, the number before the change, the number expected in agenda items
// afterwards, and the one expected in drafts and publications. Null means that the number was
// taken out, as happens in the agenda for a restricted lawsuit. Two rows have numbers that aren't
// court numbers and must be matched all the same.
test.each([
  ['escritorio', DE_MG, DE_SP, DE_SP],
  ['restrito', DE_MG, null, DE_MG],
  ['restrito', '44234.123456/2026-11', null, '44234.123456/2026-11'],
  ['restrito', 'NB 42/123.456.789-0', null, 'NB 42/123.456.789-0'],
])('what is linked to a lawsuit (%s, %s) goes along with its number', (visibilidade, antes, naAgenda, noutros) => {
  const { db, helena, processo } = monitorado();
  const { id } = processo(antes, visibilidade);
  const entrar = (tipo: string, titulo: string, dados: Record<string, string>) =>
    criarItem(db, helena.token, tipo, { titulo, dados });
  entrar('prazos', 'Apelação', { processoId: id, numeroCNJ: antes });
  // Imports a copy with the same number as the lawsuit. The item linked to this copy is expected
  // to point at the lawsuit in the end.
  importarLegado(db, helena.token, { clientes: [], processos: [{ id: 'p1', cliente: 'Silva', numero: antes }] });
  const copia = db.prepare<[], string>("SELECT id FROM registros WHERE id_origem = 'p1'").pluck().get()!;
  entrar('prazos', 'Da cópia', { processoId: copia, numeroCNJ: antes });
  entrar('prazos', 'Digitado', { numeroCNJ: antes });
  // Linked to the lawsuit but with a number of its own, which must survive the change: only a
  // number equal to the earlier one may be replaced.
  entrar('prazos', 'Do recurso', { processoId: id, numeroCNJ: '1000030-45.2026.8.26.0100' });
  entrar('prazos', 'Outro processo', { processoId: 'outro', numeroCNJ: antes });
  entrar('prazos', 'Só pelo vínculo', { processoId: id, numeroCNJ: '' });
  entrar('minutas', 'Minuta', { processoId: id, processo: antes });
  entrar('publicacoes', 'Publicação', { processoId: id, numeroCNJ: antes });
  const documento = { titulo: 'Procuração', dados: { processoCNJ: antes } };
  const { id: documentoId } = criarRegistro(db, helena.token, 'documentos', documento);
  atualizarRegistro(db, helena.token, 'processos', id, { dados: { numeroCNJ: DE_SP } });
  // Drafts keep the number in `processo` and the others in `numeroCNJ`, so whichever is there is
  // read. This is what is stored, not what a member is shown.
  const lidos = db
    .prepare(
      `SELECT titulo, coalesce(dados ->> '$.numeroCNJ', dados ->> '$.processo'), dados ->> '$.processoId'
       FROM itens_modulares ORDER BY titulo`,
    )
    .raw()
    .all();
  expect(lidos).toEqual([
    ['Apelação', naAgenda, id],
    // It may be another lawsuit's number, and stays on the page of this one.
    ['Da cópia', antes, id],
    ['Digitado', antes, id],
    ['Do recurso', '1000030-45.2026.8.26.0100', id],
    ['Minuta', noutros, id],
    ['Outro processo', antes, 'outro'],
    ['Publicação', noutros, id],
    ['Só pelo vínculo', '', id],
  ]);
  expect(detalheRegistro(db, helena.token, 'documentos', documentoId).dados).toEqual({
    processoCNJ: antes,
    processoId: id,
  });
  atualizarRegistro(db, helena.token, 'processos', id, { dados: { numeroCNJ: antes } });
  const digitado = listarItens(db, helena.token, 'prazos').registros.find(({ titulo }) => titulo === 'Digitado');
  // The typed number is still stored, as seen above, but is left out when the item of a restricted
  // lawsuit is listed.
  expect(digitado?.dados.numeroCNJ).toBe(visibilidade === 'restrito' ? undefined : antes);
});

test('what colleagues did last is told, however many movements came since', async () => {
  const { db, escritorioId, helena, processo, fontes, depois } = monitorado();
  processo(DE_MG);
  await depois(0);
  criarItem(db, helena.token, 'tarefas', { titulo: 'Ligar para a cliente' });
  fontes.set(
    'djen',
    Array.from({ length: 200 }, (_, ordem) => movimento(`Intimação ${ordem}`)),
  );
  await depois(360);
  const elisa = novaPessoa(db, escritorioId, 'Elisa Prado', ['agenda.visualizar']);
  for (const { token } of [helena, elisa]) {
    const { eventos, cursor } = atividades(db, token);
    expect(eventos.map(({ titulo }) => titulo)).toContain('Ligar para a cliente');
    // The cursor goes past the movements, too, whether or not they are among the lines returned.
    expect(cursor).toBeGreaterThan(200);
  }
  // Nor do the lines push it out that only managers read.
  for (let ordem = 0; ordem < 150; ordem++) criarRegistro(db, helena.token, 'clientes', { titulo: `Cliente ${ordem}` });
  expect(atividades(db, elisa.token)).toMatchObject({ eventos: [{ titulo: 'Ligar para a cliente' }] });
  // Both get the same cursor although they are shown different lines: it tells how far the
  // activities were read, not which of them were shown.
  expect(atividades(db, elisa.token).cursor).toBe(atividades(db, helena.token).cursor);

  // Open panels that find an earlier movement in it read nothing else anew than what they find beside it.
  for (let ordem = 0; ordem < 60; ordem++) criarItem(db, helena.token, 'tarefas', { titulo: `Tarefa ${ordem}` });
  expect(atividades(db, helena.token).eventos.map(({ modulo }) => modulo)).not.toContain('processos');
});
