import type { PedidoDjenPontual } from '../src/shared/research/fontes.js';

/**
 * For tests: the national gazette, which answers by pages with the newest day first. What it calls its total is mostly that
 * of the page, and the id of a communication changes with every answer.
 */

interface Publicacao {
  hash: string;
  processo: string;
  data: string;
  oab?: string;
}

export function criarDiario({ porPagina = 40, contaTudo = false } = {}) {
  const publicacoes: Publicacao[] = [];
  const pedidos: string[] = [];
  let falha = '';
  let repete = false;
  return {
    pedidos,
    publicar: (...novas: readonly Publicacao[]) => publicacoes.push(...novas),
    /** Every question fails with this message; with none, the gazette answers again. */
    falhar(mensagem = '') {
      falha = mensagem;
    },
    /** Every page is the first one again. */
    repetir(sim: boolean) {
      repete = sim;
    },
    /** Nobody finds anything any more, and no question fails. */
    esvaziar: () => publicacoes.splice(0),
    async consultar({ inicio, fim, numeroProcesso, numeroOab }: PedidoDjenPontual, pagina: number) {
      pedidos.push(`${numeroProcesso ?? numeroOab} ${inicio} ${fim} ${pagina}`);
      if (falha) throw new Error(falha);
      const dias = (Date.parse(fim) - Date.parse(inicio)) / 86_400_000;
      if (dias < 0 || dias > 31) throw new Error('Período inválido');
      const achadas = publicacoes
        .filter(({ processo, oab }) => (numeroOab ? oab === numeroOab : processo === numeroProcesso))
        .filter(({ data }) => data >= inicio && data <= fim)
        .sort((a, b) => b.data.localeCompare(a.data));
      const antes = repete ? 0 : (pagina - 1) * porPagina;
      const items = achadas.slice(antes, antes + porPagina).map(({ oab, ...publicacao }) => ({
        id: String(Math.random()),
        destinatario: '',
        tipo: 'Intimação',
        orgao: '1ª Vara Cível',
        ...publicacao,
      }));
      return { total: (contaTudo ? achadas : items).length, items };
    },
  };
}
