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
        ? 'NÃO VERIFICADO AUTOMATICAMENTE. Confira o inteiro teor e a identidade da decisão no portal oficial.'
        : 'IA BETA: confira as sugestões e as fontes. Não altera o documento original.',
  };
}
