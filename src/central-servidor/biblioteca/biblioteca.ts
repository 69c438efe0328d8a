/*
 * Keeps an office's texts in `bib_itens` and searches them with LIKE over one column, `busca`,
 * which holds the fields of an item without accents. The calls that take a token pass `exigir`
 * first, which turns it into a member with access to documents, and they look rows up only in that
 * member's office. Writes go through `normal`, which derives `resumo` and `busca`, so these two
 * must be written along with the fields they come from. Reads go through `formatar`, which splits
 * the tags and adds the labels.
 */
import { randomUUID } from 'node:crypto';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import {
  type ItemBiblioteca,
  type ItemDaLista,
  RESULTADOS_DA_BIBLIOTECA,
  type ResultadoDaBiblioteca,
  TIPOS_DA_BIBLIOTECA,
  type TipoDaBiblioteca,
} from '../../shared/server/biblioteca.js';
import type { Acao } from '../../shared/server/permissoes.js';
import { comoTexto, cortar, semAcentos } from '../../shared/texto.js';
import { anunciar } from '../atividade/atividade.js';
import { exigirModulo, exigirVinculo, gestor, type Membro } from '../contas/sessoes.js';
import { type Banco, transacao } from '../transacao.js';

/** Pleadings, decisions and theses that an office wants to use again, found by any word in them. */

/** What lists show of a text. */
const resumir = (texto: string): string => texto.replace(/\s+/g, ' ').trim().slice(0, 240);

/** The long texts stand last: what comes after one is only reached by reading through it. */
export function preparar(db: Banco): void {
  db.exec(`
CREATE TABLE IF NOT EXISTS bib_itens (
  id TEXT PRIMARY KEY, escritorio_id TEXT NOT NULL REFERENCES escritorios(id), titulo TEXT NOT NULL,
  tipo TEXT NOT NULL DEFAULT 'peca', area TEXT NOT NULL DEFAULT '', tags TEXT NOT NULL DEFAULT '',
  resultado TEXT NOT NULL DEFAULT '', referencia TEXT NOT NULL DEFAULT '',
  autor_id TEXT NOT NULL REFERENCES usuarios(id), criado_em TEXT NOT NULL, atualizado_em TEXT NOT NULL,
  resumo TEXT NOT NULL DEFAULT '', busca TEXT NOT NULL DEFAULT '', texto TEXT NOT NULL DEFAULT '');
CREATE INDEX IF NOT EXISTS idx_bib_office ON bib_itens (escritorio_id, tipo);
CREATE INDEX IF NOT EXISTS idx_bib_recentes ON bib_itens (escritorio_id, atualizado_em);`);
  // A new table has the column already; only one made before it lacks it, since CREATE TABLE IF
  // NOT EXISTS leaves an existing table as it is.
  if (!db.prepare("SELECT 1 FROM pragma_table_info('bib_itens') WHERE name = 'resumo'").get()) resumirAntigos(db);
}

/** Libraries of earlier versions have their texts alone. */
function resumirAntigos(db: Banco): void {
  db.exec("ALTER TABLE bib_itens ADD COLUMN resumo TEXT NOT NULL DEFAULT ''");
  const ler = db.prepare<[string], string>('SELECT texto FROM bib_itens WHERE id = ?').pluck();
  const guardar = db.prepare('UPDATE bib_itens SET resumo = ? WHERE id = ?');
  // The ids are listed in full before the first update, but the texts are read one at a time, so
  // that not all of them are in memory at once.
  for (const id of db.prepare<[], string>('SELECT id FROM bib_itens').pluck().all())
    guardar.run(resumir(ler.get(id)!), id);
}

const ROTULO_TIPO: Readonly<Record<TipoDaBiblioteca, string>> = {
  peca: 'Peça',
  decisao: 'Decisão',
  tese: 'Tese',
  modelo: 'Modelo',
  parecer: 'Parecer',
  outro: 'Outro',
};
const ROTULO_RES: Readonly<Record<ResultadoDaBiblioteca, string>> = {
  '': '—',
  ganho: 'Favorável',
  parcial: 'Parcial',
  perdido: 'Desfavorável',
};

type Corpo = Readonly<Record<string, unknown>>;

/** An item as its columns hold it. */
type Guardado<T extends { readonly tags: unknown }> = Omit<T, 'tags' | 'tipoRotulo' | 'resultadoRotulo'> & {
  tags: string;
};

