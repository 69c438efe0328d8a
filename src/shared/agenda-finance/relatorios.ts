import { type Cancelado, local } from '../pedidos.js';

/** A table as a screen shows it, to be taken along as a file. */
export interface TabelaRelatorio {
  titulo: string;
  /** Names the period that the rows belong to. */
  periodo: string;
  cabecalhos: readonly string[];
  /** A cell for each heading. */
  linhas: readonly (readonly (string | number)[])[];
}

export type FormatoRelatorio = 'xlsx' | 'pdf';

export const pedidosDeRelatorios = {
  exportarRelatorio:
    local<(tabela: TabelaRelatorio, formato: FormatoRelatorio) => { salvo: true } | Cancelado>('relatorios:exportar'),
};
