/*
 * Attaches, opens and copies out the proof file of a task. Each operation first finds the task by
 * its id, then works on the file that the task names inside the storage folder. Tasks are read
 * from their collection at each call, and nothing is kept in memory between calls.
 */
import { join } from 'node:path';
import {
  abrirNoSistema,
  apagarSemDono,
  type Contexto,
  caminhoGuardado,
  formatoAceito,
  salvarCopia,
  substituir,
  TAMANHO_MAXIMO_ANEXO,
  tamanhoAceito,
} from '../../disk/arquivos-guardados.js';
import type { Cancelado, Sucesso } from '../../shared/pedidos.js';
import type { Tarefa } from '../../shared/store/cadastros.js';
import { definirComprovantePrazo } from '../cadastros/cadastros.js';
import { COLECOES } from '../colecoes.js';

export const PASTA_COMPROVANTES = 'comprovantes-tarefas';

/** The proof files of tasks. */
export function criar({ pasta, dialogos, abrirCaminho }: Contexto) {
  const guarda = join(pasta, PASTA_COMPROVANTES);

  // Throws for an unknown id, so callers can use the task without a check of their own.
  function localizar(id: unknown): Tarefa {
    const tarefa = COLECOES.prazos.ler(pasta).find((outra) => outra.id === id);
    if (!tarefa) throw new Error('Esta tarefa não existe mais');
    return tarefa;
  }

  // Lists the proofs of all tasks, with gaps where a task has none, so that a file still named by
  // one isn't deleted.
  const guardados = () => COLECOES.prazos.ler(pasta).map(({ comprovante }) => comprovante);

  const caminhoDe = ({ comprovante }: Tarefa): string =>
    caminhoGuardado(guarda, comprovante?.arquivo, {
      invalido: 'Nenhum comprovante anexado',
      ausente: 'O arquivo não está mais neste computador',
    });

  return {
    async anexar(tarefaId: unknown, janela: unknown): Promise<Tarefa | Cancelado> {
      const { id, comprovante: anterior } = localizar(tarefaId);
      const escolhido = await dialogos.abrir({
        janela,
        titulo: 'Anexar comprovante',
        filtro: { nome: 'Documentos', extensoes: ['pdf', 'docx', 'png', 'jpg', 'jpeg', 'txt'] },
      });
      // Closing the dialog is an answer and no error; nothing has been written by then.
      if (!escolhido) return { cancelado: true };
      // The dialog's filter is no guarantee, so kind and size are checked on the chosen path
      // itself.
      if (!formatoAceito(escolhido) || !tamanhoAceito(escolhido, TAMANHO_MAXIMO_ANEXO)) {
        throw new Error('Escolha PDF, Word, imagem ou texto de até 15 MB');
      }
      return substituir(
        guarda,
        escolhido,
        (anexo) => definirComprovantePrazo(pasta, id, anexo),
        () => apagarSemDono(guarda, anterior, guardados()),
      );
    },

    // Being async, this turns an error from the lookup into a rejected promise.
    abrir: async (id: unknown): Promise<Sucesso> => abrirNoSistema(abrirCaminho, caminhoDe(localizar(id))),

    async baixar(id: unknown, janela: unknown): Promise<Sucesso | Cancelado> {
      const tarefa = localizar(id);
      return salvarCopia(dialogos, caminhoDe(tarefa), {
        janela,
        titulo: 'Salvar cópia',
        nomes: [tarefa.comprovante?.nome, 'comprovante.pdf'],
      });
    },
  };
}
