import { join } from 'node:path';
import { gravarJson, lerJson } from '../../disk/json.js';
import { comoRegistro, emailComparavel, emailValido } from '../../shared/texto.js';
import * as autenticacao from './conta-local.js';

const arquivoDe = (pasta: string): string => join(pasta, 'email-proprietario.json');

/**
 * The owner's e-mail, empty until one is known. An existing account's own address holds before any setting:
 * no change of a setting may lock its owner out.
 */
export function obter(pasta: string, doAmbiente?: string): string {
  return autenticacao.status(pasta).email || configurado(doAmbiente) || informado(pasta);
}

/** Whether the address may still be mended: no account carries it, and no setting gives it. */
export const corrigivel = (pasta: string, doAmbiente?: string): boolean =>
  !autenticacao.status(pasta).inicializado && !configurado(doAmbiente);

function configurado(doAmbiente?: string): string {
  const endereco = emailComparavel(doAmbiente);
  return emailValido(endereco) ? endereco : '';
}

/** Keeps the address that the first-start page asked for, until the account carries it. */
export function definir(pasta: string, email: unknown): true {
  if (autenticacao.status(pasta).inicializado) throw new Error('A conta deste computador já existe. Entre com ela');
  const endereco = emailComparavel(email);
  if (!emailValido(endereco)) throw new Error('Confira o e-mail');
  gravarJson(arquivoDe(pasta), { email: endereco }, { modo: 0o600 });
  return true;
}

function informado(pasta: string): string {
  try {
    return emailComparavel(comoRegistro(lerJson(arquivoDe(pasta)))?.email);
  } catch {
    // Unreadable, it is asked for again.
    return '';
  }
}
