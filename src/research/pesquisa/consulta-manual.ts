import type { ConsultaManual } from '../../shared/research/pesquisa.js';
import { aliasSugerido } from '../fontes/datajud/indices.js';
import type { Opcoes } from './opcoes.js';
import type { DadosDaLinha } from './quadro.js';

/** Where a lawsuit of these courts is looked up by hand. */
const PORTAIS_PADRAO: Readonly<Record<string, ConsultaManual>> = {
  tjrj: {
    tribunal: 'TJRJ',
    titulo: 'Consulta pública no portal do TJRJ',
    url: 'https://www.tjrj.jus.br/consultas/processos-jud/formas-dispo-consultas',
    modo: 'manual',
  },
  tjsp: {
    tribunal: 'TJSP',
    titulo: 'Consulta processual pública no e-SAJ',
    url: 'https://esaj.tjsp.jus.br/esaj?servico=190090',
    modo: 'manual',
  },
};

export function consultasManuais(numero: string): ConsultaManual[] {
  const portal = PORTAIS_PADRAO[aliasSugerido(numero) ?? ''];
  return portal ? [portal] : [];
}

/** The court of a number, and where the user can look it up when the automatic query fails. */
export function linkDoTribunal({ linkTribunal }: Opcoes, numero: string): DadosDaLinha {
  let link: { tribunal: string; url: string } | null | undefined;
  try {
    link = linkTribunal?.(numero);
  } catch {
    // A number that the catalogue refuses may still name an index of the statistics.
  }
  const alias = aliasSugerido(numero);
  const tribunal = (link?.tribunal || alias || '').toUpperCase();
  if (!tribunal) return {};
  return { tribunal, url: link?.tribunal ? link.url || '' : (PORTAIS_PADRAO[alias ?? '']?.url ?? ''), numero };
}
