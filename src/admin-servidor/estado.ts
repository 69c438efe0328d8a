import type { Escritorio } from '../shared/administracao.js';
import type { Perfil, Permissao } from '../shared/permissoes.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../shared/registros.js';
import type { SenhaGuardada } from './seguranca.js';

/**
 * All that the local office service keeps: one object, written whole to one file after each change. Each subject owns
 * its section, creates it when it is missing and checks its shape.
 */
export interface EstadoAdministrativo {
  comercial: { escritorios: Escritorio[]; vinculos: Vinculo[] };
  operacional: { usuarios: ContaOperacional[] } & Record<TipoDeRegistro, RegistroLocal[]>;
  [secao: string]: unknown;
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
  acessos: { usuarioId: string; ler: true; editar: boolean }[];
}
