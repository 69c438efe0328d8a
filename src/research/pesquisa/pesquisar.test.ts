/*
 * Runs searches with invented sources and checks the rows, items, lawsuits and status that come
 * out. A shared helper gives quiet answers for the gazette, the pilot court and the company
 * register, and the options of a test replace them, so a case names just the sources it's about.
 * Small builders shape what a source answers. Several cases depend on time: they hold answers
 * back, move a fake clock or wait a few real milliseconds, so the order in which clocks are set
 * and answers released matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ResultadoProfundo } from '../../shared/research/datajud.js';
import { falhaPor } from '../../shared/research/motivos.js';
import type { EstadoFonte, ItemPesquisa, ProgressoPesquisa, RespostaDaFonte } from '../../shared/research/pesquisa.js';
import { criarSilencios } from '../../shared/research/silencios.js';
import { comOrigem, type OpcoesPesquisa } from './opcoes.js';
import { pesquisar } from './pesquisar.js';

/**
 * Digits 14 to 16 name the court by which readings are grouped: 819 here, 826 in the next number.
 */
const RJ = '00012347220248190001';
const SP = '50000015120248260100';
const NOME = 'Maria da Silva';
const CPF = '12345678909';
const CNPJ = '11222333000181';

/** Numbers of one court, or of several, whose check digits don't matter to the engine. */
const numeros = (quantos: number, tribunal = '826') =>
  Array.from({ length: quantos }, (_, indice) => `${String(indice).padStart(7, '0')}002024${tribunal}0100`);

/**
 * The key is made from the number, so publications of different lawsuits have different keys.
 */
const publicacao = (numero: string, mais: Partial<ItemPesquisa> = {}): ItemPesquisa => ({
  tipo: 'publicacao',
  fonte: 'DJEN/CNJ',
  chave: `c${numero}`,
  numero,
  data: '2024-05-01',
  destinatarios: ['Ana'],
  ...mais,
});
const daTela = (numero: string, mais: Partial<ItemPesquisa> = {}): RespostaDaFonte => ({
  itens: [{ tipo: 'processo', fonte: 'TJ — consulta pública', numero, oficial: true, classe: 'Cobrança', ...mais }],
  detalhe: 'Página do tribunal lida',
});
/**
 * Holds only part of the real shape, hence the cast. Its movement of 20 May is later than the one
 * that the first test gives to the court's page.
 */
const daEstatistica = (numero: string, mais: Partial<ResultadoProfundo> = {}) =>
  ({
    itens: [
      {
        numero,
        tribunal: 'TJSP',
        alias: 'tjsp',
        grau: 'G1',
        classe: 'Procedimento Comum',
        orgao: '1ª Vara',
        assuntos: [],
        atualizadoEm: '2024-05-20',
        movimentos: [],
        ultimoMovimento: { data: '2024-05-20', nome: 'Conclusão' },
      },
    ],
    instancias: [{ alias: 'tjsp', estado: 'consultada' }],
    dica: '',
    ...mais,
  }) as unknown as ResultadoProfundo;

/**
 * The total equals the items and the list is complete, so this gazette leaves nothing to report as
 * missing. Called without items, it answers that there are none.
 */
const gazeta =
  (...itens: ItemPesquisa[]): OpcoesPesquisa['consultaDJENImpl'] =>
  async () => ({ itens, total: itens.length, periodo: null, completo: true, estrategia: 'janela' });

/** A search that reaches no real source. */
const buscar = (valor: string, opcoes: OpcoesPesquisa = {}, pedido = {}) =>
  pesquisar(
    { valor, ...pedido },
    {
      consultaDJENImpl: gazeta(),
      consultaTribunal: async () => ({ fonte: 'tjmrs', estado: 'consultada', itens: [], aviso: '' }),
      // No data and a register that failed: a test by company number that doesn't replace this
      // sees a lookup without an answer.
      consultaCNPJ: async (cnpj) => ({
        cnpj: String(cnpj),
        dados: null,
        fontes: [{ nome: 'BrasilAPI', estado: 'falha' }],
      }),
      ...opcoes,
    },
  );
