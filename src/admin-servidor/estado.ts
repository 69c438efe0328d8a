import type { SenhaGuardada } from '../http/seguranca.js';
import type { EscritaFeita } from '../http/uma-vez.js';
import type { ContaAdministrativa, ConviteAdministrativo, Escritorio } from '../shared/server/administracao.js';
import type { ConversaChat, MensagemChat, Participante } from '../shared/server/conversas.js';
import type { EventoOperacional, ItemModular, TipoDeItem } from '../shared/server/itens-modulares.js';
import type { Perfil, Permissao } from '../shared/server/permissoes.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../shared/server/registros.js';

/**
 * All that the local office service keeps: one object, written whole to one file after each change. Each subject owns
 * its section, creates it when it is missing and checks its shape.
 */
export interface EstadoAdministrativo {
  accounts: ContaDoConsole[];
  invitations: ConviteGuardado[];
  comercial: { escritorios: Escritorio[]; vinculos: Vinculo[] };
  operacional: {
    usuarios: ContaOperacional[];
    itensModulares?: ItemGuardado[];
    eventosModulares?: EventoGuardado[];
    /** The id that the next event gets. */
    proximoEvento?: number;
  } & Record<TipoDeRegistro, RegistroLocal[]>;
  /** The latest writes that carried a key, oldest first. */
  escritasFeitas?: EscritaFeita[];
  chat003: { conversas: ConversaGuardada[]; mensagens: MensagemGuardada[]; sequencia: number };
  [secao: string]: unknown;
}

/** An account of the administration, which is no account of an office. */
export interface ContaDoConsole extends SenhaGuardada, Omit<ContaAdministrativa, 'ativadoEm' | 'ultimoAcessoEm'> {
  ativadoEm?: string;
  ultimoAcessoEm?: string;
  revogadoEm?: string;
  /** Rises with each change of password or permissions; a session of another version holds no more. */
  versaoPermissoes: number;
  totpSecret: string;
}

export interface ConviteGuardado extends Omit<ConviteAdministrativo, 'estado'> {
  /** Of the code, which only the invited person has. */
  hash: string;
  usado: boolean;
  revogado: boolean;
  criadoPor: string;
}

export interface Vinculo {
  id: string;
  escritorioId: string;
  email: string;
  nome: string;
  perfil: Perfil;
  ativo: boolean;
  permissoes?: Permissao[];
  ultimoAcessoEm: string | null;
  /** When it was bound to its account, and to which. */
  ativadoEm: string | null;
  ativadoPor?: string | null;
  criadoEm: string;
  atualizadoEm: string;
}

export interface ContaOperacional extends SenhaGuardada {
  id: string;
  email: string;
  nome: string;
  criadoEm: string;
  /** The one membership that the account works through. */
  vinculoId?: string;
}

export interface RegistroLocal extends RegistroEscritorio {
  /** Whom a manager let in, or kept out of this one. */
  acessos: { usuarioId: string; ler: boolean; editar: boolean }[];
}

export interface ItemGuardado extends ItemModular {
  escritorioId: string;
  modulo: TipoDeItem;
}

export interface ConversaGuardada extends Pick<ConversaChat, 'id' | 'tipo' | 'titulo'> {
  escritorioId: string;
  criadoPor: string;
  criadoEm: string;
  /** Whoever created it comes first. */
  participantes: Pick<Participante, 'id' | 'ultimaLidaSeq'>[];
}

export interface MensagemGuardada extends MensagemChat {
  conversaId: string;
  /** By which its sender knows it. */
  chaveCliente: string | null;
}

export interface EventoGuardado extends EventoOperacional {
  escritorioId: string;
  autorId: string;
}
