/*
 * Turns one request into one result. The value is classified first, and a board opened for it then
 * collects the findings and the status lines of the sources. The first sources run at the same
 * time and are waited for through one growing list; confirming and detailing follow once that list
 * has ended, since they work on lawsuits already found. Notes about limits come after that, and
 * the result is put together from the board.
 */
import { agoraIso } from '../../shared/datas.js';
import { classificar, identificar } from '../../shared/research/classificacao.js';
import type {
  EstadoFonte,
  IdentificadorClassificado,
  ItemPesquisa,
  PedidoPesquisa,
  ResultadoPesquisa,
  TipoDeConsulta,
} from '../../shared/research/pesquisa.js';
import { consultarLegislacao } from '../fontes/legislacao.js';
import { agrupar, consolidarProcessos, limitar } from './achados.js';
import { consultasManuais } from './consulta-manual.js';
import { confirmarNosTribunais } from './descoberta.js';
import { detalharEncontrados } from './enriquecimento.js';
import { type OpcoesPesquisa, PADRAO } from './opcoes.js';
import { iniciarFontes, type Pesquisa } from './primeira-onda.js';
import { abrirQuadro, type Quadro } from './quadro.js';

const COBERTURA = 'Processos sigilosos ou muito recentes podem não aparecer.';

/**
 * Counted after duplicates and malformed names are gone, so these take no place: ['tjsp', 'TJSP',
 * '?', 'tjrj'] leaves TJSP and TJRJ.
 */
const MAX_TRIBUNAIS_ESCOLHIDOS = 5;

/** The chosen courts as searches know them. */
export const limparTribunais = (siglas: unknown): string[] =>
  [...new Set((Array.isArray(siglas) ? siglas : []).map((sigla) => String(sigla).toUpperCase()))]
    .filter((sigla) => /^[A-Z\d-]{2,10}$/.test(sigla))
    .slice(0, MAX_TRIBUNAIS_ESCOLHIDOS);

/** Finds out what the user typed, unless its kind was chosen. */
export const classificarPedido = ({ tipo = 'auto', valor }: PedidoPesquisa): IdentificadorClassificado =>
  tipo === 'auto' ? identificar(valor) : classificar(tipo, valor);

/** No state claims that everything was found: even when every source answered, the sources don't cover everything. */
function statusDe(fontes: readonly EstadoFonte[]): ResultadoPesquisa['status'] {
  const alguma = (estado: EstadoFonte['estado']) => fontes.some((fonte) => fonte.estado === estado);
  // One source that answered beside one that failed gives 'parcial'. Other states, such as 'não
  // habilitada' or 'sem fonte pública', count for neither side, so a search with only those ends
  // as 'sem_fontes_compativeis'.
  if (alguma('consultada')) return alguma('falha') ? 'parcial' : 'parcial_por_cobertura';
  return alguma('falha') ? 'indisponivel' : 'sem_fontes_compativeis';
}

function avisarDosLimites(quadro: Quadro, tipo: TipoDeConsulta): void {
  if (tipo === 'cpf') {
    quadro.anotar(
      'Pesquisa nacional por CPF',
      'sem fonte pública',
      'Nenhuma fonte do país inteiro pesquisa por CPF: escolha os tribunais.',
    );
  }
  // A CPF gets this note as well as the one above; a lawsuit number gets neither.
  if (tipo === 'nome' || tipo === 'cnpj' || tipo === 'cpf') {
    quadro.anotar(
      'Portais dos tribunais (e-SAJ, PJe, eproc)',
      'não integrada',
      'Só os tribunais escolhidos são pesquisados por nome, CPF ou CNPJ.',
    );
  }
}

function avisarDoCorte(quadro: Quadro, todos: readonly ItemPesquisa[], mostrados: readonly ItemPesquisa[]): void {
  const publicacoes = (itens: readonly ItemPesquisa[]) => itens.filter(({ tipo }) => tipo === 'publicacao').length;
  const [lidos, total] = [publicacoes(mostrados), publicacoes(todos)];
  const detalhe = `${lidos} de ${total} publicações recebidas são mostradas; nenhum processo ficou de fora.`;
  quadro.anotar('Publicações deste resultado', 'parcial', detalhe, { parcial: { de: 'publicações', lidos, total } });
}

/**
 * Asks every source that can answer, all at once, then confirms and details the lawsuits that were found. A source that
 * fails becomes a line of the result, never a failure of the search.
 */
export async function pesquisar(pedido: PedidoPesquisa, hooks: OpcoesPesquisa = {}): Promise<ResultadoPesquisa> {
  // Failures inside a source become lines, but there is no board yet: a missing value rejects the
  // whole search. An empty string passes.
  if (typeof pedido?.valor !== 'string') throw new Error('Informe o que pesquisar.');
  const inicio = performance.now();
  const consulta = classificarPedido(pedido);
  const { tipo } = consulta;
  const opcoes = { ...PADRAO, ...hooks };
  const quadro = abrirQuadro(consulta, opcoes.aoProgredir);
  const correndo: Promise<void>[] = [];
  const pesquisa: Pesquisa = {
    consulta,
    pedido,
    opcoes,
    quadro,
    // A failing task doesn't reject the pushed promise, as executar turns the failure into a line.
    // A CNPJ record that starts a gazette search pushes it before its own promise settles, so the
    // loop below still reaches it.
    iniciar: (nome, tarefa, dados) => void correndo.push(quadro.executar(nome, tarefa, dados)),
  };

  correndo.push(iniciarFontes(pesquisa, limparTribunais(pedido.tribunais)));
  // A running source may start others: the list grows while it is waited for.
  for (const fonte of correndo) await fonte;
  // Leaving aprofundar out means yes; only an explicit false turns this off. The loop has ended,
  // so whatever these two steps run must be covered by their own promises.
  if (pedido.aprofundar !== false && tipo !== 'cnj') {
    await Promise.all([confirmarNosTribunais(pesquisa), detalharEncontrados(pesquisa)]);
  }
  if (tipo === 'legislacao') {
    await quadro.executar('Câmara dos Deputados — proposições', () => consultarLegislacao(consulta));
  }
  avisarDosLimites(quadro, tipo);

  const todos = agrupar(quadro.achados());
  // Only the shown items are cut: the lawsuits below are consolidated from the full list.
  const itens = limitar(todos);
  const processos = consolidarProcessos(todos);
  if (itens.length < todos.length) avisarDoCorte(quadro, todos, itens);
  const fontes = quadro.linhas();
  return {
    tipo,
    identificador: consulta.exibicao,
    consultadoEm: agoraIso(),
    duracaoMs: Math.round(performance.now() - inicio),
    status: statusDe(fontes),
    fontes,
    itens,
    processos,
    cadastro: quadro.cadastro,
    consultasManuais: tipo === 'cnj' && !processos.length ? consultasManuais(consulta.valor) : [],
    cobertura: COBERTURA,
  };
}