const resumo = (fontes: readonly EstadoFonte[]) => fontes.map(({ nome, estado }) => `${nome}: ${estado}`);
/**
 * Finds the first row of that name; a test that must exclude a second one has to filter.
 */
const linha = (fontes: readonly EstadoFonte[], nome: string) => fontes.find((fonte) => fonte.nome === nome);

test('a number goes to every source that knows it, at once, and what was kept is shown meanwhile', async () => {
  const progresso: ProgressoPesquisa[] = [];
  const esperas: (() => void)[] = [];
  // Keeps the answer back until the test calls the stored function, so the state in between can be
  // looked at.
  const lento = <T>(valor: T) => new Promise<T>((cumprir) => esperas.push(() => cumprir(valor)));
  const copia: ItemPesquisa = {
    tipo: 'processo',
    numero: RJ,
    fonte: 'Banco interno Vestorin',
    doBanco: true,
    aviso: 'Guardado',
  };
  // Not awaited on purpose: everything up to the release of the answers below happens before the
  // search can go on, so the four slow sources must all have been asked by then.
  const busca = buscar(RJ, {
    consultaMNI: () => lento({ itens: [], detalhe: 'nada' }),
    consultaRobo: () => lento(daTela(RJ, { ultimoMovimento: { data: '2024-05-02', nome: 'Distribuição' } })),
    linkTribunal: () => ({ tribunal: 'tjrj', url: 'https://tjrj.example/consulta' }),
    labHabilitado: () => true,
    consultaDatajud: () => lento(daEstatistica(RJ)),
    consultaBanco: () => copia,
    consultaDJENImpl: () => lento({ itens: [publicacao(RJ)], total: 3, periodo: { inicio: 'a', fim: 'b' } }) as never,
    aoProgredir: (parcial) => {
      progresso.push(parcial);
      throw new Error('a listener of no use');
    },
  });
  // The listener throws at each report, yet the reports go on and the search ends well.
  const ultimo = progresso.at(-1)!;
  expect(resumo(ultimo.fontes)).toEqual([
    'Banco interno Vestorin: consultada',
    'Tribunal — acesso do advogado (MNI): em andamento',
    'Tribunal — consulta pública (robô): em andamento',
    'DataJud/CNJ: em andamento',
    'DJEN/CNJ: em andamento',
  ]);
  expect(ultimo.processos).toMatchObject([{ numero: RJ, fontes: ['Banco interno Vestorin'] }]);
  // Released from the last asked to the first. The rows below still keep the order of the sources,
  // not that of the answers.
  for (const responder of esperas.reverse()) responder();

  const { fontes, processos, status } = await busca;
  // The stored copy led the list while the others were running, and closes it now that they have
  // answered.
  expect(resumo(fontes)).toEqual([
    'Tribunal — acesso do advogado (MNI): consultada',
    'Tribunal — consulta pública (robô): consultada',
    'DataJud/CNJ: consultada',
    'DJEN/CNJ: consultada',
    'Banco interno Vestorin: consultada',
  ]);
  // One item against a total of 3 makes the list partial. The period reads "a a b" because its
  // ends are the letters a and b.
  expect(linha(fontes, 'DJEN/CNJ')?.detalhe).toBe(
    '1 registro de 3 informados pela fonte (lista parcial) · período a a b.',
  );
  // The link gave the court in small letters; linkDoTribunal puts it in capitals.
  expect(linha(fontes, 'Tribunal — consulta pública (robô)')?.tribunal).toBe('TJRJ');
  expect(status).toBe('parcial_por_cobertura');
  // One lawsuit made of four sources: the class is that of the court's page, not the "Procedimento
  // Comum" of the statistics, while the last movement is the later one, 20 May against 2 May.
  expect(processos).toMatchObject([
    {
      classe: 'Cobrança',
      fonteTribunal: 'TJ — consulta pública',
      ultimaMovimentacao: { nome: 'Conclusão' },
      publicacoes: 1,
      partes: ['Ana'],
      fontes: ['Banco interno Vestorin', 'DJEN/CNJ', 'DataJud/CNJ', 'TJ — consulta pública'],
    },
  ]);
});

