import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { tirarDaTela } from '../navegacao.js';
import { lerRegistros } from './ler-registros.js';

/** The record of a sheet as it is now; nothing once its reader may no longer see it, and the sheet goes. */
export async function lerSeAindaVe(
  tipo: TipoDeRegistro,
  id: string,
  saida: AbortSignal,
): Promise<RegistroEscritorio | undefined> {
  const atual = (await lerRegistros(tipo)).find((registro) => registro.id === id);
  if (!saida.aborted && !atual) await tirarDaTela();
  return atual;
}
