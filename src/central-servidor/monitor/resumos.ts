import { comoRecusa, erro } from '../../http/recusa.js';
import type { Banco } from '../transacao.js';
import type { Evento } from './tabelas.js';

/** What the monitor asks of a language model that runs beside the server. */
export interface IADoServidor {
  analisar(
    escritorioId: string,
    pedido: { tipo: 'resumo_movimentacao'; texto: string; consentiu: true },
  ): Promise<{ texto: string }>;
}

interface Contexto {
  db: Banco;
  ia?: IADoServidor;
  /** The provider that the operator set. */
  provedor: () => string | undefined;
  agora: () => string;
}

const POR_VARREDURA = 2;
/** Until an alert whose summary failed has its turn again. */
const ESPERA_MS = 60 * 60_000;

const textoDe = ({ fonte, titulo, data_evento, detalhes }: Evento): string =>
  [
    `Fonte: ${fonte}`,
    `Movimentação: ${titulo}`,
    `Data: ${data_evento || 'não informada'}`,
    `Descrição: ${detalhes}`,
    'Não determine prazo judicial. Não presuma teor integral de documentos não fornecidos.',
  ].join('\n');

/** Short explanations of alerts, written by a private model: what courts write reaches nobody else. */
export function criarResumos({ db, ia, provedor, agora }: Contexto) {
  const emCurso = new Map<string, Promise<string>>();
  const falharam = new Map<string, number>();

  async function pedir(servico: IADoServidor, evento: Evento): Promise<string> {
    const pedido = { tipo: 'resumo_movimentacao', texto: textoDe(evento), consentiu: true } as const;
    const { texto } = await comoRecusa(() => servico.analisar(evento.escritorio_id, pedido));
    const resumo = texto.slice(0, 2_500);
    if (resumo && db.open) {
      db.prepare('UPDATE monitor006_eventos SET resumo_ia = ?, revisao_ia_em = ? WHERE id = ?').run(
        resumo,
        agora(),
        evento.id,
      );
    }
    return resumo;
  }

  /** Whoever asks for a summary that is being written gets the same one. */
  async function resumirEvento(evento: Evento): Promise<{ resumoIA: string; aviso: string }> {
    if (provedor() !== 'ollama') erro('Os resumos precisam de uma IA no servidor. Peça a quem cuida dele', 403);
    const pedido =
      emCurso.get(evento.id) ?? pedir(ia ?? erro('A IA do servidor não respondeu. Tente mais tarde', 503), evento);
    emCurso.set(evento.id, pedido);
    try {
      return {
        resumoIA: await pedido,
        aviso: 'Resumo de IA: confira o texto na fonte oficial.',
      };
    } finally {
      emCurso.delete(evento.id);
    }
  }

  /** Summarises the newest alerts that have none. One that fails lets the others have their turn. */
  async function resumirNovos(continua: () => boolean): Promise<void> {
    if (provedor() !== 'ollama' || !ia) return;
    const momento = Date.parse(agora());
    for (const [id, ate] of falharam) if (ate <= momento) falharam.delete(id);
    const novos = db
      .prepare<[number], Evento>(
        `SELECT * FROM monitor006_eventos WHERE notificavel = 1 AND resumo_ia = ''
         ORDER BY detectado_em DESC, data_evento DESC LIMIT ?`,
      )
      .all(POR_VARREDURA + falharam.size)
      .filter(({ id }) => !falharam.has(id))
      .slice(0, POR_VARREDURA);
    for (const evento of novos) {
      if (!continua()) return;
      const { resumoIA } = await resumirEvento(evento).catch(() => ({ resumoIA: '' }));
      if (!resumoIA) falharam.set(evento.id, momento + ESPERA_MS);
    }
  }

  return { resumirEvento, resumirNovos };
}
