import { formatarCNJ } from '../../../shared/cnj.js';
import { formatar } from '../../../shared/identificadores.js';
import { identificar } from '../../../shared/research/classificacao.js';
import type { EstadoFonte, ProcessoConsolidado, ResumoConsulta } from '../../../shared/research/pesquisa.js';
import { btn, card, el, selectOptions, toolbarInput } from '../../base/elementos.js';
import { trocar } from '../../base/tabela.js';
import { contem, juntar } from '../textos.js';
import { alcance, semAchados } from './alcance.js';
import { linhaDoTempo } from './linha-do-tempo.js';
import { cartaoDaInstancia, cartaoDePublicacoes, cartaoDoDetalheQueFalta, instanciasDe } from './resultado-detalhes.js';
import { cartaoDaEmpresa } from './resultado-empresa.js';
import { criarCaixaDeFalhas } from './resultado-falhas.js';
import { cartaoDeProcessos } from './resultado-processos.js';

/** What the page that shows a result can do with it. An absent action takes its buttons away. */
export interface OpcoesResultado {
  aoAdicionar?(processos: readonly ProcessoConsolidado[]): unknown;
  aoAprofundar?(texto: string): unknown;
  abrirLink?(endereco: string): unknown;
  /** Whether its user came for the publications' texts. */
  paraLer?: boolean;
  /** Receives the publications' texts once they are drawn, by their keys, and whether one is all that there is. */
  aoMostrarTextos?(textos: ReadonlyMap<string, HTMLElement>, so: boolean): unknown;
  /** The way to the page of a lawsuit that the office has registered; nothing for any other. */
  abrirCadastrado?(numero: string): (() => unknown) | undefined;
  aoAcompanhar?(numero: string, processo: ProcessoConsolidado): unknown;
  aoAbrirTribunal?(numero: string, alvo?: ProcessoConsolidado | { sistema: string }): unknown;
  /** Reads a lawsuit at its court, with the user's help where the court asks for it. */
  aoResolverTribunal?(numero: string): unknown;
  /** Leads to where the user enters his own access to a court. */
  aoUsarAcesso?(tribunal: string): unknown;
  aoRefazerBusca?(busca: NonNullable<EstadoFonte['busca']>): unknown;
  /** What the user typed. */
  procurado?: string;
  /** The CPF that the user should compare the parties with. */
  cpfConferencia?: string;
  semConsultaManual?: boolean;
}

/** A section under its own title that remembers whether it was open. */
export type Recolhivel = (titulo: string, aberto: boolean, conteudo: () => readonly HTMLElement[]) => HTMLElement;

const TIPOS: Readonly<Record<string, string>> = {
  cnj: 'Número CNJ',
  oab: 'OAB',
  nome: 'Nome',
  cnpj: 'CNPJ',
  cpf: 'CPF',
};
const ESTADOS: Readonly<Record<string, string>> = {
  parcial: 'Concluída, mas falta algo',
  parcial_por_cobertura: 'Concluída',
  indisponivel: 'Não foi possível pesquisar agora',
  sem_fontes_compativeis: 'Nenhuma fonte aceita esta pesquisa',
};

function andamentoDe({ estado, parcial, status, fontes }: ResumoConsulta): string {
  if (estado === 'aguardando') return 'Na fila';
  if (parcial) return 'Em andamento';
  if (status === 'parcial_por_cobertura' && fontes.some((fonte) => fonte.parcial)) return ESTADOS.parcial!;
  return status ? (ESTADOS[status] ?? status) : 'Pesquisa não concluída';
}

/** The core doesn't repeat a person's name or document: the page knows what was typed. */
function alvoDe({ tipo, identificador }: ResumoConsulta, procurado = ''): string {
  if (tipo === 'nome') return procurado;
  if (tipo === 'cpf' || tipo === 'cnpj') return procurado && formatar(tipo, identificar(procurado).valor);
  return formatarCNJ(identificador ?? procurado);
}

/** What a result shows, piece by piece: a piece is drawn again only when what it is made of has changed. */
interface Pedaco {
  chave: string;
  /** Whether it is shown; always, unless said otherwise. */
  se?: unknown;
  dados: unknown;
  desenhar(): HTMLElement;
}

