/*
 * Draws the page that gathers, over all lawsuits, the requested documents, the drafts and one link
 * per lawsuit. renderDocumentos first waits for the drafts, then takes the requests of the chosen
 * period from estado.dados and hands the same list to the figures and to the table, so that both
 * start from the same records. The period narrows only the requests; drafts and lawsuits are shown
 * whole. The chosen status lives in the shared estado, where the select writes it and from where a
 * newly made select is set.
 */
import { type MinutaListada, SITUACOES } from '../../../shared/documents/minutas.js';
import type { SolicitacaoDocumento } from '../../../shared/store/arquivos.js';
import { btn, card, el, link, selectOptions, selo, vazio } from '../../base/elementos.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { enderecoDaMinuta } from '../../documents/enderecos.js';
import { dentroPeriodo, procComNumero, procNome } from '../consultas.js';
import { estado } from '../estado.js';
import { metrics } from '../indicadores.js';
import { criarLista } from '../lista.js';
import { abrirIndicador, filtroAtivo, navegar } from '../navegacao.js';

/**
 * The id is escaped so that a sign with a meaning in addresses stays inside the value: "a&b" goes
 * out as "a%26b" and doesn't start a second parameter.
 */
export const enderecoDocumentos = (processoId: string): string =>
  `documentos-processo.html?id=${encodeURIComponent(processoId)}`;

/** The document requests of the chosen period. */
export const solicitacoesDoPeriodo = (): SolicitacaoDocumento[] =>
  estado.dados.documentos.filter(({ criadoEm }) => dentroPeriodo('', criadoEm));

/**
 * Goes through all requests again, because solicitacoesDoPeriodo has already dropped those wanted
 * here. Received ones outside the period aren't counted: only what still waits for somebody is
 * worth telling of.
 */
export const pendentesForaDoPeriodo = (): number =>
  estado.dados.documentos.filter(({ status, criadoEm }) => status === 'Pendente' && !dentroPeriodo('', criadoEm))
    .length;

function pintar(linha: HTMLTableRowElement, { processoId, nome, status }: SolicitacaoDocumento): void {
  // Shared by the button and by the click on the row, so both lead to the same place: the
  // documents of the lawsuit, not the single request.
  const abrir = () => location.assign(enderecoDocumentos(processoId));
  addTD(linha, el('span', nome, 'texto-livre'));
  addTD(linha, procNome(processoId));
  addTD(linha, selo(status));
  acts(linha, [['Abrir', abrir]]);
  clicavel(linha, abrir);
}

function quadroSolicitacoes(registros: readonly SolicitacaoDocumento[]): HTMLElement {
  const situacao = el('select');
  situacao.setAttribute('aria-label', 'Situação');
  const opcoes = [
    ['Todos', 'Todas as situações'],
    ['Pendente', 'Pendentes'],
    ['Recebido', 'Recebidos'],
  ] as const;
  selectOptions(situacao, opcoes, filtroAtivo('documentos'));
  const { quadro, desenhar } = criarLista({
    titulo: 'Documentos pedidos',
    pesquisar: 'Pesquisar documento ou processo…',
    registros,
    textosDe: ({ nome, processoId }) => [nome, procComNumero(processoId)],
    desenhar: (achadas) => tab(['Documento', 'Processo', 'Situação', 'Acessar'], achadas, pintar),
    nenhum: 'Nenhum documento pedido.',
    comPeriodo: estado.dados.documentos.length > 0,
    foraDoPeriodo: [pendentesForaDoPeriodo(), 'documento pendente', 'documentos pendentes'],
    ferramentas: [situacao, btn('+ Gerar minuta', () => navegar('minutas'), 'primary')],
  });
  // The select is read anew for each request, so one function serves the first drawing and every
  // later change.
  const filtrar = () => desenhar(({ status }) => situacao.value === 'Todos' || status === situacao.value);
  situacao.addEventListener('change', () => {
    estado.filtroIndicador = { pagina: 'documentos', filtro: situacao.value };
    filtrar();
  });
  // Setting a select by script fires no change event, so the status chosen beforehand has to be
  // applied here once.
  filtrar();
  return quadro;
}
/** Fills whole lines, whether the window has room for one link side by side or for five. */
const LINKS_POR_BLOCO = 60;

/** One link for each lawsuit, in blocks: the browser only lays out those in sight. */
function quadroProcessos(): HTMLElement {
  const { processos } = estado.dados;
  const quadro = card('Documentos por processo');
  const links = el('div', undefined, 'lista-links');
  // With 130 lawsuits the blocks start at 0, 60 and 120, and the last holds 10: slice stops at the
  // end of the array by itself.
  for (let inicio = 0; inicio < processos.length; inicio += LINKS_POR_BLOCO) {
    const bloco = el('div');
    const doBloco = processos.slice(inicio, inicio + LINKS_POR_BLOCO);
    // A lawsuit's number stays in one line.
    const nome = (id: string) => procNome(id).replaceAll('-', '-\u2060');
    // The word joiner put after each hyphen forbids a line break there. It goes into the label
    // only; the address is made from the bare id.
    bloco.append(...doBloco.map(({ id }) => link(nome(id), enderecoDocumentos(id))));
    links.append(bloco);
  }
  quadro.append(processos.length ? links : vazio('Nenhum processo cadastrado.'));
  return quadro;
}

/** What the office has drafted for its lawsuits. */
function quadroMinutas(minutas: readonly MinutaListada[]): HTMLElement {
  const quadro = card('Minutas geradas');
  const colunas = ['Documento', 'Processo', 'Versão', 'Situação', 'Acessar'];
  // A function, so that the table is built only when there are drafts to fill it.
  const tabela = () =>
    tab(colunas, minutas, (linha, minuta) => {
      const abrir = () => location.assign(enderecoDaMinuta(minuta.id));
      addTD(linha, el('span', minuta.titulo, 'texto-livre'));
      addTD(linha, procNome(minuta.processoId));
      // A draft with no version, or with 0, is shown as version 1.
      addTD(linha, minuta.versao || 1);
      addTD(linha, selo(SITUACOES[minuta.status]));
      acts(linha, [['Abrir', abrir]]);
      clicavel(linha, abrir);
    });
  quadro.append(minutas.length ? tabela() : vazio('Nenhuma minuta gerada.'));
  return quadro;
}

/** What the office has asked its clients for and drafted, over all lawsuits. */
export async function renderDocumentos(area: HTMLElement): Promise<void> {
  // Nothing is appended before this answer, so a failed reading leaves the area as it was and the
  // error goes to the caller.
  const minutas = await vestorin.listarMinutas();
  const solicitacoes = solicitacoesDoPeriodo();
  const quantas = (situacao: string) => solicitacoes.filter(({ status }) => status === situacao).length;
  area.append(
    metrics(
      [
        ['Pedidos', solicitacoes.length],
        ['Recebidos', quantas('Recebido')],
        ['Pendentes', quantas('Pendente')],
      ],
      {
        // These keys must match the labels above. Pedidos passes no status, since it stands for
        // all requests of the period.
        Pedidos: () => abrirIndicador('documentos'),
        Recebidos: () => abrirIndicador('documentos', 'Recebido'),
        Pendentes: () => abrirIndicador('documentos', 'Pendente'),
      },
    ),
    quadroSolicitacoes(solicitacoes),
    quadroMinutas(minutas),
    quadroProcessos(),
  );
}
