/*
 * Ties research requests to the functions that answer them, for one data folder and one way of
 * opening addresses. Gazette searches are logged under that folder, and the history is listed from
 * the same place.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { pedidosDeFontes } from '../../shared/research/fontes.js';
import type { AbrirEndereco } from '../../shared/sistema.js';
import { listarHistorico, logBusca } from './historico.js';
import { indiceMensal } from './indice-mensal.js';
import { validarUrl } from './links.js';
import { cep, djen } from './pontuais.js';
import { portal } from './portais.js';

/** The gazette may send more than it was asked for. */
const MAIOR_LISTA = 40;

interface Contexto {
  pasta: string;
  abrirEndereco: AbrirEndereco;
}

export const atendentesDeFontes = ({ pasta, abrirEndereco }: Contexto): Atendentes<typeof pedidosDeFontes> => ({
  consultaCep: (_pedido, valor) => cep(valor),
  async consultaDJEN(_pedido, consulta) {
    const resultado = await djen(consulta);
    logBusca(pasta, consulta, resultado);
    // The log call has received the full result by now. Of 55 items it gets 55 and the caller 40,
    // in a copy whose other fields stay as they were.
    return { ...resultado, items: resultado.items.slice(0, MAIOR_LISTA) };
  },
  historicoPesquisas: () => listarHistorico(pasta),
  abrirPortalPublico: (_pedido, id) => abrirEndereco(portal(id)),
  abrirResultadoPesquisa: (_pedido, url) => abrirEndereco(validarUrl(url)),
  indiceEconomico: (_pedido, indice, inicio, fim) => indiceMensal(indice, inicio, fim),
});
