import { hoje } from '../../../shared/datas.js';
import type { StatusDaProvidencia } from '../../../shared/server/andamento-do-processo.js';
import { ordemDeTexto } from '../../../shared/texto.js';
import type { Afazer } from '../../agenda-finance/afazeres/afazeres.js';
import { desenharAfazer } from '../../agenda-finance/afazeres/linha-do-afazer.js';
import { desenharColunas } from '../../base/colunas.js';
import { el } from '../../base/elementos.js';
import type { Desenho } from '../../base/moldura.js';
import { lerAfazeresDe } from './ler-afazeres.js';
import { renderPorData } from './pagina-por-data.js';

const COLUNAS: Readonly<Record<StatusDaProvidencia, string>> = {
  a_fazer: 'Aberto',
  fazendo: 'Em andamento',
  feito: 'Concluído',
};

/** The same on a board, a column a stage. */
function criarQuadro(depois: () => Promise<void>) {
  const caixa = el('div', undefined, 'quadro-de-colunas');
  return {
    nome: 'Quadro',
    caixa,
    mostrar(afazeres: readonly Afazer[], omitidos: number): void {
      // As in the list: after what is for today.
      const semData = `${hoje()}T24`;
      // Copies stay as they are, so they go through no stages.
      const porData = afazeres
        .filter(({ copia }) => !copia)
        .sort((a, b) => ordemDeTexto(a.quando || semData, b.quando || semData));
      const colunas = Object.entries(COLUNAS).map(([etapa, nome]) => {
        const itens = porData.filter((afazer) => afazer.etapa === etapa);
        const parte = etapa === 'feito' && omitidos ? ' mais recentes' : '';
        return { nome, titulo: `${nome} (${itens.length.toLocaleString('pt-BR')}${parte})`, itens };
      });
      desenharColunas(caixa, colunas, (afazer) => desenharAfazer(afazer, { depois }));
    },
  };
}

/** Deadlines, tasks and the action items of lawsuits: whatever the office has to do by a day. */
export const renderPrazos: Desenho = (area, saida) =>
  renderPorData(area, saida, {
    tipos: ['prazos', 'tarefas'],
    ler: lerAfazeresDe('prazos', 'tarefas'),
    nomeDosFeitos: 'Concluídos',
    nadaHoje: 'Nada atrasado nem para hoje',
    nenhum: 'Ainda não há prazos nem tarefas neste escritório.',
    criarOutraVisao: criarQuadro,
    ouve: ['prazos', 'tarefas', 'processos'],
  });
