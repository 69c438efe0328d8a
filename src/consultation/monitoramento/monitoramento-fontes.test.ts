/*
 * Exercises the monitor of official sources with a real store and a real central, while one
 * changeable object plays the answer of whichever source is asked. A test registers a target, sets
 * `fonte`, and calls `verificar`, which first moves the clock by the waiting time. The first good
 * answer becomes the reference, and later ones are compared with it. The events in the central and
 * the state kept on the target show the result.
 */
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { Processo } from '../../shared/store/processos.js';
import { COLECOES } from '../../store/colecoes.js';
import { guardado } from './arquivo.js';
import { importarTodos } from './central/eventos.js';
import type { RegistroOficial } from './comparacao-de-fontes.js';
import { criarMonitorDeFontes } from './monitoramento-fontes.js';

/**
 * As long as the monitor makes a target wait after an attempt, so one step makes it due again.
 */
const SEIS_HORAS = 6 * 3_600_000;
const [TJSP, TREAP] = ['10000012220248260100', '10000012920246030100'];

/** The monitor with the real central, and sources that answer what the test puts into `fonte`. */
function criar() {
  const pasta = novaPasta();
  const central = guardado(pasta, COLECOES.central);
  // The third has no number, for the refusal that depends on it. The array is handed out by
  // reference, so a test can change a number between two checks.
  const processos = [
    { id: 'p1', numero: TJSP },
    { id: 'p2', numero: TREAP },
    { id: 'p3', numero: '' },
  ] as Processo[];
  const fonte = { estado: 'consultada', itens: [] as RegistroOficial[], doArquivo: false };
  let agora = Date.parse('2027-01-15T12:00:00Z');
  let habilitado = true;
  const monitor = criarMonitorDeFontes({
    guardados: guardado(pasta, COLECOES.piloto),
    processos: () => processos,
    importar: (lote) => importarTodos(central, lote, { processos, datajudHabilitado: true }),
    agora: () => new Date(agora),
    datajud: {
      // Both gates hang on one switch: this one answers, the next one throws.
      habilitado: () => habilitado,
      apenasLab() {
        if (!habilitado) throw new Error('O DataJud está desligado');
      },
      // Suggests an alias for whatever number it gets, so the statistics accept both lawsuits and
      // a change of number is not refused.
      aliasSugerido: () => 'tjsp',
      resolverAlias: (_numero, alias) => alias || 'tjsp',
      buscar: async () => fonte,
    },
    servicos: {
      aceitaCNJ: (nome, numero) => nome === 'treap' && numero === TREAP,
      consultar: async () => fonte,
    },
  });
  return {
    fonte,
    monitor,
    processos,
    desabilitar: () => {
      habilitado = false;
    },
    eventos: () => central.ler().eventos,
    // Calling `monitor.verificar` directly instead leaves the clock where it is, which is how a
    // test sees the wait itself.
    verificar() {
      agora += SEIS_HORAS;
      return monitor.verificar();
    },
  };
}

/**
 * Newest first, without `de` itself: from 0 to 2 gives m2 and m1, and from 10 to 20 gives m20 down
 * to m11.
 */
const movimentos = (de: number, ate: number) =>
  Array.from({ length: ate - de }, (_, indice) => {
    const id = `m${ate - indice}`;
    return { id, nome: `Movimento ${id}`, data: new Date(Date.UTC(2026, 0, ate - indice)).toISOString() };
  });

test('every new movement becomes an event, however many they are', async () => {
  const { fonte, monitor, eventos, verificar } = criar();
  monitor.registrar({ processoId: 'p1', fonte: 'datajud' });
  fonte.itens = [{ numero: TJSP, movimentos: movimentos(0, 200) }];
  // The first 200 are the reference. Of the 320 that follow, m201 to m320 are unknown, hence 120.
  expect(await verificar()).toMatchObject({ consultados: 1, novidades: 0 });
  fonte.itens = [{ numero: TJSP, movimentos: movimentos(0, 320) }];
  expect(await verificar()).toMatchObject({ consultados: 1, novidades: 120 });
  expect(eventos()[0]).toMatchObject({
    titulo: 'DataJud — Movimento m320',
    referenciaExterna: `datajud-tjsp-${TJSP}-m320`,
  });
  expect(await verificar()).toMatchObject({ novidades: 0 });
  // One that the source takes back brings no old movement to light.
  fonte.itens = [{ numero: TJSP, movimentos: movimentos(0, 320).toSpliced(3, 1) }];
  // Without m317 the list is shorter and older movements move up a place; their position must not
  // make them new.
  expect(await verificar()).toMatchObject({ novidades: 0 });
});

test('a lawsuit that got another number begins anew', async () => {
  const { fonte, monitor, processos, verificar } = criar();
  monitor.registrar({ processoId: 'p1', fonte: 'datajud' });
  fonte.itens = [{ numero: TJSP, movimentos: movimentos(0, 2) }];
  await verificar();
  // The state kept belongs to the old number. Compared with it, m11 to m20 would pass for ten new
  // movements; they become a new reference instead, and then m21 alone is news.
  processos[0]!.numero = TREAP;
  fonte.itens = [{ numero: TREAP, movimentos: movimentos(10, 20) }];
  expect(await verificar()).toMatchObject({ consultados: 1, novidades: 0 });
  fonte.itens = [{ numero: TREAP, movimentos: movimentos(10, 21) }];
  expect(await verificar()).toMatchObject({ consultados: 1, novidades: 1 });
});

