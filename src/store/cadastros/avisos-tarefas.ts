import { fmtDate } from '../../shared/escrita.js';
import type { Tarefa } from '../../shared/store/cadastros.js';
import { gestoresDe } from '../../shared/store/equipe.js';
import { mensagemDe } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { criar, LIMITE_DA_MENSAGEM } from '../escritorio/avisos.js';
import { colaboradorAtivo } from './equipe.js';

/** Tells people what happened to a stored task. The task stands, whatever becomes of its notices. */
export function notificarTarefa(pasta: string, tarefa: Tarefa, antiga?: Tarefa): void {
  try {
    avisarResponsavel(pasta, tarefa, antiga);
    if (antiga && tarefa.status === 'Concluído' && antiga.status !== 'Concluído') avisarGestores(pasta, tarefa);
  } catch (erro) {
    console.error('Aviso local não foi gravado:', mensagemDe(erro));
  }
}

function avisarResponsavel(pasta: string, tarefa: Tarefa, antiga: Tarefa | undefined): void {
  const mudou = (['responsavelId', 'status', 'data'] as const).some((campo) => tarefa[campo] !== antiga?.[campo]);
  if (!tarefa.responsavelId || !mudou) return;
  const equipe = COLECOES.colaboradores.ler(pasta).filter(({ status }) => status !== 'Inativo');
  const aviso = {
    destinatarioId: tarefa.responsavelId,
    titulo: antiga ? 'Tarefa atualizada' : 'Nova tarefa',
    mensagem: caber([tarefa.titulo, fmtDate(tarefa.data), tarefa.status].join(' · ')),
    tipo: 'prazo',
    tarefaId: tarefa.id,
    processoId: tarefa.processoId,
  };
  // Who works alone has done it himself: what waits in the menu are others' news.
  criar(pasta, aviso, equipe.length === 1);
}

function avisarGestores(pasta: string, tarefa: Tarefa): void {
  const responsavel = COLECOES.colaboradores.ler(pasta).find(({ id }) => id === tarefa.responsavelId);
  const departamento = COLECOES.departamentos.ler(pasta).find(({ id }) => id === responsavel?.departamentoId);
  if (!responsavel || !departamento) return;
  for (const gestor of gestoresDe(departamento)) {
    if (gestor === responsavel.id || !colaboradorAtivo(pasta, gestor)) continue;
    criar(pasta, {
      destinatarioId: gestor,
      titulo: 'Tarefa concluída',
      mensagem: caber(`${responsavel.nome} concluiu: ${tarefa.titulo}`),
      tipo: 'conclusao',
      tarefaId: tarefa.id,
      processoId: tarefa.processoId,
      autorId: responsavel.id,
    });
  }
}

/** A task's title alone may fill a whole message, and a longer one would be refused. */
const caber = (mensagem: string): string => mensagem.slice(0, LIMITE_DA_MENSAGEM);
