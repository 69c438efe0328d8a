import { servidor } from '../pedidos.js';
import type { Perfil, Permissao } from './permissoes.js';

/** The members of an office that lives on a server. */

export interface MembroDaEquipe {
  /** Of the membership, not of the account. */
  id: string;
  nome: string;
  email: string;
  perfil: Perfil;
  /** The central server answers 1 and 0. */
  ativo: boolean | 0 | 1;
  usuarioId: string | null;
  permissoes: readonly Permissao[];
}

export const pedidosDeMembros = {
  operacionalEquipe: servidor<() => { escritorio: string; vinculos: readonly MembroDaEquipe[] }>(
    'operacional:equipe',
    'GET equipe',
  ),
  operacionalAdicionarColaborador: servidor<
    (dados: { nome: string; email: string }) => { vinculo: Pick<MembroDaEquipe, 'id' | 'email' | 'perfil'> }
  >('operacional:adicionarColaborador', 'POST equipe/adicionar'),
  operacionalSalvarPermissoes: servidor<
    (id: string, permissoes: readonly Permissao[]) => { vinculo: Pick<MembroDaEquipe, 'id' | 'email' | 'permissoes'> }
  >('operacional:salvarPermissoes', 'POST equipe/permissoes', { campos: ['vinculoId', 'permissoes'] }),
  operacionalEscritorios: servidor<() => readonly { id: string; nome: string; perfil: Perfil }[]>(
    'operacional:escritorios',
    'GET escritorios',
  ),
};
