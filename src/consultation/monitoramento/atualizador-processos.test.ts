/*
 * Runs the updater against an in-memory bank and a scripted search, with fake timers so that
 * pauses of seconds or hours pass at once. Each test builds its own set with criar, chooses the
 * source lines that the next search returns, and then calls a whole pass or a single update. The
 * outcome is read from three places: the answer of the call, the mark left on the lawsuit, and the
 * list of lookups noted in the bank. The later tests add the court's own page, through
 * consultarPelaTela or through an opening made by criarAbertura.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Verificacao } from '../../shared/research/banco-processos.js';
import type { MotivoDaFonte } from '../../shared/research/motivos.js';
import { type EstadoFonte, FONTE_DJEN, FONTE_ROBO, type ResultadoPesquisa } from '../../shared/research/pesquisa.js';
import { criarAtualizador } from './atualizador-processos.js';
import type { RespostaDoTribunal } from './pendencia-no-tribunal.js';
import { criarAbertura } from './verificacao-atualizacao.js';

/**
 * Twenty digits, because atualizarUm refuses a number of any other length before it searches.
 */
const NUMERO = '10000012320248190001';
const RESPONDEU: EstadoFonte = { nome: 'DJEN', estado: 'consultada' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The updater beside a bank that takes down what it is told. */
function criar(opcoes: Partial<Parameters<typeof criarAtualizador>[0]> = {}) {
  // A missing key means that no mark was ever written, while null means that one was cleared. The
  // tests tell the two apart with toBeUndefined and toBeNull.
  const marcas = new Map<string, Verificacao | null>();
  const consultas: unknown[] = [];
  const banco = {
    obter: (numero: string) => ({ verificacao: marcas.get(numero) ?? null, novidades }),
    definirVerificacao: (numero: string, marca: { tipo: string; motivo: string } | null) =>
      void marcas.set(numero, marca && { ...marca, em: '' }),
    definirCarteira: vi.fn(),
    // The slice is a copy, so the numbers that registrarConsulta takes out of devidos during a
    // pass don't shift the batch being walked through.
    pendentes: (limite: number) => devidos.slice(0, limite),
    quantosPendentes: () => devidos.length,
    registrarResultado: vi.fn(() => ({ mudancas: [{ publicacoes: [{ chave: '', tipo: '', orgao: '', data: '' }] }] })),
    // Only a success takes the number off the queue; a failed lawsuit stays due and still counts
    // in quantosPendentes.
    registrarConsulta(
      numero: string,
      { sucesso, erro }: { sucesso: boolean; emParte?: boolean; poupada?: boolean; erro?: string },
    ) {
      // Keeps the error text of a failure, or true for a success, so one list shows both how many
      // lookups were noted and how each ended.
      consultas.push(erro ?? sucesso);
      if (sucesso) devidos.splice(devidos.indexOf(numero), 1);
    },
  };
  let fontes: readonly EstadoFonte[] = [RESPONDEU];
  let novidades = 0;
  const devidos = [NUMERO];
  // The court's page stores its movements before the search ends.
  const pesquisar = vi.fn(async () => {
    // The updater compares this count before and after the search, so each search yields 2 new
    // movements. One counter serves all numbers, which works because a pass handles one lawsuit at
    // a time.
    novidades += 2;
    return { fontes } as ResultadoPesquisa;
  });
  return {
    banco,
    devidos,
    consultas,
    pesquisar,
    marca: () => marcas.get(NUMERO),
    responder: (...novas: readonly EstadoFonte[]) => {
      fontes = novas;
    },
    atualizador: criarAtualizador({ banco, pesquisar, ...opcoes }),
  };
}

// Searches start at 0, 8, 16, 24 and 32 seconds, so one millisecond before 40 seconds there are
// five, and the sixth comes with the last millisecond. Six searches at 2 movements and 1
// publication each give 12 and 6, and one of the seven lawsuits is left.
test('a pass asks for six lawsuits, eight seconds apart, and only one pass runs', async () => {
  const { devidos, pesquisar, banco, atualizador } = criar({ numerosCarteira: () => ['1'] });
  devidos.splice(0, 1, '1', '2', '3', '4', '5', '6', '7');
  const passada = atualizador.tick();
  await vi.advanceTimersByTimeAsync(5 * 8000 - 1);
  expect(pesquisar).toHaveBeenCalledTimes(5);
  // A second call during the pass answers at once and starts no search, so the count of six below
  // still holds.
  expect(await atualizador.tick()).toEqual({ ocupado: true });
  await vi.advanceTimersByTimeAsync(1);
  const contados = { atualizados: 6, novidades: 12, publicacoes: 6, falhas: 0 };
  expect(await passada).toEqual({ ...contados, pendentesRestantes: 1 });
  expect(pesquisar).toHaveBeenLastCalledWith({ tipo: 'cnj', valor: '6', aprofundar: true }, { origem: 'atualizacao' });
  expect(banco.definirCarteira).toHaveBeenCalledWith(['1']);
});

test('started, it runs by itself until nobody waits; stopped, it finishes the lawsuit in hand', async () => {
  const muitos = criar();
  // With the one already there, 21 lawsuits are due, which takes four passes of 6, 6, 6 and 3.
  muitos.devidos.push(...Array.from({ length: 20 }, (_, indice) => `${indice}`));
  muitos.atualizador.iniciar();
  // The first search comes after 30 seconds and the other 20 follow 8 seconds apart. The sum only
  // works out if the pause between two passes is also 8 seconds and not the ten-minute interval.
  await vi.advanceTimersByTimeAsync(30_000 + 20 * 8000);
  expect(muitos.devidos).toEqual([]);
  muitos.atualizador.parar();

  const { devidos, pesquisar, atualizador } = criar();
  devidos.push('2', '3');
  expect(atualizador.iniciar()).toBe(true);
  // A second start reports false, so the caller can tell that the clock was already running.
  expect(atualizador.iniciar()).toBe(false);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(pesquisar).toHaveBeenCalledTimes(1);
  // The stop falls in the pause after the first of three lawsuits. The pass has to notice it
  // there, or the other two would still be searched during the next hour.
  atualizador.parar();
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(pesquisar).toHaveBeenCalledTimes(1);
});

test('what the office registers while it runs is marked at once and looked up within half a minute', async () => {
  const { banco, devidos, pesquisar, atualizador } = criar({ numerosCarteira: () => [NUMERO] });
  // Empties the queue, so the turn at 30 seconds finds nobody and the clock goes back to its
  // ten-minute interval. A search within the next 30 seconds can then only come from incluirNovos.
  devidos.pop();
  atualizador.iniciar();
  await vi.advanceTimersByTimeAsync(60_000);
  devidos.push(NUMERO);
  atualizador.incluirNovos();
  expect(banco.definirCarteira).toHaveBeenLastCalledWith([NUMERO]);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(pesquisar).toHaveBeenCalledTimes(1);
  atualizador.parar();
});

const falha = (nome: string, mais: Partial<EstadoFonte> = {}): EstadoFonte => ({ nome, estado: 'falha', ...mais });

// The court's reading time changes while the search runs, and no mark stands afterwards, so the
// failed court line of that search must not leave one. In the second update the time stays the
// same, and the very same lines do leave a mark.
test('a court’s page that the lawyer solves during an update is read', async () => {
  const { banco, pesquisar, marca, responder, atualizador } = criar();
  const { obter } = banco;
  let tribunalEm = '';
  // Replacing the method on the bank reaches the updater too, since it holds the same object and
  // looks obter up at each call.
  banco.obter = (numero) => ({ ...obter(numero), tribunalEm });
  const fontes = [RESPONDEU, falha(FONTE_ROBO)];
  // Serves the first update only; the second falls back to the usual search, which is why the same
  // lines are handed to responder.
  pesquisar.mockImplementationOnce(async () => {
    tribunalEm = '2026-03-02T12:00:00.000Z';
    return { fontes } as unknown as ResultadoPesquisa;
  });
  await atualizador.atualizarUm(NUMERO);
  // Undefined rather than null: the evaluation was skipped, so nothing wrote to the mark at all.
  expect(marca()).toBeUndefined();
  responder(...fontes);
  await atualizador.atualizarUm(NUMERO);
  expect(marca()).toMatchObject({ tipo: 'manual' });
});

/**
 * A source that answers from an earlier copy doesn't count as having answered today.
 */
const copia: EstadoFonte = { nome: 'DataJud', estado: 'consultada', deHoje: false };
const semMovimentos: EstadoFonte = { nome: FONTE_ROBO, estado: 'consultada', semMovimentos: true };

// An update fails when no source gave a usable answer and some source other than the court's robot
// failed. In the last row only the robot failed, so the lookup still counts although nobody
// answered.
test.each([
  ['nobody answers', [copia, falha('DJEN'), falha(FONTE_ROBO)], false],
  ['one source answers', [falha('DataJud'), RESPONDEU], true],
  ['the court keeps its movements to itself', [semMovimentos, falha('DJEN')], false],
  ['only the court asks for the lawyer', [falha(FONTE_ROBO, { motivo: 'verificacao' })], true],
])('%s: answered %s', async (_caso, fontes, respondida) => {
  const { consultas, responder, atualizador } = criar();
  responder(...fontes);
  const resposta = await atualizador.atualizarUm(NUMERO);
  const erro = 'Nenhuma fonte respondeu. O processo não foi conferido.';
  expect(resposta).toEqual(
    respondida ? { atualizado: true, novidades: 2, publicacoes: 1 } : { atualizado: false, erro },
  );
  // Exactly one entry per update: true when it counted, otherwise the same sentence that the user
  // gets.
  expect(consultas).toEqual([respondida || erro]);
});

// Each round pairs one silent source with one that answered, so every lookup succeeds and only
// emParte varies. The gazette sets it whatever the reason, the court only for prazo or poupada,
// and DataJud doesn't set it.
test('a lawsuit about which the gazette or its court was silent has its next turn soon', async () => {
  const { banco, responder, atualizador } = criar();
  const registrar = vi.spyOn(banco, 'registrarConsulta');
  const doTribunal = (motivo: MotivoDaFonte) => falha(FONTE_ROBO, { motivo });
  const motivos = ['prazo', 'verificacao', 'poupada'] as const;
  for (const fonte of [falha(FONTE_DJEN), falha('DataJud'), ...motivos.map(doTribunal)]) {
    responder(fonte, RESPONDEU);
    await atualizador.atualizarUm(NUMERO);
  }
  expect(registrar.mock.calls.map(([, { emParte }]) => emParte)).toEqual([true, false, true, false, true]);
  expect(registrar.mock.lastCall).toMatchObject([NUMERO, { poupada: true }]);
});

// Three things break at once: the office's list, the search and the note of the failure. The pass
// still counts one failure, and the single update reports the search's error, not the full disk
// that came after it.
test('a failing bank or search ends neither the pass nor its report', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { banco, pesquisar, atualizador } = criar({
    numerosCarteira() {
      throw new Error('Arquivo danificado');
    },
  });
  pesquisar.mockRejectedValue(new Error('sem rede'));
  banco.registrarConsulta = () => {
    throw new Error('Disco cheio');
  };
  expect(await atualizador.tick()).toMatchObject({ atualizados: 0, falhas: 1 });
  expect(await atualizador.atualizarUm(NUMERO)).toEqual({ atualizado: false, erro: 'sem rede' });
  // A malformed number is the one case that rejects instead of answering atualizado: false,
  // because it is checked before the try block.
  await expect(atualizador.atualizarUm('123')).rejects.toThrow('Número CNJ inválido.');
});

