import { expect, test, vi } from 'vitest';
import type { ResultadoBuscaTribunal } from '../../shared/consultation/consulta-tribunal.js';
import type { SituacaoProcesso } from '../../shared/research/pesquisa.js';
import type { ConsultaCatalogo, DestinoConsulta, Tribunal } from '../../shared/research/tribunais.js';
import type { Abertura, Lido } from '../janela/consulta-aberta.js';
import type { AbrirJanela, Desfecho } from '../janela/janela-consulta.js';
import { capturaDeHtml } from '../leitura/captura.js';
import { criarConsultas } from './consulta-assistida.js';
import type { Banco, Catalogo } from './dependencias.js';

const NUMERO = '08012340520268260100';
const PAGINAS: ConsultaCatalogo[] = [
  { id: 'saj', sistema: 'esaj', rotulo: 'e-SAJ', url: 'https://saj.tj.jus.br/', buscas: ['numero', 'nome'] },
  { id: 'eproc', sistema: 'eproc', rotulo: 'eproc', url: 'https://eproc.tj.jus.br/', buscas: ['numero', 'nome'] },
];
const TRIBUNAL = { sigla: 'TJSP', nome: 'Tribunal de Justiça de São Paulo', consultas: PAGINAS } as unknown as Tribunal;

/** One court with two pages, of which eproc comes first. */
const catalogo: Catalogo = {
  // The three digits from position 13 on tell the court: 08012340520268260100 has 826 there and is
  // found, while the 08012340520264036100 used below has 403 and belongs to no court.
  doNumero: (numero) => (numero.startsWith('826', 13) ? TRIBUNAL : null),
  obter: (sigla) => (sigla === 'TJSP' ? TRIBUNAL : null),
  validarBusca: (_tipo, valor) => (valor ? '' : 'Informe o nome completo (nome e sobrenome).'),
  nomeDoSistema: (sistema) => sistema,
  // Turns the list round, so eproc is asked before saj. The orders expected of `abertas` rest on
  // this.
  ordemConsultas: () => [...PAGINAS].reverse(),
  enderecoConsulta({ sigla, tipo, valor, consultaId, sistema }) {
    // An id decides alone; without one the system does, and with neither the first page, saj, is
    // taken. An id or system that is not in `PAGINAS` would leave nothing to spread.
    const pagina = PAGINAS.find((opcao) =>
      consultaId ? opcao.id === consultaId : !sistema || opcao.sistema === sistema,
    )!;
    const alternativas = PAGINAS.filter((outra) => outra !== pagina);
    return {
      ...pagina,
      consultaId: pagina.id,
      sigla,
      tribunal: TRIBUNAL.nome,
      tipo,
      valor,
      portal: '',
      preenchidoNaUrl: false,
      dica: '',
      alternativas,
    } as DestinoConsulta;
  },
};

/**
 * A lawsuit's own page with a single movement. Its date has the day first, so 02/03/2027 is
 * expected back as 2027-03-02.
 */
const PROCESSO = `<h1>Processo 0801234-05.2026.8.26.0100</h1><table><tr><th>Data</th><th>Movimentações</th></tr>
  <tr><td>02/03/2027</td><td>Conclusos para decisão</td></tr></table>`;
/**
 * The first line is the lawsuit of `NUMERO`, the second one that the bank doesn't follow yet.
 */
const LISTA = `<table><tr><td>0801234-05.2026.8.26.0100</td><td>Procedimento Comum</td></tr>
  <tr><td>0801235-90.2026.8.26.0100</td><td>Inventário</td></tr></table>`;
const VAZIA = '<p>Nenhum processo encontrado.</p>';

/**
 * The message repeats the reason, so a test can tell from the text of an error which page's end
 * was passed on.
 */
const parou = (automatico: 'verificacao' | 'login' | 'falhou' | 'nao_encontrado') => ({
  automatico,
  mensagem: automatico,
});

