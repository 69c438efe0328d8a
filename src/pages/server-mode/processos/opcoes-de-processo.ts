import { formatarCNJ } from '../../../shared/cnj.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { lerRegistros } from '../registros/ler-registros.js';
import { autorizacao } from '../sessao.js';

type Opcao = readonly [id: string, nome: string];

/** Lawsuits as a list to choose from, by name: a client has several, which only their numbers tell apart. */
export const comoOpcoes = (processos: readonly RegistroEscritorio[]): readonly Opcao[] =>
  processos
    .map((registro): Opcao => {
      const numero = formatarCNJ(dadosDe('processos', registro).numeroCNJ ?? '');
      return [registro.id, `${registro.titulo} · ${numero || 'sem número CNJ'}`];
    })
    .sort(([, a], [, b]) => a.localeCompare(b, 'pt-BR'));

/** Those that the user may read. */
export async function opcoesDeProcesso(): Promise<readonly Opcao[]> {
  if (!autorizacao('processos.visualizar', 'processos.editar')) return [];
  return comoOpcoes(await lerRegistros('processos'));
}
