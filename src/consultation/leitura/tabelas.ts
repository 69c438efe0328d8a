import type { Elemento } from './arvore.js';
import type { Captura } from './captura.js';
import { textoDe } from './texto.js';

export interface Linha {
  elemento: Elemento;
  /** One text a cell, with a line for each block inside it. */
  celulas: readonly string[];
  /** It names columns. */
  cabecalho: boolean;
}

export interface Tabela {
  /** The line above the table: what the court calls it. */
  titulo: string;
  /** The line below it, where some courts say how many rows there are in all. */
  rodape: string;
  linhas: readonly Linha[];
}

/** How many rows the court has, where it says so below a table that may show only the first of them. */
export const totalNoRodape = ({ rodape }: Tabela): number =>
  Number(/^(\d+) resultados? encontrados?/i.exec(rodape)?.[1] ?? 0);

const MAXIMO_DE_LINHAS = 4000;
const LIMITE_DA_CELULA = 800;

const filhosDe = (elemento: Elemento, ...nomes: string[]): Elemento[] =>
  elemento.filhos.filter((filho) => typeof filho !== 'string').filter(({ nome }) => nomes.includes(nome));

/** The rows of a table itself, without those of tables inside it. */
export const linhasDe = (tabela: Elemento): Elemento[] =>
  filhosDe(tabela, 'tr', 'thead', 'tbody').flatMap((parte) => (parte.nome === 'tr' ? [parte] : filhosDe(parte, 'tr')));

const celulasDe = (linha: Elemento): Elemento[] => filhosDe(linha, 'td', 'th');

export const lerLinha = (linha: Elemento): Linha => {
  const celulas = celulasDe(linha);
  return {
    elemento: linha,
    celulas: celulas.map((celula) => textoDe(celula, LIMITE_DA_CELULA)),
    cabecalho: celulas.every(({ nome }) => nome === 'th'),
  };
};

/** Every table that shows something and bears such a title, in document order. */
export function tabelasDe({ elementos, texto, tabelas }: Captura, tituloProcurado = /^/): Tabela[] {
  let restam = MAXIMO_DE_LINHAS;
  const todas = elementos.filter(({ nome }) => nome === 'table');
  return todas.flatMap((elemento) => {
    const [inicio, fim] = tabelas.get(elemento) ?? [0, texto.length];
    const titulo = /[^\n\t]*$/.exec(texto.slice(Math.max(0, inicio - 200), inicio))![0];
    if (!tituloProcurado.test(titulo)) return [];
    const lidas = linhasDe(elemento).slice(0, restam).map(lerLinha);
    const linhas = lidas.filter(({ celulas }) => celulas.some(Boolean));
    if (!linhas.length) return [];
    restam -= linhas.length;
    const rodape = /^\s*([^\n\t]*)/.exec(texto.slice(fim, fim + 200))![1]!;
    return [{ titulo, rodape, linhas }];
  });
}
