import { diaDoCarimbo, hoje } from '../../shared/datas.js';
import type { MensagemChat, Participante } from '../../shared/server/conversas.js';
import { el } from '../base/elementos.js';
import { momento } from '../base/formatos.js';
import { eu } from './estado.js';

const HORA = new Intl.DateTimeFormat('pt-BR', { hour: '2-digit', minute: '2-digit' });
const DIA = new Intl.DateTimeFormat('pt-BR', { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });

const nomeDoDia = (em: string): string => (diaDoCarimbo(em) === hoje() ? 'Hoje' : DIA.format(new Date(em)));

/** Who has read a message of one's own. */
function recibo(seq: number, participantes: ReadonlyMap<string, Participante>): string {
  const leitores = [...participantes.values()].filter(({ id, ultimaLidaSeq }) => id !== eu() && ultimaLidaSeq >= seq);
  if (!leitores.length) return 'Enviada · aguardando leitura';
  return `Lida por ${leitores.map(({ nome }) => nome).join(', ')}`;
}

interface Linha {
  mensagem: MensagemChat;
  item: HTMLLIElement;
  dia: HTMLElement;
  autor: HTMLElement;
  recibo?: HTMLElement;
}

/**
 * The messages of one conversation on the page, the oldest first. Those that stand there are never drawn again: somebody
 * may be reading or copying them.
 */
export function criarMensagens(participantes: ReadonlyMap<string, Participante>) {
  const lista = el('ol');
  let linhas: Linha[] = [];

  function criarLinha(mensagem: MensagemChat): Linha {
    const minha = mensagem.autorId === eu();
    const item = el('li', undefined, minha ? 'minha' : undefined);
    const dia = el('p', undefined, 'dia');
    const autor = el('b', participantes.get(mensagem.autorId)?.nome ?? 'Participante');
    const pe = el('small');
    const hora = el('time', HORA.format(new Date(mensagem.em)));
    hora.dateTime = mensagem.em;
    hora.title = momento(mensagem.em);
    pe.append(hora);
    const linha: Linha = { mensagem, item, dia, autor };
    if (minha) {
      linha.recibo = el('span');
      pe.append(' · ', linha.recibo);
    }
    item.append(dia, autor, el('p', mensagem.texto, 'texto-livre'), pe);
    return linha;
  }

  /** A day is named once, and an author at the first of what he wrote in a row. */
  function arrumar(): void {
    linhas.forEach(({ mensagem, dia, autor }, indice) => {
      const anterior = linhas[indice - 1]?.mensagem;
      const outroDia = !anterior || diaDoCarimbo(anterior.em) !== diaDoCarimbo(mensagem.em);
      dia.hidden = !outroDia;
      if (outroDia) dia.textContent = nomeDoDia(mensagem.em);
      autor.hidden = !outroDia && anterior.autorId === mensagem.autorId;
    });
  }

  return {
    lista,
    /** Names the days again: yesterday's "Hoje" has to go. */
    arrumar,
    primeira: () => linhas[0]?.mensagem.seq,

    esvaziar(): void {
      linhas = [];
      lista.replaceChildren();
    },

    /** Puts messages in their places; those that are there already stay. Answers how many are new. */
    incluir(mensagens: readonly MensagemChat[]): number {
      const conhecidas = new Set(linhas.map(({ mensagem }) => mensagem.seq));
      const novas = mensagens.filter(({ seq }) => !conhecidas.has(seq)).map(criarLinha);
      if (!novas.length) return 0;
      linhas = [...linhas, ...novas].sort((a, b) => a.mensagem.seq - b.mensagem.seq);
      // From the last one on, so that each finds its successor in place.
      for (const nova of novas.toReversed()) {
        lista.insertBefore(nova.item, linhas[linhas.indexOf(nova) + 1]?.item ?? null);
      }
      arrumar();
      return novas.length;
    },

    marcarLidas(): void {
      for (const { mensagem, recibo: lugar } of linhas) {
        if (!lugar) continue;
        const texto = recibo(mensagem.seq, participantes);
        if (lugar.textContent !== texto) lugar.textContent = texto;
      }
    },
  };
}
