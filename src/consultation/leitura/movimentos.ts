import type { Movimentacao } from '../../shared/research/pesquisa.js';
import { dataNoInicio, HORA_NO_INICIO, soHora, temLetras } from './datas.js';
import { padrao } from './frases.js';
import { umaLinha } from './privacidade-consulta.js';
import { type Linha, type Tabela, totalNoRodape } from './tabelas.js';

/** Titles of the part of a page that lists movements, and of the parts that may follow it. */
const comContagem = (titulos: string) => padrao(`^(?:${titulos})(?:\\s*\\(\\d+\\))?\\s*:?$`);
export const TITULO_MOVIMENTOS = comContagem(
  'movimentações(?: processuais| do processo)?|movimentos|eventos|andamentos|linha do tempo|timeline|' +
    'histórico(?: processual| de movimentações)?',
);
export const TITULO_SEGUINTE = comContagem(
  'partes(?: do processo| e representantes)?|polo ativo|polo passivo|outros interessados|documentos|audiências|' +
    'petições(?: diversas)?|incidentes|recursos|apensos|informações adicionais|assuntos|' +
    'processos? (?:relacionado|vinculado|apensado)s?',
);
/** Dated tables that list something else. */
const OUTRA_TABELA = padrao('^(?:documento|petiç|audiência|incidente|recurso|apens|julgamento|histórico de classes)');
const COLUNA_DE_MOVIMENTO = padrao('^(?:movimento|movimentação|evento|andamento|ocorrência)s?$');

interface ListaDeMovimentos {
  movimentos: Movimentacao[];
  /** How many the court has, which may be more than it shows. */
  total: number;
}

/** One movement as it is stored; nothing without a date or a name. */
export function movimento(data: string | undefined, nome: string, complemento: string): Movimentacao[] {
  const inteiro = umaLinha(nome);
  if (!data || !inteiro) return [];
  return [{ data, nome: inteiro.slice(0, 220), codigo: '', complemento: umaLinha(complemento).slice(0, 500) }];
}

/** Newest first. What stands on one day keeps the page's order, turned round where the court lists the oldest first. */
export function doMaisNovo(movimentos: readonly Movimentacao[]): Movimentacao[] {
  const crescente = (movimentos[0]?.data ?? '') < (movimentos.at(-1)?.data ?? '');
  const naOrdem = crescente ? movimentos.toReversed() : [...movimentos];
  return naOrdem.sort((a, b) => Number(a.data < b.data) - Number(a.data > b.data));
}

const primeiraEDemais = (texto: string): [string, string] => {
  const [primeira = '', ...demais] = texto.split('\n');
  return [primeira, demais.join(' ')];
};

export function movimentoDaLinha({ celulas }: Linha, colunaDeDescricao = -1): Movimentacao[] {
  const daData = celulas.findIndex((celula) => dataNoInicio(celula));
  // A row with a lawsuit's number in a cell of its own belongs to a list of lawsuits.
  if (daData < 0 || celulas.some((celula) => /^\d{7}-\d{2}\.\d{4}/.test(celula))) return [];
  const { data, resto } = dataNoInicio(celulas[daData]!)!;
  if (temLetras(resto)) return movimento(data, ...primeiraEDemais(resto));
  const descricao =
    colunaDeDescricao !== daData && temLetras(celulas[colunaDeDescricao] ?? '')
      ? celulas[colunaDeDescricao]
      : celulas.slice(daData + 1).find(temLetras);
  return movimento(data, ...primeiraEDemais(descricao ?? ''));
}

/** The newest event's number is the number of events. */
function ultimoEvento(linhas: readonly Linha[], colunas: readonly string[]): number {
  const coluna = colunas.findIndex((nome) => /^evento$/i.test(nome));
  return Math.max(0, ...linhas.map(({ celulas }) => Number(/^\d{1,6}$/.exec(celulas[coluna] ?? '')?.[0] ?? 0)));
}

