/*
 * Runs the gazette monitor over follow-ups and an alert box kept in a new folder, against a
 * simulated gazette and a clock that the test moves by hand. `criar` wires them: `tick` picks the
 * follow-ups that are due and checks them, a check asks the gazette, and what is new goes to the
 * alert box and to `avisar`. The usual order is to publish, let time pass and tick, because a
 * follow-up checked less than six hours ago is left out. The first answer is a reference, so the
 * tests publish before or after it to settle what may count as new.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { criarDiario } from '../../../testing/diario-simulado.js';
import { numeroJudicial } from '../../../testing/escritorio.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES } from '../../store/colecoes.js';
import { criarAcompanhamentos } from './acompanhamento-local.js';
import * as caixa from './alertas-djen.js';
import { criarAlertas } from './alertas-processos.js';
import { guardado } from './arquivo.js';
import { criarMonitorDjen } from './monitor-djen.js';

const NUMERO = '10000012220248260100';
/**
 * The same as the monitor's default interval: after exactly this long the age is no longer below
 * the limit, so the follow-up is due again. Four of these make a day.
 */
const SEIS_HORAS = 6 * 3_600_000;

// Done here and not inside the test that fakes the timers, so that a failure there cannot leave
// them faked for the next one.
afterEach(() => void vi.useRealTimers());

/** An office whose clock the test sets, with the gazette at its side. */
function criar(modos?: Parameters<typeof criarDiario>[0]) {
  const pasta = novaPasta();
  const diario = criarDiario(modos);
  // Noon in UTC, so a step of whole days lands on noon again.
  let agora = new Date('2027-01-15T12:00:00Z').getTime();
  // Reads the variable at the moment of the call, so `passar` also moves the clock of objects
  // built before.
  const relogio = () => new Date(agora);
  const avisar = vi.fn();
  const alertas = criarAlertas({ pasta, avisar, agora: relogio });
  const acompanhamentos = criarAcompanhamentos({
    guardados: guardado(pasta, COLECOES.acompanhamentos),
    consultarDjen: diario.consultar,
    alertar: alertas.alertarPublicacoes,
    agora: relogio,
  });
  // A monitor holds no schedule of its own that must survive: who is due and whose turn it is come
  // from the follow-ups. The zero replaces a default pause of eight seconds between two checks.
  const abrir = () => criarMonitorDjen({ acompanhamentos, agora: relogio, espacoEntreMs: 0 });
  return {
    pasta,
    diario,
    avisar,
    falha: alertas.falha,
    acompanhamentos,
    tick: abrir().tick,
    /** What an application that was just started does first. */
    abrirETentar: () => abrir().tick(),
    // Takes negative values too, which is how the tests put the clock back.
    passar: (ms: number) => {
      agora += ms;
    },
    /** Publications of one day for the lawyer 123/SP. */
    publicar: (data: string, quantas: number) =>
      diario.publicar(
        ...Array.from({ length: quantas }, () => ({
          hash: `hash-${Math.random()}`,
          processo: NUMERO,
          data,
          oab: '123/SP',
        })),
      ),
  };
}

test('what is there at first is the reference; what comes later is told once', async () => {
  const { pasta, diario, avisar, acompanhamentos, tick, passar } = criar();
  diario.publicar({ hash: 'antiga', processo: NUMERO, data: '2027-01-14' });
  acompanhamentos.adicionar({ tipo: 'cnj', valor: '1000001-22.2024.8.26.0100' });
  // One checked, one reference, nothing new: the publication of the 14th was in the first answer.
  expect(await tick()).toEqual({ verificados: 1, referencias: 1, novos: 0, falhas: 0, pendentes: 0 });
  expect(acompanhamentos.ler()).toMatchObject([{ estado: 'Conferido pela primeira vez', ultimoResultado: 1 }]);

  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  // No time has passed, so the age is 0 and nothing is due. After `passar` it is exactly six
  // hours, and the check takes place.
  expect(await tick()).toMatchObject({ verificados: 0 });
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 1, novos: 1 });
  expect(caixa.listar(pasta)).toMatchObject([{ origem: NUMERO, processo: NUMERO, tipo: 'Intimação' }]);
  expect(avisar.mock.calls).toEqual([
    [{ titulo: 'Vestorin — publicação nova no DJEN', corpo: '1000001-22.2024.8.26.0100: Intimação' }],
  ]);
  // Two requests for three ticks: the one that found nobody due asked nothing. Both cover the 2nd
  // to the 15th, so a check looks back well before the last one.
  expect(diario.pedidos).toEqual([`${NUMERO} 2027-01-02 2027-01-15 1`, `${NUMERO} 2027-01-02 2027-01-15 1`]);

  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 1, novos: 0 });
  // The state speaks of the last check, while `novidades` still holds what an earlier one found.
  expect(acompanhamentos.ler()).toMatchObject([{ estado: 'Sem novidades', novidades: [{ processo: NUMERO }] }]);
});

