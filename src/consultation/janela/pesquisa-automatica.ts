import type { MotivoDaFonte } from '../../shared/research/motivos.js';
import { CAUSAS } from '../leitura/recusas.js';
import type { Deteccao } from '../leitura/scripts.js';
import { aposPasso, type Decisao, decidir, type MotivoDeParada, novo } from './automacao-consulta.js';
import { type ConsultaAberta, darPasso, detectar, eResumo, irPara, type Lido, ler } from './consulta-aberta.js';
import type { criarPausa } from './pausa.js';

/** Why the search goes no further by itself. */
export interface Parada {
  motivo: MotivoDeParada | 'nao_encontrado';
  /** In place of the motive's own text. */
  mensagem?: string;
  /** The same for a lawyer who has the page before him. */
  naPagina?: string;
  /** The lawsuit that came in place of the one asked for. */
  numero?: string;
  /** What the screen said, where a reader knew it. */
  causa?: MotivoDaFonte;
  /** The last look at the page. */
  vista: Deteccao | null;
}

type Pausa = ReturnType<typeof criarPausa>;
type Fim<L> = { leitura: L } | Parada | undefined;

const pedeAdvogado = ({ motivo }: Pick<Parada, 'motivo'>): boolean => motivo === 'verificacao' || motivo === 'login';

async function procurar<L extends Lido>(consulta: ConsultaAberta<L>, pausa: Pausa): Promise<Fim<L>> {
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
        const causa = lida.motivo && CAUSAS[lida.motivo];
        const motivo = causa === 'verificacao' || causa === 'login' || causa === 'nao_encontrado' ? causa : 'falhou';
        const respondeu = causa !== undefined && !pedeAdvogado({ motivo });
        return { motivo, mensagem: respondeu ? lida.mensagem : undefined, naPagina: lida.mensagem, causa, vista };
      }
    } else {
      const { motivo, numero } =
        decisao.fazer === 'mostrar' ? decisao : { motivo: 'nao_encontrado' as const, numero: undefined };
      return { motivo, numero, vista };
    }
  }
  return undefined;
}

/** How long to leave a court alone that took this question for one of two at once. */
const PAUSAS_SE_OCUPADO = [2000, 4000, 6000];

/** Searches the court's page while nobody sees it, until it is read or something stops the search. */
export async function pesquisar<L extends Lido>(consulta: ConsultaAberta<L>, pausa: Pausa): Promise<Fim<L>> {
  const { abertura, busca } = consulta;
  const recomecar = async (url: string, preenchidoNaUrl: boolean) => {
    Object.assign(busca, novo({ ...abertura, preenchidoNaUrl, agora: busca.inicio }));
    await irPara(consulta, url);
    return procurar(consulta, pausa);
  };
  let fim = await procurar(consulta, pausa);
  for (const ms of PAUSAS_SE_OCUPADO) {
    if (!fim || 'leitura' in fim || fim.causa !== 'limite') break;
    await pausa.esperar(ms);
    fim = await recomecar(abertura.url, abertura.preenchidoNaUrl);
  }
  const semProcesso = fim && 'motivo' in fim && !pedeAdvogado(fim) && !fim.causa && fim.motivo !== 'nao_encontrado';
  return semProcesso && abertura.urlDaBusca ? recomecar(abertura.urlDaBusca, false) : fim;
}
