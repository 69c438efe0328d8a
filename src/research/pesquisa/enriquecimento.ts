import { consultarEstatistica } from './estatistica.js';
import { emParalelo } from './paralelo.js';
import type { Pesquisa } from './primeira-onda.js';

const NOME = 'DataJud/CNJ — detalhamento dos processos encontrados';

/** Lawsuits detailed in one search. */
const LIMITE_ENRIQUECIMENTO = 12;
/** The court statistics refuse bursts. */
const CONCORRENCIA_ENRIQUECIMENTO = 2;

/** Asks the court statistics about the lawsuits that a search by name, registration or document found. */
export async function detalharEncontrados({ opcoes, quadro }: Pesquisa): Promise<void> {
  const numeros = quadro.numeros().slice(0, LIMITE_ENRIQUECIMENTO);
  if (!opcoes.labHabilitado() || !numeros.length) return;
  const terminar = quadro.iniciar(NOME);
  let detalhados = 0;
  await emParalelo(numeros, CONCORRENCIA_ENRIQUECIMENTO, async (numero) => {
    try {
      quadro.juntar((await consultarEstatistica(quadro, opcoes, NOME, numero)).itens);
      detalhados++;
    } catch {
      // Told by the count.
    }
  });
  const limite =
    quadro.numeros().length > numeros.length
      ? ` (limite de ${LIMITE_ENRIQUECIMENTO} por pesquisa; use "Aprofundar" em cada processo)`
      : '';
  const detalhe = `${detalhados} de ${numeros.length} processo(s) detalhados${limite}.`;
  terminar(detalhados ? 'consultada' : 'falha', detalhe);
}
