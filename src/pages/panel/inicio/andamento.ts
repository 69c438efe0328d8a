/*
 * Draws the dashboard's card on what moved in the office's lawsuits and keeps it up to date.
 * `cartaoDeAndamento` takes a reading from `lerAndamento`, hands it to its caller, compares it
 * with the one before and has the sections built from it. Each section function turns a reading
 * into a list of elements, empty where it has nothing to say, so that the card is simply their
 * lists in order. The reading before is the only state kept between rounds. Timer and listener
 * last until the `saida` signal is aborted.
 */
import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import { cadastradoHaPouco } from '../../../shared/consultation/conferencia.js';
import type { AcompanhamentoDjen } from '../../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../../shared/datas.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { fmtDate, plural, rotulo, situacaoCNJ } from '../../base/formatos.js';
import { redesenhar, redesenharJa } from '../../base/listas-em-uso.js';
import { tentar, toast } from '../../base/mensagens.js';
import {
  publicadosAntes,
  quadroDaConferencia,
  SEM_LEITURA,
  semNovidades,
} from '../../research/monitorados/conferencia.js';
import { marcarVistos } from '../../research/monitorados/novidades-vistas.js';
import { faixa, juntar } from '../../research/textos.js';
import { processoDoNumero } from '../consultas.js';
import { estado } from '../estado.js';
import { navegar } from '../navegacao.js';
import { type Andamento, chegou, lerAndamento } from './andamento-lido.js';
import { listaDeItens } from './lista-de-itens.js';

const PARA_CONFERIR = 5;
const ENTRE_LEITURAS_MS = 60_000;

/**
 * How many news there are, with what can be done about them; else up to when there are none, unless something was there
 * before.
 */
function resumoDe(
  { banco, comNovas, naoLidos, pendentes, conferencia }: Andamento,
  haviaAntes: boolean,
  aoVer: () => unknown,
): HTMLElement[] {
  // Failures become banners of their own above the summary line, so one source that can't be read
  // doesn't hide the figures of another.
  const falhas: string[] = [];
  const partes: unknown[] = [];
  const botoes: HTMLElement[] = [];
  if (banco instanceof Error) falhas.push(`Os processos monitorados não puderam ser lidos: ${banco.message}`);
  else {
    const { novidades, precisamDoAdvogado } = banco;
    const quantas = plural(novidades, 'movimentação nova', 'movimentações novas');
    partes.push(
      novidades && quantas,
      precisamDoAdvogado &&
        `${plural(precisamDoAdvogado, 'processo precisa', 'processos precisam')} de você no tribunal`,
    );
    // The list is fixed at this reading: marking and undoing deal with the same lawsuits, even if
    // another reading comes in between.
    const vistas = comNovas instanceof Error ? [] : comNovas;
    const desfazer = btn('Desfazer', () => tentar(() => marcarVistos(vistas, false).then(aoVer)));
    const marcar = () =>
      tentar(async () => {
        const pergunta = `Marcar ${quantas} como ${novidades > 1 ? 'vistas' : 'vista'}?`;
        if (!(await confirmar(pergunta, 'Marcar'))) return;
        await marcarVistos(vistas);
        toast(`${quantas} fora da lista.`, false, desfazer);
        // Reads everything again and redraws at once, so the count that was just marked doesn't
        // stay on the card until the next round.
        await aoVer();
      });
    if (novidades) botoes.push(btn('Marcar como vistas', marcar));
  }
  if (naoLidos instanceof Error) falhas.push(`As novidades não puderam ser lidas: ${naoLidos.message}`);
  else if (naoLidos) {
    partes.push(plural(naoLidos, 'novidade não lida', 'novidades não lidas'));
    // Put in front, so that reading the news is offered before marking them as seen.
    botoes.unshift(btn('Ver novidades', () => navegar('pesquisas')));
  }
  partes.push(pendentes.length && `${pendentes.length} para conferir`);
  // That there is nothing new is said only if no reading failed and no earlier publication is
  // about to be told below. In those cases the text stays empty and the line is left out.
  const texto = juntar(partes) || (falhas.length || haviaAntes ? '' : semNovidades(conferencia));
  const linha = el('p', undefined, 'resumo');
  linha.append(el('span', texto), ...botoes);
  return [...falhas.map((falha) => faixa(falha)), ...(texto ? [linha] : [])];
}

/**
 * Returns the handler rather than running it: the search module is loaded only on the click.
 */
