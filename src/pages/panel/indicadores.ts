import { $, btn, cifra, el } from '../base/elementos.js';
import { norm } from '../base/formatos.js';
import { toast } from '../base/mensagens.js';
import { abrirIndicador, navegar } from './navegacao.js';

type Acao = () => unknown;

/** Where an indicator leads by its name: the first pattern that it contains. */
const DESTINOS: readonly (readonly [padrao: RegExp, destino: (nome: string) => Acao])[] = [
  [
    /processo/,
    (nome) => () => abrirIndicador('processos', nome.includes('acompanhamento') ? 'Acompanhamento' : 'Todos'),
  ],
  [
    /prazo|tarefa/,
    (nome) => {
      const filtro = nome.includes('vencid') ? 'Vencidos' : nome.includes('conclu') ? 'Concluídos' : 'Abertos';
      return () => abrirIndicador('prazos', filtro);
    },
  ],
  [
    /documento|solicitac|recebidos/,
    (nome) => {
      const filtro = nome.includes('pendente') ? 'Pendente' : nome.includes('recebido') ? 'Recebido' : 'Todos';
      return () => abrirIndicador('documentos', filtro);
    },
  ],
  [/agenda|evento|compromisso|reunio/, () => () => navegar('agenda')],
];

/** Brings the first records listed on the page into view. */
export function irAosRegistros(): void {
  const alvo = $('conteudo')?.querySelector<HTMLElement>('.table-scroll, .review-entry, .resultado-pesquisa');
  if (!alvo) {
    toast('Consulte os registros detalhados nesta página.');
    return;
  }
  alvo.scrollIntoView({ behavior: 'smooth', block: 'center' });
  alvo.tabIndex = -1;
  alvo.focus({ preventScroll: true });
}

function destinoPadraoIndicador(nome: string): Acao {
  const comparavel = norm(nome);
  return DESTINOS.find(([padrao]) => padrao.test(comparavel))?.[1](comparavel) ?? irAosRegistros;
}

/** A row of figures, each a way to the records behind it; `alerta` is what there needs somebody. */
export function metrics(
  itens: readonly (readonly [nome: string, valor: string | number, alerta?: string])[],
  acoes: Readonly<Record<string, Acao>> = {},
): HTMLElement {
  const fileira = el('div', undefined, 'cards');
  for (const [nome, numero, alerta] of itens) {
    const valor = numero.toLocaleString('pt-BR');
    const cartao = btn('', acoes[nome] ?? destinoPadraoIndicador(nome), '');
    cartao.className = 'card metric-card actionable';
    cartao.setAttribute('aria-label', [`Consultar ${nome}: ${valor}`, alerta].filter(Boolean).join(', '));
    cartao.dataset.metric = nome;
    // The blanks keep the words apart for whoever looks for the card by what it shows.
    cartao.append(el('span', nome), ' ', cifra(valor));
    if (alerta) cartao.append(' ', el('small', alerta, 'mau'));
    fileira.append(cartao);
  }
  return fileira;
}
