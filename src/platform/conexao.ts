import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';
import { mensagemDe } from '../shared/texto.js';

type Comandos = ProtocolMapping.Commands;
type EventosDoNavegador = ProtocolMapping.Events;

/** A conversation with the browser itself or with one of its pages. */
export interface Sessao {
  enviar<C extends keyof Comandos>(
    comando: C,
    ...parametros: Comandos[C]['paramsType']
  ): Promise<Comandos[C]['returnType']>;
  ouvir<E extends keyof EventosDoNavegador>(evento: E, ouvinte: (dados: EventosDoNavegador[E][0]) => void): void;
}

export interface Conexao extends Sessao {
  /** The conversation with an attached target. */
  sessao(id: string): Sessao;
  /** The target is gone: whatever was asked of it fails. */
  esquecerSessao(id: string): void;
  /** Runs once, when the browser ends or closes the pipe. */
  aoEncerrar(ouvinte: () => void): void;
  /** Expects nothing more: whatever was asked fails with this reason. */
  desistir(motivo: Error): void;
}

interface Pendente {
  sessionId?: string;
  cumprir(valor: never): void;
  recusar(erro: Error): void;
}

interface Mensagem {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

type Ouvinte = (dados: never) => void;

/** Undefined for what can't be read, a text too long for this process say: that must not end the application. */
function interpretar(partes: readonly Buffer[]): Mensagem | undefined {
  try {
    return JSON.parse(Buffer.concat(partes).toString('utf8'));
  } catch (erro) {
    console.error('Mensagem do navegador ignorada:', mensagemDe(erro));
    return undefined;
  }
}

/**
 * Speaks the DevTools protocol over the browser's pipe: JSON texts, each ended by a zero byte. A message longer than
 * `maiorMensagem` bytes ends the conversation.
 */
export function conectar(entrada: Readable, saida: Writable, maiorMensagem = Number.POSITIVE_INFINITY): Conexao {
  const pendentes = new Map<number, Pendente>();
  const ouvintes = new Map<string, Map<string, Ouvinte[]>>();
  const aoEncerrar: (() => void)[] = [];
  let ultimo = 0;
  let encerrada = false;

  const sessao = (sessionId: string | undefined): Sessao => ({
    enviar(comando, ...[parametros]) {
      if (encerrada) return Promise.reject(new Error('O navegador foi encerrado'));
      const id = ++ultimo;
      return new Promise((cumprir, recusar) => {
        pendentes.set(id, { sessionId, cumprir, recusar });
        saida.write(`${JSON.stringify({ id, sessionId, method: comando, params: parametros })}\0`);
      });
    },
    ouvir(evento, ouvinte) {
      const chave = sessionId ?? '';
      const daSessao = ouvintes.get(chave) ?? new Map<string, Ouvinte[]>();
      ouvintes.set(chave, daSessao.set(evento, [...(daSessao.get(evento) ?? []), ouvinte as Ouvinte]));
    },
  });

  function receber(mensagem: Mensagem): void {
    if (mensagem.id === undefined) {
      const interessados = ouvintes.get(mensagem.sessionId ?? '')?.get(mensagem.method ?? '');
      for (const ouvinte of interessados ?? []) ouvinte(mensagem.params as never);
      return;
    }
    const pendente = pendentes.get(mensagem.id);
    pendentes.delete(mensagem.id);
    if (mensagem.error) pendente?.recusar(new Error(mensagem.error.message));
    else pendente?.cumprir(mensagem.result as never);
  }

  let partes: Buffer[] = [];
  let recebidos = 0;
  entrada.on('data', (pedaco: Buffer) => {
    let inicio = 0;
    for (let fim = pedaco.indexOf(0); fim !== -1; fim = pedaco.indexOf(0, inicio)) {
      partes.push(pedaco.subarray(inicio, fim));
      const mensagem = interpretar(partes);
      partes = [];
      recebidos = 0;
      inicio = fim + 1;
      if (mensagem) receber(mensagem);
    }
    if (inicio === pedaco.length) return;
    partes.push(pedaco.subarray(inicio));
    recebidos += pedaco.length - inicio;
    if (recebidos > maiorMensagem) entrada.destroy();
  });

  const encerrar = (motivo = new Error('O navegador foi encerrado')) => {
    if (encerrada) return;
    encerrada = true;
    for (const { recusar } of pendentes.values()) recusar(motivo);
    pendentes.clear();
    for (const ouvinte of aoEncerrar) ouvinte();
  };
  entrada.on('close', () => encerrar());
  entrada.on('error', () => encerrar());
  saida.on('error', () => encerrar());

  return {
    ...sessao(undefined),
    sessao,
    esquecerSessao(sessao) {
      ouvintes.delete(sessao);
      for (const [id, { sessionId, recusar }] of pendentes) {
        if (sessionId !== sessao) continue;
        pendentes.delete(id);
        recusar(new Error('A página foi fechada'));
      }
    },
    desistir: encerrar,
    aoEncerrar(ouvinte) {
      if (encerrada) ouvinte();
      else aoEncerrar.push(ouvinte);
    },
  };
}
