import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { isIP } from 'node:net';
import type { SecureContextOptions } from 'node:tls';
import { comoRegistro, comoTexto, mensagemDe } from '../shared/texto.js';
import { desteComputador } from './limitador.js';
import { erro, statusDe } from './recusa.js';
import { criarRespostasLongas, responder } from './respostas.js';
import { LIMITE_COMUM, type Pedido, type Rota } from './rotas.js';
import { criarEmCurso, type Escrita } from './uma-vez.js';

interface Quadro<C> {
  rotas: readonly Rota<C>[];
  contexto: C;
  /** What a path without a row is told; whoever isn't signed in learns no more than that. */
  semRota(contexto: C, caminho: string, pedido: Pedido<string>): unknown;
  /** Refuses strangers before a body above the common size is read: only members may fill the memory. */
  antesDeCorpoGrande?(contexto: C, token: string): unknown;
  /** Does a write that carries a key, unless it was done under it before. */
  umaVez(contexto: C, escrita: Escrita, fazer: () => unknown): unknown;
  /** Stands before each failure in the console. */
  nome: string;
  /** A reverse proxy stands in front, and its word about who asked counts. */
  atrasDeProxy?: boolean;
  /** With a certificate, the server speaks HTTPS and nothing else. */
  tls?: SecureContextOptions;
}

/**
 * Idle connections stay open longer than reverse proxies keep theirs, which would otherwise send a request into one that
 * is just closing. A body may take as long as the slowest upload of the desktop.
 */
const PRAZOS = { keepAliveTimeout: 75_000, requestTimeout: 300_000 };

/** How long what is left of a refused body is let go, so that its sender gets to read why. */
const RESTO_MS = 2_000;

const HISTORICO = /^\/v1\/operacional\/chat\/conversas\/[0-9a-f-]{36}$/;

/** The path and the one query that exists. A URL parser would trip over what only looks like an address. */
function lerAlvo({ url = '/', method }: IncomingMessage): { caminho: string; antes: number } {
  if (url.includes('#')) erro('Consulta inválida');
  const corte = url.indexOf('?');
  const caminho = corte < 0 ? url : url.slice(0, corte);
  const consulta = corte < 0 ? '' : url.slice(corte + 1);
  if (!consulta) return { caminho, antes: 0 };
  const antes = Number(/^antes=(\d{1,15})$/.exec(consulta)?.[1]);
  if (!antes || method !== 'GET' || !HISTORICO.test(caminho)) erro('Consulta inválida');
  return { caminho, antes };
}

/**
 * The proxy adds the address that it saw at the end; what stands before it, anybody may have written. It runs on this
 * computer: whoever comes from elsewhere has gone past it and writes what he likes.
 */
export function lerEndereco(
  { headers, socket }: Pick<IncomingMessage, 'headers' | 'socket'>,
  atrasDeProxy: boolean,
): string {
  const doProxy = atrasDeProxy && desteComputador(socket.remoteAddress ?? '');
  const visto = doProxy ? String(headers['x-forwarded-for']).split(',').at(-1)!.trim() : '';
  // Some add the port, which is another one each time.
  const semPorta = visto.replace(/^([\d.]+):\d+$/, '$1');
  return isIP(semPorta) ? semPorta : (socket.remoteAddress ?? '?');
}

/** Bytes are joined before they are read as text: a letter may come in two pieces. */
async function lerCorpo(requisicao: IncomingMessage, limite: number): Promise<Record<string, unknown>> {
  const partes: Buffer[] = [];
  let tamanho = 0;
  for await (const parte of requisicao.iterator({ destroyOnReturn: false })) {
    tamanho += parte.length;
    if (tamanho > limite) erro('Isto é grande demais para o servidor', 413);
    partes.push(parte);
  }
  const corpo = Buffer.concat(partes);
  if ([',', '[', '{'].some((sinal) => temMais(corpo, sinal))) erro('Isto é grande demais para o servidor', 413);
  return comoRegistro(interpretar(corpo.toString())) ?? erro('Entrada inválida');
}

/** More than any form, statement or copy has. Millions of values in a few megabytes would hold everybody else up. */
const MAIS_VALORES = 200_000;

function temMais(corpo: Buffer, sinal: string): boolean {
  let vezes = 0;
  for (let onde = corpo.indexOf(sinal); onde >= 0 && vezes <= MAIS_VALORES; onde = corpo.indexOf(sinal, onde + 1))
    vezes++;
  return vezes > MAIS_VALORES;
}

/** No form or copy goes deeper; thousands of lists within each other can be walked through, but not made into text. */
const NIVEIS = 100;