test('a source that fails tells why and where to look, and never fails the search', async () => {
  // The long tail tests how much of a message a row keeps: the pattern below accepts a cut, but
  // not one that leaves fewer than 270 of the 400 letters.
  const falhar = async () => {
    throw falhaPor('verificacao', `O site pediu verificação. ${'x'.repeat(400)}`);
  };
  const { fontes, status, consultasManuais, processos } = await buscar(SP, {
    consultaRobo: falhar,
    consultaDJENImpl: falhar,
    // linkDoTribunal swallows this and falls back on the index that the number suggests, so the
    // row still gets TJSP and the address of its portal.
    linkTribunal: () => {
      throw new Error('Número CNJ inválido.');
    },
  });
  expect(linha(fontes, 'Tribunal — consulta pública (robô)')).toMatchObject({
    estado: 'falha',
    detalhe: expect.stringMatching(/^A consulta não pôde ser concluída: O site pediu verificação\. x{270,}$/),
    tribunal: 'TJSP',
    url: expect.stringContaining('esaj'),
    numero: SP,
    motivo: 'verificacao',
    erro: expect.stringMatching(/^O site pediu/),
  });
  // Nobody enabled the statistics, and the default is off, so they get a row without being asked.
  expect(linha(fontes, 'DataJud/CNJ')?.estado).toBe('não habilitada');
  // Both sources that were asked failed, hence no partial status. The manual lookup comes from the
  // number alone and doesn't need any of them.
  expect([status, processos, consultasManuais.map(({ tribunal }) => tribunal)]).toEqual(['indisponivel', [], ['TJSP']]);
  // A value that can't be searched does reject, unlike a source that fails.
  await expect(buscar('Maria')).rejects.toThrow('Informe o nome completo');
});

test('an update waits three minutes for a court that waits for the lawyer, and takes what the others tell', async () => {
  // Must come before the search starts, or the three-minute limit would be set on the real clock.
  vi.useFakeTimers();
  // Never settles, so that only the limit set by comOrigem can end the wait.
  const consultaRobo = () => new Promise<never>(() => undefined);
  const opcoes = { consultaRobo, consultaDJENImpl: gazeta(publicacao(SP)) };
  const busca = pesquisar({ valor: SP }, comOrigem(opcoes, 'atualizacao'));
  // Exactly the 3 × 60,000 ms of the limit. The asynchronous form lets pending promises run
  // between timers.
  await vi.advanceTimersByTimeAsync(180_000);
  vi.useRealTimers();
  const { fontes, itens } = await busca;
  expect(linha(fontes, 'Tribunal — consulta pública (robô)')).toMatchObject({ estado: 'falha', motivo: 'prazo' });
  expect(itens).toMatchObject([{ numero: SP }]);
});

test('a court that is silent twice in a row holds up no third lawsuit; an answer in between sets it back', async () => {
  vi.useFakeTimers();
  // Registered at once, so the real clock comes back even when an expectation below fails.
  onTestFinished(() => void vi.useRealTimers());
  /** Of the same court. */
  const LENTO = numeros(1)[0]!;
  let calado = false;
  const consultaRobo = vi.fn(async (numero: string) =>
    calado || numero === LENTO ? new Promise<never>(() => undefined) : daTela(numero),
  );
  // One record for all the calls. Left to its default, comOrigem would start a new one each time
  // and no silence would ever add up to two.
  const silencios = criarSilencios();
  async function atualizar(numero: string, origem: 'atualizacao' | 'refresh' = 'atualizacao'): Promise<string> {
    // Forgets the earlier calls but keeps the behaviour, so the count below belongs to this
    // reading alone.
    consultaRobo.mockClear();
    const leitura = comOrigem({ consultaRobo }, origem, silencios).consultaRobo!(numero, { forcar: false });
    // A failure without a call means that the court was spared. The handlers are attached before
    // the clock moves, so a rejection finds them in place.
    const fim = leitura.then(
      () => 'lido',
      ({ motivo }) => (consultaRobo.mock.calls.length ? motivo : 'poupado'),
    );
    await vi.advanceTimersByTimeAsync(180_000);
    return fim;
  }
  // Both numbers belong to court 826 and share one count: a silence, an answer that clears it, and
  // a silence that is again the first.
  expect([await atualizar(LENTO), await atualizar(SP), await atualizar(LENTO)]).toEqual(['prazo', 'lido', 'prazo']);
  expect(await atualizar(SP)).toBe('lido');
  calado = true;
  // Two silences in a row are enough: the third reading is refused before the court is asked.
  expect([await atualizar(SP), await atualizar(SP), await atualizar(SP)]).toEqual(['prazo', 'prazo', 'poupado']);
  calado = false;
  // Other courts go on, and whoever presses for it isn't spared.
  expect([await atualizar(RJ), await atualizar(SP, 'refresh')]).toEqual(['lido', 'lido']);
  // The refresh got through although the court was marked silent, and its answer cleared the mark
  // for updates too.
  expect(await atualizar(SP)).toBe('lido');
});

