/** The items by what they have in common, each group and the groups themselves in the order of the list. */
export function agrupar<T>(lista: readonly T[], grupoDe: (item: T) => string): Map<string, T[]> {
  const grupos = new Map<string, T[]>();
  for (const item of lista) {
    const nome = grupoDe(item);
    const grupo = grupos.get(nome);
    if (grupo) grupo.push(item);
    else grupos.set(nome, [item]);
  }
  return grupos;
}

/** The same value, which nobody can change any more. */
export function imutavel<T>(valor: T): T {
  if (typeof valor !== 'object' || valor === null || Object.isFrozen(valor)) return valor;
  for (const membro of Object.values(valor)) imutavel(membro);
  return Object.freeze(valor);
}
