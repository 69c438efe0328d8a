import { campoVazio, recusaDe } from '../../shared/recusa-de-campo.js';
import type { Categoria } from '../../shared/store/cadastros.js';
import { comoRegistro } from '../../shared/texto.js';
import { processoExiste } from '../processos/processos.js';
import { agenda } from './agenda.js';
import type { LeitorDeCampo } from './campos.js';
import { colaboradores, departamentos } from './equipe.js';
import type { Campos, Especie } from './especie.js';
import { financeiro } from './financeiro.js';
import { prazos } from './prazos.js';

const ESPECIES: { readonly [C in Categoria]: Especie<C> } = {
  agenda,
  prazos,
  colaboradores,
  departamentos,
  financeiro,
};

/** A page may send any name, `constructor` included: only the table's own entries are kinds. */
export function especieDe<C extends Categoria>(categoria: C): Especie<C> {
  if (!Object.hasOwn(ESPECIES, categoria)) throw new Error('Módulo inválido');
  return ESPECIES[categoria];
}

/**
 * Turns a request into the kind's stored fields, or refuses it with the sentence that the user reads. `antigo` is the
 * record that they change: an old backup may have brought it back without its lawsuit.
 */
export function validar<C extends Categoria>(
  pasta: string,
  categoria: C,
  entrada: unknown,
  antigo?: object,
): Campos<C> {
  const { campos, obrigatorios, conferir } = especieDe(categoria);
  const dados = comoRegistro(entrada);
  if (!dados) throw new Error('Registro inválido');
  const limpo: Record<PropertyKey, unknown> = {};
  for (const [campo, ler] of Object.entries(campos) as [string, LeitorDeCampo][]) {
    const valor = ler(dados[campo], campo);
    if (valor !== undefined) limpo[campo] = valor;
  }
  const vazio = obrigatorios.find((campo) => !limpo[campo]);
  if (vazio) throw campoVazio(String(vazio));
  const { processoId } = limpo;
  if (processoId && processoId !== comoRegistro(antigo)?.processoId && !processoExiste(pasta, processoId)) {
    throw recusaDe('processoId', 'Escolha um processo cadastrado');
  }
  // The loop above has given every field of the kind its stored type.
  const registro = limpo as unknown as Campos<C>;
  return conferir?.(pasta, registro) ?? registro;
}
