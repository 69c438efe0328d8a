import { formatarCNJ } from '../../shared/cnj.js';
import { plural } from '../../shared/escrita.js';
import { noPrazo } from '../../shared/limite-de-tempo.js';
import { falhaPor } from '../../shared/research/motivos.js';
import { linkDoTribunal } from './consulta-manual.js';
import { emParalelo } from './paralelo.js';
import type { Pesquisa } from './primeira-onda.js';

/** Lawsuits confirmed at the courts in one search. */
const LIMITE_DESCOBERTA = 10;
/** No court answers in less: a page isn't opened for nothing. */
const MINIMO_MS = 100;

/** By the court that the number names: segment and court. */
function porTribunal(numeros: readonly string[]): string[][] {
  const grupos = new Map<string, string[]>();
  for (const numero of numeros) {
    const tribunal = numero.slice(13, 16);
    grupos.set(tribunal, [...(grupos.get(tribunal) ?? []), numero]);
  }
  return [...grupos.values()];
}

/**
 * Confirms at their courts the lawsuits that a search by name, registration or document found: some courts at once, one
 * lawsuit at a time in each. A reading that comes too late isn't lost, since the court source stores what it reads.
 */
export async function confirmarNosTribunais({ pedido, opcoes, quadro }: Pesquisa): Promise<void> {
  const { consultaRobo, consultaBanco, temRobo, prazoDescobertaMs, frescorTribunalMs, paralelosDescoberta } = opcoes;
  if (!consultaRobo) return;
  const fim = performance.now() + prazoDescobertaMs;
  const elegiveis = quadro.numeros().filter((numero) => temRobo?.(numero) !== false);

  const aConsultar = elegiveis.slice(0, LIMITE_DESCOBERTA).filter((numero) => {
    const copia = consultaBanco?.(numero);
    const idade = opcoes.agora() - Date.parse(copia?.conferidoNoTribunalEm ?? '');
    // One from the future comes of a clock that was wrong.
    if (!copia || !(idade >= 0 && idade < frescorTribunalMs)) return true;
    quadro.juntar([copia]);
    return false;
  });
  quadro.retratar();

  let conferidos = Math.min(elegiveis.length, LIMITE_DESCOBERTA) - aConsultar.length;
  let naoConferidos = 0;
  await emParalelo(porTribunal(aConsultar), paralelosDescoberta, async (numeros) => {
    for (const numero of numeros) {
      const resta = fim - performance.now();
      if (resta < MINIMO_MS) {
        naoConferidos++;
        continue;
      }
      const ler = async () => {
        const leitura = consultaRobo(numero, { forcar: pedido.forcar === true, interativo: false });
        const atrasada = () => falhaPor('prazo', 'O site do tribunal não respondeu a tempo.');
        const lida = await noPrazo(leitura, resta, atrasada);
        conferidos++;
        return lida;
      };
      await quadro.executar(`Tribunal — ${formatarCNJ(numero)}`, ler, linkDoTribunal(opcoes, numero));
    }
  });

  if (naoConferidos) {
    const detalhe = `${plural(naoConferidos, 'processo não conferido', 'processos não conferidos')} dentro do prazo desta pesquisa.`;
    quadro.anotar('Conferência no tribunal', 'não conferida', detalhe);
  }
  if (elegiveis.length > LIMITE_DESCOBERTA) {
    quadro.anotar(
      'Atualização direta dos processos encontrados',
      'parcial',
      `${conferidos} de ${elegiveis.length} processos conferidos no tribunal.`,
    );
  }
}
