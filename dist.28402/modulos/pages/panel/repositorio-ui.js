/*
 * Mounts a file section into a given parent, where files of one scope and entity can be attached,
 * searched, opened, downloaded and archived. Each mount keeps its own list in memory; attaching
 * and archiving go through vestorin and then reload that list, while search and filter only redraw
 * it. The 'modelo' scope adds a free name, a department, search and filter. The same object is
 * exported and placed on window, so code that does not import it can mount a section too.
 */
import { diaDoCarimbo } from '../../shared/datas.js';
import { mensagemDe, ordemDeTexto, semAcentos } from '../../shared/texto.js';
import { btn, el, selectOptions, toolbarInput, vazio } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { confirmar, ocupar, tentar, toast } from '../base/mensagens.js';

/**
 * The keys are the accepted values of `escopo`. montar maps over the matching list at once, so a
 * new scope needs an entry here or mounting throws.
 */
const CATEGORIAS = {
  cliente: [
    'Identidade (RG/CIN)',
    'CPF',
    'CNH',
    'Comprovante de residência',
    'Certidão',
    'Comprovante de renda',
    'Contrato social',
    'Outros',
  ],
  honorarios: ['Contrato de honorários', 'Aditivo contratual', 'Outros'],
  financeiro: ['Comprovante de pagamento', 'Comprovante de recebimento', 'Nota fiscal', 'Recibo', 'Outros'],
  modelo: ['Petição inicial', 'Contestação', 'Recurso', 'Procuração', 'Contrato', 'Declaração', 'Minuta', 'Outros'],
};
/**
 * filter(Boolean) removes an empty department and the `false` an active file gives, so no stray
 * separators remain. An archived second version without a department reads "2ª versão", its date,
 * then "Arquivado".
 */
const descricaoDe = ({ versao, criadoEm, setor, ativo }) =>
  [`${versao}ª versão`, fmtDate(diaDoCarimbo(criadoEm)), setor, !ativo && 'Arquivado'].filter(Boolean).join(' · ');
function lista(rotulo, opcoes) {
  const nova = selectOptions(el('select'), opcoes);
  nova.setAttribute('aria-label', rotulo);
  return nova;
}
/**
 * Builds the controls once, appends the section and starts the first load without waiting for it.
 * Controls that a scope does not use are created but never added to the bar; they keep an empty
 * value, which filters nothing out.
 */
