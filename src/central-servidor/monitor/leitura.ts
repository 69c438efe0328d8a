import { createHash } from 'node:crypto';
import {
  conferir,
  desdeQuandoAvisar,
  juntarConferencias,
  maisNovosAntes,
  maisRecentes,
  prioridadeDe,
  type RespostasDoProcesso,
} from '../../contracts/acompanhamento.js';
import { erro } from '../../http/recusa.js';
import type { Conferencia } from '../../shared/consultation/conferencia.js';
import {
  type AndamentosDoProcesso,
  type EventoMonitor,
  type FonteDoMonitor,
  MAIS_NAO_LIDAS,
  type PainelMonitor,
  type PublicadoAntes,
} from '../../shared/server/monitor-do-servidor.js';
import { ordemDeTexto } from '../../shared/texto.js';
import { exigirModulo, exigirVinculo, type Membro } from '../contas/sessoes.js';
import { lembrado, marcaDe } from '../diario.js';
import { ABERTOS, quemPede, RESTRITOS, VISIVEIS, visaoDe } from '../registros/visibilidade.js';
import type { Banco } from '../transacao.js';
import type { Alvo, Evento } from './tabelas.js';

/** What members see of their office's followed lawsuits, each as far as he may see the lawsuit itself. */

const MAXIMO = { alvos: 100, mostrados: 80, movimentacoes: 200 };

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
  /** Whether a model explains what was found, when somebody asks for it. */
  resumos: boolean;
  ligada(fonte: FonteDoMonitor): boolean;
  agora: string;
}

const FONTES = ['datajud', 'djen', 'tribunal'] as const;

/** With the name of its lawsuit, and whether its reader has done with it. */
type EventoLido = Evento & { lido: 0 | 1; processo: string };

const novidadesEntre = (eventos: string): string => `FROM ${eventos} JOIN ${VISIVEIS} v ON v.id = e.registro_id
  WHERE e.escritorio_id = @escritorio AND e.notificavel = 1`;
const TODAS = 'monitor006_eventos e';
const DESTAS = 'json_each(@linhas) l CROSS JOIN monitor006_eventos e ON e.rowid = l.value';

/**
 * As its reader marked it last: without a moment he took it back. What colleagues had done with before he joined them is no
 * work of his; a reading that is dated before the news itself was dated by a clock that was behind, and is only its reader's.
 */
const LIDA = `coalesce(
  (SELECT l.lido_em <> '' FROM monitor006_leituras l WHERE l.evento_id = e.id AND l.usuario_id = @usuario),
  EXISTS (SELECT 1 FROM monitor006_leituras l WHERE l.evento_id = e.id AND l.lido_em >= e.detectado_em AND l.lido_em < @entrou))`;

/** Once read, what was found for a lawsuit's earlier number says nothing about it any more. */
const LIDA_E_ATUAL = `${LIDA} AND EXISTS (SELECT 1 FROM monitor006_alvos a WHERE a.escritorio_id = e.escritorio_id
  AND a.registro_id = e.registro_id AND a.fonte = e.fonte AND a.numero = e.numero)`;

const ultimas = (campos: string, eventos: string, quais: string): string =>
  `SELECT ${campos} ${novidadesEntre(eventos)} AND ${quais}
   ORDER BY e.detectado_em DESC, e.data_evento DESC, e.rowid DESC LIMIT @quantas`;

/** Whoever is silent is so by the clock, too: what tells it is reckoned anew each hour. */
const HORA = 'AAAA-MM-DDTHH'.length;

/** Of what colleagues read he is told nothing; of what one of them had read for him and takes back, he is. */
const assuntosDe = ({ id }: Membro['usuario']): string[] => ['alertas', 'processos', 'desmarcadas', `lidas.${id}`];

/** The mark of what a member is shown, with what he has read of it. */
export function marcaDoPainel(db: Banco, token: string, { ativo, resumos, ligada, agora }: Situacao): string {
  const { usuario, vinculo } = exigirLeitor(db, token);
  const marca = marcaDe(db, vinculo.escritorio_id, usuario.id, 'monitor', ...assuntosDe(usuario));
  return [marca, agora.slice(0, HORA), ativo, resumos, ...FONTES.map(ligada)].join('.');
}

