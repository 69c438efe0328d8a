import { consultar as consultarRobo } from '../consultation/robos/robos-tribunais.js';
import type { ConsultaDeFonte } from '../contracts/acompanhamento.js';
import type { Datajud } from '../research/fontes/datajud/datajud.js';
import { publicacoesDoProcesso } from '../research/fontes/publicacoes.js';

/** What the public sources tell of a lawsuit, as the movement monitors of both office servers compare it. */
export const criarFontesPublicas = ({ buscar }: Pick<Datajud, 'buscar'>) =>
  ({
    async datajud(numero) {
      const { itens, doArquivo, falhaAtual } = await buscar({ valor: numero });
      // What was saved earlier says nothing about today.
      if (doArquivo) throw new Error(falhaAtual || 'O DataJud não respondeu.');
      return itens.flatMap(({ movimentos }) =>
        movimentos.map(({ id, codigo, nome, data }) => ({
          chave: id,
          codigo,
          // What is stored is known by this text too: in other words, each of these would be news again.
          titulo: nome || 'Movimentação processual',
          data,
          detalhes: 'DataJud. Confira no site do tribunal.',
        })),
      );
    },
    async djen(numero) {
      const { itens } = await publicacoesDoProcesso(numero);
      return itens.map(({ chave, id, titulo, data, descricao }) => ({
        chave,
        chaveAntiga: id,
        titulo: titulo || 'Publicação no DJEN',
        data,
        detalhes: descricao || 'DJEN. Confira o teor na fonte oficial.',
      }));
    },
  }) satisfies Record<string, ConsultaDeFonte>;

/** The same of a court's own page, where a program may read it. */
export const criarConsultaAoTribunal =
  (meios: Parameters<typeof consultarRobo>[1]): ConsultaDeFonte =>
  async (numero) => {
    const { itens, falta } = await consultarRobo(numero, meios);
    if (!itens.length) throw new Error('O tribunal não mostrou o processo. Confira no site dele.');
    const iguais = new Map<string, number>();
    const entradas = itens.flatMap(({ fonte, movimentos = [] }) =>
      movimentos.map(({ nome, data, codigo, complemento = '' }) => {
        const ato = JSON.stringify([nome, data, codigo]);
        const quantos = (iguais.get(ato) ?? 0) + 1;
        iguais.set(ato, quantos);
        return {
          // Two petitions of one day look alike. The first is known without a key, as it always was.
          chave: quantos > 1 ? String(quantos) : '',
          titulo: nome,
          data,
          codigo,
          detalhes: `${fonte} · ${complemento}`,
        };
      }),
    );
    // Each lawsuit has one at least. Taken for an answer, a list that didn't come would make all of it news the next time.
    if (!entradas.length) throw new Error('O tribunal não mostrou as movimentações. Confira no site dele.');
    return Object.assign(entradas, falta && { falta: falta.motivo });
  };
