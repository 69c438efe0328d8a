import { identificar } from '../../../shared/research/classificacao.js';

/** How a chosen court would be searched for a typed text; nothing where no court needs to be chosen. */
export function precisaTribunal(texto: string): 'documento' | 'nome' | null {
  try {
    const { tipo } = identificar(texto);
    return tipo === 'nome' ? tipo : tipo === 'cpf' || tipo === 'cnpj' ? 'documento' : null;
  } catch {
    // The core says what is wrong with it.
    return null;
  }
}

const ANTES_DO_NOME = /^Tribunal (?:Regional (?:do Trabalho|Federal|Eleitoral)|de Justiça) /;

/** What tells a court from the others of its kind. */
export const nomeCurto = (nome: string): string => nome.replace(ANTES_DO_NOME, '').replace(/^— /, '');
