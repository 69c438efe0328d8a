import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { lerLista } from '../../disk/json.js';
import { formatarCNJ } from '../../shared/cnj.js';
import { type AlertaDjen, MUDANCAS_DE_PROCESSOS, type NovidadeDjen } from '../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../shared/datas.js';
import type { MudancaProcesso } from '../../shared/research/banco-processos.js';
import { mensagemDe, somenteDigitos } from '../../shared/texto.js';
import { type LoteDeNovidades, registrar } from './alertas-djen.js';
import { sha256 } from './sha256.js';

// The one road for news: whatever a reading finds is told once by the alert box and once by the desktop.

/** The changes of one write of the process bank, with the day on which they were found. */
interface Lote {
  mudancas: readonly MudancaProcesso[];
  dia: string;
}

/** A notice of the desktop. */
export interface AvisoDeNovidade {
  titulo: string;
  corpo: string;
}

interface Opcoes {
  pasta: string;
  avisar(aviso: AvisoDeNovidade): unknown;
  /** What the user reads of a failure. */
  comoFrase?: (erro: unknown) => string;
  agora?: () => Date;
}

function comoNovidades({ mudancas, dia }: Lote): readonly NovidadeDjen[] {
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

/** By the keys under which the follow-ups of lawyers find the same. */
const comoPublicacoes = ({ numero, publicacoes }: MudancaProcesso): readonly NovidadeDjen[] =>
  publicacoes.map(({ chave, ...publicacao }) => ({ ...publicacao, processo: numero, chave: sha256(chave) }));

function resumoNotificacao(mudancas: readonly MudancaProcesso[]): string {
  const [mudanca] = mudancas;
  if (!mudanca) return '';
  if (mudancas.length > 1) return `${mudancas.length} processos monitorados com novidade.`;
  const { situacaoDepois, novas, publicacoes } = mudanca;
  const publicada = publicacoes[0] && `${publicacoes[0].tipo || 'publicação'} no DJEN`;
  const novidade = situacaoDepois ? `situação ${situacaoDepois}` : novas[0]?.nome || publicada || 'nova movimentação';
  return `${mudanca.numeroFormatado || mudanca.numero}: ${novidade}`;
}

export type Alertas = ReturnType<typeof criarAlertas>;

export function criarAlertas({ pasta, avisar, comoFrase = mensagemDe, agora = () => new Date() }: Opcoes) {
  /** Why the box couldn't take the last news, until it takes some. */
  let falha = '';

  /** Fails when the box can't be read or written: who found the news must find them again. */
  function guardar(lotes: readonly LoteDeNovidades[]): readonly AlertaDjen[] {
    try {
      const criados = lotes.flatMap((lote) => registrar(pasta, lote));
      falha = '';
      return criados;
    } catch (erro) {
      falha = comoFrase(erro);
      console.warn('Novidades não guardadas:', falha);
      throw new Error(falha, { cause: erro });
    }
  }

  function contarMudancas(lote: Lote): void {
    const movimentos = {
      acompanhamentoId: MUDANCAS_DE_PROCESSOS,
      origem: 'Processo monitorado',
      novidades: comoNovidades(lote),
    };
    const publicacoes = { acompanhamentoId: '', origem: '', novidades: lote.mudancas.flatMap(comoPublicacoes) };
    // Some may have been told already, for a lawyer whom they name.
    const contados = new Set(guardar([movimentos, publicacoes]).map(({ processo }) => somenteDigitos(processo)));
    if (!contados.size) return;
    avisar({
      titulo: 'Vestorin — novidade em processo monitorado',
      corpo: resumoNotificacao(lote.mudancas.filter(({ numero }) => contados.has(numero))).slice(0, 200),
    });
  }

  return {
    falha: (): string => falha,

    /** What any reading changed in the office's lawsuits. */
    alertarMudancas: (mudancas: readonly MudancaProcesso[]): void =>
      contarMudancas({ mudancas, dia: diaDoCarimbo(agora().toISOString()) }),

    /** What the gazette published for a lawyer or a lawsuit that is watched there. Answers how many alerts came of it. */
    alertarPublicacoes(lote: LoteDeNovidades): number {
      const criados = guardar([lote]);
      // Others may have been told for another lawyer.
      const [nova] = criados;
      if (!nova) return 0;
      // Who is watched may be the lawsuit itself.
      const [processo, origem] = [nova.processo, lote.origem].map(formatarCNJ);
      const corpo =
        criados.length > 1
          ? `${criados.length} publicações novas (${origem}).`
          : `${processo}: ${nova.tipo}${origem === processo ? '' : ` (${origem})`}`;
      avisar({ titulo: 'Vestorin — publicação nova no DJEN', corpo });
      return criados.length;
    },

    /** Earlier versions put aside what the box couldn't take. */
    contarAdiados(): void {
      const arquivo = join(pasta, 'alertas-adiados.json');
      if (!existsSync(arquivo)) return;
      for (const { mudancas, dia } of lerLista<Lote>(arquivo)) {
        contarMudancas({ dia, mudancas: mudancas.map((mudanca) => ({ ...mudanca, publicacoes: [] })) });
      }
      rmSync(arquivo);
    },
  };
}
