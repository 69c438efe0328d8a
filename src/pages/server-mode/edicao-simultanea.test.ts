/*
 * Plays two people saving one record through `acompanharColegas`: the first save is refused with
 * the colleague's values, the second goes through.
 */
import { expect, test, vi } from 'vitest';
import { acompanharColegas } from './edicao-simultanea.js';

test('what a colleague has saved in the same fields is told as the form shows it, once', async () => {
  const campos = [
    { chave: 'situacao', rotulo: 'Situação', opcoes: () => [['concluído', 'Concluído']] as const },
    { chave: 'vencimento', rotulo: 'Prazo' },
  ];
  const ler = vi.fn(async () => ({ situacao: 'concluído', vencimento: '2027-01-05' }));
  // Only `abrir` gets this older reading; both calls of `juntar` get the later one.
  ler.mockResolvedValueOnce({ situacao: 'ativo', vencimento: '2027-01-04' });
  const { abrir, juntar } = acompanharColegas(campos, ler);
  await abrir();
  const escritos = { situacao: 'em andamento', vencimento: '2027-01-06' };
  await expect(juntar(escritos, escritos)).rejects.toThrow('gravou: Situação “Concluído”, Prazo “05/01/2027”.');
  // The refusal has made the later reading the known one, so nothing is disputed now.
  expect(await juntar(escritos, escritos)).toEqual(escritos);
});
