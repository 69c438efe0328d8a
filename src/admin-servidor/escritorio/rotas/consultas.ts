/*
 * Shows office members the state of the research source and lets them search. A search passes
 * membership, permission, limit and input check, in this order, before it starts.
 */
import { comoRecusa, erro } from '../../../http/recusa.js';
import { identificar } from '../../../shared/research/classificacao.js';
import type { PedidoPesquisa } from '../../../shared/research/pesquisa.js';
import { rota } from '../../local.js';
import { exigirMembro, permitido } from '../membros.js';

export const rotasDeConsultas = [
  rota('GET fontes/status', (local, conta) => {
    exigirMembro(local.estado, conta);
    return { datajud: local.pesquisa.situacao() };
  }),
  rota('POST pesquisas/unificada', async (local, conta, { corpo }) => {
    const membro = exigirMembro(local.estado, conta);
    if (!permitido(membro, 'pesquisas', 'utilizar')) erro('Peça ao gerente do escritório o acesso às pesquisas', 403);
    local.limitarPesquisa(membro.escritorio.id, conta.id);
    // The result is dropped: the call is here for what it throws, which stops the search.
    await comoRecusa(() => identificar(corpo.valor));
    return local.pesquisa.pesquisar(corpo as unknown as PedidoPesquisa);
  }),
];
