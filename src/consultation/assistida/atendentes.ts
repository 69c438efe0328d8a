import type { PedidoDeAcompanhamento, pedidosDeConsultaTribunal } from '../../shared/consultation/consulta-tribunal.js';
import { type Atendentes, fimDaJanela } from '../../shared/pedidos.js';
import type { BuscaNoTribunal } from '../../shared/research/tribunais.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { emAndamento } from '../janela/janela-consulta.js';
import type { Consultas, ServicoDeConsulta } from './consulta-assistida.js';
import { diagnosticoValido } from './copias-de-telas.js';

interface Contexto {
  /** The data folder. */
  pasta: string;
  consultas: Consultas;
  /** A service whose windows close at the signal. */
  servicoPara(sinal?: AbortSignal): ServicoDeConsulta;
  /** Shows a file in the system's file manager. */
  revelar(caminho: string): Promise<void>;
}

const textoOuNada = (valor: unknown): string | undefined => (typeof valor === 'string' && valor ? valor : undefined);

export const atendentesDeConsultaTribunal = ({
  pasta,
  consultas,
  servicoPara,
  revelar,
}: Contexto): Atendentes<typeof pedidosDeConsultaTribunal> => ({
  consultaAssistida(pedido, numero, opcoes) {
    const { sistema, manual } = comoRegistro(opcoes) ?? {};
    return servicoPara(fimDaJanela(pedido)).consultar(comoTexto(numero), {
      sistema: textoOuNada(sistema),
      manual: Boolean(manual),
    });
  },
  consultaTribunalBuscar(pedido, busca) {
    const { sigla, tipo, valor, sistema, manual } = comoRegistro(busca) ?? {};
    return servicoPara(fimDaJanela(pedido)).buscar({
      sigla: comoTexto(sigla),
      tipo: textoOuNada(tipo) as BuscaNoTribunal | undefined,
      valor: comoTexto(valor),
      sistema: textoOuNada(sistema),
      manual: Boolean(manual),
    });
  },
  consultaTribunalAcompanhar(_pedido, dados) {
    const { itens, sigla, cliente } = comoRegistro(dados) ?? {};
    return consultas.acompanhar({
      itens: Array.isArray(itens) ? itens : [],
      sigla: comoTexto(sigla),
      cliente: comoRegistro(cliente) as PedidoDeAcompanhamento['cliente'],
    });
  },
  consultaJanelaAuto(_pedido, acao, sigla) {
    const daqui = [...emAndamento].filter((consulta) => !consulta.fundo && (!sigla || consulta.sigla === sigla));
    for (const consulta of daqui) {
      if (acao === 'cancelar') consulta.cancelar();
      else if (acao === 'ver') consulta.ver();
    }
    return true;
  },
  async mostrarDiagnostico(_pedido, arquivo) {
    const caminho = comoTexto(arquivo);
    if (!diagnosticoValido(pasta, caminho)) throw new Error('Arquivo de diagnóstico não encontrado.');
    await revelar(caminho);
    return true as const;
  },
});
