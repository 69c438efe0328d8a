import { type Atendentes, fimDaJanela, type Pedido } from '../shared/pedidos.js';
import type { EventoChat, PaginaDaConversa, pedidosDoFluxo } from '../shared/server/conversas.js';
import { trecho } from './atendentes.js';
import type { ClienteOperacional } from './cliente-operacional.js';

interface Contexto {
  operacional: ClienteOperacional;
  /** Pushes an event to the window that asked for the stream. */
  contarAQuemPediu(pedido: Pedido, evento: EventoChat): void;
}

export function atendentesDoFluxo({ operacional, contarAQuemPediu }: Contexto): Atendentes<typeof pedidosDoFluxo> {
  let parar = () => {};
  return {
    async operacionalChatMensagens(_pedido, id, antes) {
      const consulta = antes ? `?antes=${encodeURIComponent(String(antes))}` : '';
      const pagina = await operacional.chamar(`/v1/operacional/chat/conversas/${trecho(id)}${consulta}`);
      return pagina as PaginaDaConversa;
    },
    operacionalChatEscutar(pedido) {
      parar();
      const encerrar = operacional.chatEscutar((evento) => contarAQuemPediu(pedido, evento));
      const janela = fimDaJanela(pedido);
      janela?.addEventListener('abort', encerrar);
      parar = () => {
        janela?.removeEventListener('abort', encerrar);
        encerrar();
      };
      return { conectando: true };
    },
    operacionalChatParar() {
      parar();
      return { parado: true };
    },
  };
}
