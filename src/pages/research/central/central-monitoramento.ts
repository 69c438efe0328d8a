/*
 * Draws the desk where news of the courts is handled. `renderCentralMonitoramento` lays out the
 * fixed areas, and its inner `desenhar` reads one panel and builds the cards from it, so the
 * figures, the pending news and the history agree with each other. The cards receive `atualizar`
 * and call it after a change, which reads and draws everything again. The abort signal is checked
 * after the waits, so that a page already left isn't drawn.
 */
import {
  type EventoMonitoramento,
  FONTES,
  type PainelCentral,
} from '../../../shared/consultation/central-de-monitoramento.js';
import { confirmar, pedirTexto } from '../../base/dialogo.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { emPalavras, tentar, toast } from '../../base/mensagens.js';
import { addTD, clicavel, tab } from '../../base/tabela.js';
import { redesenharEmUso } from '../../base/virada-do-dia.js';
import { procNome } from '../../panel/consultas.js';
import { estado } from '../../panel/estado.js';
import { metrics } from '../../panel/indicadores.js';
import { renderPesquisasAvancadas } from '../avancada/pesquisas-avancadas.js';
import { lerConferencia, quadroDaConferencia } from '../monitorados/conferencia.js';
import { abrirDetalhesNovidade, ESTADOS } from '../publicacoes/novidade.js';
import { dia, faixa, juntar } from '../textos.js';
import { cartaoDaAgenda } from './central-agenda.js';
import { cartaoDeEntradaManual, cartaoDeImportacao } from './central-entrada.js';
import { lista, opcoesDePessoas, registro, registros } from './central-opcoes.js';
import { cartaoDoPiloto } from './central-piloto.js';

/**
 * Limits how many records are drawn at once, not how many are counted. The notice under the list
 * has the number 100 written out, so the two must change together.
 */
const PENDENTES_MOSTRADAS = 100;
const OPERACOES_MOSTRADAS = 25;

/**
 * What a card awaits after a change. On this page it is `atualizar`, so a failed redraw rejects
 * inside the action that asked for it.
 */
type AoMudar = () => Promise<unknown>;

/** One piece of news that waits for a person, with the decisions that he can take. */
function comoPendente(evento: EventoMonitoramento, { alvos }: PainelCentral, aoMudar: AoMudar): HTMLElement {
  const { id, processoId, titulo, data, orgao, fonte, detalhes } = evento;
  // If the lawsuit has a reminder, the person in charge of it is chosen beforehand. Without one
  // this is undefined, and the list starts at its empty first entry.
  const daAgenda = alvos.find((agenda) => agenda.processoId === processoId)?.responsavelId;
  const responsavel = lista('Responsável', 'Responsável', opcoesDePessoas(), daAgenda);
  // The page is redrawn only if the action returns something truthy. False means that the user
  // gave up, and an error leaves before the redraw.
  const fazer = (acao: () => Promise<unknown>) => () =>
    tentar(async () => {
      if (await acao()) await aoMudar();
    });
  const criarTarefa = fazer(async () => {
    // The person is required for a task only. The other two decisions ignore this list.
    if (!responsavel.value) throw new Error('Escolha o responsável.');
    const pergunta = `Criar uma tarefa para conferir “${titulo}”, de ${procNome(processoId)}?`;
    if (!(await confirmar(pergunta, 'Criar tarefa'))) return false;
    await vestorin.criarTarefaMovimentacao(id, responsavel.value);
    toast('Tarefa criada.');
    return true;
  });
  const revisar = fazer(async () => {
    const pergunta = `Marcar “${titulo}”, de ${procNome(processoId)}, como tratada? Confira antes o teor na fonte oficial.`;
    if (!(await confirmar(pergunta, 'Marcar como tratada'))) return false;
    // Returns the answer of the call itself, so the redraw depends on that answer being truthy.
    return vestorin.decidirMovimentacao(id, { decisao: 'revisado' });
  });
  const ignorar = fazer(async () => {
    const observacao = await pedirTexto('Por que descartar?', { sim: 'Descartar' });
    // A reason left empty still discards the news, because only undefined stops it. With undefined
    // the expression is false and nothing is sent.
    return observacao !== undefined && vestorin.decidirMovimentacao(id, { decisao: 'ignorado', observacao });
  });
  // The title is a button that opens the details, and an empty `detalhes` adds no line, since
  // `registro` skips empty ones.
  return registro(
    btn(titulo, () => abrirDetalhesNovidade(evento)),
    [
      juntar([
        procNome(processoId),
        dia(data) || 'Sem data informada',
        orgao || 'Juízo não informado',
        `Fonte: ${FONTES[fonte]}`,
      ]),
      detalhes,
    ],
    [responsavel, btn('Criar tarefa', criarTarefa), btn('Marcar como tratada', revisar), btn('Descartar', ignorar)],
  );
}

