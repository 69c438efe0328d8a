import { type Conferencia, cobrir, respondeuNaVez } from '../../shared/consultation/conferencia.js';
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

export function conferir({ processos, acompanhamentos, falha }: Acompanhado, agora = Date.now()): Conferencia {
  // What the user chose to follow is due. One of the office's own only counts as silent when it was asked for in vain.
  const pedidos = processos.filter(
    ({ monitorado, ultimaFalha, ultimaConsulta }) => monitorado || ultimaFalha || respondeuNaVez(ultimaConsulta, agora),
  );
  const respostas = (tipo: AcompanhamentoDjen['tipo']) =>
    soNoDiario(acompanhamentos, processos)
      .filter((alvo) => alvo.tipo === tipo)
      .map(({ ultimaConsultaEm }) => ultimaConsultaEm ?? '');
  const noDiario = (alvos: readonly ProcessoDoBanco[]) => alvos.map(({ diarioEm }) => diarioEm);
  const semPedido = pedidos.filter(({ verificacao }) => verificacao?.tipo !== 'verificacao');
  const deles = pedidos.map(({ ultimaConsulta }) => ultimaConsulta);
  return {
    processos: { ...cobrir(deles, agora), total: processos.length },
    esperam: processos.length - pedidos.length,
    tribunais: cobrir(
      semPedido.map(({ tribunalEm }) => tribunalEm),
      agora,
    ),
    oabs: cobrir(respostas('oab'), agora),
    djen: cobrir([...respostas('cnj'), ...noDiario(pedidos)], agora),
    publicacoes: cobrir(noDiario(processos.filter(({ carteira }) => carteira)), agora),
    falha,
  };
}
