/*
 * Checks the search's decisions without any page: `decidir` gets a state, what was seen and the
 * time, and names the next action, while `aposPasso` takes a step's outcome into the state. A
 * table covers single situations of a search by number, a second test the search for a list, and a
 * third plays 300 drawn courses to see that each one ends within the limits.
 */
import { expect, test } from 'vitest';
import type { Deteccao } from '../leitura/scripts.js';
import { aposPasso, type Decisao, decidir, type EstadoDaBusca, LIMITES, novo } from './automacao-consulta.js';
import type { RespostaDoPasso } from './pagina/busca-na-pagina.js';

const NUMERO = '0801234-05.2026.8.26.0100';
/**
 * Links are compared by the twenty digits alone, 08012340520268260100, while the steps carry the
 * formatted number.
 */
const DIGITOS = NUMERO.replace(/\D/g, '');
const OUTRO = '0801235-90.2026.8.26.0100';

/**
 * A page on which nothing was recognised; the cases lay their differences over it. `desde` is 1 so
 * that it can equal `recusaEm` (words that were there before) or be passed by it when a case sets
 * 2 (words that came in answer).
 */
const VAZIA: Deteccao = {
  resumoPje: false,
  numero: '',
  processo: false,
  numeros: 0,
  links: [],
  esaj: false,
  captcha: false,
  login: false,
  recusou: false,
  outroSistema: false,
  url: '',
  semResultados: false,
  desde: 1,
};
const PROCESSO = { numero: NUMERO, processo: true, numeros: 1 };
const LISTA = { numero: NUMERO, numeros: 4, links: [DIGITOS] };

const CAPTURAR = { fazer: 'capturar' };
const ESPERAR = { fazer: 'esperar', ms: 1000 };
/**
 * `soAbrir` is what tells opening the lawsuit from a list apart from the full step below, which
 * may also fill in and send the search.
 */
const ABRIR = { fazer: 'passo', opc: { numeroProcesso: NUMERO, soAbrir: true } };
const PASSO = { fazer: 'passo', opc: { numeroProcesso: NUMERO } };
const mostrar = (motivo: string, numero?: string) => ({ fazer: 'mostrar', motivo, ...(numero && { numero }) });

// Each row holds a name, changes to a new state, changes to the empty page (or null where it can't
// be looked at) and the decision expected. Many come in pairs that differ in one thing: a captcha
// leads to a step before the search was sent and to the lawyer after it, and `eLista` turns the
// same detection from capturing into opening.
test.each<[string, Partial<EstadoDaBusca>, Partial<Deteccao> | null, object]>([
  ['a page that can’t be looked at yet', {}, null, { fazer: 'esperar', ms: 500 }],
  ['the lawsuit, also one that links its own number', {}, { ...PROCESSO, links: [DIGITOS] }, CAPTURAR],
  ['a list that a reader took for one', { eLista: true }, { ...PROCESSO, links: [DIGITOS] }, ABRIR],
  ['PJe’s summary', {}, { ...LISTA, resumoPje: true }, CAPTURAR],
  ['the same once the lawsuit was opened', { abriuProcesso: true }, { resumoPje: true, numero: NUMERO }, ESPERAR],
  ['the lawsuit in a list', { enviado: true }, LISTA, ABRIR],
  ['a search form', {}, {}, PASSO],
  [
    'a search form behind a portal',
    { navegacoes: 1 },
    {},
    { fazer: 'passo', opc: { numeroProcesso: NUMERO, jaNavegou: true } },
  ],
  ['a verification: the search is prepared first', {}, { captcha: true }, PASSO],
  ['a verification after the search', { enviado: true }, { captcha: true }, mostrar('verificacao')],
  ['a login beside the search', {}, { login: true }, PASSO],
  ['a login after the search', { enviado: true }, { login: true }, mostrar('login')],
  ['a login that was there before', { enviado: true, loginNaPagina: true }, { login: true }, ESPERAR],
  ['no result before any search', {}, { semResultados: true }, PASSO],
  ['no result', { preenchidoNaUrl: true }, { semResultados: true }, { fazer: 'nao_encontrado' }],
  ['another lawsuit', { enviado: true }, { ...PROCESSO, numero: OUTRO, numeros: 2 }, mostrar('outro', OUTRO)],
  ['a refusal', { enviado: true }, { recusou: true, captcha: true }, CAPTURAR],
  ['words of refusal beside the search', { enviado: true, recusaEm: 1 }, { recusou: true }, ESPERAR],
  ['the same words in answer to it', { enviado: true, recusaEm: 1 }, { recusou: true, desde: 2 }, CAPTURAR],
  ['nothing but a refusal', { passos: LIMITES.passos }, { recusou: true }, CAPTURAR],
  [
    'the way to another system',
    { enviado: true },
    { outroSistema: true },
    { fazer: 'passo', opc: { outroSistema: true } },
  ],
  [
    'a verification before the lawsuit',
    { preenchidoNaUrl: true, noProcesso: true },
    { captcha: true },
    mostrar('verificacao'),
  ],
  ['a list without a link to it', { preenchidoNaUrl: true }, { numeros: 3 }, ABRIR],
  ['an answer that doesn’t come', { enviado: true, esperas: LIMITES.esperasAposEnvio }, {}, mostrar('falhou')],
  ['a page that leads nowhere', { passos: LIMITES.passos }, {}, mostrar('falhou')],
])('%s', (_caso, estado, deteccao, decisao) => {
  const atual = { ...novo({ numero: NUMERO, agora: 0 }), ...estado };
  // The clock stands exactly at the limit, counted from 0, and the decisions are still the
  // ordinary ones: time is up only beyond it.
  expect(decidir(atual, deteccao && { ...VAZIA, ...deteccao }, { agora: LIMITES.tempoMs })).toEqual(decisao);
});

