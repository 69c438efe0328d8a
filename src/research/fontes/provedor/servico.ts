import type { ItemPesquisa } from '../../../shared/research/pesquisa.js';
import { PROVEDORES, type Provedor } from '../../../shared/research/provedor.js';
import { mensagemDe } from '../../../shared/texto.js';
import { pedir, RecusaDaFonte } from '../../rede.js';

export interface Ritmo {
  tempoMs: number;
  /** The least time between the starts of two requests. */
  intervaloMs: number;
  /** Between two looks at whether a provider has finished. */
  intervaloPollMs: number;
}

/** One lawsuit that somebody wants from a provider. */
export interface ConsultaAoProvedor extends Ritmo {
  /** Twenty digits. */
  numero: string;
  chave: string;
}

export interface RespostaDoProvedor {
  itens: readonly ItemPesquisa[];
  detalhe: string;
}

interface Pedido {
  endereco: string;
  cabecalhos: Readonly<Record<string, string>>;
  /** Sent as JSON, by POST. */
  dados?: unknown;
  tempoMs: number;
  intervaloMs: number;
}

const RECUSAS: Readonly<Record<number, string>> = {
  401: 'a chave foi recusada. Confira-a.',
  402: 'os créditos do plano acabaram.',
  403: 'a chave foi recusada. Confira-a.',
  404: 'o serviço não está mais neste endereço.',
  429: 'o serviço pediu uma pausa. Tente de novo em um minuto.',
};

function recusa(provedor: Provedor, status: number): RecusaDaFonte {
  const padrao = status >= 500 ? 'o serviço está com problemas. Tente mais tarde.' : 'a consulta foi recusada.';
  return new RecusaDaFonte(`${PROVEDORES[provedor]}: ${RECUSAS[status] ?? padrao}`, status);
}

/** Asks a provider; answers its JSON, or undefined when it sent something else. */
export async function pedirAoProvedor(provedor: Provedor, pedido: Pedido): Promise<unknown> {
  const { endereco, cabecalhos, dados, tempoMs, intervaloMs } = pedido;
  const { status, aceita, texto } = await pedir(endereco, {
    metodo: dados ? 'POST' : 'GET',
    cabecalhos: { accept: 'application/json', ...cabecalhos },
    corpo: dados ? JSON.stringify(dados) : undefined,
    intervaloMs,
    tempoMs,
    limiteBytes: 8 * 1024 * 1024,
    grandeDemais: () => 'A fonte respondeu com dados demais.',
  }).catch((erro) => {
    throw new Error(`(${provedor}) ${mensagemDe(erro)}`);
  });
  if (!aceita) throw recusa(provedor, status);
  try {
    return JSON.parse(texto);
  } catch {
    return undefined;
  }
}
