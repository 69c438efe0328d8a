/*
 * Builds the cards that show one lawsuit in detail. A result's items are first narrowed to the
 * instances worth showing, and each of these is then drawn with its notices, its fact sheet, its
 * parties and a foldable timeline; a plain card stands in where no detail has come. Publications
 * get a foldable list of their own, whose content is made in the callback handed to `recolhivel`.
 * That callback also tells the caller which texts were put on the page, through `aoMostrarTextos`.
 */
import { FONTE_MNI, type ItemPesquisa, type Movimentacao } from '../../../shared/research/pesquisa.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import { btn, card, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { dia, faixa, ficha, juntar } from '../textos.js';
import { linhaDoTempo } from './linha-do-tempo.js';
import type { OpcoesResultado, Recolhivel } from './pesquisa-resultado-ui.js';

/**
 * Two movements count as the same when the date and the first 200 characters of the name agree; a
 * difference further on in a long name goes unnoticed.
 */
const marcaDe = ({ data, nome }: Movimentacao): string => `${data}|${nome.slice(0, 200)}`;

/** The instances of a lawsuit. The bank's copy comes last, and goes where the sources show all of its movements. */
export function instanciasDe(itens: readonly ItemPesquisa[]): readonly ItemPesquisa[] {
  const instancias = itens.filter(({ tipo }) => tipo === 'processo');
  const lidas = instancias.filter(({ doBanco }) => !doBanco);
  const copia = instancias.find(({ doBanco }) => doBanco);
  // With no copy, or nothing but copies, there is nothing to compare and the instances stay in the
  // order they came.
  if (!copia || !lidas.length) return instancias;
  const movimentos = new Set(lidas.flatMap((lida) => lida.movimentos ?? []).map(marcaDe));
  // If the copy has A and B and the sources together have A, B and C, the copy goes; one movement
  // D of its own keeps it, as the last. An empty list of movements also lets it go, while a list
  // that is absent makes the test undefined and keeps it. Before it goes, its parties pass to the
  // instances that have none, in new objects, so the items handed in stay unchanged.
  if (!copia.movimentos?.every((movimento) => movimentos.has(marcaDe(movimento)))) return [...lidas, copia];
  // The statistics name nobody.
  return lidas.map((lida) => (lida.partes?.length ? lida : { ...lida, partes: copia.partes }));
}

/** One instance of a lawsuit as one source has it. */
export function cartaoDaInstancia(item: ItemPesquisa, recolhivel: Recolhivel, aberto: boolean): HTMLElement {
  const { movimentos = [], partes = [], doBanco, doArquivo } = item;
  // Either kind of copy changes the title and the label of the date: the same `consultadoEm` then
  // reads as the day of keeping, not of asking.
  const copia = doBanco || doArquivo;
  const cartao = card(juntar([item.titulo, copia && 'cópia guardada']));
  if (item.leituraResumo) {
    cartao.append(faixa('O tribunal só mostrou a última movimentação.'));
  }
  if (item.fonte === FONTE_MNI && !movimentos.length) {
    cartao.append(
      faixa('O tribunal não liberou as movimentações para este acesso. Em geral, só as recebe quem tem procuração.'),
    );
  }
  // `ficha` skips a row whose value has no text, so absent fields need no test here.
  cartao.append(
    ficha([
      ['Classe', item.classe],
      ['Juízo', item.orgao],
      ['Assuntos', item.assuntos?.join(', ')],
      ['Ajuizamento', dia(item.ajuizamento)],
      ['Sistema', juntar([item.sistema, item.formato])],
      [copia ? 'Guardado em' : 'Consultado em', momento(item.consultadoEm)],
      ['Data na fonte', dia(item.data)],
    ]),
  );
  if (partes.length) cartao.append(el('p', `Partes: ${partes.join('; ')}`, 'texto-livre'));
  if (movimentos.length) {
    cartao.append(recolhivel(`Movimentações (${movimentos.length})`, aberto, () => [linhaDoTempo(movimentos)]));
  }
  return cartao;
}

export function cartaoDoDetalheQueFalta(parcial: boolean): HTMLElement {
  const cartao = card('Capa e movimentações');
  // `parcial` tells a search still under way from one that ended without the detail.
  const texto = parcial
    ? 'Carregando…'
    : 'Não vieram nesta pesquisa. Se há um aviso do tribunal acima, confira no site dele.';
  cartao.append(el('p', texto, 'dica'));
  return cartao;
}

/** The length at which the source cuts its excerpts. */
const TRECHO = 700;

function comoArtigo(publicacao: ItemPesquisa, { abrirLink, abrirCadastrado }: OpcoesResultado): HTMLElement {
  const { numero = '', data, titulo, descricao, destinatarios, advogados, trecho = '', url = '' } = publicacao;
  const artigo = el('li');
  artigo.append(el('b', juntar([dia(data), titulo])), el('p', descricao, 'dica'));
  if (destinatarios?.length) artigo.append(el('p', `Destinatários: ${destinatarios.join('; ')}`));
  if (advogados?.length) artigo.append(el('p', `Advogados: ${advogados.join('; ')}`));
  // An excerpt of 700 characters or more gets the ellipsis, one of 699 doesn't. The length is the
  // only sign of a cut.
  if (trecho) artigo.append(el('p', trecho + (trecho.length >= TRECHO ? '…' : '')));
  const botoes = el('div', undefined, 'botoes');
  // Whoever has read a summons enters its deadline there.
  const abrirProcesso = abrirCadastrado?.(numero);
  // `abrirCadastrado` gives back the action for this number, or nothing, and then there is no
  // button.
  if (abrirProcesso) botoes.append(btn('Abrir processo', abrirProcesso));
  if (abrirLink && url.endsWith('/certidao')) botoes.append(btn('Abrir certidão oficial', () => abrirLink(url)));
  artigo.append(botoes);
  return artigo;
}

export function cartaoDePublicacoes(
  publicacoes: readonly ItemPesquisa[],
  recolhivel: Recolhivel,
  { aberto, so }: { aberto: boolean; so: boolean },
  opcoes: OpcoesResultado,
): HTMLElement {
  const cartao = card();
  const titulo = `Publicações no DJEN (${publicacoes.length})`;
  cartao.append(
    recolhivel(titulo, aberto, () => {
      const lista = el('ul', undefined, 'linhas publicacoes');
      // Swapped arguments put the latest date first, and `toSorted` leaves the caller's list as it
      // was.
      const novas = publicacoes.toSorted((a, b) => ordemDeTexto(b.data ?? '', a.data ?? ''));
      // A Map keeps the order of insertion, so the articles are appended as sorted while each
      // stays tied to its publication.
      const textos = new Map(novas.map((publicacao) => [publicacao, comoArtigo(publicacao, opcoes)]));
      lista.append(...textos.values());
      // A publication without a `chave` is shown like the others but can't be reported to the
      // caller.
      const comChave = [...textos].flatMap(([{ chave }, texto]) => (chave ? [[chave, texto] as const] : []));
      // Reported from within the callback, so the caller hears of the texts when they are built,
      // not when the card is.
      opcoes.aoMostrarTextos?.(new Map(comChave), so);
      return [lista];
    }),
  );
  return cartao;
}
