import type { Dados } from '../../shared/pedidos.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import type { LancamentoFinanceiro } from '../../shared/store/cadastros.js';
import { ORIGEM_DA_PREVISAO } from '../../shared/store/lancamentos.js';
import type { Processo } from '../../shared/store/processos.js';

type Honorarios = Pick<Processo, 'valorCausa' | 'percentualHonorarios' | 'estimado'>;

/** The fee that an amount in dispute and a percentage promise; both 0 when no forecast is wanted. */
export function valores(dados: { valorCausa?: unknown; percentualHonorarios?: unknown }): Honorarios {
  const valorCausa = Number(dados.valorCausa || 0);
  const percentualHonorarios = Number(dados.percentualHonorarios || 0);
  if (!(valorCausa >= 0 && valorCausa <= 1_000_000_000 && percentualHonorarios >= 0 && percentualHonorarios <= 100)) {
    throw recusaDe('valorCausa', 'Confira o valor da causa e o percentual (0 a 100).');
  }
  if ((valorCausa === 0) !== (percentualHonorarios === 0)) {
    throw recusaDe('valorCausa', 'A previsão precisa do valor da causa e do percentual.');
  }
  // A percentage of reais is a number of cents: whole cents, then reais again.
  return { valorCausa, percentualHonorarios, estimado: Math.round(valorCausa * percentualHonorarios) / 100 };
}

const descricaoDe = ({ cliente }: Processo): string => `Previsão de honorários — ${cliente || 'processo'}`;

type Sincronizacao = { alterado: false; razao?: string } | { alterado: true; registro?: LancamentoFinanceiro };

/**
 * Keeps one pending income entry in step with a lawsuit's fee forecast, and takes it away with the forecast: nobody owes
 * it any more. What was settled stays as it is, and one that has documents is cancelled, for their sake. `antes` is the
 * lawsuit before a change.
 */
export function sincronizar(
  processo: Processo,
  listar: (categoria: 'financeiro') => readonly LancamentoFinanceiro[],
  salvar: (categoria: 'financeiro', dados: Dados<LancamentoFinanceiro>) => LancamentoFinanceiro,
  excluir: (categoria: 'financeiro', id: string) => unknown,
  temDocumentos: (id: string) => boolean,
  antes = processo,
): Sincronizacao {
  const { estimado } = valores(processo);
  const previsto = listar('financeiro').find(
    (item) => item.processoId === processo.id && item.origem === ORIGEM_DA_PREVISAO,
  );
  if (estimado === 0) {
    if (previsto?.situacao !== 'Pendente') return { alterado: false, razao: 'Sem previsão' };
    // Without the mark it is an entry like any other: another forecast may follow.
    if (temDocumentos(previsto.id)) salvar('financeiro', { ...previsto, situacao: 'Cancelado', origem: '' });
    else excluir('financeiro', previsto.id);
    return { alterado: true };
  }
  if (previsto && previsto.situacao !== 'Pendente') {
    return { alterado: false, razao: 'A previsão já foi recebida ou cancelada. Confira-a no Financeiro' };
  }
  const descricao = descricaoDe(processo);
  const doOutroCliente = previsto?.descricao !== descricao && previsto?.descricao === descricaoDe(antes);
  if (previsto?.valor === estimado && !doOutroCliente) return { alterado: false };

  // The date and the notes that somebody has added since are his.
  const { vencimento = '', observacoes = 'Estimativa: o percentual sobre o valor da causa.' } = previsto ?? {};
  const registro = salvar('financeiro', {
    ...previsto,
    descricao,
    tipo: 'Receita',
    valor: estimado,
    vencimento,
    situacao: 'Pendente',
    categoria: 'Honorários previstos',
    processoId: processo.id,
    origem: ORIGEM_DA_PREVISAO,
    observacoes,
  });
  return { alterado: true, registro };
}
