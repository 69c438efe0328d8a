/*
 * Plays whole consultations against a simulated court, from the opening of the window to the one
 * outcome that the caller gets. Each test names the pages of the court, moves fake time on, and
 * then looks at the recorded outcome, the window and its bar. What a lawyer would do is played
 * through `ir`, which brings another page, and `agir`, which presses a button of the bar. The
 * consultations under way are shared through `emAndamento`, so a test has to bring its own to an
 * end before it finishes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ORIGEM, type Pagina, simularTribunal } from '../../../testing/tela-simulada.js';
import type { EventosDaTela } from '../../shared/consultation/tela-tribunal.js';
import type { Abertura, Lido } from './consulta-aberta.js';
import { criarAbridor, emAndamento, type OpcoesDoAbridor } from './janela-consulta.js';

const NUMERO = '0801234-05.2026.8.26.0100';
const DIGITOS = NUMERO.replace(/\D/g, '');

/**
 * `passo` holds what a step in the page answers and the name of the page that follows it, a key of
 * the record given to `consultar`.
 */
const BUSCA: Pagina = { passo: ['enviado', 'lista'] };
/**
 * The number stands on the screen but `processo` is unset, so `decidir` doesn't capture: it finds
 * the digits among the links and takes the step that opens the lawsuit.
 */
const LISTA: Pagina = {
  vista: { numero: NUMERO, numeros: 3, links: [DIGITOS] },
  passo: ['abriu_processo', 'processo'],
};
const PROCESSO: Pagina = { vista: { numero: NUMERO, numeros: 1, processo: true }, lida: { itens: [] } };
const VERIFICACAO: Pagina = { vista: { captcha: true }, passo: ['verificacao'] };

/**
 * Gives the turn at once; a test that needs a court that keeps one waiting replaces the next
 * answer with `mockReturnValueOnce`.
 */
const aguardarVez = vi.fn(async () => undefined);
/**
 * Nothing in this file clears the mock, and a test below counts its calls from 1, so a test put
 * before that one shouldn't lead to a saved copy.
 */
const salvarDiagnostico = vi.fn(() => '/dados/diagnostico/esaj-1.html');

/**
 * Opens one consultation without waiting for it: `desfecho` records the outcome, so a test can
 * also check that there is none yet. `naVez` runs the consultation directly, which leaves the
 * queue of courts out of these tests. `mais` is spread last and so replaces the defaults for a
 * search by number.
 */
function consultar(paginas: Record<string, Pagina>, opcoes: OpcoesDoAbridor = {}, mais: Partial<Abertura<Lido>> = {}) {
  const { tribunal, abrirTela, aoCapturar } = simularTribunal(paginas);
  const nada = async () => undefined;
  const naVez = (_sigla: string, consulta: () => Promise<void>) => consulta();
  const abrir = criarAbridor({ abrirTela, copiar: nada, salvarDiagnostico, aguardarVez, naVez })(opcoes);
  const desfecho = vi.fn();
  abrir({
    modo: 'processo',
    numero: DIGITOS,
    numeroFormatado: NUMERO,
    sigla: 'TJSP',
    tipo: 'numero',
    valor: NUMERO,
    url: ORIGEM,
    rotulo: 'e-SAJ',
    sistema: 'esaj',
    portal: ORIGEM,
    dica: '',
    preenchidoNaUrl: false,
    alternativas: [],
    aoCapturar,
    ...mais,
  }).then(desfecho);
  return { tribunal, desfecho };
}

/**
 * The async variant lets promise callbacks run between the timers; without that, the waits that
 * follow one another in a search would never be set.
 */
