import { deflateRawSync } from 'node:zlib';
import type { Retorno } from './pagina.js';

/** What goes from the core to one page, from the page's first request until it is left. */
export interface Correio {
  responder(numero: number, pergunta: string, valor: unknown): void;
  recusar(numero: number, mensagem: string): void;
  empurrar(evento: string, dados: unknown): void;
  /** The page was left: whatever is still on its way ends here. */
  fechar(): void;
}

/** From this length on, a text is quicker packed, sent and unpacked than sent as it is: three times at 10 MB. */
const LONGO = 100_000;

/** The JSON text of a value as it travels. No JSON text begins with the sign that marks a packed one. */
function comoLinha(valor: unknown): string {
  const texto = JSON.stringify(valor) ?? '';
  return texto.length < LONGO ? texto : `~${deflateRawSync(texto, { level: 1 }).toString('base64')}`;
}

/** Frozen values never change, so their text is made once, whichever page asks. */
const textos = new WeakMap<object, string>();

const imutavel = (valor: unknown): valor is object =>
  typeof valor === 'object' && valor !== null && Object.isFrozen(valor);

function linhaDe(valor: unknown): string {
  if (!imutavel(valor)) return comoLinha(valor);
  const linha = textos.get(valor) ?? comoLinha(valor);
  textos.set(valor, linha);
  return linha;
}

/**
 * Packs what is ready at the same moment into one message. An answer that this page already has for the same request
 * is not sent again: the panel asks for all its records at every click, and in a large office that is ten megabytes.
 * Whether they changed is still decided by the one who answers.
 */
export function criarCorreio(entregar: (mensagem: string) => void): Correio {
  const enviados = new Map<string, object>();
  let retornos: Retorno[] = [];
  let linhas: string[] = [];
  let aberto = true;

  function despachar(): void {
    const mensagem = [JSON.stringify(retornos), ...linhas].join('\n');
    retornos = [];
    linhas = [];
    if (aberto) entregar(mensagem);
  }

  function juntar(retorno: Retorno, linha: string): void {
    if (!retornos.length) setImmediate(despachar);
    retornos.push(retorno);
    linhas.push(linha);
  }

  return {
    responder(numero, pergunta, valor) {
      if (!imutavel(valor)) return juntar(['resposta', numero], linhaDe(valor));
      if (enviados.get(pergunta) === valor) return juntar(['igual', numero], '');
      enviados.set(pergunta, valor);
      juntar(['lembrar', numero], linhaDe(valor));
    },
    recusar: (numero, mensagem) => juntar(['recusa', numero], JSON.stringify(mensagem)),
    empurrar: (evento, dados) => juntar(['evento', evento], JSON.stringify(dados ?? null)),
    fechar() {
      aberto = false;
    },
  };
}
