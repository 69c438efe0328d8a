import { btn, type Clique, cifra, el } from './elementos.js';

interface Kpi {
  rotulo: string;
  valor: string;
  /** What the figure is made of, or what in it needs somebody. */
  dica?: string;
  /** How the figure is to be read, which is never an alert. */
  nota?: string;
  /** An alert colours the hint, an alarm the figure itself. */
  tom?: 'alerta' | 'alarme' | 'positivo' | '';
  acao?: Clique;
  titulo?: string;
}

function criarCartao({ rotulo, valor, dica, nota, tom = '', acao, titulo }: Kpi): HTMLElement {
  const cartao = acao ? btn('', acao) : el('div');
  cartao.className = `card metric-card ${tom}`;
  const nome = el('span', rotulo);
  if (acao) {
    cartao.classList.add('actionable');
    cartao.title = titulo ?? `Ver detalhes de ${rotulo}`;
    const seta = el('span', ' ›');
    seta.ariaHidden = 'true';
    nome.append(seta);
  }
  cartao.append(nome, ' ', cifra(valor));
  if (dica) cartao.append(' ', el('small', dica));
  if (nota) cartao.append(' ', el('small', nota, 'nota'));
  return cartao;
}

/** A row of figures, each with its hint; those that know more lead there. */
export function kpis(itens: readonly Kpi[]): HTMLElement {
  const fileira = el('div', undefined, 'cards kpis');
  fileira.append(...itens.map(criarCartao));
  // The longest decides how large all of them are.
  const letras = Math.max(...itens.map(({ valor }) => valor.length));
  for (const valor of fileira.querySelectorAll('strong')) valor.style.setProperty('--letras', String(letras));
  return fileira;
}
