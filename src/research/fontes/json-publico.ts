import { setTimeout as esperar } from 'node:timers/promises';

import { FalhaDeRede, pedir, RecusaDaFonte } from '../rede.js';
import { comoJson } from './campos.js';
import { ENDERECOS, INTERVALO_DO_DJEN } from './enderecos.js';

interface Destino {
  nome: string;
  /** The least time between the starts of two calls. */
  intervaloMs: number;
}

const DESTINOS: Readonly<Record<string, Destino>> = {
  [ENDERECOS.djen]: { nome: 'DJEN/CNJ', intervaloMs: INTERVALO_DO_DJEN },
  [ENDERECOS.brasilApi]: { nome: 'BrasilAPI', intervaloMs: 250 },
  [ENDERECOS.cnpja]: { nome: 'CNPJá (API aberta)', intervaloMs: 12_500 },
  [ENDERECOS.minhaReceita]: { nome: 'Minha Receita', intervaloMs: 400 },
  [ENDERECOS.bancoCentral]: { nome: 'Banco Central (SGS)', intervaloMs: 250 },
  [ENDERECOS.camara]: { nome: 'Câmara dos Deputados', intervaloMs: 300 },
};

const LIMITE_BYTES = 2_500_000;

function recusa(origem: string, status: number): RecusaDaFonte {
  const { nome } = DESTINOS[origem]!;
  if (status === 429) {
    return new RecusaDaFonte(
      `${nome} limitou temporariamente as consultas (HTTP 429). Aguarde e tente novamente; isso não indica ausência de registros.`,
      status,
    );
  }
  if (status === 403 && origem === ENDERECOS.djen) {
    return new RecusaDaFonte(
      'DJEN recusou o acesso (HTTP 403). A fonte costuma bloquear acessos de fora do Brasil: o servidor deve estar hospedado no Brasil.',
      status,
    );
  }
  return new RecusaDaFonte(`${nome} respondeu HTTP ${status}.`, status);
}

/** One attempt; null when the source has nothing under the address. */
async function tentar(endereco: string, origem: string, tempoMs: number): Promise<unknown> {
  const { nome, intervaloMs } = DESTINOS[origem]!;
  const { status, aceita, texto } = await pedir(endereco, {
    cabecalhos: { accept: 'application/json', 'user-agent': 'Vestorin/6' },
    intervaloMs,
    tempoMs,
    limiteBytes: LIMITE_BYTES,
    grandeDemais: () => 'Resposta maior que o limite de segurança.',
  });
  if (status === 404) return null;
  if (!aceita) throw recusa(origem, status);
  return comoJson(texto, `${nome} retornou um conteúdo que não é JSON.`);
}

/** Whether the next moment may already bring the answer. A refused connection or an unknown name stays so. */
function passageira(erro: unknown): boolean {
  if (erro instanceof RecusaDaFonte) return erro.passageira;
  if (!(erro instanceof FalhaDeRede)) return false;
  return erro.motivo === 'prazo' || /^(ECONNRESET|EAI_AGAIN|UND_ERR_\w+)$/.test(erro.code);
}

function legivel(erro: unknown, nome: string, tempoMs: number): unknown {
  if (!(erro instanceof FalhaDeRede)) return erro;
  if (erro.motivo === 'prazo') return new Error(`${nome} não respondeu em ${Math.ceil(tempoMs / 1000)} s.`);
  if (erro.motivo === 'endereco') return new Error(`Falha de DNS ao acessar ${nome}.`);
  return new Error(`Sem comunicação com ${nome}. Verifique a conexão.`);
}

interface Opcoes {
  /** For each attempt. */
  tempoMs?: number;
  tentativas?: number;
  /** How long the answer serves further askers; 0 asks the source again. */
  cacheMs?: number;
}

async function buscar(endereco: string, { tempoMs = 20_000, tentativas = 2 }: Opcoes): Promise<unknown> {
  const { origin, username, password } = new URL(endereco);
  if (!Object.hasOwn(DESTINOS, origin) || username || password) throw new Error('Destino externo não autorizado.');
  for (let tentativa = 1; ; tentativa++) {
    try {
      return await tentar(endereco, origin, tempoMs);
    } catch (erro) {
      if (tentativa >= tentativas || !passageira(erro)) throw legivel(erro, DESTINOS[origin]!.nome, tempoMs);
      await esperar(500 * tentativa);
    }
  }
}

interface Guardada {
  resposta: Promise<unknown>;
  /** On the monotonic clock; endless while the source is being asked. */
  ate: number;
}

const guardadas = new Map<string, Guardada>();

/**
 * Reads a JSON document of one of the open sources, or null when it has none. Who asks for the same within a few
 * minutes gets the same answer, so it must not be changed.
 */
export function json(endereco: string, { cacheMs = 5 * 60_000, ...opcoes }: Opcoes = {}): Promise<unknown> {
  if (!cacheMs) return buscar(endereco, opcoes);
  const agora = performance.now();
  const conhecida = guardadas.get(endereco);
  if (conhecida && conhecida.ate > agora) return conhecida.resposta;

  if (guardadas.size > 500) {
    for (const [chave, { ate }] of guardadas) if (ate <= agora) guardadas.delete(chave);
  }
  const nova: Guardada = { resposta: buscar(endereco, opcoes), ate: Number.POSITIVE_INFINITY };
  guardadas.set(endereco, nova);
  nova.resposta.then(
    () => {
      nova.ate = performance.now() + cacheMs;
    },
    () => guardadas.delete(endereco),
  );
  return nova.resposta;
}
