import { join } from 'node:path';
import {
  abrirNoSistema,
  apagarSemDono,
  type Contexto,
  caminhoGuardado,
  formatoAceito,
  salvarCopia,
  substituir,
  TAMANHO_MAXIMO_ANEXO,
  tamanhoAceito,
} from '../../disk/arquivos-guardados.js';
import type { Cancelado, Sucesso } from '../../shared/pedidos.js';
import type { SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import { COLECOES } from '../colecoes.js';
import { excluirAnexoDocumento, listarDocumentos, salvarAnexoDocumento } from './solicitacoes.js';

export const PASTA_ANEXOS = 'anexos-laboratorio';

/** The files of document requests. */
export function criar({ pasta, dialogos, abrirCaminho }: Contexto) {
  const guarda = join(pasta, PASTA_ANEXOS);

  function localizar(processoId: unknown, documentoId: unknown): SolicitacaoDocumento {
    const solicitacao = listarDocumentos(pasta, processoId).find(({ id }) => id === documentoId);
    if (!solicitacao) throw new Error('Documento não encontrado');
    return solicitacao;
  }

  const guardados = () => COLECOES.solicitacoes.ler(pasta).map(({ anexo }) => anexo);

  return {
    async anexar(
      processoId: unknown,
      documentoId: unknown,
      janela: unknown,
    ): Promise<SolicitacaoDocumento | Cancelado> {
      const { anexo: anterior } = localizar(processoId, documentoId);
      const escolhido = await dialogos.abrir({
        janela,
        titulo: 'Anexar arquivo',
        filtro: { nome: 'Documentos', extensoes: ['pdf', 'png', 'jpg', 'jpeg', 'txt', 'docx'] },
      });
      if (!escolhido) return { cancelado: true };
      if (!formatoAceito(escolhido)) throw new Error('Escolha PDF, Word, imagem ou texto');
      if (!tamanhoAceito(escolhido, TAMANHO_MAXIMO_ANEXO)) throw new Error('O arquivo passa de 15 MB');
      return substituir(
        guarda,
        escolhido,
        (anexo) => salvarAnexoDocumento(pasta, { processoId, documentoId, anexo }),
        () => apagarSemDono(guarda, anterior, guardados()),
      );
    },

    async abrir(processoId: unknown, documentoId: unknown): Promise<Sucesso> {
      const caminho = caminhoGuardado(guarda, localizar(processoId, documentoId).anexo?.arquivo, {
        invalido: 'Nenhum arquivo anexado',
        ausente: 'O arquivo não está mais neste computador',
      });
      return abrirNoSistema(abrirCaminho, caminho);
    },

    async baixar(processoId: unknown, documentoId: unknown, janela: unknown): Promise<Sucesso | Cancelado> {
      const { anexo } = localizar(processoId, documentoId);
      const caminho = caminhoGuardado(guarda, anexo?.arquivo, {
        invalido: 'Nenhum arquivo anexado',
        ausente: 'O arquivo não está mais neste computador',
      });
      return salvarCopia(dialogos, caminho, { janela, titulo: 'Salvar cópia', nomes: [anexo?.nome] });
    },

    /** Removes the file of a request, if it has one; the request stays. */
    remover(processoId: unknown, documentoId: unknown): Sucesso {
      const { anexo } = localizar(processoId, documentoId);
      if (!anexo) return { sucesso: true };
      excluirAnexoDocumento(pasta, { processoId, documentoId });
      apagarSemDono(guarda, anexo, guardados());
      return { sucesso: true };
    },
  };
}
