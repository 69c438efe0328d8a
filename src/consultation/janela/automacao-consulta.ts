import { formatar } from '../../shared/cnj.js';
import { somenteDigitos } from '../../shared/texto.js';
import type { Deteccao } from '../leitura/scripts.js';
import type { OpcoesDoPasso, RespostaDoPasso } from './pagina/busca-na-pagina.js';

/** What ends every automatic search. */
export const LIMITES = {
  passos: 8,
  trocasModo: 2,
  navegacoes: 3,
  /** Seconds that an answer may take without the page loading anew. */
  esperasAposEnvio: 60,
  /** The same where the address leads to the lawsuit. */
  esperasPeloProcesso: 6,
  /** Looks at a page that offers nothing yet: some build themselves after they have come. */
  vazios: 3,
  tempoMs: 120_000,
} as const;

/** Why a search stops and what it needs of the lawyer. */
export type MotivoDeParada = 'verificacao' | 'login' | 'tempo' | 'outro' | 'falhou';

export type Decisao =
  | { fazer: 'capturar' }
  | { fazer: 'passo'; opc: OpcoesDoPasso }
  | { fazer: 'esperar'; ms: number }
  | { fazer: 'mostrar'; motivo: MotivoDeParada; numero?: string }
  | { fazer: 'nao_encontrado' };

interface Pedido {
  /** One lawsuit by its number, or a list by another value. */
  modo?: 'processo' | 'busca';
  numero?: string;
  /** The address already carries the search. */
  preenchidoNaUrl?: boolean;
  /** Where to search when the address, which leads to the lawsuit itself, shows none. */
  urlDaBusca?: string;
  agora?: number;
}

export type EstadoDaBusca = ReturnType<typeof novo>;

export function novo(pedido: Pedido) {
  const { modo = 'processo', numero = '', preenchidoNaUrl = false, urlDaBusca, agora = Date.now() } = pedido;
  return {
    modo,
    /** The digits of the number that is looked for. */
    esperado: somenteDigitos(numero),
    preenchidoNaUrl,
    /** Nothing is to be searched here: the lawsuit comes, after a verification perhaps. */
    noProcesso: preenchidoNaUrl && urlDaBusca !== undefined,
    inicio: agora,
    passos: 0,
    trocasModo: 0,
    navegacoes: 0,
    enviado: false,
    abriuProcesso: false,
    /** The screen that looked like the lawsuit turned out to be a list that names it. */
    eLista: false,
    esperas: 0,
    /** Steps that found nothing to do before anything was searched. */
    vazios: 0,
    /** A login stood on the page before anything was searched: it is no answer to the search. */
    loginNaPagina: false,
    /** The document in which words of refusal stood before anything was searched, or 0. */
    recusaEm: 0,
  };
}

const esperar = (ms: number): Decisao => ({ fazer: 'esperar', ms });
const mostrar = (motivo: MotivoDeParada): Decisao => ({ fazer: 'mostrar', motivo });
const CAPTURAR: Decisao = { fazer: 'capturar' };

/** What to do next, from one look at the page. `deteccao` is null where the look failed. */
export function decidir(
  estado: EstadoDaBusca,
  deteccao: Deteccao | null,
  { agora = Date.now(), carregando = false } = {},
): Decisao {
  if (agora - estado.inicio > LIMITES.tempoMs) return mostrar('tempo');
  if (carregando || !deteccao) return esperar(500);

  const { modo, esperado, abriuProcesso, passos } = estado;
  const { captcha, numeros, processo, semResultados } = deteccao;
  const pesquisou = estado.enviado || abriuProcesso;
  const agiu = pesquisou || estado.preenchidoNaUrl;
  const podeAgir = passos < LIMITES.passos;
  const numeroNaTela = somenteDigitos(deteccao.numero);

  if (deteccao.outroSistema && podeAgir) return { fazer: 'passo', opc: { outroSistema: true } };
  if (modo === 'busca') {
    if (agiu && (numeros > 0 || processo || (semResultados && !captcha))) return CAPTURAR;
  } else {
    const abrir = { numeroProcesso: formatar(esperado), soAbrir: true };
    const eEste = numeroNaTela !== '' && numeroNaTela === esperado;
    // Before any link: a lawsuit's own screen often links its number too, and following it loses the page.
    if (eEste && (processo ? abriuProcesso || !estado.eLista : deteccao.resumoPje && !abriuProcesso)) return CAPTURAR;
    if (deteccao.links.includes(esperado) && !abriuProcesso && !captcha && podeAgir) {
      return { fazer: 'passo', opc: abrir };
    }
  }

  const opc: OpcoesDoPasso = {
    ...(modo === 'processo' && { numeroProcesso: formatar(esperado) }),
    ...(estado.navegacoes > 0 && { jaNavegou: true }),
  };
  if (!pesquisou) estado.loginNaPagina = deteccao.login;
  if (!agiu) estado.recusaEm = deteccao.recusou ? deteccao.desde : 0;
  // What the court says, the reader finds.
  else if (deteccao.recusou && estado.recusaEm !== deteccao.desde) return CAPTURAR;
  // The step fills the search in and stops before sending it, so that the lawyer has only the verification to do.
  if (captcha && !pesquisou && !estado.noProcesso && podeAgir) return { fazer: 'passo', opc };
  if (captcha) return mostrar('verificacao');
  if (deteccao.login && pesquisou && !estado.loginNaPagina) return mostrar('login');
  if (modo === 'processo' && agiu) {
    if (semResultados && numeros === 0) return { fazer: 'nao_encontrado' };
    if (processo && numeroNaTela !== '' && numeroNaTela !== esperado && numeros <= 2) {
      return { fazer: 'mostrar', motivo: 'outro', numero: deteccao.numero };
    }
    if ((pesquisou || passos === 0) && numeros > 0 && !abriuProcesso && podeAgir) {
      return { fazer: 'passo', opc: { numeroProcesso: formatar(esperado), soAbrir: true } };
    }
  }
  if (pesquisou || estado.noProcesso) {
    const esperas = pesquisou ? LIMITES.esperasAposEnvio : LIMITES.esperasPeloProcesso;
    if (estado.esperas >= esperas) return mostrar('falhou');
    estado.esperas++;
    return esperar(1000);
  }
  return podeAgir ? { fazer: 'passo', opc } : naoConcluida(estado);
}

