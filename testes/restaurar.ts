import { criar } from '../src/store/backup/backup.js';

/** Restores a backup without a question, for tests that interrupt it. */
export async function restaurar(pasta: string, arquivo: string, senha: string): Promise<void> {
  const backup = criar({ pasta, dialogos: { abrir: async () => arquivo, salvar: async () => undefined } });
  await backup.importar(undefined, senha);
}
