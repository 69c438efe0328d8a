/*
 * Runs the two checks side by side and tells their outcome in one toast. Both are allowed to
 * settle, so that a failure of one doesn't lose what the other has counted.
 */
import type { Ocupado } from '../../shared/monitoramento.js';
import { mensagemDe } from '../../shared/texto.js';
import { plural } from '../base/formatos.js';
import { toast } from '../base/mensagens.js';
import { juntar } from './resultado-textos.js';

type Passada<R> = R | Ocupado;

/**
 * A pass that answers `ocupado` has no counts; the empty text it gives is filtered out by the
 * caller.
 */
function contarProcessos(passada: Passada<{ atualizados: number; novidades: number; falhas: number }>): string {
  if ('ocupado' in passada) return '';
  const { atualizados, novidades, falhas } = passada;
  return juntar([
    atualizados && plural(atualizados, 'processo reconsultado', 'processos reconsultados'),
    novidades && plural(novidades, 'movimentação nova', 'movimentações novas'),
    falhas && `${falhas} sem resposta das fontes`,
  ]);
}

/**
 * That there is nothing new is said only after something was checked: 4 `verificados` and 0
 * `novos` give 'DJEN verificado' and 'sem publicações novas', while 0 `verificados` give neither.
 */
function contarDjen(passada: Passada<{ verificados: number; novos: number; falhas: number }>): string {
  if ('ocupado' in passada) return '';
  const { verificados, novos, falhas } = passada;
  return juntar([
    verificados && 'DJEN verificado',
    verificados && (novos ? plural(novos, 'publicação nova', 'publicações novas') : 'sem publicações novas'),
    falhas && plural(falhas, 'falha no DJEN', 'falhas no DJEN'),
  ]);
}

/** One pass of both monitors now, and what came of it in one line. */
export async function verificarMonitorados(): Promise<void> {
  const [banco, djen] = await Promise.allSettled([vestorin.bancoAtualizarAgora(), vestorin.alertasVerificarAgora()]);
  const partes = [
    banco.status === 'fulfilled' && contarProcessos(banco.value),
    djen.status === 'fulfilled' && contarDjen(djen.value),
  ].filter(Boolean);
  // With both rejected, only the first one's reason is told. Whatever the other pass achieved
  // still stands before it.
  const falha = [banco, djen].find((passada) => passada.status === 'rejected');
  if (falha) toast(juntar([...partes, mensagemDe(falha.reason) || 'Falha ao verificar.']), true);
  else toast(partes.length ? `${juntar(partes)}.` : 'Tudo já foi verificado recentemente; nada pendente agora.');
}
