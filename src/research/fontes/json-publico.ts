import { setTimeout as esperar } from 'node:timers/promises';
import { falhaPor, motivoDe } from '../../shared/research/motivos.js';
import { FalhaDeRede, pedir, RecusaDaFonte } from '../rede.js';
import { ritmoDe, type Vez } from '../ritmo.js';
import { comoJson } from './campos.js';
import { ENDERECOS } from './enderecos.js';

interface Destino {
  nome: string;
  /** The least time between the starts of two calls. */
  intervaloMs: number;
  /** How many calls a minute it bears. It then says so, and answers with a page of its site when it is asked too fast. */
  porMinuto?: number;
  limiteBytes?: number;
}

const DESTINOS: Readonly<Record<string, Destino>> = {
  // Each communication of a page brings its text: whole judgments and edicts of hundreds of pages among them.
  [ENDERECOS.djen]: { nome: 'DJEN/CNJ', intervaloMs: 450, porMinuto: 10, limiteBytes: 20_000_000 },
  [ENDERECOS.brasilApi]: { nome: 'BrasilAPI', intervaloMs: 250 },
  [ENDERECOS.cnpja]: { nome: 'CNPJá (API aberta)', intervaloMs: 12_500 },
  [ENDERECOS.minhaReceita]: { nome: 'Minha Receita', intervaloMs: 400 },
  [ENDERECOS.bancoCentral]: { nome: 'Banco Central (SGS)', intervaloMs: 250 },
  [ENDERECOS.camara]: { nome: 'Câmara dos Deputados', intervaloMs: 300 },
};

const LIMITE_BYTES = 2_500_000;

function recusa(origem: string, status: number): Error {
  const { nome } = DESTINOS[origem]!;
  if (status === 429) return limite(nome);
  if (status === 403 && origem === ENDERECOS.djen) {
    return new RecusaDaFonte(
      'O DJEN recusou o acesso. Ele costuma só atender computadores que estão no Brasil.',
      status,
    );
  }
  return new RecusaDaFonte(`${nome} está com problemas. Tente mais tarde.`, status);
}

const limite = (nome: string): Error => falhaPor('limite', `${nome} pediu uma pausa. Tente de novo em um minuto.`);

/** One attempt; null when the source has nothing under the address. */
async function tentar(endereco: URL, { tempoMs = 20_000, semPressa, aoAguardar }: Opcoes): Promise<unknown> {
  const destino = DESTINOS[endereco.origin]!;
  const { nome, porMinuto } = destino;
  const { status, aceita, texto, cabecalhos } = await pedir(endereco.href, {
    cabecalhos: { accept: 'application/json', 'user-agent': 'Vestorin/6' },
    limiteBytes: LIMITE_BYTES,
    ...destino,
    semPressa,
    aoAguardar,
    tempoMs,
    grandeDemais: () => 'A fonte respondeu com dados demais.',
  });
  if (status === 404) return null;
  if (!aceita) throw recusa(endereco.origin, status);
  if (porMinuto && /^\s*</.test(texto)) {
    ritmoDe(endereco.host).recuar(cabecalhos);
    throw limite(nome);
  }
  return comoJson(texto, `${nome} respondeu de um jeito que o Vestorin não entende.`);
}

/** Whether another attempt may bring the answer. A refused connection or an unknown name stays so. */
function passageira(erro: unknown, { porMinuto }: Destino): boolean {
  if (erro instanceof RecusaDaFonte) return erro.passageira;
  // The next attempt waits until the source wants to be asked again.
  if (!(erro instanceof FalhaDeRede)) return motivoDe(erro) === 'limite' && porMinuto !== undefined;
  return erro.motivo === 'prazo' || /^(ECONNRESET|EAI_AGAIN|UND_ERR_\w+)$/.test(erro.code);
}

function legivel(erro: unknown, nome: string): unknown {
  if (!(erro instanceof FalhaDeRede) || erro.motivo === 'certificado') return erro;
  if (erro.motivo === 'prazo') return falhaPor('prazo', `${nome} demorou a responder. Tente de novo.`);
  return falhaPor('conexao', `${nome}: sem acesso. Confira a internet.`);
}

interface Opcoes extends Pick<Vez, 'semPressa' | 'aoAguardar'> {
  /** For each attempt. */
  tempoMs?: number;
  tentativas?: number;
}

interface OpcoesDaLeitura<T> extends Opcoes {
  /** How long the answer serves further askers; 0 asks the source again. */
  cacheMs?: number;
  /** Makes of the answer what it holds, or fails when it hasn't its shape: then it isn't kept either. */
  ler?(resposta: unknown): T;
}

async function buscar(endereco: string, opcoes: Opcoes): Promise<unknown> {
  const url = new URL(endereco);
  if (!Object.hasOwn(DESTINOS, url.origin) || url.username || url.password) {
    throw new Error('Destino externo não autorizado.');
  }
  const destino = DESTINOS[url.origin]!;
  for (let tentativa = 1; ; tentativa++) {
    try {
      return await tentar(url, opcoes);
    } catch (erro) {
      if (tentativa >= (opcoes.tentativas ?? 2) || !passageira(erro, destino)) {
        throw legivel(erro, destino.nome);
      }
      // Its pace knows when a source that was asked too fast may be asked again.
      if (motivoDe(erro) !== 'limite') await esperar(500 * tentativa);
    }
  }
}

interface Guardada {
  resposta: Promise<unknown>;
  /** On the monotonic clock; endless while the source is being asked. */
  ate: number;
  /** It lets others pass until the source has been asked. */
  semPressa: boolean;
}

const guardadas = new Map<string, Guardada>();

/**
 * Reads a JSON document of one of the open sources; null stands for none. Who asks for the same within a few minutes gets
 * the same answer, so it must not be changed.
 */
export function json<T = unknown>(
  endereco: string,
  { cacheMs = 5 * 60_000, ler = (resposta) => resposta as T, ...opcoes }: OpcoesDaLeitura<T> = {},
): Promise<T> {
  const consultar = () => buscar(endereco, opcoes).then(ler);
  if (!cacheMs) return consultar();
  const agora = performance.now();
  const conhecida = guardadas.get(endereco);
  const espera = conhecida?.semPressa && conhecida.ate === Number.POSITIVE_INFINITY && !opcoes.semPressa;
  // Whoever asks for one address reads it in one way.
  if (conhecida && conhecida.ate > agora && !espera) return conhecida.resposta as Promise<T>;

  if (guardadas.size > 500) {
    for (const [chave, { ate }] of guardadas) if (ate <= agora) guardadas.delete(chave);
  }
  const nova = { resposta: consultar(), ate: Number.POSITIVE_INFINITY, semPressa: opcoes.semPressa === true };
  guardadas.set(endereco, nova);
  nova.resposta.then(
    () => {
      nova.ate = performance.now() + cacheMs;
    },
    () => {
      if (guardadas.get(endereco) === nova) guardadas.delete(endereco);
    },
  );
  return nova.resposta;
}
