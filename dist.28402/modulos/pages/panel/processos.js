/*
 * Draws the process list with search, row actions and a warning about processes lacking a valid
 * CNJ number. The rows are first narrowed by person or period and by the active indicator, once
 * per render. Typing or toggling the warning button then only repaints the table from that set.
 * The search text and the toggle belong to a single render and start afresh on the next.
 */
import { acts, addTD, btn, card, clicavel, el, selo, tab, toolbarInput, vazio } from '../base/elementos.js';
import { rotulo, situacaoCNJ } from '../base/formatos.js';
import { criarBusca, dentroPeriodo, encerrado, participa } from './consultas.js';
import { estado } from './estado.js';
import { botaoVoltarAFicha } from './fichas.js';
import { abrirProc, excluirProcesso, filtroAtivo } from './navegacao.js';

const COLUNAS = ['Número', 'Número judicial', 'Cliente', 'Área', 'Responsável', 'Situação', 'Ações'];
/**
 * Covers both a missing and an invalid number, since anything other than 'ok' counts.
 */
const semCNJ = ({ numero }) => situacaoCNJ(numero) !== 'ok';
const textoDe = (processo) => {
  const { cliente, numero, area, responsavel, status } = processo;
  return [cliente, rotulo(processo), numero, area, responsavel, status].join(' ');
};
/**
 * Beyond 'ok' and 'sem', the number exists but is invalid, so it is shown as typed for the user to
 * check.
 */
function numeroJudicial({ numero }) {
  const situacao = situacaoCNJ(numero);
  if (situacao === 'ok') return el('span', numero, 'numero');
  if (situacao === 'sem') return el('span', '⚠ Sem número CNJ — editar para incluir');
  return el('span', `⚠ ${numero} — número CNJ inválido, confira`);
}
function pintar(linha, processo) {
  addTD(linha, el('b', rotulo(processo), 'numero'));
  addTD(linha, numeroJudicial(processo));
  addTD(linha, processo.cliente);
  addTD(linha, processo.area);
  addTD(linha, processo.responsavel);
  addTD(linha, processo.status && selo(processo.status));
  acts(linha, [
    ['Editar', () => location.assign(`novo-processo.html?id=${encodeURIComponent(processo.id)}`)],
    ['Excluir', () => excluirProcesso(processo), 'small danger'],
  ]);
  clicavel(linha, () => abrirProc(processo));
}
function renderProcessos(area) {
  const { processos, colaboradores } = estado.dados;
  const visao = estado.filtroVisaoColaborador;
  // When the view is for another type or the collaborator no longer exists, pessoa is undefined
  // and the ordinary period list appears.
  const pessoa = visao?.tipo === 'processos' ? colaboradores.find(({ id }) => id === visao.colaboradorId) : void 0;
  const emAcompanhamento = filtroAtivo('processos') === 'Acompanhamento';
  const doQuadro = processos.filter((processo) => {
    // A person's view replaces the period filter instead of adding to it, so it also lists that
    // person's processes outside the chosen dates. The indicator filter still applies to both.
    const incluido = pessoa ? participa(pessoa, processo) : dentroPeriodo(processo.abertura, processo.criadoEm);
    return incluido && !(emAcompanhamento && encerrado(processo));
  });
  let soSemCNJ = false;
  const busca = toolbarInput('Pesquisar cliente, número interno, área ou responsável...');
  const encontrar = criarBusca(doQuadro, textoDe);
  const lista = el('div');
  function desenhar() {
    const achados = encontrar(busca.value).filter((processo) => !soSemCNJ || semCNJ(processo));
    lista.replaceChildren(achados.length ? tab(COLUNAS, achados, pintar) : vazio('Nenhum processo encontrado.'));
  }
  busca.addEventListener('input', desenhar);
  const quadro = card(
    pessoa ? `Processos em que ${pessoa.nome} participa` : 'Processos do escritório',
    ...(pessoa ? [botaoVoltarAFicha(pessoa)] : []),
    ...(emAcompanhamento ? [el('span', 'Em acompanhamento', 'selo')] : []),
    busca,
  );
  // Counts open processes across the whole office, ignoring person and period. The number can
  // therefore differ from the rows shown after pressing the button, which narrows only the current
  // list.
  const esquecidos = processos.filter((processo) => semCNJ(processo) && !encerrado(processo)).length;
  if (esquecidos) {
    const alternar = btn('Ver quais são', () => {
      soSemCNJ = !soSemCNJ;
      alternar.textContent = soSemCNJ ? 'Mostrar todos' : 'Ver quais são';
      desenhar();
    });
    const faixa = el('p', void 0, 'faixa');
    // The wording changes as a whole because noun, adjective and verb agree in number: one gives
    // "processo ... atualizado", two give "processos ... atualizados".
    const frase =
      esquecidos === 1
        ? 'processo sem número CNJ válido não é atualizado'
        : 'processos sem número CNJ válido não são atualizados';
    faixa.append(el('span', `⚠ ${esquecidos} ${frase} no tribunal nem nas publicações. `), alternar);
    quadro.append(faixa);
  }
  quadro.append(lista);
  area.append(quadro);
  desenhar();
}

export { renderProcessos };
