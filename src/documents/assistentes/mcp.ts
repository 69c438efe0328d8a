/*
 * Talks JSON-RPC by POST to one MCP server and turns each reply, plain JSON or event stream, into
 * its result or an Error. A client keeps its request counter, session and protocol version in the
 * closure of criarMcp, and every request shares them. Call iniciar before any other request: it
 * agrees on the version and picks up a session if the server gives one.
 */
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { esgotado, lerResposta, type Pedir } from './pedir.js';

const MAIOR_RESPOSTA = 950_000;

/** The last answer in a stream of events; what else it brings are notices. */
function ultimoEvento(fluxo: string): Record<string, unknown> | undefined {
  // Line ends are unified first, or blank lines made of CRLF would not split the events. An event
  // 'event: message', 'data: {"result":1}' becomes { result: 1 }; one whose data isn't JSON
  // becomes an empty record, which the last step passes over.
  return fluxo
    .replaceAll('\r\n', '\n')
    .split(/\n\n+/)
    .map((evento) =>
      lerResposta(
        evento
          .split('\n')
          .filter((linha) => linha.startsWith('data:'))
          .map((linha) => linha.slice(5).trim())
          .join('\n'),
      ),
    )
    .findLast((valor) => 'result' in valor || 'error' in valor);
}

function lerEnvelope(corpo: string): unknown {
  try {
    return JSON.parse(corpo);
  } catch {
    // Event streams start with field names such as 'data:', so they fail as JSON and land here.
    return ultimoEvento(corpo);
  }
}

/** The result in an answer, whether it came as JSON or as a stream of events. */
export function parseResposta(corpo: string): unknown {
  const envelope = comoRegistro(lerEnvelope(corpo));
  if (!envelope) throw new Error('O acervo Advocacia Aberta respondeu de um jeito que o Vestorin não entende.');
  if (envelope.error) {
    const motivo = comoTexto(comoRegistro(envelope.error)?.message ?? envelope.error);
    throw new Error(`O acervo Advocacia Aberta recusou a consulta: ${motivo.slice(0, 180)}`);
  }
  return 'result' in envelope ? envelope.result : envelope;
}

/** A client of the Model Context Protocol, for the length of one search. */
export function criarMcp({ pedir, endereco, tempoMs = 15_000 }: { pedir: Pedir; endereco: string; tempoMs?: number }) {
  let ultimo = 0;
  let sessao: string | undefined;
  let versao = '2025-03-26';

  async function request(method: string, params?: unknown, notificacao = false): Promise<unknown> {
    // A notification gets an undefined id, which JSON.stringify leaves out, and it uses up no
    // number: the first real request has id 1.
    const resposta = await pedir(endereco, {
      metodo: 'POST',
      cabecalhos: {
        'content-type': 'application/json',
        accept: 'application/json, text/event-stream',
        ...(sessao && { 'mcp-session-id': sessao }),
        ...(method !== 'initialize' && { 'mcp-protocol-version': versao }),
      },
      corpo: JSON.stringify({ jsonrpc: '2.0', method, params, id: notificacao ? undefined : ++ultimo }),
      tempoMs,
      limiteBytes: MAIOR_RESPOSTA,
      grandeDemais: () => 'A resposta do acervo Advocacia Aberta é grande demais.',
    }).catch((erro) => {
      throw esgotado(erro) ? new Error('O acervo Advocacia Aberta demorou a responder. Tente de novo.') : erro;
    });
    // An answer that names no session keeps the one already known.
    sessao = resposta.cabecalhos.get('mcp-session-id') ?? sessao;
    if (!resposta.aceita) throw new Error('O acervo Advocacia Aberta está com problemas. Tente mais tarde.');
    return notificacao || [202, 204].includes(resposta.status) ? null : parseResposta(resposta.texto);
  }

  async function iniciar(): Promise<void> {
    const clientInfo = { name: 'Vestorin', version: '6.0' };
    const resultado = await request('initialize', { protocolVersion: versao, capabilities: {}, clientInfo });
    // Later requests carry the version that the server answered; without one, the version offered
    // stays.
    versao = comoTexto(comoRegistro(resultado)?.protocolVersion) || versao;
    await request('notifications/initialized', {}, true);
  }

  return { iniciar, request };
}
