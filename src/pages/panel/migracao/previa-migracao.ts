import type { AnaliseMigracao } from '../../../shared/store/migracao.js';
import { card, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { addTD, tab } from '../../base/tabela.js';
import { metrics } from '../indicadores.js';

/** Which file was read, and what became of its lines. */
export function resumirArquivo(analise: AnaliseMigracao): HTMLElement[] {
  const { arquivo, fonte, anexosPendentes, ignoradosManual, total, contagem } = analise;
  const leitura = [
    fonte,
    anexosPendentes.length && `${plural(anexosPendentes.length, 'outro arquivo', 'outros arquivos')} no ZIP`,
    ignoradosManual && plural(ignoradosManual, 'linha descartada', 'linhas descartadas'),
  ];
  const indicadores = [
    ['Linhas lidas', total],
    ['Processos novos', contagem.importar],
    ['Já cadastrados', contagem.duplicados],
    ['A corrigir', contagem.pendencias],
  ] as const;
  const cabecalho = el('header');
  cabecalho.append(el('h2', `Arquivo: ${arquivo}`), el('p', leitura.filter(Boolean).join(' · '), 'dica'));
  return [cabecalho, metrics(indicadores)];
}

/** The first of the lawsuits that the import would add. */
export function processosAptos({ novos }: AnaliseMigracao): HTMLElement[] {
  if (!novos.length) return [];
  const tabela = tab(['Cliente', 'Número CNJ', 'Área', 'Responsável'], novos, (linha, processo) => {
    addTD(linha, el('b', processo.cliente));
    addTD(linha, processo.numero).className = 'numero';
    addTD(linha, processo.area);
    addTD(linha, processo.responsavel);
  });
  tabela.tabIndex = -1;
  const quadro = card('Processos prontos para importar');
  quadro.append(tabela);
  return [quadro];
}
