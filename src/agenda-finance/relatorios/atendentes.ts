/*
 * Answers the request to export a report: it checks the table, asks the user where to save it and
 * writes the file as a workbook or a PDF. The dialogs and the PDF printer are passed in, so the
 * handler runs without a real window.
 */
import { gravarArquivo } from '../../disk/arquivo.js';
import type { pedidosDeRelatorios } from '../../shared/agenda-finance/relatorios.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { Dialogos, ImprimirPdf } from '../../shared/sistema.js';
import { paraImprimir, xlsx } from './formatos.js';
import { normalizar, type Tabela } from './tabela.js';

interface Opcoes {
  dialogos: Dialogos;
  imprimirPdf: ImprimirPdf;
}

export function atendentesDeRelatorios({ dialogos, imprimirPdf }: Opcoes): Atendentes<typeof pedidosDeRelatorios> {
  const FORMATOS = new Map<unknown, { nome: string; gerar(tabela: Tabela): Buffer | Promise<Buffer> }>([
    ['xlsx', { nome: 'Excel', gerar: xlsx }],
    ['pdf', { nome: 'PDF', gerar: (tabela) => imprimirPdf(paraImprimir(tabela)) }],
  ]);
  return {
    async exportarRelatorio({ janela }, entrada, extensao) {
      // Comes before the dialog, so a report that can't be written is refused before the user
      // picks a file.
      const tabela = normalizar(entrada);
      const formato = FORMATOS.get(extensao);
      if (!formato) throw new Error('Escolha Excel ou PDF');
      const arquivo = await dialogos.salvar({
        janela,
        titulo: 'Exportar relatório',
        nome: `Vestorin-Relatorio.${extensao}`,
        filtro: { nome: formato.nome, extensoes: [String(extensao)] },
      });
      // Closing the dialog is an ordinary answer, not an error, and the file's contents haven't
      // been generated yet.
      if (!arquivo) return { cancelado: true };
      gravarArquivo(arquivo, await formato.gerar(tabela));
      return { salvo: true };
    },
  };
}
