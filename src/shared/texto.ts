/** Text of an outside value; nothing for null and undefined. */
export const comoTexto = (valor: unknown): string => (valor === undefined || valor === null ? '' : String(valor));

/** The beginning of an outside text, without white space around it. */
export const cortar = (valor: unknown, limite: number): string => comoTexto(valor).trim().slice(0, limite);

/** In lower case as Portuguese writes it: names that differ only in their letter case are the same. */
export const minusculas = (valor: unknown): string => comoTexto(valor).toLocaleLowerCase('pt-BR');

/** Without accents and in lower case, as searches and choices compare. */
export const semAcentos = (valor: unknown): string =>
  comoTexto(valor)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/**
 * The form in which names of people are compared: two names are the same when their forms are. Telephones and word
 * processors write another apostrophe than keyboards do.
 */
export const nomeComparavel = (valor: unknown): string =>
  semAcentos(valor)
    .trim()
    .replace(/\s+/g, ' ')
    .replace(/[’‘´`]/g, "'");

export const somenteDigitos = (valor: unknown): string => comoTexto(valor).replace(/\D/g, '');

/** One at sign, no white space, and a dot with characters on both sides after it. */
export const emailValido = (valor: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(valor);

/** The form in which e-mail addresses are compared and kept. */
export const emailComparavel = (valor: unknown): string => comoTexto(valor).trim().toLowerCase();

/** An outside value as a record of unknown members, or undefined when it is no object or a list. */
export const comoRegistro = (valor: unknown): Record<string, unknown> | undefined =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor) ? (valor as Record<string, unknown>) : undefined;

export const comoLista = (valor: unknown): readonly unknown[] => (Array.isArray(valor) ? valor : []);

/** The record that a stored text holds as JSON, or undefined when it can't be read as one. */
export function registroDoJson(texto: string | null): Record<string, unknown> | undefined {
  try {
    return comoRegistro(JSON.parse(texto ?? ''));
  } catch {
    return undefined;
  }
}

/** The message of whatever was thrown. */
export const mensagemDe = (erro: unknown): string => (erro instanceof Error ? erro.message : comoTexto(erro));

/** For sorting stamps and dates, whose order is that of their characters. */
export const ordemDeTexto = (a: string, b: string): number => Number(a > b) - Number(a < b);

/** What the user reads of a failure: without the class names that some errors put in front of their message. */
export const limparErro = (mensagem: unknown): string => comoTexto(mensagem).replace(/^(?:[A-Za-z]*Error:\s*)+/, '');
