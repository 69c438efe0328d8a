/*
 * Turns the news of a gazette follow-up into events of the central. Each item is matched to a
 * lawsuit by its number, grouped under that lawsuit's id and passed on group by group, because
 * importarTodos takes one lawsuit at a time. What can't be matched to exactly one lawsuit is
 * counted and not stored.
 */
import type { NovoEvento } from '../../../shared/consultation/central-de-monitoramento.js';
import type { AcompanhamentoDjen, NovidadeDjen } from '../../../shared/consultation/monitoramento.js';
import type { Processo } from '../../../shared/store/processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import type { Central } from './conteudo.js';
import { type Escritorio, importarTodos } from './eventos.js';

/** Sorts a follow-up's news by the registered lawsuit that each belongs to. */
function agruparNovidadesDjen(novidades: readonly NovidadeDjen[], processos: readonly Processo[]) {
  const porNumero = new Map<string, Processo[]>();
  for (const processo of processos) {
    const numero = somenteDigitos(processo.numero);
    porNumero.set(numero, [...(porNumero.get(numero) ?? []), processo]);
  }
  const grupos = new Map<string, NovoEvento[]>();
  let semVinculo = 0;
  let ambiguos = 0;
  for (const { processo, tipo, data, orgao, chave } of novidades) {
    const numero = somenteDigitos(processo);
    // A second lawsuit with the same number is enough to make the item ambiguous. A number without
    // 20 digits isn't looked up, so an empty one can't match lawsuits registered without a number.
    const [encontrado, outro] = (numero.length === 20 && porNumero.get(numero)) || [];
    if (outro) ambiguos++;
    else if (!encontrado) semVinculo++;
    else {
      const evento = {
        titulo: tipo || 'Publicação no DJEN',
        data: data.slice(0, 10),
        orgao,
        referenciaExterna: chave,
        detalhes: 'Leia o teor no DJEN.',
      };
      grupos.set(encontrado.id, [...(grupos.get(encontrado.id) ?? []), evento]);
    }
  }
  return { grupos, semVinculo, ambiguos };
}

/** Brings to the central what a follow-up found at its last check. The gazette isn't asked again. */
export function importarNovidadesDjen(
  central: Central,
  acompanhamento: AcompanhamentoDjen | undefined,
  escritorio: Escritorio,
) {
  if (!acompanhamento) throw new Error('Acompanhamento DJEN não encontrado');
  const { grupos, semVinculo, ambiguos } = agruparNovidadesDjen(acompanhamento.novidades, escritorio.processos);
  // When all groups are through, the four counts add up to the number of news items: of five with
  // one unmatched and one ambiguous, three are imported or duplicates.
  const soma = { importados: 0, duplicados: 0, semVinculo, ambiguos };
  for (const [processoId, eventos] of grupos) {
    const { importados, duplicados } = importarTodos(
      central,
      { processoId, fonte: 'djen-pontual', eventos },
      escritorio,
    );
    soma.importados += importados;
    soma.duplicados += duplicados;
  }
  return soma;
}