function criarQuadro(alvo: HTMLElement) {
  const selecionados = new Set<string>();
  const abertos = new Map<string, boolean>();
  const desenhados = new Map<string, { dados: string; elemento: HTMLElement }>();

  const cabecalho = el('p', undefined, 'resultado-titulo');
  const origem = el('div', undefined, 'resultado-falhas');
  const falhas = criarCaixaDeFalhas();
  const filtro = toolbarInput('Filtrar nos resultados (parte, tribunal, classe, texto)');
  const tribunal = el('select');
  const ferramentas = el('div', undefined, 'toolbar');
  const topo = el('div', undefined, 'resultado-topo');
  const corpo = el('div', undefined, 'area');
  let resumo: ResumoConsulta;
  let opcoes: OpcoesResultado;

  tribunal.setAttribute('aria-label', 'Filtrar tribunal');
  ferramentas.append(filtro, tribunal);
  filtro.addEventListener('input', () => desenhar(true));
  tribunal.addEventListener('change', () => desenhar(true));
  topo.append(cabecalho, origem, falhas.caixa, ferramentas);
  alvo.replaceChildren(topo, corpo);

  /** Rows stay where they are while more arrives and while somebody is at them; then the newest goes first again. */
  let lugares = new Map<string, number>();
  function semSaltos({ parcial, processos }: ResumoConsulta): readonly ProcessoConsolidado[] {
    const emUso = desenhados.get('processos')?.elemento.matches(':hover, :focus-within');
    const lugarDe = ({ numero }: ProcessoConsolidado) => lugares.get(numero) ?? lugares.size;
    const naOrdem = parcial || emUso ? processos.toSorted((a, b) => lugarDe(a) - lugarDe(b)) : processos;
    lugares = new Map(naOrdem.map(({ numero }, lugar) => [numero, lugar]));
    return naOrdem;
  }

  function recolhivel(titulo: string, aberto: boolean, conteudo: () => readonly HTMLElement[]): HTMLElement {
    const secao = el('details', undefined, 'recolhivel');
    // The counts in a title change while results arrive.
    const chave = titulo.replace(/\d+/g, '');
    const preencher = () => {
      if (secao.open && secao.childElementCount === 1) secao.append(...conteudo());
    };
    secao.append(el('summary', titulo));
    secao.open = abertos.get(chave) ?? aberto;
    preencher();
    secao.addEventListener('toggle', () => {
      abertos.set(chave, secao.open);
      preencher();
    });
    return secao;
  }

  function pedacos(): Pedaco[] {
    const { processos, itens, cadastro, tipo, parcial, fontes, consultasManuais } = resumo;
    // A source may call the court otherwise, as a lawyer's own access does.
    const siglas = new Map(processos.map(({ numero, tribunal: sigla }) => [numero, sigla]));
    const doTribunal = ({ numero = '', tribunal: sigla }: { numero?: string; tribunal?: string }) =>
      !tribunal.value || (siglas.get(numero) || sigla) === tribunal.value;
    const visiveis = <T extends { numero?: string; tribunal?: string }>(lista: readonly T[]) =>
      lista.filter((um) => doTribunal(um) && contem(um, filtro.value));
    const achados = visiveis(processos);
    const publicadas = itens.filter((item) => item.tipo === 'publicacao');
    const publicacoes = visiveis(publicadas);
    const soUma = !parcial && publicadas.length === 1 && Boolean(publicadas[0]!.trecho);
    const paraLer = opcoes.paraLer || tipo === 'cnj';
    const instancias = tipo === 'cnj' ? visiveis(instanciasDe(itens)) : [];
    const oficiais = instancias.filter(({ oficial }) => oficial);
    const naOrdem = [...oficiais, ...instancias.filter(({ oficial }) => !oficial)];
    const so = naOrdem.length === 1;
    const manuais = opcoes.semConsultaManual === false && opcoes.abrirLink ? consultasManuais : [];
    const semNenhum = achados.length ? null : [processos.length > 0, semAchados(resumo)];

    const todos: readonly Pedaco[] = [
      { chave: 'empresa', se: cadastro, dados: cadastro, desenhar: () => cartaoDaEmpresa(cadastro!, opcoes) },
      {
        chave: 'processos',
        dados: [achados, semNenhum, achados.map(({ numero }) => Boolean(opcoes.abrirCadastrado?.(numero)))],
        desenhar: () => cartaoDeProcessos(resumo, achados, selecionados, opcoes),
      },
      ...naOrdem.map((item) => ({
        // Whichever comes later takes no other's place, nor what is being typed there.
        chave: `instancia ${item.fonte} ${item.instancia}`,
        dados: item,
        desenhar: () => cartaoDaInstancia(item, recolhivel, so),
      })),
      {
        chave: 'falta',
        se: tipo === 'cnj' && achados.length && !naOrdem.length,
        dados: parcial,
        desenhar: () => cartaoDoDetalheQueFalta(parcial),
      },
      {
        chave: 'publicacoes',
        se: publicacoes.length,
        dados: [publicacoes, soUma],
        desenhar: () => cartaoDePublicacoes(publicacoes, recolhivel, { aberto: paraLer, so: soUma }, opcoes),
      },
      { chave: 'fontes', se: fontes.length, dados: fontes, desenhar: () => cartaoDasFontes(fontes, recolhivel) },
      {
        chave: 'manuais',
        se: manuais.length,
        dados: manuais,
        desenhar: () => cartaoDeConsultasManuais(manuais, opcoes),
      },
    ];
    return todos.filter(({ se = true }) => se);
  }

  /** Changes only what has changed, so that nothing moves under the pointer and what is being typed stays. */
  function desenhar(outraProcura = false): void {
    const atuais = pedacos().map(({ chave, dados: entrada, desenhar: desenharPedaco }) => {
      const dados = JSON.stringify(entrada);
      const antigo = desenhados.get(chave);
      if (antigo?.dados === dados) return antigo.elemento;
      const elemento = desenharPedaco();
      if (antigo) trocar(antigo.elemento, elemento, outraProcura);
      desenhados.set(chave, { dados, elemento });
      return elemento;
    });
    for (const antigo of [...corpo.children]) if (!atuais.includes(antigo as HTMLElement)) antigo.remove();
    for (const [indice, elemento] of atuais.entries()) {
      if (corpo.children[indice] !== elemento) corpo.insertBefore(elemento, corpo.children[indice] ?? null);
    }
  }

  return {
    mostrar(novo: ResumoConsulta, novas: OpcoesResultado): void {
      resumo = { ...novo, processos: semSaltos(novo) };
      opcoes = novas;
      const { tipo, processos, itens, fontes } = resumo;
      const titulo = [tipo ? (TIPOS[tipo] ?? tipo) : 'Pesquisa', alvoDe(resumo, opcoes.procurado)];
      cabecalho.replaceChildren(el('b', juntar(titulo, ': ')), el('span', andamentoDe(resumo), 'dica'));
      origem.replaceChildren(...alcance(resumo));
      falhas.mostrar(fontes, opcoes);
      const escolhido = tribunal.value;
      const siglas = [...new Set(processos.map((processo) => processo.tribunal).filter(Boolean))].sort();
      tribunal.replaceChildren();
      selectOptions(tribunal, [['', 'Todos os tribunais'], ...siglas.map((sigla) => [sigla, sigla] as const)]);
      tribunal.value = siglas.includes(escolhido) ? escolhido : '';
      ferramentas.hidden = !processos.length && !itens.length;
      desenhar();
    },
  };
}

