/*
 * Times two readings by a member of an office: the board of what is still to be done, and the
 * search for a word in long library texts. Helena creates all the data through the server's own
 * functions and Ana does the reading, so the times include what the server does for someone who is
 * not the author. The references are single queries for the office as a whole.
 */
import { buscar, criar as guardar } from '../../src/central-servidor/biblioteca/biblioteca.js';
import { criar, kanban } from '../../src/central-servidor/processos/providencias.js';
import { criarRegistro } from '../../src/central-servidor/registros/registros.js';
import { escritorioNoServidor } from '../../testing/escritorio-no-servidor.js';
import { comparar, type Medida } from './medida.js';

/**
 * With 20 items each, these make the 20,000 tasks of the board.
 */
const PROCESSOS = 1_000;
const TEXTOS = 500;
const FRASE = 'O réu não comprovou a jornada alegada; requer a improcedência do pedido com custas e honorários. ';

/** What a whole office still has to do, as one of its members sees it, and what it wrote in years. */
export async function medidas(): Promise<Medida[]> {
  const { db, escritorioId, helena, ana } = escritorioNoServidor();
  // The days run from 10 to 29, so they have two digits without padding.
  const itens = Array.from({ length: 20 }, (_, dia) => ({ titulo: 'Protocolar', prazo: `2027-03-${dia + 10}` }));
  for (let processo = 0; processo < PROCESSOS; processo++) {
    // Every fifth lawsuit is restricted, 200 of the 1,000, all created by Helena.
    const visibilidade = processo % 5 ? 'escritorio' : 'restrito';
    const { id } = criarRegistro(db, helena.token, 'processos', { titulo: `Processo ${processo}`, visibilidade });
    criar(db, helena.token, id, { itens });
  }
  // Marks as done the rows whose number is not a multiple of 10, which leaves about 2,000 of the
  // 20,000 open.
  db.exec("UPDATE proc_providencias SET status = 'feito', concluido_em = criado_em WHERE rowid % 10");
  // The comparison with feito yields 0 or 1, so open tasks sort before done ones, and by deadline
  // within each group. Visibility is not looked at here.
  const doQuadro = db.prepare(
    `SELECT i.*, r.titulo AS processo FROM proc_providencias i JOIN registros r ON r.id = i.registro_id
     WHERE i.escritorio_id = ? ORDER BY i.status = 'feito', i.prazo LIMIT 2000`,
  );

  const texto = FRASE.repeat(1_000);
  for (let item = 0; item < TEXTOS; item++) {
    // Only item 9 holds the word, at its very end, so a search has to go through the long texts to
    // find it.
    guardar(db, helena.token, { titulo: `Peça ${item}`, texto: item === 9 ? `${texto} usucapião` : texto });
  }
  // Looks for the word without its accent in the busca column, while buscar receives it accented.
  // The leading wildcard rules out an ordinary index.
  const comPalavra = db.prepare("SELECT id FROM bib_itens WHERE escritorio_id = ? AND busca LIKE '%usucapiao%'");
  return [
    {
      nome: 'Quadro de 20.000 providências (só a consulta)',
      ...(await comparar(
        () => kanban(db, ana.token),
        () => doQuadro.all(escritorioId),
      )),
      limite: 3,
    },
    {
      nome: 'Achar uma palavra em 500 textos longos da biblioteca (só a consulta)',
      ...(await comparar(
        () => buscar(db, ana.token, { q: 'usucapião' }),
        () => comPalavra.all(escritorioId),
      )),
      limite: 1.5,
    },
  ];
}