const passar = (ms: number) => vi.advanceTimersByTimeAsync(ms);
beforeEach(() => void vi.useFakeTimers());
// Whatever the outcome, a consultation must have left `emAndamento` and stopped its timers. The
// timers are counted before the real ones return, as the count is that of the fake clock.
afterEach(() => {
  expect(emAndamento.size).toBe(0);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test('a lawsuit is found and read without anybody seeing the window', async () => {
  const { tribunal, desfecho } = consultar({ inicio: BUSCA, lista: LISTA, processo: PROCESSO });
  // The answers 'enviado' and 'abriu_processo' are each followed by a wait of 1500 ms, so the
  // lawsuit's screen is reached after about 3 s.
  await passar(4000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
  expect(tribunal).toMatchObject({ mostrada: false, fechada: true });
});

test('movements that their page fetches a moment later are read, and a page that never has any ends the wait', async () => {
  const pagina: Pagina = { ...PROCESSO, lida: { itens: [], semMovimentos: true } };
  const { desfecho } = consultar({ inicio: BUSCA, lista: LISTA, processo: pagina });
  await passar(4000);
  // The lawsuit was reached at about 3 s, but `ler` looks up to four times, a second apart, while
  // `semMovimentos` is set.
  expect(desfecho).not.toHaveBeenCalled();
  // A look that fails doesn't take away what was read.
  pagina.lida = { motivo: 'nao_reconhecido' };
  await passar(1000);
  pagina.lida = { itens: [] };
  await passar(1000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });

  // Here all four looks find no movements. What the last one read is the answer, with
  // `semMovimentos` still set for the caller to see.
  const semNenhuma = consultar({ inicio: { ...PROCESSO, lida: { itens: [], semMovimentos: true } } });
  await passar(10_000);
  expect(semNenhuma.desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [], semMovimentos: true } });
});

test('the lawyer sees a verification, and once it is solved reading goes on by itself', async () => {
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO, lista: LISTA, processo: PROCESSO });
  await passar(3000);
  expect(tribunal.mostrada).toBe(true);
  expect(tribunal.barra.at(-1)).toContain('A busca já está preenchida');
  // Ten minutes are far beyond the 120 s that an automatic search may take: that limit doesn't end
  // a window the lawyer has before him, and no `prazoIntervencaoMs` is set here.
  await passar(600_000);
  expect(desfecho).not.toHaveBeenCalled();
  // The list isn't the answer yet: the search goes on by itself from here and takes the step that
  // opens the lawsuit.
  tribunal.ir('lista');
  await passar(3000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
});

// In both cases the window must stay hidden and the caller gets the reason at once, instead of a
// wait for somebody to solve the verification.
test.each<[string, OpcoesDoAbridor, Partial<Abertura<Lido>>]>([
  ['in the background', { fundo: true }, {}],
  ['while another page of the court is left to try', {}, { adiarVerificacao: true }],
])('a verification is the answer %s', async (_caso, opcoes, mais) => {
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO }, opcoes, mais);
  await passar(3000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({
    automatico: 'verificacao',
    mensagem: expect.stringContaining('O TJSP pediu verificação.'),
  });
  expect(tribunal.mostrada).toBe(false);
});

test('a lawyer who looks on sees the search, and goes on with it where it stops', async () => {
  const { tribunal, desfecho } = consultar({ inicio: { passo: ['navegou', 'nada'] }, nada: {}, processo: PROCESSO });
  // The browser is still starting.
  for (const consulta of emAndamento) consulta.ver();
  await passar(500);
  expect(tribunal.barra.at(-1)).toContain('O Vestorin está pesquisando no TJSP');
  // 'navegou' costs 1500 ms; then three steps that find nothing cost 1000 ms each, and the fourth
  // gives up. That makes 4500 ms, within the 5500 ms passed by now.
  await passar(5000);
  expect(tribunal.barra.at(-1)).toContain('O Vestorin não conseguiu pesquisar por número');
  tribunal.ir('processo');
  await passar(200);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
});

test('whoever wants to search himself has the window at once, and its result is read', async () => {
  const { tribunal, desfecho } = consultar({ inicio: BUSCA, processo: PROCESSO }, {}, { manual: true });
  await passar(500);
  expect(tribunal.mostrada).toBe(true);
  expect(tribunal.barra.at(-1)).toContain(`abra a tela do processo ${NUMERO}`);
  tribunal.ir('processo');
  // At 700 ms the regular check, which comes every 2500 ms, hasn't run yet, so the reading must
  // have been set off by the new page itself.
  await passar(200);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
});

