/*
 * Draws a searchable table of texts, from which one is opened, deleted or added. One call brings
 * both the first list and the choices for the filters. Searching, deleting and saving then go
 * through `roda`, which reads the list anew by the filters as they stand and hands it to
 * `mostrar`. Opened texts are cards appended to the same area, marked with `data-item`; by that
 * mark `verItem` finds one that is already open, and a deletion takes its card away.
 */
import type { ItemDaLista } from '../../../shared/server/biblioteca.js';
import type { Campo } from '../../base/campos.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, comDetalhe, el, escolha, toolbarInput, vazio } from '../../base/elementos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { tentar } from '../../base/mensagens.js';
import { aVista } from '../../base/salvo.js';
import { type Acao, acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { confirmarLeitores, exigirProcessos } from '../itens/processos-do-escritorio.js';
import { autorizacao } from '../sessao.js';

const NENHUM = 'Guarde aqui peças, decisões e teses que o escritório quer usar de novo.';

/** What the office has written or won with before, found by its words. */
export async function renderBiblioteca(area: HTMLElement): Promise<void> {
  const { tipos, resultados, ...todos } = await vestorin.bibListar();
  const editar = autorizacao('documentos.editar');
  const opcoesDeTipo = tipos.map(({ tipo, rotulo }) => [tipo, rotulo] as const);
  const opcoesDeResultado = resultados.map(({ resultado, rotulo }) => [resultado, rotulo] as const);

  const q = toolbarInput('Ex.: horas extras');
  const tipo = escolha('Tipo', [['', 'Todos os tipos'], ...opcoesDeTipo], '', buscar);
  // The bar has an entry of its own for the empty value, so a result without a value is left out
  // here; the form for a new text still offers it.
  const filtros = opcoesDeResultado.filter(([valor]) => valor);
  const resultado = escolha('Resultado', [['', 'Qualquer resultado'], ...filtros], '', buscar);
  // The click itself does nothing: the search hangs on the form's submit, so Enter in the text
  // field starts it too.
  const botao = btn('Pesquisar', () => undefined, '');
  botao.type = 'submit';
  const barra = el('form', undefined, 'toolbar');
  barra.append(q, tipo, resultado, botao);
  barra.addEventListener('submit', (evento) => {
    evento.preventDefault();
    buscar();
  });

  const quadro = card('Biblioteca do escritório');
  const lista = el('div', undefined, 'lista');
  quadro.append(barra, lista);

  let buscas = 0;
  // Spaces alone count as no search, and `ler` then asks for the plain list.
  const procurando = () => [q, tipo, resultado].some(({ value }) => value.trim());
  const ler = () =>
    procurando()
      ? vestorin.bibBuscar({ q: q.value, tipo: tipo.value, resultado: resultado.value })
      : vestorin.bibListar();
  /** Of several searches at once the last one counts. */
  async function roda(): Promise<void> {
    // Each search takes a number. If the first is still under way when the second starts, `buscas`
    // is 2, and the late answer of number 1 is dropped.
    const busca = ++buscas;
    const achados = await ler();
    if (busca === buscas) mostrar(achados);
  }
  function buscar(): Promise<void> {
    return tentar(roda);
  }

  function mostrar({ itens, haMais }: { itens: readonly ItemDaLista[]; haMais?: boolean }): void {
    const colunas = ['Título', 'Tipo', 'Área', 'Resultado', 'Palavras-chave', 'Ações'];
    const nenhum = vazio(procurando() ? 'Nada encontrado.' : NENHUM);
    lista.replaceChildren(
      ...(haMais
        ? [
            el(
              'p',
              `Há mais textos: estes são os ${itens.length} mais recentes. Para ver os outros, pesquise.`,
              'faixa',
            ),
          ]
        : []),
      itens.length ? tab(colunas, itens, pintar) : nenhum,
    );
  }
  function pintar(linha: HTMLTableRowElement, item: ItemDaLista): void {
    const ver = () => tentar(() => verItem(area, item.id));
    addTD(linha, comDetalhe(el('b', item.titulo), resumir(item.resumo)));
    for (const texto of [item.tipoRotulo, item.area, item.resultadoRotulo, item.tags.join(', ')]) addTD(linha, texto);
    const acoes: Acao[] = [['Ver', ver]];
    if (editar) acoes.push(['Excluir', () => remover(item)]);
    acts(linha, acoes);
    clicavel(linha, ver);
  }
  const remover = ({ id, titulo }: ItemDaLista) =>
    tentar(async () => {
      if (!(await confirmar(`Excluir “${titulo}” da biblioteca?`, 'Excluir', 'danger'))) return;
      // The list is read again even when the deletion is refused. The refusal still goes on to
      // `tentar`, so the next line isn't reached and an open card stays.
      await vestorin.bibRemover(id).finally(roda);
      area.querySelector(`[data-item="${id}"]`)?.remove();
    });

  const campos = [
    {
      chave: 'titulo',
      rotulo: 'Título',
      obrigatorio: true,
      colunas: 12,
      limite: 200,
    },
    { chave: 'tipo', rotulo: 'Tipo', opcoes: () => opcoesDeTipo },
    { chave: 'resultado', rotulo: 'Resultado', opcoes: () => opcoesDeResultado },
    { chave: 'area', rotulo: 'Área', limite: 100 },
    { chave: 'referencia', rotulo: 'Processo ou fonte', limite: 200 },
    { chave: 'tags', rotulo: 'Palavras-chave, separadas por vírgula', colunas: 12, limite: 400 },
    {
      chave: 'texto',
      rotulo: 'Texto da peça, da decisão ou da tese',
      tipo: 'paragrafo',
      linhas: 10,
      limite: 200_000,
    },
  ] as const satisfies readonly Campo[];
  const adicionar = () =>
    abrirFormulario('Novo texto', campos, 'Salvar', async (dados, _mudados, chave) => {
      if (dados.titulo.length < 2) throw new Error('Informe o título.');
      // Stands before the creation: if either call rejects, nothing is stored.
      await confirmarLeitores(await exigirProcessos(), dados);
      const { item } = await vestorin.bibCriar(dados, chave);
      return async () => {
        await roda();
        if (aVista(item.id)) return;
        // A search that hides it gives way.
        barra.reset();
        // Resetting a form fires no change event on its fields, so the list has to be read by
        // hand.
        await roda();
      };
    });
  if (editar) quadro.querySelector('header')!.append(btn('+ Novo texto', adicionar, 'primary'));
  mostrar(todos);
  area.append(quadro);
}

/**
 * A text of 120 characters stays whole; one of 121 is cut to 120, loses any space at the end and
 * gets the ellipsis.
 */
const resumir = (texto: string): string => (texto.length > 120 ? `${texto.slice(0, 120).trimEnd()}…` : texto);

/** Opens the whole text of an item below the list, beside others that are open. */
async function verItem(area: HTMLElement, id: string): Promise<void> {
  // Looked up at each call, since the page may have changed while the server was answering.
  const aberto = () => area.querySelector<HTMLElement>(`[data-item="${id}"]`);
  if (aberto()) return mostrarItem(aberto()!);
  const { item } = await vestorin.bibObter(id);
  // Whoever clicked again while the server took its time has it once, not twice.
  if (aberto()) return;
  // Taken before `mostrarItem` moves the focus, so that closing the card can give it back.
  const origem = document.activeElement as HTMLElement;
  const fechar = btn(
    'Fechar',
    () => {
      quadro.remove();
      origem.focus();
    },
    '',
  );
  const quadro = card(item.titulo, fechar);
  quadro.dataset.item = id;
  // A missing area shows as a dash, while other empty parts drop out together with their
  // separator.
  const partes = [item.tipoRotulo, item.area || '—', item.resultadoRotulo, item.referencia].filter(Boolean);
  const texto = el('div', item.texto || '(sem texto)', 'texto-da-biblioteca');
  // A `div` takes the focus only with a tab index; `mostrarItem` relies on it.
  texto.tabIndex = 0;
  quadro.append(el('p', partes.join(' · '), 'dica'), texto);
  area.append(quadro);
  mostrarItem(quadro);
}

function mostrarItem(quadro: HTMLElement): void {
  quadro.scrollIntoView({ behavior: 'smooth' });
  // Without `preventScroll` the focus would make the page jump and cut the smooth scrolling short.
  quadro.querySelector<HTMLElement>('.texto-da-biblioteca')!.focus({ preventScroll: true });
}
