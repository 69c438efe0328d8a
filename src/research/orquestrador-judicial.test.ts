/*
 * Checks the search queue with a clock and a search function that the tests steer by hand, so no
 * result hangs on real time or the network. A search that the queue starts lands in correndo with
 * its request, its options and two functions that end it; a test moves agora, ends searches in the
 * order it wants and reads the outcome through situacao. The queue calls the search function one
 * turn of the event loop after it gives the job a slot, so tests wait with proximaVez before they
 * look at correndo. The last test reads the coverage table instead.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PedidoPesquisa, ProgressoPesquisa, ResultadoPesquisa } from '../shared/research/pesquisa.js';
import { obter } from './integracoes-judiciais.js';
import { criarOrquestrador } from './orquestrador-judicial.js';
import type { OpcoesPesquisa } from './pesquisa/opcoes.js';

const CNJ = '0001234-72.2024.8.19.0001';
const MINUTO = 60_000;

let agora: number;
/**
 * In the order in which searches start, not in which they were asked for; one that still waits for
 * a slot isn't here.
 */
let correndo: {
  pedido: PedidoPesquisa;
  opcoes: OpcoesPesquisa;
  terminar(mais?: object): void;
  falhar(erro: Error): void;
}[];
const aoConcluir = vi.fn();
const proximaVez = () => new Promise((cumprir) => setImmediate(cumprir));

beforeEach(async () => {
  await proximaVez(); // a search that an earlier test left behind
  agora = Date.parse('2024-06-01T12:00:00.000Z');
  correndo = [];
  aoConcluir.mockReset();
});

const resultado = (mais = {}): ResultadoPesquisa =>
  ({ tipo: 'nome', identificador: 'Nome completo', fontes: [], itens: [], processos: [], ...mais }) as never;

const nova = (opcoes: Parameters<typeof criarOrquestrador>[0] = {}) =>
  criarOrquestrador({
    agora: () => agora,
    aoConcluir,
    pesquisar: (pedido, opcoesPesquisa) =>
      new Promise((cumprir, falhar) => {
        correndo.push({ pedido, opcoes: opcoesPesquisa, falhar, terminar: (mais) => cumprir(resultado(mais)) });
      }),
    ...opcoes,
  });
const nome = (valor: string, mais = {}): PedidoPesquisa => ({ tipo: 'auto', valor, ...mais });

test('a search is answered at once, followed while it runs, and kept with its result', async () => {
  const fila = nova();
  const { id, estado, reutilizada } = fila.iniciar(nome('Maria da Silva', { dias: 800, tribunais: ['tjsp'] }));
  expect([estado, reutilizada]).toEqual(['executando', false]);
  await proximaVez();
  expect(correndo[0]!.pedido).toMatchObject({ tipo: 'auto', tribunais: ['TJSP'], aprofundar: true, forcar: false });
  // 800 days is outside the range of 1 to 730, so the limit is dropped, not cut to 730.
  expect(correndo[0]!.pedido.dias).toBeUndefined();
  expect(fila.situacao(id)).toMatchObject({
    estado: 'executando',
    parcial: false,
    itens: [],
    primeiroResultadoMs: null,
  });

  agora += 700;
  const parcial = { tipo: 'nome', fontes: [], itens: [], processos: [{ numero: '1' }] } as unknown as ProgressoPesquisa;
  correndo[0]!.opcoes.aoProgredir?.(parcial);
  expect(fila.situacao(id)).toMatchObject({ parcial: true, primeiroResultadoMs: 700, processos: [{ numero: '1' }] });

  // A callback that fails must not cost the page its result: the job below still ends as
  // concluida, with an empty erro.
  aoConcluir.mockRejectedValue(new Error('disco cheio'));
  correndo[0]!.terminar({ cobertura: 'limitada' });
  await proximaVez();
  expect(fila.situacao(id)).toMatchObject({ estado: 'concluida', parcial: false, cobertura: 'limitada', erro: '' });
  expect(aoConcluir).toHaveBeenCalledOnce();

  // The job ended at 700 ms and lives 600,000 ms from its end, not from its start. One millisecond
  // more drops it; at exactly ten minutes it would still be kept.
  agora += 10 * MINUTO + 1;
  expect(() => fila.situacao(id)).toThrow('Esta pesquisa não está mais guardada. Pesquise de novo.');
  expect(() => fila.situacao(id.slice(1))).toThrow('Identificador de consulta inválido.');
});

test('whoever asks for the same joins it; a finished search serves for a minute, unless something failed', async () => {
  const fila = nova();
  const pedir = (mais = {}) => fila.iniciar(nome('Maria da Silva', mais));
  const { id } = pedir();
  await proximaVez();
  // Even a forced search joins one that still runs: forcar only rules out finished results.
  expect(pedir({ forcar: true })).toEqual({ id, estado: 'executando', reutilizada: true });
  for (const outra of [{ dias: 30 }, { aprofundar: false }, { tribunais: ['TJSP'] }]) {
    expect(pedir(outra).reutilizada).toBe(false);
  }
  correndo[0]!.terminar();
  await proximaVez();
  agora += 30_000;
  expect(pedir().id).toBe(id);
  // Now 61 seconds have passed since the end, beyond the 60 in which a finished search is reused.
  agora += 31_000;
  const { id: segunda } = pedir();
  expect(segunda).not.toBe(id);
  await proximaVez();
  // The job itself ends as concluida, but one source in falha is enough to bar its reuse.
  correndo.at(-1)!.terminar({ fontes: [{ estado: 'falha' }] });
  await proximaVez();
  expect(pedir().id).not.toBe(segunda);
});

