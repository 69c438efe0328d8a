/*
 * Draws the monthly cash flow as a chart, either of what was received and paid or of what is still
 * to fall due, under two selectors. The entries are split by period once, before the first
 * drawing. Each choice is stored in the shared state first and the chart redrawn after, because
 * desenhar reads the kind of flow from there instead of receiving it.
 */
import { hoje } from '../../../shared/datas.js';
import { el, escolha } from '../../base/elementos.js';
import { estado, periodoDaPagina } from '../../panel/estado.js';
import type { Carteira } from './escopo-da-carteira.js';
import { graficoMeses } from './grafico-meses.js';
import { VestorinPrevisoes } from './previsoes-financeiras.js';

const FLUXOS = [
  ['realizado', 'Realizado (recebido e pago)'],
  ['previsto', 'Previsto (parcelas a vencer)'],
] as const;
const ESTILOS = [
  ['colunas', 'Colunas'],
  ['linhas', 'Linhas'],
  ['area', 'Área'],
  ['pizza', 'Pizza'],
] as const;

/** What came in and went out month by month, or what is going to. */
export function abaFluxo({ lancamentos }: Carteira): Node[] {
  const { inicio, fim } = periodoDaPagina();
  const { atrasados, futuros, realizados } = VestorinPrevisoes.separar(lancamentos, periodoDaPagina());
  const comPeriodo = Boolean(inicio || fim);
  // Nothing is to come any more in a period that is over, and the projected balance counts all that is.
  const passou = fim !== '' && fim < hoje();
  // With a period ending 2024-03-31 and today 2024-05-10, both limits are emptied and desenhar
  // splits the entries again without a period. An open end is empty text, which would sort before
  // any day, hence the separate test for it above.
  const periodo = passou ? { inicio: '', fim: '' } : periodoDaPagina();
  const area = el('div');
  function desenhar(): void {
    const futuro = estado.fluxoCarteira === 'previsto';
    area.replaceChildren(
      futuro
        ? graficoMeses(passou ? VestorinPrevisoes.separar(lancamentos).futuros : futuros, { futuro, periodo })
        : graficoMeses([...realizados, ...atrasados, ...futuros], { semTotais: true }),
      el(
        'p',
        futuro
          ? `${passou ? 'De hoje em diante: o período escolhido já passou' : 'Pela data do vencimento'}. O que já venceu está em Recebíveis.`
          : `${comPeriodo ? 'No período' : 'Últimos 6 meses'}: recebidos e pagos, pela data do pagamento.`,
        'dica',
      ),
    );
  }
  const barra = el('div', undefined, 'toolbar');
  barra.append(
    escolha('Tipo de fluxo', FLUXOS, estado.fluxoCarteira, (fluxo) => {
      estado.fluxoCarteira = fluxo as typeof estado.fluxoCarteira;
      desenhar();
    }),
    escolha('Tipo de gráfico', ESTILOS, estado.graficoV5, (estilo) => {
      estado.graficoV5 = estilo;
      // Unlike the kind of flow, the style is also written to the browser's storage.
      localStorage.setItem('vestorin-v5-grafico', estilo);
      desenhar();
    }),
  );
  desenhar();
  return [barra, area];
}
