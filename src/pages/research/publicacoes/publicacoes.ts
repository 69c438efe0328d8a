/*
 * Keeps a table of the office's lawsuits, ordered by what waits for somebody, and reads it again
 * by a clock while the page is open. Court records, events and gazette alerts are read into three
 * maps, and `publicacoesDe` joins them for one lawsuit; cells, filters, order and history all
 * start from that joined view. Each drawing also renews the notices above the table. To leave its
 * user undisturbed, the page remembers what was last shown and in which order, and a reading by
 * the clock draws again only where that matters. The abort signal ends the clock and keeps late
 * answers from drawing.
 */
import type { EventoMonitoramento } from '../../../shared/consultation/central-de-monitoramento.js';
import {
  type Conferencia,
  publicadoHaPouco,
  respondeuNaVez,
  respondidoEm,
} from '../../../shared/consultation/conferencia.js';
import { type AlertaDjen, doDiario } from '../../../shared/consultation/monitoramento.js';
import { agrupar } from '../../../shared/listas.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import type { Processo } from '../../../shared/store/processos.js';
import { ordemDeTexto, somenteDigitos } from '../../../shared/texto.js';
import { criarBusca } from '../../base/busca.js';
import { btn, card, comDetalhe, el, selectOptions, toolbarInput, vazio } from '../../base/elementos.js';
import { plural, rotulo } from '../../base/formatos.js';
import { redesenhar } from '../../base/listas-em-uso.js';
import { emPalavras, tentar, toast } from '../../base/mensagens.js';
import { acts, addTD, clicavel, irAoRegistro, tab, trocar } from '../../base/tabela.js';
import { aoVirarODia } from '../../base/virada-do-dia.js';
import { estado } from '../../panel/estado.js';
import { navegar } from '../../panel/navegacao.js';
import { lerAlertas } from '../monitorados/alertas.js';
import {
  caladas,
  celulaConferido,
  lerConferencia,
  quadroDaConferencia,
  SEM_LEITURA,
} from '../monitorados/conferencia.js';
import { dia, faixa, juntar } from '../textos.js';
import { atosDe, noDiario } from './atos.js';
import { historicoDoProcesso, type Publicacoes } from './publicacoes-historico.js';

/**
 * The pause between two readings while the page stays open.
 */
const ENTRE_LEITURAS_MS = 60_000;

const COLUNAS = ['Processo', 'Juízo', 'Última novidade', 'Situação', 'Conferido', 'Ações'];

/**
 * Events wait while they are pending, alerts while they are unread. The result has the shape that
 * `atosDe` takes, so the same selection serves both the count and the order of the rows.
 */
const porTratar = ({ eventos, alertas }: Publicacoes) => ({
  eventos: eventos.filter(({ estado: atual }) => atual === 'pendente'),
  alertas: alertas.filter(({ lido }) => !lido),
});
const naoTratadas = (publicacoes: Publicacoes): number => Object.values(porTratar(publicacoes)).flat().length;

/**
 * By what the rows are ordered: the day of the newest one that nobody has treated, and behind these that of what was
 * published lately. What had been there before a lawsuit was registered waits nowhere, and its deadline may run.
 */
function lugarDe(publicacoes: Publicacoes): string {
  // The bank is left out on purpose: a movement at the court waits for nobody, so it mustn't lift
  // a row.
  const espera = atosDe(undefined, porTratar(publicacoes))[0]?.data;
  const { ultimaPublicacao = '' } = publicacoes.noBanco ?? {};
  // The leading digit outranks any date. In descending order "2 2027-01-05" comes before "1
  // 2027-01-12", and both come before the empty text of the remaining lawsuits.
  return espera ? `2 ${espera}` : publicadoHaPouco(ultimaPublicacao) ? `1 ${ultimaPublicacao}` : '';
}

/**
 * The keys are labels and values of the select alike. The last filter also asks the bank, since
 * publications from before the lawsuit was followed have neither event nor alert.
 */
const FILTROS: Readonly<Record<string, (publicacoes: Publicacoes) => boolean>> = {
  'Todos os processos': () => true,
  'Com publicação não tratada': (publicacoes) => naoTratadas(publicacoes) > 0,
  'Com publicações lidas': ({ eventos, alertas }) =>
    eventos.some(({ estado: atual }) => atual === 'revisado' || atual === 'tarefa-criada') ||
    alertas.some(({ lido }) => lido),
  'Sem publicações registradas': ({ eventos, alertas, noBanco }) =>
    !eventos.length && !alertas.length && !noBanco?.publicacoes,
};

/**
 * Empty without a full number of twenty digits, which callers test as false.
 */
const numeroDe = ({ numero }: Processo): string => {
  const digitos = somenteDigitos(numero);
  return digitos.length === 20 ? digitos : '';
};

