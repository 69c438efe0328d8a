import { semHistorico } from '../../contracts/migracao-juridica.js';
import { JsonEmPartes } from '../../http/respostas.js';
import type { TipoDeRegistro } from '../../shared/server/registros.js';
import { exigirModulo, exigirVinculo, gestor } from '../contas/sessoes.js';
import { marcaDe, mudancasDesde, textosDe } from '../diario.js';
import type { Banco } from '../transacao.js';
import { formatar } from './registros.js';
import { LISTADOS, LISTADOS_ENTRE, type LinhaDeRegistro, quemPede } from './visibilidade.js';

/**
 * The lists of an office's records. They are long, and everybody has them open: each record is made into text once for
 * all its readers, and whoever has a list asks for what has changed since its mark.
 */

function exigirLeitor(db: Banco, token: string, tipo: TipoDeRegistro) {
  const membro = exigirVinculo(db, token);
  exigirModulo(membro.vinculo, tipo, 'visualizar');
  const leitor = gestor(membro.vinculo) ? 'gestor' : 'membro';
  return { quem: quemPede(membro, tipo), lista: [membro.vinculo.escritorio_id, leitor, tipo] as const };
}

type Listado = readonly [id: string, podeEditar: 0 | 1];

const FINS = [',"podeEditar":false}', ',"podeEditar":true}'].map((fim) => Buffer.from(fim));

/** A record without its end, which says whether its reader may change it. */
function textoDe(linha: LinhaDeRegistro): Buffer {
  const { podeEditar, ...registro } = formatar(linha);
  return Buffer.from(`,${JSON.stringify(semHistorico(registro)).slice(0, -1)}`);
}

function emTexto(db: Banco, listados: readonly Listado[]): Buffer[] {
  const textos = textosDe(db);
  const novos = listados.map(([id]) => id).filter((id) => !textos.has(id));
  const ler = db.prepare<[string], LinhaDeRegistro>(
    'SELECT * FROM registros WHERE id IN (SELECT value FROM json_each(?))',
  );
  for (const linha of ler.iterate(JSON.stringify(novos))) textos.set(linha.id, textoDe(linha));
  const partes: Buffer[] = [];
  for (const [id, podeEditar] of listados) partes.push(textos.get(id)!, FINS[podeEditar]!);
  // The first one has nothing before it.
  return partes.length ? [partes[0]!.subarray(1), ...partes.slice(1)] : partes;
}

/** All that a member may read of a kind, newest first. */
export function listar(db: Banco, token: string, tipo: TipoDeRegistro): JsonEmPartes {
  const { quem, lista } = exigirLeitor(db, token, tipo);
  const listados = db.prepare<object, Listado>(LISTADOS).raw().all(quem);
  return new JsonEmPartes(`{"marca":"${marcaDe(db, ...lista)}","registros":[`, emTexto(db, listados), ']}');
}

/** The mark of one member's list: each record says whether he may change it. */
export function marcaDaLista(db: Banco, token: string, tipo: TipoDeRegistro): string {
  const { quem, lista } = exigirLeitor(db, token, tipo);
  return `${marcaDe(db, ...lista)}.${quem.gestor || quem.usuario}`;
}

/**
 * What has changed for a member since his list had that mark: records that are new or different, and the ids of those
 * that he could read and can't any more. Nothing else is named.
 */
export function mudancas(db: Banco, token: string, tipo: TipoDeRegistro, marca: string) {
  const { quem, lista } = exigirLeitor(db, token, tipo);
  const desde = mudancasDesde(db, marca, lista);
  if (!desde) return { recomecar: true };
  const listados = db
    .prepare<object, Listado>(LISTADOS_ENTRE)
    .raw()
    .all({ ...quem, ids: JSON.stringify([...new Set(desde.map(({ id }) => id))]) });
  const visiveis = new Set(listados.map(([id]) => id));
  const sairam = desde.filter(({ id, lidaPor }) => !visiveis.has(id) && ['todos', quem.usuario].includes(lidaPor));
  const ids = JSON.stringify([...new Set(sairam.map(({ id }) => id))]);
  return new JsonEmPartes(
    `{"marca":"${marcaDe(db, ...lista)}","sairam":${ids},"registros":[`,
    emTexto(db, listados),
    ']}',
  );
}
