/*
 * Maps the requests about records, settings, tasks, notices and time entries to the store's
 * functions. The data folder is bound once, the request object is ignored, and the other arguments
 * go on in the order in which the page sent them. Nothing is kept between calls.
 */
import type { Atendentes } from '../core/canais.js';
import type { Categoria } from '../shared/acervo.js';
import * as avisos from './avisos.js';
import { obterConfiguracao, salvarConfiguracao } from './configuracao.js';
import { salvarParcelamento } from './parcelamento.js';
import { excluir, listar, salvar } from './registros.js';
import { criarChecklistInicial, listarNotificacoes } from './tarefas.js';
import * as tempo from './tempo.js';

type Metodos =
  | 'listarRegistros'
  | 'salvarRegistro'
  | 'excluirRegistro'
  | 'obterConfiguracao'
  | 'salvarConfiguracao'
  | 'salvarParcelamento'
  | 'criarChecklist'
  | 'listarNotificacoes'
  | 'listarAvisos'
  | 'marcarAviso'
  | 'criarAviso'
  | 'listarTempos'
  | 'salvarTempo';

/** The store's operations check everything that a page sends, the name of the kind (`Categoria`) included. */
export const atendentesDeRegistros = ({ pasta }: { pasta: string }): Atendentes<Metodos> => ({
  // The cast has no effect at run time: an unknown kind reaches `listar` just as it was sent.
  listarRegistros: (_pedido, categoria) => listar(pasta, categoria as Categoria),
  salvarRegistro: (_pedido, categoria, dados) => salvar(pasta, categoria as Categoria, dados),
  excluirRegistro: (_pedido, categoria, id) => excluir(pasta, categoria as Categoria, id),
  obterConfiguracao: () => obterConfiguracao(pasta),
  salvarConfiguracao: (_pedido, dados) => salvarConfiguracao(pasta, dados),
  salvarParcelamento: (_pedido, dados) => salvarParcelamento(pasta, dados),
  // Arguments are matched by position, so their order here has to agree with the page's call.
  criarChecklist: (_pedido, processoId, responsavelId, data) =>
    criarChecklistInicial(pasta, processoId, responsavelId, data),
  listarNotificacoes: (_pedido, colaboradorId) => listarNotificacoes(pasta, colaboradorId),
  // Notices have a module of their own; the notifications above come from the tasks.
  listarAvisos: (_pedido, destinatarioId) => avisos.listar(pasta, destinatarioId),
  // The notice comes first and the recipient second, both passed on to `marcarLida`.
  marcarAviso: (_pedido, id, destinatarioId) => avisos.marcarLida(pasta, id, destinatarioId),
  criarAviso: (_pedido, dados) => avisos.criar(pasta, dados),
  listarTempos: () => tempo.listar(pasta),
  salvarTempo: (_pedido, dados) => tempo.salvar(pasta, dados),
});