test('a first part of a court page gives way to the whole', async () => {
  const vistos: unknown[] = [];
  const { itens } = await buscar(RJ, {
    consultaRobo: async (_numero, { aoParcial }) => {
      // The same lawsuit as the full answer, but without the parties, so the two can be told apart
      // at the end.
      aoParcial?.(daTela(RJ, { leituraResumo: true }));
      return daTela(RJ, { partes: ['Ana'] });
    },
    aoProgredir: ({ itens }) => vistos.push(itens[0]?.leituraResumo),
  });
  // The first part must have reached the listener. Reports made before it add undefined to the
  // list, which does no harm.
  expect(vistos).toContain(true);
  // The whole replaces the part; it isn't added beside it.
  expect(itens).toHaveLength(1);
  expect(itens[0]).toMatchObject({ partes: ['Ana'] });
});

test('the lawsuits of a name are confirmed at their courts and detailed, each step within its limits', async () => {
  // Nine lawsuits of court 826, four of 819 and two of 403: fifteen in all, enough to pass both
  // the limit of 10 confirmations and that of 12 details.
  const achados = [...numeros(9), ...numeros(4, '819'), ...numeros(2, '403')];
  const conferido = new Date(Date.now() - 3_600_000).toISOString();
  // The clock was wrong when the second of them was stored.
  const conferidos = new Map([
    [achados[2], conferido],
    [achados[3], '2999-01-01T12:00:00.000Z'],
  ]);
  // Readings now under way in each court, to prove that a court gets one at a time.
  const correndo = new Map<string, number>();
  let maximo = 0;
  const consultaRobo = vi.fn(async (numero: string) => {
    const tribunal = numero.slice(13, 16);
    correndo.set(tribunal, (correndo.get(tribunal) ?? 0) + 1);
    // Thrown inside a source, a breach fails that reading rather than the test, but the count of
    // ten confirmed lawsuits below would then fall short.
    expect(correndo.get(tribunal)).toBe(1);
    maximo = Math.max(maximo, [...correndo.values()].filter(Boolean).length);
    // The pause makes readings overlap; without it the two courts might never be seen at work
    // together.
    await new Promise((cumprir) => setTimeout(cumprir, 5));
    correndo.set(tribunal, 0);
    return daTela(numero);
  });
  const consultaDatajud = vi.fn(async ({ valor }: { valor: string }) => {
    // An error without a known reason stops nothing: the remaining lawsuits are still asked about.
    if (valor === achados[0]) throw new Error('fora do ar');
    return daEstatistica(valor);
  });
  const { fontes, processos } = await buscar(NOME, {
    consultaDJENImpl: gazeta(...achados.map((numero) => publicacao(numero))),
    consultaRobo,
    // The second lawsuit has no court page, so it takes no place among the ten.
    temRobo: (numero) => numero !== achados[1],
    consultaBanco: (numero) => ({
      tipo: 'processo',
      numero,
      fonte: 'Banco interno Vestorin',
      doBanco: true,
      conferidoNoTribunalEm: conferidos.get(numero),
    }),
    labHabilitado: () => true,
    consultaDatajud,
  });
  // Ten of the fourteen that have a court page, one of which was confirmed an hour ago.
  expect(consultaRobo).toHaveBeenCalledTimes(9);
  expect(consultaRobo).toHaveBeenCalledWith(achados[0], { forcar: false, interativo: false });
  // Three courts may be read at once, but the first ten eligible lawsuits cover only two: eight of
  // 826 and two of 819. Those of 403 lie beyond the limit.
  expect(maximo).toBe(2);
  // The fresh copy counts as confirmed: 1 without asking and 9 read make 10.
  expect(linha(fontes, 'Atualização direta dos processos encontrados')?.detalhe).toMatch(/^10 de 14 processos/);
  expect(linha(fontes, 'DataJud/CNJ — detalhamento dos processos encontrados')).toMatchObject({
    estado: 'consultada',
    detalhe: '11 de 12 processos detalhados; 1 sem resposta da fonte (limite de 12 por pesquisa).',
  });
  expect(processos).toHaveLength(15);
  // The copy confirmed an hour ago is within the six hours allowed, so it's joined to the result
  // in place of a reading.
  expect(processos.find(({ numero }) => numero === achados[2])?.conferidoNoTribunalEm).toBe(conferido);

  consultaRobo.mockClear();
  // The gazette finds a lawsuit and the court could be read, so only the request for a shallow
  // search keeps the page closed.
  const rasa = { consultaDJENImpl: gazeta(publicacao(SP)), consultaRobo };
  await buscar(NOME, rasa, { aprofundar: false });
  expect(consultaRobo).not.toHaveBeenCalled();
});

