import { criar } from '../src/store/importacao/migracao.js';

/** Imports a file without a question, for benchmarks and for tests that interrupt it. */
export async function importar(pasta: string, arquivo: string): Promise<void> {
  const migracao = criar({ pasta, dialogos: { abrir: async () => arquivo, salvar: async () => undefined } });
  const previa = await migracao.previsualizar(undefined);
  if ('token' in previa) migracao.importar(previa.token);
}