test.each([
  [falha(FONTE_ROBO, { motivo: 'login' }), 'verificacao', 'O tribunal pediu verificação ou login'],
  [
    falha(FONTE_ROBO, { motivo: 'nao_encontrado', erro: 'O TJAL não o encontrou.' }),
    'manual',
    'O TJAL não o encontrou.',
  ],
  [falha(FONTE_ROBO, { erro: 'HTTP 500' }), 'manual', 'O tribunal não foi lido: HTTP 500'],
  [falha(FONTE_ROBO), 'manual', 'O tribunal não foi lido: Não foi possível ler o tribunal.'],
  [RESPONDEU, 'manual', 'O Vestorin não lê este tribunal sozinho'],
])("the court's line leaves its mark: %o", async (linha, tipo, motivo) => {
  // Direct reading is switched off for this court, which is what gives the last row its sentence
  // when there is no court line at all.
  const { marca, responder, atualizador } = criar({ consultaDireta: () => false });
  responder(linha);
  await atualizador.atualizarUm(NUMERO);
  expect(marca()).toMatchObject({ tipo, motivo: expect.stringContaining(motivo) });
  // A court line that was read clears the mark of the earlier update, leaving null.
  responder({ nome: FONTE_ROBO, estado: 'consultada' });
  await atualizador.atualizarUm(NUMERO);
  expect(marca()).toBeNull();
});

