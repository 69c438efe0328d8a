/*
 * Takes the untyped arguments that a page sends, turns them into the shapes that the consultation
 * service expects and hands them on. Reading and searching go to a service made for each request,
 * whose windows end with that request's signal, while following lawsuits goes to the shared
 * `consultas`. The promise of a named search is also kept in `respostas`, where a later request
 * can pick it up. Windows already open are reached through the shared set `emAndamento`.
 */
import type {
  PedidoDeAcompanhamento,
  pedidosDeConsultaTribunal,
  ResultadoBuscaTribunal,
} from '../../shared/consultation/consulta-tribunal.js';
import { type Atendentes, type Cancelado, fimDaJanela } from '../../shared/pedidos.js';
import type { BuscaNoTribunal } from '../../shared/research/tribunais.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { emAndamento } from '../janela/janela-consulta.js';
import type { Consultas, ServicoDeConsulta } from './consulta-assistida.js';
import { diagnosticoValido } from './copias-de-telas.js';

/** The answers to the last searches, by the name that their page gave them. */
export type RespostasGuardadas = Map<string, Promise<ResultadoBuscaTribunal | Cancelado>>;
const MAX_RESPOSTAS = 20;

interface Contexto {
  /** The data folder. */
  pasta: string;
  consultas: Consultas;
  respostas: RespostasGuardadas;
  /** A service whose windows close at the signal. */
  servicoPara(sinal?: AbortSignal): ServicoDeConsulta;
  /** Shows a file in the system's file manager. */
  revelar(caminho: string): Promise<void>;
}

/**
 * An empty string counts as left out, just like a value of another type.
 */
const textoOuNada = (valor: unknown): string | undefined => (typeof valor === 'string' && valor ? valor : undefined);

export const atendentesDeConsultaTribunal = ({
  pasta,
  consultas,
  respostas,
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
    const { sigla, tipo, valor, sistema, manual, id } = comoRegistro(busca) ?? {};
    const resposta = servicoPara(fimDaJanela(pedido)).buscar({
      sigla: comoTexto(sigla),
      tipo: textoOuNada(tipo) as BuscaNoTribunal | undefined,
      valor: comoTexto(valor),
      sistema: textoOuNada(sistema),
      manual: Boolean(manual),
    });
    // The promise is kept before it settles, so whoever asks for it during the search waits for
    // the same answer. A search without a name isn't kept.
    const nome = textoOuNada(id);
    if (nome) respostas.set(nome, resposta);
    // A Map gives its keys in the order of insertion, so the oldest go first: with 21 names, one
    // is dropped.
    for (const antiga of respostas.keys()) {
      if (respostas.size <= MAX_RESPOSTAS) break;
      respostas.delete(antiga);
    }
    return resposta;
  },
  // A name that isn't kept, or no longer, gives null.
  consultaTribunalResposta: (_pedido, id) => respostas.get(comoTexto(id)) ?? null,
  consultaTribunalAcompanhar(_pedido, dados) {
    const { itens, sigla, cliente } = comoRegistro(dados) ?? {};
    return consultas.acompanhar({
      itens: Array.isArray(itens) ? itens : [],
      sigla: comoTexto(sigla),
      cliente: comoRegistro(cliente) as PedidoDeAcompanhamento['cliente'],
    });
  },
  consultaJanelaAuto(_pedido, acao, sigla) {
    // The copy stays whole even if a consultation leaves the set while it is being cancelled.
    // Without `sigla`, the windows of all courts are meant, except those in the background.
    const daqui = [...emAndamento].filter((consulta) => !consulta.fundo && (!sigla || consulta.sigla === sigla));
    for (const consulta of daqui) {
      if (acao === 'cancelar') consulta.cancelar();
      else if (acao === 'ver') consulta.ver();
    }
    return true;
  },
  consultaQuemEspera: () => [...emAndamento].filter((uma) => uma.esperaAdvogado()).map(({ sigla }) => sigla),
  async mostrarDiagnostico(_pedido, arquivo) {
    const caminho = comoTexto(arquivo);
    if (!diagnosticoValido(pasta, caminho)) throw new Error('Arquivo de diagnóstico não encontrado.');
    await revelar(caminho);
    return true as const;
  },
});
