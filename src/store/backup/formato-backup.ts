import { join } from 'node:path';
import { nomeGuardadoValido } from '../../disco/arquivos-guardados.js';
import type { ItemRepositorio } from '../../shared/arquivos.js';
import { comoRegistro } from '../../shared/texto.js';
import { PASTA_REPOSITORIO, vinculoValido } from '../arquivos/repositorio.js';
import type { Limite } from './envelope-backup.js';

/** The tag of a backup's content. */
export const FORMATO = 'vestorin-v3-backup';

interface Colecao {
  /** What a missing file stands for. */
  padrao: unknown;
  aceita(valor: unknown, limite: Limite): boolean;
  recusa?: string;
  /** Every backup has carried it from the start: one without it isn't whole. */
  exigida?: boolean;
}

export const ehLista = (valor: unknown, maximo: number): valor is readonly unknown[] =>
  Array.isArray(valor) && valor.length <= maximo;

const LISTA: Colecao = { padrao: [], aceita: (valor, limite) => ehLista(valor, limite(100_000)) };
const OBJETO: Colecao = {
  padrao: {},
  aceita: (valor) => comoRegistro(valor) !== undefined,
  recusa: 'Configuração inválida',
};

/** The collections that a backup carries, in the order in which a restore checks and writes them. */
export const COLECOES: Readonly<Record<string, Colecao>> = {
  'processos-demo.json': { ...LISTA, exigida: true },
  'documentos-demo.json': { ...LISTA, exigida: true },
  'cadastro-prazos.json': { ...LISTA, exigida: true },
  'cadastro-agenda.json': LISTA,
  'cadastro-colaboradores.json': { ...LISTA, exigida: true },
  'cadastro-departamentos.json': { ...LISTA, exigida: true },
  'cadastro-financeiro.json': { ...LISTA, exigida: true },
  'escritorio-config.json': { ...OBJETO, exigida: true },
  'sequencia-processos.json': { ...OBJETO, padrao: { ultimo: 0 } },
  'cadastro-clientes.json': LISTA,
  'cadastro-pecas.json': LISTA,
  'assinaturas-visuais.json': LISTA,
  'cadastro-avisos.json': LISTA,
  'acompanhamentos-djen-local.json': LISTA,
  'fluxos-internos.json': LISTA,
  'calendarios-judiciais.json': LISTA,
  'central-monitoramento-v1.json': {
    padrao: { versao: 1, alvos: [], eventos: [], historico: [] },
    aceita: (valor, limite) => {
      const { versao, alvos, eventos, historico } = comoRegistro(valor) ?? {};
      return (
        versao === 1 &&
        ehLista(alvos, limite(500)) &&
        ehLista(eventos, limite(5_000)) &&
        ehLista(historico, limite(1_000))
      );
    },
    recusa: 'Dados da central inválidos',
  },
  'identidade-documentos.json': OBJETO,
  'apontamentos-horas.json': LISTA,
  'monitoramento-fontes-piloto.json': {
    padrao: { versao: 1, alvos: [], historico: [] },
    aceita: (valor, limite) => ehLista(comoRegistro(valor)?.alvos, limite(1_000)),
    recusa: 'Dados de monitoramento inválidos',
  },
  'consultas-publicas-historico.json': LISTA,
};

export function conferirColecao(nome: string, valor: unknown, limite: Limite): void {
  const { aceita, recusa } = COLECOES[nome]!;
  if (!aceita(valor, limite)) throw new Error(recusa ?? `Coleção inválida: ${nome}`);
}

/** The index of the repository, by its path in the data folder. */
export const INDICE = join(PASTA_REPOSITORIO, 'indice.json');
export const MAXIMO_DE_ITENS = 5_000;

export function itemValido(item: unknown): item is ItemRepositorio {
  const { escopo, entidadeId, id, tipo } = comoRegistro(item) ?? {};
  return (
    vinculoValido({ escopo, entidadeId }) &&
    typeof id === 'string' &&
    id.length === 36 &&
    typeof tipo === 'string' &&
    nomeGuardadoValido(id + tipo)
  );
}
