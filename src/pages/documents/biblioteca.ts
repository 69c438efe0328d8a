/*
 * Builds the toolbar where a document begins: the user picks a lawsuit, narrows the models by area
 * and by search, and picks one. The lists hold only ids, which `comecar` turns back into the full
 * records before it hands both to `preparar`. The second button needs just the lawsuit and leaves
 * for the AI page. Both refuse by throwing, which `tentar` takes care of.
 */
import type { ModeloComCampos } from '../../shared/documents/modelos.js';
import type { Processo } from '../../shared/store/processos.js';
import { criarBusca } from '../base/busca.js';
import { btn, card, el, selectOptions, toolbarInput } from '../base/elementos.js';
import { criarFiltroDe } from '../base/filtro-da-lista.js';
import { tentar } from '../base/mensagens.js';
import { estado } from '../panel/estado.js';
import { processos as opcoesDeProcessos } from '../panel/opcoes-do-escritorio.js';
import { enderecoDaIa } from './enderecos.js';

const lista = (nome: string): HTMLSelectElement => {
  const escolha = el('select');
  escolha.setAttribute('aria-label', nome);
  return escolha;
};

/** What lawyers call some models among themselves. */
const APELIDOS: Readonly<Record<string, string>> = {
  impugnacao_contestacao: 'Réplica',
  impugnacao_trabalhista: 'Réplica',
  alegacoes_finais_civeis: 'Memoriais',
  alegacoes_finais_criminais: 'Memoriais',
  hipossuficiencia: 'Declaração de pobreza, justiça gratuita',
};

/** Where a document begins: a lawsuit and one of the models. */
export function cartaoDaBiblioteca(
  modelos: readonly ModeloComCampos[],
  preparar: (modelo: ModeloComCampos, processo: Processo) => Promise<void>,
): HTMLElement {
  const { processos } = estado.dados;
  const processo = selectOptions(
    lista('Processo do documento'),
    opcoesDeProcessos('Escolha o processo'),
    estado.escopo ?? '',
  );
  // A set keeps the order of first appearance, so the areas follow the order of the models.
  const categorias = [...new Set(modelos.map(({ categoria }) => categoria))];
  const categoria = selectOptions(lista('Área do documento'), [
    ['', 'Todas as áreas'],
    ...categorias.map((nome) => [nome, nome] as const),
  ]);
  const busca = toolbarInput(`Pesquisar entre ${modelos.length} modelos`);
  // The nickname is searched along with the name, so `Réplica` is a way to both models that carry
  // it.
  const encontrar = criarBusca(modelos, ({ id, nome }) => [nome, APELIDOS[id]]);
  const modelo = lista('Modelo do documento');

  function filtrar(): void {
    // Read before the list is emptied, which would lose the choice. It is given back only if the
    // model is still among those found.
    const escolhido = modelo.value;
    const achados = encontrar(busca.value).filter((um) => !categoria.value || um.categoria === categoria.value);
    // `selectOptions` adds to what a list already has, so the old options must go first.
    modelo.replaceChildren();
    selectOptions(
      modelo,
      achados.map(({ id, nome }) => [id, nome]),
      achados.some(({ id }) => id === escolhido) ? escolhido : undefined,
    );
  }
  categoria.addEventListener('change', filtrar);
  busca.addEventListener('input', filtrar);
  // The first run fills the list, with no search and no area chosen.
  filtrar();

  async function comecar(): Promise<void> {
    const doProcesso = processos.find(({ id }) => id === processo.value);
    if (!doProcesso) throw new Error('Escolha o processo.');
    // When the filters leave no model, the value is empty, nothing is found and the next line
    // refuses.
    const escolhido = modelos.find(({ id }) => id === modelo.value);
    if (!escolhido) throw new Error('Escolha o modelo.');
    await preparar(escolhido, doProcesso);
  }

  function pedirRoteiro(): void {
    if (!processo.value) throw new Error('Escolha o processo.');
    location.assign(enderecoDaIa('roteiro', processo.value));
  }

  const quadro = card('Modelos');
  const barra = el('div', undefined, 'toolbar');
  const procurar = criarFiltroDe(processo);
  // Another field beside it searches the models.
  if (procurar) procurar.placeholder = procurar.ariaLabel = 'Pesquisar processo…';
  // The filter for lawsuits may not exist, in which case the toolbar simply starts with the list.
  barra.append(
    ...(procurar ? [procurar] : []),
    processo,
    categoria,
    busca,
    modelo,
    btn('+ Nova minuta', () => tentar(comecar), 'primary'),
    btn('Pedir roteiro à IA', () => tentar(pedirRoteiro), ''),
  );
  quadro.append(barra);
  return quadro;
}
