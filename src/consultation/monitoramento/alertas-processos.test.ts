/*
 * Checks how changes in lawsuits and publications become alerts in the box and notices on the
 * desktop. A real box in a test folder takes the news, while a spy stands for the desktop and
 * keeps the text of its notices. A notice follows only from alerts that the box has just created,
 * so most tests send the same news twice or by two roads and compare both sides.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { MudancaProcesso } from '../../shared/research/banco-processos.js';
import * as caixa from './alertas-djen.js';
import { criarAlertas } from './alertas-processos.js';
import { sha256 } from './sha256.js';

/**
 * Digits only, because the changes named in a notice are picked by comparing numero with the
 * digits of the alerts created.
 */
const NUMERO = '10000011120248260100';

/**
 * One movement and no publication. The empty situacaoDepois means that the situation didn't
 * change, so by default one alert comes of it.
 */
const mudanca = (dados: Partial<MudancaProcesso> = {}): MudancaProcesso => ({
  numero: NUMERO,
  numeroFormatado: '1000001-11.2024.8.26.0100',
  tribunal: 'TJSP',
  classe: 'Procedimento Comum',
  novas: [{ id: 'm1', data: '2027-01-10T12:00:00Z', nome: 'Sentença' }],
  publicacoes: [],
  situacaoAntes: 'Em andamento',
  situacaoDepois: '',
  ...dados,
});

const corpos = (avisar: ReturnType<typeof vi.fn>) => avisar.mock.calls.map(([{ corpo }]) => corpo);

function criar(pasta = novaPasta()) {
  const avisar = vi.fn();
  return { pasta, avisar, ...criarAlertas({ pasta, avisar }) };
}

test('a change is told once, by the box and by the desktop', () => {
  const { pasta, avisar, alertarMudancas } = criar();
  alertarMudancas([mudanca()]);
  // The key is built from the lawsuit and the movement's id, here ending in 'm1', so the second
  // call creates nothing and returns before the notice.
  alertarMudancas([mudanca()]);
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
  expect(corpos(avisar)).toEqual(['1000001-11.2024.8.26.0100: Sentença']);
});

test('a publication is told once, whether the lawsuit brought it or the lawyer whom it names', () => {
  const { pasta, avisar, alertarMudancas, alertarPublicacoes } = criar();
  const publicacao = { tipo: 'Intimação', orgao: '1ª Vara', data: '2027-01-10' };
  // The lawsuit's road hashes the gazette's key before storing it, so the lawyer's news must carry
  // the hash already for the two to meet.
  const daOab = { ...publicacao, processo: NUMERO, chave: sha256('hash-1') };
  alertarMudancas([mudanca({ novas: [], publicacoes: [{ ...publicacao, chave: 'hash-1' }] })]);
  // Answers 0 because no alert is created, yet the box is written: the alert had no origin, and
  // gains the lawyer's.
  expect(alertarPublicacoes({ acompanhamentoId: 'a', origem: 'OAB 1/SP', novidades: [daOab] })).toBe(0);
  expect(caixa.ler(pasta)).toMatchObject([{ processo: NUMERO, tipo: 'Intimação', origem: 'OAB 1/SP' }]);
  const outra = { ...daOab, processo: NUMERO.replace('1000001', '1000002'), chave: sha256('hash-2') };
  expect(alertarPublicacoes({ acompanhamentoId: 'a', origem: 'OAB 1/SP', novidades: [daOab, outra] })).toBe(1);
  // The first change is already known, so only the second lawsuit counts and the notice speaks of
  // it alone. Its number appears without punctuation because numeroFormatado is empty.
  alertarMudancas([
    mudanca({ novas: [], publicacoes: [{ ...publicacao, chave: 'hash-1' }] }),
    mudanca({ numero: outra.processo, numeroFormatado: '' }),
  ]);
  expect(corpos(avisar)).toEqual([
    '1000001-11.2024.8.26.0100: Intimação no DJEN',
    '1000002-11.2024.8.26.0100: Intimação (OAB 1/SP)',
    `${outra.processo}: Sentença`,
  ]);
});

test('every movement has its alert, after that of a new situation', () => {
  const { pasta, avisar, alertarMudancas } = criar();
  // Without an id the key falls back to date and name, so the seven different dates keep these
  // equal names apart.
  const novas = Array.from({ length: 7 }, (_, indice) => ({ id: '', data: `2027-01-0${indice + 1}`, nome: 'Petição' }));
  alertarMudancas([mudanca({ novas, situacaoDepois: 'Suspenso' }), mudanca({ numero: '2', numeroFormatado: '' })]);
  const tipos = caixa.ler(pasta).map(({ tipo }) => tipo);
  // Seven movements and one situation from the first lawsuit, plus one movement from the second.
  expect(tipos).toHaveLength(9);
  expect(tipos.slice(0, 2)).toEqual(['Situação mudou: Em andamento → Suspenso', 'Nova movimentação: Petição']);
  expect(corpos(avisar)).toEqual(['2 processos monitorados com novidade.']);
});

test('a situation that comes back with another movement is news again', () => {
  const { pasta, alertarMudancas } = criar();
  const suspensa = (id: string) =>
    mudanca({ situacaoDepois: 'Suspenso', novas: [{ id, data: '2027-01-10', nome: 'Suspensão' }] });
  // The situation's key ends in the id of the first movement: 'a' and 'b' make two alerts, and the
  // second 'b' repeats a known key.
  for (const id of ['a', 'b', 'b']) alertarMudancas([suspensa(id)]);
  expect(caixa.ler(pasta).filter(({ tipo }) => tipo.startsWith('Situação'))).toHaveLength(2);
});

test('what a damaged box cannot take is refused and said, until it takes news again', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { pasta, avisar, falha, alertarMudancas } = criar();
  const arquivo = join(pasta, 'alertas-djen.json');
  writeFileSync(arquivo, '[');
  // The error leaves before the notice is sent, so the desktop never tells what the box didn't
  // keep, and the caller learns that the news must be found again.
  expect(() => alertarMudancas([mudanca()])).toThrow('O arquivo alertas-djen.json está danificado.');
  expect(falha()).toContain('O arquivo alertas-djen.json está danificado.');
  expect(avisar).not.toHaveBeenCalled();
  writeFileSync(arquivo, '[]');
  alertarMudancas([mudanca()]);
  expect(falha()).toBe('');
});

test('every batch that an earlier version put aside is told', () => {
  const { pasta, avisar, contarAdiados } = criar();
  const lotes = ['m1', 'm2'].map((id) => {
    // Leaves publicacoes out, as in the stored batches, so that contarAdiados has to fill in an
    // empty list before they can be mapped.
    const { publicacoes: _semPublicacoes, ...antiga } = mudanca({ novas: [{ id, data: '2027-01-10', nome: 'Ato' }] });
    return { dia: '2027-01-10', mudancas: [antiga] };
  });
  writeFileSync(join(pasta, 'alertas-adiados.json'), JSON.stringify(lotes));
  contarAdiados();
  // The first call removes the file after telling its batches, so this one finds none and returns.
  // Each batch had its own notice, hence two.
  contarAdiados();
  expect(caixa.ler(pasta)).toHaveLength(2);
  expect(avisar).toHaveBeenCalledTimes(2);
  expect(readdirSync(pasta)).toEqual(['alertas-djen.json']);
});
