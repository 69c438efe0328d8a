import type { ResultadoMigracao } from '../src/shared/store/migracao.js';
import { criar } from '../src/store/importacao/migracao.js';

/** Previews a file as the migration wizard does; what it answers confirms the import. */
export async function previsualizar(pasta: string, arquivo: string): Promise<() => ResultadoMigracao> {
  const migracao = criar({ pasta, dialogos: { abrir: async () => arquivo, salvar: async () => undefined } });
  const previa = await migracao.previsualizar(undefined);
  return () => migracao.importar('token' in previa && previa.token);
}
