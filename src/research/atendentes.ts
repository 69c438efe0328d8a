/*
 * Passes requests for court searches on to consultas, and answers the diagnosis of integrations
 * from what datajud says of itself at the time of asking.
 */
import type { Atendentes } from '../shared/pedidos.js';
import type { PedidoPesquisa, pedidosDePesquisa } from '../shared/research/pesquisa.js';
import { comoRegistro, comoTexto } from '../shared/texto.js';
import { obter } from './integracoes-judiciais.js';
import type { Orquestrador } from './orquestrador-judicial.js';

interface Contexto {
  consultas: Orquestrador;
  datajud: { habilitado(): boolean };
}

export const atendentesDePesquisa = ({ consultas, datajud }: Contexto): Atendentes<typeof pedidosDePesquisa> => ({
  iniciarConsultaJudicial(_pedido, dados) {
    // When comoRegistro yields nothing, the empty object stands in, and the search starts with
    // valor alone.
    const { valor, ...pedido } = comoRegistro(dados) ?? {};
    return consultas.iniciar({ ...(pedido as Partial<PedidoPesquisa>), valor: comoTexto(valor) });
  },
  situacaoConsultaJudicial: (_pedido, id) => consultas.situacao(id),
  diagnosticoIntegracoes: () => obter({ datajudLaboratorio: datajud.habilitado() }),
});
