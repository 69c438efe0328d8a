import {
  acharCabecalho,
  type ContarNomes,
  chave,
  LINHAS_DE_TITULO,
  type Linha,
  MAX_COLUNAS,
  MAX_LINHAS,
  numerada,
  recusarRepetidas,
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

interface LinhaSeparada {
  campos: string[];
  /** Its place in the text; blank ones count. */
  numero: number;
}

/** The fields of every line that isn't blank. Quotes have a meaning only at the start of a field. */
function separar(texto: string, separador: string): LinhaSeparada[] {
  const linhas: LinhaSeparada[] = [];
  let numero = 1;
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
    if (campos.some((valor) => valor.trim())) linhas.push({ campos, numero });
    numero++;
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

/** The text from the table's headings on, and how many lines stand above; a title there may have commas of its own. */
function semTitulos(
  texto: string,
  dito: string | undefined,
  contarNomes: ContarNomes,
): [tabela: string, acima: number] {
  const inicios: (readonly [inicio: number, acima: number])[] = [];
  const linhas: string[][] = [];
  for (let inicio = 0, acima = 0; inicio < texto.length && linhas.length < LINHAS_DE_TITULO; acima++) {
    const fim = fimDaLinha(texto, inicio);
    const linha = texto.slice(inicio, Math.min(fim, inicio + MAIOR_CAMPO));
    const [separada] = inteira(linha) ? separar(linha, dito ?? separadorDe(linha)) : [];
    if (separada) {
      inicios.push([inicio, acima]);
      linhas.push(separada.campos);
    }
    inicio = fim + 1;
  }
  const [inicio, acima] = inicios[acharCabecalho(linhas, contarNomes)] ?? [0, 0];
  return [texto.slice(inicio), acima];
}

/** Reads delimited text; the keys of its rows are the header's names in the form of `chave`. */
export function parseCsv(conteudo: string, contarNomes: ContarNomes = () => 0): Linha[] {
  // A spreadsheet may say in a line of its own what separates the columns.
  const [indicacao = '', dito] = /^\uFEFF?(?:sep=(.)\r?\n)?/i.exec(conteudo) ?? [];
  const [texto, acima] = semTitulos(conteudo.slice(indicacao.length), dito, contarNomes);
  const [primeira, ...linhas] = separar(texto, dito ?? separadorDe(texto));
  if (!primeira || !linhas.length) throw new Error('A planilha está vazia');
  const cabecalho = primeira.campos;

  // A spreadsheet writes its empty columns too; as in a workbook, a column without a heading falls away.
  const colunas = [...cabecalho.map(chave).entries()].filter(([, nome]) => nome);
  recusarRepetidas(colunas.map(([indice]) => cabecalho[indice]!));
  if (linhas.length > MAX_LINHAS) throw new Error('A planilha passa de 20.000 linhas');
  return linhas.map(({ campos, numero }) => {
    if (campos.length !== cabecalho.length) {
      throw new Error(`A linha ${acima + numero} tem colunas a mais ou a menos`);
    }
    return numerada(Object.fromEntries(colunas.map(([indice, nome]) => [nome, campos[indice]!])), acima + numero);
  });
}
