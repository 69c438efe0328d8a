import { descendentes, type ElementoXml, elementosXml, lerXml, textoXml } from './arvore-xml.js';
import { datasDe, type LeitorDeDatas } from './datas-xlsx.js';
import {
  acharCabecalho,
  type ContarNomes,
  LINHAS_DE_TITULO,
  type Linha,
  MAX_COLUNAS,
  MAX_LINHAS,
  numerada,
  recusarRepetidas,
} from './tabela.js';
import { type EntradasZip, zipEntries } from './zip.js';

const raizDe = (entradas: EntradasZip, caminho: string): ElementoXml | undefined => {
  const bytes = entradas.get(caminho);
  return bytes && lerXml(bytes.toString());
};

/** The elements of a name, one at a time. */
const elementosDe = (bytes: Buffer, nome: string) => elementosXml(bytes.toString(), (outro) => outro === nome);

/** Some programs write the end of a line, and whatever else XML may not hold, by its number: `_x000D_`. */
const semCodigos = (texto: string): string =>
  texto.replace(/_x([0-9a-f]{4})_/gi, (_, codigo: string) => String.fromCharCode(Number.parseInt(codigo, 16)));

/** The text of the `t` elements; a name that is partly bold stands in several of them. */
const textoCorrido = (elemento: ElementoXml): string =>
  semCodigos([...descendentes(elemento, 't')].map(textoXml).join(''))
    .replace(/\r\n?/g, '\n')
    .trim();

function textosCompartilhados(entradas: EntradasZip): string[] {
  const textos: string[] = [];
  const bytes = entradas.get('xl/sharedStrings.xml');
  if (bytes) for (const item of elementosDe(bytes, 'si')) textos.push(textoCorrido(item));
  return textos;
}

