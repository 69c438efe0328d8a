import type { ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { mensagemDe } from '../../../shared/texto.js';
import { falhou } from '../textos.js';

const INTERVALO = 600;

/** What a page shows of a search: where it stands in words, and whether it can be begun again. */
export interface Andamento {
  texto: string;
  deNovo: boolean;
  /** What there is of the result. */
  resumo?: ResumoConsulta;
}

/** The sources that a running search still waits for, so that nobody takes silence for an answer. */
function progresso({ fontes, processos }: ResumoConsulta): string {
  const esperadas = fontes.filter(({ estado }) => estado === 'em andamento').map(({ nome }) => nome);
  const jaHa = processos.length ? ' você já pode consultar os processos encontrados.' : '';
  return `Pesquisando…${jaHa}${esperadas.length ? ` Aguardando: ${esperadas.join(', ')}.` : ''}`;
}

function conclusao(resumo: ResumoConsulta): string {
  if (resumo.status === 'indisponivel') return 'Nenhuma fonte respondeu (veja abaixo).';
  if (falhou(resumo)) return 'Pesquisa concluída com avisos (veja abaixo).';
  if (resumo.itens.some(({ leituraResumo }) => leituraResumo)) {
    return 'Processo localizado. O resumo está disponível; histórico completo não confirmado.';
  }
  return 'Pesquisa concluída.';
}

/** Reports a search of the core's queue until it ends, the time is over or `continua` says no. */
export async function* seguirBusca(id: string, ate: number, continua: () => boolean): AsyncGenerator<Andamento> {
  let resumo: ResumoConsulta | undefined;
  const interrompida = (texto: string): Andamento => ({
    texto,
    deNovo: true,
    resumo: resumo && { ...resumo, parcial: false, status: null },
  });
  while (Date.now() < ate) {
    try {
      resumo = await vestorin.situacaoConsultaJudicial(id);
    } catch (erro) {
      if (continua()) yield interrompida(`Não foi possível acompanhar a atualização: ${mensagemDe(erro)}`);
      return;
    }
    if (!continua()) return;
    if (resumo.estado === 'erro') {
      yield interrompida(resumo.erro || 'Não foi possível concluir. Resultados recebidos preservados.');
      return;
    }
    if (resumo.estado === 'concluida') {
      yield { texto: conclusao(resumo), deNovo: falhou(resumo), resumo: { ...resumo, parcial: false } };
      return;
    }
    yield { texto: progresso(resumo), deNovo: false, resumo: { ...resumo, parcial: true } };
    await new Promise((cumprir) => setTimeout(cumprir, INTERVALO));
    if (!continua()) return;
  }
  yield interrompida('A pesquisa demorou mais que o esperado. Os resultados recebidos foram preservados.');
}
