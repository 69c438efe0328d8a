import { repetirPrograma, temTela } from '../platform/sistema.js';

/** What the process is to tell that follows one that had to end. */
const MOTIVO = 'VESTORIN_MOTIVO_DO_FIM';

/**
 * Ends this process and has another one say why. A message may stand for hours, behind other windows: whoever opens the
 * application again meanwhile finds the data folder free.
 */
export function encerrarPor(motivo: string): never {
  console.error(motivo);
  if (temTela(process.env)) repetirPrograma({ [MOTIVO]: motivo });
  process.exit(1);
}

/** Tells why the process before this one has ended; false when the user leaves it at that. */
export async function explicarFim(): Promise<boolean> {
  const { [MOTIVO]: motivo } = process.env;
  if (!motivo) return true;
  delete process.env[MOTIVO];
  const { mostrarErro } = await import('../platform/dialogos.js');
  return mostrarErro(motivo, { botao: 'Abrir de novo' });
}
