/*
 * Builds the card that stands in for the table while one lawsuit is open: its publications with
 * the actions on them, and below these the movements last read from its court. The caller owns the
 * data and hands over functions: one answers what was last read, another reads again after a
 * decision. Each decision is sent, then reread, then drawn, in that order. The court's part is
 * fetched once when the card opens and fills its own area whenever the answer comes, so decisions
 * don't touch it.
 */
import {
  type DecisaoDeEvento,
  type EventoMonitoramento,
  FONTES,
} from '../../../shared/consultation/central-de-monitoramento.js';
import { respondidoEm } from '../../../shared/consultation/conferencia.js';
import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import { diaDoCarimbo } from '../../../shared/datas.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import type { Processo } from '../../../shared/store/processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar, pedirTexto } from '../../base/dialogo.js';
import { btn, card, el } from '../../base/elementos.js';
import { momento, rotulo } from '../../base/formatos.js';
import { emPalavras, tentar } from '../../base/mensagens.js';
import { linhaDeAlerta } from '../monitorados/alertas.js';
import { SEM_LEITURA } from '../monitorados/conferencia.js';
import { irParaProcessoMonitorado } from '../monitorados/processos-monitorados.js';
import { avisoDoTribunal } from '../resultado/situacao-processo.js';
import { dia, faixa, ficha, juntar } from '../textos.js';
import { irAoAcesso } from '../tribunal/acessos-mni.js';
import { noDiario, publicadosDe } from './atos.js';
import { abrirDetalhesNovidade, ESTADOS } from './novidade.js';

/**
 * Longer lists end with a line that gives the total and leads to the full list.
 */
const ANDAMENTOS_MOSTRADOS = 15;

/**
 * What is known of one lawsuit's publications: those to treat, and those that the gazette announced. Each newest first,
 * the unread alerts before the others. What was published before the office followed the lawsuit only the bank knows.
 */
export interface Publicacoes {
  eventos: readonly EventoMonitoramento[];
  alertas: readonly AlertaDjen[];
  /**
   * Absent where the bank has no record under this lawsuit's number.
   */
  noBanco?: ProcessoDoBanco;
}

interface Opcoes {
  /** As last read. */
  publicacoes(): Publicacoes;
  /**
   * Must settle only after the new data is in place, because the card calls `publicacoes` directly
   * afterwards.
   */
  aoDecidir(): Promise<unknown>;
  voltar(): void;
}

/** What the court's page said of the lawsuit when it was last read. */
async function noTribunal(numero: string): Promise<HTMLElement[]> {
  const titulo = el('h3', 'Movimentações no tribunal');
  // No record means that the court hasn't been read yet, which is said under the title in place of
  // an empty sheet.
  const lido = await vestorin.bancoObter(numero);
  if (!lido) {
    return [titulo, el('p', `${SEM_LEITURA}.`, 'dica')];
  }
  const { tribunal, ultimaConsulta, situacao, verificacao, partes, movimentos } = lido;
  const lista = el('ul', undefined, 'linhas');
  // Takes the first ones as they come, so the list has to arrive newest first for the words
  // "últimas" below to hold.
  lista.append(
    ...movimentos.slice(0, ANDAMENTOS_MOSTRADOS).map(({ data, nome }) => el('li', juntar([dia(data), nome], ' — '))),
  );
  // Of 40 movements 15 are listed, and a sixteenth line tells of the 40 and offers the rest. With
  // exactly 15 there is no such line.
  if (movimentos.length > ANDAMENTOS_MOSTRADOS) {
    const resto = el('li', `As ${ANDAMENTOS_MOSTRADOS} últimas de ${movimentos.length.toLocaleString('pt-BR')}. `);
    resto.append(btn('Ver todas', () => irParaProcessoMonitorado(numero)));
    lista.append(resto);
  }
  return [
    titulo,
    ficha([
      ['Conferido em', momento(ultimaConsulta) || 'ainda não'],
      ['Situação', situacao?.rotulo],
      ['Partes', partes.join('; ')],
    ]),
    ...(verificacao
      ? [
          avisoDoTribunal(
            verificacao,
            () => irAoAcesso(tribunal),
            () => irParaProcessoMonitorado(numero),
          ),
        ]
      : []),
    movimentos.length ? lista : el('p', 'Nenhuma movimentação lida ainda.', 'dica'),
  ];
}

/** How many the gazette has, with the way to their texts; none only where it has answered. */
function resumoDoDiario({ numero }: Processo, { noBanco, ...contados }: Publicacoes): HTMLElement[] {
  const respondeu = respondidoEm(noBanco?.diarioEm);
  // Given no bank record, `publicadosDe` answers from the alerts alone. If their newest is of
  // 2027-03-05 and the bank's last of 2027-03-01, only that later date is told, since the bank's
  // count is behind; on equal days the bank's count is used.
  const ultima = publicadosDe(undefined, contados.alertas)[0]?.data ?? '';
  // A registration's check tells of a summons before the lawsuit's own turn comes.
  const publicadas =
    ultima > (noBanco?.ultimaPublicacao ?? '')
      ? `Última publicação no DJEN em ${dia(ultima)}.`
      : noBanco && noDiario(noBanco);
  if (publicadas) {
    const linha = el('p', `${publicadas} `, 'dica');
    linha.append(btn('Ler o teor', () => tentar(() => lerNoDjen(numero))));
    return [linha];
  }
  // The list below already shows something, so neither "none" nor "not yet read" may be said above
  // it.
  if (contados.eventos.length || contados.alertas.length) return [];
  // Used only where the gazette has answered, because only then does the day in it exist.
  const nenhuma = `Nenhuma publicação deste processo até ${dia(diaDoCarimbo(respondeu))}. Intimações pessoais não saem no DJEN.`;
  return [el('p', respondeu ? nenhuma : 'O DJEN ainda não foi lido para este processo.', 'dica')];
}

