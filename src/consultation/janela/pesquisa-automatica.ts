import type { Deteccao } from '../leitura/scripts.js';
import { aposPasso, type Decisao, decidir, type MotivoDeParada } from './automacao-consulta.js';
import { type ConsultaAberta, darPasso, detectar, eResumo, type Lido, ler } from './consulta-aberta.js';
import type { criarPausa } from './pausa.js';

/** Why the search goes no further by itself. */
export interface Parada {
  motivo: MotivoDeParada | 'nao_encontrado';
  /** In place of the motive's own text. */
  mensagem?: string;
  /** The lawsuit that came in place of the one asked for. */
  numero?: string;
  /** The screen asks for the lawsuit's own password. */
  emSegredo?: boolean;
  /** The last look at the page. */
  vista: Deteccao | null;
}

const PARADAS: Partial<Record<string, MotivoDeParada>> = { captcha: 'verificacao', login: 'login' };

/** Searches the court's page while nobody sees it, until it is read or something stops the search. */
export async function pesquisar<L extends Lido>(
  consulta: ConsultaAberta<L>,
  pausa: ReturnType<typeof criarPausa>,
): Promise<{ leitura: L } | Parada | undefined> {
  const { busca, tela } = consulta;
  let vista: Deteccao | null = null;
  let decisao: Decisao = { fazer: 'esperar', ms: 2500 };
  while (!consulta.terminada()) {
    if (decisao.fazer === 'esperar') {
      await pausa.esperar(decisao.ms);
      const carregando = tela.carregando();
      vista = carregando ? null : await detectar(consulta, 5000);
      decisao = decidir(busca, vista, { carregando });
    } else if (decisao.fazer === 'passo') {
      decisao = aposPasso(busca, await darPasso(consulta, decisao.opc));
    } else if (decisao.fazer === 'capturar') {
      const lida = await ler(consulta).catch(() => undefined);
      // The page went while it was read.
      if (!lida) decisao = { fazer: 'esperar', ms: 1000 };
      else if ('leitura' in lida) {
        if (!eResumo(lida.leitura) || busca.abriuProcesso) return lida;
        consulta.resumo = lida.leitura;
        decisao = { fazer: 'passo', opc: { numeroProcesso: consulta.abertura.numeroFormatado, soAbrir: true } };
      } else if (lida.motivo === 'lista' && !busca.eLista) {
        busca.eLista = true;
        decisao = decidir(busca, vista);
      } else {
        const emSegredo = lida.motivo === 'sigilo';
        return { motivo: PARADAS[lida.motivo ?? ''] ?? 'falhou', mensagem: lida.mensagem, emSegredo, vista };
      }
    } else {
      const { motivo, numero } =
        decisao.fazer === 'mostrar' ? decisao : { motivo: 'nao_encontrado' as const, numero: undefined };
      return { motivo, numero, vista };
    }
  }
  return undefined;
}
