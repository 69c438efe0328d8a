/*
 * Checks how `errosPorTribunal` turns the states of many sources into one entry for each court.
 * The cases cover merging, the separate entry for a partial failure, the choice of the sentence
 * shown and when a login is offered. Sentences are compared word for word, so a change of wording
 * there must be made here too.
 */
import { expect, test } from 'vitest';
import type { MotivoDaFonte } from '../../../shared/research/motivos.js';
import type { EstadoFonte } from '../../../shared/research/pesquisa.js';
import { errosPorTribunal } from './resultado-falhas.js';

/**
 * Both have exactly 20 digits, since numbers of another shape are not collected.
 */
const NUMEROS = ['50000015120248260100', '00012347220248190001'];
/**
 * A failure of TJSP with no reason, number or address; each test adds only what it is about.
 */
const falha = (mais: Partial<EstadoFonte> = {}): EstadoFonte => ({
  nome: 'Tribunal',
  estado: 'falha',
  tribunal: 'TJSP',
  ...mais,
});

test('a court that failed several times is one entry, with its first reason and all that helps to go on', () => {
  const busca = { sigla: 'TJSP', tipo: 'nome' as const, valor: 'Maria da Silva' };
  // The first failure sets the reason, the second brings the address and the third the search to
  // repeat. The second number comes twice and is kept once. The last two add nothing: one names no
  // court, the other didn't fail.
  const erros = errosPorTribunal([
    falha({ motivo: 'verificacao', numero: NUMEROS[0] }),
    falha({ motivo: 'prazo', numero: NUMEROS[1], url: 'https://tjsp.example/' }),
    falha({ numero: NUMEROS[1], busca }),
    falha({ tribunal: undefined }),
    falha({ estado: 'consultada', tribunal: 'TJRJ' }),
  ]);
  const motivo = 'o site pediu verificação (CAPTCHA). Abra o site, resolva e pesquise de novo.';
  expect(erros).toEqual([
    { tribunal: 'TJSP', url: 'https://tjsp.example/', motivo, numeros: NUMEROS, busca, comAcesso: false },
  ]);
});

test('a part of the court that is missing is told, whatever else failed there', () => {
  const busca = { sigla: 'TJSP', tipo: 'nome' as const, valor: 'Maria da Silva' };
  // The partial failure is filed under a key of its own, so the timeout doesn't swallow it. It has
  // no reason, hence the general sentence after the prefix, and no number, hence the empty list.
  const erros = errosPorTribunal([falha({ motivo: 'prazo', numero: NUMEROS[0] }), falha({ emParte: true, busca })]);
  expect(erros.map(({ motivo, numeros }) => [motivo, numeros])).toEqual([
    ['o site não respondeu a tempo.', [NUMEROS[0]]],
    ['parte da consulta ficou sem resposta: o site não respondeu ou não confirmou os dados.', []],
  ]);
});

test('a court that refuses in its own words is told in them', () => {
  // With the reason `recusada` the source's own `erro` is taken instead of a sentence from the
  // table.
  const erro = 'O TJSP respondeu: “O valor informado é inválido.”';
  expect(errosPorTribunal([falha({ motivo: 'recusada', erro })])).toMatchObject([{ motivo: erro }]);
});

test.each<[MotivoDaFonte | undefined, string]>([
  ['nao_encontrado', 'o tribunal não encontrou este processo na consulta pública.'],
  ['segredo', 'processo em segredo de justiça; consulte com o seu acesso.'],
  [undefined, 'o site não respondeu ou não confirmou os dados.'],
])('%s is told as "%s"', (motivo, frase) => expect(errosPorTribunal([falha({ motivo })])[0]?.motivo).toBe(frase));

test('a login helps where one lawsuit was asked for, not where a person was', () => {
  const comAcesso = (mais: Partial<EstadoFonte>) =>
    errosPorTribunal([falha({ motivo: 'login', ...mais })])[0]?.comAcesso;
  // The reason is `login` both times; only the presence of a number makes the difference.
  expect([comAcesso({ numero: NUMEROS[0] }), comAcesso({})]).toEqual([true, false]);
});
