/*
 * Binds the store's operations to one data folder and offers them as answers to the pages'
 * requests. Most pass their arguments straight on and ignore the request itself. Listing does
 * more: finance entries and tasks go through a further step for current names before they are
 * returned.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { Categoria, LancamentoFinanceiro, pedidosDeCadastros, Tarefa } from '../../shared/store/cadastros.js';
import { lancamentosComNomesAtuais, tarefasComNomesAtuais } from '../processos/nomes-atuais.js';
import { excluir, listar, salvar } from './cadastros.js';
import { salvarParcelamento } from './parcelamento.js';
import { criarChecklistInicial, listarNotificacoes } from './tarefas.js';

/** The store's operations check everything that a page sends, the name of the kind (`Categoria`) included. */
export const atendentesDeCadastros = ({ pasta }: { pasta: string }): Atendentes<typeof pedidosDeCadastros> => ({
  // `listar` runs first, so a category it refuses never reaches the comparisons. The casts of the
  // records rest on the category just compared; those of `categoria` check nothing at run time.
  listarRegistros(_pedido, categoria) {
    const registros = listar(pasta, categoria as Categoria);
    if (categoria === 'financeiro')
      return lancamentosComNomesAtuais(pasta, registros as readonly LancamentoFinanceiro[]);
    return categoria === 'prazos' ? tarefasComNomesAtuais(pasta, registros as readonly Tarefa[]) : registros;
  },
  salvarRegistro: (_pedido, categoria, dados) => salvar(pasta, categoria as Categoria, dados),
  excluirRegistro: (_pedido, categoria, id) => excluir(pasta, categoria as Categoria, id),
  salvarParcelamento: (_pedido, dados) => salvarParcelamento(pasta, dados),
  criarChecklist: (_pedido, processoId, responsavelId, data) =>
    criarChecklistInicial(pasta, processoId, responsavelId, data),
  listarNotificacoes: (_pedido, colaboradorId) => listarNotificacoes(pasta, colaboradorId),
});
