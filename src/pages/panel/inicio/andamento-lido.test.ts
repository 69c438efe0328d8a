/*
 * Checks how two readings of the lawsuits' progress are compared, and what a single reading puts
 * together. Browser globals are replaced first, because the state module reads storage and listens
 * on `window` as soon as it loads. For that reason each test imports the modules inside its own
 * body, while the import at the top brings in a type only and runs nothing. The second test also
 * fills `estado.dados` and stands in for the `vestorin` calls, since a reading draws on both.
 */
import { expect, test, vi } from 'vitest';
import type { Andamento } from './andamento-lido.js';

const guarda = { getItem: () => null, setItem: () => undefined };
vi.stubGlobal('localStorage', guarda);
vi.stubGlobal('sessionStorage', guarda);
vi.stubGlobal('location', { search: '' });
vi.stubGlobal('window', { addEventListener: () => undefined });

/**
 * Builds just the fields that a comparison looks at: 12 news in the bank, 30 publications.
 * `campos` replaces whole fields, so a new `banco` isn't merged with this one.
 */
const lido = (campos: object) =>
  ({ banco: { novidades: 12 }, pendentes: [], naoLidos: 30, publicacoes: 30, ...campos }) as never as Andamento;

test('what was there before a reading failed is no news after it', async () => {
  const { chegou } = await import('./andamento-lido.js');
  const falha = new Error('O arquivo está em uso.');
  // Without the checks for a failed reading, publications going from 0 to 30 would be told as 30
  // new alerts.
  expect(chegou(lido({ banco: falha, naoLidos: falha, publicacoes: 0 }), lido({}))).toBe('');
  // News go from 11 to 12 and publications from 28 to 30, hence 1 and 2 in the sentence.
  const antes = lido({ banco: { novidades: 11 }, publicacoes: 28 });
  expect(chegou(antes, lido({}))).toMatch(/^1 nova movimentação registrada.*2 novos alertas/);
});

test('lawsuits with news go first, each with what is new in it, however old its day', async () => {
  const { lerAndamento } = await import('./andamento-lido.js');
  const { estado } = await import('../estado.js');
  const movimento = (data: string, nome: string) => ({ data, nome });
  const processo = (numero: string, ultimoMovimento: object, mais = {}) =>
    ({ numero, ultimoMovimento, ultimaPublicacao: '', novidades: 0, ...mais }) as never;
  const alvara = movimento('2026-05-04', 'Mandado de Levantamento Expedido');
  // Its own last movement is of December, but the new one of May must be shown. Lawsuit 1 moved
  // later than both and still comes second, having no news.
  const comNova = processo('2', movimento('2026-12-01', 'Juntada'), { novidades: 1, movimentoNovo: alvara });
  const haDias = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString();
  // Of the second one a lawyer's registration has told before.
  const novos = ['00000013920248260100', '00000022420248260100'];
  estado.dados = {
    processos: novos.map((numero, n) => ({ numero, numeroInterno: 3 + n, cliente: 'Marta Oliveira' })),
  } as never;
  const data = haDias(2).slice(0, 10);
  const publicados = novos.map((numero) => processo(numero, movimento('', ''), { publicadoSemAviso: data }));
  // Answers only when asked about the second number, with an alert of the very day of its
  // publication. That lawsuit must therefore drop out of `publicadosAntes`, leaving only internal
  // number 3.
  const alertasListar = async ({ numeros }: { numeros?: string[] }) =>
    numeros?.includes(novos[1]!) ? [{ processo: novos[1], data, lido: true }] : [];
  const bancoListar = async (filtro: { apenasNovidades?: true; publicadosAntes?: true }) =>
    filtro.publicadosAntes
      ? publicados
      : [comNova, ...(filtro.apenasNovidades ? [] : [processo('1', movimento('2026-12-30', 'Sentença'))])];
  const vazias = ['bancoEstatisticas', 'conferencia', 'listarMonitoramentoOficial', 'listarAcompanhamentos'];
  const painelCentral = async () => ({ eventos: [] });
  vi.stubGlobal('vestorin', {
    ...Object.fromEntries(vazias.map((pedido) => [pedido, async () => []])),
    ...{ alertasListar, bancoListar, painelCentral },
  });
  vi.stubGlobal('document', { getElementById: () => null });
  expect(await lerAndamento()).toMatchObject({
    recentes: [
      { numero: '2', ultimo: { nome: 'Mandado de Levantamento Expedido' } },
      { numero: '1', ultimo: { nome: 'Sentença' } },
    ],
    publicadosAntes: [{ processo: '000003 · Marta Oliveira' }],
  });
});
