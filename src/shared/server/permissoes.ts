/** Who may do what in an office that lives on a server. */

export const PERFIS = ['colaborador', 'gerente', 'administrador_escritorio'] as const;
export type Perfil = (typeof PERFIS)[number];

/** What a manager may let a collaborator do. */
export const PERMISSOES_COLABORADOR = [
  'processos.visualizar',
  'processos.editar',
  'clientes.visualizar',
  'clientes.editar',
  'documentos.visualizar',
  'documentos.editar',
  'financeiro.visualizar',
  'financeiro.editar',
  'agenda.visualizar',
  'agenda.editar',
  'pesquisas.utilizar',
  'ia.utilizar',
] as const;
export type Permissao = (typeof PERMISSOES_COLABORADOR)[number];

/** What a new collaborator may do until a manager decides otherwise. */
export const PADRAO_COLABORADOR: readonly Permissao[] = [
  'processos.visualizar',
  'clientes.visualizar',
  'documentos.visualizar',
];

/** A copy of a list of known permissions without repetition; nothing for any other value. */
export function permissoesValidas(lista: unknown): Permissao[] | undefined {
  const valida =
    Array.isArray(lista) &&
    new Set(lista).size === lista.length &&
    lista.every((codigo) => PERMISSOES_COLABORADOR.includes(codigo));
  return valida ? [...lista] : undefined;
}

/** What permissions are given for. */
export type ModuloComPermissao = Permissao extends `${infer M}.${string}` ? M : never;
export type Acao = 'visualizar' | 'editar' | 'utilizar';

/** Managers may do everything in their office. */
export const ehGestor = (perfil: unknown): boolean => perfil === 'gerente' || perfil === 'administrador_escritorio';

/** Whoever may change a module may see it. */
export const permite = (permissoes: readonly string[], modulo: string, acao: Acao): boolean =>
  permissoes.includes(`${modulo}.${acao}`) || (acao === 'visualizar' && permissoes.includes(`${modulo}.editar`));