/** Windows that show what the test says for each page: a screen to read, or an end without one. */
function comecar(
  paginas: Record<string, string | Desfecho<never>>,
  { fundo = false, identificar = () => null as SituacaoProcesso | null } = {},
) {
  // Each window leaves one entry here, in the order of opening, and calls made one after the other
  // on the same start add to the same list.
  const abertas: string[] = [];
  const abrir = async <L extends Lido>(abertura: Abertura<L>): Promise<Desfecho<L>> => {
    const { consultaId = '', adiarVerificacao } = abertura;
    // A window that puts the verification off is noted as "saj", one in which the lawyer can act
    // as "saj, à vista".
    const onde = adiarVerificacao ? consultaId : `${consultaId}, à vista`;
    abertas.push(onde);
    // What is given for the page in sight comes first, then what is given for the page as such. A
    // page with neither gives null, the same as a window that was closed.
    const mostrada = paginas[onde in paginas ? onde : consultaId] ?? null;
    return typeof mostrada === 'string' ? { leitura: abertura.aoCapturar(capturaDeHtml(mostrada)) } : mostrada;
  };
  const banco = {
    sistemaDe: () => '',
    registrarResultado: vi.fn(() => ({ novasMovimentacoes: 1 })),
    definirVerificacao: vi.fn(),
    // Only `NUMERO` is already followed, from which the searches below get their `jaAcompanhado`.
    obter: (numero: string) => ({ monitorado: numero === NUMERO }),
    monitorar: vi.fn(),
    anotar: vi.fn(),
    // Runs the change at once and without a transaction, so the calls made inside it can be
    // checked right afterwards.
    deUmaVez: (mudar: () => void) => mudar(),
  } satisfies Banco;
  const consultas = criarConsultas({ catalogo, identificar, banco });
  // `fundo` is a property of the opening function itself, not an argument: the service learns from
  // it whether the lawyer can be asked.
  const servico = consultas.criar(Object.assign(abrir, { fundo }) as AbrirJanela);
  // `acompanhar` and the service must come from the same `criarConsultas`, as following a lawsuit
  // uses the reading that an earlier search left.
  return { ...consultas, ...servico, abertas, banco };
}

test('a lawsuit is read on the page that has it, and recorded', async () => {
  const { consultar, abertas, banco } = comecar({ eproc: parou('nao_encontrado'), saj: PROCESSO });
  const aoParcial = vi.fn();
  expect(await consultar(NUMERO, { origem: 'pesquisa', aoParcial })).toMatchObject({
    atualizado: true,
    numero: NUMERO,
    tribunal: 'TJSP',
    movimentos: 1,
    novidades: 1,
    ultimoMovimento: { data: '2027-03-02', nome: 'Conclusos para decisão' },
  });
  // Not being found on eproc only leads on to saj; neither page had to be shown to the lawyer.
  expect(abertas).toEqual(['eproc', 'saj']);
  expect(banco.registrarResultado).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ itens: [expect.objectContaining({ consultadoEm: expect.stringMatching(/^20/) })] }),
    { origem: 'assistida' },
  );
  // Null takes away whatever the bank held as still to be done for this lawsuit.
  expect(banco.definirVerificacao).toHaveBeenCalledExactlyOnceWith(NUMERO, null);
  expect(aoParcial).not.toHaveBeenCalled();
});

const VERIFICACAO = { pendente: 'verificacao', mensagem: 'verificacao', tribunal: 'TJSP', numero: NUMERO };
// Each row has its name, what the pages show, the options, a part of the answer and the order of
// the windows. In the first, both pages are tried before eproc returns in sight, and its reading
// spares the lawyer saj. In the second, the verification that saj asks for outweighs the failure
// of eproc, and nothing is opened in sight. In the third, saj has the lawsuit but is never asked.
test.each<[string, Record<string, string | Desfecho<never>>, { fundo?: boolean }, object, string[]]>([
  [
    'the first page that asks for the lawyer comes before him',
    { eproc: parou('verificacao'), saj: parou('login'), 'eproc, à vista': PROCESSO },
    {},
    { atualizado: true },
    ['eproc', 'saj', 'eproc, à vista'],
  ],
  [
    'in the background his part is the answer',
    { eproc: parou('falhou'), saj: parou('verificacao') },
    { fundo: true },
    VERIFICACAO,
    ['eproc', 'saj'],
  ],
  ['closing a window ends it all', { eproc: null, saj: PROCESSO }, {}, { cancelado: true }, ['eproc']],
])('%s', async (_caso, paginas, opcoes, resposta, ordem) => {
  const { consultar, abertas } = comecar(paginas, opcoes);
  expect(await consultar(NUMERO)).toMatchObject(resposta);
  expect(abertas).toEqual(ordem);
});

