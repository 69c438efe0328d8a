import { erro } from '../http/recusa.js';
import type { TipoDeItem } from '../shared/server/itens-modulares.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { type ItemLimpo, limpar } from './modulos.js';

/** What a package with other lists of a desktop may hold, as the desktop and both office servers check it. */

const permitidos = ['agenda', 'prazos', 'financeiro', 'departamentos', 'minutas', 'publicacoes'] as const;
const MAX_POR_MODULO = 150;
const UM_DIA = 24 * 60 * 60 * 1000;
export const MAX_TOTAL = 300;

interface ItemCopiado extends ItemLimpo {
  idOrigem: string;
}
type PacoteDeModulos = Partial<Record<TipoDeItem, ItemCopiado[]>>;

function prepararItens(itens: unknown): ItemCopiado[] {
  if (!Array.isArray(itens) || itens.length > MAX_POR_MODULO) {
    return erro(`Lote excede limite de ${MAX_POR_MODULO} por módulo`);
  }
  const vistos = new Set<string>();
  return itens.map((entrada) => {
    const item = comoRegistro(entrada) ?? erro('Item de importação inválido');
    const idOrigem = comoTexto(item.idOrigem || '');
    if (!idOrigem || idOrigem.length > 160 || vistos.has(idOrigem)) erro('ID de origem inválido ou repetido');
    vistos.add(idOrigem);
    return { idOrigem, ...limpar(item) };
  });
}

/**
 * Whether a record has changed on its desktop since it was copied. Another computer may have an older state of it, from a
 * backup; and one that was merely saved again says the same.
 */
export function mudou(copia: ItemLimpo, item: ItemLimpo): boolean {
  const { atualizadoEm: antes = '', ...dadosDaCopia } = copia.dados;
  const { atualizadoEm: agora = '', ...dados } = item.dados;
  const igual =
    (['titulo', 'descricao', 'situacao'] as const).every((campo) => copia[campo] === item[campo]) &&
    JSON.stringify(dadosDaCopia) === JSON.stringify(dados);
  // Clocks differ by minutes; a moment days ahead was a wrong clock's.
  return !igual && (agora >= antes || Date.parse(antes) > Date.now() + UM_DIA);
}

export function preparar(entrada: unknown): PacoteDeModulos {
  const modulos = Object.entries(comoRegistro(entrada) ?? erro('Módulos de importação inválidos'));
  if (modulos.some(([tipo]) => !permitidos.some((outro) => outro === tipo))) erro('Módulos de importação inválidos');
  const pacote = Object.fromEntries(modulos.map(([tipo, itens]) => [tipo, prepararItens(itens)]));
  const total = Object.values(pacote).reduce((soma, itens) => soma + itens.length, 0);
  return total > MAX_TOTAL ? erro(`Lote excede ${MAX_TOTAL} registros no total`) : pacote;
}
