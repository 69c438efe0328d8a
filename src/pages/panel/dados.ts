import type { SolicitacaoDocumento } from '../../shared/store/arquivos.js';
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

/**
 * Reads everything that the pages show, and replaces it whole. A collection that can't be read fails where it is shown:
 * the pages that need others go on. An overtaken load changes nothing.
 */
export async function carregar(): Promise<void> {
  const versao = ++versaoCarga;
  const campos = Object.keys(LEITURAS) as (keyof Dados)[];
  const lidos = await Promise.allSettled(campos.map((campo) => LEITURAS[campo]()));
  if (versao !== versaoCarga) return;
  const dados: PropertyDescriptorMap = {};
  for (const [indice, campo] of campos.entries()) {
    const lido = lidos[indice]!;
    if (lido.status === 'rejected') console.error(lido.reason);
    dados[campo] =
      lido.status === 'fulfilled'
        ? { value: lido.value, writable: true }
        : {
            get() {
              throw lido.reason;
            },
          };
  }
  estado.dados = Object.create(null, dados);
  if (dados.documentos?.value && dados.processos?.value) {
    const { documentos, processos } = estado.dados;
    Object.assign(estado.dados, { documentos: naOrdemDosProcessos(documentos, processos) });
  }
}

/** Document requests lawsuit by lawsuit, whenever they were made. */
function naOrdemDosProcessos(documentos: Dados['documentos'], processos: Dados['processos']): Dados['documentos'] {
  const grupos = new Map(processos.map(({ id }) => [id, [] as SolicitacaoDocumento[]]));
  for (const documento of documentos) grupos.get(documento.processoId)?.push(documento);
  return [...grupos.values()].flat();
}
