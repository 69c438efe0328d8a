import type { QuadroDeProvidencias } from '../../../shared/andamento-do-processo.js';
import { card, el } from '../../base/elementos.js';
import { criarPrazo } from '../../base/prazo.js';
import { acompanhar } from '../atividades.js';
import { desenharColunas } from '../colunas.js';
import { registrosAdicionais } from '../itens/itens-modulares.js';

type Coluna = QuadroDeProvidencias['colunas'][number];

/** The office's action items on a board, a column a status. Without an answer there is none, and the page goes on. */
export async function mostrarKanban(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const quadro = await vestorin.provKanban().catch(() => undefined);
  if (!quadro) return;
  const cartao = card('Providências — quadro (Kanban)');
  const linha = el('p', undefined, 'dica');
  const caixa = el('div', undefined, 'quadro-de-colunas');
  function mostrar({ colunas, atrasadas }: QuadroDeProvidencias): void {
    linha.replaceChildren('Providências dos processos do escritório por situação.');
    if (atrasadas) linha.append(' ', el('strong', `${atrasadas} atrasada(s).`, 'mau'));
    const comTitulo = colunas.map(({ rotulo, itens }) => ({
      nome: rotulo,
      titulo: `${rotulo} (${itens.length})`,
      itens,
    }));
    desenharColunas(caixa, comTitulo, desenharItem);
  }
  mostrar(quadro);
  cartao.append(linha, caixa);
  area.append(cartao);
  acompanhar(saida, ['processos'], () => vestorin.provKanban().then(mostrar, () => undefined));
}

function desenharItem(item: Coluna['itens'][number]): HTMLElement {
  const cartao = el('li', undefined, item.atrasada ? 'atrasada' : '');
  cartao.append(el('b', item.titulo), el('p', item.processoTitulo));
  const rodape = el('p', item.responsavel);
  if (item.responsavel && item.prazo) rodape.append(' · ');
  if (item.prazo) {
    const prazo = el('span', 'prazo ', 'numero');
    prazo.append(criarPrazo(item.prazo, item.atrasada));
    rodape.append(prazo);
  }
  if (rodape.hasChildNodes()) cartao.append(rodape);
  return cartao;
}

/** The page of everything that has a date: the board, then the deadlines and tasks that stand for themselves. */
export async function renderPrazos(area: HTMLElement, saida: AbortSignal): Promise<void> {
  await mostrarKanban(area, saida);
  await registrosAdicionais(area, saida, 'prazos');
  await registrosAdicionais(area, saida, 'tarefas');
}
