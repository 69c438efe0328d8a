import type { VariacaoMensal } from '../../shared/research/fontes.js';
import { comoTexto } from '../../shared/texto.js';
import { linha, membros } from './campos.js';
import { ENDERECOS } from './enderecos.js';
import { json } from './json-publico.js';

/** The Central Bank's series by index. */
const SERIES = new Map([
  ['ipca', 433],
  ['inpc', 188],
  ['igpm', 189],
  ['selic', 4390],
  ['tr', 226],
  ['ipcae', 10764],
]);

const SEIS_HORAS = 6 * 60 * 60_000;

const primeiroDia = (mes: string): string => encodeURIComponent(`01/${mes.slice(5)}/${mes.slice(0, 4)}`);

/** The monthly changes of an economic index, both months (YYYY-MM) included. */
export async function indiceMensal(indice: unknown, inicio: unknown, fim: unknown): Promise<VariacaoMensal[]> {
  const serie = SERIES.get(comoTexto(indice).toLowerCase());
  if (!serie) throw new Error('Índice não suportado. Use IPCA, INPC, IGP-M, SELIC, TR ou IPCA-E.');
  const [primeiro, ultimo] = [comoTexto(inicio), comoTexto(fim)] as const;
  if (![primeiro, ultimo].every((mes) => /^\d{4}-\d{2}$/.test(mes)) || primeiro > ultimo) {
    throw new Error('Período inválido (AAAA-MM).');
  }
  const periodo = `dataInicial=${primeiroDia(primeiro)}&dataFinal=${primeiroDia(ultimo)}`;
  const resposta = await json(
    `${ENDERECOS.bancoCentral}/dados/serie/bcdata.sgs.${serie}/dados?formato=json&${periodo}`,
    { tempoMs: 25_000, cacheMs: SEIS_HORAS },
  );
  // So it answers as long as no month of the period has been published.
  if (resposta === null) return [];
  if (!Array.isArray(resposta)) throw new Error('O Banco Central respondeu de um jeito que o Vestorin não entende.');

  const porMes = new Map<string, VariacaoMensal>();
  for (const { data, valor } of resposta.map(membros)) {
    const mes = linha(data, 10).replace(/^\d{2}\/(\d{2})\/(\d{4})$/, '$2-$1');
    const percentual = Number.parseFloat(
      linha(valor, 30)
        .replace(/\.(?=.*,)/g, '')
        .replace(',', '.'),
    );
    // A series published by the day, as that of the TR, gives each month by its first.
    if (/^\d{4}-\d{2}$/.test(mes) && Number.isFinite(percentual) && !porMes.has(mes)) {
      porMes.set(mes, { mes, percentual });
    }
  }
  return [...porMes.values()];
}
