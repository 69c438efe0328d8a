import { comoRegistro } from './texto.js';

/** The field of a form that a refusal is about. It travels beside the sentence, and the form marks it. */
export interface CampoRecusado {
  campo: string;
  /** What is said under the field, where that isn't the sentence itself. */
  noCampo?: string;
}

export const recusaDe = (campo: string, mensagem: string, noCampo?: string): Error & CampoRecusado =>
  Object.assign(new Error(mensagem), { campo, ...(noCampo && { noCampo }) });

export function campoRecusado(erro: unknown): CampoRecusado | undefined {
  const { campo, noCampo } = comoRegistro(erro) ?? {};
  return typeof campo === 'string' ? { campo, ...(typeof noCampo === 'string' && { noCampo }) } : undefined;
}
