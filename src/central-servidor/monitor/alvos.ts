import { randomUUID } from 'node:crypto';
import {
  assinatura,
  type EntradaMonitor,
  esperaApos,
  primeiroNumero,
  type RespostaDeFonte,
} from '../../contracts/acompanhamento.js';
import { comparar, type EntradaGuardada } from '../../contracts/leitura-do-monitor.js';
import type { FonteDoMonitor } from '../../shared/server/monitor-do-servidor.js';
import { comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { numerosDe } from '../diario.js';
import { type Banco, transacao } from '../transacao.js';
import type { Alvo } from './tabelas.js';

/** Which sources follow which lawsuits, and what they have told. */

/** The sources that know every lawsuit. */
const SEMPRE: readonly FonteDoMonitor[] = ['datajud', 'djen'];

const CAMPOS_DO_NUMERO = ['numeroCNJ', 'numeroCnj', 'numeroProcesso', 'cnj', 'numero'];

/** The number by which the courts know a stored lawsuit; empty when it has none. */
export function numeroRegistro({ conteudo }: { conteudo: string | null }): string {
  if (!conteudo) return '';
  try {
    const campos = comoRegistro(JSON.parse(conteudo)) ?? {};
    return primeiroNumero(CAMPOS_DO_NUMERO.map((campo) => campos[campo]));
  } catch {
    return '';
  }
}

interface Seguido {
  id: string;
  escritorio_id: string;
  /** Whether it was copied from a desktop, and then whether others than managers were let in. */
  copia: 0 | 1;
  aberta: 0 | 1;
  /** Its sources as they stand, each with its number. */
  alvos: string | null;
}

const PROCESSOS_ATIVOS = `registros r JOIN escritorios e ON e.id = r.escritorio_id
  WHERE r.tipo = 'processos' AND e.status = 'ativo'`;

/**
 * Copies don't change: what still counts is registered anew. From the first answer for the new record on, a source tells
 * its news there, where whoever sees the copy must see them too. A court that has refused both, and never answered for
 * either, is asked for one.
 */
function assumidas(db: Banco): (copia: Seguido, fonte: FonteDoMonitor, numero: string) => boolean {
  const novas = db
    .prepare<[], { fonte: string; restrito: 0 | 1 }>(
      `SELECT a.escritorio_id || a.fonte || a.numero AS fonte, min(r.visibilidade = 'restrito') AS restrito
       FROM monitor006_alvos a JOIN registros r ON r.id = a.registro_id WHERE r.origem IS NULL
         AND (a.baseline OR a.fonte = 'tribunal' AND a.falhas AND NOT EXISTS (SELECT 1 FROM monitor006_alvos c
           WHERE c.escritorio_id = a.escritorio_id AND c.numero = a.numero AND c.fonte = a.fonte AND c.baseline))
       GROUP BY 1`,
    )
    .all();
  const restritas = new Map(novas.map(({ fonte, restrito }) => [fonte, restrito]));
  return ({ escritorio_id, aberta }, fonte, numero) => {
    const restrita = restritas.get(escritorio_id + fonte + numero);
    return restrita === 0 || (restrita === 1 && !aberta);
  };
}

/** When a source last told something of a lawsuit under a number. */
const CONTADA_EM = `(SELECT max(detectado_em) FROM monitor006_eventos
  WHERE escritorio_id = @escritorio AND registro_id = @id AND fonte = @fonte AND numero = @numero)`;

/**
 * Gives every lawsuit of the active offices its sources and takes them from all others. A number of which nothing is known
 * begins anew; one that comes back, after a slip or a suspension, goes on where it was. Answers how many were added. Where
 * a lawsuit is named, only that one is looked at: whoever saves it waits.
 */
export function sincronizar(db: Banco, em: string, temRobo: (numero: string) => boolean, so?: string): number {
  const seguir = db.prepare(
    `INSERT INTO monitor006_alvos (escritorio_id, registro_id, fonte, numero, proxima_consulta, ultima_consulta, baseline)
     SELECT @escritorio, @id, @fonte, @numero, @em, contada, contada IS NOT NULL FROM (SELECT ${CONTADA_EM} AS contada)
     WHERE true ON CONFLICT DO UPDATE SET numero = excluded.numero, baseline = excluded.baseline,
       proxima_consulta = excluded.proxima_consulta, ultima_consulta = excluded.ultima_consulta, falhas = 0,
       ultima_falha = '', falta = '' WHERE numero <> excluded.numero`,
  );
  const largar = db.prepare(
    `DELETE FROM monitor006_alvos WHERE escritorio_id = ? AND registro_id = ?
     AND fonte NOT IN (SELECT value FROM json_each(?))`,
  );
  const contar = db.prepare<[], number>('SELECT count(*) FROM monitor006_alvos').pluck();
  const lerConteudo = db.prepare<string[], { conteudo: string | null }>('SELECT conteudo FROM registros WHERE id = ?');
  const numeros = numerosDe(db);
  function numeroDe(id: string): string {
    const numero = numeros.get(id) ?? numeroRegistro(lerConteudo.get(id)!);
    numeros.set(id, numero);
    return numero;
  }
  return transacao(db, () => {
    const processos = db
      .prepare<object, Seguido>(
        `SELECT r.id, r.escritorio_id, r.origem IS NOT NULL AS copia, r.origem IS NOT NULL AND EXISTS (
           SELECT 1 FROM permissoes_registros p WHERE p.registro_id = r.id AND p.pode_ler = 1) AS aberta, (SELECT group_concat(a.fonte || ' ' || a.numero)
           FROM monitor006_alvos a WHERE a.escritorio_id = r.escritorio_id AND a.registro_id = r.id) AS alvos
         FROM ${PROCESSOS_ATIVOS} ${so ? 'AND r.id = @so' : ''} ORDER BY copia`,
      )
      .all({ so });
    let assumida: ReturnType<typeof assumidas> | undefined;
    let seguidos = 0;
    let criados = 0;
    for (const processo of processos) {
      const { id, escritorio_id, alvos } = processo;
      const numero = numeroDe(id);
      // The copies come last: by then all new records are followed.
      if (processo.copia) assumida ??= assumidas(db);
      const fontes = (numero ? [...SEMPRE, ...(temRobo(numero) ? (['tribunal'] as const) : [])] : []).filter(
        (fonte) => !processo.copia || !assumida?.(processo, fonte, numero),
      );
      seguidos += fontes.length;
      // Nearly all of them are as they were a minute ago.
      if ((alvos ?? '') === fontes.map((fonte) => `${fonte} ${numero}`).join()) continue;
      criados += fontes.filter((fonte) => !alvos?.includes(`${fonte} `)).length;
      largar.run(escritorio_id, id, JSON.stringify(fontes));
      for (const fonte of fontes) seguir.run({ escritorio: escritorio_id, id, fonte, numero, em });
    }
    // Lawsuits that are gone, and those of suspended offices.
    if (!so && contar.get() !== seguidos) {
      db.exec(`DELETE FROM monitor006_alvos WHERE registro_id NOT IN (SELECT r.id FROM ${PROCESSOS_ATIVOS})`);
    }
    return criados;
  });
}

const LIMITES = { chave: 180, chaveAntiga: 180, codigo: 30, titulo: 250, data: 35, detalhes: 1_000 };

/** An entry as it is stored and signed. */
function cortar(entrada: EntradaMonitor): Required<EntradaMonitor> {
  const campo = (nome: keyof typeof LIMITES) => comoTexto(entrada[nome]).slice(0, LIMITES[nome]);
  return {
    chave: campo('chave'),
    chaveAntiga: campo('chaveAntiga'),
    codigo: campo('codigo'),
    titulo: campo('titulo') || 'Movimentação',
    data: campo('data'),
    detalhes: campo('detalhes'),
  };
}

export type Guardado = { novos: number; baselineInicial: boolean; recebidos: number } | { novos: 0; descartado: true };

const obter = (db: Banco, { escritorio_id, registro_id, fonte }: Alvo): Alvo | undefined =>
  db
    .prepare<string[], Alvo>('SELECT * FROM monitor006_alvos WHERE escritorio_id = ? AND registro_id = ? AND fonte = ?')
    .get(escritorio_id, registro_id, fonte);

interface Momento {
  em: string;
  /** When the source is asked again. */
  proxima: string;
}

const GUARDADAS = `SELECT fonte, numero, assinatura, titulo, coalesce(data_evento, '') AS data, notificavel AS contada
  FROM monitor006_eventos e WHERE e.escritorio_id = @escritorio_id`;

/** Of a copy, what its new record told while it took its place; of a new record, what its copy had told until then. */
const NO_OUTRO = `${GUARDADAS} AND e.numero = @numero AND EXISTS (
  SELECT 1 FROM registros este JOIN registros outro ON outro.id = e.registro_id WHERE este.id = @registro_id AND iif(
    este.origem IS NULL,
    NOT @baseline AND outro.origem IS NOT NULL AND e.detectado_em < este.criado_em,
    outro.origem IS NULL AND (outro.visibilidade = 'escritorio'
      OR NOT EXISTS (SELECT 1 FROM permissoes_registros p WHERE p.registro_id = este.id AND p.pode_ler = 1))))`;

/** What is known of a lawsuit before a source answers. */
function lembrar(db: Banco, alvo: Alvo) {
  const ler = <L>(sql: string) => db.prepare<object, L>(sql).all(alvo);
  // A new record goes on where its copy was when it was registered.
  const respostas = ler<{ fonte: FonteDoMonitor; em: string }>(
    `SELECT a.fonte, a.ultima_consulta AS em FROM monitor006_alvos a JOIN registros r ON r.id = a.registro_id
     JOIN registros este ON este.id = @registro_id
     WHERE a.escritorio_id = @escritorio_id AND a.numero = @numero AND a.baseline AND (r.id = este.id OR NOT @baseline
       AND este.origem IS NULL AND r.origem IS NOT NULL AND a.ultima_consulta < este.criado_em) ORDER BY r.id = este.id`,
  );
  const [registro] = ler<{ criado_em: string | null }>(
    `SELECT min(criado_em) AS criado_em FROM registros WHERE id = @registro_id OR origem IS NOT NULL
       AND EXISTS (SELECT 1 FROM registros WHERE id = @registro_id AND origem IS NULL) AND id IN (
         SELECT registro_id FROM monitor006_alvos WHERE escritorio_id = @escritorio_id AND numero = @numero UNION ALL
         SELECT registro_id FROM monitor006_eventos WHERE escritorio_id = @escritorio_id AND numero = @numero)`,
  );
  return {
    guardadas: ler<EntradaGuardada>(`${GUARDADAS} AND e.registro_id = @registro_id`),
    daCopia: ler<EntradaGuardada>(NO_OUTRO),
    respostas: Object.fromEntries(respostas.map(({ fonte, em }) => [fonte, em])),
    seguidoEm: registro?.criado_em ?? '',
  };
}

/** Stores the answer of a source, and tells what of it is news. */
export function baseline(db: Banco, alvo: Alvo, entradas: RespostaDeFonte, { em, proxima }: Momento): Guardado {
  const { escritorio_id, registro_id, fonte, numero } = alvo;
  const recebidas = new Map(
    entradas.filter(comoRegistro).map((entrada) => {
      const cortada = cortar(entrada);
      return [assinatura(fonte, numero, cortada), cortada];
    }),
  );
  const renovar = db.prepare(
    `UPDATE monitor006_eventos SET assinatura = @atual
     WHERE escritorio_id = @escritorio_id AND registro_id = @registro_id AND fonte = @fonte AND assinatura = @antiga`,
  );
  const inserir = db.prepare(
    `INSERT INTO monitor006_eventos
     (id, escritorio_id, registro_id, fonte, assinatura, numero, titulo, data_evento, detalhes, detectado_em, notificavel)
     VALUES (@id, @escritorio_id, @registro_id, @fonte, @assinatura, @numero, @titulo, @data, @detalhes, @em, @nova)`,
  );
  return transacao(db, () => {
    const atual = obter(db, alvo);
    if (atual?.numero !== numero) return { novos: 0, descartado: true };
    const { ineditas, renovadas } = comparar({
      ...{ fonte, numero, agora: em, entradas: [...recebidas.values()] },
      ...lembrar(db, atual),
    });
    for (const [antiga, nova] of renovadas) renovar.run({ ...atual, antiga, atual: nova });
    for (const { entrada, nova, ...inedita } of ineditas) {
      inserir.run({ ...atual, ...entrada, ...inedita, nova: Number(nova), id: randomUUID(), em });
      if (!nova) continue;
      registrarEvento(
        db,
        { usuario: { id: 'monitor-006', email: 'Vestorin Monitor' }, vinculo: { escritorio_id } },
        { modulo: 'processos', acao: 'nova movimentação', registroId: registro_id, titulo: entrada.titulo },
      );
    }
    db.prepare(
      `UPDATE monitor006_alvos SET baseline = 1, ultima_tentativa = ?, ultima_consulta = ?, proxima_consulta = ?,
       ultima_falha = '', falhas = 0, falta = ? WHERE escritorio_id = ? AND registro_id = ? AND fonte = ?`,
    ).run(em, em, proxima, entradas.falta ?? '', escritorio_id, registro_id, fonte);
    const novos = ineditas.filter(({ nova }) => nova).length;
    return { novos, baselineInicial: !atual.baseline, recebidos: recebidas.size };
  });
}

/** Notes a failure and leaves the source alone for a while, longer after each one in a row. */
export function falha(db: Banco, alvo: Alvo, erro: unknown, em: string, intervaloMs: number): void {
  const atual = obter(db, alvo);
  if (atual?.numero !== alvo.numero) return;
  const falhas = atual.falhas + 1;
  const espera = Math.min(intervaloMs, esperaApos(falhas));
  db.prepare(
    `UPDATE monitor006_alvos SET ultima_tentativa = ?, proxima_consulta = ?, falhas = ?, ultima_falha = ?
     WHERE escritorio_id = ? AND registro_id = ? AND fonte = ?`,
  ).run(
    em,
    new Date(Date.parse(em) + espera).toISOString(),
    falhas,
    (mensagemDe(erro) || 'A fonte não respondeu').slice(0, 200),
    atual.escritorio_id,
    atual.registro_id,
    atual.fonte,
  );
}
