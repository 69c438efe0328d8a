import { chave, type Linha, MAX_COLUNAS, MAX_LINHAS } from './tabela.js';

/** The closing quote of a quoted part that begins at `inicio`; a doubled quote belongs to the text. */
function fimDasAspas(texto: string, inicio: number): number {
  let aspas = texto.indexOf('"', inicio);
  while (aspas >= 0 && texto[aspas + 1] === '"') aspas = texto.indexOf('"', aspas + 2);
  if (aspas < 0) throw new Error('CSV com aspas não fechadas');
  return aspas;
}

/** The fields of every line that isn't blank. Quotes have a meaning only at the start of a field. */
function separar(texto: string, separador: string): string[][] {
  const linhas: string[][] = [];
  let campos: string[] = [];
  let posicao = 0;
  while (posicao <= texto.length) {
    let campo = '';
    if (texto[posicao] === '"') {
      const aspas = fimDasAspas(texto, posicao + 1);
      campo = texto.slice(posicao + 1, aspas).replaceAll('""', '"');
      posicao = aspas + 1;
    }
    let fim = posicao;
    while (fim < texto.length && texto[fim] !== separador && texto[fim] !== '\n') fim++;
    campo += texto.slice(posicao, fim);
    posicao = fim + 1;
    if (texto[fim] === separador) {
      campos.push(campo);
      if (campos.length >= MAX_COLUNAS) throw new Error('Planilha com colunas demais');
      continue;
    }
    campos.push(campo.replace(/\r$/, ''));
    // One line over the limit is enough to refuse the file; millions of them would fill the memory.
    if (linhas.length <= MAX_LINHAS + 1 && campos.some((valor) => valor.trim())) linhas.push(campos);
    campos = [];
  }
  return linhas;
}

/** What the first line has most of; commas when in doubt. */
function separadorDe(texto: string): string {
  const fim = texto.indexOf('\n');
  const primeira = fim < 0 ? texto : texto.slice(0, fim);
  const quantos = (separador: string): number => primeira.split(separador, MAX_COLUNAS + 1).length;
  return [';', '\t'].reduce((melhor, outro) => (quantos(outro) > quantos(melhor) ? outro : melhor), ',');
}

/** Reads delimited text; the keys of its rows are the header's names in the form of `chave`. */
export function parseCsv(conteudo: string): Linha[] {
  // A spreadsheet may say in a line of its own what separates the columns.
  const [indicacao = '', dito] = /^\uFEFF?(?:sep=(.)\r?\n)?/i.exec(conteudo) ?? [];
  const texto = conteudo.slice(indicacao.length);
  const [cabecalho, ...linhas] = separar(texto, dito ?? separadorDe(texto));
  if (!cabecalho || !linhas.length) throw new Error('Planilha vazia ou sem dados');

  const colunas = cabecalho.map(chave);
  if (new Set(colunas).size < colunas.length) throw new Error('Colunas duplicadas');
  if (linhas.length > MAX_LINHAS) throw new Error('Limite de 20.000 linhas por lote');
  return linhas.map((campos, posicao) => {
    if (campos.length !== colunas.length) {
      throw new Error(`Quantidade de colunas incorreta na linha ${posicao + 2}`);
    }
    return Object.fromEntries(colunas.map((coluna, indice) => [coluna, campos[indice]!]));
  });
}
