/*
 * Shows the alerts of the server's monitoring in one card, with a paragraph for each thing that
 * may have to be said about them. `atualizar` fetches the panel, drops an answer that a later
 * request has overtaken, and lets `desenhar` fill the paragraphs and the list. Rows reach back
 * through `Acoes`: a button calls the server, may leave a message for its alert, and then has the
 * panel read again. Those messages and the number of rows on show are kept outside the drawing, so
 * they outlast each redraw.
 */
import { formatarCNJ } from '../../shared/cnj.js';
import { conferidoAte } from '../../shared/consultation/conferencia.js';
import { type EventoMonitor, MAIS_NAO_LIDAS, type PainelMonitor } from '../../shared/server/monitor-do-servidor.js';
import { btn, card, el } from '../base/elementos.js';
import { fmtDate, momento, plural } from '../base/formatos.js';
import { aPedido, ocuparLinha, redesenhar, redesenharJa } from '../base/listas-em-uso.js';
import { emPalavras, tentar } from '../base/mensagens.js';
import { rotuloDaLeitura } from '../research/monitorados/alertas.js';
import {
  conferindoODjen,
  publicadosAntes,
  quando,
  semNovidades,
  silencios,
} from '../research/monitorados/conferencia.js';
import { juntar } from '../research/textos.js';
import { acompanhar } from './atividades.js';
import { abrirDetalhes } from './itens/detalhes-do-item.js';
import { veAgenda } from './itens/ler-afazeres.js';
import { repetir } from './relogio.js';
import { autorizacao, gestor, sessao } from './sessao.js';

/**
 * Both how many alerts show at first and how many each click adds.
 */
const POR_VEZ = 7;
const MINUTO = 60_000;

const prioritaria = ({ prioridadeTriagem }: EventoMonitor): boolean => prioridadeTriagem === 'revisar_com_prioridade';

interface Acoes {
  /** Whether the server explains what it found, and this user may ask it to. */
  resume(): boolean;
  /** What became of an alert in this window. */
  recado(id: string): string | undefined;
  /**
   * Keeps one message for each alert: a newer one takes the place of the last. It shows at the
   * next drawing.
   */
  anotar(id: string, recado: string): void;
  atualizar(): Promise<void>;
}

function linhaDoAlerta(alerta: EventoMonitor, acoes: Acoes): HTMLElement {
  const { id, registroId, titulo, processo, fonte, dataEvento, detectadoEm, lido, resumoIA, tarefaId } = alerta;
  // The day of the event comes first. Without it the moment of detection stands in, and `||` also
  // catches an empty text from `momento`.
  const data = dataEvento ? fmtDate(dataEvento) : momento(detectadoEm) || 'sem data';
  const numero = formatarCNJ(alerta.numero);
  const texto = el('span');
  const nome = el('b', `${lido ? '' : '● '}${titulo}`);
  if (prioritaria(alerta)) nome.append(' ', el('span', 'Ler primeiro', 'selo aviso'));
  const sobre = el('small', juntar([processo, fonte.toUpperCase(), data]));
  // The number is left out where the title has it already, written in the same format.
  if (!titulo.includes(numero)) sobre.append(' · ', el('span', numero, 'numero com-traco'));
  texto.append(nome, sobre);
  if (resumoIA) texto.append(el('p', `Resumo por IA, a conferir: ${resumoIA}`));
  const recado = acoes.recado(id);
  if (recado) texto.append(el('small', recado));

  const linha = el('li', undefined, lido ? '' : 'nova');
  linha.dataset.id = id;
  // The row is kept busy until the action is done and the panel has been asked for again. An
  // action that fails skips `mostrar`, so the row stays as it was and `tentar` deals with the
  // error.
  const botao = (rotulo: string, acao: () => Promise<unknown>, mostrar = () => aPedido(acoes.atualizar)) =>
    btn(rotulo, () => tentar(() => ocuparLinha(linha, () => acao().then(mostrar))));
  const botoes = el('span', undefined, 'botoes');
  botoes.append(abrirProcesso(registroId));
  // The function is taken off `vestorin` and called by itself, so it mustn't depend on `this`.
  const marcar = lido ? vestorin.operacionalMonitorMarcarNaoLido : vestorin.operacionalMonitorMarcarLido;
  botoes.append(botao(rotuloDaLeitura(lido), () => marcar(id), acoes.atualizar));
  const central = sessao.atual.modoCentral;
  if (!tarefaId && central && autorizacao('agenda.editar')) {
    const criar = async () => {
      await vestorin.operacionalMonitorCriarTarefa(id);
      // Noted only once the server has made the task, and before the panel is read again, so that
      // the redrawn row has the message.
      acoes.anotar(id, 'Tarefa criada, ainda sem data: confira no tribunal e marque o prazo.');
    };
    botoes.append(botao('Criar tarefa', criar));
  }
  // It has no date yet: whoever made it goes on there.
  if (tarefaId && central && veAgenda()) {
    const abrir = async () => {
      const { registro } = await vestorin.operacionalDetalharModulo('tarefas', tarefaId);
      await abrirDetalhes('tarefas', registro);
    };
    // A plain button, unlike the others: opening a task changes nothing in the alert, so the panel
    // needn't be read again.
    botoes.append(btn('Abrir tarefa', () => tentar(abrir)));
  }
  if (!resumoIA && central && acoes.resume()) {
    botoes.append(botao('Resumir com IA', () => vestorin.operacionalMonitorResumir(id)));
  }
  linha.append(texto, botoes);
  return linha;
}

