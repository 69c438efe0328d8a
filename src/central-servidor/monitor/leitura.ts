import { escolherAlertas, prioridadeDe } from '../../contracts/acompanhamento.js';
import { erro } from '../../contracts/recusa.js';
import type {
  AndamentosDoProcesso,
  EventoMonitor,
  FonteDoMonitor,
  PainelMonitor,
} from '../../shared/monitor-do-servidor.js';
import { idsVisiveis } from '../registros.js';
import { exigirVinculo, type Membro, moduloPermitido } from '../sessoes.js';
import type { Banco } from '../transacao.js';
import type { Alvo, Evento } from './tabelas.js';

/** What members see of their office's followed lawsuits, each as far as he may see the lawsuit itself. */

const MAXIMO = { alvos: 2_000, alertas: 500, mostrados: 80, movimentacoes: 200 };

type Leitor = Membro & { visiveis: ReadonlySet<string> };

export function exigirLeitor(db: Banco, token: string): Leitor {
  const membro = exigirVinculo(db, token);
  if (!moduloPermitido(membro.vinculo, 'processos', 'visualizar')) erro('Sem permissão para processos', 403);
  return { ...membro, visiveis: idsVisiveis(db, membro) };
}

/** An entry of the office as its reader may see it. */
export function obterEvento(db: Banco, { vinculo, visiveis }: Leitor, id: string): Evento {
  const evento = db
    .prepare<string[], Evento>('SELECT * FROM monitor006_eventos WHERE id = ? AND escritorio_id = ?')
    .get(id, vinculo.escritorio_id);
  return evento && visiveis.has(evento.registro_id) ? evento : erro('Alerta não encontrado', 404);
}

export function obterAlerta(db: Banco, leitor: Leitor, id: string): Evento {
  const evento = obterEvento(db, leitor, id);
  return evento.notificavel ? evento : erro('Alerta não encontrado', 404);
}

interface Situacao {
  ativo: boolean;
  ligada(fonte: FonteDoMonitor): boolean;
}

/** With the name of its lawsuit, and whether its reader has marked it. */
type EventoLido = Evento & { lido: 0 | 1; processo: string };

export function painel(db: Banco, token: string, { ativo, ligada }: Situacao): PainelMonitor {
  const { usuario, vinculo, visiveis } = exigirLeitor(db, token);
  const alvos = db
    .prepare<[string], Alvo>(
      'SELECT * FROM monitor006_alvos WHERE escritorio_id = ? ORDER BY ultima_consulta DESC NULLS LAST',
    )
    .all(vinculo.escritorio_id)
    .filter(({ registro_id }) => visiveis.has(registro_id));
  const atuais = new Set(alvos.map(({ registro_id, fonte, numero }) => `${registro_id}|${fonte}|${numero}`));

  const alertas: EventoMonitor[] = [];
  const guardados = db
    .prepare<string[], EventoLido>(
      `SELECT e.*, l.evento_id IS NOT NULL AS lido, r.titulo AS processo FROM monitor006_eventos e
       JOIN registros r ON r.id = e.registro_id
       LEFT JOIN monitor006_leituras l ON l.usuario_id = ? AND l.evento_id = e.id
       WHERE e.escritorio_id = ? AND e.notificavel = 1 ORDER BY e.detectado_em DESC, e.data_evento DESC`,
    )
    .iterate(usuario.id, vinculo.escritorio_id);
  for (const evento of guardados) {
    // A lawsuit that was given another number has nothing to do with what was found for the earlier one.
    if (!atuais.has(`${evento.registro_id}|${evento.fonte}|${evento.numero}`)) continue;
    alertas.push(comoAlerta(evento));
    if (alertas.length === MAXIMO.alertas) break;
  }

  return {
    ativo,
    modo: 'Monitoramento periódico em servidor (sem garantia de tempo real)',
    alvos: alvos.slice(0, MAXIMO.alvos).map((alvo) => ({
      registroId: alvo.registro_id,
      numero: alvo.numero,
      fonte: alvo.fonte,
      ultimaConsulta: alvo.ultima_consulta,
      ultimaFalha: alvo.ultima_falha,
      proximaConsulta: alvo.proxima_consulta,
      baseline: alvo.baseline === 1,
      habilitada: ligada(alvo.fonte),
    })),
    acompanhados: alvos.length,
    comFalha: alvos.filter(({ ultima_falha }) => ultima_falha).length,
    eventos: escolherAlertas(alertas, MAXIMO.mostrados),
    naoLidos: alertas.filter(({ lido }) => !lido).length,
    fonte:
      'CNJ/DataJud (quando autorizado) e DJEN: consultas gratuitas na origem, dados não revendidos pelo Vestorin. Conferência oficial obrigatória.',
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
  const { vinculo, visiveis } = exigirLeitor(db, token);
  if (!visiveis.has(processoId)) erro('Processo indisponível para este usuário', 404);
  const alvos = db
    .prepare<string[], Alvo>(
      'SELECT * FROM monitor006_alvos WHERE escritorio_id = ? AND registro_id = ? ORDER BY fonte',
    )
    .all(vinculo.escritorio_id, processoId);
  const eventos = db
    .prepare<(string | number)[], Evento>(
      `SELECT e.* FROM monitor006_eventos e
       JOIN monitor006_alvos a USING (escritorio_id, registro_id, fonte, numero)
       WHERE e.escritorio_id = ? AND e.registro_id = ? ORDER BY e.detectado_em DESC, e.data_evento DESC LIMIT ?`,
    )
    .all(vinculo.escritorio_id, processoId, MAXIMO.movimentacoes);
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