test('a lawsuit that has moved is read on in the new system, or the bank keeps what is missing', async () => {
  // Says of any reading that the lawsuit has moved, so what saj shows is not enough and eproc is
  // asked as well.
  const identificar = () => ({ codigo: 'migrado', rotulo: 'Migrado' }) as SituacaoProcesso;
  // Differs from the first page only in the name of the movement. Both have the same date, yet
  // they must count as two, and the one from the new system as the last.
  const novo = PROCESSO.replace('Conclusos para decisão', 'Sentença');
  const lido = comecar({ saj: PROCESSO, eproc: novo }, { identificar });
  expect(await lido.consultar(NUMERO, { sistema: 'esaj' })).toMatchObject({
    movimentos: 2,
    ultimoMovimento: { nome: 'Sentença' },
    resultado: { itens: [{ fonte: expect.stringContaining('e-SAJ') }, { fonte: expect.stringContaining('eproc') }] },
  });
  expect(lido.banco.definirVerificacao).toHaveBeenLastCalledWith(NUMERO, null);
  // The last record has to hold both readings together, or the bank would be left with only one
  // system's part.
  const ambas = expect.objectContaining({ itens: [expect.anything(), expect.anything()] });
  expect(lido.banco.registrarResultado).toHaveBeenLastCalledWith(ambas, expect.anything());

  // However eproc ends, what saj showed is still an answer with its one movement. The mark keeps
  // the type "verificacao" only where the lawyer can solve it; a failure and a lawsuit not found
  // both become "manual".
  for (const [fim, tipo] of [
    ['verificacao', 'verificacao'],
    ['falhou', 'manual'],
    ['nao_encontrado', 'manual'],
  ] as const) {
    // In the background no second window comes up in sight, so the verification is still open when
    // the bank is told.
    const { consultar, banco } = comecar({ saj: PROCESSO, eproc: parou(fim) }, { identificar, fundo: true });
    expect(await consultar(NUMERO, { sistema: 'esaj' })).toMatchObject({ atualizado: true, movimentos: 1 });
    const motivo = expect.stringContaining('o processo continua no eproc');
    expect(banco.definirVerificacao).toHaveBeenCalledExactlyOnceWith(NUMERO, { tipo, motivo, emParte: true });
  }
});

test('an appeal’s page alone isn’t the lawsuit where the first degree’s has failed', async () => {
  // The added element is the only difference from `PROCESSO`, and it is what makes the page count
  // as one of the second degree.
  const deCima = `${PROCESSO}<span id="relatorProcesso">Ana Lima</span>`;
  const marcaCom = async (eproc: Desfecho<never>) => {
    const { consultar, banco } = comecar({ eproc, saj: deCima }, { fundo: true });
    expect(await consultar(NUMERO)).toMatchObject({ atualizado: true });
    return banco.definirVerificacao.mock.lastCall;
  };
  // Since eproc failed, the first degree may still be there, and the reading is marked as partial.
  expect(await marcaCom(parou('falhou'))).toEqual([
    NUMERO,
    { tipo: 'manual', motivo: expect.stringContaining('Só o 2º grau foi lido'), emParte: true },
  ]);
  // Here eproc did answer, that it doesn't have the lawsuit, so nothing is missing and the mark is
  // cleared.
  expect(await marcaCom(parou('nao_encontrado'))).toEqual([NUMERO, null]);
});

