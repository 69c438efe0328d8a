import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { MudancaProcesso } from '../../shared/research/banco-processos.js';
import * as caixa from './alertas-djen.js';
import { criarAlertasDeProcessos } from './alertas-processos.js';

const NUMERO = '10000011120248260100';

const mudanca = (dados: Partial<MudancaProcesso> = {}): MudancaProcesso => ({
  numero: NUMERO,
  numeroFormatado: '1000001-11.2024.8.26.0100',
  tribunal: 'TJSP',
  classe: 'Procedimento Comum',
  novas: [{ id: 'm1', data: '2027-01-10T12:00:00Z', nome: 'Sentença' }],
  situacaoAntes: 'Em andamento',
  situacaoDepois: '',
  ...dados,
});

function criar(pasta = novaPasta()) {
  const avisar = vi.fn();
  return { pasta, avisar, ...criarAlertasDeProcessos({ pasta, avisar }) };
}

test('a change is told once, by the box and by the desktop', () => {
  const { pasta, avisar, alertarMudancas } = criar();
  alertarMudancas([mudanca()], { origem: 'atualizacao' });
  alertarMudancas([mudanca()], { origem: 'atualizacao' });
  expect(caixa.ler(pasta)).toMatchObject([
    {
      acompanhamentoId: 'processos-monitorados',
      origem: 'Processo monitorado',
      processo: '1000001-11.2024.8.26.0100',
      tipo: 'Nova movimentação: Sentença',
      orgao: 'TJSP · Procedimento Comum',
      data: '2027-01-10',
    },
  ]);
  expect(avisar.mock.calls).toEqual([['1000001-11.2024.8.26.0100: Sentença']]);
});

test.each(['pesquisa', 'assistida', 'busca-tribunal', 'refresh'] as const)('%s makes no alert', (origem) => {
  const { pasta, avisar, alertarMudancas } = criar();
  alertarMudancas([mudanca()], { origem });
  expect(caixa.ler(pasta)).toEqual([]);
  expect(avisar).not.toHaveBeenCalled();
});

test('every movement has its alert, after that of a new situation', () => {
  const { pasta, avisar, alertarMudancas } = criar();
  const novas = Array.from({ length: 7 }, (_, indice) => ({ id: '', data: `2027-01-0${indice + 1}`, nome: 'Petição' }));
  alertarMudancas([mudanca({ novas, situacaoDepois: 'Suspenso' }), mudanca({ numero: '2' })], {
    origem: 'atualizacao',
  });
  const tipos = caixa.ler(pasta).map(({ tipo }) => tipo);
  expect(tipos).toHaveLength(9);
  expect(tipos.slice(0, 2)).toEqual(['Situação mudou: Em andamento → Suspenso', 'Nova movimentação: Petição']);
  expect(avisar.mock.calls).toEqual([['2 processos monitorados com novidade.']]);
});

test('a situation that comes back with another movement is news again', () => {
  const { pasta, alertarMudancas } = criar();
  const suspensa = (id: string) =>
    mudanca({ situacaoDepois: 'Suspenso', novas: [{ id, data: '2027-01-10', nome: 'Suspensão' }] });
  for (const id of ['a', 'b', 'b']) alertarMudancas([suspensa(id)], { origem: 'atualizacao' });
  expect(caixa.ler(pasta).filter(({ tipo }) => tipo.startsWith('Situação'))).toHaveLength(2);
});

test('what a damaged box could not take is told once it is mended, also after a restart', () => {
  const aviso = vi.spyOn(console, 'warn').mockReturnValue();
  const { pasta, avisar, alertarMudancas, contarAdiados } = criar();
  const arquivo = join(pasta, 'alertas-djen.json');
  writeFileSync(arquivo, '[');
  alertarMudancas([mudanca()], { origem: 'atualizacao' });
  expect(() => contarAdiados()).toThrow('Arquivo danificado');
  expect(avisar).not.toHaveBeenCalled();
  expect(aviso).toHaveBeenCalledOnce();

  rmSync(arquivo);
  const reaberto = criar(pasta);
  reaberto.contarAdiados();
  reaberto.contarAdiados();
  expect(caixa.ler(pasta)).toHaveLength(1);
  expect(reaberto.avisar).toHaveBeenCalledOnce();
  criar(pasta).contarAdiados();
  expect(caixa.ler(pasta)).toHaveLength(1);
});
