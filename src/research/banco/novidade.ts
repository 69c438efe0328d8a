import type { MudancaProcesso, PublicacaoDoProcesso } from '../../shared/research/banco-processos.js';
import { calcularSituacao } from './juntar.js';
import type { RegistroBanco } from './registro.js';

/** What of a new reading the office is told. */

export const seguido = ({ monitorado, carteira }: RegistroBanco): boolean => monitorado !== false || carteira === true;

/** Nothing where nobody follows the lawsuit, or nothing happened. */
export function mudancaDe(
  anterior: RegistroBanco,
  registro: RegistroBanco,
  movimentos: readonly { id: string; data: string; nome: string }[],
  publicacoes: readonly PublicacaoDoProcesso[],
): MudancaProcesso | undefined {
  if (!seguido(registro)) return undefined;
  // Of a lawsuit that is only registered, its movements are nobody's news.
  const monitorado = registro.monitorado !== false;
  const novas = monitorado ? movimentos : [];
  // By today's rules: what an earlier version called by another name hasn't changed.
  const situacaoAntes = calcularSituacao(anterior)?.rotulo ?? '';
  const agora = registro.situacao?.rotulo ?? '';
  const mudou = monitorado && Boolean(situacaoAntes && agora) && situacaoAntes !== agora;
  if (!novas.length && !publicacoes.length && !mudou) return undefined;
  return {
    numero: registro.numero,
    numeroFormatado: registro.numeroFormatado,
    tribunal: registro.tribunal,
    classe: registro.classe,
    novas: novas.map(({ id, data, nome }) => ({ id, data, nome })),
    publicacoes,
    situacaoAntes,
    situacaoDepois: monitorado && agora !== situacaoAntes ? agora : '',
  };
}
