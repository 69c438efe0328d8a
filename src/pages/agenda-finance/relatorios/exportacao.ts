import type { FormatoRelatorio, TabelaRelatorio } from '../../../shared/agenda-finance/relatorios.js';
import { btn, el } from '../../base/elementos.js';
import { ocupar } from '../../base/mensagens.js';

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

/** The ways to take a table of the page along. */
export function botoesExportar(tabela: TabelaRelatorio): HTMLElement {
  const botoes = el('div', undefined, 'botoes');
  for (const [formato, rotulo] of FORMATOS) {
    const botao = botaoExportar(rotulo, formato, () => tabela);
    botao.title = `Exportar “${tabela.titulo}”`;
    botoes.append(botao);
  }
  return botoes;
}
