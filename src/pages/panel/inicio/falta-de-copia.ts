import { diaDoCarimbo, hoje } from '../../../shared/datas.js';
import type { EstadoBackupAutomatico } from '../../../shared/store/backup.js';
import { btn } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { faixa } from '../../research/textos.js';
import { descreverFalha, descreverPerdidos, ligarCopias } from '../configuracoes/copias-automaticas.js';
import { estado } from '../estado.js';
import { navegar } from '../navegacao.js';

/** An office that was only just begun has nothing to lose yet. */
const temDeAntes = (): boolean => estado.dados.processos.some(({ criadoEm }) => diaDoCarimbo(criadoEm) < hoje());

function semCopia({ ativo, ultimoBackup }: EstadoBackupAutomatico): string {
  if (ativo || !temDeAntes() || (ultimoBackup && diaDoCarimbo(ultimoBackup) === hoje())) return '';
  return ultimoBackup ? `Sem cópia de segurança desde ${momento(ultimoBackup)}.` : 'Ainda não há cópia de segurança.';
}

/**
 * Says since when there is no copy of the office's data, with the way to have one, or what today's lacks: of the copies
 * that have it, none is left after some days.
 */
export async function faltaDeCopia(): Promise<HTMLElement[]> {
  const copias = await vestorin.statusBackupAutomatico().catch(() => undefined);
  if (!copias) return [];
  const falta = semCopia(copias);
  const texto = falta || descreverFalha(copias) || descreverPerdidos(copias.perdidos);
  if (!texto) return [];
  const aviso = faixa(
    texto,
    falta
      ? btn('Ligar cópias automáticas', () => ligarCopias(copias, () => aviso.remove()))
      : btn('Abrir Configurações', () => navegar('configuracoes')),
  );
  return [aviso];
}
