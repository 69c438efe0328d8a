/*
 * Holds, for each court, the pages where the public can look up a lawsuit, with the searches each
 * page accepts and, for some, a way to a lawsuit's own address. Small builders fill in what pages
 * of one system share, and each entry adds only what differs. The record is keyed by the court's
 * abbreviation, and the 24 labour courts are generated rather than written out. A court may have
 * no entry, as TJAP does, and the order inside a list carries meaning, so sorting it would change
 * which page opens.
 */
import type { BuscaNoTribunal, ConsultaCatalogo, SistemaDeTribunal } from '../../shared/research/tribunais.js';
import { SISTEMAS } from './sistemas.js';

/**
 * What an entry may add or override. The system, label and address are left out on purpose: they
 * are compulsory arguments of pagina.
 */
type Extras = Partial<Pick<ConsultaCatalogo, 'id' | 'buscas' | 'dica' | 'enderecoDoProcesso'>>;

/**
 * The extras are spread last, so a page's own buscas replace those of its system altogether
 * instead of adding to them.
 */
const pagina = (sistema: SistemaDeTribunal, rotulo: string, url: string, extras: Extras = {}): ConsultaCatalogo => ({
  sistema,
  rotulo,
  url,
  buscas: SISTEMAS[sistema].buscas,
  ...extras,
});

/**
 * Keeps the base beside the full address, which only adds /open.do to it. The base must come
 * without a final slash, or the address would have two.
 */
const esaj = (base: string): ConsultaCatalogo => ({ ...pagina('esaj', 'e-SAJ — 1º grau', `${base}/open.do`), base });

/**
 * Fits only installations that use this path and action. The eproc page of TJSP has another action
 * and is therefore written with pagina directly.
 */
const eproc = (rotulo: string, raiz: string, extras?: Extras): ConsultaCatalogo =>
  pagina('eproc', rotulo, `${raiz}/externo_controlador.php?acao=processo_consulta_publica`, extras);

/**
 * The root includes the application's folder, such as /pje or /1g, without a final slash. The PJe
 * page of TJMG opens at the root of its host, so it doesn't go through here.
 */
const pje = (rotulo: string, raiz: string, extras?: Extras): ConsultaCatalogo =>
  pagina('pje', rotulo, `${raiz}/ConsultaPublica/listView.seam`, extras);

/**
 * Narrows the eproc pages of TRF4, which would otherwise take over every search that the system as
 * a whole accepts.
 */
const SO_NUMERO: readonly BuscaNoTribunal[] = ['numero'];
/**
 * For a page that takes every kind of search though its system's defaults may not say so.
 */
const TODAS: readonly BuscaNoTribunal[] = ['numero', 'documento', 'nome', 'oab'];

/**
 * Gives a key and its value, the pair that Object.fromEntries expects. The region is written
 * without a leading zero in both key and host, TRT2 and pje.trt2, unlike the two-digit court code
 * inside a CNJ number.
 */
const doTrabalho = (regiao: number): [string, ConsultaCatalogo[]] => [
  `TRT${regiao}`,
  [
    pagina('pjejt', 'PJe — consulta processual', `https://pje.trt${regiao}.jus.br/consultaprocessual/`, {
      dica: 'Digite o número do processo, resolva a verificação e abra o processo.',
      // Needs the punctuated number: the test looks for ".0000" with its dot, so bare digits would
      // end in 1 whatever the origin. For example, 0001234-00.2024.5.02.0000 gives an address
      // ending in /2, and the same number with origin 0001 one ending in /1.
      enderecoDoProcesso: (numero) =>
        `https://pje.trt${regiao}.jus.br/consultaprocessual/detalhe-processo/${numero}/${numero.endsWith('.0000') ? 2 : 1}`,
    }),
  ],
];

