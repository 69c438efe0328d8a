import { escolherAlertas, prioridadeDe } from '../../contracts/acompanhamento.js';
import { erro } from '../../http/recusa.js';
import type {
  AndamentosDoProcesso,
  EventoMonitor,
  FonteDoMonitor,
  PainelMonitor,
} from '../../shared/server/monitor-do-servidor.js';
import { exigirModulo, exigirVinculo, type Membro } from '../contas/sessoes.js';
import { lembrado, marcaDe } from '../diario.js';
import { quemPede, VISIVEIS, visaoDe } from '../registros/visibilidade.js';
import type { Banco } from '../transacao.js';
import type { Alvo, Evento } from './tabelas.js';

/** What members see of their office's followed lawsuits, each as far as he may see the lawsuit itself. */

const MAXIMO = { alvos: 2_000, alertas: 500, mostrados: 80, movimentacoes: 200 };

/** A member who may consult lawsuits, as the queries name him. */
type Leitor = Membro & { quem: ReturnType<typeof quemPede> };

export function exigirLeitor(db: Banco, token: string): Leitor {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'processos', 'visualizar', 'Peça ao gerente do escritório o acesso aos processos');
  return { ...membro, quem: quemPede(membro, 'processos') };
}

/** An entry of the office as its reader may see it. */
function obterEvento(db: Banco, { quem }: Leitor, id: string): Evento {
  const evento = db
    .prepare<object, Evento>(
      `SELECT e.* FROM monitor006_eventos e JOIN ${VISIVEIS} v ON v.id = e.registro_id
       WHERE e.id = @id AND e.escritorio_id = @escritorio`,
    )
    .get({ ...quem, id });
  return evento ?? erro('Esta novidade não existe mais', 404);
}

export function obterAlerta(db: Banco, leitor: Leitor, id: string): Evento {
  const evento = obterEvento(db, leitor, id);
  return evento.notificavel ? evento : erro('Esta novidade não existe mais', 404);
}

interface Situacao {
  ativo: boolean;
  ligada(fonte: FonteDoMonitor): boolean;
}

/** With the name of its lawsuit, and whether its reader has marked it. */
type EventoLido = Evento & { lido: 0 | 1; processo: string };

/** News of the numbers that the lawsuits have now: what was found for an earlier one says nothing about them. */
const ALERTAS = `SELECT e.*, v.titulo AS processo, EXISTS (
    SELECT 1 FROM monitor006_leituras l WHERE l.usuario_id = @usuario AND l.evento_id = e.id) AS lido
  FROM monitor006_eventos e
  JOIN monitor006_alvos a USING (escritorio_id, registro_id, fonte, numero)
  JOIN ${VISIVEIS} v ON v.id = e.registro_id
  WHERE e.escritorio_id = @escritorio AND e.notificavel = 1`;
const ULTIMOS_ALERTAS = `${ALERTAS} ORDER BY e.detectado_em DESC, e.data_evento DESC LIMIT ${MAXIMO.alertas}`;

const ALVOS = `FROM monitor006_alvos a JOIN ${VISIVEIS} v ON v.id = a.registro_id WHERE a.escritorio_id = @escritorio`;

/** The mark of what a member is shown, with what he has read of it. */
export function marcaDoPainel(db: Banco, token: string, { ativo, ligada }: Situacao): string {
  const { usuario, vinculo } = exigirLeitor(db, token);
  const ligadas = (['datajud', 'djen', 'tribunal'] as const).map(ligada);
  return [marcaDe(db, vinculo.escritorio_id, usuario.id, 'monitor', 'processos'), ativo, ...ligadas].join('.');
}

/** What is followed, which all see alike who may read the same lawsuits. */
function acompanhados(db: Banco, leitor: Leitor) {
  const { quem, vinculo } = leitor;
  const marca = marcaDe(db, vinculo.escritorio_id, visaoDe(db, leitor), 'monitor', 'processos');
  return lembrado(db, `alvos ${vinculo.escritorio_id} ${quem.gestor}`, marca, () => ({
    contagem: db
      .prepare<object, { acompanhados: number; comFalha: number }>(
        `SELECT count(*) AS acompanhados, total(a.ultima_falha <> '') AS comFalha ${ALVOS}`,
      )
      .get(quem)!,
    alvos: db
      .prepare<object, Alvo>(`SELECT a.* ${ALVOS} ORDER BY a.ultima_consulta DESC LIMIT ${MAXIMO.alvos}`)
      .all(quem),
  }));
}

