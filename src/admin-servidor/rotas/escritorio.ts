/*
 * Offers an office its audit, the state of the research source and the unified search. The search
 * passes membership, permission, rate limit and a check of the value, in that order, before
 * anything is looked up.
 */
import { comoRecusa, erro } from '../../contracts/recusa.js';
import { identificar } from '../../shared/classificacao.js';
import type { PedidoPesquisa } from '../../shared/pesquisa.js';
import { auditoriaDoEscritorio } from '../auditoria.js';
import { rota } from '../local.js';
import { exigirMembro, permitido } from '../membros.js';

/** What an office asks besides its records: research in the public sources, and its own audit. */
export const rotasDoEscritorio = [
  rota('GET auditoria', auditoriaDoEscritorio),
  rota('GET fontes/status', (local, conta) => {
    exigirMembro(local.estado, conta);
    return { datajud: local.pesquisa.situacao() };
  }),
  rota('POST pesquisas/unificada', async (local, conta, { corpo }) => {
    const membro = exigirMembro(local.estado, conta);
    if (!permitido(membro, 'pesquisas', 'utilizar')) erro('Pesquisa bloqueada pelo gerente', 403);
    // Comes before the value is checked, so a malformed value has been through the limiter too.
    local.limitarPesquisa(membro.escritorio.id, conta.id);
    await comoRecusa(() => identificar(corpo.valor));
    return local.pesquisa.pesquisar(corpo as unknown as PedidoPesquisa);
  }),
];
