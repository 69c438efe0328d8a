import { comoRegistro, comoTexto } from '../../shared/texto.js';

/** A report's table once it has been checked: nothing but texts, each row as wide as the headings. */
export interface Tabela {
  titulo: string;
  periodo: string;
  cabecalhos: readonly string[];
  linhas: readonly (readonly string[])[];
}

const MAX_COLUNAS = 35;
const MAX_LINHAS = 12_000;
/** A spreadsheet program holds no longer text in a cell. */
const MAX_CELULA = 32_767;

/** Checks what a page sends as a report. Titles are cut; a cell is data, and a long one refuses the export. */
export function normalizar(entrada: unknown): Tabela {
  const { titulo, periodo, cabecalhos, linhas } = comoRegistro(entrada) ?? {};
  if (
    !Array.isArray(cabecalhos) ||
    !Array.isArray(linhas) ||
    !cabecalhos.length ||
    cabecalhos.length > MAX_COLUNAS ||
    linhas.length > MAX_LINHAS
  ) {
    throw new Error('Relatório excede limites de exportação');
  }
  return {
    titulo: comoTexto(titulo).slice(0, 150) || 'Relatório Vestorin',
    periodo: comoTexto(periodo).slice(0, 200) || 'Todo o período',
    cabecalhos: cabecalhos.map((cabecalho) => comoTexto(cabecalho).slice(0, 200)),
    linhas: linhas.map((linha) => {
      if (!Array.isArray(linha) || linha.length !== cabecalhos.length) throw new Error('Linha de relatório inválida');
      const celulas = linha.map(comoTexto);
      if (celulas.some(({ length }) => length > MAX_CELULA)) throw new Error('Campo muito extenso para Excel');
      return celulas;
    }),
  };
}
