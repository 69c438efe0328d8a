import { plural } from '../../shared/escrita.js';
import { motivoDe } from '../../shared/research/motivos.js';
import { FONTE_DATAJUD } from '../../shared/research/pesquisa.js';
import { consultarEstatistica } from './estatistica.js';
import { emParalelo } from './paralelo.js';
import type { Pesquisa } from './primeira-onda.js';
import { comoFalha } from './quadro.js';

const NOME = `${FONTE_DATAJUD} — detalhamento dos processos encontrados`;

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
  let semResposta = 0;
  let falha: unknown;
  await emParalelo(numeros, CONCORRENCIA_ENRIQUECIMENTO, async (numero) => {
    // What isn't there for one lawsuit isn't there for any.
    if (motivoDe(falha) === 'sem_chave') return;
    try {
      const { itens = [] } = await consultarEstatistica(quadro, opcoes, NOME, numero);
      quadro.juntar(itens);
      if (itens.length) detalhados++;
    } catch (erro) {
      falha = erro;
      semResposta++;
    }
  });
  if (falha && !detalhados) return terminar(...comoFalha(falha));
  const resto = semResposta ? `; ${semResposta} sem resposta da fonte` : '';
  const limite = quadro.numeros().length > numeros.length ? ` (limite de ${LIMITE_ENRIQUECIMENTO} por pesquisa)` : '';
  terminar(
    'consultada',
    `${detalhados} de ${plural(numeros.length, 'processo detalhado', 'processos detalhados')}${resto}${limite}.`,
  );
}