const lerNoDjen = (valor: string) => () =>
  import('../../research/busca/pesquisas-simples.js').then((modulo) => modulo.prepararPesquisa(valor, true));

/**
 * What the gazette had already when a lawsuit or a registration was entered makes no alert: who has just come here, often
 * because of a summons, is told where it is.
 */
function jaPublicado({ alvos, publicadosAntes: processos }: Andamento): HTMLElement[] {
  // With a single lawsuit the button leads straight to the text of its publication; with two or
  // more it leads to the page of publications, as one number wouldn't cover them.
  const [primeiro] = processos;
  const verTodos = processos.length > 1 && btn('Publicações judiciais', () => navegar('publicacoes'));
  const recentes = alvos instanceof Error ? [] : alvos.filter(comPublicacoesDeAntes);
  return [
    ...(primeiro
      ? [[publicadosAntes(processos), verTodos || btn('Ler o teor', lerNoDjen(primeiro.numero))] as const]
      : []),
    ...recentes.map(
      ({ valor, cobertura }) => [`OAB ${valor} no ${cobertura}`, btn('Ler o teor', lerNoDjen(valor))] as const,
    ),
  ].map(([texto, botao]) => {
    const linha = el('p', undefined, 'resumo');
    linha.append(el('span', texto), botao);
    return linha;
  });
}

/**
 * Only a lawyer's registration entered a short while ago, whose last search found something, is
 * worth this line. Once it is no longer recent, the line goes away by itself.
 */
const comPublicacoesDeAntes = ({ tipo, criadoEm, ultimoResultado }: AcompanhamentoDjen): boolean =>
  tipo === 'oab' && ultimoResultado > 0 && cadastradoHaPouco(criadoEm);

function seguidos({ banco, recentes }: Andamento): HTMLElement[] {
  if (recentes instanceof Error) return [];
  if (!recentes.length) {
    if (!estado.dados.processos.length) return [];
    // An empty list has two reasons: there are valid CNJ numbers but nothing has been read for
    // them yet, or no lawsuit has a number that could be followed.
    const algum = estado.dados.processos.some(({ numero }) => situacaoCNJ(numero) === 'ok');
    return [vazio(algum ? `${SEM_LEITURA}.` : 'Nenhum processo com número CNJ para monitorar.')];
  }
  // While not one lawsuit has a known act, the dates are left out altogether instead of being
  // passed on empty.
  const algumLido = recentes.some(({ ultimo }) => ultimo);
  const itens = recentes.map(({ numero, numeroFormatado, tribunal, clientes, ultimo, novas }) => {
    const daCasa = processoDoNumero(numero);
    const nome = daCasa?.cliente ?? clientes[0]?.nome;
    const interno = daCasa && rotulo(daCasa);
    // Without an act the title is the client's name, or the number if there is no name. The number
    // is thus a detail only beside a name, or it would stand there twice.
    const detalhes = ultimo
      ? [interno, nome, numeroFormatado, tribunal]
      : [interno, nome && numeroFormatado, SEM_LEITURA];
    return {
      data: algumLido ? fmtDate(ultimo?.data) : undefined,
      titulo: ultimo?.nome || nome || numeroFormatado,
      detalhe: detalhes.filter(Boolean).join(' · '),
      selo: novas ? plural(novas, 'nova', 'novas') : '',
      abrir: () =>
        import('../../research/monitorados/processos-monitorados.js').then((modulo) =>
          modulo.irParaProcessoMonitorado(numero),
        ),
    };
  });
  const total = banco instanceof Error ? 0 : banco.total;
  const caminhos = el('div', undefined, 'caminhos');
  caminhos.append(
    btn(`Ver todos (${total.toLocaleString('pt-BR')})`, () => navegar('pesquisas')),
    btn('Publicações judiciais', () => navegar('publicacoes')),
  );
  return [listaDeItens(itens), caminhos];
}

