import type { Avisar } from '../../shared/sistema.js';
import type { Abertura, Lido } from './consulta-aberta.js';
import { criar as criarFila } from './fila-tribunais.js';
import {
  type AbrirJanela,
  criarAbridor,
  type Dependencias,
  type Desfecho,
  emAndamento,
  type OpcoesDoAbridor,
} from './janela-consulta.js';

const AO_MESMO_TEMPO = 3;
const BARRADA = 'Outra janela de tribunal esperava por você.';

/**
 * Opens every court's window in its turn: one for each court, three in all. A window that waits for the lawyer keeps
 * its place, so he is told when others wait behind it.
 */
export function criarAbertura(dependencias: Omit<Dependencias, 'naVez'> & { avisar: Avisar }) {
  const fila = criarFila({ max: AO_MESMO_TEMPO });
  const abridor = criarAbridor({ ...dependencias, naVez: fila.executar });
  const avisadas = new WeakSet<object>();

  /** The windows without which a court's turn would come: they wait for the lawyer. */
  function paradasDe(sigla: string) {
    const paradas = [...emAndamento].filter((consulta) => consulta.esperaAdvogado());
    return paradas.length < AO_MESMO_TEMPO ? paradas.filter((consulta) => consulta.sigla === sigla) : paradas;
  }

  function avisarDeEspera(paradas: ReturnType<typeof paradasDe>): void {
    const novas = paradas.filter((consulta) => !avisadas.has(consulta));
    if (!novas.length) return;
    for (const consulta of novas) avisadas.add(consulta);
    dependencias
      .avisar({
        titulo: 'Vestorin — um tribunal espera por você',
        corpo: `Resolva o que o tribunal pediu (${novas.map((consulta) => consulta.sigla).join(', ')}) ou feche a janela: há outras consultas esperando.`,
        aoClicar: () => {
          for (const consulta of novas) consulta.ver();
        },
      })
      .catch(() => undefined);
  }

  return (opcoes: OpcoesDoAbridor = {}): AbrirJanela => {
    const abrir = abridor(opcoes);
    return Object.assign(
      async <L extends Lido>(abertura: Abertura<L>): Promise<Desfecho<L>> => {
        const paradas = paradasDe(abertura.sigla);
        avisarDeEspera(paradas);
        return opcoes.cedeAVez && paradas.length ? { automatico: 'falhou', mensagem: BARRADA } : abrir(abertura);
      },
      { fundo: abrir.fundo },
    );
  };
}