/** The public query pages by court. Where nothing else decides, the first that can do the search is opened. */
export const CONSULTAS: Readonly<Record<string, readonly ConsultaCatalogo[]>> = {
  TJAC: [esaj('https://esaj.tjac.jus.br/cpopg')],
  TJAL: [esaj('https://www2.tjal.jus.br/cpopg')],
  TJAM: [esaj('https://consultasaj.tjam.jus.br/cpopg')],
  TJBA: [pje('PJe — consulta pública', 'https://consultapublicapje.tjba.jus.br/pje', { id: 'tjba-pje' })],
  TJCE: [esaj('https://esaj.tjce.jus.br/cpopg')],
  TJGO: [
    pagina('projudi', 'Projudi — busca de processo', 'https://projudi.tjgo.jus.br/BuscaProcesso', {
      id: 'tjgo-projudi',
      // The number goes into the address just as it is received, punctuation included, unlike at
      // TJMT.
      enderecoDoProcesso: (numero) =>
        `https://projudi.tjgo.jus.br/BuscaProcesso?PaginaAtual=2&ProcessoNumero=${numero}`,
    }),
  ],
  TJMA: [pje('PJe — consulta pública', 'https://pje.tjma.jus.br/pje', { id: 'tjma-pje' })],
  TJMG: [
    pagina('pje', 'PJe — consulta pública', 'https://pje-consulta-publica.tjmg.jus.br/', { id: 'tjmg-pje' }),
    eproc('eproc — consulta pública', 'https://eproc-consulta-publica-1g.tjmg.jus.br/eproc', { id: 'tjmg-eproc' }),
  ],
  TJMS: [esaj('https://esaj.tjms.jus.br/cpopg5')],
  TJMT: [
    pagina('proprio', 'Consulta processual', 'https://consultaprocessual.tjmt.jus.br/', {
      id: 'tjmt-consulta',
      buscas: TODAS,
      dica: 'Use o campo “Nome ou CPF/CNPJ da parte” (ou o do advogado) e pesquise.',
      // This address takes digits alone: 0001234-00.2024.8.11.0001 becomes 00012340020248110001.
      // Leading zeros survive because the number is handled as text throughout.
      enderecoDoProcesso: (numero) =>
        `https://consultaprocessual.tjmt.jus.br/consulta-retorno?numeroUnico=${numero.replace(/\D/g, '')}`,
    }),
  ],
  TJPB: [pje('PJe — consulta pública (1º grau)', 'https://consultapublica.tjpb.jus.br/pje', { id: 'tjpb-pje' })],
  TJPE: [
    pagina('proprio', 'Consultas (portal)', 'https://srv01.tjpe.jus.br/consultaprocessualunificada/'),
    pje('PJe — consulta pública (1º grau)', 'https://pje.cloud.tjpe.jus.br/1g', { id: 'tjpe-pje' }),
  ],
  TJRJ: [
    // By registration it answers nobody without a login, and says that it found nothing.
    pagina('proprio', 'Consulta processual', 'https://www3.tjrj.jus.br/consultaprocessual/#/consultapublica', {
      buscas: ['numero', 'documento', 'nome'],
      dica: 'Escolha o tipo de pesquisa (número, nome ou CPF/CNPJ) e pesquise.',
    }),
    pje('PJe — consulta pública', 'https://tjrj.pje.jus.br/1g', {
      dica: 'Informe o número CNJ completo e clique em Pesquisar.',
    }),
  ],
  TJRO: [pje('PJe — consulta pública', 'https://pjepg-consulta.tjro.jus.br/consulta', { id: 'tjro-pje' })],
  TJRS: [
    eproc('eproc — consulta pública', 'https://eproc1g.tjrs.jus.br/eproc', {
      dica: 'Use a consulta pública/processual do eproc e pesquise.',
    }),
  ],
  TJSC: [
    eproc('eproc — consulta pública', 'https://eprocwebcon.tjsc.jus.br/consulta1g', {
      dica: 'Use a consulta pública/processual do eproc e pesquise.',
    }),
  ],
  // Its lawsuits are moving to eproc and keep their numbers.
  TJSP: [
    esaj('https://esaj.tjsp.jus.br/cpopg'),
    pagina(
      'eproc',
      'eproc — Consulta Unificada',
      'https://eproc-consulta.tjsp.jus.br/consulta_1g/externo_controlador.php?acao=tjsp@consulta_unificada_publica/consultar',
      { dica: 'No menu lateral, clique em “Consulta Unificada” (ou “Consulta avançada”) e pesquise.' },
    ),
  ],

  TRF1: [
    pje('PJe — 1º grau', 'https://pje1g-consultapublica.trf1.jus.br/consultapublica', { id: 'trf1-1g' }),
    pje('PJe — 2º grau e turmas recursais', 'https://pje2g-consultapublica.trf1.jus.br/consultapublica', {
      id: 'trf1-2g',
    }),
  ],
  TRF2: [
    eproc('eproc — Justiça Federal do RJ', 'https://eproc.jfrj.jus.br/eproc', { id: 'trf2-rj' }),
    eproc('eproc — Justiça Federal do ES', 'https://eproc.jfes.jus.br/eproc', { id: 'trf2-es' }),
    eproc('eproc — Tribunal (2º grau)', 'https://eproc.trf2.jus.br/eproc', { id: 'trf2-2g' }),
  ],
  TRF3: [pje('PJe — 1º grau', 'https://pje1g.trf3.jus.br/pje', { id: 'trf3-1g' })],
  TRF4: [
    eproc('eproc — Justiça Federal no RS', 'https://eproc.jfrs.jus.br/eprocV2', { id: 'trf4-rs', buscas: SO_NUMERO }),
    eproc('eproc — Justiça Federal no PR', 'https://eproc.jfpr.jus.br/eprocV2', { id: 'trf4-pr', buscas: SO_NUMERO }),
    eproc('eproc — Justiça Federal em SC', 'https://eproc.jfsc.jus.br/eprocV2', { id: 'trf4-sc', buscas: SO_NUMERO }),
    eproc('eproc — Tribunal (2º grau)', 'https://eproc.trf4.jus.br/eproc2trf4', { id: 'trf4-2g', buscas: SO_NUMERO }),
  ],
  TRF5: [
    pje('PJe — 1º grau', 'https://pje1g.trf5.jus.br/pjeconsulta', { id: 'trf5-1g' }),
    pje('PJe — Tribunal (2º grau)', 'https://pje.trf5.jus.br/pjeconsulta', { id: 'trf5-2g' }),
  ],
  TRF6: [
    pje('PJe — 1º grau', 'https://pje1g.trf6.jus.br/consultapublica', { id: 'trf6-pje' }),
    eproc('eproc — 1º grau', 'https://eproc1g.trf6.jus.br/eproc', { id: 'trf6-eproc' }),
  ],

  ...Object.fromEntries(Array.from({ length: 24 }, (_, indice) => doTrabalho(indice + 1))),

  STF: [
    pagina('proprio', 'Acompanhamento processual', 'https://portal.stf.jus.br/processos/', {
      buscas: ['numero', 'nome', 'oab'],
    }),
  ],
  STJ: [
    pagina('proprio', 'Consulta processual', 'https://processo.stj.jus.br/processo/pesquisa/', {
      buscas: ['numero', 'nome', 'oab'],
    }),
  ],
  TST: [pagina('pjejt', 'PJe — consulta processual', 'https://pje.tst.jus.br/consultaprocessual/')],
};
