/*
 * Checks how conferir counts answers and failures by source, and which follow-ups aConferir still
 * asks for. Small builders make records that are in order by default, so each case states just
 * what differs.
 */
import { expect, test } from 'vitest';
import type { AcompanhamentoDjen } from '../../shared/consultation/monitoramento.js';
import type { ProcessoDoBanco } from '../../shared/research/banco-processos.js';
import { aConferir, conferir } from './conferencia.js';

const AGORA = Date.parse('2027-01-15T15:00:00Z');
/**
 * Three hours before AGORA, while ANTES is five days before. An answer of ANTES under an update of
 * HOJE is more than an hour apart, so respostaDe takes it as asked in vain.
 */
const HOJE = '2027-01-15T12:00:00.000Z';
const ANTES = '2027-01-10T12:00:00.000Z';

const processo = (numero: string, mais: Partial<ProcessoDoBanco> = {}) =>
  ({
    numero,
    monitorado: true,
    carteira: false,
    ultimaConsulta: HOJE,
    ultimaFalha: '',
    tribunalEm: HOJE,
    diarioEm: HOJE,
    verificacao: null,
    ...mais,
  }) as ProcessoDoBanco;
/**
 * Without tentadoEm no attempt is later than the answer, so such a follow-up doesn't count as
 * failed.
 */
const alvo = (tipo: AcompanhamentoDjen['tipo'], valor: string, ultimaConsultaEm: string | null) =>
  ({ tipo, valor, ultimaConsultaEm }) as AcompanhamentoDjen;

test('each is counted once and where it belongs: by its sources, its court and the gazette', () => {
  const conferencia = conferir(
    {
      processos: [
        processo('1', { tribunalEm: ANTES }),
        processo('2', { tribunalEm: '', verificacao: { tipo: 'verificacao', motivo: '', em: '' } }),
        processo('3', { monitorado: false, carteira: true, diarioEm: '' }),
        // Its appeal was read nowhere.
        processo('4', { verificacao: { tipo: 'manual', motivo: '', emParte: true, em: '' } }),
        // Mistyped: nobody can answer for it.
        processo('00000014020248260100', { ultimaConsulta: '', diarioEm: '', ultimaFalha: 'Sem resposta' }),
      ],
      // The first lawsuit is read by its update: its follow-up of earlier days counts no more.
      acompanhamentos: [alvo('cnj', '1', ANTES), alvo('cnj', '9', ANTES), alvo('oab', '123/SP', null)],
      falha: '',
    },
    AGORA,
  );
  // The mistyped number drops out, which leaves four lawsuits. The courts count three, as '2'
  // awaits a verification; '1' was answered too early and '4' in part. The gazette counts the four
  // and follow-up '9', and is silent on '9' and '3'.
  expect(conferencia).toMatchObject({
    processos: { total: 4, hoje: 4, calados: 0 },
    tribunais: { total: 3, calados: 2, desde: ANTES },
    // Not asked for yet.
    oabs: { total: 1, calados: 1, falharam: 0, desde: '' },
    // The last lawsuit's update got no answer of the gazette.
    djen: { total: 5, calados: 2, falharam: 1, desde: '' },
    publicacoes: { total: 1, calados: 1, falharam: 1, desde: '' },
  });
});

test('after a weekend nobody has failed: each waits to be asked, until one is asked in vain', () => {
  const antes = { ultimaConsulta: ANTES, diarioEm: ANTES, tribunalEm: ANTES };
  const daCasa = { ...antes, monitorado: false, carteira: true };
  const acompanhamentos = [
    { ...alvo('oab', '1/SP', ANTES), tentadoEm: ANTES },
    { ...alvo('oab', '2/SP', ANTES), tentadoEm: HOJE },
  ];
  const processos = [processo('1', antes), processo('2', daCasa), processo('3', { ...daCasa, ultimaFalha: 'Mudo' })];
  // No lawsuit was read today, so the courts have none to count. '3' fails by its ultimaFalha, and
  // '2/SP' because its attempt is later than its answer.
  expect(conferir({ processos, acompanhamentos, falha: '' }, AGORA)).toMatchObject({
    processos: { total: 3, hoje: 0, calados: 3, falharam: 1, desde: ANTES },
    tribunais: { total: 0 },
    oabs: { calados: 2, falharam: 1 },
    djen: { total: 3, calados: 3, falharam: 1 },
    publicacoes: { total: 2, calados: 2, falharam: 1 },
  });
});

test("a lawsuit's follow-up of an earlier version is asked once more, until it has answered", () => {
  const antigo = alvo('cnj', '1', ANTES);
  // The bank holds lawsuit '1', so its follow-up is kept just until tentadoEm equals
  // ultimaConsultaEm: no attempt gives 1, an unanswered one 1, an answered one 0.
  const quais = (mais: Partial<AcompanhamentoDjen>) => aConferir([{ ...antigo, ...mais }], [processo('1')]).length;
  expect([quais({}), quais({ tentadoEm: HOJE }), quais({ tentadoEm: HOJE, ultimaConsultaEm: HOJE })]).toEqual([
    1, 1, 0,
  ]);
});