test.each<[() => Promise<RespostaDoTribunal>, object | null]>([
  [async () => ({ atualizado: true }), null],
  [async () => ({ pendente: 'login' }), { tipo: 'verificacao', motivo: expect.stringContaining('pediu login') }],
  [
    async () => ({ pendente: 'falhou' }),
    { tipo: 'manual', motivo: expect.stringContaining('O Vestorin não conseguiu ler') },
  ],
  [
    async () => ({ pendente: 'falhou', motivo: 'segredo', mensagem: 'O TJRJ pede a senha do processo.' }),
    { tipo: 'manual', causa: 'segredo', motivo: 'O TJRJ pede a senha do processo.' },
  ],
  [
    () => Promise.reject(Object.assign(new Error('Processo não encontrado no TJRJ.'), { motivo: 'nao_encontrado' })),
    { tipo: 'manual', causa: 'nao_encontrado', motivo: 'Processo não encontrado no TJRJ.' },
  ],
])('a court read through its page: %o', async (consultarPelaTela, marcada) => {
  const { marca, consultas, responder, atualizador } = criar({ consultaDireta: () => false, consultarPelaTela });
  // The gazette's failure is the only line, so without a reading through the page the update would
  // count as unanswered.
  responder(falha('DJEN'));
  const { atualizado } = await atualizador.atualizarUm(NUMERO);
  // In the first row marcada is null and the expression stays null, so that row demands a cleared
  // mark; the others compare only the fields listed.
  expect(marca()).toEqual(marcada && expect.objectContaining(marcada));
  // The reading makes up for the silent sources.
  expect(atualizado).toBe(marcada === null);
  expect(consultas).toHaveLength(1);
});

