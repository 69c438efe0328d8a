import { type Cancelado, livre, servidor } from '../pedidos.js';

/** The shared records of an office that lives on a server. */

export const TIPOS_DE_REGISTRO = ['processos', 'clientes', 'documentos'] as const;
export type TipoDeRegistro = (typeof TIPOS_DE_REGISTRO)[number];
export type Visibilidade = 'escritorio' | 'restrito';

export interface RegistroEscritorio {
  id: string;
  escritorioId: string;
  titulo: string;
  descricao: string;
  criadoPor: string;
  criadoEm: string;
  atualizadoEm?: string | null;
  /** Restricted ones are for managers, their creator and whoever a manager lets in. */
  visibilidade: Visibilidade;
  /** Whether its reader may change it, where the server says so: what the whole office reads, not everybody writes. */
  podeEditar?: boolean;
  /** A copy of a desktop's own record, which nobody changes. */
  origem?: 'legado-local' | null;
  idOrigem?: string | null;
  clienteCentralId?: string | null;
  /** All that is stored besides; the whole record of a copy. */
  conteudo?: Readonly<Record<string, unknown>> | null;
  /** The fields of a record made on the server. */
  dados?: Readonly<Record<string, string>>;
}

interface DadosDoRegistro {
  titulo: string;
  descricao: string;
  dados: Readonly<Record<string, string>>;
  /** Only managers send it. */
  visibilidade?: Visibilidade;
}

export interface ConcessaoRegistro {
  registroId: string;
  usuarioId: string;
  ler: boolean;
  editar: boolean;
}

/** A member whom a manager let into a record. */
export interface AcessoAoRegistro {
  usuarioId: string;
  editar: boolean;
}

/** How many copies from desktops there are, and how many of them each member was let into, or kept out of one by one. */
export interface AcessosAsCopias {
  total: number;
  porPessoa: readonly { usuarioId: string; quantas: number; negadas?: number }[];
}

export interface ArquivoRegistro {
  id: string;
  nome: string;
  bytes: number;
}

/** A file may have 5 MiB. */
export const MAIOR_ARQUIVO_DO_REGISTRO = 5_242_880;

export interface EventoDeAuditoria {
  acao: string;
  autorEmail: string;
  em: string;
}

type Quantidades = Readonly<Record<string, number>>;

/** How many records of each kind a copy from a desktop has added, and how many were there already. */
export interface ResultadoImportacao {
  importados: Quantidades;
  ignorados: Quantidades;
  /** Of those that were there, the ones that had changed on the desktop since, and are as there now. */
  renovados?: Quantidades;
  /** Those that had changed too, though the office works with a record of its own that was made of them. */
  assumidos?: Quantidades;
}

/** How far a copy has come. It travels in packages, one for each confirmation. */
export interface AndamentoDaCopia extends ResultadoImportacao {
  /** The packages that are still to be confirmed. */
  faltam: number;
}

/** What a copy from this computer would bring, before a manager confirms it. */
export interface PreviaDaCopia {
  token: string;
  escritorio: string;
  quantidades: Quantidades;
  total: number;
  nota: string;
  /** What can't be copied, and why. */
  deFora: readonly { titulo: string; motivo: string }[];
}

/** What has changed in a list since the mark that came with it, and the mark that holds now. */
export interface MudancasDosRegistros {
  marca: string;
  /** New ones and those that are different. */
  registros: readonly RegistroEscritorio[];
  /** The ids of those that their reader may see no more. */
  sairam: readonly string[];
}

export const pedidosDeRegistros = {
  operacionalListar: servidor<(tipo: TipoDeRegistro) => { marca?: string; registros: readonly RegistroEscritorio[] }>(
    'operacional:listar',
    'GET {}',
  ),
  /** The server may know nothing of a mark any more: then the list is read anew. */
  operacionalMudancas: servidor<(tipo: TipoDeRegistro, marca: string) => MudancasDosRegistros | { recomecar: true }>(
    'operacional:mudancas',
    'GET {}/desde/{}',
  ),
  operacionalCriar: servidor<
    (tipo: TipoDeRegistro, dados: DadosDoRegistro, chave?: string) => { registro: RegistroEscritorio }
  >('operacional:criar', 'POST {}'),
  operacionalDetalhar: servidor<(tipo: TipoDeRegistro, id: string) => { registro: RegistroEscritorio }>(
    'operacional:detalhar',
    'GET {}/{}',
  ),
  operacionalAtualizar: servidor<
    (tipo: TipoDeRegistro, id: string, dados: Partial<DadosDoRegistro>) => { registro: RegistroEscritorio }
  >('operacional:atualizar', 'POST {}/{}'),
  operacionalConcederAcessoRegistro: servidor<
    (dados: ConcessaoRegistro & { tipo: TipoDeRegistro }) => ConcessaoRegistro
  >('operacional:concederAcessoRegistro', 'POST permissoes-registro'),
  operacionalAcessosDoRegistro: servidor<
    (tipo: TipoDeRegistro, id: string) => { acessos: readonly AcessoAoRegistro[] }
  >('operacional:acessosDoRegistro', 'GET {}/{}/acessos'),
  operacionalAcessosAsCopias: servidor<() => AcessosAsCopias>('operacional:acessosAsCopias', 'GET migracao/acessos'),
  operacionalAbrirCopias: servidor<(dados: { usuarioId: string; ler: boolean }) => AcessosAsCopias>(
    'operacional:abrirCopias',
    'POST migracao/acessos',
  ),
  operacionalAuditoria: servidor<() => { eventos: readonly EventoDeAuditoria[] }>(
    'operacional:auditoria',
    'GET auditoria',
  ),
  operacionalArquivosListar: servidor<(tipo: TipoDeRegistro, id: string) => { arquivos: readonly ArquivoRegistro[] }>(
    'operacional:arquivos:listar',
    'GET {}/{}/arquivos',
  ),
};

/** The core reads and writes the files themselves. */
export const pedidosDeArquivosDoRegistro = {
  operacionalArquivoEnviar:
    livre<(tipo: TipoDeRegistro, id: string) => Cancelado | { cancelado?: never }>('operacional:arquivos:enviar'),
  operacionalArquivoBaixar:
    livre<(tipo: TipoDeRegistro, id: string, arquivoId: string) => Cancelado | { salvo: true; nome: string }>(
      'operacional:arquivos:baixar',
    ),
};

/** The core itself reads the data that are copied up to a server. */
export const pedidosDeCopias = {
  operacionalPrepararMigracao: livre<() => PreviaDaCopia>('operacional:migracao:preparar'),
  operacionalConfirmarMigracao: livre<(token: string, nome: string) => AndamentoDaCopia>(
    'operacional:migracao:confirmar',
  ),
  operacionalPrepararModulos: livre<() => PreviaDaCopia>('operacional:migracao:modulos:preparar'),
  operacionalConfirmarModulos: livre<(token: string, nome: string) => AndamentoDaCopia>(
    'operacional:migracao:modulos:confirmar',
  ),
};
