import { gravarArquivo } from '../../disk/arquivo.js';
import type { IdentidadeDocumentos } from '../../shared/documents/identidade.js';
import type { pedidosDeMinutas } from '../../shared/documents/minutas.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { Dialogos, ImprimirPdf } from '../../shared/sistema.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import { gerar } from './docx-minimo.js';
import { paraImprimir } from './pagina-pdf.js';
import { type criar, localizar } from './pecas.js';
import { type Timbre, timbreDe } from './timbre.js';

interface Opcoes {
  pecas: ReturnType<typeof criar>;
  escritorio: { configuracao(): ConfiguracaoEscritorio; identidade(): IdentidadeDocumentos };
  minhaAssinatura(): string | null;
  dialogos: Dialogos;
  imprimirPdf: ImprimirPdf;
}

export function atendentesDeMinutas({
  pecas,
  escritorio,
  minhaAssinatura,
  dialogos,
  imprimirPdf,
}: Opcoes): Atendentes<typeof pedidosDeMinutas> {
  const pdf = (titulo: string, texto: string, assinatura: string | null, timbre: Timbre) =>
    imprimirPdf(paraImprimir(titulo, texto, assinatura, timbre));

  return {
    listarMinutas: () => pecas.listarAtuais(),
    listarVersoesMinuta: (_pedido, id) => pecas.versoes(id),
    salvarMinuta: (_pedido, dados) => pecas.salvar(dados),
    aprovarMinuta: (_pedido, id) => pecas.aprovar(id),

    async exportarMinuta({ janela }, id, formato, incluirMinhaAssinatura) {
      const minuta = localizar(pecas.ler(), id);
      if (!minuta.texto.trim()) throw new Error('Documento vazio: insira algum texto antes de exportar.');
      const [extensao, nome, escrever] =
        formato === 'pdf' ? (['pdf', 'Documento PDF', pdf] as const) : (['docx', 'Documento Word', gerar] as const);
      const destino = await dialogos.salvar({
        janela,
        titulo: 'Exportar minuta para revisão',
        nome: `Vestorin-minuta-${minuta.id.slice(0, 8)}.${extensao}`,
        filtro: { nome, extensoes: [extensao] },
      });
      if (!destino) return { cancelado: true };
      const assinatura = incluirMinhaAssinatura ? minhaAssinatura() : null;
      if (incluirMinhaAssinatura && !assinatura) {
        throw new Error('Cadastre sua assinatura antes de incluí-la no documento');
      }
      const timbre = timbreDe(escritorio.identidade(), escritorio.configuracao());
      gravarArquivo(destino, await escrever(minuta.titulo, minuta.texto, assinatura, timbre));
      return { salvo: true };
    },
  };
}