/**
 * `texto` is left out, so that lists don't carry whole texts; `lerItem` adds it.
 */
const COLUNAS = `id, titulo, tipo, area, tags, resultado, referencia, autor_id AS autorId, criado_em AS criadoEm,
  atualizado_em AS atualizadoEm`;

/**
 * 'trabalhista, horas extras' becomes two tags, and an empty string none, since `filter` drops the
 * empty piece that `split` returns. A tag that itself holds a comma comes back as two.
 */
const formatar = <T extends Guardado<ItemDaLista> | Guardado<ItemBiblioteca>>(guardado: T) => ({
  ...guardado,
  tags: guardado.tags
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean),
  tipoRotulo: ROTULO_TIPO[guardado.tipo],
  resultadoRotulo: ROTULO_RES[guardado.resultado],
});

function exigir(db: Banco, token: string, acao: Acao): Membro {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, 'documentos', acao, 'Peça ao gerente do escritório o acesso aos documentos');
  return membro;
}

/**
 * An id of another office gets the same 404 as one that was removed, so the answer doesn't tell
 * that it exists.
 */
const lerItem = (db: Banco, { vinculo }: Membro, id: string): Guardado<ItemBiblioteca> =>
  db
    .prepare<[string, string], Guardado<ItemBiblioteca>>(
      `SELECT ${COLUNAS}, texto FROM bib_itens WHERE id = ? AND escritorio_id = ?`,
    )
    .get(id, vinculo.escritorio_id) ?? erro('Este texto não está mais na biblioteca', 404);

/** The columns that a body fills, and the text that searches go through. */
function normal(corpo: Corpo) {
  const titulo = comoTexto(corpo.titulo).trim();
  // Counted after trimming: ' x ' is one character and is refused, as are titles over 200, which
  // aren't cut.
  if (titulo.length < 2 || titulo.length > 200) erro('Informe o título.');
  // Unknown types and outcomes fall back to 'peca' and '' instead of failing, and a text over
  // 200,000 characters loses its end. Tags may come as an array or as the stored string;
  // `atualizar` passes the latter when none are sent.
  const item = {
    titulo,
    tipo: TIPOS_DA_BIBLIOTECA.find((tipo) => tipo === corpo.tipo) ?? 'peca',
    area: cortar(corpo.area, 100),
    tags: cortar(Array.isArray(corpo.tags) ? corpo.tags.join(', ') : corpo.tags, 400),
    resultado: RESULTADOS_DA_BIBLIOTECA.find((resultado) => resultado === corpo.resultado) ?? '',
    texto: comoTexto(corpo.texto).slice(0, 200_000),
    referencia: cortar(corpo.referencia, 200),
  };
  // The text stands last, so that the cut of `busca` takes from its end and not from the short
  // fields.
  const partes = [item.titulo, item.area, item.tags, item.referencia, item.texto];
  return {
    ...item,
    resumo: resumir(item.texto),
    busca: semAcentos(partes.join(' ')).slice(0, 250_000),
  };
}

/**
 * `buscar` asks for one row more than this, and that row is only the sign that there are more.
 */
const MAIOR_LISTA = 100;

export function listar(db: Banco, token: string) {
  const { itens, haMais } = buscar(db, token, {});
  return {
    itens,
    haMais,
    tipos: TIPOS_DA_BIBLIOTECA.map((tipo) => ({ tipo, rotulo: ROTULO_TIPO[tipo] })),
    resultados: RESULTADOS_DA_BIBLIOTECA.map((resultado) => ({ resultado, rotulo: ROTULO_RES[resultado] })),
  };
}

