/*
 * Connects the requests that pages send to the operations on document requests, their files, task
 * proofs and the repository. The handlers are built once for a data folder and pass their
 * arguments on, with the window added where a dialog is needed. Values from a page arrive
 * unchecked, so lookups further on decide whether they name a record. Only deleting a document
 * request combines two operations, whose order matters.
 */
import type { Contexto } from '../../disk/arquivos-guardados.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { EscopoRepositorio, pedidosDeArquivos } from '../../shared/store/arquivos.js';
import { comoRegistro } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { anexosDeSolicitacoes, comprovantesDeTarefas } from './anexos.js';
import * as repositorio from './repositorio.js';
import * as documentos from './solicitacoes.js';

/** Whether the record that a repository file is linked to exists; models belong to the office itself. */
export function vinculoExiste(pasta: string, escopo: EscopoRepositorio, id: string): boolean {
  // There is no collection to search for models: the fixed id escritorio is the only one that
  // holds.
  if (escopo === 'modelo') return id === 'escritorio';
  // The scope picks the collection, and honorarios looks among the lawsuits: there p1 is found,
  // while the finance entry f1 is not.
  const registros = {
    cliente: COLECOES.clientes,
    honorarios: COLECOES.processos,
    financeiro: COLECOES.financeiro,
  }[escopo].ler(pasta);
  return registros.some((registro) => registro.id === id);
}

/** The request that a page names; the operations check both ids. */
function alvo(dados: unknown): { processoId: unknown; documentoId: unknown } {
  // Anything that is no object, such as null or a list, yields two undefined ids and not a
  // TypeError here; the lookup then has to refuse them.
  const { processoId, documentoId } = comoRegistro(dados) ?? {};
  return { processoId, documentoId };
}

/** Answers the requests about document requests, their files, task proofs and the repository. */
export function atendentesDeArquivos(contexto: Contexto): Atendentes<typeof pedidosDeArquivos> {
  const { pasta } = contexto;
  const arquivos = anexosDeSolicitacoes(contexto);
  const provas = comprovantesDeTarefas(contexto);
  const acervo = repositorio.criar({
    ...contexto,
    // The repository gets this check handed in, so it needn't know which collection stands behind
    // a scope.
    validarVinculo: (escopo, id) => vinculoExiste(pasta, escopo, id),
  });

  return {
    listarDocumentos: (_pedido, processoId) => documentos.listarDocumentos(pasta, processoId),
    listarTodosDocumentos: () => COLECOES.solicitacoes.ler(pasta),
    solicitarDocumento: (_pedido, dados) => documentos.solicitarDocumento(pasta, dados),
    atualizarStatusDocumento: (_pedido, dados) => documentos.atualizarStatusDocumento(pasta, dados),
    excluirDocumento: (_pedido, dados) => {
      // The file goes first, because only the request knows its name. If this throws, as for an
      // unknown request, the request isn't deleted either.
      arquivos.remover(alvo(dados));
      return documentos.excluirDocumento(pasta, dados);
    },

    anexarArquivo: ({ janela }, dados) => arquivos.anexar(alvo(dados), janela),
    baixarAnexo: ({ janela }, dados) => arquivos.baixar(alvo(dados), janela),
    abrirAnexo: (_pedido, dados) => arquivos.abrir(alvo(dados)),
    // Unlike excluirDocumento, this keeps the request itself, without a file.
    removerAnexo: (_pedido, dados) => arquivos.remover(alvo(dados)),

    // Tasks are named by a bare id, which goes on as it came; an unknown one is refused when the
    // task is looked up.
    anexarTarefa: ({ janela }, id) => provas.anexar(id, janela),
    baixarTarefa: ({ janela }, id) => provas.baixar(id, janela),
    abrirTarefa: (_pedido, id) => provas.abrir(id),
    removerComprovante: (_pedido, id) => provas.remover(id),

    repositorioListar: (_pedido, escopo, id) => acervo.listar(escopo, id),
    repositorioAnexar: ({ janela }, escopo, id, meta) => acervo.anexar(escopo, id, janela, meta),
    repositorioAbrir: (_pedido, escopo, id, arquivoId) => acervo.abrir(escopo, id, arquivoId),
    repositorioBaixar: ({ janela }, escopo, id, arquivoId) => acervo.baixar(escopo, id, arquivoId, janela),
    repositorioArquivar: (_pedido, escopo, id, arquivoId) => acervo.arquivar(escopo, id, arquivoId),
  };
}
