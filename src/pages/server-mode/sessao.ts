import type { SessaoOperacional } from '../../shared/acesso.js';
import { ehGestor, type Permissao } from '../../shared/server/permissoes.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../../shared/server/registros.js';

/** Who is signed in to the office server, as it said at the last change of page. Pages read it; the server decides. */
export const sessao: { atual: SessaoOperacional } = {
  atual: { autenticado: false, ativado: false, modoCentral: false },
};

/** Managers may do everything. */
export const gestor = (): boolean => ehGestor(sessao.atual.perfil);

/** One of these permissions is enough. */
export const autorizacao = (...codigos: readonly Permissao[]): boolean =>
  gestor() || codigos.some((codigo) => sessao.atual.permissoes?.includes(codigo));

/** What the whole office reads, a collaborator changes only where it is his own or a manager let him. */
export const podeAlterar = (tipo: TipoDeRegistro, { podeEditar = true }: RegistroEscritorio): boolean =>
  podeEditar && autorizacao(`${tipo}.editar`);

/** For whoever may read a record and not change it: who can let him. */
export const comoAlterar = (tipo: TipoDeRegistro): string =>
  autorizacao(`${tipo}.editar`)
    ? 'Você vê este registro, mas não o altera. Peça a um gerente: em “Acessos” deste registro, ele escolhe “Vê e altera” para você.'
    : `Você vê este registro, mas não o altera. Peça a um gerente a permissão “Alterar ${tipo}”, em Colaboradores.`;
