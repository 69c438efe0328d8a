/** A letter counts by its place in the character table, as the Revenue writes the CNPJs of companies since 2026. */
const valorDe = (caractere: string): number => caractere.charCodeAt(0) - 48;

/** Weights run upwards from the right, from 2; those of a CNPJ begin again after 9. */
function digitoVerificador(base: string, maiorPeso: number): string {
  const soma = [...base]
    .reverse()
    .reduce((total, caractere, posicao) => total + valorDe(caractere) * (2 + (posicao % (maiorPeso - 1))), 0);
  return String(soma % 11 < 2 ? 0 : 11 - (soma % 11));
}

function confere(documento: string, maiorPeso: number): boolean {
  if (/^(.)\1+$/.test(documento)) return false;
  const base = documento.slice(0, -2);
  const primeiro = digitoVerificador(base, maiorPeso);
  return documento.endsWith(primeiro + digitoVerificador(base + primeiro, maiorPeso));
}

/** Eleven digits, of which the last two follow from the others. */
export const cpfValido = (texto: string): boolean => /^\d{11}$/.test(texto) && confere(texto, 11);

/** Twelve digits or capital letters, and the two digits that follow from them. */
export const cnpjValido = (texto: string): boolean => /^[A-Z\d]{12}\d{2}$/.test(texto) && confere(texto, 9);
