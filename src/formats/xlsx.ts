import { descendentes, type ElementoXml, elementosXml, lerXml, textoXml } from './arvore-xml.js';
import { datasDe, type LeitorDeDatas } from './datas-xlsx.js';
import { type Linha, MAX_COLUNAS, MAX_LINHAS } from './tabela.js';
import { type EntradasZip, zipEntries } from './zip.js';

const raizDe = (entradas: EntradasZip, caminho: string): ElementoXml | undefined => {
  const bytes = entradas.get(caminho);
  return bytes && lerXml(bytes.toString());
};

/** The elements of a name, one at a time. */
const elementosDe = (bytes: Buffer, nome: string) => elementosXml(bytes.toString(), (outro) => outro === nome);

/** The text of the `t` elements; a name that is partly bold stands in several of them. */
const textoCorrido = (elemento: ElementoXml): string => [...descendentes(elemento, 't')].map(textoXml).join('').trim();

function textosCompartilhados(entradas: EntradasZip): string[] {
  const textos: string[] = [];
  const bytes = entradas.get('xl/sharedStrings.xml');
  if (bytes) for (const item of elementosDe(bytes, 'si')) textos.push(textoCorrido(item));
  return textos;
}

/** A is 0, Z is 25, AA is 26. */
function indiceDaColuna(letras: string): number {
  const indice = [...letras.toUpperCase()].reduce((total, letra) => total * 26 + letra.charCodeAt(0) - 64, 0) - 1;
  if (indice >= MAX_COLUNAS) throw new Error('Planilha com colunas demais');
  return indice;
}

function lerCelula(celula: ElementoXml, compartilhados: readonly string[], data: LeitorDeDatas): string {
  const { t: tipo, s: estilo } = celula.atributos;
  if (tipo === 'inlineStr') return textoCorrido(celula);
  const [elemento] = descendentes(celula, 'v');
  const valor = elemento ? textoXml(elemento).trim() : '';
  if (tipo === 's') return compartilhados[Number.parseInt(valor, 10)] ?? '';
  return !tipo || tipo === 'n' ? data(valor, estilo) : valor;
}

function lerLinha(linha: ElementoXml, compartilhados: readonly string[], data: LeitorDeDatas): string[] {
  const celulas: string[] = [];
  for (const celula of descendentes(linha, 'c')) {
    const letras = /^([a-z]+)\d+$/i.exec(celula.atributos.r ?? '')?.[1];
    if (letras) celulas[indiceDaColuna(letras)] = lerCelula(celula, compartilhados, data);
  }
  return celulas;
}

/** The rows of the first worksheet, by the texts of its header as they are written. */
export function parseXlsx(bytes: Uint8Array): Linha[] {
  const entradas = zipEntries(bytes);
  const compartilhados = textosCompartilhados(entradas);
  const data = datasDe(raizDe(entradas, 'xl/styles.xml'), raizDe(entradas, 'xl/workbook.xml'));
  const [aba] = [...entradas.keys()]
    .filter((caminho) => /^xl\/worksheets\/sheet\d+\.xml$/i.test(caminho))
    .sort((a, b) => a.localeCompare(b, 'pt-BR'));
  if (!aba) throw new Error('Planilha Excel sem abas reconhecidas');

  const linhas: string[][] = [];
  for (const linha of elementosDe(entradas.get(aba)!, 'row')) {
    const celulas = lerLinha(linha, compartilhados, data);
    if (celulas.some((celula) => celula)) linhas.push(celulas);
    if (linhas.length > MAX_LINHAS + 1) throw new Error('Planilha com mais de 20.000 registros');
  }
  const [cabecalho, ...registros] = linhas;
  if (!cabecalho || !registros.length) throw new Error('Planilha vazia');

  const colunas = [...cabecalho.entries()].filter(([, nome]) => nome);
  return registros.map((celulas) => Object.fromEntries(colunas.map(([indice, nome]) => [nome, celulas[indice] ?? ''])));
}