function cartaoDasFontes(fontes: readonly EstadoFonte[], recolhivel: Recolhivel): HTMLElement {
  const cartao = card();
  cartao.append(
    recolhivel(`O que cada fonte respondeu (${fontes.length})`, false, () => {
      const lista = el('ul', undefined, 'linhas');
      for (const { nome, estado, detalhe } of fontes) {
        const linha = el('li');
        linha.append(el('b', nome), el('p', juntar([estado, detalhe], ': '), 'dica'));
        lista.append(linha);
      }
      return [lista];
    }),
  );
  return cartao;
}

function cartaoDeConsultasManuais(
  consultas: ResumoConsulta['consultasManuais'],
  { abrirLink }: OpcoesResultado,
): HTMLElement {
  const cartao = card('No site do tribunal');
  const botoes = el('div', undefined, 'botoes');
  botoes.append(...consultas.map(({ tribunal, url }) => btn(`Abrir ${tribunal}`, () => abrirLink?.(url), '')));
  const texto = 'As fontes não acharam o processo. Confira no site do tribunal.';
  cartao.append(el('p', texto, 'dica'), botoes);
  return cartao;
}

const quadros = new WeakMap<HTMLElement, ReturnType<typeof criarQuadro>>();

/** Draws the present state of a search; called again with the same target whenever that state changes. */
export function renderizar(alvo: HTMLElement, resumo: ResumoConsulta, opcoes: OpcoesResultado = {}): void {
  const quadro = quadros.get(alvo) ?? criarQuadro(alvo);
  quadros.set(alvo, quadro);
  quadro.mostrar(resumo, opcoes);
}

export const VestorinResultadoPesquisa = Object.freeze({ renderizar, linhaDoTempo });
Object.assign(window, { VestorinResultadoPesquisa });
