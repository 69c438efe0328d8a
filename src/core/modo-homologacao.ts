import { comoRegistro } from '../shared/texto.js';

interface ModoHomologacao {
  homologacao: boolean;
  datajudLab: boolean;
  iaNuvemLab: boolean;
}

/** Decides once whether the lab features are on, and records the decision in the environment. */
export function configurar(
  ambiente: NodeJS.ProcessEnv,
  { empacotado = false }: { empacotado?: boolean } = {},
): ModoHomologacao {
  if (!comoRegistro(ambiente)) throw new Error('Ambiente inválido');
  const pedido = ambiente.VESTORIN_MODO_HOMOLOGACAO?.trim();
  const ligado = pedido === '1' || (!empacotado && pedido !== '0');
  ambiente.VESTORIN_DATAJUD_LAB = ambiente.VESTORIN_IA_NUVEM_LAB = ligado ? '1' : '0';
  return { homologacao: ligado, datajudLab: ligado, iaNuvemLab: ligado };
}
