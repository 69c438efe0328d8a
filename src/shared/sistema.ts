/** What services receive from the platform; none of them knows how it is done. */

export interface FiltroDeArquivo {
  nome: string;
  /** Without the dot. */
  extensoes: readonly string[];
}

/** `janela` is the window that asked, as the request carries it. A closed dialog answers undefined. */
export interface Dialogos {
  abrir(opcoes: { janela: unknown; titulo: string; filtro: FiltroDeArquivo }): Promise<string | undefined>;
  salvar(opcoes: {
    janela: unknown;
    titulo: string;
    nome: string;
    filtro?: FiltroDeArquivo;
    /** Nothing is replaced: the dialog needn't ask. */
    semTrocar?: true;
  }): Promise<string | undefined>;
}

/** Opens a file or a folder with the system and answers the system's error text, empty when it opened. */
export type AbrirCaminho = (caminho: string) => Promise<string>;

/** Opens an address in the user's browser. */
export type AbrirEndereco = (endereco: string) => Promise<void>;

/** The operating system's protection of secrets, bound to the user's account. */
export interface ProtecaoDeSegredos {
  disponivel(): boolean;
  /** Linux only: the name of the storage that protects the secrets. */
  armazenamento?(): string | undefined;
  cifrar(texto: string): Buffer;
  decifrar(bytes: Buffer): string;
}

export interface AvisoDoSistema {
  titulo: string;
  corpo: string;
  aoClicar(): void;
}

/** Shows a notice on the desktop, whatever the windows show. */
export type Avisar = (aviso: AvisoDoSistema) => Promise<void>;

/**
 * Runs a program that the computer may have, by its bare name, and answers what it wrote. Fails when it is missing, ends
 * with an error, takes longer, or writes more; with `inicioBasta` it is stopped there, and its beginning answered.
 */
export type LerSaida = (
  programa: string,
  argumentos: readonly string[],
  limites: { tempoMs: number; limiteBytes: number; inicioBasta?: true },
) => Promise<string>;

/** Puts a text on the clipboard. */
export type Copiar = (texto: string) => Promise<void>;

/**
 * A whole HTML document with its images inside it. It is A4 unless its own `@page` says otherwise; no script of it
 * runs, and nothing that it names is fetched.
 */
export interface Impressao {
  html: string;
  /** HTML for the top margin of every page; elements of the class `pageNumber` or `totalPages` receive those numbers. */
  cabecalho?: string;
  rodape?: string;
  /** Leaves out what screen readers go by: in a table of thousands of rows it takes as long as all the rest. */
  semMarcas?: true;
}

/** Makes a PDF without showing anything. */
export type ImprimirPdf = (impressao: Impressao) => Promise<Buffer>;
