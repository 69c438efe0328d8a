import type { SolicitacaoDocumento } from '../../shared/arquivos.js';
import { estado } from './estado.js';

/** What the office has on record, as every page of the panel reads it. */
const LEITURAS = {
  processos: () => vestorin.listarProcessos(),
  prazos: () => vestorin.listarRegistros('prazos'),
  colaboradores: () => vestorin.listarRegistros('colaboradores'),
  departamentos: () => vestorin.listarRegistros('departamentos'),
  financeiro: () => vestorin.listarRegistros('financeiro'),
  agenda: () => vestorin.listarRegistros('agenda'),
  config: () => vestorin.obterConfiguracao(),
  clientes: () => vestorin.listarClientes(),
  documentos: () => vestorin.listarTodosDocumentos(),
};

export type Dados = { readonly [C in keyof typeof LEITURAS]: Awaited<ReturnType<(typeof LEITURAS)[C]>> };

let versaoCarga = 0;

/** Reads everything that the pages show, and replaces it whole. An overtaken load changes nothing. */
export async function carregar(): Promise<void> {
  const versao = ++versaoCarga;
  const lidos = await Promise.all(Object.entries(LEITURAS).map(async ([campo, ler]) => [campo, await ler()] as const));
  const dados: Dados = Object.fromEntries(lidos) as Dados;
  if (versao !== versaoCarga) return;
  estado.dados = { ...dados, documentos: naOrdemDosProcessos(dados.documentos, dados.processos) };
}

/** Document requests lawsuit by lawsuit, whenever they were made. */
function naOrdemDosProcessos(documentos: Dados['documentos'], processos: Dados['processos']): Dados['documentos'] {
  const grupos = new Map(processos.map(({ id }) => [id, [] as SolicitacaoDocumento[]]));
  for (const documento of documentos) grupos.get(documento.processoId)?.push(documento);
  return [...grupos.values()].flat();
}
