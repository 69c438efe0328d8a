/*
 * Translates what pages ask about kept lawsuits into calls of banco, after turning untyped input
 * into text, lists and flags. Listing, one record, statistics and marking everything as seen wait
 * for adiantar first; the other changes go to banco directly.
 */
import type { Atendentes } from '../../shared/pedidos.js';
import type { MovimentosVistos, pedidosDoBanco } from '../../shared/research/banco-processos.js';
import { comoLista, comoRegistro, comoTexto } from '../../shared/texto.js';
import { doNumero } from '../tribunais/catalogo.js';
import type { BancoDeProcessos } from './banco-processos.js';

function comoVistos(valor: unknown): MovimentosVistos {
  const { numero, novas } = comoRegistro(valor) ?? {};
  return { numero: comoTexto(numero), novas: comoLista(novas).map(comoTexto) };
}

/** What pages show first waits for a large bank without holding up what else they ask. */
export const atendentesDoBanco = ({ banco }: { banco: BancoDeProcessos }): Atendentes<typeof pedidosDoBanco> => ({
  async bancoListar(_pedido, filtro) {
    await banco.adiantar();
    const { q, apenasNovidades, monitorados, daCasa, numeros, publicadosAntes, limite } = comoRegistro(filtro) ?? {};
    // A missing monitorados counts as true, while the other flags need exactly true. A limite of
    // 0, or one that is no number, becomes undefined.
    return banco.listar({
      q: comoTexto(q),
      apenasNovidades: apenasNovidades === true,
      monitorados: monitorados !== false,
      daCasa: daCasa === true,
      numeros: Array.isArray(numeros) ? numeros : undefined,
      publicadosAntes: publicadosAntes === true,
      limite: Number(limite) || undefined,
    });
  },
  bancoObter: (_pedido, numero) => banco.adiantar().then(() => banco.obter(numero)),
  bancoEstatisticas: (_pedido, daCasa) => banco.adiantar().then(() => banco.estatisticas(daCasa === true)),
  bancoMarcarVisto: (_pedido, numero) => banco.marcarVisto(numero),
  async bancoMarcarTodosVistos(_pedido, vistos, sim) {
    await banco.adiantar();
    // Without a list quais stays undefined, and marcarTodosVistos then marks everything as seen.
    // For marcarNovos it becomes an empty list instead, so that a missing argument gives nothing
    // back as new.
    const quais = Array.isArray(vistos) ? vistos.map(comoVistos) : undefined;
    return sim === false ? banco.marcarNovos(quais ?? []) : banco.marcarTodosVistos(quais);
  },
  bancoRemover: (_pedido, numero) => banco.remover(numero),
  bancoMonitorar: (_pedido, numero, sim) =>
    banco.monitorar(numero, sim !== false, { tribunal: doNumero(comoTexto(numero))?.sigla }),
  bancoAnotar(_pedido, numero, dados) {
    const { resumo, cliente } = comoRegistro(dados) ?? {};
    const { id, nome } = comoRegistro(cliente) ?? {};
    return banco.anotar(numero, { resumo: comoTexto(resumo), cliente: { id: comoTexto(id), nome: comoTexto(nome) } });
  },
});
