import type { DocumentoImportado, PedidoRevisao, ResultadoAdvocaciaAberta } from '../documents/ia.js';
import { type Cancelado, livre, servidor } from '../pedidos.js';
import type { SituacaoDatajud } from '../research/datajud.js';
import type { ResumoConsulta } from '../research/pesquisa.js';

/** Research and document review on the office server. */

interface PesquisaNoServidor {
  /** Begins a search; its state is asked for with `consultaId`. */
  valor?: string;
  assincrona?: true;
  forcar?: true;
  consultaId?: string;
}

/** Answered at once with `id`, later with what has been found so far. */
export type RespostaDaPesquisa = Partial<ResumoConsulta>;

export const pedidosDePesquisaNoServidor = {
  operacionalPesquisarJudicial: servidor<(pedido: PesquisaNoServidor) => RespostaDaPesquisa>(
    'operacional:pesquisarJudicial',
    'POST pesquisas/unificada',
    { segundos: 240 },
  ),
  operacionalFontesStatus: servidor<() => { datajud: Pick<SituacaoDatajud, 'habilitado' | 'modo'> }>(
    'operacional:fontesStatus',
    'GET fontes/status',
  ),
  operacionalIAStatus: servidor<() => { disponivel: boolean }>('operacional:ia:status', 'GET ia/status'),
  operacionalRevisorExecutar: servidor<(pedido: PedidoRevisao) => object>(
    'operacional:ia:executar',
    'POST ia/revisar',
    {
      segundos: 130,
    },
  ),
};

/** The core reads the document that a member of an office chooses. */
export const pedidosDeDocumentoDoMembro = {
  operacionalImportarDocumentoIA: livre<() => DocumentoImportado | Cancelado>('operacional:ia:importar'),
};

/** The core answers these itself, to members of an office only. */
export const pedidosDeConsultaDoMembro = {
  operacionalPesquisarAdvocacia: livre<(tema: string) => ResultadoAdvocaciaAberta>('operacional:pesquisarAdvocacia'),
  operacionalAbrirFonteAdvocacia: livre<(url: string) => unknown>('operacional:abrirFonteAdvocacia'),
};
