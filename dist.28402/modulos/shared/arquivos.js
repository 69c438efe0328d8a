/*
 * Maps file operations to request channels through `local`. Documents, attachments, task files and
 * the repository have separate channel prefixes, so similar actions such as opening or downloading
 * stay distinct; a channel name must match on both ends of the request.
 */
import { local } from './pedidos.js';

const pedidosDeArquivos = {
  listarDocumentos: local('documentos:listar'),
  listarTodosDocumentos: local('documentos:listarTodos'),
  solicitarDocumento: local('documentos:solicitar'),
  atualizarStatusDocumento: local('documentos:atualizarStatus'),
  excluirDocumento: local('documentos:excluir'),
  anexarArquivo: local('anexos:anexar'),
  baixarAnexo: local('anexos:baixar'),
  abrirAnexo: local('anexos:abrir'),
  removerAnexo: local('anexos:remover'),
  anexarTarefa: local('tarefas:anexar'),
  baixarTarefa: local('tarefas:baixar'),
  abrirTarefa: local('tarefas:abrir'),
  repositorioListar: local('repositorio:listar'),
  repositorioAnexar: local('repositorio:anexar'),
  repositorioAbrir: local('repositorio:abrir'),
  repositorioBaixar: local('repositorio:baixar'),
  repositorioArquivar: local('repositorio:arquivar'),
};

export { pedidosDeArquivos };