// The follow-up begins on the 15th, but its first answer comes on 4 February. The two publications
// of the 14th are older than the follow-up and stay silent; the one of the 17th is news. A first
// answer can thus count as a reference and bring alerts at once.
test('what was published before a late first answer is told, what was there at first is not', async () => {
  const { pasta, diario, acompanhamentos, tick, passar, publicar } = criar();
  publicar('2027-01-14', 2);
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  diario.falhar('Fonte indisponível');
  await tick();
  publicar('2027-01-17', 1);
  passar(20 * 4 * SEIS_HORAS);
  diario.falhar();
  expect(await tick()).toMatchObject({ referencias: 1, novos: 1 });
  expect(caixa.ler(pasta)).toMatchObject([{ data: '2027-01-17' }]);
});

// The modes change how the gazette splits and counts its answers; the expected numbers stay the
// same in all three.
test.each([{}, { porPagina: 39, contaTudo: true }, { porPagina: 20, contaTudo: true }])(
  'no publication is lost to the length of an answer, nor told when it was there from the start: %o',
  async (modos) => {
    const { pasta, acompanhamentos, tick, passar, publicar } = criar(modos);
    // Three days of 30 and one of 50 make 140 publications for the reference.
    for (const dia of ['2027-01-12', '2027-01-13', '2027-01-14']) publicar(dia, 30);
    publicar('2027-01-15', 50);
    acompanhamentos.adicionar({ tipo: 'oab', valor: '123/sp' });
    await tick();

    // These five share their date with 50 that are already known, so the date alone cannot tell
    // new from old. With the 95 of the next day they make the 100 expected.
    publicar('2027-01-15', 5);
    publicar('2027-01-16', 95);
    passar(4 * SEIS_HORAS);
    expect(await tick()).toMatchObject({ novos: 100 });
    passar(SEIS_HORAS);
    expect(await tick()).toMatchObject({ novos: 0 });
    expect(caixa.contarNaoLidos(pasta)).toBe(100);
    expect(caixa.ler(pasta)[0]!.origem).toBe('OAB 123/SP');
  },
);

test('a publication that appears days after its date is told the next day', async () => {
  const { acompanhamentos, tick, passar, publicar } = criar();
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  await tick();
  // Three daily checks bring the clock to the 18th, and the last publication then bears a date two
  // days back.
  for (const dia of ['2027-01-16', '2027-01-17', '2027-01-18']) {
    publicar(dia, 45);
    passar(4 * SEIS_HORAS);
    await tick();
  }
  publicar('2027-01-16', 1);
  passar(SEIS_HORAS);
  // Six hours after the last check the latecomer is not found yet; 18 hours later, a full day
  // after that check, it is. Looking back for latecomers is a daily matter, not one of each check.
  expect(await tick()).toMatchObject({ novos: 0 });
  passar(3 * SEIS_HORAS);
  expect(await tick()).toMatchObject({ novos: 1 });
});

// With -60 the middle check happens on 16 November 2026, with 400 on 19 February 2028. The first
// must not take old publications for news, the second must not move the starting point past those
// still to come.
test.each([-60, 400])(
  'a clock that was %i days wrong for one check loses nothing and repeats nothing',
  async (dias) => {
    const { acompanhamentos, tick, passar, publicar } = criar();
    for (const mes of ['2026-10', '2026-11', '2026-12']) {
      for (let dia = 10; dia < 31; dia++) publicar(`${mes}-${dia}`, 3);
    }
    // The reference is made on 5 January, after the 189 publications of the autumn, which
    // therefore must stay silent.
    passar(-10 * 4 * SEIS_HORAS);
    acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
    await tick();
    passar((10 + dias) * 4 * SEIS_HORAS);
    // Due in both cases: a last check that lies in the future counts as none, and one long past
    // has expired.
    expect(await tick()).toMatchObject({ verificados: 1, novos: 0 });
    // Nobody asks again for three weeks.
    passar((21 - dias) * 4 * SEIS_HORAS);
    // The clock is now at 5 February. The first of these dates is the day after the reference, the
    // last is today: three times 50 make 150.
    for (const dia of ['2027-01-06', '2027-01-14', '2027-02-05']) publicar(dia, 50);
    expect(await tick()).toMatchObject({ novos: 150 });
  },
);

