import { type Conferencia, cobrir } from '../../shared/consultation/conferencia.js';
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

export function conferir({ processos, acompanhamentos, falha }: Acompanhado, agora = Date.now()): Conferencia {
  const monitorados = processos.filter(({ monitorado }) => monitorado);
  const respostas = (tipo: AcompanhamentoDjen['tipo']) =>
    acompanhamentos.filter((alvo) => alvo.tipo === tipo).map(({ ultimaConsultaEm }) => ultimaConsultaEm ?? '');
  const noDiario = (alvos: readonly ProcessoDoBanco[]) => alvos.map(({ diarioEm }) => diarioEm);
  const semPedido = monitorados.filter(({ verificacao }) => verificacao?.tipo !== 'verificacao');
  return {
    processos: cobrir(
      monitorados.map(({ ultimaConsulta }) => ultimaConsulta),
      agora,
    ),
    tribunais: cobrir(
      semPedido.map(({ tribunalEm }) => tribunalEm),
      agora,
    ),
    oabs: cobrir(respostas('oab'), agora),
    djen: cobrir([...respostas('cnj'), ...noDiario(monitorados)], agora),
    publicacoes: cobrir(noDiario(processos.filter(({ carteira }) => carteira)), agora),
    falha,
  };
}
