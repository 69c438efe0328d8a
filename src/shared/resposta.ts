/** The JSON text of an answer as it came: whoever only passes a long one on needn't read it. */
export class JsonRecebido {
  constructor(readonly bytes: Uint8Array) {}
}

/** An answer that went over its limit, in the words of whoever set it. */
export class RespostaGrandeDemais extends Error {}

/**
 * What arrives of an answer, up to a limit of bytes and of time. The deadline of its `fetch` isn't enough: when Node
 * tidies up its memory meanwhile, a body may end too early or, after a server fell silent, never.
 */
export async function* corpoAte(
  resposta: Response,
  prazo: AbortSignal,
  limite: number,
  recusa: string,
): AsyncGenerator<Uint8Array> {
  const partes = resposta.body?.pipeThrough(new TransformStream<Uint8Array, Uint8Array>(), { signal: prazo });
  let tamanho = 0;
  for await (const parte of partes ?? []) {
    tamanho += parte.length;
    if (tamanho > limite) throw new RespostaGrandeDemais(recusa);
    yield parte;
  }
}
