import { local } from '../pedidos.js';
import type { Movimentacao } from './pesquisa.js';

/** The judiciary's statistics on every lawsuit (DataJud), as its public search answers them. */

export type ModoDatajud =
  | 'desativado_pelo_operador'
  | 'autorizacao_declarada_pelo_operador'
  | 'homologacao_automatica_nao_comercial'
  | 'autorizacao_administrativa_pendente';

export interface SituacaoDatajud {
  habilitado: boolean;
  modo: ModoDatajud;
  fonte: string;
  documentacao: string;
  politica: string;
}

/** One lawsuit as one index holds it. */
export interface RegistroDatajud {
  numero: string;
  tribunal: string;
  alias: string;
  grau: string;
  classe: string;
  orgao: string;
  assuntos: readonly string[];
  ajuizamento: string;
  atualizadoEm: string;
  sistema: string;
  formato: string;
  orgaoCodigo: string;
  municipioIBGE: string;
  /** Newest first. */
  movimentos: readonly (Movimentacao & { id: string })[];
  ultimoMovimento: Movimentacao | null;
  quantidadeMovimentosVisiveis: number;
  fonte: string;
  documentacao: string;
  aviso: string;
}

/** Several callers may hold the same answer: it must not be changed. */
export interface ResultadoDatajud {
  estado: 'consultada';
  fonte: 'datajud';
  nome: string;
  alias: string;
  consultadoEm: string;
  itens: readonly RegistroDatajud[];
  aviso: string;
  documentacao: string;
  /** Asked a moment ago. */
  doCache?: true;
  /** What was saved earlier, because the source fails now. */
  doArquivo?: true;
  salvoEm?: string;
  falhaAtual?: string;
}

export interface ResultadoProfundo extends ResultadoDatajud {
  instancias: readonly { alias: string; estado: 'consultada' | 'dados salvos'; detalhe: string }[];
  dica: string;
}

export const pedidosDeDatajud = {
  datajudStatus: local<() => SituacaoDatajud & { tribunais: number }>('consulta:datajudStatus'),
};