test('a verification that the court takes for wrong, or hasn’t yet, leaves the window; its “not found” ends it', async () => {
  const recusada: Pagina = { vista: { captcha: true, recusou: true } };
  const vazia: Pagina = { vista: { semResultados: true } };
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO, recusada, vazia });
  await passar(3000);
  tribunal.ir('recusada');
  // Long enough for two of the regular checks. The refusal stands beside a verification that is
  // still open, so the lawyer may try again and nothing is reported.
  await passar(6000);
  expect(desfecho).not.toHaveBeenCalled();
  tribunal.ir('vazia');
  await passar(3000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ automatico: 'nao_encontrado' }));

  // Whoever searches himself may go on to another of the court's pages.
  const manual = consultar({ inicio: BUSCA, vazia }, {}, { manual: true });
  await passar(500);
  manual.tribunal.ir('vazia');
  await passar(6000);
  expect(manual.desfecho).not.toHaveBeenCalled();
  // A window that the lawyer searches in himself doesn't end on “not found”, so the test has to
  // cancel it or `afterEach` would find it open.
  manual.tribunal.agir('cancelar');
  await passar(100);
});

// With a deadline set, the outcome still names the verification but carries `expirou`, and the
// text is the one for `contexto: 'atualizacao'`.
test('a lawyer who doesn’t come in time finds the lawsuit marked', async () => {
  const { desfecho } = consultar({ inicio: VERIFICACAO }, { prazoIntervencaoMs: 60_000, contexto: 'atualizacao' });
  await passar(70_000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({
    automatico: 'verificacao',
    expirou: true,
    mensagem: 'A verificação não foi resolvida a tempo; o processo ficou com “Precisa de você”.',
  });
});

test('nor does a window wait for ever that he had only looked into', async () => {
  const { desfecho } = consultar({ inicio: {} }, { prazoIntervencaoMs: 60_000, contexto: 'atualizacao' });
  for (const consulta of emAndamento) consulta.ver();
  // Looking in doesn't start the deadline. The blank page takes three waits of 1 s before the
  // search gives up, so the 60 s end at about 63 s: after this check and before the next.
  await passar(60_000);
  expect(desfecho).not.toHaveBeenCalled();
  await passar(10_000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({
    automatico: 'falhou',
    expirou: true,
    mensagem: expect.stringContaining('O Vestorin não conseguiu pesquisar por número'),
  });
});

test.each([
  ['as soon as it opens', 0],
  ['while the search goes on', 900],
  ['before the verification is solved', 5000],
])('a window closed %s cancels', async (_caso, quando) => {
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO });
  await passar(quando);
  // Called without a text, `aoFechar` means that the window was closed by hand, and the outcome is
  // null. With a text it is a failure, as a case further below shows.
  tribunal.eventos().aoFechar();
  await passar(100);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith(null);
});

test('a consultation ends with the window that asked for it, also before its turn', async () => {
  const janela = new AbortController();
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO }, { sinal: janela.signal });
  await passar(3000);
  janela.abort();
  await passar(0);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith(null);
  expect(tribunal.fechada).toBe(true);
  // The signal is already aborted when this consultation is asked for, so no abort event will
  // come: the state of the signal has to be looked at as well.
  const seguinte = consultar({ inicio: BUSCA }, { sinal: janela.signal });
  await passar(0);
  expect(seguinte.desfecho).toHaveBeenCalledExactlyOnceWith(null);

  // Holds the next turn for 1600 ms. It goes to whoever calls `aguardarVez` next, so it has to
  // stand right before the consultation that is to wait.
  aguardarVez.mockReturnValueOnce(new Promise((cumprir) => setTimeout(() => cumprir(undefined), 1600)));
  const manual = consultar({ inicio: BUSCA }, {}, { manual: true });
  await passar(0);
  for (const consulta of emAndamento) consulta.cancelar();
  // Lets the held turn come after the cancelling: the consultation must not go on and show its
  // window then. It also uses up the timer that `afterEach` would count.
  await passar(1600);
  expect(manual.desfecho).toHaveBeenCalledExactlyOnceWith(null);
  expect(manual.tribunal.mostrada).toBe(false);
});

