import type { Tarefa } from '../../shared/cadastros.js';
import { hoje } from '../../shared/datas.js';
import { diasEntre } from '../../shared/dias.js';
import { encerrada } from '../../shared/tarefas.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, el } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { tentar, toast } from '../base/mensagens.js';
import { estado } from './estado.js';
import { mudar } from './navegacao.js';

const EM_PALAVRAS = new Intl.RelativeTimeFormat('pt-BR', { numeric: 'auto' });

/** How far a day is from today, in the words of people. */
function distancia(data: string): string {
  const dias = diasEntre(hoje(), data);
  if (Number.isNaN(dias)) return '';
  return `${dias < 0 ? 'venceu ' : ''}${EM_PALAVRAS.format(dias, 'day')}`;
}

/** The day on which something is due; as long as it is pending, how far away that is, too. */
export function criarPrazo(data: string, pendente: boolean): HTMLElement {
  const caixa = el('span', undefined, pendente && data && data < hoje() ? 'prazo mau' : 'prazo');
  caixa.append(el('span', fmtDate(data), 'numero'));
  if (pendente) caixa.append(' ', el('small', distancia(data)));
  return caixa;
}

export const dataDaTarefa = (tarefa: Tarefa): HTMLElement => criarPrazo(tarefa.data, !encerrada(tarefa));

/** Stores a task with another status and shows the page afresh. */
export async function mudarEtapa(tarefa: Tarefa, status: string, aviso?: string): Promise<void> {
  await vestorin.salvarRegistro('prazos', { ...tarefa, status });
  await mudar(estado.atual, tarefa.id);
  if (aviso) toast(aviso);
}

/** A task is only done once its receipt is there: without one, it is asked for first. */
export const concluirTarefa = (tarefa: Tarefa): unknown =>
  tarefa.comprovante
    ? tentar(async () => {
        if (!(await confirmar('Concluir tarefa com comprovante anexado?', 'Concluir'))) return;
        await mudarEtapa(tarefa, 'Concluído', 'Tarefa concluída.');
      })
    : abrirComprovante(tarefa, 'Anexe primeiro o comprovante para concluir a tarefa.');

/** The file that proves a task done; `aoConcluir` says why it is asked for, and then the task is done with it. */
export function abrirComprovante({ id, comprovante, ...tarefa }: Tarefa, aoConcluir?: string): void {
  const acao = (rotulo: string, executar: () => Promise<unknown>, classe = '') =>
    btn(rotulo, () => tentar(executar), classe);
  const anexar = async () => {
    if ('cancelado' in (await vestorin.anexarTarefa(id))) return;
    fechar();
    if (aoConcluir) return mudarEtapa({ id, ...tarefa }, 'Concluído', 'Comprovante anexado e tarefa concluída.');
    await mudar(estado.atual, id);
    toast('Comprovante anexado.');
  };
  const botoes = el('div', undefined, 'botoes');
  botoes.append(acao(aoConcluir ? 'Anexar e concluir' : 'Anexar / substituir', anexar, 'primary'));
  if (comprovante) {
    botoes.append(
      acao('Baixar arquivo', async () => {
        if (!('cancelado' in (await vestorin.baixarTarefa(id)))) toast('Download concluído.');
      }),
      acao('Abrir arquivo', () => vestorin.abrirTarefa(id)),
    );
  }
  const atual = comprovante ? `Anexo atual: ${comprovante.nome}` : 'Nenhum comprovante anexado.';
  const conteudo = el('div', undefined, 'area');
  conteudo.append(el('p', aoConcluir ?? atual, 'texto-livre'), botoes);
  const fechar = abrirDialogo('Comprovante da tarefa', conteudo);
}
