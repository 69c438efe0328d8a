import { TriangleAlert } from 'lucide';
import type { Movimentacao, ResumoConsulta } from '../../shared/research/pesquisa.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { comparavel } from '../base/busca.js';
import { el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { icone } from '../base/icones.js';

/** A day as people write it; nothing where a source gives none. */
export const dia = (data: unknown): string => (data ? fmtDate(data) : '');

export const juntar = (partes: readonly unknown[], separador = ' · '): string =>
  partes.filter(Boolean).map(comoTexto).join(separador);

export const complementosDe = ({ complementos, complemento }: Movimentacao): readonly string[] =>
  complementos?.length ? complementos : complemento ? [complemento] : [];

export const falhou = ({ fontes }: Pick<ResumoConsulta, 'fontes'>): boolean =>
  fontes.some(({ estado }) => estado === 'falha');

/** All that a record says, as the filter reads it, without the names of its members. */
const textoDe = (registro: object): string =>
  comparavel(JSON.stringify(registro, (_membro, valor) => (comoRegistro(valor) ? Object.values(valor) : valor)));

/** Found out once for each record, since some are long. */
const textos = new WeakMap<object, string>();
export function contem(registro: object, filtro: string): boolean {
  const procurado = comparavel(filtro);
  if (!procurado) return true;
  const texto = textos.get(registro) ?? textoDe(registro);
  textos.set(registro, texto);
  return texto.includes(procurado);
}

/** The lines that say something, each with what it is about. */
export function ficha(linhas: readonly (readonly [rotulo: string, valor: unknown])[]): HTMLElement {
  const lista = el('dl', undefined, 'dados');
  for (const [rotulo, valor] of linhas) {
    if (!comoTexto(valor)) continue;
    const linha = el('div');
    linha.append(el('dt', rotulo), el('dd', valor));
    lista.append(linha);
  }
  return lista;
}

/** A line that the user must not overlook. */
export function faixa(texto: string, ...botoes: HTMLElement[]): HTMLElement {
  const linha = el('p', undefined, 'faixa');
  linha.append(icone(TriangleAlert), el('span', texto), ...botoes);
  return linha;
}
