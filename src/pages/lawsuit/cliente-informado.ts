import { documentoLimpo } from '../../shared/identificadores.js';
import type { Cliente } from '../../shared/store/clientes.js';
import { nomeComparavel } from '../../shared/texto.js';

/**
 * The registered client whom a name and a document mean. A document decides alone: whoever has the name but not the
 * document may be somebody else, and what a new document means is for the core to say.
 */
export function clienteInformado(clientes: readonly Cliente[], nome: string, documento: string): Cliente | undefined {
  const informado = documentoLimpo(documento);
  if (informado) return clientes.find((cliente) => documentoLimpo(cliente.documento) === informado);
  const procurado = nomeComparavel(nome);
  const [unico, homonimo] = clientes.filter((cliente) => nomeComparavel(cliente.nome) === procurado);
  return homonimo ? undefined : unico;
}
