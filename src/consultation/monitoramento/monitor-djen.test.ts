import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { criarDiario } from '../../../testing/diario-simulado.js';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { COLECOES } from '../../store/colecoes.js';
import { criarAcompanhamentos } from './acompanhamento-local.js';
import * as caixa from './alertas-djen.js';
import { guardado } from './arquivo.js';
import { criarMonitorDjen } from './monitor-djen.js';

const NUMERO = '10000012220248260100';
const SEIS_HORAS = 6 * 3_600_000;

/** An office whose clock the test sets, with the gazette at its side. */
function criar() {
  const pasta = novaPasta();
  const diario = criarDiario();
  let agora = new Date('2027-01-15T12:00:00Z').getTime();
  const relogio = () => new Date(agora);
  const acompanhamentos = criarAcompanhamentos({
    guardados: guardado(pasta, COLECOES.acompanhamentos),
    consultarDjen: diario.consultar,
    agora: relogio,
  });
  const monitor = criarMonitorDjen({
    acompanhamentos,
    registrar: (lote) => caixa.registrar(pasta, lote),
    antes: () => caixa.ler(pasta),
    agora: relogio,
    espacoEntreMs: 0,
  });
  return {
    pasta,
    diario,
    acompanhamentos,
    tick: monitor.tick,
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
  const { pasta, diario, acompanhamentos, tick, passar } = criar();
  diario.publicar({ hash: 'antiga', processo: NUMERO, data: '2027-01-14' });
  acompanhamentos.adicionar({ tipo: 'cnj', valor: '1000001-22.2024.8.26.0100' });
  expect(await tick()).toEqual({ verificados: 1, referencias: 1, novos: 0, falhas: 0, pendentes: 0 });
  expect(acompanhamentos.ler()).toMatchObject([{ estado: 'Referência inicial criada', ultimoResultado: 1 }]);

  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  expect(await tick()).toMatchObject({ verificados: 0 });
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 1, novos: 1 });
  expect(caixa.listar(pasta)).toMatchObject([{ origem: NUMERO, processo: NUMERO, tipo: 'Intimação' }]);
  expect(diario.pedidos).toEqual([`${NUMERO} 2027-01-02 2027-01-15 1`, `${NUMERO} 2027-01-02 2027-01-15 1`]);

  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ verificados: 1, novos: 0 });
  expect(acompanhamentos.ler()).toMatchObject([{ estado: 'Sem novidades nesta verificação', novidades: [] }]);
});

test('no publication is lost to the length of an answer, nor told when it was there from the start', async () => {
  const { pasta, acompanhamentos, tick, passar, publicar } = criar();
  for (const dia of ['2027-01-12', '2027-01-13', '2027-01-14']) publicar(dia, 30);
  publicar('2027-01-15', 50);
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/sp' });
  await tick();

  publicar('2027-01-15', 5);
  publicar('2027-01-16', 95);
  passar(4 * SEIS_HORAS);
  expect(await tick()).toMatchObject({ novos: 100 });
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ novos: 0 });
  expect(caixa.contarNaoLidos(pasta)).toBe(100);
  expect(caixa.ler(pasta)[0]!.origem).toBe('OAB 123/SP');
});

test('an office that was closed for two months hears of everything that came meanwhile', async () => {
  vi.useFakeTimers();
  const { acompanhamentos, tick, passar, publicar } = criar();
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  await tick();
  for (const dia of ['2027-01-16', '2027-02-01', '2027-02-28', '2027-03-15']) publicar(dia, 3);
  passar(60 * 24 * 3_600_000);
  const passada = tick();
  await vi.runAllTimersAsync();
  expect(await passada).toMatchObject({ novos: 12 });
  vi.useRealTimers();
});

test('a silent gazette is a failure, never an absence of news', async () => {
  const { diario, acompanhamentos, tick, passar } = criar();
  acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  const { ultimaConsultaEm } = acompanhamentos.ler()[0]!;
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  diario.falhar('Fonte indisponível (HTTP 503)');
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ falhas: 1, pendentes: 1 });
  expect(acompanhamentos.ler()[0]).toMatchObject({
    estado: 'Falha na última consulta',
    erro: 'Fonte indisponível (HTTP 503)',
    ultimaConsultaEm,
  });
  diario.falhar();
  expect(await tick()).toMatchObject({ novos: 1, falhas: 0, pendentes: 0 });
});

test('follow-ups that keep failing do not hold up the others', async () => {
  const { diario, acompanhamentos, tick } = criar();
  for (let inscricao = 1; inscricao <= 6; inscricao++)
    acompanhamentos.adicionar({ tipo: 'oab', valor: `${inscricao}/SP` });
  diario.falhar('fora do ar');
  await tick();
  await tick();
  expect(new Set(diario.pedidos.map((pedido) => pedido.split(' ')[0])).size).toBe(6);
});

test('news that the alert box cannot take is found again', async () => {
  const { pasta, diario, acompanhamentos, tick, passar } = criar();
  acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  passar(SEIS_HORAS);
  writeFileSync(join(pasta, 'alertas-djen.json'), '[');
  await expect(tick()).rejects.toThrow('Arquivo danificado');
  writeFileSync(join(pasta, 'alertas-djen.json'), '[]');
  expect(await tick()).toMatchObject({ novos: 1 });
});

test('a check by hand makes no alert, and one follow-up is checked once at a time', async () => {
  const { pasta, diario, acompanhamentos, tick, passar } = criar();
  const { id } = acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  const verificacao = acompanhamentos.verificar(id);
  await expect(acompanhamentos.verificar(id)).rejects.toThrow('Esta consulta já está em andamento.');
  expect(await verificacao).toMatchObject({ novidades: [{ processo: NUMERO }], primeiraConsulta: false });
  passar(SEIS_HORAS);
  expect(await tick()).toMatchObject({ novos: 0 });
  expect(caixa.ler(pasta)).toEqual([]);
});

test('a check changes only its own record, and one removed meanwhile stays removed', async () => {
  const { diario, acompanhamentos, tick, passar } = criar();
  const { id } = acompanhamentos.adicionar({ tipo: 'cnj', valor: NUMERO });
  await tick();
  diario.publicar({ hash: 'nova', processo: NUMERO, data: '2027-01-15' });
  passar(SEIS_HORAS);
  const passada = tick();
  acompanhamentos.remover(id);
  acompanhamentos.adicionar({ tipo: 'oab', valor: '123/SP' });
  expect(await passada).toMatchObject({ novos: 0, falhas: 1 });
  expect(acompanhamentos.ler()).toMatchObject([{ tipo: 'oab', estado: 'Nunca verificado' }]);
});

test.each([
  [{ tipo: 'oab', valor: '123/sp' }, 'Essa consulta já está cadastrada para verificação manual.'],
  [{ tipo: 'cpf', valor: '52998224725' }, 'Acompanhamento local disponível apenas para CNJ ou OAB/UF.'],
  [{ tipo: 'oab', valor: '99999/SP' }, 'Limite de acompanhamentos locais atingido.'],
])('refused: %o', (dados, mensagem) => {
  const { acompanhamentos } = criar();
  for (let numero = 100; numero < 200; numero++) acompanhamentos.adicionar({ tipo: 'oab', valor: `${numero}/SP` });
  expect(() => acompanhamentos.adicionar(dados)).toThrow(mensagem);
});
