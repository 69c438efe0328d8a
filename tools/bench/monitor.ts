/*
 * Times the monitor of an office server at two jobs: building the panels of 50 people after a
 * change, and looking through 2,000 lawsuits for what changed. The database is filled in a fixed
 * order: people and lawsuits, then the restrictions, then a synchronisation, and last the news,
 * which is copied from the targets table. The sources are stubs that answer with an empty list, so
 * no network time enters the figures. Each job is set against plain queries on the same database.
 */
import { criar } from '../../src/central-servidor/monitor/monitoramento-006.js';
import { numeroJudicial } from '../../testing/escritorio.js';
import { escritorioNoServidor, novaPessoa } from '../../testing/escritorio-no-servidor.js';
import { comparar, type Medida } from './medida.js';

/**
 * Lawsuits x 3 sources x 17 repetitions gives the 102,000 rows of news inserted below.
 */
const PROCESSOS = 2_000;

/**
 * Also the number of panels drawn in each timed turn, against one reading of the rows by the
 * reference.
 */
const PESSOAS = 50;

/**
 * An office server that follows 2,000 lawsuits in three sources and has told 100,000 pieces of news; each of its people has
 * a restricted lawsuit of his own.
 */
export async function medidas(): Promise<Medida[]> {
  const { db, helena, escritorioId } = escritorioNoServidor();
  const pessoas = Array.from({ length: PESSOAS }, (_, ordem) => novaPessoa(db, escritorioId, `Pessoa ${ordem}`));
  const incluir = db.prepare(
    `INSERT INTO registros (id, escritorio_id, tipo, titulo, descricao, criado_por, criado_em, conteudo)
     VALUES (lower(hex(randomblob(16))), ?, 'processos', ?, ?, ?, '2027-01-04T12:00:00.000Z', ?)`,
  );
  // One transaction for all the inserts; otherwise SQLite would commit each of the 2,000 rows by
  // itself, which is far slower.
  db.transaction(() => {
    for (let indice = 0; indice < PROCESSOS; indice++) {
      const conteudo = JSON.stringify({ area: 'Cível', foro: 'Comarca da Capital', numeroCNJ: numeroJudicial(indice) });
      incluir.run(escritorioId, `Processo ${indice}`, 'Ação de cobrança. '.repeat(15), helena.id, conteudo);
    }
  })();
  const semNovidade = async () => [];
  const monitor = criar({
    db,
    ajustes: { ativo: true, tribunalAtivo: true, resumosAtivos: false },
    consultas: { datajud: semNovidade, djen: semNovidade, tribunal: semNovidade },
    datajudHabilitado: () => true,
    temRobo: () => true,
  });
  // The person at position n becomes the creator of the record at offset n, which turns
  // restricted: 50 of the 2,000 records are asked for, one per person.
  const restringir = db.prepare(
    "UPDATE registros SET visibilidade = 'restrito', criado_por = ? WHERE id = (SELECT id FROM registros LIMIT 1 OFFSET ?)",
  );
  for (const [ordem, { id }] of pessoas.entries()) restringir.run(id, ordem);
  // Has to come before the news is inserted: that statement selects from monitor006_alvos, and
  // with no targets there it would insert nothing.
  monitor.sincronizar();
  // The cross join with a JSON list of 0 to 16 repeats each target 17 times. The repetition number
  // goes into both the id and the signature, which keeps the copies of one target apart.
  db.exec(`INSERT INTO monitor006_eventos (id, escritorio_id, registro_id, fonte, assinatura, numero, titulo, data_evento,
      detalhes, detectado_em, notificavel)
    SELECT registro_id || fonte || vez.value, escritorio_id, registro_id, fonte, vez.value, numero, 'Intimação',
      '2027-01-04', '', '2027-01-04T12:00:00.000Z', 1
    FROM monitor006_alvos, json_each('${JSON.stringify(Array.from({ length: 17 }, (_, vez) => vez))}') vez`);

  const alvos = db.prepare(
    'SELECT * FROM monitor006_alvos WHERE escritorio_id = ? ORDER BY ultima_consulta DESC LIMIT 2000',
  );
  const alertas = db.prepare(
    'SELECT * FROM monitor006_eventos WHERE escritorio_id = ? AND notificavel = 1 ORDER BY detectado_em DESC LIMIT 500',
  );
  // Writes to the targets table even when the value is already zero, so each turn of panels starts
  // after a write and not from an untouched database.
  const conferir = db.prepare('UPDATE monitor006_alvos SET falhas = 0 WHERE rowid = 1');
  const paineis = await comparar(
    () => {
      // Runs once per turn, before the first panel: the 50 panels share one change.
      conferir.run();
      for (const { token } of pessoas) JSON.stringify(monitor.painel(token));
    },
    () => JSON.stringify([alvos.all(escritorioId), alertas.all(escritorioId)]),
    40,
  );
  const processos = db.prepare("SELECT id, escritorio_id, conteudo FROM registros WHERE tipo = 'processos'");
  // The function is handed over without its object, so it must not depend on being called as a
  // method of monitor.
  const passada = await comparar(monitor.sincronizar, () => processos.all(), 40);
  db.close();
  return [
    { nome: 'uma fonte conferida, 50 painéis de novo / as linhas de um, do banco', ...paineis, limite: 12 },
    { nome: 'ver o que mudou em 2.000 processos acompanhados / lê-los', ...passada, limite: 8 },
  ];
}