function ultimaDe(processo: Processo, { noBanco, ...contado }: Publicacoes): string | HTMLElement {
  const [ultimo] = atosDe(noBanco, contado);
  if (ultimo) return comDetalhe(ultimo.nome, juntar([dia(ultimo.data), ultimo.de === 'tribunal' && 'tribunal']));
  // A dash means that there is nothing to tell: no number to ask by, or a gazette that has
  // answered. Otherwise the cell says that no reading has taken place, so silence isn't taken for
  // no news.
  return !numeroDe(processo) || respondidoEm(noBanco?.diarioEm) ? '—' : SEM_LEITURA;
}

function situacaoDe(publicacoes: Publicacoes): string | HTMLElement {
  const { eventos, alertas, noBanco } = publicacoes;
  const pendentes = naoTratadas(publicacoes);
  // Comes first, so that no situation told by the court can hide work that is waiting.
  if (pendentes) return el('span', plural(pendentes, 'não tratada', 'não tratadas'), 'selo aviso');
  // Below the count of pending ones, so every alert that is left here has been read.
  const lida = alertas.length > 0 && 'Publicação lida';
  if (noBanco?.situacao) return comDetalhe(noBanco.situacao.rotulo, lida || '');
  if (eventos.length || lida) return lida || 'Nada a tratar';
  // "Nothing new" needs an answer from the gazette in its turn and no publication on record;
  // otherwise a dash leaves it open.
  return respondeuNaVez(noBanco?.diarioEm) && !noBanco?.publicacoes ? 'Sem novidades' : '—';
}

function contarBusca(
  { novidades, publicacoes }: { novidades: number; publicacoes: number },
  antes: ProcessoDoBanco | undefined,
  depois: ProcessoDoBanco | undefined,
): void {
  const silencio = caladas(antes, depois);
  // What the first answer brings isn't new, nor is it nothing.
  const jaHavia = !antes?.diarioEm && depois ? noDiario(depois).slice(0, -1) : '';
  // Two publications and one movement are joined by " e " into one phrase. If both counts are zero
  // it is empty, and the next choice below applies.
  const novas = juntar(
    [
      publicacoes && plural(publicacoes, 'publicação nova', 'publicações novas'),
      novidades && plural(novidades, 'movimentação nova', 'movimentações novas'),
    ],
    ' e ',
  );
  const achado =
    novas || jaHavia || (silencio ? 'Nada novo nas outras fontes' : 'Nenhuma publicação ou movimentação nova');
  // A source that stayed silent is added to the message and sets the second argument, so that
  // "nothing new" is never said as if all had answered.
  toast(silencio ? `${achado}, mas ${silencio}.` : `${achado}.`, Boolean(silencio));
}

