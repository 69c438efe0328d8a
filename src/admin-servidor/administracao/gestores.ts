/*
 * Lists, appoints and removes the managers of one office. A manager here is a vinculo of that
 * office whose perfil passes ehGestor, so both changes start from the vinculos of the office and
 * end in the same short view. The functions alter the state they are given and leave saving and
 * auditing to their caller.
 */
import { erro } from '../../http/recusa.js';
import type { GestorDoEscritorio } from '../../shared/server/administracao.js';
import { ehGestor } from '../../shared/server/permissoes.js';
import { emailComparavel } from '../../shared/texto.js';
import { contaDoEmail } from '../escritorio/contas.js';
import type { EstadoAdministrativo, Vinculo } from '../estado.js';
import { escritorio, revogar, salvarVinculo, vincularConta } from './comercial.js';

/** Who manages an office, as the administration decides: without a first manager nobody could ever get in. */

const comoGestor = (estado: EstadoAdministrativo, vinculo: Vinculo): GestorDoEscritorio => {
  const { id, escritorioId, email, nome, perfil, ativo } = vinculo;
  // The account is looked up by e-mail at each call; without one, contaCriadaEm is an empty
  // string.
  return { id, escritorioId, email, nome, perfil, ativo, contaCriadaEm: contaDoEmail(estado, email)?.criadoEm ?? '' };
};

const vinculosDe = (estado: EstadoAdministrativo, escritorioId: string): Vinculo[] => {
  const { id } = escritorio(estado, escritorioId);
  return estado.comercial.vinculos.filter((vinculo) => vinculo.escritorioId === id);
};

/**
 * Deactivated managers stay in the list, so a caller who needs a working one must look at ativo as
 * well.
 */
export const gestores = (estado: EstadoAdministrativo, escritorioId: string): GestorDoEscritorio[] =>
  vinculosDe(estado, escritorioId)
    .filter(({ perfil }) => ehGestor(perfil))
    .map((vinculo) => comoGestor(estado, vinculo));

/** Makes a person a manager, also one who is or was a member of the office already. */
export function incluirGestor(
  estado: EstadoAdministrativo,
  escritorioId: string,
  { email, nome }: Readonly<Record<string, unknown>>,
): GestorDoEscritorio {
  const existente = vinculosDe(estado, escritorioId).find((vinculo) => vinculo.email === emailComparavel(email));
  // Only an active manager is refused. A deactivated one, or a member with another perfil, goes on
  // and keeps his vinculo, since its id is handed to salvarVinculo below.
  if (existente?.ativo && ehGestor(existente.perfil)) erro('Esta pessoa já é gerente do escritório', 409);
  // Checked before anything is changed: an e-mail without an account leaves the vinculos as they
  // were.
  const conta =
    contaDoEmail(estado, email) ?? erro('Ninguém tem conta com este e-mail. A pessoa precisa criá-la antes.', 409);
  const vinculo = salvarVinculo(estado, { escritorioId, email, nome, perfil: 'gerente', ativo: true }, existente?.id);
  vincularConta(vinculo, conta);
  return comoGestor(estado, vinculo);
}

export function desativarGestor(estado: EstadoAdministrativo, escritorioId: string, id: string): GestorDoEscritorio {
  // revogar gets only the id, so this is where the vinculo is tied to the office: an id from
  // another office, of a plain member or of an inactive manager ends in 404.
  const ativo = gestores(estado, escritorioId).some((gestor) => gestor.id === id && gestor.ativo);
  return ativo ? comoGestor(estado, revogar(estado, id)) : erro('Esta pessoa não é gerente do escritório', 404);
}
