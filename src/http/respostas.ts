import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { pipeline, Readable } from 'node:stream';
import { createGzip } from 'node:zlib';

const CABECALHOS = {
  'content-type': 'application/json; charset=utf-8',
  'cache-control': 'no-store',
  'x-content-type-options': 'nosniff',
};

/** An answer in JSON whose pieces were made before, and are shared with other answers. */
export class JsonEmPartes {
  constructor(
    readonly inicio: string,
    readonly partes: readonly Uint8Array[],
    readonly fim: string,
  ) {}

  /** Some pieces at a time: a list of megabytes holds nobody else up, and one that is read slowly fills no memory. */
  *[Symbol.iterator](): Generator<Uint8Array> {
    yield Buffer.from(this.inicio);
    for (let aqui = 0; aqui < this.partes.length; aqui += PECAS_JUNTAS) {
      yield Buffer.concat(this.partes.slice(aqui, aqui + PECAS_JUNTAS));
    }
    yield Buffer.from(this.fim);
  }
}
const PECAS_JUNTAS = 500;

/** Packed for whoever asks for it, which takes a tenth of the bytes and the time of a core beside this one. */
function empacotar(resposta: ServerResponse, status: number, corpo: Iterable<Uint8Array>, cabecalhos = {}): void {
  resposta.writeHead(status, { ...CABECALHOS, ...cabecalhos, 'content-encoding': 'gzip' });
  // Whoever hangs up in the middle has no use for the rest.
  pipeline(Readable.from(corpo), createGzip({ level: 1 }), resposta, () => undefined);
}
const pedePacote = ({ req: { headers } }: ServerResponse): boolean => headers['accept-encoding'] === 'gzip';

function enviar(resposta: ServerResponse, status: number, texto: string | Buffer, cabecalhos = {}): void {
  if (texto.length >= LONGA && pedePacote(resposta)) empacotar(resposta, status, [Buffer.from(texto)], cabecalhos);
  else {
    resposta.writeHead(status, { ...CABECALHOS, ...cabecalhos, 'content-length': Buffer.byteLength(texto) });
    resposta.end(texto);
  }
}

export const responder = (resposta: ServerResponse, status: number, corpo: unknown): void =>
  enviar(resposta, status, JSON.stringify(corpo));

/** From this length on, whoever has an answer already is only told that it still holds. */
const LONGA = 50_000;

/** Room for the lists of a large office; what was made first makes way. */
const MAIS_BYTES = 64_000_000;

/** Panels ask for the same answers again and again, and after each change all of them at once. */
export function criarRespostasLongas() {
  /** Those whose marks were known before they were made: everybody who asks under the same mark gets the same. */
  const prontas = new Map<string, Buffer>();
  let guardados = 0;

  function guardar(marca: string, texto: Buffer): void {
    prontas.set(marca, texto);
    guardados += marca.length + texto.length;
    for (const [antiga, { length }] of prontas) {
      if (guardados <= MAIS_BYTES) break;
      prontas.delete(antiga);
      guardados -= antiga.length + length;
    }
  }

  /** A short answer is sooner sent again than remembered. */
  const etagDe = ({ method }: IncomingMessage, texto: Buffer, marca?: string): { etag?: string } =>
    method === 'GET' && texto.length >= LONGA
      ? { etag: `"${marca ?? createHash('sha256').update(texto).digest('base64url')}"` }
      : {};

  // A proxy that packs answers marks them as only alike.
  const vale = ({ headers }: IncomingMessage, etag?: string): boolean =>
    etag !== undefined && headers['if-none-match']?.replace(/^W\//, '') === etag;

  /** Answers what needn't be made again; says whether it did. */
  function repetir(requisicao: IncomingMessage, resposta: ServerResponse, marca: string): boolean {
    const etag = `"${marca}"`;
    const pronta = prontas.get(marca);
    if (vale(requisicao, etag)) resposta.writeHead(304, { ...CABECALHOS, etag }).end();
    else if (pronta) enviar(resposta, 200, pronta, etagDe(requisicao, pronta, marca));
    else return false;
    return true;
  }

  return {
    repetir,
    responder(requisicao: IncomingMessage, resposta: ServerResponse, status: number, corpo: unknown, marca?: string) {
      if (corpo instanceof JsonEmPartes) {
        const cabecalhos = marca ? { etag: `"${marca}"` } : {};
        if (corpo.partes.length <= PECAS_JUNTAS) return enviar(resposta, status, Buffer.concat([...corpo]), cabecalhos);
        if (pedePacote(resposta)) return empacotar(resposta, status, corpo, cabecalhos);
        resposta.writeHead(status, { ...CABECALHOS, ...cabecalhos });
        // Whoever hangs up in the middle has no use for the rest.
        return pipeline(Readable.from(corpo), resposta, () => undefined);
      }
      const texto = Buffer.from(JSON.stringify(corpo));
      if (marca) guardar(marca, texto);
      const cabecalhos = etagDe(requisicao, texto, marca);
      if (vale(requisicao, cabecalhos.etag)) resposta.writeHead(304, { ...CABECALHOS, ...cabecalhos }).end();
      else enviar(resposta, status, texto, cabecalhos);
    },
  };
}