async function lerNoDjen(numero: string): Promise<void> {
  // Loaded on the press, so the search page's code isn't needed to show a history.
  const { prepararPesquisa } = await import('../busca/pesquisas-simples.js');
  return prepararPesquisa(numero, true);
}

/** The history of one lawsuit, in which each publication is treated. */
export function historicoDoProcesso(processo: Processo, { publicacoes, aoDecidir, voltar }: Opcoes): HTMLElement {
  const { numero, cliente, juizo } = processo;
  const quadro = card(juntar([rotulo(processo), cliente]), btn('← Voltar à tabela', voltar, ''));
  // Two separate areas, so that the court's late answer and a new drawing of the publications
  // never overwrite each other.
  const tribunal = el('div', undefined, 'area');
  const doDiario = el('div', undefined, 'area');
  quadro.append(
    ficha([
      ['Número CNJ', numero || 'Não informado'],
      ['Juízo', juizo || 'Não informado'],
    ]),
    doDiario,
    tribunal,
  );

  async function atualizar(): Promise<void> {
    // Drawing before this has finished would show the event in its former state, with its former
    // buttons.
    await aoDecidir();
    desenhar();
  }
  // One `tentar` covers sending and rereading. If the decision is refused, the card is neither
  // reread nor drawn again and keeps its buttons.
  const decidir = (evento: EventoMonitoramento, decisao: DecisaoDeEvento, observacao?: string) =>
    tentar(async () => {
      await vestorin.decidirMovimentacao(evento.id, { decisao, observacao });
      await atualizar();
    });
  /** Nothing happens without a reason. */
  const comMotivo = async (evento: EventoMonitoramento, decisao: DecisaoDeEvento, pergunta: string, sim: string) => {
    const motivo = await pedirTexto(pergunta, { sim });
    if (motivo) await decidir(evento, decisao, motivo);
  };

  function acoesDe(evento: EventoMonitoramento): HTMLElement[] {
    const descartar = () => comMotivo(evento, 'ignorado', 'Por que descartar?', 'Descartar');
    const tratar = async () => {
      const pergunta = `Marcar “${evento.titulo}” como tratada? Confira antes o teor na fonte oficial.`;
      if (await confirmar(pergunta, 'Marcar como tratada')) await decidir(evento, 'revisado');
    };
    // A pending event can be treated or discarded, and a treated or discarded one can be reopened.
    // One that has become a task offers no decision here.
    if (evento.estado === 'pendente') return [btn('Marcar como tratada', tratar), btn('Descartar', descartar)];
    if (evento.estado === 'tarefa-criada') return [];
    return [btn('Reabrir', () => comMotivo(evento, 'reabrir', 'Por que reabrir?', 'Reabrir'))];
  }

  function comoItem(evento: EventoMonitoramento): HTMLElement {
    const { titulo, fonte, orgao, data, detalhes } = evento;
    // The class marks the row as new only while nobody has decided on it.
    const linha = el('li', undefined, evento.estado === 'pendente' ? 'nova' : '');
    const texto = el('span');
    texto.append(
      el('b', titulo),
      el('small', juntar([FONTES[fonte], orgao, dia(data), ESTADOS[evento.estado]])),
      el('span', detalhes || 'Leia o teor na fonte oficial.', 'texto-livre'),
    );
    const botoes = el('span', undefined, 'botoes');
    botoes.append(
      btn('Ver detalhes', () => abrirDetalhesNovidade(evento)),
      ...acoesDe(evento),
    );
    linha.append(texto, botoes);
    return linha;
  }

  function desenhar(): void {
    const lista = el('ul', undefined, 'alertas');
    // Asked once for each drawing, so the summary and the list come from the same reading.
    const conhecidas = publicacoes();
    const { eventos, alertas } = conhecidas;
    const acoes = { verProcesso: irParaProcessoMonitorado, aoMudar: () => tentar(atualizar) };
    lista.append(...eventos.map(comoItem), ...alertas.map((alerta) => linhaDeAlerta(alerta, acoes)));
    doDiario.replaceChildren(el('h3', 'Publicações'), ...resumoDoDiario(processo, conhecidas));
    // An empty list is left out, and the summary alone says what is known.
    if (lista.childElementCount) doDiario.append(lista);
  }
  // Drawn before the court is asked, so the publications don't wait for that answer.
  desenhar();
  const digitos = somenteDigitos(numero);
  // Not awaited: the card goes back to the caller at once and the court's part is filled in later.
  // Without a full number the court isn't asked and its area stays empty.
  if (digitos.length === 20)
    noTribunal(digitos).then(
      (partes) => tribunal.replaceChildren(...partes),
      (erro) => tribunal.replaceChildren(faixa(`O que o tribunal mostrou não pôde ser lido: ${emPalavras(erro)}`)),
    );
  return quadro;
}
