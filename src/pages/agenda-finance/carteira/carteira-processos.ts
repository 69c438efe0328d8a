/*
 * Sums up the lawsuits by risk of loss and by legal area, under four indicators. Both tables are
 * built before the indicators, since three of these scroll to one of them when clicked and need
 * the very elements that go on the page. The totals come from a single call to carteiraProcessos.
 * The export carries the division by area alone, with bare numbers where the table has text for
 * the counts.
 */
import { hoje } from '../../../shared/datas.js';
import { el, vazio } from '../../base/elementos.js';
import { fmtDate, money, plural } from '../../base/formatos.js';
import { kpis } from '../../base/kpis.js';
import { tabelaDeValores } from '../../base/tabela-de-valores.js';
import { navegar } from '../../panel/navegacao.js';
import { botoesExportar } from '../relatorios/exportacao.js';
import type { Carteira } from './escopo-da-carteira.js';
import { VestorinFinanceiroAnalise } from './financeiro-analise.js';

/** What is at stake in the lawsuits. */
export function abaProcessos({ processos, intitular }: Carteira): Node[] {
  if (!processos.length) return [vazio('Nenhum processo cadastrado.')];
  const carteira = VestorinFinanceiroAnalise.carteiraProcessos(processos);
  const riscos = tabelaDeValores(
    ['Risco de perda', 'Processos', 'Valor das causas'],
    carteira.porRisco.map(({ risco, quantidade, valorCausa }) => [risco, String(quantidade), valorCausa]),
  );
  const areas = tabelaDeValores(
    ['Área', 'Processos', 'Valor das causas', 'Honorários previstos'],
    carteira.porArea.map(({ area, quantidade, valorCausa, honorariosPrevistos }) => [
      area,
      String(quantidade),
      valorCausa,
      honorariosPrevistos,
    ]),
  );
  // Called while building, it only returns the handler; the scrolling waits for the click, when
  // the table is already on the page.
  const irA = (tabela: HTMLElement) => () => tabela.scrollIntoView({ behavior: 'smooth', block: 'center' });
  // Relies on carteiraProcessos putting the group without a risk at the end of porRisco, and on
  // that group being there even when it counts zero. Sorting that list otherwise would make the
  // notice count another group.
  const semRisco = carteira.porRisco.at(-1)!.quantidade;
  const aviso = `${plural(semRisco, 'processo', 'processos')} sem “Risco de perda”: escolha-o ao editar o processo.`;
  return [
    kpis([
      {
        rotulo: 'Processos ativos',
        valor: carteira.ativos.toLocaleString('pt-BR'),
        dica: `${carteira.total.toLocaleString('pt-BR')} no total`,
        acao: () => navegar('processos'),
        titulo: 'Abrir processos',
      },
      {
        rotulo: 'Valor das causas',
        valor: money(carteira.valorCausa),
        dica: 'Por área, abaixo',
        acao: irA(areas),
      },
      {
        rotulo: 'Honorários previstos',
        valor: money(carteira.honorariosPrevistos),
        dica: 'Por área, abaixo',
        acao: irA(areas),
      },
      {
        rotulo: 'Risco provável',
        valor: money(carteira.provisaoSugerida),
        dica: `Possível: ${money(carteira.passivoContingente)}`,
        tom: carteira.provisaoSugerida ? 'alerta' : '',
        acao: irA(riscos),
      },
    ]),
    riscos,
    ...(semRisco ? [el('p', aviso, 'faixa')] : []),
    areas,
    botoesExportar({
      titulo: intitular('Carteira de processos por área'),
      situacao: `Situação em ${fmtDate(hoje())}`,
      cabecalhos: ['Área', 'Processos', 'Valor das causas', 'Honorários previstos'],
      linhas: carteira.porArea.map(({ area, quantidade, valorCausa, honorariosPrevistos }) => [
        area,
        quantidade,
        { reais: valorCausa },
        { reais: honorariosPrevistos },
      ]),
    }),
  ];
}
