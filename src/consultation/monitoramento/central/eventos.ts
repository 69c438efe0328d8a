/*
 * Takes in news about registered lawsuits, refuses what is already known and records what people
 * decide. A load goes from importarTodos, which cuts it into batches, to importarEventos, where
 * montar gives each entry a signature and comEspaco makes room before alterar writes. A decision
 * passes through encontrar, the table DECISOES and substituir. No state is kept between calls: the
 * stored list is read anew, and its order, oldest first, is what comEspaco goes by.
 */
import { randomUUID } from 'node:crypto';
import {
  type DecisaoDeEvento,
  type EventoMonitoramento,
  type FonteDeEvento,
  type ImportacaoDeEventos,
  LIMITES_DA_CENTRAL,
  type NovoEvento,
} from '../../../shared/consultation/central-de-monitoramento.js';
import { agoraIso, dataReal } from '../../../shared/datas.js';
import type { Processo } from '../../../shared/store/processos.js';
import { comoRegistro, comoTexto, cortar } from '../../../shared/texto.js';
import { sha256 } from '../sha256.js';
import { alterar, type Central, identificador, ler } from './conteudo.js';

/**
 * The source datajud-laboratorio is left out because importarEventos adds it only where the search
 * is enabled.
 */
const FONTES: readonly FonteDeEvento[] = ['manual', 'djen-pontual', 'tjmrs-piloto', 'treap-piloto'];
const MAXIMO_POR_LOTE = 100;

export interface Escritorio {
  processos: readonly Processo[];
  /** Whether the court statistics search may be used here. */
  datajudHabilitado: boolean;
}

/** Stores what is new of a batch; one invalid entry refuses the whole of it. */
export function importarEventos(
  central: Central,
  entrada: unknown,
  { processos, datajudHabilitado }: Escritorio,
): ImportacaoDeEventos {
  const { processoId, fonte = 'manual', eventos } = comoRegistro(entrada) ?? {};
  const processo = processos.find(({ id }) => id === comoTexto(processoId));
  if (!processo) throw new Error('Processo não cadastrado');
  const permitidas = datajudHabilitado ? [...FONTES, 'datajud-laboratorio' as const] : FONTES;
  const origem = permitidas.find((item) => item === fonte);
  if (!origem) throw new Error('O DataJud está desligado.');
  if (!Array.isArray(eventos) || !eventos.length || eventos.length > MAXIMO_POR_LOTE) {
    throw new Error('Lote de novidades inválido');
  }

  const guardados = ler(central).eventos;
  const assinaturas = new Set(guardados.map(({ assinatura }) => assinatura));
  // montar runs over the whole batch before the filter and the write, so an invalid entry throws
  // while nothing is stored. The set grows as the filter goes, which also catches repeats inside
  // the batch: of A, A and B with B stored, one A is new and two entries count as duplicates.
  const novos = eventos
    .map((evento) => montar(evento, processo.id, origem))
    .filter(({ assinatura }) => !assinaturas.has(assinatura) && assinaturas.add(assinatura));
  // Without anything new there is neither a write nor a line in the history.
  if (novos.length) {
    const detalhe = `${processo.id}: ${novos.length} (${origem})`;
    alterar(central, { eventos: comEspaco([...guardados, ...novos]) }, 'Novidades registradas', detalhe);
  }
  return { importados: novos.length, duplicados: eventos.length - novos.length, eventos: novos };
}

export interface LoteDeEventos {
  processoId: string;
  fonte: FonteDeEvento;
  eventos: readonly NovoEvento[];
}

/** What a source brings may be more than one batch holds. */
export function importarTodos(central: Central, { eventos, ...origem }: LoteDeEventos, escritorio: Escritorio) {
  const soma = { importados: 0, duplicados: 0 };
  // 250 events go as 100, 100 and 50. Each batch is written by itself: when a later one throws,
  // the earlier ones stay.
  for (let inicio = 0; inicio < eventos.length; inicio += MAXIMO_POR_LOTE) {
    const lote = { ...origem, eventos: eventos.slice(inicio, inicio + MAXIMO_POR_LOTE) };
    const { importados, duplicados } = importarEventos(central, lote, escritorio);
    soma.importados += importados;
    soma.duplicados += duplicados;
  }
  return soma;
}

