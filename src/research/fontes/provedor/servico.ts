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
  401: 'chave de API inválida ou sem permissão (HTTP 401). Revise em Configurações.',
  402: 'créditos/plano da API esgotados (HTTP 402).',
  403: 'chave de API inválida ou sem permissão (HTTP 403). Revise em Configurações.',
  404: 'endpoint não encontrado (HTTP 404) — confirme a rota na documentação do provedor.',
  429: 'limite de consultas atingido (HTTP 429). Tente novamente em instantes.',
};

function recusa(provedor: Provedor, status: number): RecusaDaFonte {
  const padrao = status >= 500 ? 'o provedor está instável agora' : 'a consulta não pôde ser concluída';
  return new RecusaDaFonte(`${PROVEDORES[provedor]}: ${RECUSAS[status] ?? `${padrao} (HTTP ${status}).`}`, status);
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
    grandeDemais: () => 'Resposta maior que o limite de segurança.',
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
