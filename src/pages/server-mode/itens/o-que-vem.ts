import { hoje } from '../../../shared/datas.js';
import { emVista } from '../../../shared/store/tarefas.js';
import { agrupar } from '../../agenda-finance/afazeres/afazeres.js';
import { desenharAfazer } from '../../agenda-finance/afazeres/linha-do-afazer.js';
import { desenharColunas } from '../../base/colunas.js';
import { btn, card, el } from '../../base/elementos.js';
import { acompanhar } from '../atividades.js';
import { podeAbrir } from '../moldura.js';
import { navegar } from '../navegacao.js';
import { lerAfazeresDe } from './ler-afazeres.js';

const LINHAS = 6;

/** The first rows of what is to be done, late or next, for the page that everybody sees first; nothing where nothing is. */
export async function renderOQueVem(area: HTMLElement, saida: AbortSignal): Promise<void> {
  if (!podeAbrir('prazos')) return;
  const ler = lerAfazeresDe('agenda', 'prazos', 'tarefas');
  const lista = el('div', undefined, 'por-data');
  const todos = btn('', () => navegar('prazos'));
  const quadro = card('O que vem', todos);
  quadro.append(lista);

  async function atualizar(): Promise<void> {
    const { atrasados, hoje: paraHoje, proximos, depois } = agrupar((await ler()).afazeres, hoje());
    const adiante = [...paraHoje, ...proximos, ...depois];
    const total = atrasados.length + adiante.length;
    todos.textContent = `Ver todos (${total.toLocaleString('pt-BR')})`;
    const itens = emVista(atrasados, adiante, LINHAS);
    desenharColunas(lista, [{ nome: 'O que vem', itens }], (um) => desenharAfazer(um, { depois: atualizar }), {
      rolam: false,
    });
    quadro.hidden = !total;
  }
  await atualizar();
  area.append(quadro);
  acompanhar(saida, ['agenda', 'prazos', 'tarefas', 'processos'], atualizar);
}
