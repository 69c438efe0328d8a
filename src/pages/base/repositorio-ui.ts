/*
 * Builds the section with the files of one record and hands `montar` to the page's scripts through
 * `window`. `recarregar` fetches the list through `vestorin` into `arquivos`, and `desenhar` draws
 * from that copy, so searching and filtering ask for nothing new. Attaching and archiving change
 * the record first and then go through `recarregar`, which replaces every row. The `modelo` scope
 * adds a name, a sector, the search and the filling of a model to what the other scopes have.
 */
import { Archive, Download } from 'lucide';
import { diaDoCarimbo } from '../../shared/datas.js';
import type { EscopoRepositorio, ResumoRepositorio } from '../../shared/store/arquivos.js';
import { mensagemDe, ordemDeTexto } from '../../shared/texto.js';
import { criarBusca } from './busca.js';
import { confirmar } from './dialogo.js';
import { btn, btnIcone, el, selectOptions, toolbarInput, vazio } from './elementos.js';
import { fmtDate } from './formatos.js';
import { emPalavras, ocupar, tentar, toast } from './mensagens.js';
import { abrirPreenchimento } from './preencher-modelo.js';

/**
 * The chosen text itself is what goes along as the category when a file is attached.
 */
const CATEGORIAS: Record<EscopoRepositorio, readonly string[]> = {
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

interface Opcoes {
  escopo: EscopoRepositorio;
  /** The client, lawsuit or finance entry that the files belong to; `escritorio` for the office's models. */
  entidadeId: string;
  /** None where what stands above says it. */
  titulo?: string;
  /** The sectors that a model can be filed under. */
  departamentos?: readonly string[];
  /** Without attaching and archiving. */
  somenteLeitura?: boolean;
}

/**
 * Missing parts drop out with their separator: an active file without a sector shows only version
 * and date.
 */
const descricaoDe = ({ versao, criadoEm, setor, ativo }: ResumoRepositorio): string =>
  [`versão ${versao}`, fmtDate(diaDoCarimbo(criadoEm)), setor, !ativo && 'Arquivado'].filter(Boolean).join(' · ');

function lista(rotulo: string, opcoes: readonly (readonly [valor: string, rotulo: string])[]): HTMLSelectElement {
  const nova = selectOptions(el('select'), opcoes);
  nova.setAttribute('aria-label', rotulo);
  return nova;
}

/** Adds the files of one record to the end of an element. Failures appear in the page's status line. */
function montar(pai: HTMLElement, opcoes: Opcoes): { recarregar(): Promise<void> } {
  // Leaving `titulo` out gives the default heading; only an empty string draws none.
  const { escopo, entidadeId, titulo = 'Arquivos anexados', departamentos = [], somenteLeitura = false } = opcoes;
  const deModelos = escopo === 'modelo';
  const setores = departamentos.map((nome) => [nome, nome] as const);
  let arquivos: readonly ResumoRepositorio[] = [];

  const nome = el('input');
  nome.placeholder = 'Nome do documento';
  nome.setAttribute('aria-label', 'Nome do documento');
  nome.maxLength = 180;
  const categoria = lista('Categoria do documento', [
    ['', 'Categoria'],
    ...CATEGORIAS[escopo].map((opcao) => [opcao, opcao] as const),
  ]);
  const setor = lista('Departamento do modelo', [['', 'Todos os departamentos'], ...setores]);
  const busca = toolbarInput('Pesquisar arquivo pelo nome ou categoria');
  busca.addEventListener('input', desenhar);
  const filtro = lista('Filtrar modelos por departamento', [['', 'Todos os departamentos'], ...setores]);
  filtro.addEventListener('change', desenhar);

  // Caught inside what `ocupar` runs, so a failed attachment ends as a message and not as a
  // rejection.
  const avisarFalha = (erro: unknown) => toast(`Não foi possível anexar: ${mensagemDe(erro)}`, true);
  const botaoAnexar = btn('Anexar arquivo', () => ocupar(botaoAnexar, () => anexar().catch(avisarFalha)), '');
  const barra = el('div', undefined, 'toolbar');
  // Controls that a scope doesn't use are still created but stay off the page, where their values
  // remain empty. The functions below can therefore read them without asking for the scope.
  if (!somenteLeitura) barra.append(...(deModelos ? [nome, categoria, setor] : [categoria]), botaoAnexar);
  const filtros = el('div', undefined, 'toolbar');
  if (deModelos) filtros.append(busca, filtro);
  const area = el('div');
  const secao = el('section', undefined, 'repositorio');
  if (titulo) secao.append(el('h3', titulo));
  secao.append(barra, filtros, area);
  pai.append(secao);

  async function anexar(): Promise<void> {
    const nomePersonalizado = deModelos ? nome.value.trim() : '';
    if (deModelos && !nomePersonalizado) throw new Error('Dê um nome ao documento.');
    const meta = { categoria: categoria.value, setor: setor.value, nomePersonalizado };
    const resposta = await vestorin.repositorioAnexar(escopo, entidadeId, meta);
    // The key's presence alone counts. Whoever cancels keeps the name he typed; after success only
    // the name is emptied, and category and sector stay for the next file.
    if ('cancelado' in resposta) return;
    nome.value = '';
    await recarregar();
  }

  async function arquivar(id: string): Promise<void> {
    if (!(await confirmar('Arquivar este documento? Ele continua na lista.', 'Arquivar'))) return;
    await vestorin.repositorioArquivar(escopo, entidadeId, id);
    await recarregar();
    // The reload has replaced the button that was pressed, so the focus goes to the first button
    // of the record's new row. There may be no such row, when the search hides it or the reload
    // failed.
    const linha = [...area.querySelectorAll('li')].find(({ dataset }) => dataset.id === id);
    linha?.querySelector('button')?.focus();
  }

  const preencher = (arquivo: ResumoRepositorio) =>
    abrirPreenchimento(arquivo).catch((erro) => {
      // Puts the failed step into words for `tentar`, and keeps the original error as the cause.
      throw new Error(`Não foi possível preparar o modelo: ${mensagemDe(erro)}`, { cause: erro });
    });

  function linhaDe(arquivo: ResumoRepositorio): HTMLElement {
    const { id, ativo } = arquivo;
    const linha = el('li', undefined, ativo ? '' : 'arquivado');
    // `arquivar` finds the row again by this id.
    linha.dataset.id = id;
    const texto = el('span', `${arquivo.categoria}: `);
    texto.append(el('b', arquivo.nome), ` · ${descricaoDe(arquivo)}`);
    const acoes = el('div', undefined, 'row-actions');
    acoes.append(
      btn('Abrir', () => tentar(() => vestorin.repositorioAbrir(escopo, entidadeId, id))),
      btnIcone(Download, 'Salvar cópia', () => tentar(() => vestorin.repositorioBaixar(escopo, entidadeId, id))),
    );
    // Filling is offered in a read-only section too; an archived model or another file type
    // doesn't get it.
    if (deModelos && ativo && arquivo.tipo === '.docx') {
      acoes.append(btn('Preencher para processo', () => tentar(() => preencher(arquivo))));
    }
    if (ativo && !somenteLeitura) acoes.append(btnIcone(Archive, 'Arquivar', () => tentar(() => arquivar(id))));
    linha.append(texto, acoes);
    return linha;
  }

  function desenhar(): void {
    // Outside the models both the search and the filter stay empty, and an empty filter lets each
    // sector pass. The swapped arguments of the comparison put the newest first, and `toSorted`
    // leaves `arquivos` in its own order.
    const visiveis = criarBusca(arquivos, ({ nome, categoria, setor }) => [nome, categoria, setor])(busca.value)
      .filter((arquivo) => !filtro.value || arquivo.setor === filtro.value)
      .toSorted((a, b) => ordemDeTexto(b.criadoEm, a.criadoEm));
    const itens = el('ul');
    itens.append(...visiveis.map(linhaDe));
    area.replaceChildren(visiveis.length ? itens : vazio('Nenhum arquivo.'));
  }

  async function recarregar(): Promise<void> {
    area.replaceChildren(vazio('Carregando…'));
    try {
      // Assigned only once the answer is there: after a failure `arquivos` still holds the earlier
      // list, though the area shows the error.
      arquivos = await vestorin.repositorioListar(escopo, entidadeId);
      desenhar();
    } catch (erro) {
      area.replaceChildren(vazio(`Não foi possível ler os arquivos: ${emPalavras(erro)}`));
    }
  }

  // Nobody has to wait for this first load, since `recarregar` shows its own failures in the area.
  recarregar();
  return { recarregar };
}

/** The attached-files section, for the panel and the process pages alike. */
export const VestorinRepositorio = Object.freeze({ montar });
Object.assign(window, { VestorinRepositorio });
