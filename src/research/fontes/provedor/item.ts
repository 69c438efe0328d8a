/*
 * Builds the common search item from what a provider told, so that the providers' modules only
 * have to say where each value stands. Texts are cut to fixed lengths, dates become
 * year-month-day, and movements are ordered newest first. The latest movement, the item's date and
 * the list of movements all rest on that order.
 */
import { formatar as formatarCnj } from '../../../shared/cnj.js';
import type { ItemPesquisa } from '../../../shared/research/pesquisa.js';
import { PROVEDORES, type Provedor } from '../../../shared/research/provedor.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { linha } from '../campos.js';

/** A lawsuit as a provider tells it, before anything has been checked. */
export interface ProcessoDoProvedor {
  tribunal: unknown;
  classe: unknown;
  orgao: unknown;
  assuntos: readonly string[];
  situacao: unknown;
  partes: readonly { nome: unknown; lado: unknown }[];
  /**
   * The code is optional, because not every provider sends one.
   */
  movimentos: readonly { data: unknown; nome: unknown; codigo?: unknown }[];
}

const MAX_PARTES = 30;
/**
 * Limits the list that is kept, not quantidadeMovimentos, which counts all dated movements.
 */
const MAX_MOVIMENTOS = 400;

/** The first day written in a text, the Brazilian form before the other. */
function diaEm(valor: unknown): string {
  const texto = linha(valor, 100);
  // "05/03/2024 10:15" gives dia 05, mes 03 and ano 2024, and so "2024-03-05". Without a match the
  // empty list leaves ano undefined, and the other form is tried.
  const [, dia, mes, ano] = /(\d{2})\/(\d{2})\/(\d{4})/.exec(texto) ?? [];
  return ano ? `${ano}-${mes}-${dia}` : (/\d{4}-\d{2}-\d{2}/.exec(texto)?.[0] ?? '');
}

export function comoItem(provedor: Provedor, numero: string, processo: ProcessoDoProvedor): ItemPesquisa {
  const classe = linha(processo.classe, 240);
  const orgao = linha(processo.orgao, 240);
  const situacao = linha(processo.situacao, 60);
  // A movement without a readable day is dropped, since it has no place in the order. As the days
  // are written year first, comparing them as text with b before a puts the newest at index 0.
  const movimentos = processo.movimentos
    .map(({ data, nome, codigo }) => ({ data: diaEm(data), nome: linha(nome, 240), codigo: linha(codigo, 40) }))
    .filter(({ data }) => data)
    .sort((a, b) => ordemDeTexto(b.data, a.data));
  // A party without a side is the name alone, and one whose joined text has two characters or
  // fewer is left out before the limit of 30 applies. With no dated movement the latest one is
  // null and the date empty.
  return {
    tipo: 'processo',
    numero,
    instancia: `provedor|${provedor}`,
    fonte: `${PROVEDORES[provedor]} (API)`,
    titulo: `Processo ${formatarCnj(numero)}`,
    tribunal: linha(processo.tribunal, 20),
    classe,
    orgao,
    assuntos: processo.assuntos,
    situacao,
    partes: processo.partes
      .map(({ nome, lado }) => [linha(nome, 160), linha(lado, 40) && `(${linha(lado, 40)})`].filter(Boolean).join(' '))
      .filter((parte) => parte.length > 2)
      .slice(0, MAX_PARTES),
    movimentos: movimentos.slice(0, MAX_MOVIMENTOS),
    ultimoMovimento: movimentos[0] ?? null,
    quantidadeMovimentos: movimentos.length,
    descricao: [classe, orgao, situacao].filter(Boolean).join(' · ').slice(0, 360),
    data: movimentos[0]?.data ?? '',
    url: '',
  };
}
