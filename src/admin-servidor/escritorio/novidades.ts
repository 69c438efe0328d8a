import { type Atividades, MODULOS } from '../../shared/server/itens-modulares.js';
import type { ContaOperacional, EstadoAdministrativo } from '../estado.js';
import { eventosDe } from './atividade.js';
import { alcancaModulo } from './itens.js';
import { exigirMembro, gerente } from './membros.js';

const MOSTRADOS = 60;

/** What happened last in the office, newest first, as far as its reader may open it. */
export function atividades(estado: EstadoAdministrativo, conta: ContaOperacional): Atividades {
  const membro = exigirMembro(estado, conta);
  const modulos = Object.keys(MODULOS).filter((tipo) => alcancaModulo(membro, tipo, 'visualizar'));
  const doEscritorio = eventosDe(estado).filter(({ escritorioId }) => escritorioId === membro.escritorio.id);
  const visiveis = doEscritorio.filter(
    ({ autorId, acao, modulo }) =>
      gerente(membro) || autorId === conta.id || (acao !== 'importado' && modulos.includes(modulo)),
  );
  const mostrados = visiveis.slice(-MOSTRADOS).reverse();
  // A title that gave something away may have been put right. Whoever lost the right to see a module reads of his own
  // doings there what he knew then.
  const ids = new Set(mostrados.filter(({ modulo }) => modulos.includes(modulo)).map(({ registroId }) => registroId));
  const itens = (estado.operacional.itensModulares ?? []).filter(({ id }) => ids.has(id));
  const titulos = new Map(itens.map(({ id, titulo }) => [id, titulo]));
  return {
    eventos: mostrados.map(({ escritorioId, autorId, ...evento }) => ({
      ...evento,
      titulo: titulos.get(evento.registroId ?? '') ?? evento.titulo,
    })),
    cursor: doEscritorio.at(-1)?.id ?? 0,
    gerente: gerente(membro),
  };
}
