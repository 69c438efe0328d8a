import { noPrazo } from '../../shared/limite-de-tempo.js';
import type { OrigemDaEscrita } from '../../shared/research/banco-processos.js';
import type { ResultadoProfundo } from '../../shared/research/datajud.js';
import { falhaPor, type MotivoDaFonte } from '../../shared/research/motivos.js';
import type { ItemPesquisa, ListaParcial, ProgressoPesquisa, RespostaDaFonte } from '../../shared/research/pesquisa.js';
import { criarSilencios, type Silencios } from '../../shared/research/silencios.js';
import { consultarCNPJ } from '../fontes/cnpj.js';
import { consultarPiloto } from '../fontes/pilotos.js';
import { consultarDJEN } from '../fontes/publicacoes.js';

const MINUTO = 60_000;
/** The lawyer may be needed at its page, and be away for days. */
const ESPERA_PELO_TRIBUNAL_MS = 3 * MINUTO;

/** How the court may be read on behalf of a search. */
interface OpcaoDoRobo {
  /** Never answers from a recent reading. */
  forcar: boolean;
  /** Whether a window may ask the lawyer for a verification or a login; absent, only a forced search may. */
  interativo?: boolean;
  /** On whose behalf what is read is stored: an update's. Absent, it is the user's own search. */
  origem?: OrigemDaEscrita;
  /** Receives what was read so far, when a part comes before the whole. */
  aoParcial?(leitura: RespostaDaFonte): void;
}

interface BuscaPorTribunal {
  sigla: string;
  tipo: 'nome' | 'documento';
  valor: string;
}

interface ProcessosDoTribunal {
  sigla?: string;
  resultados: readonly { numero: string; resumo: string; data?: string }[];
  /** The court lists more than it shows. */
  parcial?: ListaParcial;
  /** Why one of its pages gave no answer, while others did. */
  falha?: { motivo?: MotivoDaFonte; mensagem: string };
}

/**
 * What a search reaches beyond the public sources. An absent function switches its source off. A caller that needs
 * another behaviour copies the record and replaces one function.
 */
export interface OpcoesPesquisa {
  /** The last day of the gazette's periods. */
  agora?: () => number;
  /** Whether the court statistics may be used here. */
  labHabilitado?: () => boolean;
  consultaDatajud?: (
    pedido: { tipo: 'cnj'; valor: string },
    opcoes: { aoAguardar(milissegundos: number): void },
  ) => Promise<ResultadoProfundo>;

  /** The lawyer's own access to a court. */
  consultaMNI?: (numero: string) => Promise<RespostaDaFonte>;
  temAcessoMNI?: (numero: string) => boolean;
  /** The court's public page. It stores what it reads, so that a late answer isn't lost. */
  consultaRobo?: (numero: string, opcao: OpcaoDoRobo) => Promise<RespostaDaFonte>;
  temRobo?: (numero: string) => boolean;
  /** Searches one court that the user chose. */
  buscaTribunal?: (busca: BuscaPorTribunal) => Promise<ProcessosDoTribunal | { cancelado: true } | undefined>;
  /** Where a lawsuit can be looked up by hand. */
  linkTribunal?: (numero: string) => { tribunal: string; url: string } | null;
  consultaBanco?: (numero: string) => ItemPesquisa | null;

  aoProgredir?: (progresso: ProgressoPesquisa) => void;

  consultaDJENImpl?: typeof consultarDJEN;
  consultaTribunal?: typeof consultarPiloto;
  consultaCNPJ?: typeof consultarCNPJ;

  /** How long a search waits for court pages once it has found lawsuits. */
  prazoDescobertaMs?: number;
  /** A copy that the court confirmed less than this ago is as good as asking again. */
  frescorTribunalMs?: number;
  /** Courts read at the same time. */
  paralelosDescoberta?: number;
}

/**
 * The same options for a search on behalf of an update: what the court's page shows is stored as the update's, however
 * late it comes, and other lawsuits don't wait for it. One that runs by itself lets those pass who wait for theirs, and
 * leaves alone who has been silent to those before it.
 */
export function comOrigem(
  opcoes: OpcoesPesquisa,
  origem: OrigemDaEscrita,
  silencios: Silencios = criarSilencios(),
): OpcoesPesquisa {
  const { consultaRobo, consultaMNI, consultaDatajud, consultaDJENImpl = consultarDJEN } = opcoes;
  const semPressa = origem === 'atualizacao';
  const perguntar: Silencios['ouvir'] = async (fonte, consulta, semResposta) => {
    if (semPressa && silencios.calados().includes(fonte)) {
      throw falhaPor('poupada', 'A fonte não respondeu há pouco. O Vestorin pergunta de novo mais tarde.');
    }
    return silencios.ouvir(fonte, consulta, semResposta);
  };
  const tribunalDe = (numero: string): string => numero.slice(13, 16);
  return {
    ...opcoes,
    consultaDJENImpl: (consulta, pedido) =>
      perguntar('djen', () => consultaDJENImpl(consulta, { ...pedido, semPressa })),
    ...(consultaDatajud && {
      consultaDatajud: (pedido, aoAguardar) =>
        perguntar(
          'datajud',
          () => consultaDatajud(pedido, aoAguardar),
          ({ doArquivo }) => doArquivo === true,
        ),
    }),
    ...(consultaMNI && {
      consultaMNI: (numero) => perguntar(`mni ${tribunalDe(numero)}`, () => consultaMNI(numero)),
    }),
    ...(consultaRobo && {
      consultaRobo: (numero, opcao) =>
        perguntar(`tribunal ${tribunalDe(numero)}`, () =>
          noPrazo(consultaRobo(numero, { ...opcao, origem }), ESPERA_PELO_TRIBUNAL_MS, () =>
            falhaPor('prazo', 'O site do tribunal não respondeu a tempo.'),
          ),
        ),
    }),
  };
}

export const PADRAO = {
  agora: Date.now,
  labHabilitado: () => false,
  consultaDJENImpl: consultarDJEN,
  consultaTribunal: consultarPiloto,
  consultaCNPJ: consultarCNPJ,
  prazoDescobertaMs: MINUTO,
  frescorTribunalMs: 6 * 60 * MINUTO,
  paralelosDescoberta: 3,
} satisfies OpcoesPesquisa;

export type Opcoes = OpcoesPesquisa & Required<Pick<OpcoesPesquisa, keyof typeof PADRAO>>;