test('a search for a list reads whatever came of it', () => {
  const estado = novo({ modo: 'busca', agora: 0 });
  const ver = (deteccao: Partial<Deteccao>) => decidir(estado, { ...VAZIA, ...deteccao }, { agora: 0 }).fazer;
  // Numbers seen before anything was sent aren't the answer, so the search still takes its step.
  expect(ver({ numeros: 2 })).toBe('passo');
  aposPasso(estado, { acao: 'enviado' });
  // The same two numbers are captured once the search was sent. So is an empty result, which in a
  // search by number ends as not found instead.
  expect([ver({}), ver({ numeros: 2 }), ver({ semResultados: true })]).toEqual(['esperar', 'capturar', 'capturar']);
});

test('whatever a court does, the search ends', () => {
  // A generator with a fixed seed, so that a failing course comes back in every run. The first
  // draw is 7 × 48271 = 337897, which is odd, so the first case starts without the number filled
  // in. The products stay far below what a number holds exactly.
  const sorteio = (() => {
    let semente = 7;
    return (limite: number) => {
      semente = (semente * 48271) % 2147483647;
      return semente % limite;
    };
  })();
  const ACOES = ['enviado', 'modo', 'navegou', 'abriu_processo', 'nada'] as const;
  for (let caso = 0; caso < 300; caso++) {
    const estado = novo({ numero: NUMERO, preenchidoNaUrl: sorteio(2) === 0, agora: 0 });
    let [agora, passos] = [0, 0];
    let decisao: Decisao = { fazer: 'esperar', ms: 0 };
    // Any decision other than waiting or stepping ends the course; a search that never decided
    // would hang here.
    while (decisao.fazer === 'esperar' || decisao.fazer === 'passo') {
      if (decisao.fazer === 'esperar') {
        // Only waiting moves the clock. Steps take no time here, which is why they need a limit of
        // their own.
        agora += decisao.ms;
        // Drawn anew at each look, so pages may contradict one another: up to three numbers, a
        // link to the lawsuit one time in three, a login one in five, and below no view at all one
        // in nine.
        const deteccao = { ...VAZIA, numeros: sorteio(4), links: sorteio(3) ? [] : [DIGITOS], login: sorteio(5) === 0 };
        decisao = decidir(estado, sorteio(9) ? deteccao : null, { agora, carregando: sorteio(6) === 0 });
      } else {
        passos++;
        decisao = aposPasso(estado, { acao: ACOES[sorteio(ACOES.length)] } as RespostaDoPasso);
      }
    }
    // A wait that begins within the limit may end past it, hence the margin of 1500 ms.
    expect(agora).toBeLessThanOrEqual(LIMITES.tempoMs + 1500);
    expect(passos).toBeLessThanOrEqual(LIMITES.passos);
  }
});
