import type {
  ListaDeProvidencias,
  Providencia,
  StatusDaProvidencia,
} from '../../../shared/server/andamento-do-processo.js';
import { confirmar } from '../../base/dialogo.js';
import { card, el, selo, vazio } from '../../base/elementos.js';
import { criarFormulario } from '../../base/formulario.js';
import { tentar } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { acts, addTD, tab } from '../../base/tabela.js';
import { acompanhar } from '../atividades.js';
import { comoAlterar, podeAlterar } from '../sessao.js';
import type { FichaDoRegistro } from './acoes-do-processo.js';

/** Where an item goes from each status, and what leads it there. */
const PASSO: Readonly<Record<StatusDaProvidencia, readonly [status: StatusDaProvidencia, rotulo: string]>> = {
  a_fazer: ['fazendo', 'Começar'],
  fazendo: ['feito', 'Concluir'],
  feito: ['a_fazer', 'Reabrir'],
};

/** What is still to be done in a lawsuit. */
export const renderProvidencias: FichaDoRegistro = async (registro, area, saida) => {
  const { id } = registro;
  const editar = podeAlterar('processos', registro);
  const quadro = card('Providências');
  const lista = el('div', undefined, 'lista');

  function mostrar({ providencias }: ListaDeProvidencias): void {
    const colunas = ['Providência', 'Responsável', 'Prazo', 'Situação', ...(editar ? ['Ações'] : [])];
    lista.replaceChildren(providencias.length ? tab(colunas, providencias, pintar) : vazio('Nada a fazer.'));
  }

  function pintar(linha: HTMLTableRowElement, item: Providencia): void {
    linha.dataset.id = item.id;
    addTD(linha, el('b', item.titulo));
    addTD(linha, item.responsavel || '—');
    addTD(linha, item.prazo ? criarPrazo(item.prazo, item.status !== 'feito') : '—');
    addTD(linha, selo(item.statusRotulo));
    if (!editar) return;
    const [status, rotulo] = PASSO[item.status];
    acts(linha, [
      [rotulo, () => mudar(() => vestorin.provStatus(item.id, { status }), item.id)],
      ['Excluir', () => remover(item)],
    ]);
  }

  /** Reads them all again; the keyboard goes on from the same one. */
  async function reler(item?: string): Promise<void> {
    mostrar(await vestorin.provListar(id));
    const linhas = [...lista.querySelectorAll('tr')];
    const linha = linhas.find(({ dataset }) => dataset.id === item) ?? linhas[1];
    linha?.querySelector('button')?.focus();
  }
  /** What a colleague has deleted is refused, and no news takes it from the list. */
  const mudar = (acao: () => Promise<unknown>, item?: string): Promise<void> =>
    tentar(() => acao().finally(() => reler(item)));

  async function remover({ id: item, titulo }: Providencia): Promise<void> {
    if (await confirmar(`Excluir “${titulo}”?`, 'Excluir', 'danger')) await mudar(() => vestorin.provRemover(item));
  }

  mostrar(await vestorin.provListar(id));
  acompanhar(saida, ['processos'], async () => {
    const lidas = await vestorin.provListar(id);
    if (!lista.contains(document.activeElement)) mostrar(lidas);
  });
  quadro.append(lista);
  area.append(quadro);
  if (!editar) return quadro.append(el('p', comoAlterar('processos'), 'dica'));
  const nova = card('Nova providência');
  const { formulario } = criarFormulario(
    [
      { chave: 'titulo', rotulo: 'O que fazer', obrigatorio: true, limite: 200, colunas: 6 },
      { chave: 'responsavel', rotulo: 'Responsável (opcional)', limite: 160, colunas: 3 },
      { chave: 'prazo', rotulo: 'Prazo (opcional)', tipo: 'date', colunas: 3 },
    ],
    'Adicionar',
    async (valores, chave) => {
      mostrar(await vestorin.provCriar(id, valores, chave));
      formulario.reset();
    },
  );
  nova.append(formulario);
  area.append(nova);
};
