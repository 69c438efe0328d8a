import type { BuscaNoTribunal } from '../../../shared/research/tribunais.js';
import { abrirProcesso } from './abrir-processo.js';
import { type Busca, criarCampoDeBusca } from './campo-de-busca.js';
import type { Documento, Elemento } from './dom.js';
import { enviarBusca } from './enviar-busca.js';
import { criarFerramentas } from './ferramentas.js';
import { criarModoDeBusca } from './modo-de-busca.js';
import { vocabularioDe } from './vocabulario.js';

export interface OpcoesDoPasso {
  /** The formatted number of the lawsuit that is looked for: the step first tries to open it in a list. */
  numeroProcesso?: string;
  /** Nothing but opening it. */
  soAbrir?: boolean;
  /** Nothing but going on to the other system that has it. */
  outroSistema?: boolean;
  /** A step has led to the query page before: a login there is the court's answer. */
  jaNavegou?: boolean;
}

export interface RespostaDoPasso {
  acao: 'enviado' | 'modo' | 'navegou' | 'abriu_processo' | 'verificacao' | 'login' | 'nada';
  detalhe?: string;
}

export interface Preenchimento {
  preenchido: boolean;
  /** The field held a text before. */
  jaTinha?: boolean;
  campo?: string;
}

declare const document: Documento;

/** What the operations below need of their neighbours: in the page there are no imports. */
const PARTES = { criarFerramentas, criarCampoDeBusca, criarModoDeBusca, abrirProcesso, enviarBusca };
type Partes = typeof PARTES;

function buscarNaPagina(partes: Partes, busca: Busca, opcoes: OpcoesDoPasso): RespostaDoPasso {
  const pagina = partes.criarFerramentas(busca.palavras.senhas);
  const { todos, textoDe, visivel, contem } = pagina;
  const { numeroProcesso, soAbrir, jaNavegou } = opcoes;
  const irPor = (caminho: Elemento): RespostaDoPasso => {
    pagina.clicar(caminho);
    return { acao: 'navegou', detalhe: textoDe(caminho).slice(0, 50) };
  };
  if (!busca.valor) return { acao: 'nada' };
  if (opcoes.outroSistema) {
    const link = todos('a, button').find((alvo) => contem(busca.palavras.outroSistema, textoDe(alvo)) && visivel(alvo));
    return link ? irPor(link) : { acao: 'nada' };
  }
  if (numeroProcesso && partes.abrirProcesso(pagina, numeroProcesso)) return { acao: 'abriu_processo' };
  if (soAbrir) return { acao: 'nada' };

  const { verificacoes, pedidoDeVerificacao } = busca.palavras;
  const pedeVerificacao = () =>
    todos(verificacoes).some(visivel) || contem(pedidoDeVerificacao, textoDe(document.body).slice(0, 5000));

  const campoDeBusca = partes.criarCampoDeBusca(pagina, busca);
  const modo = partes.criarModoDeBusca(pagina, busca, campoDeBusca);
  const campo = campoDeBusca.achar() ?? modo.campo();
  if (campo) {
    campoDeBusca.preencher(campo);
    if (pedeVerificacao()) return { acao: 'verificacao' };
    partes.enviarBusca(pagina, campo);
    return { acao: 'enviado' };
  }

  const escolha = modo.trocar();
  if (escolha) return { acao: 'modo', detalhe: escolha };

  const impedimento = pedeVerificacao() ? 'verificacao' : pagina.pedeSenha(document.body) ? 'login' : undefined;
  if (jaNavegou && impedimento) return { acao: impedimento };
  // An advanced search is the way to a name, and a detour to a number.
  const desvio = (link: Elemento) => /avan/i.test(textoDe(link)) === (busca.tipo === 'numero');
  const caminhos = todos('a, button').filter((link) => contem(busca.palavras.caminhos, textoDe(link)) && visivel(link));
  const caminho = caminhos.find((link) => !desvio(link)) ?? caminhos[0];
  return caminho ? irPor(caminho) : { acao: impedimento ?? 'nada' };
}

function preencherNaPagina(partes: Partes, busca: Busca): Preenchimento {
  const { achar, preencher } = partes.criarCampoDeBusca(partes.criarFerramentas(busca.palavras.senhas), busca);
  const campo = busca.valor ? achar() : undefined;
  if (!campo) return { preenchido: false };
  if (campo.value.trim()) return { preenchido: false, jaTinha: true };
  preencher(campo);
  campo.focus();
  return { preenchido: true, campo: (campo.name || campo.id || campo.placeholder).slice(0, 60) };
}

const TEXTO_DAS_PARTES = `{ ${Object.entries(PARTES)
  .map(([nome, funcao]) => `${nome}: ${funcao}`)
  .join(',\n')} }`;

const chamar = (operacao: unknown, tipo: BuscaNoTribunal, valor: string, opcoes: OpcoesDoPasso = {}): string => {
  const busca: Busca = { tipo, valor, palavras: vocabularioDe(tipo) };
  return `(${operacao})(${TEXTO_DAS_PARTES}, ${JSON.stringify(busca)}, ${JSON.stringify(opcoes)})`;
};

/**
 * One step of a search in a court's page: it opens the lawsuit in a list, or fills the search in and sends it, or
 * chooses the kind of search, or goes to the page where the search is. It stops before a verification and a login.
 */
export const scriptBuscar = (tipo: BuscaNoTribunal, valor: string, opcoes?: OpcoesDoPasso): string =>
  chamar(buscarNaPagina, tipo, valor, opcoes);

/** Fills the search in for the lawyer, who sends it himself. It never changes what somebody typed. */
export const scriptPreencher = (tipo: BuscaNoTribunal, valor: string): string => chamar(preencherNaPagina, tipo, valor);