function montar(pai, opcoes) {
  const { escopo, entidadeId, titulo = 'Arquivos anexados', departamentos = [], somenteLeitura = false } = opcoes;
  const deModelos = escopo === 'modelo';
  const setores = departamentos.map((nome2) => [nome2, nome2]);
  let arquivos = [];
  const nome = el('input');
  nome.placeholder = 'Nome do documento (digite livremente)';
  nome.setAttribute('aria-label', 'Nome do documento');
  nome.maxLength = 180;
  const categoria = lista(
    'Categoria do documento',
    CATEGORIAS[escopo].map((opcao) => [opcao, opcao]),
  );
  const setor = lista('Setor ou departamento do modelo', [['', 'Todos os setores'], ...setores]);
  const busca = toolbarInput('Pesquisar arquivo pelo nome ou categoria');
  busca.addEventListener('input', desenhar);
  const filtro = lista('Filtrar modelos por departamento', [['', 'Filtrar: todos os setores'], ...setores]);
  filtro.addEventListener('change', desenhar);
  const avisarFalha = (erro) => toast(`Não foi possível anexar: ${mensagemDe(erro)}`, true);
  // The handler names botaoAnexar inside its own definition, which works because it runs only on a
  // click, after the assignment. Errors are caught within the task given to ocupar, so they
  // surface as the "Não foi possível anexar" message.
  const botaoAnexar = btn('Anexar arquivo', () => ocupar(botaoAnexar, () => anexar().catch(avisarFalha)), '');
  const barra = el('div', void 0, 'toolbar');
  if (!somenteLeitura) barra.append(...(deModelos ? [nome, categoria, setor] : [categoria]), botaoAnexar);
  if (deModelos) barra.append(busca, filtro);
  const area = el('div');
  const secao = el('section', void 0, 'repositorio');
  secao.append(
    el('h3', titulo),
    el(
      'p',
      'Arquivos armazenados localmente nesta versão de testes. Não estão sincronizados entre computadores.',
      'dica',
    ),
    barra,
    area,
  );
  pai.append(secao);
  // A name is compulsory for models only. Cancelling returns before the field is cleared, so the
  // typed name remains for another try.
  async function anexar() {
    const nomePersonalizado = deModelos ? nome.value.trim() : '';
    if (deModelos && !nomePersonalizado) throw new Error('Digite o nome do documento antes de anexar.');
    const meta = { categoria: categoria.value, setor: setor.value, nomePersonalizado };
    const resposta = await vestorin.repositorioAnexar(escopo, entidadeId, meta);
    if ('cancelado' in resposta) return;
    nome.value = '';
    await recarregar();
  }
  async function arquivar(id) {
    if (!(await confirmar('Arquivar este documento? O histórico ficará preservado.', 'Arquivar'))) return;
    await vestorin.repositorioArquivar(escopo, entidadeId, id);
    await recarregar();
    // Reloading replaced every row, including the button that was clicked. The row is found again
    // by id and its first button focused, so keyboard users keep their place. Archived files stay
    // in the list, though without the archive button.
    const linha = [...area.querySelectorAll('li')].find(({ dataset }) => dataset.id === id);
    linha?.querySelector('button')?.focus();
  }
  function linhaDe(arquivo) {
    const { id, ativo } = arquivo;
    const linha = el('li', void 0, ativo ? '' : 'arquivado');
    linha.dataset.id = id;
    const texto = el('span', `${arquivo.categoria}: `);
    texto.append(el('b', arquivo.nome), ` · ${descricaoDe(arquivo)}`);
    const acoes = el('div', void 0, 'row-actions');
    acoes.append(
      btn('Abrir', () => tentar(() => vestorin.repositorioAbrir(escopo, entidadeId, id))),
      btn('Baixar', () => tentar(() => vestorin.repositorioBaixar(escopo, entidadeId, id))),
    );
    if (ativo && !somenteLeitura) acoes.append(btn('Arquivar', () => tentar(() => arquivar(id)), 'small danger'));
    linha.append(texto, acoes);
    return linha;
  }
  function desenhar() {
    const procurado = semAcentos(busca.value);
    // An empty search is contained in any text, so it keeps every file. The department filter
    // needs an exact match, so models saved for all departments disappear once one is chosen. The
    // swapped arguments in the sort put the latest criadoEm first.
    const visiveis = arquivos
      .filter((arquivo) => semAcentos([arquivo.nome, arquivo.categoria, arquivo.setor].join(' ')).includes(procurado))
      .filter((arquivo) => !filtro.value || arquivo.setor === filtro.value)
      .toSorted((a, b) => ordemDeTexto(b.criadoEm, a.criadoEm));
    const itens = el('ul');
    itens.append(...visiveis.map(linhaDe));
    area.replaceChildren(visiveis.length ? itens : vazio('Nenhum arquivo cadastrado.'));
  }
  // Shows a failure inside the section instead of throwing, so callers that await it continue
  // normally. That is also why the first call can go without a catch.
  async function recarregar() {
    area.replaceChildren(vazio('Consultando arquivos...'));
    try {
      arquivos = await vestorin.repositorioListar(escopo, entidadeId);
      desenhar();
    } catch (erro) {
      area.replaceChildren(vazio(`Não foi possível carregar arquivos: ${mensagemDe(erro)}`));
    }
  }
  recarregar();
  return { recarregar };
}
const VestorinRepositorio = Object.freeze({ montar });
// Runs on import, so the module must be loaded before anything reads window.VestorinRepositorio.
Object.assign(window, { VestorinRepositorio });

export { VestorinRepositorio };
