import { expect, test } from 'vitest';
import type { EstadoFonte } from '../../../shared/research/pesquisa.js';
import { errosPorTribunal } from './resultado-falhas.js';

const NUMEROS = ['50000015120248260100', '00012347220248190001'];
const falha = (detalhe: string, mais: Partial<EstadoFonte> = {}): EstadoFonte => ({
  nome: 'Tribunal',
  estado: 'falha',
  tribunal: 'TJSP',
  detalhe,
  ...mais,
});

test('a court that failed several times is one entry, with its first reason and all that helps to go on', () => {
  const busca = { sigla: 'TJSP', tipo: 'nome', valor: 'Maria da Silva' };
  const erros = errosPorTribunal([
    falha('O site pediu verificação (CAPTCHA).', { numero: NUMEROS[0] }),
    falha('O site do tribunal não respondeu a tempo.', { numero: NUMEROS[1], url: 'https://tjsp.example/' }),
    falha('', { numero: NUMEROS[1], busca }),
    falha('fora do ar', { tribunal: undefined }),
    falha('', { estado: 'consultada', tribunal: 'TJRJ' }),
  ]);
  const motivo = 'o site pediu verificação (CAPTCHA). Abra o site, resolva e pesquise de novo.';
  expect(erros).toEqual([{ tribunal: 'TJSP', url: 'https://tjsp.example/', motivo, numeros: NUMEROS, busca }]);
});

test.each([
  ['Digite a senha do processo', 'o site pediu login.'],
  ['Processo em segredo de justiça', 'processo em segredo de justiça; consulte com o seu acesso.'],
  ['O tribunal demorou demais', 'o site não respondeu a tempo.'],
  ['HTTP 500', 'o site não respondeu ou não confirmou os dados.'],
])('"%s" is told as "%s"', (detalhe, motivo) => expect(errosPorTribunal([falha(detalhe)])[0]?.motivo).toBe(motivo));
