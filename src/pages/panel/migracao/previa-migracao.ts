import type { AnaliseMigracao } from '../../../shared/store/migracao.js';
import { card, el } from '../../base/elementos.js';
import { addTD, tab } from '../../base/tabela.js';
import { irAosRegistros, metrics } from '../indicadores.js';

/** Which file was read, and what became of its lines. */
export function resumirArquivo(analise: AnaliseMigracao): HTMLElement[] {
  const { arquivo, fonte, anexosPendentes, ignoradosManual, total, contagem } = analise;
  const leitura = [
    `Formato: ${fonte || '-'}`,
    `Arquivos adicionais no ZIP: ${anexosPendentes.length}`,
    `Linhas descartadas manualmente: ${ignoradosManual}`,
  ];
  const indicadores = [
    ['Analisados', total],
    ['Novos válidos', contagem.importar],
    ['Duplicados', contagem.duplicados],
    ['Pendentes de conferência', contagem.pendencias],
  ] as const;
  const cabecalho = el('header');
  cabecalho.append(el('h2', `Arquivo: ${arquivo}`), el('p', leitura.join(' · '), 'dica'));
  return [cabecalho, metrics(indicadores, { 'Pendentes de conferência': irAosRegistros })];
}

/** The first of the lawsuits that the import would add. */
export function processosAptos({ novos }: AnaliseMigracao): HTMLElement[] {
  if (!novos.length) return [];
  const tabela = tab(['Cliente', 'CNJ', 'Área', 'Responsável'], novos, (linha, processo) => {
    addTD(linha, el('b', processo.cliente));
    addTD(linha, processo.numero).className = 'numero';
    addTD(linha, processo.area);
    addTD(linha, processo.responsavel);
  });
  tabela.tabIndex = -1;
  const quadro = card('Prévia dos processos aptos');
  quadro.append(tabela);
  return [quadro];
}