/** A page that offers nothing but its refusal has told why. */
const naoConcluida = ({ recusaEm }: EstadoDaBusca): Decisao => (recusaEm ? CAPTURAR : mostrar('falhou'));

/** What to do after a step in the page; a step that gave no answer did nothing. */
export function aposPasso(estado: EstadoDaBusca, resposta?: RespostaDoPasso): Decisao {
  estado.passos++;
  estado.esperas = 0;
  switch (resposta?.acao) {
    case 'enviado':
      estado.enviado = true;
      return esperar(1500);
    case 'abriu_processo':
      estado.abriuProcesso = true;
      return esperar(1500);
    case 'modo':
      return ++estado.trocasModo > LIMITES.trocasModo ? mostrar('falhou') : esperar(800);
    case 'navegou':
      // What was searched before was another page.
      Object.assign(estado, { enviado: false, preenchidoNaUrl: false, noProcesso: false });
      return ++estado.navegacoes > LIMITES.navegacoes ? mostrar('falhou') : esperar(1500);
    case 'verificacao':
    case 'login':
      return mostrar(resposta.acao);
    default:
      return estado.enviado || estado.vazios++ < LIMITES.vazios ? esperar(1000) : naoConcluida(estado);
  }
}

interface Contexto {
  /** The court's acronym. */
  sigla?: string;
  numero?: string;
  /** What was searched by, in words. */
  tipo?: string;
  semJanela?: boolean;
}

const LE_SOZINHO = 'o Vestorin lê o resultado sozinho.';
/** What the lawyer can do where the court's page stands before him. */
const NA_PAGINA: Partial<Record<MotivoDeParada | 'nao_encontrado', string>> = {
  verificacao: ` Resolva-a na página e pesquise: ${LE_SOZINHO}`,
  login: ` Entre com o seu acesso e pesquise: ${LE_SOZINHO}`,
  falhou: ` Pesquise na página: ${LE_SOZINHO}`,
  outro: ' Volte e abra o processo certo.',
};

/** What the lawyer reads about the end of a search; `semJanela` where no page is before him. */
export function mensagem(
  motivo: MotivoDeParada | 'nao_encontrado',
  { sigla = 'tribunal', numero = '', tipo = '', semJanela = false }: Contexto = {},
): string {
  const lugar = sigla === 'tribunal' ? '' : ` no ${sigla}`;
  const textos: Record<typeof motivo, string> = {
    verificacao: `O ${sigla} pediu verificação.`,
    login: `O ${sigla} pediu login.`,
    tempo: `O site do ${sigla} demorou demais a responder. Tente de novo.`,
    outro: `O ${sigla} abriu outro processo (${numero}).`,
    nao_encontrado: `O ${sigla} não encontrou o processo ${numero} na consulta pública. Confira o número; processos em segredo de justiça não aparecem.`,
    falhou: `O Vestorin não conseguiu pesquisar${tipo && ` por ${tipo}`}${lugar}.`,
  };
  return textos[motivo] + ((!semJanela && NA_PAGINA[motivo]) || '');
}
