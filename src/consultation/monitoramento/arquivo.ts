import { gravarJson } from '../../disco/json.js';

/** Whatever names clients' lawsuits is for the owner of this computer alone. */
export const gravar = (arquivo: string, valor: unknown): void =>
  gravarJson(arquivo, valor, { criarPasta: true, modo: 0o600 });
