import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { erro, statusDe } from '../../contracts/recusa.js';
import { comoRegistro, mensagemDe } from '../../shared/texto.js';
import { LIMITE_COMUM, type Pedido, type Rota } from './rotas.js';

interface Quadro<C> {
  rotas: readonly Rota<C>[];
  contexto: C;
  /** What a path without a row is told; whoever isn't signed in learns no more than that. */
  semRota(contexto: C, caminho: string, pedido: Pedido): unknown;
  /** Stands before each failure in the console. */
  nome: string;
}

const CABECALHOS = {
  'content-type': 'application/json; charset=utf-8',
  'cache-control': 'no-store',
  'x-content-type-options': 'nosniff',
};

function responder(resposta: ServerResponse, status: number, corpo: unknown): void {
  const texto = JSON.stringify(corpo);
  resposta.writeHead(status, { ...CABECALHOS, 'content-length': Buffer.byteLength(texto) });
  resposta.end(texto);
}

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

/** Bytes are joined before they are read as text: a letter may come in two pieces. */
async function lerCorpo(requisicao: IncomingMessage, limite: number): Promise<Record<string, unknown>> {
  const partes: Buffer[] = [];
  let tamanho = 0;
  for await (const parte of requisicao.iterator({ destroyOnReturn: false })) {
    tamanho += parte.length;
    if (tamanho > limite) erro('Solicitação muito grande', 413);
    partes.push(parte);
  }
  return comoRegistro(interpretar(Buffer.concat(partes).toString())) ?? erro('Entrada inválida');
}

function interpretar(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    return erro('JSON inválido');
  }
}

/**
 * The frame that every request passes, in this order: method, query, health, body, route. What a handler answers becomes
 * JSON; what it throws becomes a refusal, or "Erro interno" when it was none.
 */
export function criarQuadro<C>({ rotas, contexto, semRota, nome }: Quadro<C>): Server {
  async function atender(requisicao: IncomingMessage, resposta: ServerResponse): Promise<void> {
    const { method: metodo, headers, socket } = requisicao;
    if (metodo !== 'GET' && metodo !== 'POST') erro('Método não permitido', 405);
    const { caminho, antes } = lerAlvo(requisicao);
    if (metodo === 'GET' && caminho === '/v1/health') return responder(resposta, 200, { ativo: true, versao: 1 });
    const rota = rotas.find((linha) => linha.metodo === metodo && linha.padrao.test(caminho));
    const pedido: Pedido<string> = {
      em: rota?.padrao.exec(caminho)?.groups ?? {},
      corpo: metodo === 'POST' ? await lerCorpo(requisicao, rota?.limite ?? LIMITE_COMUM) : {},
      token: /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '',
      endereco: socket.remoteAddress ?? '?',
      antes,
      resposta,
    };
    if (!rota) return void (await semRota(contexto, caminho, pedido));
    const corpo = await rota.atender(contexto, pedido);
    if (corpo !== undefined) responder(resposta, rota.status, corpo);
  }

  return createServer((requisicao, resposta) => {
    atender(requisicao, resposta).catch((falha) => {
      const status = statusDe(falha) ?? 500;
      if (status >= 500) console.error(nome, mensagemDe(falha));
      if (resposta.headersSent) return resposta.destroy();
      // What is left of a body that was refused is let go, so that its sender gets to read why.
      requisicao.resume();
      responder(resposta, status, { erro: status < 500 ? mensagemDe(falha) : 'Erro interno' });
    });
  });
}
