import type { MotivoDaFonte } from '../../shared/research/motivos.js';
import type { FalhaHttp } from './baixar.js';

/** Why a robot gives no reading, and what is left to do. */
export interface FalhaDoRobo extends Error {
  motivo?: MotivoDaFonte;
  /** A person can finish the consultation there. */
  manual?: { tribunal: string; url: string };
  /** The page didn't come. */
  semDados?: true;
  /** No robot reads this court. */
  semRobo?: true;
}

interface Portal {
  tribunal: string;
  url: string;
}

/** The robot stops here: whatever the court asks for is for a person to answer. */
export const parar = (manual: Portal, mensagem: string, motivo?: MotivoDaFonte): FalhaDoRobo =>
  Object.assign(new Error(mensagem), { manual, ...(motivo && { motivo }) });

const PORTAL = 'Use o site do tribunal.';

function motivoIndisponivel({ httpStatus = 0, message }: FalhaHttp): string {
  if (httpStatus === 429) {
    return `o site pediu uma pausa. Tente de novo em alguns minutos.`;
  }
  if ([401, 403].includes(httpStatus)) return `o site recusou a consulta. ${PORTAL}`;
  if ([400, 404, 405, 406, 410, 501].includes(httpStatus)) {
    return `o site não aceita esta consulta. ${PORTAL}`;
  }
  if (httpStatus >= 500) {
    return 'o site está com problemas. Tente mais tarde.';
  }
  return `não foi possível consultar (${message || 'sem conexão'}). ${PORTAL}`;
}

export const indisponivel = (manual: Portal, causa: unknown): FalhaDoRobo =>
  Object.assign(new Error(`${manual.tribunal}: ${motivoIndisponivel(causa as FalhaHttp)}`, { cause: causa }), {
    manual,
    semDados: true as const,
  });
