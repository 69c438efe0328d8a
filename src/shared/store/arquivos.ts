/*
 * Describes the files kept for document requests, tasks and repositories, and the local requests
 * that handle them. A caller names a file by its owner: process and document, task id, or scope,
 * entity and file id. Attaching and downloading may answer `Cancelado` instead of a result, so
 * callers must tell the two apart before using the answer; opening and removing have no such
 * answer.
 */
import { type Cancelado, local, type Sucesso } from '../pedidos.js';
import type { Tarefa } from './cadastros.js';

/** The metadata of one stored file. */
export interface AnexoArquivo {
  arquivo: string;
  nome: string;
  tamanho: number;
  anexadoEm: string;
  sha256?: string;
}

export interface SolicitacaoDocumento {
  id: string;
  processoId: string;
  nome: string;
  observacao: string;
  status: 'Pendente' | 'Recebido';
  criadoEm: string;
  atualizadoEm: string | null;
  recebidoEm: string | null;
  /**
   * May be absent as well as null; both must be read as no file.
   */
  anexo?: AnexoArquivo | null;
  origemImportacao?: boolean;
}

/**
 * Says what kind of owner `entidadeId` refers to, so the two travel together in every repository
 * request.
 */
export type EscopoRepositorio = 'cliente' | 'honorarios' | 'financeiro' | 'modelo';

export interface ItemRepositorio {
  id: string;
  escopo: EscopoRepositorio;
  entidadeId: string;
  nome: string;
  arquivoOriginal: string;
  tipo: string;
  categoria: string;
  setor: string;
  versao: number;
  criadoEm: string;
  tamanho: number;
  ativo: boolean;
  arquivadoEm?: string;
}

/** What the list of a repository shows of each file. */
export type ResumoRepositorio = Pick<
  ItemRepositorio,
  'id' | 'nome' | 'tipo' | 'categoria' | 'criadoEm' | 'versao' | 'ativo' | 'tamanho' | 'setor'
>;
/**
 * Every field is optional, as is the whole object. The stored item has `categoria` and `setor`
 * under the same names, but no `nomePersonalizado`.
 */
interface MetaRepositorio {
  categoria?: string;
  setor?: string;
  nomePersonalizado?: string;
}
/**
 * Both ids are needed: the document's own id is never sent without its process.
 */
interface AlvoDocumento {
  processoId: string;
  documentoId: string;
}

/**
 * The string given to `local` is the name of the request and the type argument is its contract.
 * `atualizarStatusDocumento` accepts any string as status, so the compiler doesn't hold callers to
 * the two states of `SolicitacaoDocumento`.
 */
export const pedidosDeArquivos = {
  listarDocumentos: local<(processoId: string) => readonly SolicitacaoDocumento[]>('documentos:listar'),
  listarTodosDocumentos: local<() => readonly SolicitacaoDocumento[]>('documentos:listarTodos'),
  solicitarDocumento:
    local<(dados: { processoId: string; nome: string; observacao?: string }) => SolicitacaoDocumento>(
      'documentos:solicitar',
    ),
  atualizarStatusDocumento:
    local<(dados: AlvoDocumento & { status: string }) => SolicitacaoDocumento>('documentos:atualizarStatus'),
  excluirDocumento: local<(dados: AlvoDocumento) => Sucesso>('documentos:excluir'),

  anexarArquivo: local<(dados: AlvoDocumento) => SolicitacaoDocumento | Cancelado>('anexos:anexar'),
  baixarAnexo: local<(dados: AlvoDocumento) => Sucesso | Cancelado>('anexos:baixar'),
  abrirAnexo: local<(dados: AlvoDocumento) => Sucesso>('anexos:abrir'),
  removerAnexo: local<(dados: AlvoDocumento) => Sucesso>('anexos:remover'),

  anexarTarefa: local<(id: string) => Tarefa | Cancelado>('tarefas:anexar'),
  baixarTarefa: local<(id: string) => Sucesso | Cancelado>('tarefas:baixar'),
  abrirTarefa: local<(id: string) => Sucesso>('tarefas:abrir'),
  removerComprovante: local<(id: string) => Sucesso>('tarefas:removerAnexo'),

  repositorioListar:
    local<(escopo: EscopoRepositorio, entidadeId: string) => readonly ResumoRepositorio[]>('repositorio:listar'),
  repositorioAnexar:
    local<(escopo: EscopoRepositorio, entidadeId: string, meta?: MetaRepositorio) => ItemRepositorio | Cancelado>(
      'repositorio:anexar',
    ),
  repositorioAbrir:
    local<(escopo: EscopoRepositorio, entidadeId: string, arquivoId: string) => Sucesso>('repositorio:abrir'),
  repositorioBaixar:
    local<(escopo: EscopoRepositorio, entidadeId: string, arquivoId: string) => Sucesso | Cancelado>(
      'repositorio:baixar',
    ),
  repositorioArquivar:
    local<(escopo: EscopoRepositorio, entidadeId: string, arquivoId: string) => Sucesso>('repositorio:arquivar'),
};
