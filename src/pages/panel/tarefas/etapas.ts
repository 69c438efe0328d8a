import type { Tarefa } from '../../../shared/store/cadastros.js';
import { encerrada } from '../../../shared/store/tarefas.js';
import { abrirDialogo, confirmar } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { tentar, toast } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { vizinhoDe } from '../../base/tabela.js';
import { abrirModal } from '../dialogo-registro.js';
import { atualizarPagina } from '../pagina-aberta.js';
import { TAREFA } from './tipo-tarefa.js';

export const dataDaTarefa = (tarefa: Tarefa): HTMLElement => criarPrazo(tarefa.data, !encerrada(tarefa));

/**
 * A board is drawn anew: the keyboard goes on with the same card, or with the next one where a long column doesn't show it
 * yet, the mouse where it is.
 */
function lembrarCartao(id: string): () => void {
  const cartaoDe = (procurado: string | undefined) =>
    [...document.querySelectorAll<HTMLElement>('.kanban article')].find(({ dataset }) => dataset.id === procurado);
  const antes = cartaoDe(id);
  if (!antes) return () => undefined;
  const rolagem = document.querySelector(':focus-visible') ? undefined : scrollY;
  const vizinho = (antes.nextElementSibling ?? antes.previousElementSibling) as HTMLElement | null;
  return () => {
    (cartaoDe(id) ?? cartaoDe(vizinho?.dataset.id))?.focus();
    if (rolagem !== undefined) scrollTo(0, rolagem);
  };
}

/** Stores a task with another status and shows the page afresh. */
export async function mudarEtapa(tarefa: Tarefa, status: string, aviso?: string): Promise<void> {
  // A restored task may have no date: the form asks for it.
  if (!tarefa.data) return abrirModal(TAREFA, { ...tarefa, status });
  // What is done goes far down in the list: whoever works through it goes on with the next.
  const seguinte = status === 'Concluído' ? vizinhoDe(tarefa.id) : undefined;
  const voltarAoCartao = lembrarCartao(tarefa.id);
  await vestorin.salvarRegistro('prazos', { ...tarefa, status });
  await atualizarPagina(seguinte ?? tarefa.id);
  voltarAoCartao();
  if (aviso) toast(aviso);
}

/** Whoever has a receipt of what he did is asked for it first. */
export const concluirTarefa = (tarefa: Tarefa): unknown =>
  tarefa.comprovante
    ? tentar(async () => {
        if (!(await confirmar(`Concluir “${tarefa.titulo}”?`, 'Concluir'))) return;
        await mudarEtapa(tarefa, 'Concluído', 'Tarefa concluída.');
      })
    : abrirComprovante(tarefa, 'Anexe o comprovante, se houver.');

/** The file that proves a task done; `aoConcluir` says why it is asked for, and then the task is done with it. */
export function abrirComprovante({ id, comprovante, ...tarefa }: Tarefa, aoConcluir?: string): void {
  const acao = (rotulo: string, executar: () => Promise<unknown>, classe = '') =>
    btn(rotulo, () => tentar(executar), classe);
  const anexar = async () => {
    if ('cancelado' in (await vestorin.anexarTarefa(id))) return;
    fechar();
    if (aoConcluir) return mudarEtapa({ id, ...tarefa }, 'Concluído', 'Comprovante anexado e tarefa concluída.');
    await atualizarPagina(id);
    toast(`Comprovante anexado.${encerrada(tarefa) ? '' : ' A tarefa continua em aberto.'}`);
  };
  const botoes = el('div', undefined, 'botoes');
  botoes.append(
    acao(aoConcluir ? 'Anexar e concluir' : comprovante ? 'Substituir' : 'Anexar comprovante', anexar, 'primary'),
  );
  if (aoConcluir) {
    const semEle = async () => {
      fechar();
      await mudarEtapa({ id, ...tarefa }, 'Concluído', 'Tarefa concluída.');
    };
    botoes.append(acao('Concluir sem comprovante', semEle));
  }
  if (comprovante) {
    botoes.append(
      acao('Salvar cópia', async () => {
        if (!('cancelado' in (await vestorin.baixarTarefa(id)))) toast('Cópia salva.');
      }),
      acao('Abrir', () => vestorin.abrirTarefa(id)),
      acao('Remover', async () => {
        const pergunta = `Remover o comprovante ${comprovante.nome} desta tarefa? O arquivo será excluído.`;
        if (!(await confirmar(pergunta, 'Remover', 'danger'))) return;
        await vestorin.removerComprovante(id);
        fechar();
        await atualizarPagina(id);
        toast('Comprovante removido.');
      }),
    );
  }
  const atual = comprovante ? `Anexo atual: ${comprovante.nome}` : 'Nenhum comprovante anexado.';
  const conteudo = el('div', undefined, 'area');
  conteudo.append(el('b', tarefa.titulo), el('p', aoConcluir ?? atual, 'texto-livre'), botoes);
  const fechar = abrirDialogo(aoConcluir ? 'Concluir tarefa' : 'Comprovante da tarefa', conteudo);
}
