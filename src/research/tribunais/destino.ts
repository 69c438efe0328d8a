import type {
  BuscaNoTribunal,
  ConsultaCatalogo,
  DestinoConsulta,
  SistemaDeTribunal,
  Tribunal,
} from '../../shared/research/tribunais.js';
import { somenteDigitos } from '../../shared/texto.js';
import { formatarValor } from './busca.js';
import { doNumero, obter } from './catalogo.js';

interface BuscaPedida {
  sigla: string;
  tipo?: BuscaNoTribunal;
  valor?: string;
  /** What the court statistics call the system in which the lawsuit runs. */
  sistemaConhecido?: string;
}

const NOMES_NA_ESTATISTICA: readonly [RegExp, SistemaDeTribunal][] = [
  [/pje/i, 'pje'],
  [/e-?proc/i, 'eproc'],
  [/saj/i, 'esaj'],
  [/projudi/i, 'projudi'],
];

const tribunalDe = (sigla: string, tipo: BuscaNoTribunal, valor: string): Tribunal | null =>
  obter(sigla) ?? (tipo === 'numero' ? doNumero(valor) : null);

/** In the south each state has a system of its own, which finds nothing of the others'. */
const NO_SUL: Readonly<Record<string, string>> = { 70: 'trf4-pr', 71: 'trf4-rs', 72: 'trf4-sc' };

/** The last four digits of a lawsuit's number tell where it began, and so which instance has it. */
function instanciaDoNumero(sigla: string, origem: string): string | undefined {
  if (origem === '0000') return `${sigla.toLowerCase()}-2g`;
  if (sigla === 'TRF4') return NO_SUL[origem.slice(0, 2)];
  if (sigla === 'TRF2') return origem.startsWith('50') ? 'trf2-es' : 'trf2-rj';
  return undefined;
}

/** The court's pages that can do the search, those of the lawsuit's own instance first. */
function paginasPara({ sigla, consultas }: Tribunal, tipo: BuscaNoTribunal, valor: string): ConsultaCatalogo[] {
  const instancia = tipo === 'numero' && instanciaDoNumero(sigla, somenteDigitos(valor).slice(-4));
  const outras = ({ id }: ConsultaCatalogo) => Number(!id || id !== instancia);
  return consultas.filter(({ buscas }) => buscas.includes(tipo)).sort((a, b) => outras(a) - outras(b));
}

/** These ask less often for a verification. */
const MAIS_ABERTOS: readonly SistemaDeTribunal[] = ['pje', 'pjejt', 'eproc'];

/** The pages of a court that can do a search, in the order in which to try them. */
export function ordemConsultas({
  sigla,
  tipo = 'numero',
  valor = '',
  sistemaConhecido = '',
}: BuscaPedida): Pick<ConsultaCatalogo, 'id' | 'sistema' | 'rotulo'>[] {
  const tribunal = tribunalDe(sigla, tipo, valor);
  const paginas = tribunal ? paginasPara(tribunal, tipo, valor) : [];
  const conhecido = NOMES_NA_ESTATISTICA.find(([nome]) => nome.test(sistemaConhecido))?.[1];
  const vezDe = ({ sistema }: ConsultaCatalogo) => (sistema === conhecido ? 0 : MAIS_ABERTOS.includes(sistema) ? 1 : 2);
  return paginas.sort((a, b) => vezDe(a) - vezDe(b)).map(({ id, sistema, rotulo }) => ({ id, sistema, rotulo }));
}

const CODIGOS_ESAJ: Readonly<Record<BuscaNoTribunal, string>> = {
  numero: 'NUMPROC',
  documento: 'DOCPARTE',
  nome: 'NMPARTE',
  oab: 'NUMOAB',
};

