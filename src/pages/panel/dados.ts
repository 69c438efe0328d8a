import type { SolicitacaoDocumento } from '../../shared/store/arquivos.js';
import { el } from '../base/elementos.js';
import { emPalavras } from '../base/mensagens.js';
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

/** What most pages only look up names or sums in: they go on without it, and say so. */
const CONSULTADAS: Partial<Record<keyof Dados, string>> = {
  clientes: 'os dados dos clientes',
  colaboradores: 'os colaboradores',
  departamentos: 'os departamentos',
  financeiro: 'os lançamentos do Financeiro',
  agenda: 'os compromissos da agenda',
};

/** Why some of these couldn't be read. */
let faltam = new Map<keyof Dados, unknown>();

export const falta = (campo: keyof Dados): boolean => faltam.has(campo);

/** For whoever shows or changes them: fails with the reason when one couldn't be read. */
export function exigir(campos: readonly (keyof Dados)[] = []): void {
  for (const campo of campos) if (faltam.has(campo)) throw faltam.get(campo);
}

/** What a page has to do without, and why. */
export const avisosDeFalta = (campos: readonly (keyof Dados)[] = [...faltam.keys()]): HTMLElement[] =>
  [...faltam]
    .filter(([campo]) => campos.includes(campo))
    .map(([campo, razao]) => el('p', `Faltam aqui ${CONSULTADAS[campo]}. ${emPalavras(razao)}`, 'faixa mau'));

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
  faltam = new Map();
  for (const [indice, campo] of campos.entries()) {
    const lido = lidos[indice]!;
    if (lido.status === 'rejected') console.error(lido.reason);
    if (lido.status === 'rejected' && CONSULTADAS[campo]) faltam.set(campo, lido.reason);
    dados[campo] =
      lido.status === 'fulfilled' || CONSULTADAS[campo]
        ? { value: lido.status === 'fulfilled' ? lido.value : [], writable: true }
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
