import { randomUUID } from 'node:crypto';
import type { Banco } from './transacao.js';

/**
 * What has changed in each office since the server started, by subject: `processos`, `prazos`, `lancamentos`… After
 * anything that happens in an office, all its open panels ask. From here they learn that nothing has changed for them, or
 * what has, without anybody reading their lists again.
 */

/** After so many changes, whoever still has an older list reads the whole of it. */
const MAIS_LEMBRADAS = 5_000;

const MAIS_LUGARES = 2_000;

interface Mudanca {
  id: string;
  /** Who could read it until then: `todos`, one account, or nobody of whom it is known. */
  lidaPor: string;
}

interface Assunto {
  quantas: number;
  ultimas: Mudanca[];
}

interface Diario {
  /** Another start may write the same records in another way, and begins anew. */
  inicio: string;
  assuntos: Map<string, Assunto>;
  /** Records as JSON, each made once until it changes. */
  textos: Map<string, Buffer>;
  /** By which the courts know them; a lawsuit may carry a history of years around its own. */
  numeros: Map<string, string>;
  /** What takes long to reckon, the last of each place. */
  lembrados: Map<string, { marca: string; valor: unknown }>;
  /** Commands of the terminal work beside the server: what they do is only known to have happened. */
  deOutros: unknown;
}

const diarios = new WeakMap<Banco, Diario>();

/** What each table tells of a change: office, subject, id and who could read it. */
const AVISOS = {
  registros: {
    INSERT: "mudou(new.escritorio_id, new.tipo, new.id, '')",
    UPDATE: "mudou(new.escritorio_id, new.tipo, new.id, iif(old.visibilidade = 'escritorio', 'todos', ''))",
    DELETE: "mudou(old.escritorio_id, old.tipo, NULL, '')",
  },
  permissoes_registros: {
    INSERT: "mudou(escritorio_id, tipo, id, '') FROM registros WHERE id = new.registro_id",
    UPDATE:
      "mudou(escritorio_id, tipo, id, iif(old.pode_ler, old.usuario_id, '')) FROM registros WHERE id = new.registro_id",
    DELETE:
      "mudou(escritorio_id, tipo, id, iif(old.pode_ler, old.usuario_id, '')) FROM registros WHERE id = old.registro_id",
  },
} as const;

/** What else answers are made of: of these only the number of changes counts, by subject and office. */
const CONTADAS: readonly (readonly [tabela: string, assunto: string, escritorio?: string])[] = [
  ['itens_modulares', 'linha.modulo'],
  ['proc_providencias', "'providencias'"],
  ['monitor006_alvos', "'monitor'"],
  ['monitor006_eventos', "'alertas'"],
  [
    'monitor006_leituras',
    "iif(linha.lido_em = '', 'desmarcadas', 'lidas.' || linha.usuario_id)",
    '(SELECT escritorio_id FROM monitor006_eventos WHERE id = linha.evento_id)',
  ],
  ['finp_lancamentos', "'lancamentos'"],
  ['finp_repasses', "'acordos'"],
  ['fin002_acordos', "'acordos'"],
  ['fin002_lancamentos', "'acordos'", '(SELECT escritorio_id FROM fin002_acordos WHERE id = linha.acordo_id)'],
];

