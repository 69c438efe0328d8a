import { deflateRawSync } from 'node:zlib';
import type { CampoRecusado } from '../../shared/recusa-de-campo.js';
import { JsonRecebido } from '../../shared/resposta.js';
import type { Chamada, Retorno } from './pagina.js';

/** What goes from the core to one page, from the page's first request until it is left. */
export interface Respostas {
  responder([numero, canal, argumentos]: Chamada, valor: unknown): void;
  recusar(numero: number, recusa: { mensagem: string } & Partial<CampoRecusado>): void;
  empurrar(evento: string, dados: unknown): void;
  /** The page was left: whatever is still on its way ends here. */
  fechar(): void;
}

/** From this length on, a text is quicker packed, sent and unpacked than sent as it is: three times at 10 MB. */
const LONGO = 100_000;

/**
 * The browser ends when a message is longer than 100 MB. A packed answer keeps its length on the way; other texts may
 * become four times as long, so less of them goes together.
 */
const MAIOR_RESPOSTA = 80_000_000;
const MAIOR_MENSAGEM = 16_000_000;

/** The JSON text of a value as it travels. No JSON text begins with the sign that marks a packed one. */
function comoLinha(valor: unknown): string {
  const texto = valor instanceof JsonRecebido ? valor.bytes : (JSON.stringify(valor) ?? '');
  if (typeof texto === 'string' && texto.length < LONGO) return texto;
  const linha = `~${deflateRawSync(texto, { level: 1 }).toString('base64')}`;
  if (linha.length > MAIOR_RESPOSTA) throw new Error('A resposta é grande demais para ser mostrada.');
  return linha;
}

/** The text of values that can't change any more, made once whichever page asks. */
const textos = new WeakMap<object, string>();

/** Frozen down to its last member. */
const imutavel = (valor: unknown): boolean =>
  typeof valor !== 'object' ||
  valor === null ||
  valor instanceof JsonRecebido ||
  (Object.isFrozen(valor) && Object.values(valor).every(imutavel));

/** Undefined for what may still change. */
function linhaFixa(valor: unknown): string | undefined {
  if (typeof valor !== 'object' || valor === null) return undefined;
  const conhecida = textos.get(valor);
  if (conhecida !== undefined || !imutavel(valor)) return conhecida;
  const linha = comoLinha(valor);
  textos.set(valor, linha);
  return linha;
}

/**
 * How many answers a page keeps of each kind of request. Somebody who searches, or whose question names all his lawsuits,
 * asks something else each time, and a page may stand for weeks.
 */
const LUGARES = 6;

interface Lembrada {
  lugar: number;
  pergunta: string;
  valor: unknown;
}

/**
 * Packs what is ready at the same moment into one message. An answer that this page already has for the same request
 * is not sent again: the panel asks for all its records at every click, and in a large office that is ten megabytes.
 * Whether they changed is still decided by the one who answers.
 */
export function criarRespostas(entregar: (mensagem: string) => void): Respostas {
  /** By channel; the answer that was asked for last stands last. */
  const lembradas = new Map<string, Lembrada[]>();
  let ultimoLugar = 0;
  let retornos: Retorno[] = [];
  let linhas: string[] = [];
  let tamanho = 0;
  let aberto = true;

  function despachar(): void {
    if (!retornos.length) return;
    const mensagem = [JSON.stringify(retornos), ...linhas].join('\n');
    retornos = [];
    linhas = [];
    tamanho = 0;
    if (aberto) entregar(mensagem);
  }

  function juntar(retorno: Retorno, linha: string): void {
    if (tamanho + linha.length > MAIOR_MENSAGEM) despachar();
    tamanho += linha.length;
    if (!retornos.length) setImmediate(despachar);
    retornos.push(retorno);
    linhas.push(linha);
  }

  return {
    responder([numero, canal, argumentos], valor) {
      const linha = linhaFixa(valor);
      if (linha === undefined) return juntar(['resposta', numero], comoLinha(valor));
      const pergunta = JSON.stringify(argumentos);
      const doCanal = lembradas.get(canal) ?? [];
      const anterior = doCanal.find((outra) => outra.pergunta === pergunta);
      const sai = anterior ?? (doCanal.length === LUGARES ? doCanal[0] : undefined);
      const lugar = sai?.lugar ?? ++ultimoLugar;
      lembradas.set(canal, [...doCanal.filter((outra) => outra !== sai), { lugar, pergunta, valor }]);
      if (anterior?.valor === valor) juntar(['igual', numero, lugar], '');
      else juntar(['lembrar', numero, lugar], linha);
    },
    recusar: (numero, recusa) => juntar(['recusa', numero], JSON.stringify(recusa)),
    empurrar: (evento, dados) => juntar(['evento', evento], JSON.stringify(dados ?? null)),
    fechar() {
      aberto = false;
    },
  };
}
