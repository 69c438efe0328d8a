import { diaDoCarimbo } from '../datas.js';
import { diasEntre, noDia } from '../dias.js';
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

/** An account that can become a member, as it calls itself: nobody has proved that its address is his. */
export interface ContaAIncluir {
  nome: string;
  email: string;
  criadaEm: string;
}

/** An ended membership keeps its e-mail out of that office. */
export const VINCULO_ENCERRADO =
  'O vínculo deste e-mail com o escritório foi encerrado, e um gerente não pode refazê-lo. A pessoa precisa criar outra conta, com outro e-mail';

/** Whether the server's daily copy is missing too long. On a Monday, its computer may have been off since Friday. */
export const faltaCopia = (copiaEm: string, dia: string): boolean =>
  diasEntre(diaDoCarimbo(copiaEm), dia) >= (noDia(dia).getUTCDay() === 1 ? 4 : 2);

export const pedidosDeMembros = {
  operacionalEquipe: servidor<
    () => {
      escritorio: string;
      vinculos: readonly MembroDaEquipe[];
      /** When the server last copied everything, where it is to do so each day. */
      copiaEm?: string;
    }
  >('operacional:equipe', 'GET equipe'),
  operacionalAdicionarColaborador: servidor<
    (dados: { nome: string; email: string }) => { vinculo: Pick<MembroDaEquipe, 'id' | 'email' | 'perfil'> }
  >('operacional:adicionarColaborador', 'POST equipe/adicionar'),
  operacionalContaAIncluir: servidor<(email: string) => { conta: ContaAIncluir }>(
    'operacional:contaAIncluir',
    'POST equipe/conta',
    { campos: ['email'] },
  ),
  operacionalEncerrarVinculo: servidor<(id: string) => { encerrado: true }>(
    'operacional:encerrarVinculo',
    'POST equipe/encerrar',
    { campos: ['vinculoId'] },
  ),
  operacionalSalvarPermissoes: servidor<
    (id: string, permissoes: readonly Permissao[]) => { vinculo: Pick<MembroDaEquipe, 'id' | 'email' | 'permissoes'> }
  >('operacional:salvarPermissoes', 'POST equipe/permissoes', { campos: ['vinculoId', 'permissoes'] }),
  operacionalEscritorios: servidor<() => readonly { id: string; nome: string; perfil: Perfil }[]>(
    'operacional:escritorios',
    'GET escritorios',
  ),
};
