/*
 * Finds named fields in the lines of a screen's text by recognising the labels printed there. The
 * label table becomes one pattern with a named group per field, which tells both what field a text
 * names and whether a text is a label at all. Pairing a label with the value beside or below it
 * needs both answers. Subjects are read from parsed tables instead, without these labels.
 */
import { padrao } from './frases.js';
import { numeroDe } from './numeros.js';
import { umaLinha } from './privacidade-consulta.js';
import type { Tabela } from './tabelas.js';

/** What a court prints beside these labels, whatever system it uses. */
const ROTULOS = {
  numero: '(?:n[ºo°]|número)\\.?(?: do)? processo|processo(?: n[ºo°]\\.?)?|número único',
  classe: 'classe(?: judicial| processual| da ação)?',
  assunto: 'assuntos?(?: principal)?',
  orgao: 'órgão(?: julgador)?|vara|juízo|serventia|unidade(?: judiciária)?',
  foro: 'foro|comarca|jurisdição|seção(?: judiciária)?|subseção(?: judiciária)?',
  juiz: 'juiz|juíza|juiz\\(a\\)|magistrad[oa](?:\\(a\\))?|relatora?|relator\\(a\\)',
  distribuicao: '(?:data (?:d[ae] )?)?(?:distribuição|autuação)|(?:data de )?ajuizamento',
  controle: 'controle',
  area: 'área',
  valorAcao: 'valor da (?:causa|ação)',
  situacao: 'situação(?: do processo| processual)?',
};
export type Campo = keyof typeof ROTULOS;
export type Campos = Partial<Record<Campo, string>>;

/**
 * Both ends are anchored, so the whole text must be a label, with or without its colon: "Vara:"
 * names orgao, while "3ª Vara" names nothing and can still be taken as a value.
 */
const ROTULO = padrao(
  `^(?:${Object.entries(ROTULOS)
    .map(([campo, formas]) => `(?<${campo}>${formas})`)
    .join('|')})\\s*:?$`,
);
const campoDe = (texto = ''): Campo | undefined => {
  const formas = texto.length > 40 ? undefined : ROTULO.exec(texto)?.groups;
  return formas && (Object.keys(ROTULOS) as Campo[]).find((campo) => formas[campo] !== undefined);
};

export const ehRotulo = (texto: string): boolean => campoDe(texto) !== undefined;

const MAXIMO_DE_LINHAS = 4000;

/** The fields that a screen shows beside or above their values; the first value of each wins. */
export function camposPorRotulo(linhas: readonly string[]): Campos {
  const campos: Campos = {};
  const guardar = (campo: Campo | undefined, valor: string | undefined) => {
    const limpo = umaLinha(valor ?? '');
    if (!campo || campos[campo] || !limpo || limpo.length > 300 || ehRotulo(limpo)) return;
    if (campo !== 'numero' || numeroDe(limpo)) campos[campo] = limpo;
  };
  linhas.slice(0, MAXIMO_DE_LINHAS).forEach((linha, indice) => {
    const celulas = linha.split('\t');
    // Labels side by side are the titles of a table's columns: their values stand below, not beside them.
    if (celulas.some((celula, coluna) => ehRotulo(celula) && ehRotulo(celulas[coluna + 1] ?? ''))) return;
    celulas.forEach((celula, coluna) => {
      // Splits at the first colon only, so "Distribuição: 01/02/2024 10:30" keeps its time.
      // "Classe:" leaves an empty value, and the next cell or line is tried instead.
      const [rotulo = '', valor] = celula.split(/:(.*)/);
      if (valor?.trim()) guardar(campoDe(rotulo.trim()), valor);
      else if (coluna + 1 < celulas.length) guardar(campoDe(celula), celulas[coluna + 1]);
      else if (!linhas[indice + 1]?.includes('\t')) guardar(campoDe(celula), linhas[indice + 1]);
    });
  });
  return campos;
}

/** Subjects that stand in a table of their own, the principal one first. */
export function assuntosDaTabela(tabelas: readonly Tabela[]): string[] {
  const tabela = tabelas.find(({ titulo }) => /^assuntos$/i.test(titulo));
  const colunas = tabela?.linhas.find(({ cabecalho }) => cabecalho)?.celulas ?? [];
  const [descricao, principal] = [/^descriç[ãa]o$/i, /^principal$/i].map((nome) =>
    colunas.findIndex((coluna) => nome.test(coluna)),
  ) as [number, number];
  // Without a description column the index is -1, so no row passes the filter and the result is
  // empty. Without a principal column the rows compare equal and keep their order. The sort works
  // on the filter's new array, not on the table's own rows.
  return (tabela?.linhas ?? [])
    .filter(({ cabecalho, celulas }) => !cabecalho && celulas[descricao])
    .sort(
      (a, b) => Number(/^sim$/i.test(b.celulas[principal] ?? '')) - Number(/^sim$/i.test(a.celulas[principal] ?? '')),
    )
    .map(({ celulas }) => umaLinha(celulas[descricao]!));
}
