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
      if (doArquivo) throw new Error(falhaAtual || 'DataJud indisponível.');
      return itens.flatMap(({ movimentos }) =>
        movimentos.map(({ id, codigo, nome, data }) => ({
          chave: id,
          codigo,
          titulo: nome || 'Movimentação processual',
          data,
          detalhes: 'Movimentação DataJud. Consulte a fonte oficial para confirmar o teor.',
        })),
      );
    },
    async djen(numero) {
      const { itens } = await publicacoesDoProcesso(numero);
      return itens.map(({ chave, id, titulo, data, descricao }) => ({
        chave,
        chaveAntiga: id,
        titulo: titulo || 'Comunicação DJEN',
        data,
        detalhes: descricao || 'Publicação DJEN. Confira o teor no sistema oficial.',
      }));
    },
  }) satisfies Record<string, ConsultaDeFonte>;

/** The same of a court's own page, where a program may read it. */
export const criarConsultaAoTribunal =
  (meios: Parameters<typeof consultarRobo>[1]): ConsultaDeFonte =>
  async (numero) => {
    const { itens } = await consultarRobo(numero, meios);
    if (!itens.length) throw new Error('Tribunal não retornou o processo; confira a consulta pública.');
    return itens.flatMap(({ fonte, movimentos = [] }) =>
      movimentos.map(({ nome, data, codigo, complemento = '' }) => ({
        titulo: nome,
        data,
        codigo,
        detalhes: `${fonte} · ${complemento}`,
      })),
    );
  };