test('each page that asks for the lawyer comes before him, and nothing is said before all have answered', async () => {
  // Once in sight, eproc says that it doesn't have the lawsuit. That must not end the lookup while
  // saj still waits for its turn.
  const pedem = { eproc: parou('verificacao'), saj: parou('verificacao'), 'eproc, à vista': parou('nao_encontrado') };
  const { consultar, abertas } = comecar({ ...pedem, 'saj, à vista': PROCESSO });
  expect(await consultar(NUMERO)).toMatchObject({ atualizado: true });
  expect(abertas).toEqual(['eproc', 'saj', 'eproc, à vista', 'saj, à vista']);
  // One page without the lawsuit and one that failed don't prove that it doesn't exist: the answer
  // is the failure, as something pending, and not an error.
  const aberta = comecar({ ...pedem, 'saj, à vista': parou('falhou') });
  expect(await aberta.consultar(NUMERO)).toMatchObject({ pendente: 'falhou' });
});

test('what can’t be looked up opens no window', async () => {
  // No page is given, so a window opened by mistake would look like one that was closed. The
  // errors expected here can therefore only come from the checks made beforehand.
  const { consultar, buscar, abertas, suportado } = comecar({});
  await expect(consultar('123')).rejects.toThrow('Número CNJ inválido.');
  await expect(consultar('08012340520264036100')).rejects.toThrow(
    'Este número CNJ não é de nenhum tribunal conhecido.',
  );
  await expect(buscar({ sigla: 'XX', valor: 'Maria' })).rejects.toThrow('Escolha o tribunal.');
  await expect(buscar({ sigla: 'TJSP', tipo: 'nome', valor: '' })).rejects.toThrow('Informe o nome completo');
  expect([suportado(NUMERO), suportado('123')]).toEqual([true, false]);
  expect(abertas).toEqual([]);
});

test('no page has the lawsuit', async () => {
  const { consultar, abertas, banco } = comecar({ eproc: parou('nao_encontrado'), saj: parou('nao_encontrado') });
  // Naming the system limits the lookup to saj, shown at once. One page's word is not enough to
  // mark the lawsuit in the bank.
  await expect(consultar(NUMERO, { sistema: 'esaj' })).rejects.toMatchObject({ motivo: 'nao_encontrado' });
  expect(banco.definirVerificacao).not.toHaveBeenCalled();
  await expect(consultar(NUMERO)).rejects.toMatchObject({ motivo: 'nao_encontrado' });
  // The list covers both calls: the first opened "saj, à vista", the second eproc and then saj.
  expect(abertas).toEqual(['saj, à vista', 'eproc', 'saj']);
  // Else it would go on asking the lawyer for a verification that he has solved.
  expect(banco.definirVerificacao).toHaveBeenCalledExactlyOnceWith(
    NUMERO,
    expect.objectContaining({ causa: 'nao_encontrado' }),
  );
});

test('an appeal isn’t told as a wrong number where only the first degree was asked', async () => {
  // The pages answer the same in both calls and only the number differs, so it is the number that
  // decides which message is given.
  const { consultar } = comecar({ eproc: parou('nao_encontrado'), saj: parou('nao_encontrado') });
  await expect(consultar('20123455620268260000')).rejects.toThrow('só o 1º grau foi consultado');
  await expect(consultar(NUMERO)).rejects.toThrow('nao_encontrado');
});

const BUSCA = { sigla: 'TJSP', tipo: 'nome', valor: 'Maria da Silva' } as const;

