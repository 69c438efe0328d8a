import { corpoAte } from '../../shared/resposta.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { recusaDoOllama, recusado } from './pedir.js';
import { criarTriagem } from './raciocinio.js';

const MAIOR_LINHA = 2_000_000;
const FORA_DO_FORMATO = 'O Ollama respondeu de um jeito que o Vestorin não entende. Atualize-o';

export interface OpcoesDoChat {
  endereco: string;
  aoLiberar: (parte: string) => void;
  /** Milliseconds for the whole answer, and without any new part of it. */
  totalMs?: number;
  silencioMs?: number;
}

interface Conversa {
  /** Undefined when the model only thought aloud. */
  texto: string | undefined;
  /** The model stopped at its limit. */
  cortada: boolean;
}

function lerLinha(linha: string): Record<string, unknown> {
  let objeto: Record<string, unknown> | undefined;
  try {
    objeto = comoRegistro(JSON.parse(linha));
  } catch {
    // Told below, like JSON that is no object.
  }
  if (!objeto) throw new Error(FORA_DO_FORMATO);
  if (objeto.error) throw new Error(comoTexto(objeto.error).slice(0, 300));
  return objeto;
}

/** The lines of a body that arrives in pieces, which may end within a line or within a character. */
async function* linhasDe(partes: AsyncIterable<Uint8Array>, aoReceber: () => unknown): AsyncGenerator<string> {
  const decodificador = new TextDecoder();
  let resto = '';
  for await (const parte of partes) {
    aoReceber();
    const linhas = (resto + decodificador.decode(parte, { stream: true })).split('\n');
    resto = linhas.pop()!;
    yield* linhas;
    if (resto.length > MAIOR_LINHA) throw new Error(FORA_DO_FORMATO);
  }
  yield resto + decodificador.decode();
}

/** Asks the model server on this computer and hands the answer over while it is written. */
export async function chatStreaming(
  corpo: Readonly<Record<string, unknown>>,
  { endereco, aoLiberar, totalMs = 15 * 60_000, silencioMs = 2 * 60_000 }: OpcoesDoChat,
): Promise<Conversa> {
  const fim = new AbortController();
  const desistir = (motivo: string) => () => fim.abort(new Error(motivo));
  const total = setTimeout(
    desistir('A resposta passou de quinze minutos. Use um modelo menor, ou pergunte por partes.'),
    totalMs,
  );
  const silencio = setTimeout(
    desistir('O Ollama parou de responder. Tente de novo, ou use um modelo menor.'),
    silencioMs,
  );
  const triagem = criarTriagem(aoLiberar);
  let cortada = false;
  try {
    const resposta = await fetch(`${endereco}/api/chat`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ ...corpo, stream: true }),
      signal: fim.signal,
    });
    if (!resposta.ok) throw recusaDoOllama(resposta.status);
    const partes = corpoAte(resposta, fim.signal, Number.POSITIVE_INFINITY, '');
    for await (const linha of linhasDe(partes, () => silencio.refresh())) {
      if (!linha.trim()) continue;
      const { message, done, done_reason } = lerLinha(linha);
      triagem.receber(comoTexto(comoRegistro(message)?.content).replaceAll('\0', ''));
      if (done) cortada = done_reason === 'length';
    }
    return { texto: triagem.terminar(), cortada };
  } catch (erro) {
    if (fim.signal.aborted) throw fim.signal.reason;
    // What `fetch` itself fails with says nothing that a user understands.
    if (!(erro instanceof TypeError)) throw erro;
    throw new Error(
      recusado(erro.cause)
        ? 'O Ollama não está aberto neste computador.'
        : 'O Ollama interrompeu a resposta. Tente de novo.',
    );
  } finally {
    clearTimeout(total);
    clearTimeout(silencio);
    fim.abort();
  }
}
