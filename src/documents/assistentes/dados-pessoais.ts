const EMAIL = /\b[\w.+-]+@[\w.-]+\.[a-z]{2,}\b/i;
const CPF_FORMATADO = /\b\d{3}\.\d{3}\.\d{3}-?\d{2}\b/;

const contem = (texto: string, padroes: readonly RegExp[]): boolean => padroes.some((padrao) => padrao.test(texto));

/** What a person or a company could be found by, however it is written. */
export const temDadosPessoais = (texto: string): boolean =>
  contem(texto, [EMAIL, /\b\d{3}[. ]?\d{3}[. ]?\d{3}[- ]?\d{2}\b/, /\b\d{2}\.?\d{3}\.?\d{3}\/?\d{4}-?\d{2}\b/]);

/** What a search of the public collection has no use for. Companies are a public matter. */
export const temDadosDeProcesso = (texto: string): boolean =>
  contem(texto, [EMAIL, CPF_FORMATADO, /\b(?:\d{11}|\d{20})\b/, /\b\d{7}-\d{2}\.\d{4}\.\d\.\d{2}\.\d{4}\b/]);

export const semDadosPessoais = (texto: string): boolean => !contem(texto, [EMAIL, CPF_FORMATADO]);
