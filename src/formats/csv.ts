import {
  acharCabecalho,
  chave,
  type EhCabecalho,
  LINHAS_DE_TITULO,
  type Linha,
  MAX_COLUNAS,
  MAX_LINHAS,
} from './tabela.js';

/** No spreadsheet has longer cells. */
const MAIOR_CAMPO = 1_000_000;

/** The closing quote of a quoted part that begins at `inicio`; a doubled quote belongs to the text. */
function fimDasAspas(texto: string, inicio: number): number {
  let aspas = texto.indexOf('"', inicio);
  while (aspas >= 0 && aspas - inicio < MAIOR_CAMPO && texto[aspas + 1] === '"') aspas = texto.indexOf('"', aspas + 2);
  if (aspas < 0 || aspas - inicio >= MAIOR_CAMPO) throw new Error('O arquivo tem aspas que não se fecham');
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
      if (campos.length >= MAX_COLUNAS) throw new Error('A planilha tem colunas demais');
      continue;
    }
    campos.push(campo.replace(/\r$/, ''));
    if (campos.some((valor) => valor.trim())) linhas.push(campos);
    // One line over the limit is enough to refuse the file.
    if (linhas.length > MAX_LINHAS + 1) return linhas;
    campos = [];
  }
  return linhas;
}

/** Whether all quotes of a line are closed: they may span several. */
const inteira = (linha: string): boolean => linha.split('"').length % 2 === 1;

/** Where the line that begins here ends, with those that a heading in quotes takes besides. */
function fimDaLinha(texto: string, inicio: number): number {
  const quebraApos = (posicao: number): number => {
    const quebra = texto.indexOf('\n', posicao);
    return quebra < 0 ? texto.length : quebra;
  };
  const primeiro = quebraApos(inicio);
  // A title may have quotes too, and never close them.
  if (!/(?:^|[;,\t|])"/.test(texto.slice(inicio, primeiro))) return primeiro;
  for (let fim = primeiro, mais = 0; mais < LINHAS_DE_TITULO; mais++, fim = quebraApos(fim + 1)) {
    if (inteira(texto.slice(inicio, fim))) return fim;
  }
  return primeiro;
}

/** What the first line has most of; commas when in doubt. */
function separadorDe(texto: string): string {
  const primeira = texto.slice(0, fimDaLinha(texto, 0));
  const quantos = (separador: string): number => primeira.split(separador, MAX_COLUNAS + 1).length;
  return [';', '\t'].reduce((melhor, outro) => (quantos(outro) > quantos(melhor) ? outro : melhor), ',');
}

/** The text from the table's headings on; a title above them may have commas of its own. */
function semTitulos(texto: string, dito: string | undefined, ehCabecalho: EhCabecalho): string {
  const inicios: number[] = [];
  const linhas: string[][] = [];
  for (let inicio = 0; inicio < texto.length && linhas.length < LINHAS_DE_TITULO; ) {
    const fim = fimDaLinha(texto, inicio);
    const linha = texto.slice(inicio, Math.min(fim, inicio + MAIOR_CAMPO));
    const [campos] = inteira(linha) ? separar(linha, dito ?? separadorDe(linha)) : [];
    if (campos) {
      inicios.push(inicio);
      linhas.push(campos);
    }
    inicio = fim + 1;
  }
  return texto.slice(inicios[acharCabecalho(linhas, ehCabecalho)] ?? 0);
}

/** Reads delimited text; the keys of its rows are the header's names in the form of `chave`. */
export function parseCsv(conteudo: string, ehCabecalho: EhCabecalho = () => false): Linha[] {
  // A spreadsheet may say in a line of its own what separates the columns.
  const [indicacao = '', dito] = /^\uFEFF?(?:sep=(.)\r?\n)?/i.exec(conteudo) ?? [];
  const texto = semTitulos(conteudo.slice(indicacao.length), dito, ehCabecalho);
  const [cabecalho, ...linhas] = separar(texto, dito ?? separadorDe(texto));
  if (!cabecalho || !linhas.length) throw new Error('A planilha está vazia');

  // A spreadsheet writes its empty columns too; as in a workbook, a column without a heading falls away.
  const colunas = [...cabecalho.map(chave).entries()].filter(([, nome]) => nome);
  if (new Set(colunas.map(([, nome]) => nome)).size < colunas.length) throw new Error('Duas colunas têm o mesmo nome');
  if (linhas.length > MAX_LINHAS) throw new Error('A planilha passa de 20.000 linhas');
  return linhas.map((campos, posicao) => {
    if (campos.length !== cabecalho.length) {
      throw new Error(`A linha ${posicao + 2} tem colunas a mais ou a menos`);
    }
    return Object.fromEntries(colunas.map(([indice, nome]) => [nome, campos[indice]!]));
  });
}
