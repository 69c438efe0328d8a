import type { Consumo, ResultadoRevisao, TipoRevisao } from '../../shared/documents/ia.js';

/** Whether a task looks for the law in public sources. */
export const ePublica = (tipo: TipoRevisao): boolean => tipo === 'jurisprudencia' || tipo === 'pesquisa';

export function resultado(
  tipo: TipoRevisao,
  texto: string,
  modelo: string,
  links: readonly string[],
  consumo: Consumo,
): ResultadoRevisao {
  const fontesOficiais = [...new Set(links.filter(Boolean))].slice(0, 15);
  const comFontes = fontesOficiais.length ? 'fontes_a_conferir' : 'sem_fontes_oficiais';
  return {
    tipo,
    texto: texto.trim(),
    modelo,
    consultadoEm: new Date().toISOString(),
    fontesOficiais,
    status: tipo === 'revisao' ? 'sugestoes_a_revisar' : comFontes,
    consumo,
    aviso:
      tipo === 'jurisprudencia'
        ? 'A IA pode inventar julgados: confira a decisão no site do tribunal.'
        : 'Sugestões de IA: confira-as. O documento não foi mudado.',
  };
}

/** A model stops at its limit without a word, and the rest of a document would pass for faultless. */
export const cortado = (pronto: ResultadoRevisao): ResultadoRevisao => ({
  ...pronto,
  aviso: `A resposta foi cortada antes do fim: envie uma parte do texto de cada vez. ${pronto.aviso}`,
});
