/*
 * Finds the registered client matching what was typed. A document with digits decides alone, with
 * no fallback to the name; a name shared by several clients yields undefined.
 */
import { minusculas, somenteDigitos } from '../../shared/texto.js';

function clienteInformado(clientes, nome, documento) {
  const digitos = somenteDigitos(documento);
  if (digitos) return clientes.find((cliente) => somenteDigitos(cliente.documento) === digitos);
  const procurado = minusculas(nome).trim();
  const [unico, homonimo] = clientes.filter((cliente) => minusculas(cliente.nome).trim() === procurado);
  return homonimo ? void 0 : unico;
}

export { clienteInformado };
