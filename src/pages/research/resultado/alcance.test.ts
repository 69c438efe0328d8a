/*
 * Pins the exact Portuguese sentences that tell how complete a result is, and two rules of the
 * neighbouring cards: which parties are named first and when the bank's copy is listed. The cases
 * pass small literal objects to the functions and compare what comes back, so a changed word,
 * comma or thousands separator fails here.
 */
import { expect, test } from 'vitest';
import type { EstadoFonte, ItemPesquisa, ListaParcial } from '../../../shared/research/pesquisa.js';
import { listasParciais, naoLidos, semAchados } from './alcance.js';
import { instanciasDe } from './resultado-detalhes.js';
import { partesEmOrdem } from './resultado-processos.js';

test('what is missing of each list is told on one line', () => {
  const publicacoes: ListaParcial = { de: 'publicações', lidos: 200, total: 10_000, ouMais: true };
  const processos: ListaParcial = { de: 'processos', lidos: 25, total: 130 };
  // The empty source between the two has a whole list and must leave no stray semicolon. Only a
  // total marked ouMais gets "mais de".
  expect(listasParciais([{ parcial: publicacoes }, {}, { parcial: processos, tribunal: 'TJAL' }])).toBe(
    'Lista parcial: 200 de mais de 10.000 publicações; 25 de 130 processos no TJAL.',
  );
  expect(listasParciais([{ parcial: { de: 'processos', lidos: 30 }, tribunal: 'TRF3' }])).toBe(
    'Lista parcial: 30 processos no TRF3, e há mais.',
  );
  expect(listasParciais([{}])).toBe('');
});

test('what their courts have elsewhere is told, of many lawsuits together', () => {
  const falta = { tipo: 'manual', motivo: 'Só o 1º grau foi lido.' };
  // Both sources share one motive, which is what lets them fold into a single line counted as 2.
  const fontes: EstadoFonte[] = [1, 2].map((numero) => ({ nome: `Tribunal ${numero}`, estado: 'consultada', falta }));
  expect(naoLidos({ tipo: 'cnj', fontes: fontes.slice(1) })).toEqual(['Só o 1º grau foi lido.']);
  expect(naoLidos({ tipo: 'oab', fontes })).toEqual(['2 processos: só o 1º grau foi lido.']);
});

// Rows also fix the precedence of the answers: the first has both a cut list and deOutros, and the
// cut list wins.
test.each<[Partial<EstadoFonte>, string]>([
  [
    { parcial: { de: 'publicações', lidos: 200, total: 10_000, ouMais: true }, deOutros: 200 },
    'Nada encontrado nas 200 publicações mais recentes, de mais de 10.000.',
  ],
  [{ parcial: { de: 'publicações', lidos: 200 } }, 'Nada encontrado nas 200 publicações mais recentes; há mais.'],
  [{ estado: 'falha' }, 'Nada encontrado, mas nem todas as fontes responderam: veja o aviso acima.'],
  [
    { estado: 'não habilitada', detalhe: 'O DataJud está desligado neste servidor.' },
    'Nada encontrado nas outras fontes. O DataJud está desligado neste servidor.',
  ],
  [
    { deOutros: 3 },
    'Nada encontrado: 3 publicações lidas são de outros nomes. Processos sigilosos ou muito recentes podem não aparecer.',
  ],
  [{}, 'Nada encontrado. Processos sigilosos ou muito recentes podem não aparecer.'],
])('with %j: "%s"', (fonte, frase) => {
  // The row is spread last so that its estado can replace "consultada".
  const fontes: EstadoFonte[] = [{ nome: 'DJEN/CNJ', estado: 'consultada', ...fonte }];
  // With status filled in, the failure sentence can only come from the state of the source.
  expect(semAchados({ parcial: false, status: 'parcial', fontes })).toBe(frase);
});

test('the parties who bear the name that was looked for come first', () => {
  const partes = ['Banco Um S.A.', 'Ana Lima', 'Caixa Dois', 'José Ramos Filho'];
  // Three names are written and the fourth is counted. A longer name that contains the one sought
  // still matches, and the others keep their order.
  expect(partesEmOrdem(partes, 'José Ramos')).toBe('José Ramos Filho; Banco Um S.A.; Ana Lima e mais 1');
  expect(partesEmOrdem([], 'José Ramos')).toBe('');
});

test("the bank's copy is shown where it knows more than the sources that answered", () => {
  const item = (fonte: string, nomes: readonly string[], mais: Partial<ItemPesquisa> = {}): ItemPesquisa => ({
    tipo: 'processo',
    fonte,
    movimentos: nomes.map((nome) => ({ data: '2026-11-03', nome })),
    ...mais,
  });
  const copia = item('Banco', ['Citação'], { doBanco: true, partes: ['Ana'] });
  const fontesDe = (...itens: ItemPesquisa[]) => instanciasDe(itens).map(({ fonte }) => fonte);
  expect(fontesDe(copia)).toEqual(['Banco']);
  // CNJ lacks "Citação", so the copy stays, but after the live source even though it was given
  // first.
  expect(fontesDe(copia, item('CNJ', ['Distribuição']))).toEqual(['CNJ', 'Banco']);
  // Here CNJ has every movement of the copy, which disappears and leaves its partes behind. The
  // match also checks the array's length, so a second entry would fail.
  expect(instanciasDe([copia, item('CNJ', ['Distribuição', 'Citação'])])).toMatchObject([
    { fonte: 'CNJ', partes: ['Ana'] },
  ]);
});