function paraConferir({ central, pendentes }: Andamento): HTMLElement[] {
  if (central instanceof Error) return [faixa(`O que há para conferir não pôde ser lido: ${central.message}`)];
  if (!pendentes.length) return [];
  const nomes = new Map(estado.dados.processos.map((processo) => [processo.id, processo]));
  const abrir = (evento: EventoMonitoramento) => () =>
    import('../../research/publicacoes/novidade.js').then(({ abrirDetalhesNovidade }) => abrirDetalhesNovidade(evento));
  const itens = pendentes.slice(0, PARA_CONFERIR).map((evento) => {
    // `lerAndamento` keeps only pending events whose lawsuit is in `estado.dados.processos`, the
    // list this map is built from. The assertion leans on that filter.
    const processo = nomes.get(evento.processoId)!;
    return {
      data: fmtDate(evento.data || diaDoCarimbo(evento.criadoEm)),
      titulo: evento.titulo,
      detalhe: `${rotulo(processo)} · ${processo.cliente}`,
      abrir: abrir(evento),
    };
  });
  const todas = btn(`Ver todas (${pendentes.length})`, () => navegar('publicacoes'));
  // With 8 pending, 5 are listed and the button says 8; with 5 or fewer there is no button. The
  // last heading belongs to the list that `seguidos` adds, so that section must come right after
  // this one.
  return [
    el('h3', 'Para conferir'),
    listaDeItens(itens),
    ...(pendentes.length > itens.length ? [todas] : []),
    el('h3', 'Últimas movimentações'),
  ];
}

/** The pilot monitor of official sources is quiet unless it fails. */
function falhasOficiais({ oficial }: Andamento): HTMLElement[] {
  // A failure counts only for a target that is still active; one that was switched off may keep
  // its last failure without a warning here.
  if (oficial instanceof Error || !oficial.alvos.some(({ ativo, ultimaFalha }) => ativo && ultimaFalha)) return [];
  return [faixa('Há tribunais que não responderam: pode haver movimentações que não estão aqui.')];
}

/**
 * `children` is a live collection, which shrinks as its elements move into the card. Copying it
 * first keeps both lists whole.
 */
const separar = ({ children }: HTMLElement): [avisos: Element[], notas: Element[]] => {
  const linhas = [...children];
  return [linhas.filter((linha) => linha.matches('.faixa')), linhas.filter((linha) => !linha.matches('.faixa'))];
};

/**
 * What moved in the lawsuits of the office. It is read again every minute, but never changes under somebody's pointer or
 * keyboard. `aoLer` gets every reading.
 */
export function cartaoDeAndamento(saida: AbortSignal, aoLer: (lido: Andamento) => void): HTMLElement {
  const cartao = card('Andamento dos processos');
  const corpo = el('div', undefined, 'area');
  corpo.append(vazio('Carregando…'));
  cartao.append(corpo);
  cartao.dataset.lista = '';
  let antes: Andamento | undefined;
  // `sempre` is for what the user did on the card himself: it redraws at once and announces
  // nothing. The timer passes no argument and so leaves it false.
  async function atualizar(sempre = false): Promise<void> {
    const lido = await lerAndamento();
    // The page may have been left during the reading; neither the caller nor the card should hear
    // of it then.
    if (saida.aborted) return;
    aoLer(lido);
    // Whoever takes back a mark has got no news.
    const novidade = antes && !sempre && chegou(antes, lido);
    // Must be worked out, like `novidade`, before `antes` is replaced: afterwards the first
    // reading would look like a later one, and each would be compared with itself.
    const ja = sempre || !antes;
    antes = lido;
    if (novidade) toast(`${novidade}.`);
    // Who is silent comes before what was found, how far the round has come after it.
    const [avisos, notas] = separar(quadroDaConferencia(lido.conferencia));
    const deAntes = jaPublicado(lido);
    const partes = [
      ...resumoDe(lido, deAntes.length > 0, () => atualizar(true)),
      ...deAntes,
      ...avisos,
      ...paraConferir(lido),
      ...seguidos(lido),
      ...falhasOficiais(lido),
    ];
    const trocar = () => {
      corpo.replaceChildren(...partes, ...notas);
      // Judged after the exchange: a card left without any section disappears, and shows again
      // when a later reading fills it.
      cartao.hidden = !corpo.childElementCount;
    };
    // When the sources were last asked is no news.
    const novidades = partes.map(({ textContent }) => textContent);
    // The first reading replaces the loading text without waiting, as does a redraw the user asked
    // for. Readings that come by themselves take the other way.
    (ja ? redesenharJa : redesenhar)(cartao, trocar, novidades);
  }
  const relogio = setInterval(atualizar, ENTRE_LEITURAS_MS);
  // Wrapped in a function because the listener is given the event, which would arrive as a truthy
  // `sempre` and silence the notice of news.
  window.addEventListener('vestorin:acompanhamento-atualizar', () => atualizar(), { signal: saida });
  saida.addEventListener('abort', () => clearInterval(relogio));
  // Not awaited: the card is returned with its loading text and fills itself once the reading is
  // there.
  atualizar();
  return cartao;
}
