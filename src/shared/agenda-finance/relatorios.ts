import { duracao, fmtDate, money, taxaTxt } from '../escrita.js';
import { type Cancelado, local } from '../pedidos.js';

/** Texts and counts stand for themselves. What a spreadsheet adds up or sorts says what it is. */
export type Celula =
  | string
  | number
  | { reais: number }
  /** Empty when there is none. */
  | { dia: string }
  | { porcento: number | null }
  | { segundos: number };

/** A table as a screen shows it, to be taken along as a file. */
export interface TabelaRelatorio {
  titulo: string;
  /** Names the period that the rows belong to. */
  periodo?: string;
  /** Said in place of the period where none counts. */
  situacao?: string;
  cabecalhos: readonly string[];
  /** A cell for each heading. */
  linhas: readonly (readonly Celula[])[];
}

/** The rows of a file; those of the page are fewer. */
export const MAXIMO_DE_LINHAS = 12_000;

export type FormatoRelatorio = 'xlsx' | 'pdf';

export const pedidosDeRelatorios = {
  exportarRelatorio:
    local<(tabela: TabelaRelatorio, formato: FormatoRelatorio) => { salvo: true } | Cancelado>('relatorios:exportar'),
};

/** A cell as people read it. Records of former versions may lack what it should say. */
export function escreverCelula(celula: Celula | undefined): string {
  if (typeof celula === 'number') return celula.toLocaleString('pt-BR');
  if (!celula || typeof celula === 'string') return celula ?? '';
  if ('reais' in celula) return money(celula.reais);
  if ('dia' in celula) return fmtDate(celula.dia);
  if ('segundos' in celula) return duracao(celula.segundos);
  return celula.porcento === null ? '—' : taxaTxt(celula.porcento);
}
