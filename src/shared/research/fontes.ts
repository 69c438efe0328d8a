import { local } from '../pedidos.js';

/** What a page may ask of one outside source alone. */

export interface EnderecoDoCep {
  cep: string;
  endereco: string;
  bairro: string;
  cidade: string;
  uf: string;
  fonte: 'ViaCEP';
  consultadoEm: string;
}

/** By the number of a lawsuit, or by a lawyer's registration and its state. */
export interface PedidoDjenPontual {
  numeroProcesso?: string;
  numeroOab?: string;
  ufOab?: string;
  /** Days, as YYYY-MM-DD. */
  inicio: string;
  fim: string;
}

export interface ComunicacaoPontual {
  id: string;
  hash: string;
  processo: string;
  tipo: string;
  orgao: string;
  data: string;
  destinatario: string;
}

export interface ResultadoDjenPontual {
  /** What the gazette reports, which may be more than the items here. */
  total: number;
  items: readonly ComunicacaoPontual[];
  consultadoEm: string;
  fonte: string;
  cobertura: string;
}

export interface HistoricoConsultaDjen {
  em: string;
  fonte: 'DJEN/CNJ';
  identificador: string;
  uf: string;
  inicio: string;
  fim: string;
  resultados: number;
}

/** A company as an open registry has it. */
export interface CadastroCNPJ {
  razaoSocial: string;
  nomeFantasia: string;
  situacao: string;
  abertura: string;
  naturezaJuridica: string;
  cnae: string;
  porte: string;
  capitalSocial: number;
  endereco: string;
  municipio: string;
  uf: string;
  cep: string;
  telefone: string;
  email: string;
  socios: readonly { nome: string; qualificacao: string; desde: string }[];
  simples: string;
  fonte: string;
}

/** The change of an economic index in one month. */
export interface VariacaoMensal {
  /** YYYY-MM. */
  mes: string;
  percentual: number;
}

export const pedidosDeFontes = {
  consultaCep: local<(cep: string) => EnderecoDoCep>('consulta:cep'),
  consultaDJEN: local<(pedido: PedidoDjenPontual) => ResultadoDjenPontual>('consulta:djen'),
  historicoPesquisas: local<() => readonly HistoricoConsultaDjen[]>('consulta:historico'),
  abrirPortalPublico: local<(id: string) => void>('consulta:portal'),
  abrirResultadoPesquisa: local<(url: string) => void>('consulta:abrirResultado'),
  indiceEconomico:
    local<(indice: string, inicio: string, fim: string) => readonly VariacaoMensal[]>('financeiro:indice'),
};