/** For every lawsuit of the office, what is newest about it; behind each, its history with the publications to treat. */
export async function renderPublicacoes(area: HTMLElement, saida: AbortSignal): Promise<void> {
  const { processos } = estado.dados;
  const numeros = processos.map(numeroDe).filter(Boolean);
  let noBanco = new Map<string, ProcessoDoBanco>();
  let eventos = new Map<string, EventoMonitoramento[]>();
  let alertas = new Map<string, AlertaDjen[]>();
  // Starts as an error, so a drawing before the first reading has a state to show and doesn't pass
  // for a successful check.
  let conferencia: Conferencia | Error = new Error('Ainda não lido');
  /** What the table lacks: without a word, a lawsuit would seem to have no news. */
  let falhas: readonly string[] = [];
  /** Numbers that are being looked up at this moment. */
  const emBusca = new Set<string>();

  const busca = toolbarInput('Pesquisar número, cliente, juízo ou tribunal…');
  const filtro = selectOptions(
    el('select'),
    Object.keys(FILTROS).map((nome) => [nome, nome]),
  );
  filtro.setAttribute('aria-label', 'Publicações');
  const quadro = card('Processos do escritório', busca, filtro);
  // Has its own place above the table, so the notices can be renewed without touching the rows.
  const avisos = el('div');
  let conteudo = vazio('Carregando…');
  quadro.append(avisos, conteudo);
  area.append(quadro);

  const encontrar = criarBusca(processos, (processo) => [
    rotulo(processo),
    processo.numero,
    processo.cliente,
    processo.juizo,
    processo.area,
    noBanco.get(numeroDe(processo))?.tribunal,
  ]);
  function publicacoesDe(processo: Processo): Publicacoes {
    const numero = numeroDe(processo);
    // Publications without a number belong to none of the lawsuits without one.
    return {
      eventos: eventos.get(processo.id) ?? [],
      alertas: (numero && alertas.get(numero)) || [],
      noBanco: noBanco.get(numero),
    };
  }

  async function lerBanco(): Promise<void> {
    const lidos = await vestorin.bancoListar({ monitorados: false, numeros });
    // Replaced only after the answer has come; a failed reading leaves the former records on show.
    noBanco = new Map(lidos.map((um) => [um.numero, um]));
  }

  async function lerEventos(): Promise<void> {
    const { eventos: todos } = await vestorin.painelCentral();
    eventos = agrupar(todos, ({ processoId }) => processoId);
  }

  async function lerDiario(): Promise<void> {
    // Set before the alerts are asked for, so the state of the sources is up to date even if the
    // alerts can't be read.
    conferencia = await lerConferencia();
    const { naoLidos, lidos } = await lerAlertas();
    // Unread ones are put in front before grouping, and each group keeps that order; the history
    // lists them as they stand. The keys are bare digits, to match `numeroDe`.
    alertas = agrupar([...naoLidos, ...lidos].filter(doDiario), ({ processo }) => somenteDigitos(processo));
  }

  async function buscarAtualizacoes(processo: Processo): Promise<void> {
    const numero = numeroDe(processo);
    if (!numero) throw new Error('Este processo está sem número CNJ. Informe-o em Editar, na página do processo.');
    // Leaves the running lookup alone; a second press does nothing.
    if (emBusca.has(numero)) return;
    emBusca.add(numero);
    // Shows the row as busy and keeps every row in its place, so the next one to be pressed
    // doesn't move.
    desenhar(false, true);
    try {
      // Taken before `lerBanco` puts a new map in place; afterwards there would be nothing to
      // compare the new record with.
      const antes = noBanco.get(numero);
      const resposta = await vestorin.bancoAtualizarUm(numero);
      // Both are reread before a failure is thrown, so the last drawing shows what has arrived
      // even then.
      await Promise.all([lerBanco(), lerDiario()]);
      if (!resposta.atualizado) throw new Error(`Não foi possível buscar agora: ${resposta.erro}`);
      contarBusca(resposta, antes, noBanco.get(numero));
    } finally {
      // Runs after success and failure alike; otherwise the row would stay busy and its button
      // would do nothing from then on.
      emBusca.delete(numero);
      if (!saida.aborted) desenhar(false, true);
    }
  }

  function verHistorico(processo: Processo): void {
    quadro.hidden = true;
    const historico = historicoDoProcesso(processo, {
      // Asked anew at each drawing of the history, because the maps are replaced by every reading.
      publicacoes: () => publicacoesDe(processo),
      // Fails if either reading fails, and the history then doesn't draw itself again as if it
      // were up to date.
      aoDecidir: () => Promise.all([lerEventos(), lerDiario()]),
      voltar() {
        historico.remove();
        quadro.hidden = false;
        // Orders the rows anew, since a publication treated in the history may have changed the
        // lawsuit's place; only then is its row sought.
        desenhar();
        irAoRegistro(processo.id);
      },
    });
    area.append(historico);
    historico.querySelector('button')?.focus();
  }

  function pintar(linha: HTMLTableRowElement, processo: Processo): void {
    const numero = numeroDe(processo);
    const registro = noBanco.get(numero);
    addTD(linha, comDetalhe(juntar([rotulo(processo), processo.cliente]), processo.numero || 'Sem número CNJ'));
    addTD(linha, juntar([registro?.tribunal, processo.juizo]) || 'Não informado');
    addTD(linha, ultimaDe(processo, publicacoesDe(processo)));
    addTD(linha, situacaoDe(publicacoesDe(processo)));
    // Without a bank record the cell tells a lawsuit that hasn't been checked yet from one that
    // has no number to check by.
    const conferido = registro ? celulaConferido(registro, 'diarioEm', false) : numero ? 'Ainda não conferido' : '—';
    addTD(linha, emBusca.has(numero) ? 'Buscando…' : conferido);
    acts(linha, [['Buscar atualizações', () => tentar(() => buscarAtualizacoes(processo))]]);
    clicavel(linha, () => verHistorico(processo));
  }

  /**
   * Who is silent; and what is not in the table: a lawyer's registration also finds publications of lawsuits that the
   * office has not registered.
   */
  function avisar(): void {
    const daCasa = new Set(numeros);
    // A lawsuit may have gone by another number before. Alerts under that one aren't in its row,
    // but they don't belong to an unregistered lawsuit either.
    const anteriores = new Set([...noBanco.values()].flatMap(({ numeroAntigo }) => numeroAntigo || []));
    const deFora = [...alertas].filter(([numero]) => !daCasa.has(numero));
    const naoLidas = (deles: typeof deFora) => deles.flatMap(([, quais]) => quais.filter(({ lido }) => !lido)).length;
    const renumeradas = naoLidas(deFora.filter(([numero]) => anteriores.has(numero)));
    // With 5 unread alerts outside the table, 2 of them under former numbers, the notice speaks of
    // 3 and of 2, so none is counted twice.
    const quantas = naoLidas(deFora) - renumeradas;
    const aviso = juntar([
      quantas &&
        plural(
          quantas,
          'publicação não lida é de processo não cadastrado',
          'publicações não lidas são de processos não cadastrados',
        ),
      renumeradas &&
        `${plural(renumeradas, 'publicação não lida saiu', 'publicações não lidas saíram')} sob o número anterior de um processo`,
    ]);
    // Replaces all notices together, so one whose cause is gone disappears with the next drawing.
    avisos.replaceChildren(
      ...falhas.map((falha) => faixa(`Não foi possível ler as publicações: ${falha}`)),
      quadroDaConferencia(conferencia, true),
      ...(aviso
        ? [
            faixa(
              `${aviso}.`,
              btn('Ver novidades', () => navegar('pesquisas')),
            ),
          ]
        : []),
    );
  }

  /** What tells one reading of the table from another for who looks at it. */
  const retrato = () =>
    processos
      .map((processo) => {
        // The counts need only events and alerts; the bank's part is taken out because just a few
        // of its fields are shown in a row.
        const { noBanco: registro, ...contado } = publicacoesDe(processo);
        const { ultimoMovimento, ultimaPublicacao, situacao } = registro ?? {};
        // The time of the last check is left out, as it changes without any news. A field added to
        // the rows has to be added here too, or a change in it alone won't be noticed.
        return [naoTratadas(contado), ultimoMovimento?.nome, ultimoMovimento?.data, ultimaPublicacao, situacao?.rotulo];
      })
      .join();
  let mostrado = '';
  /** The place of each lawsuit, as the rows were last ordered. */
  let lugares = new Map<Processo, string>();

  /** While one lawsuit is looked up its user goes on to the next: `mesmaOrdem` leaves every row where it is. */
  function desenhar(outraProcura = false, mesmaOrdem = false): void {
    // Whoever types a search sees nothing newer.
    if (!outraProcura) mostrado = retrato();
    // Done on every drawing, also during a search, because the notices don't depend on the search
    // text.
    avisar();
    const achados = encontrar(busca.value).filter((processo) => FILTROS[filtro.value]!(publicacoesDe(processo)));
    // What waits for somebody goes first, the newest before the others.
    if (!mesmaOrdem) lugares = new Map(processos.map((processo) => [processo, lugarDe(publicacoesDe(processo))]));
    // The arguments are swapped to put the highest place first. `filter` has made a new array, so
    // sorting in place leaves the list of lawsuits alone. Every lawsuit has an entry, because the
    // first drawing fills `lugares` before any search can start.
    achados.sort((a, b) => ordemDeTexto(lugares.get(b)!, lugares.get(a)!));
    const novo = achados.length
      ? tab(COLUNAS, achados, pintar)
      : vazio(processos.length ? 'Nenhum processo encontrado.' : 'Nenhum processo cadastrado.');
    trocar(conteudo, novo, outraProcura);
    // Remembered as the node that the next drawing replaces and that `atualizar` tests for the
    // pointer.
    conteudo = novo;
  }

  async function ler(): Promise<void> {
    // One source that fails doesn't discard the others: its map keeps what it had, and its error
    // becomes a notice.
    const lidos = await Promise.allSettled([lerBanco(), lerEventos(), lerDiario()]);
    falhas = lidos.flatMap((lido) => (lido.status === 'rejected' ? [emPalavras(lido.reason)] : []));
  }
  async function atualizar(): Promise<void> {
    await ler();
    // The page may have been left while the readings ran.
    if (saida.aborted) return;
    // How long ago the sources were asked is no news for whoever is at a row.
    if (mostrado !== retrato() || !conteudo.matches(':hover, :focus-within')) redesenhar(quadro, desenhar);
  }
  await ler();
  // Has to come before the clock is set: the signal wouldn't fire a second time, and the clock
  // would never be stopped.
  if (saida.aborted) return;
  desenhar();
  // Set after the first drawing, so `mostrado` already holds something to compare the next reading
  // with.
  const relogio = setInterval(atualizar, ENTRE_LEITURAS_MS);
  saida.addEventListener('abort', () => clearInterval(relogio));
  aoVirarODia(atualizar, saida);
  // Passing true keeps `mostrado` as it was, so a search isn't taken for a new reading. Attached
  // only now, when the rows have their places.
  busca.addEventListener('input', () => desenhar(true));
  filtro.addEventListener('change', () => desenhar(true));
}
