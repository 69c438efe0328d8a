/*
 * Builds the DOM pieces the panel screens are made of: buttons, cards, badges, table cells and
 * paged tables. Text goes in through textContent, so markup in a record is shown as plain
 * characters. A screen hands tab a paint function that fills one row through addTD, acts and
 * clicavel, and tab calls it again whenever a page is drawn. Each table also registers a finder in
 * buscas, which irAoRegistro uses to reach a record on any page.
 */
import { semAcentos } from '../../shared/texto.js';

const $ = (id) => document.getElementById(id);
function el(tag, texto, classe) {
  const novo = document.createElement(tag);
  // Undefined leaves the element without text, while null becomes an empty string.
  if (texto !== void 0) novo.textContent = texto === null ? '' : String(texto);
  if (classe) novo.className = classe;
  return novo;
}
function btn(rotulo, acao, classe = 'small secondary') {
  const botao = el('button', rotulo, `btn ${classe}`);
  // Without this, a button inside a form would submit it.
  botao.type = 'button';
  botao.addEventListener('click', () => acao());
  return botao;
}
function card(titulo, ...ferramentas) {
  const secao = el('section', void 0, 'card');
  if (!titulo) return secao;
  const cabecalho = el('header');
  cabecalho.append(el('h2', titulo), ...ferramentas);
  secao.append(cabecalho);
  return secao;
}
const vazio = (texto) => el('div', texto, 'empty');
/**
 * Patterns carry no accents because selo strips them first. The first match gives the class: a
 * text starting with pendente gets aviso, and one that matches nothing gets no tone.
 */
const TONS = [
  [/^(aguardando|pendente|nao lida)/, 'aviso'],
  [/^(em a(companhamento|ndamento)|recebido|concluido|ativo)/, 'bom'],
];
function selo(situacao) {
  const comparavel = semAcentos(situacao).trim();
  return el('span', situacao, `selo ${TONS.find(([padrao]) => padrao.test(comparavel))?.[1] ?? ''}`);
}
function addTD(linha, conteudo) {
  const celula = el('td');
  // Zero is not treated as empty, so it shows as 0 rather than a dash.
  const vazia = conteudo === void 0 || conteudo === null || conteudo === '';
  celula.append(conteudo instanceof Node ? conteudo : vazia ? '-' : String(conteudo));
  linha.append(celula);
  return celula;
}
function acts(linha, acoes) {
  const grupo = el('div', void 0, 'row-actions');
  // Keeps a click on an action button from also running the row action set by clicavel.
  grupo.addEventListener('click', (evento) => evento.stopPropagation());
  grupo.append(...acoes.map(([rotulo, acao, classe]) => btn(rotulo, acao, classe)));
  const celula = el('td');
  celula.append(grupo);
  linha.append(celula);
}
function clicavel(linha, acao) {
  linha.classList.add('clickable-row');
  linha.tabIndex = 0;
  linha.setAttribute('role', 'link');
  linha.addEventListener('click', () => acao());
  linha.addEventListener('keydown', (evento) => {
    // Keys pressed on a button inside the row bubble up here and must keep their own effect.
    if (evento.target !== linha || (evento.key !== 'Enter' && evento.key !== ' ')) return;
    // Stops Space from scrolling the page.
    evento.preventDefault();
    acao();
  });
}
function selectOptions(lista, opcoes, escolhida) {
  for (const [valor, rotulo] of opcoes) lista.add(new Option(rotulo, String(valor)));
  // With no choice given, the first option stays selected. A value absent from the list leaves
  // nothing selected.
  if (escolhida !== void 0 && escolhida !== null) lista.value = String(escolhida);
  return lista;
}
function toolbarInput(texto) {
  const campo = el('input');
  campo.type = 'search';
  campo.placeholder = texto;
  campo.setAttribute('aria-label', texto);
  return campo;
}
const POR_PAGINA = 50;
/**
 * Keyed weakly by the table's box, so finders of discarded tables can be collected with them.
 */
const buscas = /* @__PURE__ */ new WeakMap();
function irAoRegistro(id) {
  const tabela = $('conteudo')?.querySelector('.table-scroll');
  if (tabela && id) buscas.get(tabela)?.(id);
}
function tab(colunas, itens, pintar) {
  const caixa = el('div', void 0, 'table-scroll');
  const tabela = el('table');
  const corpo = tabela.createTBody();
  const titulos = tabela.createTHead().insertRow();
  for (const coluna of colunas) {
    const titulo = el('th', coluna);
    titulo.scope = 'col';
    titulos.append(titulo);
  }
  caixa.append(tabela);
  const paginas = Math.max(1, Math.ceil(itens.length / POR_PAGINA));
  const resumo = el('span');
  resumo.tabIndex = -1;
  const anterior = btn('Anterior', () => virar(-1));
  const proxima = btn('Próxima', () => virar(1));
  let pagina = 0;
  // Builds rows for the current page alone. With 120 items, page index 2 starts at 100, draws 20
  // rows, reads 101–120 and disables proxima.
  function desenhar(nova) {
    pagina = nova;
    const inicio = pagina * POR_PAGINA;
    const visiveis = itens.slice(inicio, inicio + POR_PAGINA);
    corpo.replaceChildren(
      ...visiveis.map((item) => {
        const linha = el('tr');
        pintar(linha, item);
        return linha;
      }),
    );
    resumo.textContent = `${inicio + 1}–${inicio + visiveis.length} de ${itens.length} registros`;
    anterior.disabled = pagina === 0;
    proxima.disabled = pagina === paginas - 1;
  }
  function virar(passo) {
    desenhar(pagina + passo);
    caixa.scrollIntoView();
    // A button that becomes disabled loses keyboard focus, so the summary, focusable through its
    // tabIndex of -1, takes it.
    if (anterior.disabled || proxima.disabled) resumo.focus({ preventScroll: true });
  }
  buscas.set(caixa, (id) => {
    const indice = itens.findIndex((item) => item.id === id);
    if (indice < 0) return;
    desenhar(Math.floor(indice / POR_PAGINA));
    // Index 73 is on page index 1, at row 23.
    const linha = corpo.rows[indice % POR_PAGINA];
    // Rows made clickable already have a tabindex, which must stay 0 to remain in the Tab order.
    if (!linha.hasAttribute('tabindex')) linha.tabIndex = -1;
    linha.focus();
  });
  desenhar(0);
  if (itens.length > POR_PAGINA) {
    const navegacao = el('div', void 0, 'table-pagination');
    navegacao.append(resumo, anterior, proxima);
    caixa.append(navegacao);
  }
  return caixa;
}

export { $, acts, addTD, btn, card, clicavel, el, irAoRegistro, selectOptions, selo, tab, toolbarInput, vazio };