function montar(entrada: unknown, processoId: string, fonte: FonteDeEvento): EventoMonitoramento {
  const dados = comoRegistro(entrada);
  if (!dados) throw new Error('Novidade inválida');
  const titulo = cortar(dados.titulo || dados.tipo, 180);
  const data = cortar(dados.data, 10);
  const orgao = cortar(dados.orgao, 160);
  const detalhes = cortar(dados.detalhes, 900);
  const referenciaExterna = cortar(dados.referenciaExterna || dados.chave, 200);
  if (!titulo) throw new Error('Informe o título da novidade');
  if (data && !dataReal(data)) throw new Error('Data inválida');
  const textos = [titulo, data, orgao, detalhes].map((texto) => texto.toLowerCase());
  // With an outside reference the texts don't count: a changed title under the same reference is
  // still known. Without one the lower-cased texts decide, as JSON, which keeps the fields apart.
  // The signature adds lawsuit and source, so one reference from two sources makes two events.
  const chave = referenciaExterna ? `id:${referenciaExterna}` : `texto:${JSON.stringify(textos)}`;
  return {
    id: randomUUID(),
    processoId,
    fonte,
    titulo,
    data,
    orgao,
    detalhes,
    referenciaExterna,
    assinatura: sha256(`${processoId}|${fonte}|${chave}`),
    estado: 'pendente',
    criadoEm: agoraIso(),
    revisadoEm: '',
    tarefaId: '',
  };
}

/** A full desk lets its oldest finished events go. What waits for a decision stays, however much it is. */
function comEspaco(eventos: readonly EventoMonitoramento[]): readonly EventoMonitoramento[] {
  // With three events too many and two finished ones, both go and the list stays one over the
  // limit.
  const sobram = Math.max(0, eventos.length - LIMITES_DA_CENTRAL.eventos);
  const saem = new Set(eventos.filter(({ estado }) => estado !== 'pendente').slice(0, sobram));
  return eventos.filter((evento) => !saem.has(evento));
}

interface Regra {
  estado: EventoMonitoramento['estado'];
  permitida: readonly EventoMonitoramento['estado'][];
  recusa: string;
  /**
   * Where this is set the decision needs an observation, and this is the error without one.
   */
  semMotivo?: string;
  acao: string;
}

/**
 * No rule admits 'tarefa-criada', so an event that became a task can be neither decided nor
 * reopened here.
 */
const DECISOES: Readonly<Record<DecisaoDeEvento, Regra>> = {
  revisado: {
    estado: 'revisado',
    permitida: ['pendente'],
    recusa: 'Esta novidade já foi tratada.',
    acao: 'Novidade tratada',
  },
  ignorado: {
    estado: 'ignorado',
    permitida: ['pendente'],
    recusa: 'Esta novidade já foi tratada.',
    semMotivo: 'Diga por que a novidade é descartada.',
    acao: 'Novidade descartada',
  },
  reabrir: {
    estado: 'pendente',
    permitida: ['revisado', 'ignorado'],
    recusa: 'Esta novidade já está aberta.',
    semMotivo: 'Diga por que a novidade é reaberta.',
    acao: 'Novidade reaberta',
  },
};

export function decidir(central: Central, id: unknown, entrada: unknown): EventoMonitoramento {
  const evento = encontrar(central, id);
  const dados = comoRegistro(entrada) ?? {};
  const decisao = (Object.keys(DECISOES) as DecisaoDeEvento[]).find((nome) => nome === dados.decisao);
  if (!decisao) throw new Error('Decisão inválida');
  const { estado, permitida, recusa, semMotivo, acao } = DECISOES[decisao];
  const observacao = cortar(dados.observacao, 300);
  if (!permitida.includes(evento.estado)) throw new Error(recusa);
  if (semMotivo && !observacao) throw new Error(semMotivo);

  const em = agoraIso();
  const reaberto = decisao === 'reabrir';
  // Reopening clears the date and the observation; its reason stays in the list of treatments. An
  // event ignored and then reopened gains two entries there, with anterior 'pendente' and then
  // 'ignorado'.
  const decidido: EventoMonitoramento = {
    ...evento,
    estado,
    revisadoEm: reaberto ? '' : em,
    observacaoRevisao: reaberto ? '' : observacao,
    historicoTratamentos: [
      ...(evento.historicoTratamentos ?? []),
      { em, anterior: evento.estado, decisao, observacao },
    ],
  };
  return substituir(central, decidido, acao, evento.titulo);
}

export function encontrar(central: Central, entrada: unknown): EventoMonitoramento {
  const id = identificador(entrada);
  const evento = ler(central).eventos.find((item) => item.id === id);
  if (!evento) throw new Error('Novidade não encontrada');
  return evento;
}

export function substituir(central: Central, evento: EventoMonitoramento, acao: string, detalhe: string) {
  // Read again, since the caller may have saved other things after finding the event. Replacing in
  // place keeps the order that comEspaco needs.
  const eventos = ler(central).eventos.map((item) => (item.id === evento.id ? evento : item));
  alterar(central, { eventos }, acao, `${evento.processoId} · ${detalhe}`);
  return evento;
}
