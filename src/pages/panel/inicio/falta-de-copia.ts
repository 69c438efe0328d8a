import { diaDoCarimbo, hoje } from '../../../shared/datas.js';
import type { EstadoBackupAutomatico } from '../../../shared/store/backup.js';
import { btn } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { faixa } from '../../research/textos.js';
import { descreverFalha, ligarCopias } from '../configuracoes/copias-automaticas.js';
import { estado } from '../estado.js';
import { navegar } from '../navegacao.js';

/** An office that was only just begun has nothing to lose yet. */
const temDeAntes = (): boolean => estado.dados.processos.some(({ criadoEm }) => diaDoCarimbo(criadoEm) < hoje());

function semCopia({ ativo, ultimoBackup }: EstadoBackupAutomatico): string {
  if (ativo || !temDeAntes() || (ultimoBackup && diaDoCarimbo(ultimoBackup) === hoje())) return '';
  return ultimoBackup ? `Sem cópia de segurança desde ${momento(ultimoBackup)}.` : 'Ainda não há cópia de segurança.';
}

/** Says since when there is no copy of the office's data, with the way to have one; nothing on a day that has one. */
export async function faltaDeCopia(): Promise<HTMLElement[]> {
  const copias = await vestorin.statusBackupAutomatico().catch(() => undefined);
  const texto = copias && (descreverFalha(copias) || semCopia(copias));
  if (!texto) return [];
  const aviso = faixa(
    texto,
    copias.falha
      ? btn('Abrir Configurações', () => navegar('configuracoes'))
      : btn('Ligar cópias automáticas', () => ligarCopias(copias, () => aviso.remove())),
  );
  return [aviso];
}