function lerTabela(tabela: Tabela) {
  const { titulo, linhas } = tabela;
  const colunas = linhas.find(({ cabecalho }) => cabecalho)?.celulas ?? [];
  const colunaDeDescricao = colunas.findIndex(
    (nome) => /descri|movimento|andamento|ocorr|evento$/i.test(nome) && !/data/i.test(nome),
  );
  const corpo = linhas.filter(({ cabecalho }) => !cabecalho);
  return {
    chave: [titulo, ...colunas].join('\n'),
    certa: TITULO_MOVIMENTOS.test(titulo) || colunas.some((nome) => COLUNA_DE_MOVIMENTO.test(nome)),
    movimentos: corpo.flatMap((linha) => movimentoDaLinha(linha, colunaDeDescricao)),
    total: Math.max(totalNoRodape(tabela), ultimoEvento(corpo, colunas)),
  };
}

/**
 * The movements of a screen's tables: of the one that says that it lists movements, else of the one with the most
 * dated rows. Tables of one name and the same columns are pages of one list.
 */
export function movimentosDeTabelas(tabelas: readonly Tabela[]): ListaDeMovimentos {
  const listas = new Map<string, ReturnType<typeof lerTabela>>();
  for (const tabela of tabelas) {
    if (OUTRA_TABELA.test(tabela.titulo)) continue;
    const lida = lerTabela(tabela);
    const lista = lida.certa ? listas.get(lida.chave) : undefined;
    if (lista) lista.movimentos.push(...lida.movimentos);
    else listas.set(lida.certa ? lida.chave : `${listas.size}`, lida);
  }
  const melhor = [...listas.values()]
    .filter(({ movimentos }) => movimentos.length)
    .sort((a, b) => Number(b.certa) - Number(a.certa) || b.movimentos.length - a.movimentos.length)[0];
  const movimentos = melhor?.movimentos ?? [];
  return { movimentos, total: Math.max(melhor?.total ?? 0, movimentos.length) };
}

const MAXIMO_DE_TITULOS = 10;
const BOTAO = /^(?:mais|menos|ver mais|ver menos|exibir)\b|^[▼▲]/i;

/** Lines that begin with a date, and timelines with date, time and text apart; a section ends with the next title. */
function movimentosDaSecao(linhas: readonly string[]): Movimentacao[] {
  const achados: { data: string; nome: string; complemento: string }[] = [];
  let data = '';
  let esperaNome = false;
  const abrir = (nome: string) => {
    achados.push({ data, nome, complemento: '' });
    esperaNome = false;
  };
  for (const bruta of linhas) {
    const linha = bruta.replaceAll('\t', ' ').trim();
    if (BOTAO.test(linha)) continue;
    const comData = dataNoInicio(linha);
    if (comData) {
      data = comData.data;
      const nome = comData.resto.replace(HORA_NO_INICIO, '');
      if (temLetras(nome)) abrir(nome);
      else esperaNome = true;
      continue;
    }
    if (!data) continue;
    if (soHora(linha)) {
      esperaNome = true;
      continue;
    }
    if (!temLetras(linha)) continue;
    const nome = linha.replace(HORA_NO_INICIO, '');
    const ultimo = achados.at(-1);
    if (esperaNome || nome !== linha) abrir(nome);
    else if (ultimo && ultimo.complemento.length < 500) ultimo.complemento += ` ${linha}`;
  }
  return achados.flatMap(({ data: dia, nome, complemento }) => movimento(dia, nome, complemento));
}

/** The movements of a screen without tables: those of the first section with their title that has any. */
export function movimentosDeTexto(linhas: readonly string[]): Movimentacao[] {
  // The same words may be a tab of the page, with nothing below it.
  const titulos = linhas.flatMap((linha, indice) => (TITULO_MOVIMENTOS.test(linha) ? [indice + 1] : []));
  if (!titulos.length) return movimentosDaSecao(linhas);
  for (const inicio of titulos.slice(0, MAXIMO_DE_TITULOS)) {
    const fim = linhas.findIndex((linha, indice) => indice >= inicio && TITULO_SEGUINTE.test(linha));
    const movimentos = movimentosDaSecao(linhas.slice(inicio, fim < 0 ? undefined : fim));
    if (movimentos.length) return movimentos;
  }
  return [];
}
