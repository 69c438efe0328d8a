/*
 * Lists the lawsuits in a searchable table, with ways to open, edit, analyse and delete each.
 * renderProcessos narrows them in two steps, first by collaborator and by whether they still run,
 * then by the period, and tells the list how many the second step hid. A band above the table
 * tells of open lawsuits without a valid CNJ number and filters the same table through the
 * desenhar that criarLista returns. What to show comes from the filters kept in estado and in the
 * navigation.
 */
import { participa } from '../../../shared/store/equipe.js';
import type { Processo } from '../../../shared/store/processos.js';
import { btn, comDetalhe, el, selo } from '../../base/elementos.js';
import { rotulo, situacaoCNJ } from '../../base/formatos.js';
import { acts, addTD, clicavel, tab } from '../../base/tabela.js';
import { enderecoDaIa } from '../../documents/enderecos.js';
import { dentroPeriodo, encerrado } from '../consultas.js';
import { excluir } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { criarLista, fichaDeRecorte } from '../lista.js';
import { abrirProc, filtroAtivo, navegar } from '../navegacao.js';
import { botaoVoltarAFicha } from './colaboradores.js';
import { vaoComProcesso } from './vai-junto.js';

const COLUNAS = ['Número interno', 'Número CNJ', 'Cliente', 'Área', 'Responsável', 'Situação', 'Ações'];

/**
 * True for a missing number as well as for an invalid one, since neither can be asked about.
 */
const semCNJ = ({ numero }: Processo): boolean => situacaoCNJ(numero) !== 'ok';

/**
 * Tells three cases apart: a valid number, none, and one that fails the check. The last is still
 * shown, with the warning beside it, so that the typing error can be found.
 */
function numeroJudicial({ numero }: Processo): HTMLElement {
  const situacao = situacaoCNJ(numero);
  if (situacao === 'ok') return el('span', numero, 'numero com-traco');
  if (situacao === 'sem') return el('span', 'Sem número CNJ', 'selo aviso');
  const invalido = comDetalhe(numero, '');
  invalido.append(el('small', 'Número CNJ inválido', 'mau'));
  return invalido;
}

function pintar(linha: HTMLTableRowElement, processo: Processo): void {
  addTD(linha, el('b', rotulo(processo), 'numero'));
  addTD(linha, numeroJudicial(processo));
  addTD(linha, processo.cliente);
  addTD(linha, processo.area);
  // Without a responsible person the cell gets the empty value and no element; the status below is
  // treated the same way.
  addTD(linha, processo.responsavel && el('span', processo.responsavel, 'nome-curto'));
  addTD(linha, processo.status && selo(processo.status));
  acts(linha, [
    ['Editar', () => location.assign(`novo-processo.html?id=${encodeURIComponent(processo.id)}`)],
    ['Analisar com IA', () => location.assign(enderecoDaIa('roteiro', processo.id))],
    ['Excluir', () => excluirProcesso(processo)],
  ]);
  clicavel(linha, () => abrirProc(processo));
}

/**
 * Asynchronous because what goes along with the lawsuit has to be looked up before the question
 * can be worded.
 */
const perguntaDe = async (processo: Processo): Promise<string> =>
  `Excluir o processo ${rotulo(processo)}, de ${processo.cliente}? ${await vaoComProcesso(processo.id)}`;

/**
 * The question goes in as a promise, not yet answered. vestorin.excluirProcesso is passed without
 * its object, so it must work without relying on "this".
 */
const excluirProcesso = (processo: Processo): Promise<void> =>
  excluir(perguntaDe(processo), processo, vestorin.excluirProcesso, 'Processo excluído.');

/** The lawsuits of the office, or those in which one collaborator takes part. */
export function renderProcessos(area: HTMLElement): void {
  const { processos, colaboradores } = estado.dados;
  const visao = estado.filtroVisaoColaborador;
  // A view meant for another page, or a collaborator no longer loaded, leaves pessoa undefined,
  // and the list is that of the whole office.
  const pessoa = visao?.tipo === 'processos' ? colaboradores.find(({ id }) => id === visao.colaboradorId) : undefined;
  const emAcompanhamento = filtroAtivo('processos') === 'Acompanhamento';
  // Closed lawsuits drop out only under "Acompanhamento"; without that filter they are listed too.
  const todos = processos.filter(
    (processo) => (!pessoa || participa(pessoa, processo)) && !(emAcompanhamento && encerrado(processo)),
  );
  // A collaborator's lawsuits are shown whatever the period. The number told as hidden is then 0;
  // for the office, 40 lawsuits of which 12 fall in the period give 28.
  const registros = pessoa ? todos : todos.filter(({ abertura, criadoEm }) => dentroPeriodo(abertura, criadoEm));
  const { quadro, desenhar } = criarLista({
    titulo: pessoa ? `Processos em que ${pessoa.nome} participa` : 'Processos do escritório',
    pesquisar: 'Pesquisar cliente, número, área ou responsável…',
    registros,
    textosDe: (processo) => [
      processo.cliente,
      rotulo(processo),
      processo.numero,
      processo.area,
      processo.responsavel,
      processo.status,
    ],
    desenhar: (achados) => tab(COLUNAS, achados, pintar),
    nenhum: 'Nenhum processo encontrado.',
    comPeriodo: !pessoa && processos.length > 0,
    foraDoPeriodo: [todos.length - registros.length, 'processo', 'processos'],
    ferramentas: [
      ...(pessoa ? [botaoVoltarAFicha(pessoa)] : []),
      ...(emAcompanhamento ? [fichaDeRecorte('Ativos', () => navegar('processos'))] : []),
    ],
  });
  const esquecidos = processos.filter((processo) => semCNJ(processo) && !encerrado(processo)).length;
  // The band goes right below the first child of the quadro, which must therefore exist. With none
  // to tell of, no band is made.
  if (esquecidos) quadro.firstElementChild!.after(faixaSemCNJ(esquecidos, desenhar));
  area.append(quadro);
}

/** Lawsuits that no court can be asked about, and the way to see only them. */
function faixaSemCNJ(quantos: number, desenhar: (filtro: (processo: Processo) => boolean) => void): HTMLElement {
  // Lives as long as this band: a new drawing of the page starts again with all lawsuits shown.
  let soEsses = false;
  const alternar = btn('Ver quais são', () => {
    soEsses = !soEsses;
    alternar.textContent = soEsses ? 'Mostrar todos' : 'Ver quais são';
    // While soEsses is false the condition lets every lawsuit through, so the same call also
    // undoes the filter. The button's text names what the next click will do.
    desenhar((processo) => !soEsses || semCNJ(processo));
  });
  // Noun and verb change together: 1 gives "1 processo sem número CNJ válido não é conferido no
  // tribunal nem no DJEN."
  const frase =
    quantos === 1
      ? 'processo sem número CNJ válido não é conferido'
      : 'processos sem número CNJ válido não são conferidos';
  const faixa = el('div', undefined, 'faixa');
  faixa.append(el('span', `${quantos} ${frase} no tribunal nem no DJEN.`), alternar);
  return faixa;
}