test('a court’s page that waits for the lawyer holds the others up for three minutes', async () => {
  // Never settles, like a page left open that nobody attends to, so only the time limit can let
  // the pass go on.
  const semFim = () => new Promise<never>(() => undefined);
  const resolverVerificacao = criarAbertura({ doNumero: () => ({ sigla: 'TJRJ' }), consultar: semFim });
  const { devidos, responder, atualizador } = criar({ resolverVerificacao });
  devidos.push('2', '3');
  responder(RESPONDEU, falha(FONTE_ROBO, { motivo: 'verificacao' }));
  const passada = atualizador.tick();
  // One wait of 180 seconds plus the two pauses between three lawsuits. If the second and third
  // waited as well, the pass would not be over by then.
  await vi.advanceTimersByTimeAsync(180_000 + 2 * 8000);
  expect(await passada).toMatchObject({ atualizados: 3, pendentesRestantes: 0 });
});

test('the page that asked for the lawyer opens; closed, it leaves him alone for an hour', async () => {
  const falta = { tipo: 'verificacao', motivo: 'Só o resumo foi lido.' } as const;
  // Used up in order, one per opening: closed by the lawyer, read in part, read in full. The test
  // allows exactly three openings.
  const respostas: RespostaDoTribunal[] = [
    { cancelado: true },
    // Closed behind the list that told something.
    { atualizado: true, resultado: { falta } },
    { atualizado: true },
  ];
  const consultar = vi.fn(async () => respostas.shift()!);
  let ultima: Promise<unknown> = Promise.resolve();
  // Runs each task after the one before it, so of two simultaneous updates the second gets its
  // turn only once the first page has been closed.
  const naFila = <R>(tarefa: () => Promise<R>) => {
    const vez = ultima.then(tarefa);
    ultima = vez;
    return vez;
  };
  const resolverVerificacao = criarAbertura({ doNumero: () => ({ sigla: 'TJRJ' }), consultar, naFila });
  const { marca, responder, atualizador } = criar({ resolverVerificacao });
  responder(falha(FONTE_ROBO, { motivo: 'verificacao' }));
  const atualizar = () => atualizador.atualizarUm(NUMERO);
  await Promise.all([atualizar(), atualizar()]);
  expect(marca()).toMatchObject({ tipo: 'verificacao' });
  // One second short of the hour the page must stay shut; the second added below completes it and
  // allows the second opening.
  await vi.advanceTimersByTimeAsync(3_599_000);
  await atualizar();
  expect(consultar).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000);
  await atualizar();
  expect(marca()).toMatchObject(falta);
  // The partial reading starts an hour of rest as well: this update, made right after it, opens
  // nothing.
  await atualizar();
  expect(consultar).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(3_600_000);
  await atualizar();
  expect(marca()).toBeNull();
});
