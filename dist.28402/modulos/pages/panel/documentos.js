/*
 * Draws the documents page: counters, a searchable table of document requests and a list of links
 * to each lawsuit's own documents page. The requests are filtered by period once, and that same
 * array feeds both the counters and the table, so they agree until the user narrows the table. The
 * list of lawsuits ignores the period.
 */
import { acts, addTD, card, clicavel, el, selectOptions, selo, tab, toolbarInput, vazio } from '../base/elementos.js';
import { criarBusca, dentroPeriodo, procNome } from './consultas.js';
import { estado } from './estado.js';
import { metrics } from './indicadores.js';
import { abrirIndicador, filtroAtivo } from './navegacao.js';

const enderecoDocumentos = (processoId) => `documentos-processo.html?id=${encodeURIComponent(processoId)}`;
function linkDocumentos(texto, processoId) {
  const link = el('a', texto);
  link.href = enderecoDocumentos(processoId);
  return link;
}
/**
 * The first argument is left blank so that the period is tested against the day the request was
 * created.
 */
const solicitacoesDoPeriodo = () => estado.dados.documentos.filter(({ criadoEm }) => dentroPeriodo('', criadoEm));
function quadroSolicitacoes(solicitacoes) {
  const busca = toolbarInput('Pesquisar documentos e processos...');
  const situacao = el('select');
  situacao.setAttribute('aria-label', 'Situação');
  // The initial choice comes from filtroAtivo, so a click on a counter can open this page already
  // narrowed to one status.
  selectOptions(
    situacao,
    [
      ['Todos', 'Todos os status'],
      ['Pendente', 'Pendentes'],
      ['Recebido', 'Recebidos'],
    ],
    filtroAtivo('documentos'),
  );
  // The lawsuit's name is part of the searched text, so typing a client's name finds the requests
  // of that client's lawsuits.
  const encontrar = criarBusca(solicitacoes, ({ nome, processoId }) => `${nome} ${procNome(processoId)}`);
  const lista = el('div');
  function desenhar() {
    const achadas = encontrar(busca.value).filter(
      ({ status }) => situacao.value === 'Todos' || status === situacao.value,
    );
    lista.replaceChildren(
      achadas.length
        ? tab(['Processo', 'Documento', 'Situação', 'Acessar'], achadas, (linha, { processoId, nome, status }) => {
            const abrir = () => location.assign(enderecoDocumentos(processoId));
            addTD(linha, procNome(processoId));
            addTD(linha, el('span', nome, 'texto-livre'));
            addTD(linha, selo(status));
            acts(linha, [['Abrir', abrir]]);
            clicavel(linha, abrir);
          })
        : vazio('Nenhuma solicitação cadastrada.'),
    );
  }
  busca.addEventListener('input', desenhar);
  situacao.addEventListener('change', desenhar);
  desenhar();
  const quadro = card('Solicitações de todos os processos', situacao, busca);
  quadro.append(lista);
  return quadro;
}
const LINKS_POR_BLOCO = 60;
function quadroProcessos() {
  const { processos } = estado.dados;
  const quadro = card('Documentos por processo');
  const links = el('div', void 0, 'lista-links');
  // Links are grouped in blocks of at most 60: 130 lawsuits give blocks of 60, 60 and 10.
  for (let inicio = 0; inicio < processos.length; inicio += LINKS_POR_BLOCO) {
    const bloco = el('div');
    const doBloco = processos.slice(inicio, inicio + LINKS_POR_BLOCO);
    bloco.append(...doBloco.map(({ id }) => linkDocumentos(procNome(id), id)));
    links.append(bloco);
  }
  quadro.append(processos.length ? links : vazio('Nenhum processo cadastrado.'));
  return quadro;
}
function renderDocumentos(area) {
  const solicitacoes = solicitacoesDoPeriodo();
  const quantas = (situacao) => solicitacoes.filter(({ status }) => status === situacao).length;
  // "Pendentes" needs its own action because the word alone matches none of the patterns that
  // metrics uses to choose a destination, and the click would merely scroll to the table.
  area.append(
    metrics(
      [
        ['Solicitações', solicitacoes.length],
        ['Recebidos', quantas('Recebido')],
        ['Pendentes', quantas('Pendente')],
      ],
      { Pendentes: () => abrirIndicador('documentos', 'Pendente') },
    ),
    quadroSolicitacoes(solicitacoes),
    quadroProcessos(),
  );
}

export { enderecoDocumentos, linkDocumentos, renderDocumentos, solicitacoesDoPeriodo };
