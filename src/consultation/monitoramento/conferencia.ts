import { validar } from '../../shared/cnj.js';
import { type Conferencia, cobrir, type Resposta, respondeuNaVez } from '../../shared/consultation/conferencia.js';
import type { AcompanhamentoDjen } from '../../shared/consultation/monitoramento.js';
import type { ProcessoDoBanco } from '../../shared/research/banco-processos.js';

export interface BancoSeguido {
  /** Reads a large bank without holding up others. */
  adiantar(): Promise<void>;
  /** The lawsuits that the office follows or has registered. */
  seguidos(): readonly ProcessoDoBanco[];
}

interface Acompanhado {
  processos: readonly ProcessoDoBanco[];
  acompanhamentos: readonly AcompanhamentoDjen[];
  falha: string;
}

/**
 * The follow-ups that nobody else asks for. A lawsuit that the process bank follows is read there; earlier versions gave
 * it a follow-up besides.
 */
function soNoDiario(
  acompanhamentos: readonly AcompanhamentoDjen[],
  processos: readonly ProcessoDoBanco[],
): readonly AcompanhamentoDjen[] {
  const noBanco = new Set(processos.map(({ numero }) => numero));
  return acompanhamentos.filter(({ tipo, valor }) => tipo === 'oab' || !noBanco.has(valor));
}

/** Earlier versions told publications by the follow-up alone, and kept no time of the attempt. */
const jaEntregou = ({ tentadoEm, ultimaConsultaEm }: AcompanhamentoDjen): boolean =>
  Boolean(tentadoEm) && tentadoEm === ultimaConsultaEm;

/** Those that are to be asked for: one that the process bank has taken over, once more, to tell what it had still to tell. */
export function aConferir(
  acompanhamentos: readonly AcompanhamentoDjen[],
  processos: readonly ProcessoDoBanco[],
): readonly AcompanhamentoDjen[] {
  const proprios = new Set(soNoDiario(acompanhamentos, processos));
  return acompanhamentos.filter((alvo) => proprios.has(alvo) || !jaEntregou(alvo));
}

/** The sources of one update answer within minutes of each other, before it counts as made. */
const MESMA_VOLTA_MS = 3_600_000;

/** One source's last answer for a lawsuit. Where an update was made long after it, that one got none. */
const respostaDe = ({ ultimaFalha, ultimaConsulta }: ProcessoDoBanco, em: string): Resposta => ({
  em,
  emVao: Boolean(ultimaFalha) || Date.parse(ultimaConsulta) - (Date.parse(em) || 0) > MESMA_VOLTA_MS,
});

/** Nobody can answer for a mistyped number: no source is silent about it. */
const existe = ({ numero, ultimaConsulta }: ProcessoDoBanco): boolean => Boolean(ultimaConsulta) || validar(numero);

export function conferir({ acompanhamentos, falha, ...lido }: Acompanhado, agora = Date.now()): Conferencia {
  const processos = lido.processos.filter(existe);
  const respostas = (tipo: AcompanhamentoDjen['tipo']): Resposta[] =>
    soNoDiario(acompanhamentos, processos)
      .filter((alvo) => alvo.tipo === tipo)
      .map(({ ultimaConsultaEm, tentadoEm }) => {
        const em = ultimaConsultaEm ?? '';
        return { em, emVao: (tentadoEm ?? '') > em };
      });
  const noDiario = (alvos: readonly ProcessoDoBanco[]) => alvos.map((alvo) => respostaDe(alvo, alvo.diarioEm));
  const conferidos = processos.filter(({ ultimaConsulta }) => respondeuNaVez(ultimaConsulta, agora));
  const semPedido = conferidos.filter(({ verificacao }) => verificacao?.tipo !== 'verificacao');
  return {
    processos: cobrir(
      processos.map((processo) => respostaDe(processo, processo.ultimaConsulta)),
      agora,
    ),
    tribunais: cobrir(
      semPedido.map((processo) => respostaDe(processo, processo.verificacao?.emParte ? '' : processo.tribunalEm)),
      agora,
    ),
    oabs: cobrir(respostas('oab'), agora),
    djen: cobrir([...respostas('cnj'), ...noDiario(processos)], agora),
    publicacoes: cobrir(noDiario(processos.filter(({ carteira }) => carteira)), agora),
    falha,
  };
}
