import { type Atividades, type EventoOperacional, MODULOS } from '../../shared/server/itens-modulares.js';
import { exigirVinculo, gestor, type Membro, moduloPermitido } from '../contas/sessoes.js';
import { alcancaModulo } from '../itens/itens.js';
import { quemPede, VISIVEIS } from '../registros/visibilidade.js';
import type { Banco } from '../transacao.js';

/** What happened last in an office, as far as its reader may know. */

/** So far back is looked for what a reader may know, and so much of that is read. */
const PROCURADOS = 5_000;
const LIDOS = 150;
const MOSTRADOS = 60;
/** News of lawsuits have a box of their own: here a few tell that there are some, and hundreds would hide the colleagues. */
const MOVIMENTACOES = 15;

interface Evento extends EventoOperacional {
  autorId: string;
  /** The lawsuit whose money it tells of, and whether the reader may open it. */
  processoId: string | null;
  aberto: 0 | 1;
  /** What the item is called by now: a title that gave something away may have been put right. */
  tituloAtual: string | null;
}

/** Nobody learns from the feed what he may not open: copies from a desktop are for managers. */
const SABIDO = `(@gestor OR autor_id = @usuario
  OR acao <> 'importado' AND modulo IN (SELECT value FROM json_each(@modulos)))`;

const ultimos = (quais: string): string => `SELECT * FROM (
  SELECT id, modulo, acao, titulo, autor_email AS autorEmail, em, registro_id AS registroId, autor_id AS autorId,
    coalesce((SELECT processo_id FROM fin002_acordos a WHERE a.id = registro_id),
             (SELECT processo_id FROM finp_lancamentos l WHERE l.id = registro_id)) AS processoId,
    (SELECT titulo FROM itens_modulares i WHERE i.id = registro_id) AS tituloAtual
  FROM (SELECT * FROM eventos_operacionais WHERE escritorio_id = @escritorio AND ${quais}
    ORDER BY id DESC LIMIT ${PROCURADOS}) WHERE ${SABIDO} ORDER BY id DESC LIMIT ${LIDOS})`;
const ULTIMOS = `SELECT e.*, EXISTS (SELECT 1 FROM ${VISIVEIS} v WHERE v.id = e.processoId) AS aberto
  FROM (${ultimos("autor_id <> 'monitor-006'")} UNION ALL ${ultimos("autor_id = 'monitor-006'")}) e ORDER BY e.id DESC`;

/** Counts what he may not know, too. */
const CURSOR = 'SELECT coalesce(max(id), 0) FROM eventos_operacionais WHERE escritorio_id = ?';

const modulosDe = ({ vinculo }: Membro): string[] =>
  Object.keys(MODULOS).filter((tipo) => alcancaModulo(vinculo, tipo, 'visualizar'));

/** Nor, from money, anything about a lawsuit that is closed to him. */
function filtroDe({ usuario, vinculo }: Membro): (evento: Evento) => boolean {
  const processos = moduloPermitido(vinculo, 'processos', 'visualizar');
  return ({ autorId, processoId, aberto }) => autorId === usuario.id || !processoId || (processos && aberto === 1);
}

export function atividades(db: Banco, token: string): Atividades {
  const membro = exigirVinculo(db, token);
  const gerente = gestor(membro.vinculo);
  const modulos = modulosDe(membro);
  const lidos = db
    .prepare<object, Evento>(ULTIMOS)
    .all({ ...quemPede(membro, 'processos'), modulos: JSON.stringify(modulos) });
  const visiveis = gerente ? lidos : lidos.filter(filtroDe(membro));
  const movimentacoes = visiveis.filter(({ autorId }) => autorId === 'monitor-006').slice(0, MOVIMENTACOES);
  const dePessoas = visiveis.filter(({ autorId }) => autorId !== 'monitor-006');
  const cabem = dePessoas.slice(0, MOSTRADOS - movimentacoes.length);
  // Who finds something here that he knew takes it that he has been told of all that people did since.
  const desde = dePessoas.length > cabem.length ? cabem.at(-1)!.id : 0;
  const mostrados = [...cabem, ...movimentacoes].filter(({ id }) => id >= desde).sort((a, b) => b.id - a.id);
  return {
    eventos: mostrados.map(({ autorId, processoId, aberto, tituloAtual, ...evento }) => ({
      ...evento,
      // Whoever lost the right to see a module reads of his own doings there what he knew then.
      titulo: (modulos.includes(evento.modulo) && tituloAtual) || evento.titulo,
    })),
    cursor: db.prepare<[string], number>(CURSOR).pluck().get(membro.vinculo.escritorio_id)!,
    gerente,
  };
}
