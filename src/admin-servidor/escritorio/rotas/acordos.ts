/*
 * Connects the agreement routes of an office's finances to the functions that do the work. The GET
 * rows hand back what listar and detalhes return. The POST rows change the state first and then
 * pass through guardar, which saves, audits and answers with the agreement.
 */
import type { Acordo } from '../../../shared/server/acordos.js';
import type { ContaOperacional } from '../../estado.js';
import { type Local, rota } from '../../local.js';
import { criar, detalhes, lancar, listar, revisar } from '../acordos.js';
import { membroAtivo } from '../membros.js';

/** Keeps what was entered, and leaves the line that the office's managers read. */
function guardar({ estado, salvar, auditar }: Local, conta: ContaOperacional, acao: string, acordo: Acordo) {
  // When the save throws, nothing below runs, so the audit log doesn't tell of a change that
  // wasn't written.
  salvar();
  const escritorioId = membroAtivo(estado, conta)?.escritorio.id;
  auditar(`fin-${acao}`, conta.id, { escritorioId, acordoId: acordo.id });
  return { acordo };
}

export const rotasDeAcordos = [
  rota('GET financeiro/acordos', ({ estado }, conta) => listar(estado, conta)),
  rota(
    'POST financeiro/acordos',
    (local, conta, { corpo }) => guardar(local, conta, 'acordo-criado', criar(local.estado, conta, corpo).acordo),
    { status: 201 },
  ),
  rota('GET financeiro/acordos/{id}', ({ estado }, conta, { em }) => detalhes(estado, conta, em.id)),
  rota('POST financeiro/acordos/{id}', (local, conta, { em, corpo }) =>
    guardar(local, conta, 'acordo-revisado', revisar(local.estado, conta, em.id, corpo).acordo),
  ),
  rota(
    'POST financeiro/acordos/{id}/lancamentos',
    (local, conta, { em, corpo }) => {
      // The tipo that lancar returns ends up in the audit action, as `fin-lancamento-${tipo}`.
      const { acordo, tipo } = lancar(local.estado, conta, em.id, corpo);
      return guardar(local, conta, `lancamento-${tipo}`, acordo);
    },
    { status: 201 },
  ),
];