/** Whoever has read of a summons enters its deadline in the lawsuit. */
const abrirProcesso = (id: string): HTMLElement =>
  btn('Abrir processo', () =>
    tentar(async () => {
      // The record is fetched at the click, so it is as new as the server has it, and the module
      // that shows it is loaded alongside.
      const [{ registro }, registros] = await Promise.all([
        vestorin.operacionalDetalhar('processos', id),
        import('./registros/registros.js'),
      ]);
      await registros.abrirDetalhes('processos', registro, 'Voltar ao painel');
    }),
  );

/** The list of alerts, the first ones until its reader asks for more. */
function criarLista(acoes: Acoes) {
  const lista = el('ul', undefined, 'alertas');
  lista.dataset.lista = '';
  // Kept outside `mostrar`, so that news doesn't fold the list up again. With 16 alerts, 7 show
  // and the button says 9; after one click 14 show and it says 2; after another all 16 show and
  // the button is gone.
  let mostradas = POR_VEZ;

  function mostrar(alertas: readonly EventoMonitor[]): void {
    const visiveis = alertas.slice(0, mostradas);
    const resto = alertas.length - visiveis.length;
    const mais = el('li');
    mais.append(
      btn(`Mostrar mais (${resto})`, () => {
        mostradas += POR_VEZ;
        mostrar(alertas);
      }),
    );
    // `atualizar` reads this flag as well, to tell whether the card can be redrawn at once.
    lista.hidden = !alertas.length;
    lista.replaceChildren(...visiveis.map((alerta) => linhaDoAlerta(alerta, acoes)), ...(resto ? [mais] : []));
  }
  return { lista, mostrar };
}

/** Says something in its place, or nothing. */
function dizer(onde: HTMLElement, texto: string | false | 0 | undefined): void {
  // Takes what a chain of `&&` leaves behind: `eventos.length && …` gives 0 for an empty list,
  // which hides the line instead of writing “0”.
  onde.textContent = texto || '';
  onde.hidden = !texto;
}

/** The server sends the newest ones only: where there are more, they come as these are read. */
function contar(naoLidos: number, aqui: number, ate: string | undefined): string {
  if (!naoLidos) return ate ? `Tudo lido. Conferido até ${quando(ate)}.` : 'Tudo lido.';
  const contadas = plural(naoLidos, 'novidade não lida', 'novidades não lidas');
  // A count that reaches the limit is taken for one that was cut off. Were the limit 100, then 99
  // would be told as it is, and 100 as “Mais de 99”.
  const quantas = naoLidos < MAIS_NAO_LIDAS ? contadas : `Mais de ${MAIS_NAO_LIDAS - 1} novidades não lidas`;
  if (naoLidos <= aqui) return quantas;
  return `${quantas}. Aqui estão as ${aqui} mais recentes; as outras aparecem quando estas forem lidas.`;
}

