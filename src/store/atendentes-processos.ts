/*
 * Connects the requests of the pages to the store's functions, all on the same data folder. Most
 * handlers drop the request object and pass the arguments on as they came, leaving checks to the
 * store. Two paths do more: saving a lawsuit also brings its records into line, and opening a
 * court link looks up and checks the address first.
 */
import type { Atendentes } from '../core/canais.js';
import type { Processo } from '../shared/acervo.js';
import type { AbrirEndereco } from '../shared/sistema.js';
import { atualizarProcesso, excluirProcesso, listarProcessos, salvarProcesso } from './armazenamento.js';
import * as clientes from './clientes.js';
import * as fluxos from './fluxos-internos.js';
import { sincronizar } from './honorarios-processo.js';
import * as registros from './registros.js';
import { validarLink } from './tribunal-processo.js';

interface Contexto {
  pasta: string;
  abrirEndereco: AbrirEndereco;
}

type Metodos =
  | 'listarProcessos'
  | 'salvarProcesso'
  | 'atualizarProcesso'
  | 'excluirProcesso'
  | 'abrirLinkTribunal'
  | 'listarClientes'
  | 'salvarCliente'
  | 'excluirCliente'
  | 'listarFluxos'
  | 'salvarFluxo'
  | 'excluirFluxo'
  | 'aplicarFluxo';

/** Answers the requests about lawsuits, clients and workflow templates. */
export function atendentesDeProcessos({ pasta, abrirEndereco }: Contexto): Atendentes<Metodos> {
  // Takes the lawsuit as the store returned it, so it runs after the saving, and hands back that
  // same object. `sincronizar` reaches the records only through the two callbacks, which bind the
  // folder.
  const comPrevisao = (processo: Processo): Processo => {
    sincronizar(
      processo,
      (categoria) => registros.listar(pasta, categoria),
      (categoria, dados) => registros.salvar(pasta, categoria, dados),
    );
    return processo;
  };

  return {
    listarProcessos: () => listarProcessos(pasta),
    salvarProcesso: (_pedido, dados) => comPrevisao(salvarProcesso(pasta, dados)),
    atualizarProcesso: (_pedido, dados) => comPrevisao(atualizarProcesso(pasta, dados)),
    excluirProcesso: (_pedido, id) => excluirProcesso(pasta, id),
    // The page sends only an id; the address comes from the stored lawsuit.
    async abrirLinkTribunal(_pedido, id) {
      const processo = listarProcessos(pasta).find((item) => item.id === id);
      if (!processo) throw new Error('Processo não encontrado');
      // Checked again: a backup or an import may have brought the address.
      const link = validarLink(processo.linkTribunal);
      if (!link) throw new Error('Este processo não possui link no tribunal');
      // Awaited, so a failure to open reaches the page instead of the answer `aberto`.
      await abrirEndereco(link);
      return { aberto: true };
    },

    listarClientes: () => clientes.ler(pasta),
    salvarCliente: (_pedido, dados) => clientes.salvar(pasta, dados),
    excluirCliente: (_pedido, id) => clientes.excluir(pasta, id),

    listarFluxos: () => fluxos.ler(pasta),
    salvarFluxo: (_pedido, modelo) => fluxos.salvar(pasta, modelo),
    excluirFluxo: (_pedido, id) => fluxos.excluir(pasta, id),
    aplicarFluxo: (_pedido, dados) => fluxos.aplicar(pasta, dados),
  };
}