test('a few searches run at once, the others wait their turn, and a full queue says so', async () => {
  const fila = nova({ concorrencia: 2, maxJobs: 3 });
  const [primeira, , terceira] = ['Ana Souza', 'Bia Souza', 'Caio Souza'].map((valor) => fila.iniciar(nome(valor)));
  expect(terceira?.estado).toBe('aguardando');
  expect(() => fila.iniciar(nome('Davi Souza'))).toThrow('Há pesquisas demais em andamento.');
  await proximaVez();
  correndo[0]!.falhar(new Error('x'.repeat(300)));
  // Two waits are needed: the failure hands its slot to Caio only after the first wait is queued,
  // and his search then takes a turn of its own to start.
  await proximaVez();
  await proximaVez();
  expect(fila.situacao(primeira!.id)).toMatchObject({ estado: 'erro', erro: 'x'.repeat(180) });
  expect(correndo.map(({ pedido }) => pedido.valor)).toEqual(['Ana Souza', 'Bia Souza', 'Caio Souza']);
});

test('a new search takes the place of the one that its page has given up, or of the oldest that has ended', async () => {
  const fila = nova({ concorrencia: 1, maxJobs: 3 });
  const pedir = (valor: string, substitui?: string) => fila.iniciar(nome(valor, { substitui }));
  const lenta = pedir('Ana Souza');
  const seguinte = pedir('Bia Souza');
  expect(fila.situacao(seguinte.id).naFrente).toBe(1);
  expect(fila.situacao(pedir('Caio Souza', seguinte.id).id)).toMatchObject({ estado: 'aguardando', naFrente: 1 });
  expect(() => fila.situacao(seguinte.id)).toThrow('não está mais guardada');
  // Giving up Ana frees the only slot although her search runs on, and Caio, who asked before
  // Davi, gets it. Her later end must not free the slot a second time.
  const davi = pedir('Davi Souza', lenta.id);
  await proximaVez();
  expect(correndo.map(({ pedido }) => pedido.valor)).toEqual(['Ana Souza', 'Caio Souza']);
  for (const { terminar } of correndo) terminar();
  await proximaVez();
  await proximaVez();
  expect(correndo.at(-1)!.pedido.valor).toBe('Davi Souza');
  expect(fila.situacao(lenta.id).estado).toBe('concluida');
  // Three jobs are kept, the maximum: Ana and Caio have ended, Davi runs. Ana is the oldest that
  // has ended, so she makes room.
  const eva = pedir('Eva Souza');
  expect(() => fila.situacao(lenta.id)).toThrow('não está mais guardada');
  // Who changes to a search that waits already sets it going.
  pedir('Eva Souza', davi.id);
  expect(fila.situacao(eva.id).estado).toBe('executando');
});

test('after a sign-out nothing of a search is answered or kept, and later ones still run', async () => {
  const fila = nova({ concorrencia: 1 });
  const { id } = fila.iniciar(nome('Ana Souza'));
  await proximaVez();
  fila.limparSessao();
  // Bia has to wait, because Ana's forgotten search holds the only slot until it ends.
  fila.iniciar(nome('Bia Souza'));
  correndo[0]!.terminar();
  await proximaVez();
  await proximaVez();
  expect(aoConcluir).not.toHaveBeenCalled();
  expect(() => fila.situacao(id)).toThrow('Esta pesquisa não está mais guardada. Pesquise de novo.');
  expect(correndo).toHaveLength(2);
});

test.each([
  [{ tipo: 'CPF', valor: '12345678909' }, 'Esta pesquisa não existe.'],
  [{ tipo: 'cpf', valor: '12345678909' }, 'Marque um tribunal: só eles pesquisam por CPF.'],
  [{ tipo: 'oab', valor: '123456/RJ', consultarDatajud: true }, 'O DataJud só pesquisa pelo número CNJ.'],
  [{ tipo: 'cnj', valor: CNJ, consultarDatajud: true }, 'O DataJud está desligado'],
  [{ tipo: 'auto', valor: 'Maria' }, 'Informe o nome completo'],
])('%o is refused', (pedido, recusa) => {
  // Only the cnj request gets as far as this hook; the oab one is refused just before it, with
  // another message.
  const exigirDatajud = () => {
    throw new Error('O DataJud está desligado');
  };
  expect(() => nova({ exigirDatajud }).iniciar(pedido as PedidoPesquisa)).toThrow(recusa);
});

test('a CPF typed into the free field is accepted, and a registration typed as a name is searched as one', async () => {
  const fila = nova();
  // The type stays 'auto', so the rule that a cpf search needs a court marked doesn't apply, and
  // the text goes on as typed.
  fila.iniciar(nome('123.456.789-09'));
  fila.iniciar({ tipo: 'nome', valor: 'OAB 123456/RJ' });
  await proximaVez();
  expect(correndo.map(({ pedido }) => [pedido.tipo, pedido.valor])).toEqual([
    ['auto', '123.456.789-09'],
    ['oab', '123456/RJ'],
  ]);
});

test('the coverage table says whether the court statistics are switched on', () => {
  // Index 7 is the DataJud row, so the order of linhas is part of what this checks.
  const linha = (datajudLaboratorio: boolean) => obter({ datajudLaboratorio }).linhas[7]?.situacao;
  expect([linha(true), linha(false)]).toEqual(['Ativo', 'Desligado']);
});
