import { local } from '../pedidos.js';

/** The paid services that read the courts for their customers. */
export const PROVEDORES = { judit: 'Judit', escavador: 'Escavador' } as const;
export type Provedor = keyof typeof PROVEDORES;

/** How the paid source stands. The key itself never leaves the core. */
export interface ResumoProvedor {
  /** Empty for none. */
  provedor: Provedor | '';
  provedores: readonly Provedor[];
  cofreDisponivel: boolean;
  temChave: boolean;
  ativo: boolean;
}

export const pedidosDoProvedor = {
  provedorResumo: local<() => ResumoProvedor>('provedor:resumo'),
  provedorConfigurar: local<(provedor: string) => ResumoProvedor>('provedor:configurar'),
  provedorDefinirChave: local<(chave: string) => ResumoProvedor>('provedor:definirChave'),
  provedorRemover: local<() => ResumoProvedor>('provedor:remover'),
  provedorTestar: local<(numero: string) => { ok: true; encontrados: number; detalhe: string }>('provedor:testar'),
};