test('a search stops waiting for slow court sites and says which lawsuits stayed unconfirmed', async () => {
  // All of one court, so they're read strictly one by one and a slow one holds up those after it.
  const [primeiro = '', ...outros] = numeros(12);
  const { fontes } = await buscar('123456/SP', {
    consultaDJENImpl: gazeta(...[primeiro, ...outros].map((numero) => publicacao(numero))),
    consultaRobo: async (numero) => {
      if (numero === primeiro) return daTela(numero);
      // Fails at 250 ms, after the 200 ms that the search allows, so the limit is what ends this
      // reading.
      return new Promise((_cumprir, falhar) => setTimeout(() => falhar(new Error('tarde')), 250));
    },
    prazoDescobertaMs: 200,
  });
  // Lawsuits that were never tried share a single row instead of getting one each.
  expect(resumo(fontes)).toEqual([
    'DJEN/CNJ: consultada',
    'Tribunal — 0000000-00.2024.8.26.0100: consultada',
    'Tribunal — 0000001-00.2024.8.26.0100: falha',
    'Conferência no tribunal: não conferida',
    'Atualização direta dos processos encontrados: parcial',
  ]);
  expect(fontes[2]?.detalhe).toContain('O site do tribunal não respondeu a tempo.');
  // Ten are eligible for confirmation; one was read and one ran out of time, which leaves 8 with
  // less than the 100 ms that a reading needs.
  expect(fontes[3]?.detalhe).toMatch(/^8 processos não/);
  expect(fontes[4]?.detalhe).toMatch(/^1 de 12 processos conferidos/);
  await new Promise((cumprir) => setTimeout(cumprir, 60)); // the late failure must not surface
});

