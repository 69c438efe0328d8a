import { randomUUID } from 'node:crypto';
import {
  assinatura,
  assinaturaAntiga,
  type EntradaMonitor,
  esperaApos,
  primeiroNumero,
} from '../../contracts/acompanhamento.js';
import type { FonteDoMonitor } from '../../shared/server/monitor-do-servidor.js';
import { comoRegistro, comoTexto, mensagemDe } from '../../shared/texto.js';
import { registrarEvento } from '../atividade/atividade.js';
import { type Banco, transacao } from '../transacao.js';
import type { Alvo } from './tabelas.js';

/** Which sources follow which lawsuits, and what they have told. */

/** The sources that know every lawsuit. */
const SEMPRE: readonly FonteDoMonitor[] = ['datajud', 'djen'];

const CAMPOS_DO_NUMERO = ['numeroCNJ', 'numeroCnj', 'numeroProcesso', 'cnj', 'numero'];

/** The number by which the courts know a stored lawsuit; empty when it has none. */
function numeroRegistro({ conteudo }: { conteudo: string | null }): string {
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
  conteudo: string | null;
  /** Its sources as they stand, each with its number. */
  alvos: string | null;
}

const PROCESSOS_ATIVOS = `registros r JOIN escritorios e ON e.id = r.escritorio_id
  WHERE r.tipo = 'processos' AND e.status = 'ativo'`;

/**
 * Gives every lawsuit of the active offices its sources and takes them from all others. Another number begins anew: what
 * was found for the earlier one says nothing about it. Answers how many were added.
 */
export function sincronizar(db: Banco, em: string, temRobo: (numero: string) => boolean): number {
  const seguir = db.prepare(
    `INSERT INTO monitor006_alvos (escritorio_id, registro_id, fonte, numero, proxima_consulta) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET numero = excluded.numero, baseline = 0, proxima_consulta = excluded.proxima_consulta,
       falhas = 0, ultima_falha = '' WHERE numero <> excluded.numero`,
  );
  const largar = db.prepare(
    `DELETE FROM monitor006_alvos WHERE escritorio_id = ? AND registro_id = ?
     AND fonte NOT IN (SELECT value FROM json_each(?))`,
  );
  const contar = db.prepare<[], number>('SELECT count(*) FROM monitor006_alvos').pluck();
  return transacao(db, () => {
    const processos = db
      .prepare<[], Seguido>(
        `SELECT r.id, r.escritorio_id, r.conteudo, (SELECT group_concat(a.fonte || ' ' || a.numero)
           FROM monitor006_alvos a WHERE a.escritorio_id = r.escritorio_id AND a.registro_id = r.id) AS alvos
         FROM ${PROCESSOS_ATIVOS}`,
      )
      .all();
    let seguidos = 0;
    let criados = 0;
    for (const processo of processos) {
      const { id, escritorio_id, alvos } = processo;
      const numero = numeroRegistro(processo);
      const fontes = numero ? [...SEMPRE, ...(temRobo(numero) ? ['tribunal'] : [])] : [];
      seguidos += fontes.length;
      // Nearly all of them are as they were a minute ago.
      if ((alvos ?? '') === fontes.map((fonte) => `${fonte} ${numero}`).join()) continue;
      criados += fontes.filter((fonte) => !alvos?.includes(`${fonte} `)).length;
      largar.run(escritorio_id, id, JSON.stringify(fontes));
      for (const fonte of fontes) seguir.run(escritorio_id, id, fonte, numero, em);
    }
    // Lawsuits that are gone, and those of suspended offices.
    if (contar.get() !== seguidos) {
      db.exec(`DELETE FROM monitor006_alvos WHERE registro_id NOT IN (SELECT r.id FROM ${PROCESSOS_ATIVOS})`);
    }
    return criados;
  });
}

const LIMITES = { chave: 180, codigo: 30, titulo: 250, data: 35, detalhes: 1_000 };

/** An entry as it is stored and signed. */
function cortar(entrada: EntradaMonitor): Required<Omit<EntradaMonitor, 'chaveAntiga'>> {
  const campo = (nome: keyof typeof LIMITES) => comoTexto(entrada[nome]).slice(0, LIMITES[nome]);
  return {
    chave: campo('chave'),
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

/** Stores the answer of a source. What stands in its first one was there before; what comes later is news. */
export function baseline(
  db: Banco,
  alvo: Alvo,
  entradas: readonly EntradaMonitor[],
  { em, proxima }: Momento,
): Guardado {
  const { escritorio_id, registro_id, fonte, numero } = alvo;
  const porAssinatura = new Map(
    entradas.filter(comoRegistro).map(({ chaveAntiga, ...entrada }) => {
      const cortada = cortar(entrada);
      const antiga = assinaturaAntiga(fonte, numero, { ...cortada, chaveAntiga });
      return [assinatura(fonte, numero, cortada), { ...cortada, antiga }];
    }),
  );
  const renovar = db.prepare(
    `UPDATE OR IGNORE monitor006_eventos SET assinatura = @assinatura
     WHERE escritorio_id = @escritorio_id AND registro_id = @registro_id AND fonte = @fonte AND assinatura = @antiga`,
  );
  const inserir = db.prepare(
    `INSERT INTO monitor006_eventos
     (id, escritorio_id, registro_id, fonte, assinatura, numero, titulo, data_evento, detalhes, detectado_em, notificavel)
     VALUES (@id, @escritorio_id, @registro_id, @fonte, @assinatura, @numero, @titulo, @data, @detalhes, @em, @baseline)
     ON CONFLICT (escritorio_id, registro_id, fonte, assinatura) DO NOTHING`,
  );
  return transacao(db, () => {
    const atual = obter(db, alvo);
    if (atual?.numero !== numero) return { novos: 0, descartado: true };
    let novos = 0;
    for (const [assinada, entrada] of porAssinatura) {
      const evento = { ...atual, ...entrada, assinatura: assinada, id: randomUUID(), em };
      if (entrada.antiga) renovar.run(evento);
      const { changes } = inserir.run(evento);
      if (!changes || !atual.baseline) continue;
      novos++;
      registrarEvento(
        db,
        { usuario: { id: 'monitor-006', email: 'Vestorin Monitor' }, vinculo: { escritorio_id } },
        { modulo: 'processos', acao: 'nova movimentação', registroId: registro_id, titulo: entrada.titulo },
      );
    }
    db.prepare(
      `UPDATE monitor006_alvos SET baseline = 1, ultima_tentativa = ?, ultima_consulta = ?, proxima_consulta = ?,
       ultima_falha = '', falhas = 0 WHERE escritorio_id = ? AND registro_id = ? AND fonte = ?`,
    ).run(em, em, proxima, escritorio_id, registro_id, fonte);
    return { novos, baselineInicial: !atual.baseline, recebidos: porAssinatura.size };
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
