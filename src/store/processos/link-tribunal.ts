import { isIPv4 } from 'node:net';
import { DOMINIOS_OFICIAIS, hostOficial } from '../../shared/dominios-oficiais.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';

const LIMITE_DO_LINK = 2048;

/** The court unit as one clean line. */
export function validarJuizo(valor: unknown): string {
  if (valor === undefined || valor === null) return '';
  if (typeof valor !== 'string') throw recusaDe('juizo', 'Escreva o juízo numa linha, com até 180 caracteres');
  const juizo = valor.trim();
  if (juizo.length > 180 || /[^\P{Cc}\t]/u.test(juizo)) {
    throw recusaDe('juizo', 'Escreva o juízo numa linha, com até 180 caracteres');
  }
  return juizo;
}

function comoUrl(texto: string): URL {
  try {
    return new URL(texto);
  } catch {
    throw recusaDe('linkTribunal', 'Copie o endereço inteiro da página, a partir de https://');
  }
}

/** The address of the lawsuit's page at the court, in its normal form, or nothing when there is none. */
export function validarLink(valor: unknown): string {
  if (valor === undefined || valor === null) return '';
  const texto = typeof valor === 'string' ? valor.trim() : undefined;
  if (texto === '') return '';
  if (texto === undefined || texto.length > LIMITE_DO_LINK || /[\u0000-\u001f\u007f\\]/.test(texto)) {
    throw recusaDe('linkTribunal', 'Copie o endereço inteiro da página, a partir de https://');
  }
  const url = comoUrl(texto);
  const host = url.hostname;
  if (
    url.protocol !== 'https:' ||
    url.username ||
    url.password ||
    url.port ||
    !host ||
    isIPv4(host) ||
    host === 'localhost'
  ) {
    throw recusaDe('linkTribunal', 'Copie o endereço inteiro da página, a partir de https://');
  }
  if (!hostOficial(host)) {
    throw recusaDe('linkTribunal', `O endereço tem de ser de um tribunal (${DOMINIOS_OFICIAIS.join(' ou ')})`);
  }
  // Escaped accents make an address longer; what is stored has to pass again when the lawsuit is next saved.
  if (url.href.length > LIMITE_DO_LINK)
    throw recusaDe('linkTribunal', 'Copie o endereço inteiro da página, a partir de https://');
  return url.href;
}
