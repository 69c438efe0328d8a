/*
 * Checks the caps and the usage record of cloud requests against a real file in a new folder. The
 * day is a variable that the control reads through a function, so a test can move time forward
 * even while a request runs. Some tests write the record by hand to start just below a cap, beyond
 * the days kept, or with a broken file.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { criar } from './controle-ia-nuvem.js';

let base: string;
let hoje: string;
beforeEach(() => {
  base = novaPasta();
  hoje = '2027-03-10';
});
const arquivo = () => join(base, 'consumo-ia-nuvem-lab.json');
const lerDias = () => JSON.parse(readFileSync(arquivo(), 'utf8')).dias;
const gravar = (dias: Record<string, number>, versao = 1) => {
  const comTokens = Object.entries(dias).map(([dia, consultas]) => [dia, { consultas, entrada: 0, saida: 0 }]);
  writeFileSync(arquivo(), JSON.stringify({ versao, dias: Object.fromEntries(comTokens) }));
};
/**
 * A new control has no requests on their way, but reads the same file as the one before it.
 */
const controle = () => criar({ base, agora: () => hoje });
const chamar = (input_tokens: unknown = 1, output_tokens: unknown = 1) =>
  Promise.resolve({ texto: 'ok', consumo: { input_tokens, output_tokens } });

test('requests are counted when they succeed, on the day on which they end', async () => {
  const { executar } = controle();
  await expect(executar(() => Promise.reject(new Error('sem crédito')))).rejects.toThrow('sem crédito');
  // The error carried no usage, so not even the file was created.
  expect(() => lerDias()).toThrow('ENOENT');
  // Counts are rounded down and can't be negative: 10.7 becomes 10 and -3 becomes 0.
  await executar(() => chamar(10.7, -3));
  const { texto, controleConsumo } = await executar(() => {
    // The day changes during the call, and the request is recorded under the new one.
    hoje = '2027-03-11';
    return chamar('muitos', 5);
  });
  expect(texto).toBe('ok');
  // The tokens are those of the month, 10 + 0 and 0 + 5, while `consultasHoje` covers the new day
  // alone.
  expect(controleConsumo).toMatchObject({ consultasHoje: 1, consultasMes: 2, tokensEntrada: 10, tokensSaida: 5 });
  expect(lerDias()).toEqual({
    '2027-03-10': { consultas: 1, entrada: 10, saida: 0 },
    '2027-03-11': { consultas: 1, entrada: 0, saida: 5 },
  });
  hoje = '2027-04-01';
  expect(controle().resumo()).toMatchObject({ consultasMes: 0, emAndamento: 0 });
});

test('requests on their way count against both caps', async () => {
  gravar({ '2027-03-10': 14 });
  const { executar } = controle();
  // Not awaited yet: it counts as on its way at once, and 14 + 1 reaches the daily cap of 15.
  const primeira = executar(() => chamar());
  await expect(executar(() => chamar())).rejects.toThrow('O limite diário de consultas à OpenAI foi atingido');
  await primeira;
  // Now the record itself holds 15.
  await expect(executar(() => chamar())).rejects.toThrow('O limite diário de consultas à OpenAI foi atingido');
  // On another day of the same month, so today's count is 0 and only the monthly cap can refuse:
  // 179 + 1 reaches 180.
  gravar({ '2027-03-01': 179 });
  const doMes = controle();
  const ultima = doMes.executar(() => chamar());
  await expect(doMes.executar(() => chamar())).rejects.toThrow('O limite mensal de consultas à OpenAI foi atingido');
  await ultima;
  gravar({ '2027-03-01': 180 });
  await expect(controle().executar(() => chamar())).rejects.toThrow(
    'O limite mensal de consultas à OpenAI foi atingido',
  );
});

test('a broken record refuses every request and stays as it is', async () => {
  gravar({}, 2);
  expect(() => controle().resumo()).toThrow('O arquivo do consumo de IA está danificado');
  // The record is read before the call is made, so a broken one stops the request itself.
  await expect(controle().executar(() => chamar())).rejects.toThrow('O arquivo do consumo de IA está danificado');
  writeFileSync(arquivo(), '{');
  expect(() => controle().resumo()).toThrow('O arquivo consumo-ia-nuvem-lab.json está danificado.');
  expect(readFileSync(arquivo(), 'utf8')).toBe('{');
});

test('of the days before this month, the first written go once there are more than 90', async () => {
  // Month 10 is November, so the 95 days run from 2026-11-01 to 2027-02-03, all before the current
  // month.
  const dias = Array.from({ length: 95 }, (_, dia) => new Date(Date.UTC(2026, 10, 1 + dia)).toISOString().slice(0, 10));
  gravar(Object.fromEntries(dias.map((dia) => [dia, 1])));
  await controle().executar(() => chamar());
  // Today makes 96 days, 6 over the 90 kept, so the first 6 go and 89 old ones stay beside today.
  expect(Object.keys(lerDias())).toEqual([...dias.slice(6), hoje]);
});
