import { formatarCNJ } from '../../../shared/cnj.js';
import type { MotivoDaFonte } from '../../../shared/research/motivos.js';
import type { EstadoFonte } from '../../../shared/research/pesquisa.js';
import { btn } from '../../base/elementos.js';
import { ocupar } from '../../base/mensagens.js';
import { faixa } from '../textos.js';
import type { OpcoesResultado } from './pesquisa-resultado-ui.js';

/** A court that didn't answer: why, and what the user can do about it. */
export interface ErroTribunal {
  tribunal: string;
  url: string;
  motivo: string;
  numeros: string[];
  busca?: EstadoFonte['busca'];
}

type Frases = Readonly<Partial<Record<MotivoDaFonte, string>>>;

const DO_TRIBUNAL: Frases = {
  verificacao: 'o site pediu verificação (CAPTCHA). Abra o site, resolva e pesquise de novo.',
  login: 'o site pediu login.',
  segredo: 'processo em segredo de justiça; consulte com o seu acesso.',
  nao_encontrado: 'o tribunal não encontrou este processo na consulta pública.',
  prazo: 'o site não respondeu a tempo.',
  nao_aceita: 'ainda não aceita CNPJ com letras.',
};
const SEM_MOTIVO = 'o site não respondeu ou não confirmou os dados.';

/** What a national source did, after its name. */
const DA_BASE: Frases = {
  prazo: 'não respondeu a tempo',
  conexao: 'não pôde ser alcançada; confira a conexão',
  limite: 'pediu uma pausa entre as consultas',
  formato: 'respondeu sem os dados pedidos',
};

/** Waiting cures no refused key, and no kind of search that a source doesn't take. */
function daBase({ nome, motivo, erro = '' }: EstadoFonte): string {
  if (motivo === 'chave') return `⚠ ${nome}: ${erro}`;
  if (motivo === 'nao_aceita') return `⚠ ${nome}: ${DO_TRIBUNAL.nao_aceita}`;
  const fez = (motivo && DA_BASE[motivo]) ?? 'não respondeu';
  return `⚠ ${nome} ${fez}; os resultados podem estar incompletos. Tente novamente em alguns minutos.`;
}

/** One entry for each court that failed, with the reason that came first. */
export function errosPorTribunal(fontes: readonly EstadoFonte[]): ErroTribunal[] {
  const erros = new Map<string, ErroTribunal>();
  for (const { estado, tribunal, motivo: fato, url = '', numero = '', busca } of fontes) {
    if (estado !== 'falha' || !tribunal) continue;
    const motivo = (fato && DO_TRIBUNAL[fato]) ?? SEM_MOTIVO;
    const erro: ErroTribunal = erros.get(tribunal) ?? { tribunal, url, motivo, numeros: [], busca };
    erro.url ||= url;
    erro.busca ??= busca;
    if (/^\d{20}$/.test(numero) && !erro.numeros.includes(numero)) erro.numeros.push(numero);
    erros.set(tribunal, erro);
  }
  return [...erros.values()];
}

/** A button that rests while what it began isn't over. */
function botao(rotulo: string, acao: () => unknown): HTMLButtonElement {
  const novo = btn(rotulo, () => ocupar(novo, acao));
  return novo;
}

function botoesDe(erro: ErroTribunal, opcoes: OpcoesResultado): HTMLButtonElement[] {
  const { tribunal, numeros, busca, url } = erro;
  const { aoRefazerBusca, aoResolverTribunal, abrirLink } = opcoes;
  const refazer = busca && aoRefazerBusca ? [botao(`Tentar de novo no ${tribunal}`, () => aoRefazerBusca(busca))] : [];
  const abrir = `Abrir site do ${tribunal}`;
  if (aoResolverTribunal && numeros.length) {
    const rotulo = (numero: string) => (numeros.length > 1 ? `Abrir ${formatarCNJ(numero)}` : abrir);
    return [...refazer, ...numeros.map((numero) => botao(rotulo(numero), () => aoResolverTribunal(numero)))];
  }
  if (refazer.length || !url || !abrirLink) return refazer;
  return [botao(abrir, () => abrirLink(url))];
}

/** What kept the search from being whole, with the way on for each court. */
export function caixaDeFalhas(fontes: readonly EstadoFonte[], opcoes: OpcoesResultado): HTMLElement[] {
  const dasBases = fontes.filter(({ estado, tribunal }) => estado === 'falha' && !tribunal);
  return [
    ...errosPorTribunal(fontes).map((erro) => faixa(`⚠ ${erro.tribunal}: ${erro.motivo}`, ...botoesDe(erro, opcoes))),
    ...dasBases.map((fonte) => faixa(daBase(fonte))),
  ];
}
