import { noPrazo } from '../../shared/limite-de-tempo.js';
import type { OrigemDaEscrita, ProcessoDoBanco, Verificacao } from '../../shared/research/banco-processos.js';
import { falhaPor, type MotivoDaFonte, motivoDe } from '../../shared/research/motivos.js';
import {
  type EstadoFonte,
  FONTE_ROBO,
  type RespostaDaFonte,
  type ResultadoPesquisa,
} from '../../shared/research/pesquisa.js';
import { mensagemDe } from '../../shared/texto.js';

// Keeps the mark of a lawsuit that its court shows only to a person.

const ABRA_E_RESOLVA = 'O tribunal pediu verificação ou login. Use “Atualizar pelo tribunal” e resolva na página dele.';
const SEM_CONSULTA_AUTOMATICA =
  'O Vestorin não lê este tribunal sozinho, só o DataJud e o DJEN, que atrasam. Para saber de hoje, use “Atualizar pelo tribunal”.';
const TELA_NAO_LIDA =
  'O Vestorin não conseguiu ler a página do tribunal, só o DataJud e o DJEN, que atrasam. Para saber de hoje, use “Atualizar pelo tribunal”.';
const PENDENTES: Readonly<Record<string, string>> = {
  login: 'O tribunal pediu login. Use “Atualizar pelo tribunal” e entre com o seu acesso.',
  verificacao: 'O tribunal pediu verificação. Use “Atualizar pelo tribunal” e resolva-a na página dele.',
};

export interface Origem {
  origem: OrigemDaEscrita;
}

const ESPERA_MS = 180_000;

/** The lawyer may be away, and other lawsuits wait. What a page shows later is stored all the same. */
const semParar = <T>(resposta: Promise<T>, { origem }: Origem): Promise<T> =>
  origem === 'atualizacao'
    ? noPrazo(resposta, ESPERA_MS, () => falhaPor('prazo', 'O site do tribunal não respondeu a tempo.'))
    : resposta;

/** What a consultation of a court's page comes to: read, waiting for the lawyer, or closed by him. */
export interface RespostaDoTribunal {
  atualizado?: boolean;
  /** What was read, which may lack a part that waits for the lawyer. */
  resultado?: Pick<RespostaDaFonte, 'falta' | 'semMovimentos'>;
  pendente?: string;
  /** Why its page couldn't be read, and the sentence for it. */
  motivo?: MotivoDaFonte;
  mensagem?: string;
  cancelado?: boolean;
  expirou?: boolean;
}

type Marca = Omit<Verificacao, 'em'>;

export interface BancoComMarcas {
  obter(numero: string): (Pick<ProcessoDoBanco, 'verificacao' | 'novidades'> & { tribunalEm?: string }) | null;
  definirVerificacao(numero: string, marca: Marca | null): void;
}

export interface Consultas {
  /** Whether the number's court can be consulted directly. */
  consultaDireta?(numero: string): boolean;
  /** Reads the court's public page in a window that is never shown. */
  consultarPelaTela?(numero: string, origem: Origem): Promise<RespostaDoTribunal>;
  /** Shows the court's page to the lawyer, in the courts where that is done by itself. */
  resolverVerificacao?(numero: string, marca: Verificacao, origem: Origem): Promise<RespostaDoTribunal | null>;
}

/** What the lawyer can solve on the court's page. */
const PEDIDOS: readonly (MotivoDaFonte | undefined)[] = ['verificacao', 'login'];
/** Answers of the court: it will give no other one, however often its page is opened. */
const RESPOSTAS: readonly (MotivoDaFonte | undefined)[] = ['nao_encontrado', 'segredo'];

const precisa = (motivo: string): Marca => ({ tipo: 'verificacao', motivo });
const manual = (motivo: string, causa?: MotivoDaFonte): Marca => ({ tipo: 'manual', motivo, causa });

/** Sets or clears the mark by what the court's own line in a search result says. */
export function avaliarVerificacao(
  banco: BancoComMarcas,
  numero: string,
  { fontes }: Pick<ResultadoPesquisa, 'fontes'>,
  consultaDireta?: Consultas['consultaDireta'],
): void {
  const robo = fontes.find(({ nome }) => nome === FONTE_ROBO);
  if (!robo) {
    if (consultaDireta?.(numero) === false) banco.definirVerificacao(numero, manual(SEM_CONSULTA_AUTOMATICA));
    return;
  }
  if (robo.estado === 'consultada') banco.definirVerificacao(numero, robo.falta ?? null);
  if (robo.estado === 'falha') banco.definirVerificacao(numero, marcaDe(robo));
}

function marcaDe({ motivo, erro = 'Não foi possível ler o tribunal.' }: EstadoFonte): Marca {
  if (PEDIDOS.includes(motivo)) return precisa(ABRA_E_RESOLVA);
  return manual(RESPOSTAS.includes(motivo) ? erro : `O tribunal não foi lido: ${erro}`, motivo);
}

/** The same for a court whose page was opened. */
const marcaDaTela = (causa?: MotivoDaFonte, mensagem?: string): Marca =>
  manual(mensagem && RESPOSTAS.includes(causa) ? mensagem : TELA_NAO_LIDA, causa);

/** For courts without direct consultation. True when the lawsuit was read; the consultation has stored it then. */
export async function lerPelaTela(
  banco: BancoComMarcas,
  numero: string,
  { consultaDireta, consultarPelaTela }: Consultas,
  origem: Origem,
): Promise<boolean> {
  if (!consultarPelaTela || consultaDireta?.(numero) !== false) return false;
  try {
    const { atualizado, resultado, pendente, motivo, mensagem } = await semParar(
      consultarPelaTela(numero, origem),
      origem,
    );
    if (atualizado) banco.definirVerificacao(numero, resultado?.falta ?? null);
    else if (pendente) {
      const pedido = PENDENTES[pendente];
      banco.definirVerificacao(numero, pedido ? precisa(pedido) : marcaDaTela(motivo, mensagem));
    }
    return atualizado === true && !resultado?.semMovimentos;
  } catch (erro) {
    banco.definirVerificacao(numero, marcaDaTela(motivoDe(erro), mensagemDe(erro)));
    return false;
  }
}

/** Where the court asked for the lawyer, shows him its page. True when he solved it and the lawsuit was read. */
export async function resolverPendencia(
  banco: BancoComMarcas,
  numero: string,
  { resolverVerificacao }: Consultas,
  origem: Origem,
): Promise<boolean> {
  const marca = banco.obter(numero)?.verificacao;
  if (!resolverVerificacao || marca?.tipo !== 'verificacao') return false;
  const resposta = await semParar(resolverVerificacao(numero, marca, origem), origem).catch(() => null);
  if (!resposta?.atualizado) return false;
  banco.definirVerificacao(numero, resposta.resultado?.falta ?? null);
  return !resposta.resultado?.semMovimentos;
}
