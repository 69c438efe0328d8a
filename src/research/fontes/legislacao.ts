/*
 * Searches the Chamber of Deputies for bills by keyword, highest id first, and turns them into
 * research items. The address goes to json, which hands the parsed answer to ler; the list that
 * comes back is cut, filtered by id and mapped by comoItem.
 */
import { plural } from '../../shared/escrita.js';
import { falhaPor } from '../../shared/research/motivos.js';
import type { IdentificadorClassificado, ItemPesquisa, RespostaDaFonte } from '../../shared/research/pesquisa.js';
import { linha, membros } from './campos.js';
import { ENDERECOS } from './enderecos.js';
import { json } from './json-publico.js';

const MAXIMO = 15;
const SEIS_HORAS = 6 * 60 * 60_000;

/**
 * The id enters the link as it stands, so it must have been found to be digits only before this is
 * called.
 */
function comoItem(proposicao: Record<string, unknown>): ItemPesquisa {
  const { id, siglaTipo, numero, ano, ementa } = proposicao;
  return {
    tipo: 'legislacao',
    titulo: `${linha(siglaTipo, 20) || 'Proposição'} ${linha(numero, 20)}/${linha(ano, 4)}`,
    descricao: linha(ementa, 600) || 'Proposição legislativa pública.',
    data: '',
    fonte: 'Câmara dos Deputados',
    url: `${ENDERECOS.siteCamara}/propostas-legislativas/${id}`,
  };
}

/**
 * It runs inside json, so an answer that fails here isn't kept for six hours.
 */
function ler(resposta: unknown): readonly unknown[] {
  const { dados } = membros(resposta);
  if (!Array.isArray(dados))
    throw falhaPor('formato', 'A Câmara dos Deputados respondeu de um jeito que o Vestorin não entende.');
  return dados;
}

/** The newest bills of the Chamber of Deputies on a theme. */
export async function consultarLegislacao({
  valor,
}: Pick<IdentificadorClassificado, 'valor'>): Promise<RespostaDaFonte> {
  const busca = `keywords=${encodeURIComponent(valor)}&itens=${MAXIMO}&ordem=DESC&ordenarPor=id`;
  const proposicoes = await json(`${ENDERECOS.camara}/api/v2/proposicoes?${busca}`, { cacheMs: SEIS_HORAS, ler });
  // The cut comes before the check of the ids: 15 bills with one bad id give 14 items.
  const itens = proposicoes
    .slice(0, MAXIMO)
    .map(membros)
    .filter(({ id }) => /^\d+$/.test(String(id)))
    .map(comoItem);
  return {
    itens,
    detalhe: `${plural(itens.length, 'proposição', 'proposições')}: projetos, não leis em vigor.`,
  };
}