export function painel(db: Banco, token: string, { ativo, ligada }: Situacao): PainelMonitor {
  const leitor = exigirLeitor(db, token);
  const { quem } = leitor;
  const { contagem, alvos } = acompanhados(db, leitor);
  const alertas = db.prepare<object, EventoLido>(ULTIMOS_ALERTAS).all(quem).map(comoAlerta);
  return {
    ativo,
    modo: 'Conferido de tempos em tempos',
    ...contagem,
    alvos: alvos.map((alvo) => ({
      registroId: alvo.registro_id,
      numero: alvo.numero,
      fonte: alvo.fonte,
      ultimaConsulta: alvo.ultima_consulta,
      ultimaFalha: alvo.ultima_falha,
      proximaConsulta: alvo.proxima_consulta,
      baseline: alvo.baseline === 1,
      habilitada: ligada(alvo.fonte),
    })),
    eventos: escolherAlertas(alertas, MAXIMO.mostrados),
    naoLidos:
      alertas.length < MAXIMO.alertas
        ? alertas.filter(({ lido }) => !lido).length
        : db.prepare<object, number>(`SELECT count(*) FROM (${ALERTAS}) WHERE NOT lido`).pluck().get(quem)!,
    fonte: 'DataJud (CNJ) e DJEN: confira na fonte oficial.',
  };
}

const comoAlerta = (evento: EventoLido): EventoMonitor => ({
  id: evento.id,
  registroId: evento.registro_id,
  processo: evento.processo,
  numero: evento.numero,
  fonte: evento.fonte,
  titulo: evento.titulo,
  dataEvento: evento.data_evento,
  detectadoEm: evento.detectado_em,
  lido: evento.lido === 1,
  resumoIA: evento.resumo_ia,
  tarefaId: evento.tarefa_id ?? '',
  prioridadeTriagem: prioridadeDe(evento.titulo),
});

export function andamentos(db: Banco, token: string, processoId: string): AndamentosDoProcesso {
  const { quem } = exigirLeitor(db, token);
  const processo = { ...quem, processoId };
  const visivel = db.prepare(`SELECT 1 FROM ${VISIVEIS} WHERE id = @processoId`).get(processo);
  if (!visivel) erro('Este processo não existe mais, ou você não tem acesso', 404);
  const alvos = db
    .prepare<object, Alvo>(
      'SELECT * FROM monitor006_alvos WHERE escritorio_id = @escritorio AND registro_id = @processoId ORDER BY fonte',
    )
    .all(processo);
  const eventos = db
    .prepare<object, Evento>(
      // The plus keeps the search to this lawsuit: in their order, all entries of the office would be gone through.
      `SELECT e.* FROM monitor006_eventos e JOIN monitor006_alvos a USING (escritorio_id, registro_id, fonte, numero)
       WHERE e.escritorio_id = @escritorio AND e.registro_id = @processoId
       ORDER BY +e.detectado_em DESC, e.data_evento DESC LIMIT ${MAXIMO.movimentacoes}`,
    )
    .all(processo);
  return {
    processoId,
    alvos: alvos.map((alvo) => ({
      numero: alvo.numero,
      fonte: alvo.fonte,
      ultimaConsulta: alvo.ultima_consulta,
      ultimaFalha: alvo.ultima_falha,
      baseline: alvo.baseline === 1,
    })),
    movimentacoes: eventos.map((evento) => ({
      titulo: evento.titulo,
      data: evento.data_evento,
      fonte: evento.fonte,
      detectadoEm: evento.detectado_em,
      descricao: evento.detalhes,
      novidade: evento.notificavel === 1,
    })),
  };
}

export function ler(db: Banco, token: string, id: string, em: string): { lido: true } {
  const leitor = exigirLeitor(db, token);
  const evento = obterEvento(db, leitor, id);
  db.prepare('INSERT OR IGNORE INTO monitor006_leituras (usuario_id, evento_id, lido_em) VALUES (?, ?, ?)').run(
    leitor.usuario.id,
    evento.id,
    em,
  );
  return { lido: true };
}
