import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { lerRegistros } from '../registros/ler-registros.js';
import { autorizacao } from '../sessao.js';

/** Finds lawsuits by their number, their id, or the id that they had on the desktop they were copied from. */
export type Processos = (chave?: string) => RegistroEscritorio | undefined;

export const veProcessos = (): boolean => autorizacao('processos.visualizar', 'processos.editar');

export async function lerProcessos(): Promise<Processos> {
  if (!veProcessos()) return () => undefined;
  const registros = await lerRegistros('processos').catch(() => []);
  const porChave = new Map<string, RegistroEscritorio>();
  // A number means the office's own lawsuit, also where the copy that it was registered from has the same.
  for (const registro of registros.toSorted((a, b) => Number(!a.origem) - Number(!b.origem))) {
    const numero = somenteDigitos(dadosDe('processos', registro).numeroCNJ);
    for (const chave of [registro.id, registro.idOrigem, numero]) if (chave) porChave.set(chave, registro);
  }
  return (chave) => porChave.get(chave ?? '');
}
