import { type Cancelado, local } from '../pedidos.js';

/**
 * What stands between two pairs of braces. Whoever writes {{endereço}} or {{nome do cliente}} means a placeholder too, and
 * has to hear that it is none.
 */
export const MARCADOR = /\{\{([^{}]{1,80})\}\}/g;

/** The places that an office's own Word model marks for filling, as in {{cliente}}. */
export interface AnaliseModeloDocx {
  campos: readonly string[];
  /** Those that nothing is known about. */
  desconhecidos: readonly string[];
  /** Why a file that is no Word model can't be filled. */
  aviso?: string;
}

interface ModeloPreenchido {
  salvo: true;
  campos: readonly string[];
  /** The name that the user gave to the new document. */
  arquivo: string;
  /** What to look at in it, a sentence each. */
  conferir: readonly string[];
}

export const pedidosDeModelosProprios = {
  modeloCampos: local<(modeloId: string) => AnaliseModeloDocx>('repositorio:modeloCampos'),
  gerarModeloEscritorio:
    local<(modeloId: string, processoId: string) => ModeloPreenchido | Cancelado>('repositorio:modeloGerar'),
};
