/*
 * Lists a lawsuit's action items and lets those who may change it move, delete and add them.
 * `providencias` holds the latest list: `ler` fills it from the server, `desenhar` builds the
 * table from it, and each row's buttons send a change and then read again through `atualizar`.
 * Feed news takes the same way, while a new day just redraws what is held.
 */
import type { Providencia, StatusDaProvidencia } from '../../../shared/server/andamento-do-processo.js';
import { confirmar } from '../../base/dialogo.js';
import { card, el, selo, vazio } from '../../base/elementos.js';
import { criarFormulario } from '../../base/formulario.js';
import { ocuparLinha, redesenhar, redesenharJa } from '../../base/listas-em-uso.js';
import { tentar } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { acts, addTD, tab } from '../../base/tabela.js';
import { umaPorVez } from '../../base/uma-por-vez.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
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

  let providencias: readonly Providencia[] = [];
  const ler = umaPorVez(async () => {
    ({ providencias } = await vestorin.provListar(id));
  });
  const atualizar = () => ler().then(() => redesenhar(lista, desenhar, providencias));
  function desenhar(): void {
    // The fifth column exists under the same condition as the buttons in `pintar`, which returns
    // after four cells for readers; the two must change together.
    const colunas = ['Providência', 'Responsável', 'Prazo', 'Situação', ...(editar ? ['Ações'] : [])];
    lista.replaceChildren(providencias.length ? tab(colunas, providencias, pintar) : vazio('Nada a fazer.'));
  }

  function pintar(linha: HTMLTableRowElement, item: Providencia): void {
    addTD(linha, el('b', item.titulo));
    addTD(linha, item.responsavel || '—');
    addTD(linha, item.prazo ? criarPrazo(item.prazo, item.status !== 'feito') : '—');
    addTD(linha, selo(item.statusRotulo));
    if (!editar) return;
    /** What a colleague has deleted is refused, and no news takes it from the list. */
    const mudar = (acao: () => Promise<unknown>): Promise<void> =>
      tentar(() => ocuparLinha(linha, () => acao().finally(atualizar)));
    async function remover(): Promise<void> {
      // A refused confirmation ends here, without a request or a new read.
      const sim = await confirmar(`Excluir “${item.titulo}”?`, 'Excluir', 'danger');
      if (sim) await mudar(() => vestorin.provRemover(item.id));
    }
    // The button offers the step that follows the present status: an item in "fazendo" shows
    // "Concluir" and is sent as "feito", one in "feito" shows "Reabrir" and goes back to
    // "a_fazer".
    const [status, rotulo] = PASSO[item.status];
    acts(linha, [
      [rotulo, () => mudar(() => vestorin.provStatus(item.id, { status }))],
      ['Excluir', remover],
    ]);
  }

  // Whatever happens while they are read is read after that.
  acompanhar(saida, ['processos'], atualizar);
  aoVirarODia(() => redesenharJa(lista, desenhar, providencias), saida);
  // The first read comes before the card enters the page, so a failure leaves no empty card
  // behind.
  await atualizar();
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
      // The answer carries the whole list, so no further read is needed. The form is emptied last:
      // if creating fails, what was typed remains.
      ({ providencias } = await vestorin.provCriar(id, valores, chave));
      redesenharJa(lista, desenhar, providencias);
      formulario.reset();
    },
  );
  nova.append(formulario);
  area.append(nova);
};