/** Tells one state of who may see which lawsuits from another. */
function marcaDaVisao(db: Banco, leitor: Leitor): string {
  const escritorio = leitor.vinculo.escritorio_id;
  const restritos = lembrado(db, `restritos ${escritorio}`, marcaDe(db, escritorio, '', 'processos'), () => {
    const ids = db
      .prepare<string[], string>(
        "SELECT id FROM registros WHERE escritorio_id = ? AND tipo = 'processos' AND visibilidade = 'restrito' ORDER BY id",
      )
      .pluck()
      .all(escritorio);
    return createHash('sha256').update(ids.join()).digest('base64url');
  });
  return marcaDe(db, escritorio, `${visaoDe(db, leitor)}.${restritos}`);
}

/** Of all alerts, those that may be unread: what was so the last time, what came since, and whatever mark was taken back. */
const TALVEZ = `SELECT value FROM json_each(@linhas) UNION SELECT rowid FROM monitor006_eventos WHERE rowid > @ate AND notificavel
  UNION SELECT e.rowid FROM monitor006_leituras l JOIN monitor006_eventos e ON e.id = l.evento_id WHERE l.lido_em = ''`;

/**
 * The rows of what a member hasn't read, newest first, as far as they are counted. After years there are a hundred thousand
 * alerts, and all dashboards ask at once: from the second time on, few of them are looked at.
 */
function naoLidas(db: Banco, leitor: Leitor, entrou: string): readonly number[] {
  const ultima = lembrado(db, `naoLidas ${leitor.usuario.id}`, marcaDaVisao(db, leitor), () => ({
    linhas: [] as readonly number[],
    ate: 0,
  }));
  const ler = (sql: string, valores: object) => db.prepare<object, number>(sql).pluck().all(valores);
  const procurar = (eventos: string, linhas: readonly number[] = []) =>
    ler(ultimas('e.rowid', eventos, `NOT ${LIDA}`), {
      ...{ ...leitor.quem, entrou, quantas: MAIS_NAO_LIDAS },
      linhas: JSON.stringify(linhas),
    });
  const [ate = 0] = ler('SELECT max(rowid) FROM monitor006_eventos', {});
  const talvez = ultima.ate ? ler(TALVEZ, { linhas: JSON.stringify(ultima.linhas), ate: ultima.ate }) : [];
  let linhas = procurar(DESTAS, talvez);
  // Behind as many as are counted, others wait for their turn.
  const faltam = ultima.linhas.length === MAIS_NAO_LIDAS && linhas.length < MAIS_NAO_LIDAS;
  if (!ultima.ate || faltam) linhas = procurar(TODAS);
  Object.assign(ultima, { linhas, ate });
  return linhas;
}

/** What a member hasn't read, however old, goes before what he has. Reckoned anew after real news alone. */
function alertas(db: Banco, leitor: Leitor): Pick<PainelMonitor, 'eventos' | 'naoLidos'> {
  const { usuario, vinculo } = leitor;
  const marca = marcaDe(db, vinculo.escritorio_id, visaoDe(db, leitor), ...assuntosDe(usuario));
  return lembrado(db, `alertas ${usuario.id}`, marca, () => {
    // Invited first, or with an account first.
    const entrou = db
      .prepare<string[], string>(
        'SELECT max(v.criado_em, u.criado_em) FROM vinculos v JOIN usuarios u ON u.id = v.usuario_id WHERE v.id = ?',
      )
      .pluck()
      .get(vinculo.vinculo_id)!;
    const linhas = naoLidas(db, leitor, entrou);
    const ler = (lido: 0 | 1, eventos: string, quais: string, quantas: number) =>
      db
        .prepare<object, EventoLido>(ultimas(`e.*, v.titulo AS processo, ${lido} AS lido`, eventos, quais))
        .all({ ...leitor.quem, entrou, quantas, linhas: JSON.stringify(linhas.slice(0, quantas)) });
    const novas = ler(0, DESTAS, 'true', MAXIMO.mostrados);
    const lidas = ler(1, TODAS, LIDA_E_ATUAL, MAXIMO.mostrados - novas.length);
    return {
      eventos: [...novas, ...lidas].map(comoAlerta).sort((a, b) => ordemDeTexto(b.detectadoEm, a.detectadoEm)),
      naoLidos: linhas.length,
    };
  });
}

/**
 * What the gazette had of lawsuits that were registered lately: their offices may have taken them over because of it. One
 * that is registered anew from its copy is long known there.
 */