test('a search brings the lists of the court’s pages together, and the chosen lawsuits are followed', async () => {
  // A search may land on a lawsuit's own page, as on eproc here, or on a list, as on saj. `NUMERO`
  // comes from both and must appear once, as the complete reading: one and two hits make two
  // results.
  const { buscar, acompanhar, banco } = comecar({ eproc: PROCESSO, saj: LISTA });
  const achados = await buscar(BUSCA);
  expect(achados).toMatchObject({
    vazio: false,
    resultados: [
      { numero: NUMERO, completo: true, jaAcompanhado: true },
      { numeroFormatado: '0801235-90.2026.8.26.0100', resumo: 'Inventário', completo: false, jaAcompanhado: false },
    ],
  });
  // A cancelled search has no `resultados`. Below, four items go in: the two results, the first
  // again and one with a number of two digits. The repeated and the short one are skipped, which
  // leaves 2.
  const itens = 'resultados' in achados ? achados.resultados : [];
  const cliente = { id: 'c1', nome: 'Maria da Silva' };
  // An appeal stands in the list beside its lawsuit, under the same number.
  expect(acompanhar({ itens: [...itens, itens[0]!, { numero: '12' }], cliente })).toEqual({
    acompanhados: 2,
    monitorados: 2,
  });
  // The search read `NUMERO` on its own page, and that reading is recorded. Of the other lawsuit
  // only the list's line is known, hence the other origin.
  expect(banco.registrarResultado.mock.calls.map(([, opcoes]: unknown[]) => opcoes)).toEqual([
    { origem: 'assistida', monitorar: true },
    { origem: 'busca-tribunal', monitorar: true },
  ]);
  // Else the bank would say that the court never showed it.
  expect(banco.registrarResultado).toHaveBeenCalledWith(
    expect.objectContaining({ itens: [expect.objectContaining({ consultadoEm: expect.stringMatching(/^20/) })] }),
    { origem: 'assistida', monitorar: true },
  );
  // The bank gets the number as bare digits, although the list shows it as
  // 0801235-90.2026.8.26.0100.
  expect(banco.anotar).toHaveBeenLastCalledWith('08012359020268260100', { resumo: 'Inventário', cliente });
});

test('a lawsuit of which the court’s list told only the last movement wasn’t read whole', async () => {
  const resumo = `<table><tr><th>Processo</th><th>Última movimentação</th></tr>
    <tr><td>0801234-05.2026.8.26.0100</td><td>Arquivado (09/07/2026 10:24:53)</td></tr></table>`;
  // The list gives one movement for the lawsuit, and having a movement must not be enough to make
  // it `completo`.
  const listado = comecar({ eproc: resumo, saj: VAZIA });
  const achados = (await listado.buscar(BUSCA)) as Partial<ResultadoBuscaTribunal>;
  expect(achados).toMatchObject({ resultados: [{ numero: NUMERO, completo: false }] });
  // What its court asks the lawyer for is still to be done.
  listado.acompanhar({ itens: achados.resultados! });
  // `acompanhar` sets no mark for a reading that is only a summary, not even null, which would
  // wipe out an older mark.
  expect(listado.banco.definirVerificacao).not.toHaveBeenCalled();
  // Nor is it once the lawsuit's own page was asked for and didn't come.
  await listado.consultar(NUMERO);
  const motivo = 'Só o resumo e a última movimentação foram lidos.';
  const marca = { tipo: 'manual', motivo, emParte: true };
  // Exactly once over both steps: following the lawsuit added nothing, and the lookup set this one
  // mark.
  expect(listado.banco.definirVerificacao).toHaveBeenCalledExactlyOnceWith(NUMERO, marca);
  // The lawsuit's own page, opened but without any table of movements. Unlike the summary, this is
  // a reading whose lack `acompanhar` passes on to the bank.
  const semMovimentos = `<span id="numeroProcesso">0801234-05.2026.8.26.0100</span><div id="classeProcesso">Inventário</div>`;
  const aberto = comecar({ eproc: VAZIA, saj: semMovimentos });
  const { resultados = [] } = (await aberto.buscar(BUSCA)) as Partial<ResultadoBuscaTribunal>;
  expect(resultados).toMatchObject([{ numero: NUMERO, completo: false }]);
  // What it lacks is told of it once it is followed.
  aberto.acompanhar({ itens: resultados });
  expect(aberto.banco.definirVerificacao).toHaveBeenLastCalledWith(NUMERO, {
    tipo: 'manual',
    motivo: 'O tribunal não mostrou as movimentações desta vez.',
  });
});