/** Whatever is in it can be read as text. What says itself how that goes could only fail wherever a text is expected. */
const legivel = (valor: unknown, nivel = 0): boolean =>
  typeof valor !== 'object' ||
  valor === null ||
  (nivel < NIVEIS &&
    !Object.hasOwn(valor, 'toString') &&
    Object.values(valor).every((dentro) => legivel(dentro, nivel + 1)));

function interpretar(texto: string): unknown {
  try {
    const corpo: unknown = JSON.parse(texto);
    if (legivel(corpo)) return corpo;
  } catch {
    // Told below.
  }
  return erro('JSON inválido');
}

/** A sender that never ends is cut off once it has had its answer. */
function soltarResto(requisicao: IncomingMessage): void {
  if (requisicao.complete) return;
  requisicao.resume();
  setTimeout(() => requisicao.complete || requisicao.destroy(), RESTO_MS).unref();
}

/** Said to everybody: it is mended within minutes once somebody knows. */
const DISCO_CHEIO = 'O disco do servidor está cheio, e nada foi gravado. Avise quem cuida dele.';
const discoCheio = (falha: unknown): boolean =>
  ['SQLITE_FULL', 'ENOSPC', 'EDQUOT'].includes(comoTexto(comoRegistro(falha)?.code));

/** The calls that led to a failure, for whoever has to find it. */
const ondeFalhou = (falha: unknown): string =>
  /\n +at .*/s.exec((falha instanceof Error && falha.stack) || '')?.[0] ?? '';

/**
 * The frame that every request passes, in this order: method, query, health, body, route. What a handler answers becomes
 * JSON; what it throws becomes a refusal, or "Erro interno" when it was none.
 */
export function criarQuadro<C>(quadro: Quadro<C>): Server {
  const { rotas, contexto, semRota, antesDeCorpoGrande, umaVez, nome, atrasDeProxy = false, tls } = quadro;
  const juntar = criarEmCurso();
  const longas = criarRespostasLongas();

  async function atender(requisicao: IncomingMessage, resposta: ServerResponse): Promise<void> {
    const { method: metodo, headers } = requisicao;
    // Desktops send none. A page that somebody has open in a browser does, and could ask whatever runs on his computer.
    if (headers.origin !== undefined) erro('Este servidor só atende o aplicativo Vestorin', 403);
    if (metodo !== 'GET' && metodo !== 'POST') erro('Método não permitido', 405);
    const { caminho, antes } = lerAlvo(requisicao);
    if (metodo === 'GET' && caminho === '/v1/health') return responder(resposta, 200, { ativo: true, versao: 1 });
    const rota = rotas.find((linha) => linha.metodo === metodo && linha.padrao.test(caminho));
    const limite = rota?.limite ?? LIMITE_COMUM;
    const token = /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';
    if (metodo === 'POST' && limite > LIMITE_COMUM) antesDeCorpoGrande?.(contexto, token);
    const pedido: Pedido<string> = {
      em: rota?.padrao.exec(caminho)?.groups ?? {},
      corpo: metodo === 'POST' ? await lerCorpo(requisicao, limite) : {},
      token,
      endereco: lerEndereco(requisicao, atrasDeProxy),
      antes,
      resposta,
    };
    if (!rota) return void (await semRota(contexto, caminho, pedido));
    const marca = rota.marca && `${rota.marca(contexto, pedido)}.${caminho}`;
    if (marca && longas.repetir(requisicao, resposta, marca)) return;
    const fazer = () => rota.atender(contexto, pedido);
    // Without a session nothing tells one sender's key from another's.
    const chave = metodo === 'POST' && token && !rota.secreta && comoTexto(headers['idempotency-key']);
    const escrita = chave && { caminho, token, chave, corpo: pedido.corpo };
    const corpo = await (escrita ? juntar(escrita, () => umaVez(contexto, escrita, fazer)) : fazer());
    if (corpo !== undefined) longas.responder(requisicao, resposta, rota.status, corpo, marca);
  }

  function receber(requisicao: IncomingMessage, resposta: ServerResponse): void {
    resposta.once('finish', () => soltarResto(requisicao));
    atender(requisicao, resposta).catch((falha) => {
      // Whoever hung up in the middle of a body has nothing to be told.
      if (requisicao.errored && !requisicao.complete) return;
      const cheio = discoCheio(falha);
      const status = cheio ? 507 : (statusDe(falha) ?? 500);
      if (status >= 500) console.error(nome, mensagemDe(falha) + ondeFalhou(falha));
      if (resposta.headersSent) return resposta.destroy();
      responder(resposta, status, {
        erro: cheio ? DISCO_CHEIO : status < 500 ? mensagemDe(falha) : 'O servidor do escritório falhou. Tente de novo',
      });
    });
  }

  return tls ? createSecureServer({ ...PRAZOS, ...tls }, receber) : createServer(PRAZOS, receber);
}
