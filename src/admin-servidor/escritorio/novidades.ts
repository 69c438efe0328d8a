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
  return {
    eventos: visiveis
      .slice(-MOSTRADOS)
      .reverse()
      .map(({ escritorioId, autorId, ...evento }) => evento),
    cursor: doEscritorio.at(-1)?.id ?? 0,
    gerente: gerente(membro),
  };
}
