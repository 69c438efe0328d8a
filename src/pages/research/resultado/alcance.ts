import type { EstadoFonte, ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { faixa } from '../textos.js';

const escrito = (numero: number): string => numero.toLocaleString('pt-BR');

type ComLista = Pick<EstadoFonte, 'parcial' | 'tribunal'>;

function parteDe({ parcial, tribunal }: ComLista): string[] {
  if (!parcial) return [];
  const { de, lidos, total, ouMais } = parcial;
  const lugar = tribunal ? ` no ${tribunal}` : '';
  if (!total) return [`${escrito(lidos)} ${de}${lugar}, e há mais`];
  return [`${escrito(lidos)} de ${ouMais ? 'mais de ' : ''}${escrito(total)} ${de}${lugar}`];
}

/** Which lists go on at their source; nothing where all are whole. */
export function listasParciais(fontes: readonly ComLista[]): string {
  const partes = fontes.flatMap(parteDe);
  return partes.length ? `Lista parcial: ${partes.join('; ')}.` : '';
}

/** How old a result is and how complete. */
export function alcance(resumo: ResumoConsulta): HTMLElement[] {
  const { consultadoEm, fontes, tipo } = resumo;
  const respondido = fontes.some(({ estado, deHoje }) => estado === 'consultada' && deHoje !== false);
  const quando = respondido && consultadoEm ? [el('p', `Consultado em ${momento(consultadoEm)}.`, 'dica')] : [];
  const parciais = listasParciais(fontes);
  const conselho = tipo === 'nome' ? ' Restrinja a busca.' : '';
  return [...quando, ...(parciais ? [faixa(parciais + conselho)] : [])];
}
