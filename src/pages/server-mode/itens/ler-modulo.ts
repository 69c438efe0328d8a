import type { ListaDeItens, TipoDeItem } from '../../../shared/server/itens-modulares.js';

/**
 * Answers how to read the items of a module: the latest of what is finished, until somebody has looked for an older one,
 * and from then on all of it.
 */
export function lerModulo(tipo: TipoDeItem): (inteiro?: boolean) => Promise<ListaDeItens> {
  let tudo = false;
  return async (inteiro = false) => {
    tudo ||= inteiro;
    const lista = await (tudo ? vestorin.operacionalListarModuloInteiro(tipo) : vestorin.operacionalListarModulo(tipo));
    // Some servers always answer all.
    return { registros: lista.registros, omitidos: lista.omitidos ?? 0 };
  };
}
