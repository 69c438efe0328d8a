import { type Celula, MAXIMO_DE_LINHAS } from '../../shared/agenda-finance/relatorios.js';
import { dataReal } from '../../shared/datas.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';

/** A report's table once it has been checked: each row as wide as the headings. */
export interface Tabela {
  titulo: string;
  /** What the figures are true of: a period, or a day. */
  situacao: string;
  cabecalhos: readonly string[];
  linhas: readonly (readonly Celula[])[];
}

const MAX_COLUNAS = 35;
/** A spreadsheet program holds no longer text in a cell. */
const MAX_CELULA = 32_767;

const numero = (valor: unknown): valor is number => typeof valor === 'number' && Number.isFinite(valor);

function lerCelula(valor: unknown): Celula {
  if (typeof valor === 'string' || numero(valor)) return valor;
  const { reais, dia, porcento, segundos } = comoRegistro(valor) ?? {};
  if (numero(reais)) return { reais };
  if (dataReal(dia)) return { dia };
  if (numero(porcento)) return { porcento };
  if (numero(segundos)) return { segundos };
  // What an amount, a share or a day is missing stays empty.
  return comoTexto(comoRegistro(valor) ? dia : valor);
}

/** Checks what a page sends as a report. Titles are cut; a cell is data, and a long one refuses the export. */
export function normalizar(entrada: unknown): Tabela {
  const { titulo, periodo, situacao, cabecalhos, linhas } = comoRegistro(entrada) ?? {};
  if (!Array.isArray(cabecalhos) || !Array.isArray(linhas) || !cabecalhos.length || cabecalhos.length > MAX_COLUNAS) {
    throw new Error('O relatório é grande demais para um arquivo');
  }
  if (linhas.length > MAXIMO_DE_LINHAS) {
    const [quantas, limite] = [linhas.length, MAXIMO_DE_LINHAS].map((total) => total.toLocaleString('pt-BR'));
    throw new Error(`Um arquivo leva até ${limite} linhas, e o relatório tem ${quantas}. Escolha um período menor`);
  }
  return {
    titulo: comoTexto(titulo).slice(0, 150) || 'Relatório Vestorin',
    situacao: (comoTexto(situacao) || `Período: ${comoTexto(periodo) || 'Todo o período'}`).slice(0, 200),
    cabecalhos: cabecalhos.map((cabecalho) => comoTexto(cabecalho).slice(0, 200)),
    linhas: linhas.map((linha) => {
      if (!Array.isArray(linha) || linha.length !== cabecalhos.length)
        throw new Error('O relatório tem uma linha que não pode ser escrita');
      const celulas = linha.map(lerCelula);
      if (celulas.some((celula) => typeof celula === 'string' && celula.length > MAX_CELULA)) {
        throw new Error('Um texto do relatório é longo demais para o Excel');
      }
      return celulas;
    }),
  };
}
