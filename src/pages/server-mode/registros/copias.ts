import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { nomeComparavel, somenteDigitos } from '../../../shared/texto.js';
import { numeroDe } from '../itens/processos-do-escritorio.js';
import { dadosDe } from './campos-do-registro.js';

/** By what a record is the same as its copy: a lawsuit has a number, a client a document or only a name. */
function marcasDe(tipo: TipoDeRegistro, registro: RegistroEscritorio): string[] {
  if (tipo === 'documentos') return [];
  const marcas =
    tipo === 'processos'
      ? [numeroDe(registro)]
      : [somenteDigitos(dadosDe(tipo, registro).cpfCnpj), nomeComparavel(registro.titulo)];
  return marcas.filter(Boolean);
}

/**
 * What came from a desktop is registered anew where it still counts: answers how to find the copies of a record among
 * these, or the new record of a copy.
 */
export function criarPares(tipo: TipoDeRegistro, registros: readonly RegistroEscritorio[]) {
  const porMarca = new Map<string, RegistroEscritorio[]>();
  for (const registro of registros) {
    for (const marca of marcasDe(tipo, registro)) porMarca.set(marca, [...(porMarca.get(marca) ?? []), registro]);
  }
  return (registro: RegistroEscritorio): RegistroEscritorio[] => {
    const iguais = new Set(marcasDe(tipo, registro).flatMap((marca) => porMarca.get(marca) ?? []));
    return [...iguais].filter(({ origem }) => Boolean(origem) !== Boolean(registro.origem));
  };
}