test('nothing found on one page is no answer while another asks for the lawyer', async () => {
  // The lawyer's part on saj brings the list, so the emptiness of eproc doesn't count. In the
  // background nobody can do that part, and the search fails instead of saying that there is
  // nothing.
  const paginas = { eproc: VAZIA, saj: parou('verificacao'), 'saj, à vista': LISTA };
  expect(await comecar(paginas).buscar(BUSCA)).toMatchObject({ vazio: false });
  await expect(comecar(paginas, { fundo: true }).buscar(BUSCA)).rejects.toMatchObject({ motivo: 'verificacao' });
  expect(await comecar({ eproc: VAZIA, saj: VAZIA }).buscar(BUSCA)).toMatchObject({ vazio: true, resultados: [] });

  const pedem = { eproc: parou('verificacao'), saj: parou('verificacao') };
  const todas = comecar({ ...pedem, 'eproc, à vista': VAZIA, 'saj, à vista': LISTA });
  // Both pages have answered in the end, so the verifications asked for on the way must leave no
  // `falha` behind.
  expect(await todas.buscar(BUSCA)).toSatisfy((achados: object) => !('falha' in achados));
  expect(todas.abertas).toEqual(['eproc', 'saj', 'eproc, à vista', 'saj, à vista']);
  // The lawyer closes the second one.
  const fechada = comecar({ ...pedem, 'eproc, à vista': LISTA, 'saj, à vista': null });
  // Closing a window ends the lookup of a lawsuit, but here the two results of eproc are already
  // there: they are kept, with a note that the other page was closed.
  expect(await fechada.buscar(BUSCA)).toMatchObject({ resultados: [{}, {}], falha: { motivo: 'fechada' } });
  // With nothing found on eproc there is no result to attach the failure to, so it is thrown.
  const semResposta = comecar({ ...pedem, 'eproc, à vista': VAZIA, 'saj, à vista': parou('falhou') });
  await expect(semResposta.buscar(BUSCA)).rejects.toThrow('falhou');
});

test('nothing found on one page is no answer while another has failed; what was found says so', async () => {
  const eproc = parou('falhou');
  // The same failure of eproc is thrown when saj is empty and goes along as `falha` when saj has
  // results.
  await expect(comecar({ eproc, saj: VAZIA }).buscar(BUSCA)).rejects.toThrow('falhou');
  expect(await comecar({ eproc, saj: LISTA }).buscar(BUSCA)).toMatchObject({
    resultados: [{}, {}],
    falha: { mensagem: 'falhou' },
  });
  // Unlike a failure, "nao_encontrado" is a real answer, and together with an empty page it makes
  // an empty result.
  expect(await comecar({ eproc: parou('nao_encontrado'), saj: VAZIA }).buscar(BUSCA)).toMatchObject({ vazio: true });
  // Nor is it one where the lawyer searches by hand.
  const aMao = comecar({ eproc: VAZIA, saj: LISTA });
  // By hand, the pages come up in sight from the start, one after the other, and the empty first
  // one leads to the second.
  expect(await aMao.buscar({ ...BUSCA, manual: true })).toMatchObject({ resultados: [{}, {}] });
  expect(aMao.abertas).toEqual(['eproc, à vista', 'saj, à vista']);
  // Both pages would give the same two results, so only the order of the windows shows that the
  // search stopped at the first. Its `falha` tells the lawyer that there is another page left to
  // search.
  const naPrimeira = comecar({ eproc: LISTA, saj: LISTA });
  expect(await naPrimeira.buscar({ ...BUSCA, manual: true })).toMatchObject({
    resultados: [{}, {}],
    falha: { mensagem: expect.stringContaining('outra consulta') },
  });
  expect(naPrimeira.abertas).toEqual(['eproc, à vista']);
});
