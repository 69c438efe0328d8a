import type { FormatoRelatorio, TabelaRelatorio } from '../../../shared/agenda-finance/relatorios.js';
import { btn, el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { ocupar } from '../../base/mensagens.js';
import { estado } from '../../panel/estado.js';

const FORMATOS = [
  ['xlsx', 'Excel'],
  ['pdf', 'PDF'],
] as const;

/** A button that saves a table as a file. A long PDF takes a while, and meanwhile the button says so. */
export function botaoExportar(
  rotulo: string,
  formato: FormatoRelatorio,
  montar: () => TabelaRelatorio,
  aoSalvar?: () => void,
): HTMLButtonElement {
  const botao = btn(
    rotulo,
    async () => {
      botao.textContent = 'Exportando…';
      await ocupar(botao, async () => {
        if (!('cancelado' in (await vestorin.exportarRelatorio(montar(), formato)))) aoSalvar?.();
      });
      botao.textContent = rotulo;
    },
    '',
  );
  return botao;
}

function periodoDaExportacao(): string {
  const { inicio, fim } = estado.filtrosDatas;
  return inicio || fim ? `${fmtDate(inicio)} a ${fmtDate(fim)}` : 'Todo o período';
}

/** The ways to take a table of the page along. */
export function botoesExportar(
  titulo: string,
  cabecalhos: readonly string[],
  linhas: readonly (readonly (string | number | undefined)[])[],
): HTMLElement {
  const tabela = {
    titulo,
    periodo: periodoDaExportacao(),
    cabecalhos,
    linhas: linhas.map((linha) => linha.map((celula) => String(celula ?? ''))),
  };
  const botoes = el('div', undefined, 'botoes');
  for (const [formato, rotulo] of FORMATOS) {
    const botao = botaoExportar(rotulo, formato, () => tabela);
    botao.title = `Exportar “${titulo}”`;
    botoes.append(botao);
  }
  return botoes;
}
