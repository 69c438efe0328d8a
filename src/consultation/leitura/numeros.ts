import { somenteDigitos } from '../../shared/texto.js';
import { acimaDe, type Elemento, linkDentro, visivel } from './arvore.js';
import type { Captura } from './captura.js';
import { textoDe } from './texto.js';

const CNJ = /\b\d{7}-?\d{2}\.?\d{4}\.?\d\.?\d{2}\.?\d{4}\b/g;

/** The lawsuit numbers of a text as their 20 digits, however they are written. */
export const numerosDe = (texto: string): string[] => (texto.match(CNJ) ?? []).map(somenteDigitos);

const temNumero = (filho: Elemento | string): filho is string => typeof filho === 'string' && filho.search(CNJ) >= 0;

export const numeroDe = (texto = ''): string => numerosDe(texto)[0] ?? '';

export const semNumeros = (texto: string): string => texto.replace(CNJ, ' ');

/** A passage of a screen that holds a lawsuit's number. */
interface Bloco {
  numero: string;
  /** The row or entry around it. */
  texto: string;
  /** Where its link leads, or empty. */
  href: string;
  visivel: boolean;
}

const MAXIMO_DE_BLOCOS = 400;
const LIMITE_DO_TRECHO = 900;
const ENTRADA = new Set(['tr', 'li', 'article', 'section']);
const SEM_NUMEROS = new Set(['script', 'style', 'noscript', 'textarea', 'option', 'title']);

/** The row or entry that tells of a number; without one, what stands right around it. */
function entradaDe(elemento: Elemento): Elemento {
  const perto = elemento.pai?.pai ?? elemento;
  const entrada = acimaDe(elemento, ({ nome }) => ENTRADA.has(nome));
  return entrada && textoDe(entrada, LIMITE_DO_TRECHO + 1).length <= LIMITE_DO_TRECHO ? entrada : perto;
}

export function blocosDe({ elementos }: Captura): Bloco[] {
  const blocos = new Map<string, Bloco>();
  for (const elemento of elementos) {
    if (blocos.size >= MAXIMO_DE_BLOCOS) break;
    if (SEM_NUMEROS.has(elemento.nome) || !elemento.filhos.some(temNumero)) continue;
    const numeros = elemento.filhos.filter(temNumero).flatMap(numerosDe);
    const entrada = entradaDe(elemento);
    const texto = textoDe(entrada, LIMITE_DO_TRECHO);
    const link = acimaDe(elemento, ({ atributos }) => atributos.href !== undefined);
    const href = link?.atributos.href ?? linkDentro(elementos, entrada) ?? '';
    for (const numero of numeros) {
      const chave = `${numero}|${codigoDe(href)}|${texto.slice(0, 80)}`;
      if (!blocos.has(chave)) blocos.set(chave, { numero, texto, href, visivel: visivel(entrada) });
    }
  }
  return [...blocos.values()];
}

/** What tells two e-SAJ lawsuits of one number apart: an appeal, and the next appeal against the same decision. */
export const codigoDe = (href: string): string => /processo\.codigo=(\w+)/i.exec(href)?.[1] ?? '';
