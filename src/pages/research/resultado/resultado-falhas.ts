import { formatarCNJ } from '../../../shared/cnj.js';
import type { MotivoDaFonte } from '../../../shared/research/motivos.js';
import { type EstadoFonte, FONTE_DO_BANCO } from '../../../shared/research/pesquisa.js';
import { btn, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { ocupar } from '../../base/mensagens.js';
import { faixa } from '../textos.js';
import type { OpcoesResultado } from './pesquisa-resultado-ui.js';

/** A court that didn't answer: why, and what the user can do about it. */
interface ErroTribunal {
  tribunal: string;
  url: string;
  motivo: string;
  numeros: string[];
  busca?: EstadoFonte['busca'];
  /** Whoever has an access of his own to the court's system needs its page no more. */
  comAcesso: boolean;
}

type Frases = Readonly<Partial<Record<MotivoDaFonte, string>>>;

const DO_TRIBUNAL: Frases = {
  verificacao: 'o site pediu verificação (CAPTCHA). Abra o site, resolva e pesquise de novo.',
  login: 'o site pediu login.',
  segredo: 'processo em segredo de justiça; consulte com o seu acesso.',
  nao_encontrado: 'o tribunal não encontrou este processo na consulta pública.',
  fechada: 'a janela do tribunal foi fechada antes do fim.',
  prazo: 'o site não respondeu a tempo.',
  conexao: 'o site não abriu. Tente mais tarde.',
  limite: 'o site pediu uma pausa entre as consultas. Tente de novo em um minuto.',
  indisponivel: 'o site avisou que não consegue responder agora. Tente mais tarde.',
  muitos: 'o site achou processos demais e não os mostra. Busque pelo CPF, pelo CNPJ ou pelo nome completo.',
  nao_aceita: 'ainda não aceita CNPJ com letras.',
};
const SEM_MOTIVO = 'o site não respondeu ou não confirmou os dados.';

/** What a national source did, after its name. */
const DA_BASE: Frases = {
  prazo: 'não respondeu a tempo',
  conexao: 'ficou fora de alcance (confira a conexão)',
  limite: 'pediu uma pausa entre as consultas',
  formato: 'respondeu sem os dados pedidos',
};

/** Waiting cures no refused key, and no kind of search that a source doesn't take. */
function daBase({ nome, motivo, guardadoEm, erro = '' }: EstadoFonte): string {
  if (guardadoEm) return `${erro || `${nome} não respondeu agora.`} Esta é a cópia de ${momento(guardadoEm)}.`;
  if (motivo === 'chave' || motivo === 'nao_aceita' || motivo === 'certificado') return `${nome}: ${erro}`;
  const fez = (motivo && DA_BASE[motivo]) ?? 'não respondeu';
  return `${nome} ${fez}: pode faltar algo. Tente de novo em alguns minutos.`;
}

/** One entry for each court that failed, with the reason that came first; a missing part of its site has one of its own. */
export function errosPorTribunal(fontes: readonly EstadoFonte[]): ErroTribunal[] {
  const erros = new Map<string, ErroTribunal>();
  for (const { estado, tribunal, motivo: fato, erro: dito, emParte, url = '', numero = '', busca } of fontes) {
    if (estado !== 'falha' || !tribunal) continue;
    const frase = (fato === 'recusada' ? dito : fato && DO_TRIBUNAL[fato]) ?? SEM_MOTIVO;
    const motivo = emParte ? `parte da consulta ficou sem resposta: ${frase}` : frase;
    const chave = emParte ? `${tribunal} em parte` : tribunal;
    const erro: ErroTribunal = erros.get(chave) ?? { tribunal, url, motivo, numeros: [], busca, comAcesso: false };
    erro.comAcesso ||= numero !== '' && (fato === 'login' || fato === 'segredo');
    erro.url ||= url;
    erro.busca ??= busca;
    if (/^\d{20}$/.test(numero) && !erro.numeros.includes(numero)) erro.numeros.push(numero);
    erros.set(chave, erro);
  }
  return [...erros.values()];
}

/** A button that rests while what it began isn't over. */
function botao(rotulo: string, acao: () => unknown): HTMLButtonElement {
  const novo = btn(rotulo, () => ocupar(novo, acao));
  return novo;
}

function botoesDe(erro: ErroTribunal, opcoes: OpcoesResultado): HTMLButtonElement[] {
  const { aoUsarAcesso } = opcoes;
  const { tribunal, comAcesso } = erro;
  const acesso = comAcesso && aoUsarAcesso;
  const doSite = botoesDoSite(erro, opcoes);
  return acesso ? [...doSite, botao(`Usar meu acesso ao ${tribunal}`, () => acesso(tribunal))] : doSite;
}

function botoesDoSite(erro: ErroTribunal, opcoes: OpcoesResultado): HTMLButtonElement[] {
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

/** The lawsuits that a search found and their courts didn't confirm: many would push the results out of sight. */
function dobrar(quantos: number, linhas: readonly HTMLElement[], aberta: boolean): readonly HTMLElement[] {
  if (quantos < 2) return linhas;
  const dobra = el('details', undefined, 'recolhivel');
  dobra.open = aberta;
  dobra.append(el('summary', `${quantos} processos sem resposta do tribunal`), ...linhas);
  return [dobra];
}

/** What kept the search from being whole, with the way on for each source. */
export function criarCaixaDeFalhas() {
  const caixa = el('div', undefined, 'resultado-falhas');
  caixa.setAttribute('role', 'status');
  let mostradas = '';

  return {
    caixa,
    mostrar(fontes: readonly EstadoFonte[], opcoes: OpcoesResultado): void {
      const falhas = fontes.filter(
        ({ estado, guardadoEm, nome }) => estado === 'falha' || (guardadoEm && nome !== FONTE_DO_BANCO),
      );
      // A search is drawn several times a second, and somebody may be about to press a button.
      const dados = JSON.stringify(falhas);
      if (dados === mostradas) return;
      mostradas = dados;
      const linhaDe = (erro: ErroTribunal) => faixa(`${erro.tribunal}: ${erro.motivo}`, ...botoesDe(erro, opcoes));
      const erros = errosPorTribunal(falhas);
      const dosAchados = erros.filter(({ numeros, busca }) => numeros.length && !busca);
      const quantos = dosAchados.flatMap(({ numeros }) => numeros).length;
      const aberta = caixa.querySelector('details')?.open ?? false;
      caixa.replaceChildren(
        ...erros.filter((erro) => !dosAchados.includes(erro)).map(linhaDe),
        ...falhas.filter(({ tribunal }) => !tribunal).map((fonte) => faixa(daBase(fonte))),
        ...dobrar(quantos, dosAchados.map(linhaDe), aberta),
      );
    },
  };
}