// Each case gives the pages, what happens to the window 10 ms after the opening, and the outcome.
// The last two raise no event: there the search itself comes to its end.
test.each<[string, Record<string, Pagina>, (eventos: EventosDaTela) => void, object]>([
  [
    'the browser ended',
    { inicio: BUSCA },
    ({ aoFechar }) => aoFechar('O navegador foi encerrado.'),
    { automatico: 'falhou', mensagem: 'O navegador foi encerrado.' },
  ],
  [
    'the page didn’t open',
    { inicio: BUSCA },
    ({ aoFalhar }) => aoFalhar('sem internet'),
    { automatico: 'falhou', motivo: 'conexao', mensagem: expect.stringContaining('(sem internet)') },
  ],
  [
    'there is nothing to search with',
    {},
    () => {},
    { automatico: 'falhou', mensagem: expect.stringContaining('O Vestorin não conseguiu pesquisar por número') },
  ],
  [
    'the court knows no such lawsuit',
    { inicio: BUSCA, lista: { vista: { semResultados: true } } },
    () => {},
    { automatico: 'nao_encontrado', mensagem: expect.stringContaining(`não encontrou o processo ${NUMERO}`) },
  ],
])('%s', async (_caso, paginas, acontecer, desfechoEsperado) => {
  const { tribunal, desfecho } = consultar(paginas);
  await passar(10);
  acontecer(tribunal.eventos());
  // Enough for the slowest case: on a page with nothing to search with, three waits of 1 s pass
  // before the search gives up.
  await passar(5000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith(desfechoEsperado);
});

test('where an address shows no lawsuit, it is searched for; a verification there is all that is asked', async () => {
  // Both together set `noProcesso`: the address should lead to the lawsuit itself, and the other
  // address is kept for when it doesn't.
  const mais = { preenchidoNaUrl: true, urlDaBusca: 'busca' };
  const { tribunal, desfecho } = consultar({ busca: BUSCA, lista: LISTA, processo: PROCESSO }, {}, mais);
  // The blank first page is given six looks, a second apart, before the search address is loaded;
  // the two steps there take 1500 ms each, which makes about 9 s.
  await passar(20_000);
  expect(tribunal.carregados).toEqual([ORIGEM, 'busca']);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });

  // Where the address leads to the lawsuit there is no search to fill in, so `decidir` shows the
  // verification without a step, and the bar doesn't speak of a search already filled in.
  const comVerificacao = consultar({ inicio: VERIFICACAO, processo: PROCESSO }, {}, mais);
  await passar(3000);
  expect(comVerificacao.tribunal.barra.at(-1)).toContain('Resolva-a na página: o Vestorin lê o resultado sozinho.');
  comVerificacao.tribunal.ir('processo');
  await passar(200);
  expect(comVerificacao.desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
});

test('a court that takes the question for one of two at once is asked three more times', async () => {
  const ocupada: Pagina = { vista: { recusou: true }, lida: { motivo: 'ocupado' } };
  // With the search in the address, the refusal counts as an answer and is read. Without it,
  // `decidir` would take the words for something that stood there before the search.
  const { tribunal, desfecho } = consultar({ inicio: ocupada }, {}, { preenchidoNaUrl: true });
  await passar(30_000);
  // The first load and three repeats. After the last, the reader's 'ocupado' is reported to the
  // caller as 'limite'.
  expect(tribunal.carregados).toHaveLength(4);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({
    automatico: 'falhou',
    motivo: 'limite',
    mensagem: expect.any(String),
  });
});

const RESUMO = { itens: [{ leituraResumo: true }] };
/**
 * The summary and the link to the lawsuit are on one screen. `decidir` tests `resumoPje` before
 * the links, so the summary is read before the step leads away from it.
 */
const LISTA_PJE: Pagina = { vista: { numero: NUMERO, numeros: 1, resumoPje: true, links: [DIGITOS] }, lida: RESUMO };

