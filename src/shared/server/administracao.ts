/*
 * Describes what the administration of offices exchanges: accounts, invitations, offices, their
 * managers and the audit trail, and the requests that carry them. The requests come in two tables:
 * one gives each a channel name together with an HTTP method and path, where every `{}` stands for
 * an id among the arguments; the other takes these over and adds those that have a channel name
 * alone. A new access takes two steps, for an owner as for an invited person: the first answers
 * with an authenticator secret, the second activates it with a code.
 */
import type { ResumoCredencial } from '../acesso.js';
import { administracao, doProprietario, noConsole } from '../pedidos.js';
import type { Perfil } from './permissoes.js';

/** The administration of an installation: who may manage its offices. */

export const PERMISSOES_ADMINISTRATIVAS = [
  'escritorios.ler',
  'escritorios.gerenciar',
  'suporte.gerenciar',
  'atualizacoes.gerenciar',
  'auditoria.ler',
  'administradores.gerenciar',
  'infraestrutura.gerenciar',
] as const;
/**
 * Derived from the list above, so a permission added there is at once allowed in accounts and
 * invitations. Without `as const` this would widen to plain `string`, and a misspelt permission
 * would compile.
 */
export type PermissaoAdministrativa = (typeof PERMISSOES_ADMINISTRATIVAS)[number];

/** An administration account as it leaves the service: without anything secret. */
export interface ContaAdministrativa {
  id: string;
  email: string;
  nome: string;
  papel: 'proprietario' | 'delegado';
  ativo: boolean;
  ativadoEm: string | null;
  ultimoAcessoEm: string | null;
  /** Set for good: tells one who was stopped from one who never began. */
  revogadoEm?: string | null;
  permissoes: readonly PermissaoAdministrativa[];
  criadoEm: string;
}

/**
 * An invitation as it is listed afterwards. It lacks the `convite` that accepting one asks for:
 * `adminConvidar` alone answers with that, so whoever invites has to pass it on from there.
 */
export interface ConviteAdministrativo {
  id: string;
  email: string;
  permissoes: readonly PermissaoAdministrativa[];
  /**
   * May be null, unlike `expiraEm`: whoever sorts or formats invitations by this date has to allow
   * for that.
   */
  criadoEm: string | null;
  expiraEm: string;
  estado: 'pendente' | 'aceito' | 'expirado' | 'revogado';
}

/**
 * Both `adminStatus` and `adminLogin` answer with this, so a screen can treat the answer to a
 * login as its new state without asking again.
 */
export interface SessaoAdministrativa {
  configurado: boolean;
  autenticado: boolean;
  /**
   * The type doesn't tie this to `autenticado`: code that has checked that flag must still check
   * for the account.
   */
  conta?: ContaAdministrativa;
}

/** What the core knows of the service that runs inside it. */
export interface ServicoLocal {
  laboratorioLocal: boolean;
  temProprietarioAtivo: boolean;
  ativacaoPendente: boolean;
  servidorPronto: boolean;
}

/**
 * Kept as a list and not only as a type, so that the states can also be gone through or checked
 * while the program runs.
 */
export const ESTADOS_DO_ESCRITORIO = ['ativo', 'suspenso', 'encerrado'] as const;
type EstadoDoEscritorio = (typeof ESTADOS_DO_ESCRITORIO)[number];

export interface Escritorio {
  id: string;
  nome: string;
  responsavel: string;
  /** CPF or CNPJ, without its separators. */
  documento: string;
  email: string;
  status: EstadoDoEscritorio;
  criadoEm: string;
  atualizadoEm: string;
}
/**
 * What a save may carry. The id is left out because `adminSalvarEscritorio` takes it as an
 * argument of its own, and the two dates can't be sent at all. Since `status` is included,
 * suspending an office is the same request as correcting its name, and has to send the other
 * fields too.
 */
export type DadosDoEscritorio = Pick<Escritorio, 'nome' | 'responsavel' | 'documento' | 'email' | 'status'>;

/** A member as the administration sees it. */
export interface GestorDoEscritorio {
  id: string;
  escritorioId: string;
  email: string;
  nome: string;
  /**
   * The role inside the office, a different scale from `PermissaoAdministrativa`, which is about
   * the installation.
   */
  perfil: Perfil;
  ativo: boolean;
  /** Nobody has proved that the address is his: when it was registered may tell. */
  contaCriadaEm: string;
}

export interface LinhaAuditoria {
  em: string;
  acao: string;
  ator: string;
  autorEmail: string;
  /**
   * Its values are `unknown`, so each has to be checked before it is shown or used.
   */
  detalhe: Readonly<Record<string, unknown>>;
}

/**
 * Shared by the two ways in: the owner adds a `bootstrapToken` to it, an invited person the
 * `convite`.
 */
interface NovoAcesso {
  email: string;
  nome: string;
  senha: string;
}
/**
 * The answer to the first step of either way in. Whoever receives it has to show the secret before
 * going on, as the activation that follows asks for a `codigo`.
 */
