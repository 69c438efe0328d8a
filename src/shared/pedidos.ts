import { comoRegistro } from './texto.js';

/**
 * How a page asks the core. Each subject declares its requests beside its record types; `ponte.ts` joins them. The
 * handlers and the bridge are typed and made from these rows.
 */

// biome-ignore lint/suspicious/noExplicitAny: a function of any arguments is what a row may describe
type Funcao = (...argumentos: any[]) => unknown;

/** One request that a page can make. The function type exists only for the compiler. */
export interface Canal<F extends Funcao = Funcao> {
  readonly canal: string;
  readonly guarda: 'livre' | 'local' | 'proprietario';
  readonly tipo?: F;
}
type Familia = Readonly<Record<string, Canal>>;

/** Who may ask follows from the first word of a channel's name, so that no row can be given the wrong guard. */
type FamiliaLivre = 'atualizacao' | 'local' | 'operacional';
type FamiliaLocal =
  | 'acompanhamento'
  | 'alertas'
  | 'anexos'
  | 'assinaturas'
  | 'assistente'
  | 'avisos'
  | 'backup'
  | 'banco'
  | 'cadastros'
  | 'calc'
  | 'central'
  | 'clientes'
  | 'config'
  | 'consulta'
  | 'contato'
  | 'diagnostico'
  | 'documentos'
  | 'documentosIdentidade'
  | 'financeiro'
  | 'fluxos'
  | 'integracoes'
  | 'integridade'
  | 'migracao'
  | 'mni'
  | 'pecas'
  | 'processos'
  | 'provedor'
  | 'relatorios'
  | 'repositorio'
  | 'revisor'
  | 'tarefas'
  | 'tempo'
  | 'tribunais';

/** Everyone may ask, signed in or not. */
export const livre = <F extends Funcao>(canal: `${FamiliaLivre}:${string}`): Canal<F> => ({ canal, guarda: 'livre' });
/** Only the signed-in local owner may ask, and nobody in server mode. */
export const local = <F extends Funcao>(canal: `${FamiliaLocal}:${string}`): Canal<F> => ({ canal, guarda: 'local' });

/** The administration of the installation, which has a session of its own. */
export const administracao = <F extends Funcao>(canal: `admin:${string}`): Canal<F> => ({ canal, guarda: 'livre' });
/** What of it only the signed-in local owner may ask. */
export const doProprietario = <F extends Funcao>(canal: `admin:${string}`): Canal<F> => ({
  canal,
  guarda: 'proprietario',
});

/** A request that the office server answers; the core only passes it on. */
export interface CanalDoServidor<F extends Funcao = Funcao> extends Canal<F> {
  /**
   * Method and path below `/v1/operacional/`. Each `{}` of the path is the next argument; the one after them is the body,
   * and then the key of the form that sends it: what that form makes is made once, however often and in whatever words.
   */
  readonly rota: `${'GET' | 'POST'} ${string}`;
  /** Where the body is made of single arguments: their names in it. */
  readonly campos?: readonly string[];
  /** How many seconds the server may take, where the usual nine aren't enough. */
  readonly segundos?: number;
  /** Asked before anybody has signed in. */
  readonly aberta?: true;
}
export const servidor = <F extends Funcao>(
  canal: `operacional:${string}`,
  rota: CanalDoServidor['rota'],
  opcoes: Pick<CanalDoServidor, 'campos' | 'segundos'> = {},
): CanalDoServidor<F> => ({ canal, guarda: 'livre', rota, ...opcoes });

/** A request that the administration service answers: its path stands below `/v1/`. */
export const noConsole = <F extends Funcao>(
  canal: `admin:${string}`,
  rota: CanalDoServidor['rota'],
  opcoes: Pick<CanalDoServidor, 'campos' | 'segundos' | 'aberta'> = {},
): CanalDoServidor<F> => ({ canal, guarda: 'livre', rota, ...opcoes });

/** Something that the core tells the pages unasked. */
export interface Evento<D = unknown> {
  readonly canal: string;
  readonly tipo?: D;
}
export const evento = <D>(canal: string): Evento<D> => ({ canal });

/** A request as its handler sees it: the window that asked is the parent of dialogs. */
export interface Pedido<J = unknown> {
  janela: J;
}

/** Aborted once the window that asked is gone: whatever works for it alone can end. */
export function fimDaJanela({ janela }: Pedido): AbortSignal | undefined {
  const fechada = comoRegistro(janela)?.fechada;
  return fechada instanceof AbortSignal ? fechada : undefined;
}

export type FuncaoDe<C> = C extends Canal<infer F> ? F : never;
type Desconhecidos<A extends unknown[]> = { [I in keyof A]: unknown };

/** The handlers of a family. What a page sends is unknown until the handler has checked it. */
export type Atendentes<P extends Familia> = {
  readonly [M in keyof P]: (
    pedido: Pedido,
    ...argumentos: Desconhecidos<Parameters<FuncaoDe<P[M]>>>
  ) => ReturnType<FuncaoDe<P[M]>> | Promise<ReturnType<FuncaoDe<P[M]>>>;
};

/** What a page sends to save a record: all its fields, and the id of the record that it replaces. */
export type Dados<T> = Partial<T>;

/** A native dialog that the user closed is an answer, not a failure. */
export interface Cancelado {
  cancelado: true;
}

export interface Sucesso {
  sucesso: true;
}
