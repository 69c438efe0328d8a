import type { ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { plural } from '../../base/formatos.js';
import { emPalavras } from '../../base/mensagens.js';
import { falhou } from '../textos.js';
import type { criarLeituras } from '../tribunal/leituras-no-tribunal.js';

const INTERVALO = 600;

/** What a page shows of a search: where it stands in words, and whether it can be begun again. */
interface Andamento {
  texto: string;
  deNovo: boolean;
  /** Nothing will be added. */
  fim: boolean;
  /** What there is of the result. */
  resumo?: ResumoConsulta;
}

/** What a running search still waits for, so that nobody takes silence for an answer. */
function progresso({ estado, naFrente, fontes, processos }: ResumoConsulta): string {
  if (estado === 'aguardando') {
    const aguardam = naFrente === 1 ? 'aguarda' : 'aguardam';
    return `Na fila: ${plural(naFrente, 'pesquisa anterior', 'pesquisas anteriores')} ainda ${aguardam} as fontes.`;
  }
  const esperadas = fontes
    .filter(({ estado }) => estado === 'em andamento')
    .map(({ nome, emPausa, detalhe }) => (emPausa ? `${nome} (${detalhe})` : nome));
  const jaHa = processos.length ? ' O que já chegou está abaixo.' : '';
  return `Pesquisando…${jaHa}${esperadas.length ? ` Aguardando: ${esperadas.join(', ')}.` : ''}`;
}

function conclusao(resumo: ResumoConsulta): string {
  if (resumo.status === 'indisponivel') return 'Nenhuma fonte respondeu (veja abaixo).';
  if (falhou(resumo)) return 'Pesquisa concluída, mas nem todas as fontes responderam (veja abaixo).';
  if (resumo.fontes.some(({ parcial }) => parcial)) return 'Pesquisa concluída em parte (veja abaixo).';
  if (resumo.itens.some(({ leituraResumo }) => leituraResumo)) {
    return 'Processo encontrado: por enquanto, só o resumo.';
  }
  return 'Pesquisa concluída.';
}

export interface Busca {
  texto: string;
  id: string;
  /** How long it may run; the wait for its turn doesn't count. */
  limiteMs: number;
  /** What was last seen of it. */
  visto?: Andamento;
  /** What its user has obtained at the courts since. */
  leituras: ReturnType<typeof criarLeituras>;
}

/** Whether it may go better another time: what a source doesn't take, it won't take then. */
const adianta = ({ fontes }: ResumoConsulta): boolean =>
  fontes.some(({ estado, motivo }) => estado === 'falha' && motivo !== 'nao_aceita');

/** Reports a search of the core's queue until it ends, takes too long or `continua` says no. */
export async function* seguirBusca({ id, limiteMs, visto }: Busca, continua: () => boolean): AsyncGenerator<Andamento> {
  let resumo = visto?.resumo;
  const interrompida = (texto: string): Andamento => ({
    texto,
    deNovo: true,
    fim: true,
    resumo: resumo && { ...resumo, parcial: false, status: null },
  });
  for (;;) {
    try {
      resumo = await vestorin.situacaoConsultaJudicial(id);
    } catch (erro) {
      if (continua()) yield interrompida(`A pesquisa foi interrompida: ${emPalavras(erro)}`);
      return;
    }
    if (!continua()) return;
    if (resumo.estado === 'erro') {
      yield interrompida(resumo.erro || 'A pesquisa não terminou. O que já chegou está abaixo.');
      return;
    }
    if (resumo.estado === 'concluida') {
      yield { texto: conclusao(resumo), deNovo: adianta(resumo), fim: true, resumo: { ...resumo, parcial: false } };
      return;
    }
    if (resumo.estado === 'executando' && Date.now() > Date.parse(resumo.iniciadoEm) + limiteMs) {
      yield interrompida('A pesquisa demorou demais. O que já chegou está abaixo.');
      return;
    }
    yield { texto: progresso(resumo), deNovo: false, fim: false, resumo: { ...resumo, parcial: true } };
    await new Promise((cumprir) => setTimeout(cumprir, INTERVALO));
    if (!continua()) return;
  }
}
