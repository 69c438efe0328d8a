import type { TelaDoTribunal } from '../../shared/consultation/tela-tribunal.js';
import { type AcaoDaBarra, type ConteudoDaBarra, scriptDaBarra } from './pagina/barra.js';
import { type Consultado, type EstadoBarra, NOMES_DAS_BUSCAS, rotuloDeCaptura, textoDaBarra } from './textos-barra.js';

type Fixo = Pick<ConteudoDaBarra, 'rotulo' | 'portal' | 'alternativas'>;

/** The bar that stands above a court's page once the lawyer sees it. Every page that comes gets its own. */
export function criarBarra(
  tela: TelaDoTribunal,
  consultado: Consultado,
  fixo: Fixo,
  aoAgir: (acao: AcaoDaBarra) => void,
) {
  const valor = consultado.valor || consultado.numero;
  let estado: EstadoBarra = { tipo: 'aguardando' };

  async function desenhar(): Promise<void> {
    const [texto, tom] = textoDaBarra(estado, consultado);
    const conteudo: ConteudoDaBarra = {
      texto,
      tom,
      lendo: estado.tipo === 'lendo',
      captura: rotuloDeCaptura(consultado.modo, estado.tipo),
      procurado: valor ? { nome: NOMES_DAS_BUSCAS[consultado.tipo], valor } : null,
      ...fixo,
    };
    // The answer comes with the lawyer's next choice, and never when the page goes before.
    const acao = await tela.executarNoTopo(scriptDaBarra(conteudo)).catch(() => undefined);
    if (typeof acao !== 'string') return;
    aoAgir(acao as AcaoDaBarra);
    void desenhar();
  }

  return {
    /** Draws the bar where a page has none, or lost it. */
    desenhar,
    mostrar(novo: EstadoBarra) {
      estado = novo;
      void desenhar();
    },
  };
}
