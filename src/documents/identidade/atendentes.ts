/*
 * Connects each identity request to a method of the two services passed in, and holds no state of
 * its own. The signature's picture comes in through these requests but is not handed out: listing
 * gives just its kind and date.
 */
import type { pedidosDeIdentidade } from '../../shared/documents/identidade.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { criar as criarAssinaturas } from './assinaturas-visuais.js';
import type { criar as criarIdentidade } from './identidade-documentos.js';

interface Opcoes {
  identidade: ReturnType<typeof criarIdentidade>;
  assinaturas: ReturnType<typeof criarAssinaturas>;
}

export const atendentesDeIdentidade = ({
  identidade,
  assinaturas,
}: Opcoes): Atendentes<typeof pedidosDeIdentidade> => ({
  obterIdentidadeDocumentos: () => identidade.obter(),
  salvarIdentidadeDocumentos: (_pedido, dados) => identidade.salvar(dados),
  listarAssinaturas: () => assinaturas.minhas(),
  salvarAssinatura: (_pedido, imagem) => assinaturas.salvar(imagem),
  excluirAssinatura: () => assinaturas.excluir(),
});
