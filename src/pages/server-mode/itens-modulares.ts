/*
 * Draws the list, details and form of any kind of shared item, and exports the pages made of them.
 * What differs between kinds comes from moduloNaTela, camposDe and MODULOS, so one set of
 * functions serves them all. registrosAdicionais owns a card: ler fetches the items and rebuilds
 * the search, desenhar shows what matches, and pintar fills a row. The details and the form fetch
 * the item again by its id rather than trusting the row, and saving ends in ler, which redraws the
 * list.
 */
import { type ItemModular, MODULOS } from '../../shared/itens-modulares.js';
import { criarBusca } from '../base/busca.js';
import { type Campo, criarCampo } from '../base/campos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, card, comDetalhe, el, listaDeDados, selo, toolbarInput, vazio } from '../base/elementos.js';
import { type Controle, mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { momento } from '../base/formatos.js';
import { tentar, toast } from '../base/mensagens.js';
import { type Acao, acts, addTD, clicavel, irAoRegistro, tab } from '../base/tabela.js';
import { renderAuditoria } from './auditoria.js';
import { camposDe, type ModuloNaTela, moduloNaTela } from './campos-dos-itens.js';
import { autorizacao, gestor } from './sessao.js';

/** Lists of the items that an office shares: one module draws them all, each from its row. */

const SO_CADASTRO =
  'Nesta etapa estão disponíveis o cadastro e o histórico compartilhados. A operação especializada do módulo legado ainda está pendente de migração.';

/**
 * Asked for in every kind of item, ahead of its own fields. formModulo reads the starting values
 * by these keys, so a new field here needs one there too.
 */
const COMUNS: readonly Campo[] = [
  { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 8, limite: 180 },
  { chave: 'situacao', rotulo: 'Situação', colunas: 4, limite: 60 },
  { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 },
];

/**
 * A kind is either reserved to managers or names the prefix of a permission, to which ".editar" is
 * added.
 */
function podeEditar(tipo: ModuloNaTela): boolean {
  const classe = MODULOS[tipo];
  return classe === 'gestor' ? gestor() : autorizacao(`${classe}.editar`);
}

/** Draws the list of a kind at the end of the page's area. */
export async function registrosAdicionais(area: HTMLElement, tipo: ModuloNaTela): Promise<void> {
  const { lista, titulos, soCadastro } = moduloNaTela(tipo);
  const busca = toolbarInput('Pesquisar...');
  const quadro = card(lista, busca);
  const conteudo = el('div', undefined, 'lista');
  // Set by each ler and used by desenhar, so ler has to finish before the first drawing. The card
  // joins the page only after that, and nobody can type in the search box too early.
  let encontrar: (texto: string) => readonly ItemModular[];

  const editar = podeEditar(tipo);
  if (editar) quadro.querySelector('header')!.append(btn(`+ ${titulos.novo}`, () => formModulo(tipo, ler), 'primary'));
  if (soCadastro) quadro.append(el('p', SO_CADASTRO, 'dica'));
  quadro.append(conteudo);

  async function ler(): Promise<void> {
    const { registros } = await vestorin.operacionalListarModulo(tipo);
    // The search covers the values of the kind's own fields too, including those that the row
    // doesn't show.
    encontrar = criarBusca(registros, ({ titulo, descricao, situacao, dados }) => [
      titulo,
      descricao,
      situacao,
      ...Object.values(dados),
    ]);
    busca.hidden = !registros.length;
    desenhar();
  }
  function desenhar(): void {
    // The text in the search box is applied again on every drawing, so a refresh after saving
    // keeps the user's search.
    const achados = encontrar(busca.value);
    const nenhum = busca.value
      ? 'Nenhum registro encontrado.'
      : 'Ainda não há registros deste módulo neste escritório.';
    const colunas = ['Título', 'Situação', 'Responsável / atualização', 'Ações'];
    conteudo.replaceChildren(achados.length ? tab(colunas, achados, pintar) : vazio(nenhum));
  }
  function pintar(linha: HTMLTableRowElement, item: ItemModular): void {
    addTD(linha, comDetalhe(el('b', item.titulo), resumo(tipo, item)));
    addTD(linha, selo(item.situacao || 'ativo'));
    const quando = momento(item.atualizadoEm);
    addTD(linha, item.dados.responsavel ? comDetalhe(item.dados.responsavel, quando) : quando);
    const ver = () => tentar(() => mostrarDetalhes(tipo, item.id));
    const acoes: Acao[] = [['Visualizar', ver]];
    // An item with an origem can be viewed but not edited, whatever the user's rights; resumo
    // marks it as a copy.
    if (editar && !item.origem) acoes.push(['Editar', () => tentar(() => formModulo(tipo, ler, item.id))]);
    acts(linha, acoes);
    clicavel(linha, ver);
  }
  busca.addEventListener('input', desenhar);
  // A failed first reading throws here, before the card is appended, so no half-drawn list is left
  // on the page.
  await ler();
  area.append(quadro);
}

/** The short fields under the title: a deadline without its date would say little. */
function resumo(tipo: ModuloNaTela, { dados, origem }: ItemModular): string {
  const curtos = camposDe(tipo, dados).filter(([rotulo, valor]) => rotulo !== 'Responsável' && valor.length <= 60);
  const partes = curtos.slice(0, 3).map(([rotulo, valor]) => `${rotulo}: ${valor}`);
  return [...(origem ? ['Cópia para conferência'] : []), ...partes].join(' · ');
}

async function mostrarDetalhes(tipo: ModuloNaTela, id: string): Promise<void> {
  const { registro } = await vestorin.operacionalDetalharModulo(tipo, id);
  const { titulo, descricao, situacao, dados, criadoEm, atualizadoEm } = registro;
  const campos = [['Descrição', descricao], ...camposDe(tipo, dados)] as const;
  // A value of 61 characters or with a line break counts as long. Long values go below the dates
  // at full width, short ones between the situation and the dates, and empty ones are left out.
  const longo = (valor: string) => valor.length > 60 || valor.includes('\n');
  const ficha = listaDeDados([
    ['Situação', selo(situacao || 'ativo')],
    ...campos.filter(([, valor]) => valor && !longo(valor)),
    ['Criado em', momento(criadoEm)],
    ['Atualizado em', momento(atualizadoEm)],
    ...campos
      .filter(([, valor]) => longo(valor))
      .map(([rotulo, valor]) => [rotulo, el('span', valor, 'texto-livre')] as const),
  ]);
  // The class belongs on the div that holds label and value, which exists only once listaDeDados
  // has built it.
  for (const texto of ficha.querySelectorAll('.texto-livre')) texto.closest('div')!.className = 'largo';
  abrirDialogo(`Detalhes — ${titulo}`, ficha);
}

/** Opens the form of a new item, or of one as it stands now: a colleague may have changed it since it was listed. */
async function formModulo(tipo: ModuloNaTela, aoSalvar: () => Promise<void>, id?: string): Promise<void> {
  const item = id ? (await vestorin.operacionalDetalharModulo(tipo, id)).registro : undefined;
  const { titulos, campos } = moduloNaTela(tipo);
  const grade = el('div', undefined, 'campos');
  // Adds the field to the grid as a side effect, so the order of the calls is the order on the
  // screen: common fields first, then the kind's own.
  const criar = (campo: Campo, valor: unknown): [string, Controle] => {
    const { controle, caixa } = criarCampo(campo, valor);
    grade.append(caixa);
    return [campo.chave, controle];
  };
  const valores = { titulo: item?.titulo, situacao: item?.situacao || 'ativo', descricao: item?.descricao };
  const comuns = COMUNS.map((campo) => criar(campo, valores[campo.chave as keyof typeof valores]));
  const proprios = campos.map((campo) => criar(campo, item?.dados[campo.chave]));
  // The title is the first of the common fields and gets the focus, which has to be set before the
  // dialog opens.
  comuns[0]![1].autofocus = true;
  const ler = (controles: typeof comuns) =>
    Object.fromEntries(controles.map(([chave, controle]) => [chave, controle.value.trim()]));

  const fechar = abrirDialogo(titulos[item ? 'edicao' : 'novo'], grade, {
    rotulo: 'Salvar',
    async acao() {
      const { titulo = '', descricao = '', situacao = '' } = ler(comuns);
      // What this form doesn't ask for stays as it is.
      const dados = { titulo, descricao, situacao, dados: { ...item?.dados, ...ler(proprios) } };
      const { registro } = item
        ? await vestorin.operacionalAtualizarModulo(tipo, item.id, dados)
        : await vestorin.operacionalCriarModulo(tipo, dados);
      fechar();
      // The list must be drawn again before irAoRegistro looks for the row, as a new item has none
      // until then. If saving fails, the dialog stays open with what was typed.
      await aoSalvar();
      irAoRegistro(registro.id);
      toast('Registro salvo com sucesso.');
    },
  });
  // The form around the grid exists only after abrirDialogo.
  mostrarErrosNosCampos(grade.closest('form')!);
}

const paginaDe =
  (...tipos: readonly ModuloNaTela[]) =>
  async (area: HTMLElement): Promise<void> => {
    // One after the other, since each list is appended when its reading ends: at the same time,
    // the faster answer would come first. If one fails, those after it aren't drawn.
    for (const tipo of tipos) await registrosAdicionais(area, tipo);
  };

export const renderMinutas = paginaDe('minutas');
export const renderAssinaturas = paginaDe('assinaturas');
export const renderPublicacoes = paginaDe('publicacoes');
/**
 * Two lists share this page, deadlines above tasks.
 */
export const renderPrazos = paginaDe('prazos', 'tarefas');
export const renderAgenda = paginaDe('agenda');
export const renderDepartamentos = paginaDe('departamentos');
export const renderNotificacoes = paginaDe('notificacoes');
export const renderRelatorios = paginaDe('relatorios');
/**
 * The audit comes below the settings, and only once their list has been read and drawn.
 */
export async function renderConfiguracoes(area: HTMLElement): Promise<void> {
  await registrosAdicionais(area, 'configuracoes');
  await renderAuditoria(area);
}