function publicadosAntes(db: Banco, leitor: Leitor, agora: string): PainelMonitor['publicadosAntes'] {
  const { usuario, vinculo } = leitor;
  const visao = `${visaoDe(db, leitor)} ${agora.slice(0, HORA)}`;
  const marca = marcaDe(db, vinculo.escritorio_id, visao, 'monitor', 'alertas', 'processos');
  // From the few new lawsuits on: the other way round, all that was ever found is gone through.
  const ler = () =>
    db
      .prepare<object, PublicadoAntes & { cadastradoEm: string }>(
        `SELECT r.id AS registroId, v.titulo AS processo, r.criado_em AS cadastradoEm, e.data_evento AS data
       FROM registros r CROSS JOIN monitor006_alvos a
         ON a.escritorio_id = r.escritorio_id AND a.registro_id = r.id AND a.fonte = 'djen'
       CROSS JOIN monitor006_eventos e USING (escritorio_id, registro_id, fonte, numero) JOIN ${VISIVEIS} v ON v.id = r.id
       WHERE r.escritorio_id = @escritorio AND r.tipo = 'processos' AND r.origem IS NULL AND r.criado_em >= @desde AND e.notificavel = 0
         AND NOT EXISTS (SELECT 1 FROM monitor006_eventos c INDEXED BY idx_monitor006_eventos_numero
           CROSS JOIN registros copia ON copia.id = c.registro_id AND copia.origem IS NOT NULL
           WHERE c.escritorio_id = a.escritorio_id AND c.numero = a.numero AND c.detectado_em < r.criado_em)`,
      )
      .all({ ...leitor.quem, desde: desdeQuandoAvisar(agora) });
  return lembrado(db, `publicados ${usuario.id}`, marca, () => maisNovosAntes(ler(), agora));
}

interface Acompanhados {
  acompanhados: number;
  comFalha: number;
  conferencia: Conferencia;
  /** Those asked last. */
  alvos: readonly Alvo[];
}

/** What is followed of some lawsuits, and who has answered for it. */
function acompanharDe(db: Banco, processos: string, quem: object, { ligada, agora }: Situacao): Acompanhados {
  // From the lawsuits to their sources: the other way round, all sources of the office are gone through for a few.
  const alvos = `FROM ${processos} v CROSS JOIN monitor006_alvos a
    ON a.escritorio_id = @escritorio AND a.registro_id = v.id`;
  // A court that was read in part says nothing about the rest.
  const de = (fonte: FonteDoMonitor) =>
    `max(iif(a.fonte = '${fonte}' AND a.falta = '', a.ultima_consulta, NULL)) AS ${fonte}`;
  const respostas = db
    .prepare<object, RespostasDoProcesso & { fontes: number; falhas: number; noDiario: 0 | 1 }>(
      `SELECT count(*) AS fontes, max(a.fonte = 'djen') AS noDiario, ${FONTES.map(de)}, max(a.ultima_falha <> '') AS falhou,
         max(a.fonte = 'djen' AND a.ultima_falha <> '') AS djenFalhou,
         total(a.ultima_falha <> '' AND a.fonte IN (SELECT value FROM json_each(@ligadas))) AS falhas
       ${alvos} GROUP BY a.registro_id`,
    )
    .all({ ...quem, ligadas: JSON.stringify(FONTES.filter(ligada)) });
  return {
    acompanhados: respostas.reduce((soma, { fontes }) => soma + fontes, 0),
    comFalha: respostas.reduce((soma, { falhas }) => soma + falhas, 0),
    // A copy that was registered anew may still ask one source, and counts there.
    conferencia: conferir(
      respostas.filter(({ noDiario }) => noDiario),
      agora,
    ),
    alvos: db
      .prepare<object, Alvo>(`SELECT a.* ${alvos} ORDER BY a.ultima_consulta DESC LIMIT ${MAXIMO.alvos}`)
      .all(quem),
  };
}

