import type { Movimentacao } from '../../../shared/research/pesquisa.js';
import { criarBusca } from '../../base/busca.js';
import { btn, el, toolbarInput } from '../../base/elementos.js';
import { complementosDe, dia } from '../textos.js';

const PRIMEIRAS = 60;

/** One of a followed lawsuit may be new: courts enter acts weeks after their day. */
type Movimento = Movimentacao & { nova?: boolean };

function comoLinha(movimento: Movimento): HTMLElement {
  const linha = el('li');
  linha.append(el('b', dia(movimento.data)), ` ${movimento.nome || `Código ${movimento.codigo ?? ''}`}`);
  if (movimento.nova) linha.append(' ', el('span', 'nova', 'selo bom'));
  const complementos = complementosDe(movimento);
  if (complementos.length) linha.append(el('small', complementos.join(' · ')));
  return linha;
}

/** The movements of a lawsuit in the order given, what nobody has seen before the others, with a filter. */
export function linhaDoTempo(dados: readonly Movimento[]): HTMLElement {
  const movimentos = [...dados.filter(({ nova }) => nova), ...dados.filter(({ nova }) => !nova)];
  const caixa = el('div', undefined, 'linha-do-tempo');
  const filtro = toolbarInput('Filtrar movimentações (ex.: sentença, citação, recurso)');
  const lista = el('ol');
  const todas = btn('Mostrar todas', () => {
    limite = Number.POSITIVE_INFINITY;
    desenhar();
  });
  let limite = PRIMEIRAS;

  const encontrar = criarBusca(movimentos, (movimento) => [movimento.nome, ...complementosDe(movimento)]);
  function desenhar(): void {
    const achados = encontrar(filtro.value);
    lista.replaceChildren(...achados.map(comoLinha));
    // Paper has them all.
    for (const linha of [...lista.children].slice(limite)) linha.classList.add('alem');
    todas.hidden = achados.length <= limite;
  }
  filtro.addEventListener('input', desenhar);
  // A list that scrolls must be within the keyboard's reach.
  lista.tabIndex = 0;
  lista.setAttribute('aria-label', 'Movimentações');
  caixa.append(filtro, lista, todas);
  desenhar();
  return caixa;
}
