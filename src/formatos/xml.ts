import { LIMIT } from './zip.js';

/** Refuses what could make a reader expand entities or fetch declarations. */
export function xmlSafe(texto: string): string {
  if (texto.length > LIMIT) throw new Error('XML acima do limite de 24 MB');
  if (/<!DOCTYPE|<!ENTITY|<\?xml-stylesheet/i.test(texto)) {
    throw new Error('XML com entidades ou declarações externas não é aceito por segurança');
  }
  return texto;
}

const REFERENCIAS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function caractere(codigo: number): string {
  if (codigo > 0x10ffff) throw new Error('XML com referência de caractere inválida');
  return String.fromCodePoint(codigo);
}

/** The text of an element's content, with the tags inside it removed and its references read once. */
export function xmlText(conteudo: string): string {
  const [inicio, ...secoes] = conteudo.split('<![CDATA[');
  return [inicio, ...secoes.map((secao) => secao.replace(']]>', ''))]
    .join('')
    .replace(/<[\p{L}_/!?][^<>]*>/gu, '')
    .replace(/&(?:#x([\da-f]+)|#(\d+)|(amp|lt|gt|quot|apos));/gi, (_, hexadecimal, decimal, nome) => {
      if (nome) return REFERENCIAS[nome.toLowerCase()]!;
      return caractere(hexadecimal ? Number.parseInt(hexadecimal, 16) : Number(decimal));
    })
    .trim();
}

export interface Elemento {
  atributos: string;
  conteudo: string;
}

/**
 * The elements of a name, or of several joined by "|", each up to the next closing tag of any of them.
 * Whole names only, in any case.
 */
export function* elementos(texto: string, nomes: string): Generator<Elemento> {
  const abertura = new RegExp(`<(?:${nomes})(?=[\\s/>])([^<>]*)>`, 'gi');
  const fechamento = new RegExp(`</(?:${nomes})\\s*>`, 'gi');
  for (let abre = abertura.exec(texto); abre; abre = abertura.exec(texto)) {
    const atributos = abre[1]!;
    if (atributos.endsWith('/')) {
      yield { atributos, conteudo: '' };
      continue;
    }
    fechamento.lastIndex = abertura.lastIndex;
    const fecha = fechamento.exec(texto);
    // Nothing closes this one, and so nothing closes those behind it.
    if (!fecha) return;
    yield { atributos, conteudo: texto.slice(abertura.lastIndex, fecha.index) };
    abertura.lastIndex = fechamento.lastIndex;
  }
}
