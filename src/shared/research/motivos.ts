import { comoRegistro } from '../texto.js';

const MOTIVOS = ['verificacao', 'login', 'segredo', 'nao_encontrado', 'prazo'] as const;

/** Why a source gave no answer. Whoever acts on a failure reads this; the sentence beside it may change at any time. */
export type MotivoDaFonte = (typeof MOTIVOS)[number];

export const falhaPor = (motivo: MotivoDaFonte, mensagem: string): Error & { motivo: MotivoDaFonte } =>
  Object.assign(new Error(mensagem), { motivo });

export const motivoDe = (erro: unknown): MotivoDaFonte | undefined =>
  MOTIVOS.find((motivo) => motivo === comoRegistro(erro)?.motivo);
