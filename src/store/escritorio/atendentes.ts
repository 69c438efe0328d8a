/*
 * Binds one data folder to the functions that read and write it. Each handler drops the request
 * itself and hands on the arguments that follow, so checks on them are left to the function
 * called.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { pedidosDoEscritorio } from '../../shared/store/escritorio.js';
import { COLECOES } from '../colecoes.js';
import * as avisos from './avisos.js';
import { obterConfiguracao, salvarConfiguracao } from './configuracao.js';
import * as fluxos from './fluxos.js';
import * as tempo from './tempo.js';

/** Answers the requests about the office's settings, notices, hours and workflow templates. */
export const atendentesDoEscritorio = ({ pasta }: { pasta: string }): Atendentes<typeof pedidosDoEscritorio> => ({
  obterConfiguracao: () => obterConfiguracao(pasta),
  salvarConfiguracao: (_pedido, dados) => salvarConfiguracao(pasta, dados),
  listarAvisos: (_pedido, destinatarioId) => avisos.listar(pasta, destinatarioId),
  // Both ids have to match one notice, otherwise this throws.
  marcarAviso: (_pedido, id, destinatarioId) => avisos.marcarLida(pasta, id, destinatarioId),
  // The third parameter of `criar` is left out, so a notice made by request starts unread.
  criarAviso: (_pedido, dados) => avisos.criar(pasta, dados),
  // The whole list, not narrowed to a person or lawsuit.
  listarTempos: () => COLECOES.horas.ler(pasta),
  salvarTempo: (_pedido, dados) => tempo.salvar(pasta, dados),
  listarFluxos: () => COLECOES.fluxos.ler(pasta),
  salvarFluxo: (_pedido, modelo) => fluxos.salvar(pasta, modelo),
  excluirFluxo: (_pedido, id) => fluxos.excluir(pasta, id),
  aplicarFluxo: (_pedido, dados) => fluxos.aplicar(pasta, dados),
});
