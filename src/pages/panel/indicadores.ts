import { $, btn, cifra, el } from '../base/elementos.js';
import { toast } from '../base/mensagens.js';

type Acao = () => unknown;

/** Brings the first records listed on the page into view. */
export function irAosRegistros(): void {
  const alvo = $('conteudo')?.querySelector<HTMLElement>('.table-scroll, .review-entry');
  if (!alvo) {
    toast('Não há registros nesta página.');
    return;
  }
  alvo.scrollIntoView({ behavior: 'smooth', block: 'center' });
  alvo.tabIndex = -1;
  alvo.focus({ preventScroll: true });
}

/** A row of figures, each a way to the records behind it, by default those on the page; `alerta` is what there needs somebody. */
export function metrics(
  itens: readonly (readonly [nome: string, valor: string | number, alerta?: string])[],
  acoes: Readonly<Record<string, Acao>> = {},
): HTMLElement {
  const fileira = el('div', undefined, 'card indicadores');
  for (const [nome, numero, alerta] of itens) {
    const valor = numero.toLocaleString('pt-BR');
    const cartao = btn('', acoes[nome] ?? irAosRegistros, '');
    cartao.className = 'metric-card actionable';
    cartao.setAttribute('aria-label', [`Consultar ${nome}: ${valor}`, alerta].filter(Boolean).join(', '));
    cartao.dataset.metric = nome;
    // The blanks keep the words apart for whoever looks for the card by what it shows.
    cartao.append(el('span', nome), ' ', cifra(valor));
    if (alerta) cartao.append(' ', el('small', alerta, 'mau'));
    fileira.append(cartao);
  }
  return fileira;
}