test('instances that change their places are no change', async () => {
  const { fonte, monitor, verificar } = criar();
  monitor.registrar({ processoId: 'p1', fonte: 'datajud' });
  const instancias = ['G1', 'G2'].map((grau) => ({ numero: TJSP, grau, orgao: grau, movimentos: movimentos(0, 2) }));
  fonte.itens = instancias;
  await verificar();
  // The same two instances in reverse: the comparison must not rest on their order in the answer.
  fonte.itens = instancias.toReversed();
  expect(await verificar()).toMatchObject({ consultados: 1, novidades: 0 });
});

test('a state that comes back later is news again', async () => {
  const { fonte, monitor, eventos, verificar } = criar();
  monitor.registrar({ processoId: 'p2', fonte: 'treap', aceitouConsulta: true });
  // The first value is the reference, the next three are changes, and the last repeats the one
  // before: three events from five answers. The second suspension must not be taken for the first.
  for (const situacao of ['', 'Suspenso', '', 'Suspenso', 'Suspenso']) {
    fonte.itens = [{ numero: TREAP, situacao }];
    await verificar();
  }
  const mudancas = eventos().map(({ detalhes }) => /situacao: [^.]+/.exec(detalhes)?.[0]);
  expect(mudancas).toEqual(['situacao: Suspenso', 'situacao: não informado', 'situacao: Suspenso']);
});

test('an answer that says nothing of the lawsuit is a failure, and the reference stays', async () => {
  const { fonte, monitor, verificar } = criar();
  monitor.registrar({ processoId: 'p1', fonte: 'datajud' });
  const itens = [{ numero: TJSP, movimentos: movimentos(0, 2) }];
  fonte.itens = itens;
  await verificar();
  const falhas = [
    [{ itens: [] }, 'A fonte respondeu sem os dados do processo.'],
    [{ itens, estado: 'fora de abrangência' }, 'Nada foi conferido: fora de abrangência'],
    [{ itens, estado: 'consultada', doArquivo: true }, 'A fonte não respondeu agora.'],
  ] as const;
  for (const [resposta, ultimaFalha] of falhas) {
    // Changes only the fields named, so the last case sets the state back to the good one: the
    // kept answer alone makes it fail.
    Object.assign(fonte, resposta);
    expect(await verificar()).toMatchObject({ consultados: 0, falhas: 1 });
    // The movements of the first answer remain, so the next good one is compared with them and not
    // taken as a new reference.
    expect(monitor.estadoResumo().alvos).toMatchObject([{ ultimaFalha, ultimoEstado: { movIds: ['m2', 'm1'] } }]);
  }
  // No six hours have passed since the failure, and a failure makes the target wait just as a
  // success does.
  expect(await monitor.verificar()).toMatchObject({ ignorados: 1, falhas: 0 });
});

test('one pass at a time; a target removed meanwhile stays removed', async () => {
  const { fonte, monitor } = criar();
  fonte.itens = [{ numero: TJSP }];
  const { id } = monitor.registrar({ processoId: 'p1', fonte: 'datajud' });
  expect(monitor.registrar({ processoId: 'p1', fonte: 'datajud' }).id).toBe(id);
  const passada = monitor.verificar({ forcar: true });
  // The first pass is still waiting for its source; the second call returns at once and does not
  // queue behind it.
  expect(await monitor.verificar()).toEqual({ emExecucao: true, consultados: 0, novidades: 0, falhas: 0 });
  monitor.remover(id);
  await passada;
  expect(monitor.estadoResumo().alvos).toEqual([]);
});

// The first case lacks consent. The unknown source comes with consent, since without it that
// refusal would come first.
test.each([
  [{ processoId: 'p2', fonte: 'treap' }, 'Autorize antes a consulta automática.'],
  [{ processoId: 'p9', fonte: 'datajud' }, 'Processo não encontrado.'],
  [{ processoId: 'p1', fonte: 'tjxx', aceitouConsulta: true }, 'Esta fonte está desligada.'],
  [{ processoId: 'p3', fonte: 'datajud' }, 'Este processo está sem número CNJ válido.'],
  [{ processoId: 'p1', fonte: 'treap', aceitouConsulta: true }, 'Esta fonte não tem processos deste tribunal.'],
])('refused: %o', (dados, mensagem) => {
  expect(() => criar().monitor.registrar(dados)).toThrow(mensagem);
});

test('without the court statistics nothing is registered there, and what was is a failure', async () => {
  const { monitor, desabilitar, verificar } = criar();
  monitor.registrar({ processoId: 'p1', fonte: 'datajud' });
  // Switched off after registering: the target stays in the list, and its check fails before a
  // query is made.
  desabilitar();
  expect(() => monitor.registrar({ processoId: 'p2', fonte: 'datajud' })).toThrow('O DataJud está desligado');
  await verificar();
  expect(monitor.estadoResumo().alvos[0]!.ultimaFalha).toBe('Esta fonte não tem o processo. Confira o número CNJ.');
});
