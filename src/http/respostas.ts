import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { pipeline, Readable } from 'node:stream';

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

function enviar(resposta: ServerResponse, status: number, texto: string | Buffer, cabecalhos = {}): void {
  resposta.writeHead(status, { ...CABECALHOS, ...cabecalhos, 'content-length': Buffer.byteLength(texto) });
  resposta.end(texto);
}

export const responder = (resposta: ServerResponse, status: number, corpo: unknown): void =>
  enviar(resposta, status, JSON.stringify(corpo));

/** From this length on, whoever has an answer already is only told that it still holds. */
const LONGA = 50_000;

/** The lists of a large office have 3 MB each. */
const MAIS_PRONTAS = 8;

/** Panels ask for the same long lists again and again, and after each change all of them at once. */
export function criarRespostasLongas() {
  /** The last ones whose marks were known before they were made: everybody who asks under the same mark gets the same. */
  const prontas = new Map<string, Buffer>();

  function guardar(marca: string, texto: Buffer): void {
    prontas.set(marca, texto);
    const [maisAntiga] = prontas.keys();
    if (prontas.size > MAIS_PRONTAS) prontas.delete(maisAntiga!);
  }

  /** Answers what needn't be made again; says whether it did. */
  function repetir({ headers }: IncomingMessage, resposta: ServerResponse, marca: string): boolean {
    const etag = `"${marca}"`;
    const pronta = prontas.get(marca);
    // A proxy that packs answers marks them as only alike.
    if (headers['if-none-match']?.replace(/^W\//, '') === etag) resposta.writeHead(304, { ...CABECALHOS, etag }).end();
    else if (pronta) enviar(resposta, 200, pronta, { etag });
    else return false;
    return true;
  }

  return {
    repetir,
    responder(requisicao: IncomingMessage, resposta: ServerResponse, status: number, corpo: unknown, marca?: string) {
      if (corpo instanceof JsonEmPartes) {
        const cabecalhos = marca ? { etag: `"${marca}"` } : {};
        if (corpo.partes.length <= PECAS_JUNTAS) return enviar(resposta, status, Buffer.concat([...corpo]), cabecalhos);
        resposta.writeHead(status, { ...CABECALHOS, ...cabecalhos });
        // Whoever hangs up in the middle has no use for the rest.
        return pipeline(Readable.from(corpo), resposta, () => undefined);
      }
      const texto = JSON.stringify(corpo);
      if (requisicao.method !== 'GET' || texto.length < LONGA) return enviar(resposta, status, texto);
      const bytes = Buffer.from(texto);
      if (marca) guardar(marca, bytes);
      const etag = marca ?? createHash('sha256').update(bytes).digest('base64url');
      if (!repetir(requisicao, resposta, etag)) enviar(resposta, status, bytes, { etag: `"${etag}"` });
    },
  };
}
