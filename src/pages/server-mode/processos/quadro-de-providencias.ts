import type { QuadroDeProvidencias } from '../../../shared/server/andamento-do-processo.js';
import { btn, card, el } from '../../base/elementos.js';
import { tentar } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { acompanhar } from '../atividades.js';
import { desenharColunas } from '../colunas.js';
import { registrosAdicionais } from '../itens/itens-modulares.js';
import { abrirFicha } from '../navegacao.js';
import { renderProvidencias } from './providencias.js';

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
    desenharColunas(caixa, comTitulo, (item) => desenharItem(item, atualizar));
  }
  const atualizar = () => vestorin.provKanban().then(mostrar, () => undefined);
  mostrar(quadro);
  cartao.append(linha, caixa);
  area.append(cartao);
  acompanhar(saida, ['processos'], atualizar);
}

/** A card leads to its lawsuit, where the item goes on; `depois` brings in what came of it. */
function desenharItem(item: Coluna['itens'][number], depois: () => unknown): HTMLElement {
  const cartao = el('li', undefined, item.atrasada ? 'atrasada' : '');
  cartao.dataset.id = item.id;
  const abrir = btn(item.titulo, () => undefined);
  abrir.className = 'principal';
  abrir.setAttribute('role', 'link');
  // The link's own click arrives here too.
  cartao.addEventListener('click', () =>
    tentar(async () => {
      const { registro } = await vestorin.operacionalDetalhar('processos', item.processoId);
      const ficha = { nome: item.processoTitulo, subtitulo: 'Providências', voltar: 'Voltar aos prazos' };
      await abrirFicha(ficha, (area, saida) => renderProvidencias(registro, area, saida));
      depois();
    }),
  );
  cartao.append(abrir, el('p', item.processoTitulo));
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
