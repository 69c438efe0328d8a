/*
 * Lets a manager list the people of his office, look up and admit an account by e-mail, end a
 * membership and set permissions. Each of these operations passes exigirGerente first and takes
 * the office from the manager's own membership, not from the request. Memberships are then looked
 * up through vinculosDe, so an id that belongs to another office is simply not found. Admission
 * runs the checks of exigirConta both when the account is previewed and when it is added.
 */
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import { type ContaAIncluir, type MembroDaEquipe, VINCULO_ENCERRADO } from '../../shared/server/membros.js';
import { PADRAO_COLABORADOR, permissoesValidas } from '../../shared/server/permissoes.js';
import { revogar, salvarVinculo, vincularConta } from '../administracao/comercial.js';
import type { ContaOperacional, EstadoAdministrativo, Vinculo } from '../estado.js';
import { contaDoEmail } from './contas.js';
import { gerente, type MembroLocal, membroAtivo } from './membros.js';

/** The members of an office, for its managers. */

export function exigirGerente(estado: EstadoAdministrativo, conta: ContaOperacional): MembroLocal {
  const membro = membroAtivo(estado, conta);
  // An account without an active membership gets the same 403 as a member who isn't a manager.
  return membro && gerente(membro) ? membro : erro('Só o gerente cuida da equipe', 403);
}

/**
 * Gives the stored objects, ended memberships included: exigirConta needs those to refuse a
 * return, and atualizarPermissoesEquipe writes to what it finds here.
 */
const vinculosDe = ({ comercial }: EstadoAdministrativo, { escritorio }: MembroLocal): Vinculo[] =>
  comercial.vinculos.filter(({ escritorioId }) => escritorioId === escritorio.id);

export function equipe(estado: EstadoAdministrativo, conta: ContaOperacional) {
  const membro = exigirGerente(estado, conta);
  const vinculos = vinculosDe(estado, membro).map(
    ({ id, nome, email, perfil, ativo, ativadoPor, permissoes }): MembroDaEquipe => ({
      id,
      nome,
      email,
      perfil,
      ativo,
      usuarioId: ativadoPor ?? null,
      permissoes: permissoes ?? PADRAO_COLABORADOR,
    }),
  );
  return { escritorio: membro.escritorio.nome, vinculos };
}

/** The account of an e-mail; an ended membership doesn't come back. */
function exigirConta(estado: EstadoAdministrativo, membro: MembroLocal, email: unknown): ContaOperacional {
  const conta =
    contaDoEmail(estado, email) ?? erro('Ninguém tem conta com este e-mail. A pessoa precisa criá-la antes.', 409);
  // Compares with the e-mail stored in the account, since the one in the request is unchecked
  // input.
  const anterior = vinculosDe(estado, membro).find((vinculo) => vinculo.email === conta.email);
  if (anterior) erro(anterior.ativo ? 'Esta pessoa já está no escritório' : VINCULO_ENCERRADO, 409);
  return conta;
}

/** Whose account a manager is about to let in. */
export function contaAIncluir(
  estado: EstadoAdministrativo,
  gestor: ContaOperacional,
  email: unknown,
): { conta: ContaAIncluir } {
  const conta = exigirConta(estado, exigirGerente(estado, gestor), email);
  return { conta: { nome: conta.nome, email: conta.email, criadaEm: conta.criadoEm } };
}

/** Ends a membership for good. The office keeps a manager, for nobody ends his own. */
export function encerrarVinculo(estado: EstadoAdministrativo, gestor: ContaOperacional, vinculoId: unknown): Vinculo {
  const membro = exigirGerente(estado, gestor);
  // Has to stand before the lookup, which would find the manager's own active membership and
  // revoke it.
  if (vinculoId === membro.vinculo.id) erro('Peça a outro gerente que desligue você', 409);
  // One that has already ended isn't found, so a second request gets the 404 and revokes nothing
  // again.
  const vinculo = vinculosDe(estado, membro).find(({ id, ativo }) => id === vinculoId && ativo);
  return vinculo ? revogar(estado, vinculo.id) : erro('Esta pessoa não está mais no escritório', 404);
}

export function adicionarColaborador(
  estado: EstadoAdministrativo,
  gestor: ContaOperacional,
  { email, nome }: Readonly<Record<string, unknown>>,
): Vinculo {
  const membro = exigirGerente(estado, gestor);
  const { escritorio } = membro;
  // Comes before salvarVinculo, so that a refusal leaves no membership behind.
  const conta = exigirConta(estado, membro, email);
  const vinculo = salvarVinculo(estado, { escritorioId: escritorio.id, email, nome, ativo: true });
  vincularConta(vinculo, conta);
  return vinculo;
}

export function atualizarPermissoesEquipe(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  vinculoId: unknown,
  lista: unknown,
): Vinculo {
  const membro = exigirGerente(estado, conta);
  const vinculo = vinculosDe(estado, membro).find(({ id, perfil }) => id === vinculoId && perfil === 'colaborador');
  if (!vinculo) erro('Esta pessoa não está mais no escritório', 403);
  // Checked before the assignment: a refused list leaves the old permissions and atualizadoEm as
  // they were.
  const permissoes = permissoesValidas(lista) ?? erro('Confira as permissões');
  return Object.assign(vinculo, { permissoes, atualizadoEm: agoraIso() });
}
