import type { Atividades, EventoOperacional } from '../shared/itens-modulares.js';
import { MODULOS } from '../shared/itens-modulares.js';
import { alcancaModulo } from './itens.js';
import { exigirVinculo, gestor, type Membro } from './sessoes.js';
import type { Banco } from './transacao.js';

/** What happened last in an office, as far as its reader may know. */

const LIDOS = 150;
const MOSTRADOS = 60;

type Evento = EventoOperacional & { autorId: string };

/** Nobody learns from the feed what he may not open: copies from a desktop are for managers. */
function podeSaber({ usuario, vinculo }: Membro, { modulo, acao, autorId }: Evento): boolean {
  if (autorId === usuario.id) return true;
  return acao !== 'importado' && Object.hasOwn(MODULOS, modulo) && alcancaModulo(vinculo, modulo, 'visualizar');
}

export function atividades(db: Banco, token: string): Atividades {
  const membro = exigirVinculo(db, token);
  const gerente = gestor(membro.vinculo);
  const lidos = db
    .prepare<[string, number], Evento>(
      `SELECT id, modulo, acao, titulo, autor_email AS autorEmail, em, registro_id AS registroId, autor_id AS autorId
       FROM eventos_operacionais WHERE escritorio_id = ? ORDER BY id DESC LIMIT ?`,
    )
    .all(membro.vinculo.escritorio_id, LIDOS);
  const visiveis = gerente ? lidos : lidos.filter((evento) => podeSaber(membro, evento));
  return {
    eventos: visiveis.slice(0, MOSTRADOS).map(({ autorId, ...evento }) => evento),
    cursor: lidos[0]?.id ?? 0,
    gerente,
  };
}
