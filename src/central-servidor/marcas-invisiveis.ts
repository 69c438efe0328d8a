/**
 * Without what nobody sees but what changes how the rest is read: marks that turn letters around ("fdp.exe" reads
 * "exe.pdf") and orders to a terminal.
 */
export const semInvisiveis = (texto: string): string => texto.replace(/[\p{Cc}\u202a-\u202e\u2066-\u2069]/gu, '');
