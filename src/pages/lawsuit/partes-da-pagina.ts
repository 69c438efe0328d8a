import { btn, card, el } from '../base/elementos.js';
import { fmtDate, money, situacaoCNJ } from '../base/formatos.js';
import { erroDeNumero } from './campo-cnj.js';

/** What the page of a lawsuit is made of, in an office on this computer and in one on a server. */

type Fato = readonly [nome: string, valor: unknown, classe?: 'largo'];

/** What is known, two facts a line; what isn't takes no room. */
export function fatos(itens: readonly Fato[]): HTMLElement {
  const lista = el('dl', undefined, 'dados fatos');
  for (const [nome, valor, classe] of itens) {
    if (!valor) continue;
    const par = el('div', undefined, classe);
    const dado = el('dd');
    dado.append(valor instanceof Node ? valor : String(valor));
    par.append(el('dt', nome), dado);
    lista.append(par);
  }
  return lista;
}

/** An amount is one word. */
export const valor = (reais: number): HTMLElement => el('span', money(reais), 'numero');

const LINHAS = 8;

/** A text of any length: the beginning of a long one, and all of it for whoever asks. */
export function recolhido(texto: string): HTMLElement {
  const caixa = el('div');
  const corpo = el('p', texto, 'texto-livre');
  caixa.append(corpo);
  if (texto.length < LINHAS * 50 && texto.trim().split('\n').length <= LINHAS) return caixa;
  corpo.classList.add('recolhido');
  const mais = btn('Mostrar tudo', () => {
    mais.textContent = corpo.classList.toggle('recolhido') ? 'Mostrar tudo' : 'Mostrar menos';
  });
  caixa.append(mais);
  return caixa;
}

const SEM_ACOMPANHAMENTO = {
  sem: 'Com o número CNJ, o Vestorin monitora este processo.',
  invalido: 'O número CNJ está errado: corrija-o, e o Vestorin monitora este processo.',
  outro: 'O Vestorin só monitora processos pelo número CNJ, que tem 20 dígitos.',
};

/** Says what is missing where no court can be asked about a lawsuit. */
export function cartaoSemTribunal(numero: unknown): HTMLElement | undefined {
  const situacao = situacaoCNJ(numero);
  if (situacao === 'ok') return undefined;
  const quadro = card('No tribunal');
  // An agency's, or a court's own from before 2010.
  const outro = situacao === 'invalido' && !erroDeNumero(String(numero));
  quadro.append(el('p', SEM_ACOMPANHAMENTO[outro ? 'outro' : situacao], 'dica'));
  return quadro;
}

/** So many of the last movements stand on the page itself. */
const MOVIMENTOS_EM_VISTA = 3;

interface Movimento {
  data: string | null;
  nome: string;
  nova?: boolean;
}

/** The last things that happened; what nobody has seen goes before the others, since courts enter acts weeks later. */
export function emVista<M extends Movimento>(movimentos: readonly M[]): readonly M[] {
  const escolhidos = movimentos.toSorted((a, b) => Number(b.nova ?? false) - Number(a.nova ?? false));
  const mostrados = new Set(escolhidos.slice(0, MOVIMENTOS_EM_VISTA));
  return movimentos.filter((movimento) => mostrados.has(movimento));
}

export function ultimasMovimentacoes(movimentos: readonly Movimento[]): HTMLElement {
  const lista = el('ul', undefined, 'movimentos');
  for (const { data, nome, nova } of emVista(movimentos)) {
    const linha = el('li');
    const oQue = el('span', nome);
    if (nova) oQue.append(' ', el('span', 'nova', 'selo bom'));
    linha.append(el('span', data ? fmtDate(data) : 'sem data', 'numero'), oQue);
    lista.append(linha);
  }
  return lista;
}

/** A row of a list of documents: what it is, how it stands, and what can be done with it. */
export function linhaDeDocumento(
  id: string,
  nome: string,
  detalhe: string,
  situacao: HTMLElement | string,
  ...acoes: HTMLElement[]
): HTMLLIElement {
  const linha = el('li');
  linha.dataset.id = id;
  const texto = el('div');
  texto.append(el('b', nome));
  if (detalhe) texto.append(el('small', detalhe));
  const botoes = el('div', undefined, 'botoes');
  botoes.append(...acoes);
  linha.append(texto, situacao, botoes);
  return linha;
}