/** Begins the diary. Its triggers live as long as the connection, and nothing of them is in the file. */
export function abrirDiario(db: Banco): void {
  const diario: Diario = {
    inicio: randomUUID(),
    assuntos: new Map(),
    textos: new Map(),
    numeros: new Map(),
    lembrados: new Map(),
    deOutros: deOutros(db),
  };
  diarios.set(db, diario);
  db.function('mudou', (escritorioId, tipo, id, lidaPor) => {
    const assunto = assuntoDe(diario, `${escritorioId}.${tipo}`);
    assunto.quantas++;
    if (assunto.ultimas.length === MAIS_LEMBRADAS) assunto.ultimas.splice(0, MAIS_LEMBRADAS / 2);
    assunto.ultimas.push({ id: String(id), lidaPor: String(lidaPor) });
    // What is gone can't be named to those who never saw it: everybody begins anew.
    if (id === null) assunto.ultimas = [];
    diario.textos.delete(String(id));
    diario.numeros.delete(String(id));
    return null;
  });
  const avisar = (tabela: string, mudanca: string, aviso: string) =>
    db.exec(`CREATE TEMP TRIGGER ${tabela}_${mudanca} AFTER ${mudanca} ON main.${tabela} BEGIN SELECT ${aviso}; END`);
  for (const [tabela, avisos] of Object.entries(AVISOS)) {
    for (const [mudanca, aviso] of Object.entries(avisos)) avisar(tabela, mudanca, aviso);
  }
  for (const [tabela, assunto, escritorio = 'linha.escritorio_id'] of CONTADAS) {
    for (const mudanca of ['INSERT', 'UPDATE', 'DELETE']) {
      const linha = mudanca === 'DELETE' ? 'old' : 'new';
      avisar(tabela, mudanca, `mudou(${escritorio}, ${assunto}, NULL, '')`.replaceAll('linha.', `${linha}.`));
    }
  }
}

function assuntoDe({ assuntos }: Diario, chave: string): Assunto {
  const assunto = assuntos.get(chave) ?? { quantas: 0, ultimas: [] };
  assuntos.set(chave, assunto);
  return assunto;
}

const deOutros = (db: Banco): unknown => db.pragma('data_version', { simple: true });

function atual(db: Banco): Diario {
  const diario = diarios.get(db)!;
  const agora = deOutros(db);
  if (diario.deOutros !== agora) {
    diario.textos.clear();
    diario.numeros.clear();
  }
  diario.deOutros = agora;
  return diario;
}

/**
 * Stands for what one kind of reader gets of these subjects. As long as it stays the same, so does whatever is made of
 * them.
 */
export function marcaDe(db: Banco, escritorioId: string, leitor: string, ...assuntos: readonly string[]): string {
  const diario = atual(db);
  const quantas = assuntos.map((assunto) => assuntoDe(diario, `${escritorioId}.${assunto}`).quantas);
  return [diario.inicio, escritorioId, leitor, diario.deOutros, ...assuntos, ...quantas].join('.');
}

/** Reckons something for everybody who asks under the same mark, one after another: after any news, all panels do. */
export function lembrado<T>(db: Banco, lugar: string, marca: string, fazer: () => T): T {
  // What a transaction has changed may still be taken back.
  if (db.inTransaction) return fazer();
  const { lembrados } = diarios.get(db)!;
  const ultimo = lembrados.get(lugar);
  if (ultimo?.marca === marca) return ultimo.valor as T;
  const valor = fazer();
  lembrados.delete(lugar);
  // People see other lawsuits as the years go by: the places of views that nobody has any more make room.
  if (lembrados.size >= MAIS_LUGARES) lembrados.delete(lembrados.keys().next().value!);
  lembrados.set(lugar, { marca, valor });
  return valor;
}

/** What has changed since a mark was given; nothing is known of one that is too old or stands for another list. */
export function mudancasDesde(
  db: Banco,
  marca: string,
  [escritorioId, leitor, tipo]: readonly [string, string, string],
): readonly Mudanca[] | undefined {
  const agora = marcaDe(db, escritorioId, leitor, tipo);
  const corte = agora.lastIndexOf('.') + 1;
  if (marca.slice(0, corte) !== agora.slice(0, corte)) return undefined;
  const { quantas, ultimas } = assuntoDe(diarios.get(db)!, `${escritorioId}.${tipo}`);
  const primeira = ultimas.length - (quantas - Number(marca.slice(corte)));
  return primeira >= 0 && primeira <= ultimas.length ? ultimas.slice(primeira) : undefined;
}

/** The records that are kept as JSON, by their ids. Within a transaction none is: what it has changed may be taken back. */
export const textosDe = (db: Banco): Map<string, Buffer> => (db.inTransaction ? new Map() : atual(db).textos);

/** The same of their numbers. */
export const numerosDe = (db: Banco): Map<string, string> => (db.inTransaction ? new Map() : atual(db).numeros);
