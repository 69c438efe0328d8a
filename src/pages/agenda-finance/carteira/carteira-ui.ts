/*
 * Assembles the page of analyses: a department selector, a row of indicators and tabs over one
 * panel. Choosing a department resolves it into a Carteira and rebuilds indicators and tabs from
 * that, so the page doesn't mix two scopes. The indicators are handed the abrir function of the
 * tabs made with them, which lets a figure open the analysis behind it. The open tab and the scope
 * live in the shared state and so survive a rebuild.
 */
import { hoje } from '../../../shared/datas.js';
import { btn, card, el, escolha } from '../../base/elementos.js';
import { money, pctTxt, plural } from '../../base/formatos.js';
import { kpis } from '../../base/kpis.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import { abrirIndicador, navegar } from '../../panel/navegacao.js';
import { abaClientes } from './carteira-clientes.js';
import { abaDebito } from './carteira-debito.js';
import { abaFluxo } from './carteira-fluxo.js';
import { abaProcessos } from './carteira-processos.js';
import { abaRecebiveis } from './carteira-recebiveis.js';
import { abaResultado } from './carteira-resultado.js';
import { type Carteira, carteiraDe } from './escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/**
 * The key is what goes into the state, the browser's storage and the buttons' ids; the order is
 * that of the tabs. After a key is renamed, a choice saved under the old one falls back to the
 * cash flow.
 */
const ABAS: Readonly<Record<string, readonly [nome: string, desenhar: (carteira: Carteira) => Node[]]>> = {
  fluxo: ['Fluxo de caixa', abaFluxo],
  resultado: ['Resultado mensal', abaResultado],
  recebiveis: ['Recebíveis', abaRecebiveis],
  clientes: ['Clientes', abaClientes],
  processos: ['Processos', abaProcessos],
  calculadora: ['Atualizar débito', abaDebito],
};

function indicadores({ lancamentos, departamento }: Carteira, abrirAba: (aba: string) => void): HTMLElement {
  const total = VestorinFinanceiroAnalise.indicadores(lancamentos, { hoje: hoje(), ...periodoDaPagina() });
  const { atrasoMedioDias, vencidoReceber } = total;
  const atraso = atrasoMedioDias ? ` · atraso médio ${plural(atrasoMedioDias, 'dia', 'dias')}` : '';
  return kpis([
    {
      rotulo: 'Saldo realizado',
      valor: money(total.resultado),
      dica: `Margem ${pctTxt(total.margem)}`,
      tom: total.resultado < 0 ? 'alerta' : 'positivo',
      acao: () => abrirAba('resultado'),
      titulo: 'Ver resultado mês a mês',
    },
    {
      rotulo: 'Receita recebida',
      valor: money(total.receitaRealizada),
      dica: `Média por recebimento: ${money(total.ticketMedio)}`,
      acao: () => abrirIndicador('financeiro', 'Recebido', departamento),
      titulo: 'Ver recebimentos',
    },
    {
      rotulo: 'Despesas pagas',
      valor: money(total.despesaRealizada),
      dica: total.aPagar ? `${money(total.aPagar)} a pagar` : 'Nada a pagar',
      acao: () => abrirIndicador('financeiro', 'Pago', departamento),
      titulo: 'Ver pagamentos',
    },
    {
      rotulo: 'Inadimplência',
      valor: pctTxt(total.inadimplencia),
      dica: vencidoReceber ? `${money(vencidoReceber)} vencido${atraso}` : 'Nada vencido',
      nota: vencidoReceber ? 'Do recebido mais o vencido' : '',
      tom: vencidoReceber ? 'alerta' : '',
      acao: () => abrirAba('recebiveis'),
      titulo: 'Ver recebíveis por idade',
    },
  ]);
}

/** The tabs over the card in which the chosen one is drawn. */
function criarAbas(carteira: Carteira) {
  const lista = el('div', undefined, 'abas');
  lista.role = 'tablist';
  lista.ariaLabel = 'Análises';
  const quadro = card();
  quadro.id = 'aba-da-carteira';
  quadro.role = 'tabpanel';
  const botoes = Object.entries(ABAS).map(([aba, [nome]]) => {
    const botao = btn(nome, () => escolher(aba), '');
    botao.className = 'aba';
    botao.id = `aba-${aba}`;
    botao.role = 'tab';
    botao.setAttribute('aria-controls', quadro.id);
    return botao;
  });
  lista.append(...botoes);
  lista.addEventListener('keydown', ({ key }) => {
    const passo = { ArrowLeft: -1, ArrowRight: 1 }[key];
    // Wraps round at both ends. With six tabs, right from the last is 6 % 6 = 0, the first; left
    // from the first is -1 % 6 = -1, which at() takes as the last. Other keys have no step and end
    // below.
    const destino =
      passo && botoes.at((botoes.indexOf(document.activeElement as HTMLButtonElement) + passo) % botoes.length);
    if (!destino) return;
    destino.focus();
    destino.click();
  });

  function escolher(aba: string): void {
    // Only a choice made on the tabs is saved; a jump from an indicator and the first drawing call
    // abrir directly and leave the saved tab alone.
    localStorage.setItem('vestorin-aba-carteira', aba);
    abrir(aba);
  }
  function abrir(aba: string): void {
    // An unknown name opens the cash flow. hasOwn also turns away inherited names such as
    // toString, which a plain lookup would find.
    estado.abaCarteira = Object.hasOwn(ABAS, aba) ? aba : 'fluxo';
    const [, desenhar] = ABAS[estado.abaCarteira]!;
    for (const botao of botoes) {
      const escolhida = botao.id === `aba-${estado.abaCarteira}`;
      botao.ariaSelected = String(escolhida);
      botao.tabIndex = escolhida ? 0 : -1;
    }
    quadro.setAttribute('aria-labelledby', `aba-${estado.abaCarteira}`);
    // Drawn anew at each opening, so what was typed in the debt form is gone after a change of
    // tab.
    quadro.replaceChildren(...desenhar(carteira));
  }
  abrir(estado.abaCarteira);
  return { partes: [lista, quadro], abrir };
}

/** The analyses of the office, or of one of its departments. */
export function renderCarteiraNova(area: HTMLElement): void {
  const { departamentos } = estado.dados;
  const conteudo = el('div', undefined, 'area');
  function desenhar(escopo: string | null): void {
    const carteira = carteiraDe(escopo);
    // Taken back from what carteiraDe returned, so that the state holds the scope in use and not
    // merely the one asked for.
    estado.financeiroEscopo = carteira.departamento ?? null;
    const { partes, abrir } = criarAbas(carteira);
    conteudo.replaceChildren(indicadores(carteira, abrir), ...partes);
  }
  // Has to run before the selector is made, which shows the scope that this call leaves in the
  // state.
  desenhar(estado.financeiroEscopo);

  const barra = el('div', undefined, 'toolbar');
  if (departamentos.length) {
    const opcoes = [['', 'Todo o escritório'], ...departamentos.map(({ id, nome }) => [id, nome] as const)] as const;
    barra.append(escolha('Departamento', opcoes, estado.financeiroEscopo ?? '', desenhar));
  }
  barra.append(btn('← Financeiro', () => navegar('financeiro'), ''));
  area.append(barra, conteudo);
}
