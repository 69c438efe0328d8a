import type { Dados } from '../../shared/pedidos.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import type { LancamentoFinanceiro } from '../../shared/store/cadastros.js';
import type { Processo } from '../../shared/store/processos.js';

type Honorarios = Pick<Processo, 'valorCausa' | 'percentualHonorarios' | 'estimado'>;

/** The mark by which a lawsuit's forecast is found again among the finance entries. */
const ORIGEM = 'honorarios-percentuais-v526';

/** Whether an entry is the forecast that the application made by itself, and that nobody has settled. */
export const ePrevisao = ({ origem, situacao }: Partial<LancamentoFinanceiro>): boolean =>
  origem === ORIGEM && situacao === 'Pendente';

/** The fee that an amount in dispute and a percentage promise; both 0 when no forecast is wanted. */
export function valores(dados: { valorCausa?: unknown; percentualHonorarios?: unknown }): Honorarios {
  const valorCausa = Number(dados.valorCausa || 0);
  const percentualHonorarios = Number(dados.percentualHonorarios || 0);
  if (!(valorCausa >= 0 && valorCausa <= 1_000_000_000 && percentualHonorarios >= 0 && percentualHonorarios <= 100)) {
    throw recusaDe('valorCausa', 'Valor da causa ou percentual de honorários inválido.');
  }
  if ((valorCausa === 0) !== (percentualHonorarios === 0)) {
    throw recusaDe('valorCausa', 'Para calcular a previsão, preencha ambos os valores acima de zero.');
  }
  // A percentage of reais is a number of cents: whole cents, then reais again.
  return { valorCausa, percentualHonorarios, estimado: Math.round(valorCausa * percentualHonorarios) / 100 };
}

type Sincronizacao = { alterado: false; razao?: string } | { alterado: true; registro: LancamentoFinanceiro };

/** Keeps one pending income entry in step with a lawsuit's fee forecast; what was settled stays as it is. */
export function sincronizar(
  processo: Processo,
  listar: (categoria: 'financeiro') => readonly LancamentoFinanceiro[],
  salvar: (categoria: 'financeiro', dados: Dados<LancamentoFinanceiro>) => LancamentoFinanceiro,
): Sincronizacao {
  const { estimado } = valores(processo);
  if (estimado === 0) return { alterado: false, razao: 'Sem previsão' };

  const previsto = listar('financeiro').find((item) => item.processoId === processo.id && item.origem === ORIGEM);
  if (previsto && previsto.situacao !== 'Pendente') {
    return { alterado: false, razao: 'Lançamento já possui baixa ou cancelamento; exige conferência manual' };
  }
  if (previsto?.valor === estimado) return { alterado: false };

  const registro = salvar('financeiro', {
    ...previsto,
    descricao: `Previsão de honorários — ${processo.cliente || 'processo'}`,
    tipo: 'Receita',
    valor: estimado,
    vencimento: '',
    situacao: 'Pendente',
    categoria: 'Honorários previstos',
    processoId: processo.id,
    origem: ORIGEM,
    observacoes:
      'Estimativa baseada no valor da causa e no percentual informado. Não representa pagamento exigível nem recebido.',
  });
  return { alterado: true, registro };
}