/** What a member sees of it: the lawsuits that are open to all, and the restricted ones that he may read. */
function acompanhados(db: Banco, leitor: Leitor, situacao: Situacao): Acompanhados {
  const { quem, vinculo } = leitor;
  const escritorio = vinculo.escritorio_id;
  const hora = situacao.agora.slice(0, HORA);
  const marca = marcaDe(db, escritorio, [...FONTES.filter(situacao.ligada), hora].join(), 'monitor', 'processos');
  const abertos = lembrado(db, `alvos ${escritorio}`, marca, () => acompanharDe(db, ABERTOS, quem, situacao));
  const visao = visaoDe(db, leitor);
  if (visao === 'membro') return abertos;
  const restritos = lembrado(db, `alvos ${escritorio} ${visao}`, marca, () =>
    acompanharDe(db, RESTRITOS, quem, situacao),
  );
  return {
    acompanhados: abertos.acompanhados + restritos.acompanhados,
    comFalha: abertos.comFalha + restritos.comFalha,
    conferencia: juntarConferencias(abertos.conferencia, restritos.conferencia),
    alvos: [...abertos.alvos, ...restritos.alvos]
      .sort((a, b) => ordemDeTexto(b.ultima_consulta ?? '', a.ultima_consulta ?? ''))
      .slice(0, MAXIMO.alvos),
  };
}

export function painel(db: Banco, token: string, situacao: Situacao): PainelMonitor {
  const { ativo, resumos, ligada } = situacao;
  const leitor = exigirLeitor(db, token);
  const { alvos, ...acompanhamento } = acompanhados(db, leitor, situacao);
  return {
    ativo,
    resumos,
    modo: 'Conferido de tempos em tempos',
    ...acompanhamento,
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
    ...alertas(db, leitor),
    publicadosAntes: publicadosAntes(db, leitor, situacao.agora),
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

/**
 * What was found of a lawsuit for the number that it has now. A copy keeps its own, and isn't followed any more once it was
 * registered anew.
 */
export const DO_PROCESSO = `FROM monitor006_eventos e LEFT JOIN monitor006_alvos a USING (escritorio_id, registro_id, fonte)
  WHERE e.escritorio_id = @escritorio AND e.registro_id = @processoId AND e.numero = coalesce(a.numero, iif(
    EXISTS (SELECT 1 FROM registros WHERE id = @processoId AND origem IS NOT NULL), e.numero, ''))`;

export function andamentos(db: Banco, token: string, processoId: string, ativo: boolean): AndamentosDoProcesso {
  const { quem } = exigirLeitor(db, token);
  const processo = { ...quem, processoId };
  const visivel = db.prepare(`SELECT 1 FROM ${VISIVEIS} WHERE id = @processoId`).get(processo);
  if (!visivel) erro('Este processo não existe mais, ou você não tem acesso', 404);
  const alvos = db
    .prepare<object, Alvo>(
      'SELECT * FROM monitor006_alvos WHERE escritorio_id = @escritorio AND registro_id = @processoId ORDER BY fonte',
    )
    .all(processo);
  const movimentacoes = db
    .prepare<object, Evento>(`SELECT e.* ${DO_PROCESSO}`)
    .all(processo)
    .map((evento) => ({
      titulo: evento.titulo,
      data: evento.data_evento,
      fonte: evento.fonte,
      detectadoEm: evento.detectado_em,
      descricao: evento.detalhes,
      novidade: evento.notificavel === 1,
    }));
  return {
    processoId,
    ativo,
    alvos: alvos.map((alvo) => ({
      numero: alvo.numero,
      fonte: alvo.fonte,
      ultimaConsulta: alvo.ultima_consulta,
      ultimaFalha: alvo.ultima_falha,
      falta: alvo.falta,
      baseline: alvo.baseline === 1,
    })),
    total: movimentacoes.length,
    movimentacoes: maisRecentes(movimentacoes, MAXIMO.movimentacoes),
  };
}

function anotarLeitura(db: Banco, token: string, id: string, em: string): void {
  const leitor = exigirLeitor(db, token);
  const evento = obterEvento(db, leitor, id);
  db.prepare(
    `INSERT INTO monitor006_leituras (usuario_id, evento_id, lido_em) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET lido_em = excluded.lido_em WHERE (lido_em = '') <> (excluded.lido_em = '')`,
  ).run(leitor.usuario.id, evento.id, em);
}

export function ler(db: Banco, token: string, id: string, em: string): { lido: true } {
  anotarLeitura(db, token, id, em);
  return { lido: true };
}

export function desler(db: Banco, token: string, id: string): { lido: false } {
  anotarLeitura(db, token, id, '');
  return { lido: false };
}
