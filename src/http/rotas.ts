import type { ServerResponse } from 'node:http';
import type { TipoDeRegistro } from '../shared/server/registros.js';

/** The routes of both office servers are rows: method, path, size limit and what answers them stand side by side. */

/** What a name in braces may stand for; any other name is an id as the server gave it. */
const PARAMETROS: Readonly<Record<string, string>> = {
  tipo: '[a-z]+',
  registro: 'processos|clientes|documentos',
  acao: 'liquidar|cancelar',
  marca: '[\\w.-]{1,300}',
};
const ID = '[0-9a-f-]{36}';

type Nomes<C extends string> = C extends `${string}{${infer N}}${infer Resto}` ? N | Nomes<Resto> : never;

/** A request whose body has been read and checked to be an object. */
export interface Pedido<N extends string = never> {
  /** What stood in the path, by the names of the row. */
  em: { readonly [K in N]: K extends 'registro' ? TipoDeRegistro : string };
  corpo: Readonly<Record<string, unknown>>;
  /** The session's token as it was sent, empty where none was. */
  token: string;
  /** Who asked, for the throttle. */
  endereco: string;
  /** The one query that exists: messages before this one; 0 without it. */
  antes: number;
  /** For event streams, which answer by themselves. */
  resposta: ServerResponse;
}

export interface Rota<C> {
  /** As it was written, below the prefix. */
  linha: string;
  metodo: 'GET' | 'POST';
  padrao: RegExp;
  /** Of a success. */
  status: number;
  /** How many bytes its body may have. */
  limite: number;
  /**
   * Known without the answer: as long as it stays the same, so does the answer, whoever asks. It refuses whom the handler
   * would refuse, for nobody else may be asked then.
   */
  marca?: (contexto: C, pedido: Pedido<string>) => string;
  /** It answers a secret, which is kept nowhere: whoever lost the answer asks for another secret. */
  secreta?: boolean;
  /** Answers the body; a handler that answers nothing has taken the response over. */
  atender(contexto: C, pedido: Pedido<string>): unknown;
}

interface OpcoesDaRota<C, N extends string> {
  status?: number;
  limite?: number;
  marca?: (contexto: C, pedido: Pedido<N>) => string;
  secreta?: boolean;
}

export const LIMITE_COMUM = 16_384;

/** Rows for a server whose handlers get `C`: `rota('GET financeiro/acordos/{id}', ({ db }, { token, em }) => …)`. */
export const criarRota =
  <C>(prefixo: string) =>
  <const L extends `${'GET' | 'POST'} ${string}`>(
    linha: L,
    atender: (contexto: C, pedido: Pedido<Nomes<L>>) => unknown,
    { status = 200, limite = LIMITE_COMUM, marca, secreta }: OpcoesDaRota<C, Nomes<L>> = {},
  ): Rota<C> => {
    const [metodo, caminho] = linha.split(' ') as [Rota<C>['metodo'], string];
    const padrao = caminho.replace(/\{(\w+)\}/g, (_, nome: string) => `(?<${nome}>${PARAMETROS[nome] ?? ID})`);
    return {
      linha,
      metodo,
      padrao: new RegExp(`^${prefixo}${padrao}$`),
      status,
      limite,
      marca: marca as Rota<C>['marca'],
      secreta,
      atender: atender as Rota<C>['atender'],
    };
  };
