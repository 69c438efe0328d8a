import type http from 'node:http';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

interface Recebido {
  metodo: string;
  endereco: string;
  cabecalhos: Readonly<Record<string, string>>;
  corpo: string;
  /** Milliseconds of the monotonic clock. */
  em: number;
}

/** A status alone, a value sent as JSON, or whatever the test does with the connection. */
type Resposta =
  | number
  | { json?: unknown; status?: number; cabecalhos?: Readonly<Record<string, string>> }
  | ((resposta: ServerResponse) => void);

/** Sends every request to the loopback server. It must stand alone: another process gets its text. */
const desviar =
  (verdadeiro: typeof fetch, porta: number): typeof fetch =>
  (entrada, opcoes) => {
    const { origin, hostname, pathname, search } = new URL(String(entrada));
    if (hostname === '127.0.0.1') return verdadeiro(entrada, opcoes);
    const headers = new Headers(opcoes?.headers);
    headers.set('x-origem', origin);
    return verdadeiro(`http://127.0.0.1:${porta}${pathname}${search}`, { ...opcoes, headers });
  };

/** The same for the courts' own services, which are asked with Node's client. */
const desviarPedido =
  ({ request }: Pick<typeof http, 'request'>, porta: number) =>
  ({ hostname, headers, ...opcoes }: http.RequestOptions & { headers: Record<string, string> }) =>
    request({
      ...opcoes,
      agent: undefined,
      hostname: '127.0.0.1',
      port: porta,
      headers: { ...headers, 'x-origem': `https://${hostname}` },
    });

/**
 * For tests: a loopback server that plays every outside service. What the code under test asks of `https://host/path`
 * arrives here over a real connection, and `responder` answers it.
 */
export async function criarFontes() {
  const recebidos: Recebido[] = [];
  const fontes = {
    recebidos,
    /** For the environment of a Node process whose outside services are to be played here too. */
    get opcoesDoNode() {
      const { port } = servidor.address() as AddressInfo;
      const modulo = `import http from 'node:http';
        import https from 'node:https';
        globalThis.fetch = (${desviar})(globalThis.fetch, ${port});
        https.request = (${desviarPedido})(http, ${port});`;
      return `--import=data:text/javascript,${encodeURIComponent(modulo)}`;
    },
    responder: (_recebido: Recebido): Resposta | Promise<Resposta> => 404,
    fechar() {
      globalThis.fetch = verdadeiro;
      servidor.close();
      servidor.closeAllConnections();
    },
  };
  const servidor = createServer(async (pedido, resposta) => {
    const { 'x-origem': origem, ...cabecalhos } = pedido.headers as Record<string, string>;
    const recebido = {
      metodo: pedido.method!,
      endereco: `${origem}${pedido.url}`,
      cabecalhos,
      corpo: await text(pedido),
      em: performance.now(),
    };
    recebidos.push(recebido);
    const dada = await fontes.responder(recebido);
    if (typeof dada === 'function') return dada(resposta);
    if (typeof dada === 'number') return void resposta.writeHead(dada).end();
    const { json = null, status = 200, cabecalhos: proprios } = dada;
    resposta.writeHead(status, { 'content-type': 'application/json', ...proprios }).end(JSON.stringify(json));
  });
  // On a busy machine the deadline of an idle connection passes between two requests, and the second one would fail.
  servidor.keepAliveTimeout = 0;
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));
  const { port } = servidor.address() as AddressInfo;

  const verdadeiro = globalThis.fetch;
  globalThis.fetch = desviar(verdadeiro, port);
  return fontes;
}