test('an office that was closed for two months hears of everything that came meanwhile', async () => {
  vi.useFakeTimers();
  const { acompanhamentos, tick, passar, publicar } = criar();
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  await tick();
  // Some bear a day before the last check, and one is of each day: the periods that are asked for leave none out.
  const dias = Array.from({ length: 70 }, (_, n) => new Date(Date.UTC(2027, 0, 5 + n)).toISOString().slice(0, 10));
  // From 5 January to 15 March, one a day. The first ten bear dates before the check of the 15th,
  // yet were not there when it ran.
  for (const dia of dias) publicar(dia, 1);
  passar(60 * 24 * 3_600_000);
  // Started but not awaited: with faked timers a pause inside the pass ends only when
  // `runAllTimersAsync` runs it.
  const passada = tick();
  await vi.runAllTimersAsync();
  expect(await passada).toMatchObject({ novos: dias.length });
});

test('a silent gazette is a failure, never an absence of news', async () => {
  const { diario, acompanhamentos, tick, passar } = criar();
  acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  // Kept to show that a failure leaves the time of the last good check alone. Were it moved, the
  // follow-up would look fresh and wait six more hours.
  const { ultimaConsultaEm } = acompanhamentos.ler()[0]!;
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  diario.falhar('Fonte indisponível (HTTP 503)');
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ falhas: 1, pendentes: 1 });
  expect(acompanhamentos.ler()[0]).toMatchObject({
    estado: 'Sem resposta',
    erro: 'Fonte indisponível (HTTP 503)',
    ultimaConsultaEm,
  });
  diario.falhar();
  // No time has passed since the failure, and the follow-up is still due, so the next tick tries
  // again at once.
  expect(await tick()).toMatchObject({ novos: 1, falhas: 0, pendentes: 0 });
});

test('a lawyer of a bank is told each of 250 publications a day once', async () => {
  const { acompanhamentos, tick, passar, publicar } = criar({ contaTudo: true });
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  await tick();
  // Fifteen days, each with 200 publications after 18 hours and 50 more of the same date six hours
  // later. The second check must tell just the 50.
  for (let dia = 16; dia < 31; dia++) {
    publicar(`2027-01-${dia}`, 200);
    passar(3 * SEIS_HORAS);
    expect(await tick()).toMatchObject({ novos: 200 });
    publicar(`2027-01-${dia}`, 50);
    passar(SEIS_HORAS);
    expect(await tick()).toMatchObject({ novos: 50 });
  }
  passar(4 * SEIS_HORAS);
  await tick();
  expect(acompanhamentos.ler()).toMatchObject([{ estado: 'Sem novidades' }]);
});

test('a gazette that has nothing left for a lawyer has failed; one that has more than it shows says so', async () => {
  const { diario, acompanhamentos, tick, passar, publicar } = criar({ contaTudo: true });
  publicar('2027-01-14', 90);
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  diario.repetir(true);
  // A gazette that repeats itself still gives a usable part, so the check counts, and the record
  // says that it is incomplete.
  expect(await tick()).toMatchObject({ verificados: 1, novos: 0 });
  expect(acompanhamentos.ler()).toMatchObject([{ incompleta: true, ultimoResultado: 90 }]);
  // What is as old as the part that came was there from the start.
  diario.repetir(false);
  passar(4 * SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 1, novos: 0 });
  expect(acompanhamentos.ler()).toMatchObject([{ incompleta: false }]);

  // Takes the publications out and keeps them, to put them back below. An empty answer where there
  // were 90 must count as a failure and not as a quiet day.
  const antes = diario.esvaziar();
  passar(4 * SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 0, falhas: 1 });
  publicar('2027-01-16', 1);
  diario.publicar(...antes);
  diario.repetir(true);
  passar(20 * 4 * SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 1, novos: 1 });
  // Of two periods only the later one was cut short.
  expect(acompanhamentos.ler()).toMatchObject([{ incompleta: true }]);
});

