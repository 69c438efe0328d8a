import { somenteDigitos } from '../../../shared/texto.js';

/** How a chosen court would be searched for a typed text; nothing where no court needs to be chosen. */
export function precisaTribunal(texto: string): 'documento' | 'nome' | null {
  const limpo = texto.trim();
  const digitos = somenteDigitos(limpo).length;
  if (/^OAB\b/i.test(limpo) || /^\d{1,9}\s*[/\s-]\s*[a-z]{2}$/i.test(limpo)) return null;
  if (digitos === 20 && /^[\d.\s-]+$/.test(limpo)) return null;
  const comoCnpj = digitos > 0 && /^[a-z\d./\s-]{14,19}$/i.test(limpo);
  return digitos === 11 || digitos === 14 || comoCnpj ? 'documento' : 'nome';
}

const ANTES_DO_NOME = /^Tribunal (?:Regional (?:do Trabalho|Federal|Eleitoral)|de Justiça) /;

/** What tells a court from the others of its kind. */
export const nomeCurto = (nome: string): string => nome.replace(ANTES_DO_NOME, '').replace(/^— /, '');