test('chosen courts are searched one after another, and a cancelled search can be repeated from its line', async () => {
  const pedidas: string[] = [];
  const { fontes, itens } = await buscar(
    CPF,
    {
      // Receives the court already in its normal form, whatever way the user wrote it.
      buscaTribunal: async ({ sigla, tipo }) => {
        pedidas.push(`${sigla} ${tipo}`);
        if (sigla === 'TJRJ') return { cancelado: true };
        return {
          sigla,
          resultados: [
            { numero: SP, resumo: 'Cobrança' },
            { numero: '123', resumo: '' },
          ],
        };
      },
    },
    { tribunais: ['tjsp', 'TJSP', 'tj sp', 'tjrj', 'a1', 'b2', 'c3', 'd4'] },
  );
  // The three spellings of TJSP become one, and the list stops at five courts, so D4 isn't asked.
  expect(pedidas).toEqual(['TJSP', 'TJRJ', 'A1', 'B2', 'C3'].map((sigla) => `${sigla} documento`));
  expect(itens[0]).toMatchObject({ numero: SP, oficial: true, tribunal: 'TJSP', classe: 'Cobrança' });
  // The result numbered 123 isn't counted, as it isn't the number of a lawsuit.
  expect(linha(fontes, 'Tribunal — TJSP (busca)')?.detalhe).toBe('1 processo na consulta pública.');
  // The row carries the search itself, which is what allows it to be repeated.
  expect(linha(fontes, 'Tribunal — TJRJ (busca)')).toMatchObject({
    estado: 'falha',
    tribunal: 'TJRJ',
    busca: { sigla: 'TJRJ', tipo: 'documento', valor: CPF },
  });
  expect(resumo(fontes).slice(-2)).toEqual([
    'Pesquisa nacional por CPF: sem fonte pública',
    'Portais dos tribunais (e-SAJ, PJe, eproc): não integrada',
  ]);
});

test('no lawsuit is left out of a long result, and what is missing of each list is told', async () => {
  const siglas = ['TJSP', 'TJRJ', 'TRF1', 'TJMG', 'TJRS'];
  const { fontes, itens, processos } = await buscar(
    NOME,
    {
      consultaDJENImpl: async () => ({
        itens: numeros(200, '827').map((numero) => publicacao(numero)),
        total: 10_000,
        periodo: null,
        completo: false,
        estrategia: 'janela',
      }),
      // Each court gets its own segment, 800 to 804, and the gazette has 827, so no number appears
      // twice. One court says that its list is cut, another that one of its pages failed although
      // it has results.
      buscaTribunal: async ({ sigla }) => ({
        sigla,
        resultados: numeros(70, String(800 + siglas.indexOf(sigla))).map((numero) => ({ numero, resumo: '' })),
        ...(sigla === 'TJRJ' && { parcial: { de: 'processos', lidos: 70, total: 130 } }),
        ...(sigla === 'TRF1' && { falha: { mensagem: 'O site pediu login.', motivo: 'login' } }),
      }),
    },
    { tribunais: siglas, aprofundar: false },
  );
  // 5 × 70 lawsuits from the courts and 50 of the 200 publications make 400.
  expect(itens).toHaveLength(400);
  // Counted from all that was found, 350 + 200, and not from the shortened list of items.
  expect(processos).toHaveLength(550);
  expect(fontes.flatMap(({ nome, parcial }) => (parcial ? [[nome, parcial.lidos, parcial.total]] : []))).toEqual([
    ['DJEN/CNJ', 200, 10_000],
    ['Tribunal — TJRJ (busca)', 70, 130],
    ['Publicações deste resultado', 50, 200],
  ]);
  // What the court did answer keeps its own row; the part that failed is told in a second one.
  expect(linha(fontes, 'Tribunal — TRF1 (busca) — parte do site')).toMatchObject({ emParte: true, motivo: 'login' });
});

test('of a lawsuit, the first publications are shown although the others fail, and the gazette hasn’t answered', async () => {
  const consultaDJENImpl = async () => ({
    itens: [publicacao(RJ)],
    total: 80,
    periodo: null,
    completo: false,
    estrategia: 'sem-datas' as const,
    falha: new Error('DJEN/CNJ está com problemas.'),
  });
  const { fontes, itens } = await buscar(RJ, { consultaDJENImpl });
  // The answer holds items and a failure at once, and the failure must not throw the items away.
  expect(itens.filter(({ tipo }) => tipo === 'publicacao')).toHaveLength(1);
  // Filtered rather than found, to show that the gazette has one row and that it isn't also listed
  // as having answered.
  expect(fontes.filter(({ nome }) => nome === 'DJEN/CNJ').map(({ estado }) => estado)).toEqual(['falha']);
});

