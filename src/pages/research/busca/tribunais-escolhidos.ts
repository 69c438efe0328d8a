/*
 * Keeps which courts a search by name or document goes to. The list `escolhidos` is the single
 * state: it starts from what localStorage remembers, changes through `escolher`, and `desenhar`
 * rebuilds the whole box from it. The caller gets the box to place in the page and a function that
 * reads the list as it stands at that moment.
 */
import type { TribunalListado } from '../../../shared/research/tribunais.js';
import { btn, el, selectOptions } from '../../base/elementos.js';
import { nomeCurto } from './tipo-de-busca.js';

const MAX_TRIB = 5;
const CHAVE_TRIB = 'vestorin.tribunaisBusca';

function lembrados(): readonly unknown[] {
  try {
    // No saved choice reads as an empty list. Broken JSON or refused storage throws and ends in
    // the catch, with the same result.
    const lista: unknown = JSON.parse(localStorage.getItem(CHAVE_TRIB) ?? '[]');
    return Array.isArray(lista) ? lista : [];
  } catch {
    return [];
  }
}

interface TribunaisEscolhidos {
  caixa: HTMLElement;
  /** The chosen courts, in the order in which they were chosen. */
  escolhidos(): readonly TribunalListado[];
}

const soNome = ({ buscas }: TribunalListado): string => (buscas.includes('documento') ? '' : ' (só nome)');

/** The courts whose own pages take part in searches by name or document. The choice outlives the page. */
export function criarTribunaisEscolhidos(ofertados: readonly TribunalListado[]): TribunaisEscolhidos {
  const caixa = el('div', undefined, 'tribunais-escolhidos');
  // Only the abbreviations are stored, so each is looked up again among the courts on offer. One
  // that is no longer offered drops out before the cut, so it takes none of the five places.
  let escolhidos = lembrados()
    .map((sigla) => ofertados.find((tribunal) => tribunal.sigla === sigla))
    .filter((tribunal) => tribunal !== undefined)
    .slice(0, MAX_TRIB);

  function escolher(novos: readonly TribunalListado[]): void {
    escolhidos = [...novos];
    try {
      localStorage.setItem(CHAVE_TRIB, JSON.stringify(escolhidos.map(({ sigla }) => sigla)));
    } catch {
      // The choice holds for as long as the page.
    }
    desenhar();
    // Redrawing replaced the list that had the focus, so the new one receives it and keyboard
    // users keep their place.
    caixa.querySelector('select')?.focus();
  }

  function ficha(tribunal: TribunalListado): HTMLElement {
    const tirar = btn('×', () => escolher(escolhidos.filter((outro) => outro !== tribunal)));
    tirar.setAttribute('aria-label', `Remover ${tribunal.sigla}`);
    const nova = el('span', tribunal.sigla + soNome(tribunal), 'selo');
    nova.append(tirar);
    return nova;
  }

  function listaDosOutros(): HTMLSelectElement {
    // With five courts chosen the list stays visible but disabled, and its first entry gives the
    // limit as the reason.
    const cheio = escolhidos.length >= MAX_TRIB;
    const outros = ofertados.filter((tribunal) => !escolhidos.includes(tribunal));
    const lista = selectOptions(el('select'), [
      ['', cheio ? `Limite de ${MAX_TRIB} tribunais` : 'Adicionar tribunal…'],
      ...outros.map((um) => [um.sigla, `${um.sigla} — ${nomeCurto(um.nome)}${soNome(um)}`] as const),
    ]);
    lista.disabled = cheio;
    lista.setAttribute('aria-label', 'Adicionar tribunal');
    lista.addEventListener('change', () => {
      // The first entry has an empty value and matches no court, so choosing it changes nothing.
      const novo = outros.find(({ sigla }) => sigla === lista.value);
      if (novo) escolher([...escolhidos, novo]);
    });
    return lista;
  }

  function desenhar(): void {
    const titulo = el('span', `Por nome, CPF ou CNPJ, pesquisar em (até ${MAX_TRIB} tribunais):`);
    caixa.replaceChildren(titulo, ...escolhidos.map(ficha), listaDosOutros());
    if (escolhidos.length) return;
    const dica = 'Sem um tribunal, só dá para pesquisar pelo número CNJ ou pela OAB.';
    caixa.append(el('p', dica, 'dica'));
  }
  desenhar();
  return { caixa, escolhidos: () => escolhidos };
}