interface SegredoPendente {
  pendente: true;
  /** For the authenticator; shown only this once. */
  secretTotp: string;
}

/** What the service itself answers; the core only passes it on. */
export const pedidosDoConsole = {
  adminAlterarSenha: noConsole<
    (dados: { senhaAtual: string; codigo: string; novaSenha: string }) => { alterada: true; sessoesEncerradas: true }
  >('admin:alterarSenha', 'POST account/password', { segundos: 30 }),
  adminPrepararProprietario: noConsole<(dados: NovoAcesso & { bootstrapToken: string }) => SegredoPendente>(
    'admin:prepararProprietario',
    'POST bootstrap',
    { aberta: true },
  ),
  adminAtivarProprietario: noConsole<(dados: { bootstrapToken: string; codigo: string }) => { ativo: true }>(
    'admin:ativarProprietario',
    'POST bootstrap/ativar',
    { aberta: true },
  ),
  adminAceitarConvite: noConsole<(dados: NovoAcesso & { convite: string }) => SegredoPendente>(
    'admin:aceitarConvite',
    'POST convites/aceitar',
    { aberta: true },
  ),
  adminAtivarConvite: noConsole<(dados: { email: string; senha: string; codigo: string }) => { ativo: true }>(
    'admin:ativarConvite',
    'POST convites/ativar',
    { aberta: true },
  ),
  adminUsuarios: noConsole<
    () => { contas: readonly ContaAdministrativa[]; convites: readonly ConviteAdministrativo[] }
  >('admin:usuarios', 'GET accounts'),
  adminConvidar: noConsole<
    (dados: { email: string; permissoes: readonly PermissaoAdministrativa[] }) => { convite: string; expiraEm: string }
  >('admin:convidar', 'POST convites'),
  adminRevogarConvite: noConsole<(id: string) => { revogado: true }>(
    'admin:revogarConvite',
    'POST convites/{}/revogar',
  ),
  adminPermissoes: noConsole<
    (id: string, permissoes: readonly PermissaoAdministrativa[]) => { conta: ContaAdministrativa }
  >('admin:permissoes', 'POST accounts/{}/permissoes', { campos: ['permissoes'] }),
  adminRevogar: noConsole<(id: string) => { conta: ContaAdministrativa }>('admin:revogar', 'POST accounts/{}/revogar'),
  adminAuditoria: noConsole<() => { eventos: readonly LinhaAuditoria[] }>('admin:auditoria', 'GET auditoria'),
  adminEscritorios: noConsole<() => { escritorios: readonly Escritorio[] }>('admin:escritorios', 'GET escritorios'),
  /** An office's managers, and the first of them: without one, nobody could ever get in. */
  adminGestores: noConsole<(escritorioId: string) => { gestores: readonly GestorDoEscritorio[] }>(
    'admin:gestores',
    'GET escritorios/{}/gestores',
  ),
  adminIncluirGestor: noConsole<
    (escritorioId: string, dados: { nome: string; email: string }) => { gestor: GestorDoEscritorio }
  >('admin:incluirGestor', 'POST escritorios/{}/gestores'),
  adminDesativarGestor: noConsole<(escritorioId: string, vinculoId: string) => { gestor: GestorDoEscritorio }>(
    'admin:desativarGestor',
    'POST escritorios/{}/gestores/{}/desativar',
  ),
};

/**
 * All requests of the administration in one table, including those above. The spread comes first,
 * so an entry added below under a name already used there would silently replace it. The entries
 * added here name no HTTP path, and two of them, starting the local service and recovering the
 * owner's password, are declared through `doProprietario` instead of `administracao`.
 */
export const pedidosDeAdministracao = {
  ...pedidosDoConsole,
  adminStatus: administracao<() => SessaoAdministrativa>('admin:status'),
  adminLocalInfo: administracao<() => ServicoLocal>('admin:localInfo'),
  adminIniciarLocal:
    doProprietario<(dados: { email?: string; bootstrapToken?: string }) => { iniciado: true; laboratorioLocal?: true }>(
      'admin:iniciarLocal',
    ),
  adminCredenciaisSalvas: administracao<() => ResumoCredencial>('admin:credenciaisSalvas'),
  adminEsquecerCredenciais: administracao<() => true>('admin:esquecerCredenciais'),
  adminLogin:
    administracao<
      (dados: { email: string; senha: string; codigo: string; lembrarSenha?: boolean }) => SessaoAdministrativa
    >('admin:login'),
  adminLogout: administracao<() => { saiu: true }>('admin:logout'),
  adminRecuperarSenhaProprietario: doProprietario<
    (dados: { email: string; codigo: string; novaSenha: string }) => { alterada: true }
  >('admin:recuperarSenhaProprietario'),
  /** Creates an office, or changes the one of this id. */
  adminSalvarEscritorio:
    administracao<(dados: DadosDoEscritorio, id?: string) => { escritorio: Escritorio }>('admin:salvarEscritorio'),
};
