import { erro } from '../../http/recusa.js';
import type { Escritorio } from '../../shared/server/administracao.js';
import { type Acao, ehGestor, PADRAO_COLABORADOR, permite } from '../../shared/server/permissoes.js';
import type { ContaOperacional, EstadoAdministrativo, Vinculo } from '../estado.js';

/** Who asks, and what he may do, looked up at every request: a right that was withdrawn counts at once. */
export interface MembroLocal {
  usuario: ContaOperacional;
  vinculo: Vinculo;
  escritorio: Escritorio;
}

/** The active membership of an account in an active office, or nothing: each subject refuses in its own words. */
export function membroAtivo({ comercial }: EstadoAdministrativo, usuario: ContaOperacional): MembroLocal | null {
  const vinculo = comercial.vinculos.find(
    ({ id, email, ativo, ativadoPor }) =>
      id === usuario.vinculoId && email === usuario.email && ativo && ativadoPor === usuario.id,
  );
  const escritorio = comercial.escritorios.find(({ id, status }) => id === vinculo?.escritorioId && status === 'ativo');
  return vinculo && escritorio ? { usuario, vinculo, escritorio } : null;
}

export const exigirMembro = (estado: EstadoAdministrativo, usuario: ContaOperacional): MembroLocal =>
  membroAtivo(estado, usuario) ?? erro('Você não faz parte de nenhum escritório', 403);

export const gerente = ({ vinculo }: MembroLocal): boolean => ehGestor(vinculo.perfil);

export const permitido = (membro: MembroLocal, modulo: string, acao: Acao): boolean =>
  gerente(membro) || permite(membro.vinculo.permissoes ?? PADRAO_COLABORADOR, modulo, acao);
