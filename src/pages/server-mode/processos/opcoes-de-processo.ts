import { formatarCNJ } from '../../../shared/cnj.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { comoTexto } from '../../../shared/texto.js';
import { autorizacao } from '../sessao.js';

type Opcao = readonly [id: string, nome: string];

const numeroDe = ({ conteudo }: RegistroEscritorio): string =>
  formatarCNJ(comoTexto(conteudo?.numeroCNJ || conteudo?.numero)) || 'sem CNJ';

/** The lawsuits that the user may read as a list to choose from, by name. */
export async function opcoesDeProcesso(): Promise<readonly Opcao[]> {
  if (!autorizacao('processos.visualizar', 'processos.editar')) return [];
  const { registros } = await vestorin.operacionalListar('processos');
  return registros
    .map((registro): Opcao => [registro.id, `${registro.titulo} · ${numeroDe(registro)}`])
    .sort(([, a], [, b]) => a.localeCompare(b, 'pt-BR'));
}