function caixaDeEntrada(painel: PainelCentral, aoMudar: AoMudar): HTMLElement {
  const cartao = card('Novidades a tratar');
  cartao.id = 'secao-novidades';
  const pendentes = painel.eventos.filter((evento) => evento.estado === 'pendente');
  const mostradas = pendentes.slice(0, PENDENTES_MOSTRADAS).map((evento) => comoPendente(evento, painel, aoMudar));
  cartao.append(
    el('p', 'A data de uma tarefa criada aqui não é um prazo judicial.', 'dica'),
    mostradas.length ? registros(mostradas) : vazio('Nenhuma novidade a tratar.'),
  );
  // Compares with what was drawn: 130 pending show 100 and the notice, while exactly 100 show no
  // notice. Treating some brings the next ones in at the redraw.
  if (pendentes.length > mostradas.length) {
    cartao.append(faixa('Estas são as 100 primeiras. Trate-as para ver as outras.'));
  }
  return cartao;
}

function tratadas({ eventos }: PainelCentral): HTMLElement[] {
  const prontas = eventos.filter((evento) => evento.estado !== 'pendente');
  // Returns a list so that the caller can spread it: with nothing treated, no card appears at all,
  // not even an empty one.
  if (!prontas.length) return [];
  const cartao = card(`Novidades tratadas (${prontas.length})`);
  cartao.append(
    tab(['Processo', 'Novidade', 'Situação', 'Tratada em'], prontas, (linha, evento) => {
      addTD(linha, procNome(evento.processoId));
      addTD(linha, evento.titulo);
      addTD(linha, ESTADOS[evento.estado]);
      addTD(linha, momento(evento.revisadoEm) || 'Nunca');
      clicavel(linha, () => abrirDetalhesNovidade(evento));
    }),
  );
  return [cartao];
}

/** The trail names lawsuits by their ids, which say nothing to people. */
const comNomes = (detalhe: string): string =>
  detalhe.replace(/[\da-f-]{36}/g, (id) => (estado.dados.processos.some((um) => um.id === id) ? procNome(id) : id));

function trilha({ historico }: PainelCentral): HTMLElement {
  const cartao = card('Histórico');
  // Built inside a function so that the table is made only when there is some history to show.
  const tabela = () =>
    tab(
      ['Data', 'O que foi feito', 'Detalhes'],
      historico.slice(0, OPERACOES_MOSTRADAS),
      (linha, { em, acao, detalhe }) => {
        addTD(linha, momento(em));
        addTD(linha, acao);
        addTD(linha, comNomes(detalhe));
      },
    );
  cartao.append(historico.length ? tabela() : vazio('Nada foi feito ainda.'));
  return cartao;
}

/** The technical side of research, drawn once somebody wants to see it. */
function consultasTecnicas(): HTMLElement {
  const bloco = el('details', undefined, 'recolhivel');
  const conteudo = el('div', undefined, 'area');
  bloco.append(el('summary', 'Consultas por fonte e diagnóstico'), conteudo);
  bloco.addEventListener('toggle', () => renderPesquisasAvancadas(conteudo, abrirDetalhesNovidade), { once: true });
  return bloco;
}

/** The office's desk for news of the courts: what people must confirm, hand on or put aside. */
export async function renderCentralMonitoramento(area: HTMLElement, saida: AbortSignal): Promise<void> {
  // The two areas are kept apart so that each can be replaced without touching the other or the
  // technical section, which stays as the user left it.
  const piloto = el('div', undefined, 'area');
  const central = el('div', undefined, 'area');
  area.append(
    faixa(
      'O Vestorin já monitora os processos do escritório: veja Publicações judiciais. Esta página é para o que alguém precisa conferir à mão.',
    ),
    central,
    piloto,
    consultasTecnicas(),
  );

  async function atualizar(): Promise<void> {
    // The main area is finished before the pilot card is read and built. If it fails, the pilot
    // isn't reached.
    await redesenharEmUso(central, desenhar);
    if (!saida.aborted) piloto.replaceChildren(await cartaoDoPiloto(atualizar));
  }
  async function desenhar(): Promise<void> {
    // The three reads run together, and the old cards stay until all have answered. If one fails,
    // nothing is replaced and the error goes up to whoever called `atualizar`.
    const [painel, importacao, conferencia] = await Promise.all([
      vestorin.painelCentral(),
      cartaoDeImportacao(atualizar),
      lerConferencia(),
    ]);
    // The user may have left the page during the reads, and then their result is dropped.
    if (saida.aborted) return;
    // The element is looked up at the click, not now, because the cards with these ids are only
    // being created in this same call.
    const irPara = (id: string) => () => document.getElementById(id)?.scrollIntoView({ behavior: 'smooth' });
    central.replaceChildren(
      quadroDaConferencia(conferencia),
      metrics(
        [
          ['Novidades a conferir', painel.totalPendentes],
          ['Lembretes atrasados', painel.totalConferenciasPendentes],
          ['Processos com lembrete', painel.alvos.length],
        ],
        {
          'Novidades a conferir': irPara('secao-novidades'),
          'Lembretes atrasados': irPara('secao-agendas'),
          'Processos com lembrete': irPara('secao-agendas'),
        },
      ),
      caixaDeEntrada(painel, atualizar),
      cartaoDaAgenda(painel, atualizar),
      cartaoDeEntradaManual(atualizar),
      importacao,
      ...tratadas(painel),
      trilha(painel),
    );
  }
  // Covers the first drawing only: the message takes the place of the cards. Later redraws are
  // started by the cards and fail within their own actions.
  await atualizar().catch((erro) =>
    central.replaceChildren(faixa(`Não foi possível ler as novidades: ${emPalavras(erro)}`)),
  );
}