/** An address of e-SAJ that shows the answer of the search at once. */
function enderecoEsaj(base: string, tipo: BuscaNoTribunal, valor: string): string {
  const inicio = `${base}/search.do?conversationId=&cbPesquisa=${CODIGOS_ESAJ[tipo]}`;
  const formatado = formatarValor(tipo, valor);
  if (tipo === 'numero') {
    const numero = encodeURIComponent(formatado);
    return [
      inicio,
      `dadosConsulta.valorConsultaNuProcesso=${numero}`,
      'dadosConsulta.valorConsulta=',
      'dadosConsulta.tipoNuProcesso=UNIFICADO',
      `numeroDigitoAnoUnificado=${formatado.slice(0, 15)}`,
      `foroNumeroUnificado=${formatado.slice(-4)}`,
      // Newer versions of the form send the number under this name, followed by its kind under the same.
      `dadosConsulta.valorConsultaNuUnificado=${numero}`,
      'dadosConsulta.valorConsultaNuUnificado=UNIFICADO',
    ].join('&');
  }
  const procurado = { documento: somenteDigitos(valor), oab: formatado.replace('/', ''), nome: formatado }[tipo];
  const inteiro = tipo === 'nome' ? '&chNmCompleto=true' : '';
  return `${inicio}&dadosConsulta.valorConsulta=${encodeURIComponent(procurado)}&cdForo=-1${inteiro}`;
}

type Abertura = Pick<DestinoConsulta, 'sistema' | 'rotulo' | 'url' | 'preenchidoNaUrl' | 'urlDaBusca' | 'dica'>;

function abrir(consulta: ConsultaCatalogo, tipo: BuscaNoTribunal, valor: string): Abertura {
  const { sistema, rotulo, url, base, dica, enderecoDoProcesso } = consulta;
  if (enderecoDoProcesso && tipo === 'numero') {
    return {
      sistema,
      rotulo,
      url: enderecoDoProcesso(formatarValor(tipo, valor)),
      preenchidoNaUrl: true,
      urlDaBusca: url,
      dica: 'Se aparecer uma verificação, resolva-a: o processo abre em seguida.',
    };
  }
  if (base) {
    return {
      sistema,
      rotulo,
      url: enderecoEsaj(base, tipo, valor),
      preenchidoNaUrl: true,
      dica: 'Se aparecer uma verificação, resolva-a e clique em Consultar.',
    };
  }
  const padrao = 'Pesquise pelo campo indicado; o Vestorin tenta preencher o valor para você.';
  return { sistema, rotulo, url, preenchidoNaUrl: false, dica: dica ?? padrao };
}

/** No page of the court is known to do the search: the nearest one, where the lawyer can look for it. */
function abrirMaisProxima({ portal, consultas }: Tribunal, tipo: BuscaNoTribunal): Abertura {
  const { sistema, rotulo, url, dica } = consultas[0] ?? {
    sistema: 'portal' as const,
    rotulo: 'Portal do tribunal',
    url: portal,
  };
  const ressalva =
    tipo === 'numero' ? '' : 'Este tipo de busca pode não estar disponível na consulta pública deste tribunal. ';
  return {
    sistema,
    rotulo,
    url,
    preenchidoNaUrl: false,
    dica: ressalva + (dica ?? 'Abra a consulta processual no portal e pesquise.'),
  };
}

/** Where to open a search. Whoever asks has checked the value. */
export function enderecoConsulta({
  sigla,
  tipo = 'numero',
  valor = '',
  sistema,
  consultaId,
}: BuscaPedida & { sistema?: string; consultaId?: string }): DestinoConsulta {
  const tribunal = tribunalDe(sigla, tipo, valor);
  if (!tribunal) throw new Error('Tribunal não encontrado.');
  const escolhida = paginasPara(tribunal, tipo, valor).find(
    (pagina) => (!sistema || pagina.sistema === sistema) && (!consultaId || pagina.id === consultaId),
  );
  const pagina = escolhida ?? tribunal.consultas[0];
  const aberta = escolhida ? abrir(escolhida, tipo, valor) : abrirMaisProxima(tribunal, tipo);
  return {
    consultaId: escolhida?.id,
    sigla: tribunal.sigla,
    tribunal: tribunal.nome,
    portal: tribunal.portal,
    tipo,
    valor: formatarValor(tipo, valor),
    ...aberta,
    alternativas: tribunal.consultas
      .filter((consulta) => consulta !== pagina || aberta.urlDaBusca)
      .map(({ id, sistema, rotulo, url, buscas }) => ({ id, sistema, rotulo, url, buscas })),
  };
}