test('lawyers go first, then whoever waits longest, also in an application that was closed in between', async () => {
  const { diario, acompanhamentos, abrirETentar, passar } = criar();
  for (const ordem of [1, 2, 3]) acompanhamentos.adicionar({ tipo: 'cnj', valor: numeroJudicial(ordem) });
  for (let inscricao = 1; inscricao <= 6; inscricao++)
    acompanhamentos.adicionar({ tipo: 'oab', valor: `${inscricao}/SP` });
  // Empties the list while reading it, so a call shows just the requests since the one before.
  const pedidos = () => diario.pedidos.splice(0).map((pedido) => pedido.split(' ')[0]);
  diario.falhar('fora do ar');
  await abrirETentar();
  expect(pedidos()).toEqual(['1/SP', '2/SP', '3/SP', '4/SP']);
  passar(60_000);
  diario.falhar();
  await abrirETentar();
  // The two never tried have no time and sort first; then come those that failed a minute ago, in
  // their old order.
  expect(pedidos()).toEqual(['5/SP', '6/SP', '1/SP', '2/SP']);
  await abrirETentar();
  // The four answered just now are not due, which leaves the two lawyers that failed and, behind
  // them, the lawsuits.
  expect(pedidos().slice(0, 2)).toEqual(['3/SP', '4/SP']);
  // A clock that ran ahead for one pass gives nobody the last place.
  passar(60 * SEIS_HORAS);
  await abrirETentar();
  const adiantados = pedidos();
  // Leaves the clock six hours after the real last check. The four just asked now bear a time in
  // the future, which is read as none, and so they come first again.
  passar(-59 * SEIS_HORAS);
  await abrirETentar();
  expect(pedidos()).toEqual(adiantados);
});

test('news that the alert box cannot take is found again, and until then it is said', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { pasta, diario, falha, acompanhamentos, tick, passar } = criar();
  acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  passar(SEIS_HORAS);
  // Half a JSON array, so the box cannot be read. The check must then fail as a whole: if it noted
  // the publication as known, no later check would tell it.
  writeFileSync(join(pasta, 'alertas-djen.json'), '[');
  expect(await tick()).toMatchObject({ falhas: 1, pendentes: 1 });
  expect(falha()).toContain('O arquivo alertas-djen.json está danificado.');
  writeFileSync(join(pasta, 'alertas-djen.json'), '[]');
  expect(await tick()).toMatchObject({ novos: 1 });
  expect(falha()).toBe('');
});

test('a check by hand makes the same alert, and one follow-up is checked once at a time', async () => {
  const { pasta, diario, acompanhamentos, tick, passar } = criar();
  const { id } = acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  // Left running on purpose, so that the second call meets a check of the same follow-up still
  // under way.
  const verificacao = acompanhamentos.verificar(id);
  await expect(acompanhamentos.verificar(id)).rejects.toThrow('Esta consulta já está em andamento.');
  expect(await verificacao).toMatchObject({ novidades: [{ processo: NUMERO }], primeiraConsulta: false });
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ novos: 0 });
  expect(caixa.ler(pasta)).toHaveLength(1);
});

test('a summons for two lawyers of the office is one alert that names both', async () => {
  const { pasta, diario, avisar, acompanhamentos, tick, passar } = criar();
  for (const valor of ['1/SP', '2/SP']) acompanhamentos.adicionar({ tipo: 'oab', valor });
  await tick();
  // One hash under two lawyers: the second check adds its origin to the alert that exists, so
  // `novos` counts alerts and not finds.
  for (const oab of ['1/SP', '2/SP']) diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15', oab });
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 2, novos: 1 });
  expect(caixa.ler(pasta)).toMatchObject([{ origem: 'OAB 1/SP, OAB 2/SP' }]);
  expect(avisar).toHaveBeenCalledOnce();
});

test('a check changes only its own record, and one removed meanwhile stays removed', async () => {
  const { diario, acompanhamentos, tick, passar } = criar();
  const { id } = acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  passar(SEIS_HORAS);
  const passada = tick();
  // Removed while its check is under way: the result has no record to go to and counts as a
  // failure. The lawyer added next is not in the list that the pass took at its start.
  acompanhamentos.remover(id);
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  expect(await passada).toMatchObject({ novos: 0, falhas: 1 });
  expect(acompanhamentos.ler()).toMatchObject([{ tipo: 'oab', estado: 'Ainda não conferido' }]);
});

test.each([
  [{ tipo: 'oab', valor: '123/sp' }, 'Já está monitorado.'],
  [{ tipo: 'cpf', valor: '52998224725' }, 'Informe um número CNJ ou uma OAB com a UF.'],
  [{ tipo: 'oab', valor: '99999/SP' }, 'Já há OABs e processos demais monitorados. Remova um antes.'],
])('refused: %o', (dados, mensagem) => {
  const { acompanhamentos } = criar();
  // Fills the places for lawyers with 100 to 199. The first case is among them and hears that it
  // is a duplicate, not that the list is full.
  for (let numero = 100; numero < 200; numero++) acompanhamentos.adicionar({ tipo: 'oab', valor: `${numero}/SP` });
  expect(() => acompanhamentos.adicionar(dados)).toThrow(mensagem);
  // A lawsuit takes no lawyer's place, nor he its.
  expect(acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO }).tipo).toBe('cnj');
  // The hundred lawyers and the lawsuit: a refusal leaves nothing behind.
  expect(acompanhamentos.ler()).toHaveLength(101);
});
