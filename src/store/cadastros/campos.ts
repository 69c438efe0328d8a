import { campoLongo, recusaDe } from '../../shared/recusa-de-campo.js';
import { comoTexto } from '../../shared/texto.js';

/** Turns what a page sends for a field into what is stored; undefined leaves the stored value as it is. */
export type LeitorDeCampo = (valor: unknown, campo: string) => unknown;

const LIMITE_DE_TEXTO = 2000;
const VALOR_MAXIMO = 1_000_000_000;

export const texto: LeitorDeCampo = (valor, campo) => {
  const lido = comoTexto(valor).trim();
  if (lido.length > LIMITE_DE_TEXTO) throw campoLongo(campo, LIMITE_DE_TEXTO);
  return lido;
};

/** Only automatic entries carry it, and the form doesn't send it. */
export const textoMantido: LeitorDeCampo = (valor, campo) => (valor === undefined ? undefined : texto(valor, campo));

export const ids =
  (limite: number, recusa: string): LeitorDeCampo =>
  (valor, campo) => {
    const lista: unknown[] = Array.isArray(valor) ? valor : [];
    if (lista.length > limite || !lista.every((id) => typeof id === 'string' && id.length <= 100)) {
      throw recusaDe(campo, recusa);
    }
    return [...new Set(lista)].filter(Boolean);
  };

export const dinheiro: LeitorDeCampo = (entrada, campo) => {
  const valor = Number(entrada);
  const arredondado = Math.round(valor * 100) / 100;
  // The rounded amount counts: what is stored as 0 would be refused at its next save.
  if (valor > VALOR_MAXIMO) throw recusaDe(campo, 'Informe um valor de até 1 bilhão de reais');
  if (!(arredondado > 0)) throw recusaDe(campo, 'Informe um valor maior que zero');
  return arredondado;
};