/** A is 0, Z is 25, AA is 26. */
function indiceDaColuna(letras: string): number {
  const indice = [...letras.toUpperCase()].reduce((total, letra) => total * 26 + letra.charCodeAt(0) - 64, 0) - 1;
  if (indice >= MAX_COLUNAS) throw new Error('A planilha tem colunas demais');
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

interface Aba {
  nome: string;
  xml: string;
}

/** The worksheets in the order of their tabs, without hidden ones where any is in sight. */
function abasDe(entradas: EntradasZip, pasta: ElementoXml | undefined): Aba[] {
  const relacoes = raizDe(entradas, 'xl/_rels/workbook.xml.rels');
  const alvos = new Map(
    [...(relacoes ? descendentes(relacoes, 'Relationship') : [])].map(({ atributos: { Id, Target = '' } }) => [
      Id,
      Target.startsWith('/') ? Target.slice(1) : `xl/${Target}`,
    ]),
  );
  const lidos = new Set<string>();
  const daPasta = [...(pasta ? descendentes(pasta, 'sheet') : [])].flatMap(({ atributos }) => {
    const alvo = alvos.get(atributos.id) ?? '';
    // Each tab has a sheet of its own; a hundred that name the same one would take a hundred times its memory.
    const bytes = lidos.has(alvo) ? undefined : entradas.get(alvo);
    lidos.add(alvo);
    const visivel = !atributos.state || atributos.state === 'visible';
    return bytes ? [{ nome: atributos.name ?? '', xml: bytes.toString(), visivel }] : [];
  });
  const visiveis = daPasta.filter(({ visivel }) => visivel);
  if (daPasta.length) return visiveis.length ? visiveis : daPasta;
  // Some programs leave out what says which sheet is which.
  return [...entradas]
    .filter(([caminho]) => /^xl\/worksheets\/sheet\d+\.xml$/i.test(caminho))
    .sort(([a], [b]) => a.localeCompare(b, 'pt-BR'))
    .map(([caminho, bytes]) => ({ nome: caminho, xml: bytes.toString() }));
}

const temDados = ({ xml }: Aba): boolean => /<(\w+:)?(v|is)>/.test(xml);

/** Writes the text of cells that are merged into one beside each of the rows that they span. */
function repetirMescladas(linhas: ReadonlyMap<number, string[]>, intervalos: readonly string[]): void {
  const fim = Math.max(0, ...linhas.keys());
  let faltam = MAX_LINHAS * MAX_COLUNAS;
  for (const intervalo of intervalos) {
    const [, letras = '', primeira, ultima] = /^([a-z]+)(\d+):[a-z]+(\d+)$/i.exec(intervalo) ?? [];
    const coluna = indiceDaColuna(letras);
    const texto = linhas.get(Number(primeira))?.[coluna];
    if (!texto) continue;
    for (let numero = Number(primeira) + 1; numero <= Math.min(Number(ultima), fim); numero++) {
      if (faltam-- === 0) throw new Error('A planilha tem células mescladas demais');
      const linha = linhas.get(numero);
      if (linha) linha[coluna] ||= texto;
    }
  }
}

interface PlanilhaLida {
  /** By the texts of the headings as they are written. */
  linhas: Linha[];
  /** The names of the other sheets with something in them. */
  abasDeFora: string[];
}

/** Reads the first sheet that has the headings, or else the first one. */
export function parseXlsx(bytes: Uint8Array, contarNomes: ContarNomes = () => 0): PlanilhaLida {
  const entradas = zipEntries(bytes, 'A planilha é grande demais. Salve-a como CSV e escolha-a de novo');
  const compartilhados = textosCompartilhados(entradas);
  const pasta = raizDe(entradas, 'xl/workbook.xml');
  const data = datasDe(raizDe(entradas, 'xl/styles.xml'), pasta);

  function lerAba({ xml }: Aba, maximo: number): (readonly [numero: number, celulas: string[]])[] {
    const linhas = new Map<number, string[]>();
    const mescladas: string[] = [];
    let numero = 0;
    for (const { nome, ...elemento } of elementosXml(xml, (outro) => outro === 'row' || outro === 'mergeCell')) {
      if (nome === 'mergeCell') {
        mescladas.push(elemento.atributos.ref ?? '');
        continue;
      }
      numero = Number(elemento.atributos.r) || numero + 1;
      const celulas = lerLinha({ nome, ...elemento }, compartilhados, data);
      if (celulas.some((celula) => celula)) linhas.set(numero, celulas);
      if (linhas.size > maximo) break;
    }
    repetirMescladas(linhas, mescladas);
    return [...linhas];
  }

  const abas = abasDe(entradas, pasta);
  const comCabecalho = abas.find((aba) => {
    const nomes = lerAba(aba, LINHAS_DE_TITULO).map(([, celulas]) => contarNomes(celulas));
    // One name will do above records.
    return nomes.some((quantos) => quantos > 1) || (nomes.includes(1) && nomes.some((quantos) => quantos < 0));
  });
  const escolhida = comCabecalho ?? abas.find(temDados) ?? abas[0];
  if (!escolhida) throw new Error('Não há planilhas neste arquivo do Excel');

  const linhas = lerAba(escolhida, MAX_LINHAS + LINHAS_DE_TITULO + 1);
  const inicio = acharCabecalho(
    linhas.map(([, celulas]) => celulas),
    contarNomes,
  );
  const [cabecalho, ...registros] = linhas.slice(inicio);
  if (!cabecalho || !registros.length) throw new Error('A planilha está vazia');
  if (registros.length > MAX_LINHAS) throw new Error('A planilha passa de 20.000 linhas');

  const colunas = [...cabecalho[1].entries()].filter(([, nome]) => nome);
  recusarRepetidas(colunas.map(([, nome]) => nome).filter((nome) => contarNomes([nome]) > 0));
  return {
    linhas: registros.map(([numero, celulas]) =>
      numerada(Object.fromEntries(colunas.map(([indice, nome]) => [nome, celulas[indice] ?? ''])), numero),
    ),
    abasDeFora: abas.filter((aba) => aba !== escolhida && temDados(aba)).map(({ nome }) => nome),
  };
}
