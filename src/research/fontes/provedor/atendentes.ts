/*
 * Connects the provider requests to a ProvedorExterno. Each handler that changes the settings or
 * the key then returns a new summary, so the caller sees the state after the change without asking
 * again.
 */
import type { Atendentes } from '../../../shared/pedidos.js';
import type { pedidosDoProvedor } from '../../../shared/research/provedor.js';
import type { ProvedorExterno } from './provedor.js';

export const atendentesDoProvedor = (provedor: ProvedorExterno): Atendentes<typeof pedidosDoProvedor> => ({
  provedorResumo: () => provedor.resumo(),
  provedorConfigurar(_pedido, escolha) {
    provedor.configurar(escolha);
    return provedor.resumo();
  },
  provedorDefinirChave(_pedido, chave) {
    provedor.definirChave(chave);
    return provedor.resumo();
  },
  provedorRemover() {
    provedor.removerChave();
    return provedor.resumo();
  },
  provedorTestar: (_pedido, numero) => provedor.testar(numero),
});