test('PJe’s summary is kept until the whole lawsuit is read, and serves when it can’t be', async () => {
  const abre = { ...LISTA_PJE, passo: ['abriu_processo', 'processo'] as const };
  const inteira = consultar({ inicio: { passo: ['enviado', 'lista'] }, lista: abre, processo: PROCESSO });
  await passar(6000);
  expect(inteira.desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
  // In the background nobody can solve the verification that stands where the lawsuit should open.
  // The summary becomes the answer, and `pedido` tells what kept the rest back.
  const parcial = consultar(
    { inicio: { passo: ['enviado', 'lista'] }, lista: abre, processo: VERIFICACAO },
    { fundo: true },
  );
  await passar(6000);
  expect(parcial.desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: RESUMO, pedido: 'verificacao' });
  // The lawyer, who comes later, gets the whole.
  const adiada = consultar(
    { inicio: { passo: ['enviado', 'lista'] }, lista: abre, processo: VERIFICACAO },
    {},
    { adiarVerificacao: true },
  );
  await passar(6000);
  expect(adiada.desfecho).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ automatico: 'verificacao' }));
  // Who closes the window has solved nothing.
  const fechada = consultar({ inicio: { passo: ['enviado', 'lista'] }, lista: abre, processo: VERIFICACAO });
  await passar(6000);
  fechada.tribunal.agir('cancelar');
  await passar(100);
  expect(fechada.desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: RESUMO, pedido: 'verificacao' });
});

test('the list that the lawyer’s search brought isn’t the answer while its lawsuit still opens', async () => {
  const lista: Pagina = { ...LISTA_PJE, passo: ['abriu_processo', 'processo'] };
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO, lista, processo: PROCESSO });
  await passar(3000);
  // Holds the turn for 4 s, longer than the 2500 ms between two regular checks, so that a check
  // comes round while the lawsuit is still to be opened. It must not hand over the summary.
  aguardarVez.mockReturnValueOnce(new Promise((cumprir) => setTimeout(() => cumprir(undefined), 4000)));
  tribunal.ir('lista');
  await passar(5000);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
});

test('a screen that can’t be read leaves the lawyer his window, and a copy for support', async () => {
  const estranha: Pagina = { ...PROCESSO, lida: { motivo: 'nao_reconhecido' } };
  const { tribunal, desfecho } = consultar({ inicio: VERIFICACAO, estranha, processo: PROCESSO });
  await passar(3000);
  tribunal.ir('estranha');
  await passar(10_000);
  expect(tribunal.barra.at(-1)).toContain('guardou uma cópia desta página para o suporte');
  // Several regular checks have passed in these 10 s, yet there is one copy: a screen that
  // couldn't be read isn't read again by itself while it stays the same.
  expect(salvarDiagnostico).toHaveBeenCalledTimes(1);
  // The button reads the same screen again on request, fails again, and so leaves a second copy.
  tribunal.agir('capturar');
  await passar(100);
  expect(salvarDiagnostico).toHaveBeenCalledTimes(2);
  tribunal.agir('cancelar');
  await passar(100);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith(null);
});

test('a lawsuit that was read only in part leaves a copy of its screen for support', async () => {
  const { desfecho } = consultar({
    inicio: BUSCA,
    lista: LISTA,
    processo: { ...PROCESSO, lida: { incompleta: true } },
  });
  await passar(4000);
  // `ler` adds the path of the copy to what was read; a partial reading is still a reading, not a
  // failure.
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({
    leitura: { incompleta: true, diagnostico: '/dados/diagnostico/esaj-1.html' },
  });
});

test('a list is read once the lawyer’s search has changed the screen', async () => {
  // In a search for a list there is no number to compare with: numbers on the screen after the
  // search are enough for it to be read.
  const resultados: Pagina = { vista: { numeros: 2 }, lida: { itens: [] } };
  const { tribunal, desfecho } = consultar(
    { inicio: VERIFICACAO, resultados },
    {},
    { modo: 'busca', tipo: 'nome', valor: 'Maria da Silva', numero: '', numeroFormatado: '' },
  );
  // Two regular checks pass, and the page with the verification isn't taken for the list.
  await passar(6000);
  expect(desfecho).not.toHaveBeenCalled();
  tribunal.ir('resultados');
  await passar(200);
  expect(desfecho).toHaveBeenCalledExactlyOnceWith({ leitura: { itens: [] } });
});
