/*
 * Connects the requests about lawsuits to the lists stored in one folder. Saving and updating
 * share one path: the lawsuit is written, the change is announced, and then the fee entry in
 * finance is brought into line. A failure in that last step only marks the answer. Listing puts
 * present names in place of stored ones, and opening a page reads the lawsuit from the disk by its
 * id.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { AbrirEndereco } from '../../shared/sistema.js';
import type { Processo, ProcessoSalvo, pedidosDeProcessos } from '../../shared/store/processos.js';
import { comoRegistro, mensagemDe } from '../../shared/texto.js';
import { documentosDe } from '../arquivos/repositorio.js';
import * as registros from '../cadastros/cadastros.js';
import { validarLink } from './link-tribunal.js';
import { comNomesAtuais } from './nomes-atuais.js';
import { sincronizar } from './previsao-honorarios.js';
import { atualizarProcesso, excluirProcesso, listarProcessos, salvarProcesso } from './processos.js';

interface Contexto {
  pasta: string;
  abrirEndereco: AbrirEndereco;
  /** Has the lawsuits followed that are there now. One of them may have had another number until then. */
  aoRegistrar(renumerado?: { de: string; para: string }): void;
}

/** Answers the requests about lawsuits. */
export function atendentesDeProcessos({
  pasta,
  abrirEndereco,
  aoRegistrar,
}: Contexto): Atendentes<typeof pedidosDeProcessos> {
  /** The lawsuit is on the disk by now: a refusal would have it saved again. */
  function comPrevisao(processo: Processo, antes = processo): ProcessoSalvo {
    // A new lawsuit is its own predecessor, so no change of number is announced for it.
    aoRegistrar(antes.numero === processo.numero ? undefined : { de: antes.numero, para: processo.numero });
    try {
      sincronizar(
        processo,
        (categoria) => registros.listar(pasta, categoria),
        (categoria, dados) => registros.salvar(pasta, categoria, dados),
        (categoria, id) => registros.excluir(pasta, categoria, id),
        (id) => documentosDe(pasta, id).length > 0,
        antes,
      );
      return processo;
    } catch (erro) {
      console.warn('Previsão de honorários não atualizada:', mensagemDe(erro));
      // The flag goes on a copy, which keeps it out of the record that was stored.
      return { ...processo, semPrevisao: true };
    }
  }

  return {
    listarProcessos: () => comNomesAtuais(pasta, listarProcessos(pasta)),
    salvarProcesso: (_pedido, dados) => comPrevisao(salvarProcesso(pasta, dados)),
    atualizarProcesso(_pedido, dados) {
      // Has to be read before the update writes: the former number and client are needed to
      // announce a new number and to recognise a description made from the old name.
      const antes = listarProcessos(pasta).find(({ id }) => id === comoRegistro(dados)?.id);
      return comPrevisao(atualizarProcesso(pasta, dados), antes);
    },
    excluirProcesso(_pedido, id) {
      const resposta = excluirProcesso(pasta, id);
      aoRegistrar();
      return resposta;
    },
    async abrirLinkTribunal(_pedido, id) {
      const processo = listarProcessos(pasta).find((item) => item.id === id);
      if (!processo) throw new Error('Processo não encontrado');
      // Checked again: a backup or an import may have brought the address.
      const link = validarLink(processo.linkTribunal);
      if (!link) throw new Error('Este processo não tem o endereço da página no tribunal');
      // Hands on the normalised address, not the text as stored.
      await abrirEndereco(link);
      return { aberto: true };
    },
  };
}
