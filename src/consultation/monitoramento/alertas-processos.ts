import { join } from 'node:path';
import { lerLista } from '../../disk/json.js';
import type { NovidadeDjen } from '../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../shared/datas.js';
import type { MudancaProcesso, OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import { mensagemDe } from '../../shared/texto.js';
import { registrar } from './alertas-djen.js';
import { gravar } from './arquivo.js';

// What changed in the monitored lawsuits, told once in the alert box and once by the desktop.

/** The changes of one write of the process bank, with the day on which they were found. */
interface Lote {
  mudancas: readonly MudancaProcesso[];
  dia: string;
}

interface Opcoes {
  pasta: string;
  /** Shows a notice of the desktop. */
  avisar(texto: string): unknown;
  agora?: () => Date;
}

function paraAlertas({ mudancas, dia }: Lote): readonly NovidadeDjen[] {
  return mudancas.flatMap((mudanca) => {
    const { numero, situacaoAntes, situacaoDepois, novas } = mudanca;
    const comum = {
      processo: mudanca.numeroFormatado || numero,
      orgao: [mudanca.tribunal, mudanca.classe].filter(Boolean).join(' · '),
    };
    const situacao = {
      ...comum,
      // The movement that brought it tells this change from the same one at another time.
      chave: `sit:${numero}:${situacaoAntes}>${situacaoDepois}:${novas[0]?.id || dia}`,
      tipo: `Situação mudou: ${situacaoAntes || '—'} → ${situacaoDepois}`,
      data: dia,
    };
    const movimentos = novas.map(({ id, data, nome }) => ({
      ...comum,
      chave: `mov:${numero}:${id || `${data}|${nome}`}`,
      tipo: `Nova movimentação: ${nome}`,
      data: data.slice(0, 10),
    }));
    return situacaoDepois ? [situacao, ...movimentos] : movimentos;
  });
}

function resumoNotificacao(mudancas: readonly MudancaProcesso[]): string {
  const [mudanca] = mudancas;
  if (!mudanca) return '';
  if (mudancas.length > 1) return `${mudancas.length} processos monitorados com novidade.`;
  const { situacaoDepois, novas } = mudanca;
  const novidade = situacaoDepois ? `situação ${situacaoDepois}` : novas[0]?.nome || 'nova movimentação';
  return `${mudanca.numeroFormatado || mudanca.numero}: ${novidade}`;
}

export type AlertasDeProcessos = ReturnType<typeof criarAlertasDeProcessos>;

export function criarAlertasDeProcessos({ pasta, avisar, agora = () => new Date() }: Opcoes) {
  const arquivo = join(pasta, 'alertas-adiados.json');
  let adiados = lerAdiados(arquivo);

  function contar(lote: Lote): void {
    const { criados } = registrar(pasta, {
      acompanhamentoId: 'processos-monitorados',
      origem: 'Processo monitorado',
      novidades: paraAlertas(lote),
    });
    if (criados) avisar(resumoNotificacao(lote.mudancas).slice(0, 200));
  }

  function guardarAdiados(lotes: readonly Lote[]): void {
    adiados = lotes;
    gravar(arquivo, lotes);
  }

  return {
    /**
     * Tells what an automatic update found; whatever else wrote to the bank was on the user's screen already. The bank
     * won't offer the same changes again, so those that the alert box can't take now are kept for `contarAdiados`.
     */
    alertarMudancas(mudancas: readonly MudancaProcesso[], { origem }: { origem: OrigemDaEscrita }): void {
      if (origem !== 'atualizacao' || !mudancas.length) return;
      const lote = { mudancas, dia: diaDoCarimbo(agora().toISOString()) };
      try {
        contar(lote);
      } catch (erro) {
        console.warn('Alertas adiados:', mensagemDe(erro));
        guardarAdiados([...adiados, lote]);
      }
    },

    contarAdiados(): void {
      if (!adiados.length) return;
      for (const lote of adiados) contar(lote);
      guardarAdiados([]);
    },
  };
}

function lerAdiados(arquivo: string): readonly Lote[] {
  try {
    return lerLista<Lote>(arquivo, 'Alertas adiados inválidos');
  } catch (erro) {
    console.warn('Alertas adiados não lidos:', mensagemDe(erro));
    return [];
  }
}
