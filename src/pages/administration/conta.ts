import type { ContaAdministrativa } from '../../shared/server/administracao.js';

/** Who is signed in to the administration, as it last said. Pages read it; the service decides. */
export const sessaoAdmin: { conta: ContaAdministrativa | undefined } = { conta: undefined };

/** Asks who is signed in, and answers whether anybody is. */
export async function atualizarMenuAdmin(): Promise<boolean> {
  const { autenticado, conta } = await vestorin.adminStatus().catch(() => ({ autenticado: false, conta: undefined }));
  sessaoAdmin.conta = autenticado ? conta : undefined;
  return sessaoAdmin.conta !== undefined;
}
