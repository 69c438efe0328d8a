/*
 * Checks how later readings at the courts are merged into a finished search, and two helpers of
 * the search screen. The first test lays one reread lawsuit and one repeated search over a summary
 * and checks the lawsuits, items and sources of comLidos. The two tables check which texts call
 * for a search at chosen courts and how court names are shortened.
 */
import { expect, test } from 'vitest';
import type { ItemPesquisa, ProcessoConsolidado, ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { nomeCurto, precisaTribunal } from '../busca/tipo-de-busca.js';
import { comLidos } from './juntar-leituras.js';

/**
 * The cast lets a fixture name only the fields that its test compares.
 */
const processo = (numero: string, mais: Partial<ProcessoConsolidado> = {}) =>
  ({ numero, classe: 'Cobrança', publicacoes: 0, ...mais }) as ProcessoConsolidado;
const item = (numero: string, mais: Partial<ItemPesquisa> = {}): ItemPesquisa => ({
  tipo: 'processo',
  fonte: 'TJ',
  numero,
  ...mais,
});

test('what was read at the courts stands first, keeps its publications, and of its failure only what the list lacks', () => {
  // Lawsuit 2 stands last and has publications, so the test can show that it moves to the front
  // and keeps them. The three failures differ in what could settle them: a number, a repeated
  // search, or nothing.
  const resumo = {
    processos: [processo('1'), processo('2', { publicacoes: 3, ultimaPublicacao: '2026-03-01' })],
    itens: [item('2', { oficial: true }), item('2'), item('1', { oficial: true })],
    fontes: [
      { nome: 'a', estado: 'falha', numero: '2' },
      { nome: 'b', estado: 'falha', busca: { sigla: 'TJSP', tipo: 'nome', valor: 'x' } },
      { nome: 'c', estado: 'falha' },
    ],
  } as unknown as ResumoConsulta;
  const falta = { tipo: 'manual', motivo: 'Só o 1º grau foi lido.' };
  const itens = [item('2', { oficial: true, classe: 'Nova' })];
  const lido = { itens, processo: processo('2', { classe: 'Nova' }), falta };
  // Lawsuit 1 is in the summary already, so its class "lista" must not replace "Cobrança"; lawsuit
  // 3 is new and must be added.
  const refeita = { processos: [processo('1', { classe: 'lista' }), processo('3')], inteira: true };
  const parcial = { de: 'processos', lidos: 2, total: 40 } as const;
  const junto = comLidos(resumo, {
    lidos: new Map([['2', lido]]),
    refeitas: new Map([['TJSP', { ...refeita, parcial }]]),
  });
  // The reread lawsuit takes its class from the court and its 3 publications from the summary. The
  // others follow in their order, with the new one last.
  expect(junto.processos).toMatchObject([
    { numero: '2', classe: 'Nova', publicacoes: 3, ultimaPublicacao: '2026-03-01' },
    { numero: '1', classe: 'Cobrança' },
    { numero: '3' },
  ]);
  // Only the official item of lawsuit 2 gives way to the new reading. Its unofficial item stays,
  // and so does the official item of lawsuit 1, which wasn't reread.
  expect(junto.itens).toEqual([item('2'), item('1', { oficial: true }), ...lido.itens]);
  // Failure a goes because lawsuit 2 was read, and b because the repeated TJSP search was answered
  // in full; c matches neither and stays. The partial list and the missing part are then added as
  // sources.
  expect(junto.fontes).toMatchObject([{ nome: 'c' }, { estado: 'consultada', tribunal: 'TJSP', parcial }, { falta }]);
});

// A lawyer's registration, with or without the prefix, and a lawsuit's number give null. A
// document is recognised even with letters in it, and other words count as a name.
test.each([
  ['OAB 123456/RJ', null],
  ['123456 rj', null],
  ['0001234-72.2024.8.19.0001', null],
  ['123.456.789-09', 'documento'],
  ['12.ABC.345/01DE-35', 'documento'],
  ['Maria da Silva', 'nome'],
])('for "%s" the chosen courts are searched by %s', (texto, tipo) => expect(precisaTribunal(texto)).toBe(tipo));

// The word "Militar" stays in the short name, and a dash is dropped only where it would come
// first.
test.each([
  ['Tribunal de Justiça de São Paulo', 'de São Paulo'],
  ['Tribunal Regional Federal — 3ª Região', '3ª Região'],
  ['Tribunal de Justiça Militar — São Paulo', 'Militar — São Paulo'],
])('%s is listed as %s', (nome, curto) => expect(nomeCurto(nome)).toBe(curto));
