import { comoRegistro } from '../texto.js';

const MOTIVOS = [
  'verificacao',
  'login',
  'segredo',
  'nao_encontrado',
  'prazo',
  'conexao',
  /** Somebody between it and this computer opens protected connections, and isn't trusted. */
  'certificado',
  /** It was silent to others a moment ago, and wasn't asked. */
  'poupada',
  /** It was asked too fast. */
  'limite',
  /** It says itself that it can't answer now. */
  'indisponivel',
  /** It refuses in words of its own, which the sentence repeats. */
  'recusada',
  /** It found more than it is willing to show. */
  'muitos',
  /** What came isn't what it answers with. */
  'formato',
  /** It refuses the key of this installation, or there is none. */
  'chave',
  'sem_chave',
  /** The lawyer closed the court's window. */
  'fechada',
  /** It can't be asked for such a thing. */
  'nao_aceita',
] as const;

/** Why a source gave no answer. Whoever acts on a failure reads this; the sentence beside it may change at any time. */
export type MotivoDaFonte = (typeof MOTIVOS)[number];

export const falhaPor = (motivo: MotivoDaFonte, mensagem: string): Error & { motivo: MotivoDaFonte } =>
  Object.assign(new Error(mensagem), { motivo });

export const motivoDe = (erro: unknown): MotivoDaFonte | undefined =>
  MOTIVOS.find((motivo) => motivo === comoRegistro(erro)?.motivo);