test('a company with letters in its number is asked of nobody who knows digits only', async () => {
  const buscaTribunal = vi.fn();
  const consultaCNPJ = async () => ({
    cnpj: '',
    dados: null,
    fontes: [{ nome: 'A', estado: 'sem resultado' } as const],
  });
  const { fontes } = await buscar('12.ABC.345/01DE-35', { buscaTribunal, consultaCNPJ }, { tribunais: ['TJSP'] });
  // The courts are spared, yet each source that can't take the number still gets a row with the
  // reason.
  expect(buscaTribunal).not.toHaveBeenCalled();
  // The list must have exactly four rows; the empty object accepts whatever the last one says. The
  // refused court carries no search to repeat, since it would be refused again.
  expect(fontes).toMatchObject([
    { nome: 'TJMRS — Justiça Militar do RS', motivo: 'nao_aceita' },
    { nome: 'Cadastro CNPJ', estado: 'consultada' },
    { nome: 'Tribunal — TJSP (busca)', motivo: 'nao_aceita', busca: undefined },
    {},
  ]);
});

test('a company is looked up, and its name then searched in the gazette', async () => {
  const dados = { razaoSocial: 'Oficina Boa Vista Ltda.', situacao: 'ATIVA', fonte: 'BrasilAPI' };
  // Wrapped so that the query it receives can be read afterwards.
  const consultaDJENImpl = vi.fn(gazeta(publicacao(SP)));
  const opcoes = {
    consultaCNPJ: async () => ({ cnpj: CNPJ, dados, fontes: [] }),
    consultaDJENImpl,
  } as unknown as OpcoesPesquisa;
  const { cadastro, processos, fontes } = await buscar(CNPJ, opcoes);
  expect(cadastro).toMatchObject({ ...dados, tipo: 'cnpj', cnpj: CNPJ });
  // The gazette is asked for the registered name, not for the number that the user typed.
  expect(consultaDJENImpl.mock.calls[0]?.[0]).toEqual({ tipo: 'nome', valor: dados.razaoSocial });
  expect(processos).toHaveLength(1);
  expect(linha(fontes, 'Cadastro CNPJ')?.detalhe).toMatch(/^Oficina Boa Vista Ltda\. · ATIVA · fonte BrasilAPI/);

  // With the default register, which fails, the row names who was asked and how each one ended.
  const semResposta = await buscar(CNPJ);
  expect(semResposta.cadastro).toBeNull();
  expect(linha(semResposta.fontes, 'Cadastro CNPJ')?.detalhe).toContain('respondeu: BrasilAPI falha');
});

test('the court statistics say when they wait, when they are stale, and which instances were asked', async () => {
  const esperas: unknown[] = [];
  const { fontes, itens } = await buscar(SP, {
    labHabilitado: () => true,
    consultaDatajud: async (_pedido, { aoAguardar }) => {
      // 4.2 seconds, announced as 5 because the wait is rounded up.
      aoAguardar(4200);
      return daEstatistica(SP, {
        doArquivo: true,
        falhaAtual: 'O DataJud recusou o acesso.',
        salvoEm: '2024-05-01T12:00:00.000Z',
        instancias: [
          { alias: 'tjsp', estado: 'dados salvos', detalhe: '' },
          { alias: 'stj', estado: 'consultada', detalhe: '' },
        ],
      });
    },
    aoProgredir: ({ fontes }) => esperas.push(linha(fontes, 'DataJud/CNJ')?.detalhe),
  });
  // Looked for among all the reports, since the final detail replaces the notice of the pause.
  expect(esperas).toContain('o CNJ pediu uma pausa; a pesquisa continua em 5 s');
  // The time of the copy goes on the item as well, so that it can be dated apart from its row.
  expect(itens[0]).toMatchObject({ doArquivo: true, consultadoEm: '2024-05-01T12:00:00.000Z' });
  // The reason already ends in a full stop and gets no second one. Noon in UTC is shown as 09:00,
  // and the instances are listed because there are two.
  expect(linha(fontes, 'DataJud/CNJ')).toMatchObject({
    deHoje: false,
    guardadoEm: '2024-05-01T12:00:00.000Z',
    erro: 'O DataJud recusou o acesso.',
    detalhe:
      'O DataJud recusou o acesso. Dados guardados em 01/05/2024, 09:00 · instâncias: TJSP dados salvos, STJ consultada.',
  });
});
