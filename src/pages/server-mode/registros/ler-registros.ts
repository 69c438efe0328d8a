import type { MudancasDosRegistros, RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { ordemDeTexto } from '../../../shared/texto.js';

type Registros = readonly RegistroEscritorio[];

/** The lists that this page has, with the mark that each server gave with them; not every one does. */
const listas = new Map<TipoDeRegistro, { marca?: string; registros: Registros }>();

/** Puts new and changed records in their places, newest first. */
export function juntar(registros: Registros, { registros: novos, sairam }: MudancasDosRegistros): Registros {
  if (!novos.length && !sairam.length) return registros;
  const porId = new Map(novos.map((registro) => [registro.id, registro]));
  const foram = new Set(sairam);
  const juntos = registros.flatMap((antes) => {
    const agora = porId.get(antes.id) ?? antes;
    porId.delete(antes.id);
    return foram.has(antes.id) ? [] : [agora];
  });
  return [...porId.values(), ...juntos].sort((a, b) => ordemDeTexto(b.criadoEm, a.criadoEm));
}

/** The first reading of each list: whoever asks meanwhile waits for it, for thousands of records must not come twice. */
const primeiras = new Map<TipoDeRegistro, Promise<Registros>>();

/** The office's records of a kind, newest first: read whole once, and from then on by what has changed. */
export async function lerRegistros(tipo: TipoDeRegistro): Promise<Registros> {
  const emCurso = primeiras.get(tipo);
  if (emCurso) await emCurso.catch(() => undefined);
  if (listas.has(tipo)) return ler(tipo);
  const primeira = ler(tipo).finally(() => primeiras.delete(tipo));
  primeiras.set(tipo, primeira);
  return primeira;
}

async function ler(tipo: TipoDeRegistro): Promise<Registros> {
  const lida = listas.get(tipo);
  const resposta = lida?.marca ? await vestorin.operacionalMudancas(tipo, lida.marca) : undefined;
  const atual =
    lida && resposta && !('recomecar' in resposta)
      ? { marca: resposta.marca, registros: juntar(lida.registros, resposta) }
      : await vestorin.operacionalListar(tipo);
  listas.set(tipo, atual);
  return atual.registros;
}