/** Every word must occur somewhere in an item, inside longer ones too. */
export function buscar(db: Banco, token: string, corpo: Corpo) {
  const { vinculo } = exigir(db, token, 'visualizar');
  // Words of one letter go before the count to eight, so they take no place: '100% a' leaves
  // ['100%'].
  const termos = semAcentos(corpo.q)
    .split(/\s+/)
    .filter((termo) => termo.length >= 2)
    .slice(0, 8)
    // Beyond that length it is no word, and looked for in every long text it would hold everybody else up.
    .map((termo) => termo.slice(0, 100));
  // % and _ are wildcards in LIKE, so they are taken out: '100%' is looked for as '%100%', while
  // '%_' becomes empty and drops out. `termos` keeps these signs, for the answer.
  const procurados = termos
    .map((termo) => termo.replace(/[%_\\]/g, ''))
    .filter(Boolean)
    .map((termo) => `%${termo}%`);
  const tipo = TIPOS_DA_BIBLIOTECA.find((um) => um === corpo.tipo);
  // `um &&` passes over the empty outcome: sending '' means no filter, not the items without one.
  const resultado = RESULTADOS_DA_BIBLIOTECA.find((um) => um && um === corpo.resultado);
  // The order must match that of the values given to `all`, since each ? is filled by position.
  // Only fixed text gets into the SQL, so there are at most 36 different queries to prepare: two
  // filters that are there or not, times 0 to 8 words.
  const condicoes = [
    'escritorio_id = ?',
    ...(tipo ? ['tipo = ?'] : []),
    ...(resultado ? ['resultado = ?'] : []),
    ...procurados.map(() => 'busca LIKE ?'),
  ];
  const achados = db
    .prepare<string[], Guardado<ItemDaLista>>(
      `SELECT ${COLUNAS}, resumo FROM bib_itens WHERE ${condicoes.join(' AND ')}
       ORDER BY atualizado_em DESC, rowid DESC LIMIT ${MAIOR_LISTA + 1}`,
    )
    .all(vinculo.escritorio_id, ...(tipo ? [tipo] : []), ...(resultado ? [resultado] : []), ...procurados);
  const itens = achados.slice(0, MAIOR_LISTA).map(formatar);
  // `total` counts the items returned, so it is never over 100, even when `haMais` is true.
  return { itens, haMais: achados.length > MAIOR_LISTA, total: itens.length, termos };
}

export const obter = (db: Banco, token: string, id: string): { item: ItemBiblioteca } => ({
  item: formatar(lerItem(db, exigir(db, token, 'visualizar'), id)),
});

export const criar = (db: Banco, token: string, corpo: Corpo): { item: ItemBiblioteca } =>
  transacao(db, () => {
    const membro = exigir(db, token, 'editar');
    const agora = agoraIso();
    const item = {
      ...normal(corpo),
      id: randomUUID(),
      escritorio: membro.vinculo.escritorio_id,
      autor: membro.usuario.id,
      agora,
    };
    db.prepare(
      `INSERT INTO bib_itens (id, escritorio_id, titulo, tipo, area, tags, resultado, referencia, autor_id, criado_em,
       atualizado_em, resumo, busca, texto) VALUES (@id, @escritorio, @titulo, @tipo, @area, @tags, @resultado,
       @referencia, @autor, @agora, @agora, @resumo, @busca, @texto)`,
    ).run(item);
    anunciar(db, membro, {
      modulo: 'biblioteca',
      acao: 'item-adicionado',
      registroId: item.id,
      titulo: item.titulo,
    });
    return obter(db, token, item.id);
  });

/** What isn't sent stays as it is. Whoever may change documents may change any item. */
export const atualizar = (db: Banco, token: string, id: string, corpo: Corpo): { item: ItemBiblioteca } =>
  transacao(db, () => {
    const guardado = lerItem(db, exigir(db, token, 'editar'), id);
    // The body is spread over the stored row, so a sent field wins and the others keep their
    // value; `resumo` and `busca` are made from the merged fields. Author and creation date aren't
    // in the SET, whatever the body holds. `lerItem` has already tied the id to the office.
    db.prepare(
      `UPDATE bib_itens SET titulo = @titulo, tipo = @tipo, area = @area, tags = @tags, resultado = @resultado,
       referencia = @referencia, atualizado_em = @agora, resumo = @resumo, busca = @busca, texto = @texto WHERE id = @id`,
    ).run({ ...normal({ ...guardado, ...corpo }), id, agora: agoraIso() });
    return obter(db, token, id);
  });

export const remover = (db: Banco, token: string, id: string): { removido: true } =>
  transacao(db, () => {
    const membro = exigir(db, token, 'editar');
    const { autorId } = lerItem(db, membro, id);
    if (!gestor(membro.vinculo) && autorId !== membro.usuario.id) {
      erro('Só o gerente ou quem criou pode excluir.', 403);
    }
    db.prepare('DELETE FROM bib_itens WHERE id = ?').run(id);
    return { removido: true };
  });