/** What the server found in the lawsuits that it follows, the newest first. */
export async function renderMonitor(area: HTMLElement, saida: AbortSignal): Promise<void> {
  if (!autorizacao('processos.visualizar', 'processos.editar')) return;
  const recados = new Map<string, string>();
  let resumos = false;
  const { lista, mostrar } = criarLista({
    resume: () => resumos && autorizacao('ia.utilizar'),
    recado: (id) => recados.get(id),
    anotar: (id, recado) => recados.set(id, recado),
    atualizar,
  });
  const situacao = el('p', 'Carregando…', 'dica');
  const contagem = el('p');
  const silencio = el('p', undefined, 'faixa');
  const espera = el('p', undefined, 'dica');
  const semAlvos = el('p');
  const semAlertas = el('p');
  const antes = el('p');
  const triagem = el('p', undefined, 'dica');
  const origem = el('p', undefined, 'dica');
  const indisponivel = el('p', undefined, 'faixa');
  // Until the first answer only “Carregando…” shows. Each part appears when it has something to
  // say.
  for (const parte of [contagem, antes, silencio, espera, semAlvos, semAlertas, triagem, lista, origem, indisponivel])
    parte.hidden = true;
  const quadro = card('Andamento dos processos');
  quadro.id = 'monitoramento006';
  quadro.append(
    situacao,
    contagem,
    antes,
    silencio,
    espera,
    semAlvos,
    semAlertas,
    lista,
    triagem,
    origem,
    indisponivel,
  );
  area.append(quadro);

  function desenhar({ ativo, alvos, eventos, naoLidos, conferencia, ...painel }: PainelMonitor): void {
    const acompanhados = painel.acompanhados ?? alvos.length;
    // Only an explicit `false` switches summaries off; a panel that doesn't mention them leaves
    // them on. This has to be set before the rows are drawn, since they ask for it.
    resumos = painel.resumos !== false;
    dizer(situacao, !ativo && 'As consultas automáticas estão desligadas. Peça a quem cuida do servidor que as ligue.');
    // Counts the unread ones among the alerts sent, which may be fewer than the server's own
    // `naoLidos`.
    const aqui = eventos.filter(({ lido }) => !lido).length;
    dizer(contagem, eventos.length && contar(naoLidos, aqui, conferencia && conferidoAte(conferencia)));
    const calados = ativo && conferencia && silencios(conferencia);
    dizer(silencio, calados && `${calados}.`);
    // Switched off, the server has chosen no lawsuits, however many there are.
    const quais = gestor() ? 'para monitorar' : 'que você possa ver';
    dizer(semAlvos, ativo && !acompanhados && `Nenhum processo com número CNJ ${quais}.`);
    dizer(espera, ativo && conferencia && conferindoODjen(conferencia.djen));
    // Without a single enabled target at that source, finding nothing is said of the DJEN alone,
    // not of both.
    const comDatajud = alvos.some(({ fonte, habilitada }) => fonte === 'datajud' && habilitada);
    const nenhuma = conferencia
      ? semNovidades(conferencia, comDatajud ? undefined : 'no DJEN')
      : 'Nenhuma novidade encontrada';
    const { total, ultimos } = painel.publicadosAntes ?? { total: 0, ultimos: [] };
    dizer(antes, total && `${publicadosAntes(ultimos, total)} `);
    // Has to follow `dizer`, which replaces the whole content and so also removes the button of
    // the drawing before. The space at the end of the text keeps the two apart.
    if (total === 1) antes.append(abrirProcesso(ultimos[0]!.registroId));
    dizer(semAlertas, !eventos.length && !total && nenhuma && `${nenhuma}.`);
    dizer(
      triagem,
      eventos.some(prioritaria) && '“Ler primeiro” é sugerido pelo tipo da movimentação; não é cálculo de prazo.',
    );
    mostrar(eventos);
    dizer(origem, eventos.length && 'As fontes públicas podem atrasar: confira no tribunal.');
  }

  // Numbers the requests. If the second starts while the first is on its way, the first finds 2
  // here instead of its own 1 and is dropped, whether it brings an answer or an error.
  let pedidos = 0;
  // When the panel was last read with success; 0 means that it has yet to be, or that the last try
  // failed. It comes from `performance.now`, so changing the computer's clock doesn't disturb it.
  let lidoEm = 0;
  async function atualizar(): Promise<void> {
    const pedido = ++pedidos;
    try {
      const painel = await vestorin.operacionalMonitoramento();
      // Of several answers on their way only the last one tells how things stand.
      if (pedido !== pedidos) return;
      dizer(indisponivel, '');
      lidoEm = performance.now();
      const { ativo, naoLidos, eventos, publicadosAntes: publicados } = painel;
      // While it is empty, nobody points at anything in it.
      (lista.hidden ? redesenharJa : redesenhar)(quadro, () => desenhar(painel), [
        ativo,
        naoLidos,
        eventos,
        publicados,
        ...recados,
      ]);
    } catch (erro) {
      if (pedido !== pedidos) return;
      lidoEm = 0;
      // A failed first read would otherwise leave “Carregando…” standing beside the error. What an
      // earlier answer has drawn stays in place.
      if (contagem.hidden) dizer(situacao, '');
      dizer(indisponivel, `Monitoramento indisponível: ${emPalavras(erro)}`);
    }
  }

  // Each new movement is told by the office's feed; a large office's answer is too long to be read every few seconds.
  acompanhar(saida, ['processos'], atualizar);
  repetir(saida, async () => {
    // After a failure each turn tries again; after a success the panel rests for a minute, unless
    // news of lawsuits calls for it sooner.
    if (!lidoEm || performance.now() - lidoEm > MINUTO) await atualizar();
  });
  await atualizar();
}
