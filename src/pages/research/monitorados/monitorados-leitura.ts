/*
 * Reads what the list of followed lawsuits shows and joins it into one row per lawsuit.
 * lerMonitorados asks the sources side by side and turns failures into values; monitoradosDe then
 * matches lawsuits, followed numbers and alerts by the number's digits, without reading anything
 * more. textosDe gives the search its texts for such a row.
 */
import { formatarCNJ } from '../../../shared/cnj.js';
import type { Conferencia } from '../../../shared/consultation/conferencia.js';
import { type AcompanhamentoDjen, doDiario } from '../../../shared/consultation/monitoramento.js';
import { agrupar } from '../../../shared/listas.js';
import type { ProcessoDoBanco } from '../../../shared/research/banco-processos.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { emPalavras } from '../../base/mensagens.js';
import { processoDoNumero } from '../../panel/consultas.js';
import { atoEmDestaque } from '../publicacoes/atos.js';
import { type Alertas, lerAlertas } from './alertas.js';
import { lerConferencia } from './conferencia.js';
import type { Monitorado } from './monitorados-lista.js';

export interface Lidos {
  processos: readonly ProcessoDoBanco[];
  alvos: readonly AcompanhamentoDjen[];
  alertas: Alertas;
  /**
   * A failure stays here as an Error and isn't repeated in falhas.
   */
  conferencia: Conferencia | Error;
  /** What couldn't be read, in words. */
  falhas: readonly string[];
}

/** Each part may fail alone; the screen says which, since an empty list must mean that there is nothing. */
export async function lerMonitorados(): Promise<Lidos> {
  const falhas: string[] = [];
  // Catches each reading on its own, since one rejection would make Promise.all discard the
  // results of the others. The empty value keeps the screen drawable, and the words in falhas tell
  // it from a true absence.
  const ou = async <T>(oQue: string, leitura: Promise<T>, vazia: T): Promise<T> =>
    leitura.catch((erro) => {
      falhas.push(`${oQue}: ${emPalavras(erro)}`);
      return vazia;
    });
  const [processos, alvos, alertas, conferencia] = await Promise.all([
    ou('Os processos monitorados não puderam ser lidos', vestorin.bancoListar({ daCasa: true }), []),
    ou('O que é monitorado no DJEN não pôde ser lido', vestorin.listarAcompanhamentos(), []),
    ou('As novidades não puderam ser lidas', lerAlertas(), { naoLidos: [], lidos: [] }),
    lerConferencia(),
  ]);
  return { processos, alvos, alertas, conferencia, falhas };
}

/** The followed lawsuits, and those that are watched in the gazette alone. */
export function monitoradosDe({ processos, alvos, alertas }: Lidos): readonly Monitorado[] {
  // Changes in followed lawsuits are counted by the bank already.
  const publicados = [...alertas.naoLidos, ...alertas.lidos].filter(doDiario);
  // Keyed by digits alone, so that a number written with dots and dashes meets the bare one of the
  // bank. Read alerts are kept, because the latest act may have been read already; naoLidasDe
  // leaves them out of its count.
  const porProcesso = agrupar(publicados, ({ processo }) => somenteDigitos(processo));
  const naoLidasDe = (numero: string) => porProcesso.get(numero)?.filter(({ lido }) => !lido).length ?? 0;
  const porNumero = new Map(alvos.filter(({ tipo }) => tipo === 'cnj').map((alvo) => [alvo.valor, alvo]));
  const monitorados = processos.map((processo): Monitorado => {
    const { numero } = processo;
    const alvo = porNumero.get(numero);
    // What is taken out here leaves only the numbers that the bank doesn't know, so this pass must
    // end before pendentes is made. With A and B in the bank and B and C followed, the rows are A,
    // B, then C without a processo.
    porNumero.delete(numero);
    const ultimo = atoEmDestaque(processo, porProcesso.get(numero));
    return { id: numero, numero, processo, alvo, ultimo, publicacoes: naoLidasDe(numero) };
  });
  const pendentes = Array.from(porNumero, ([numero, alvo]) => ({
    id: numero,
    numero,
    alvo,
    publicacoes: naoLidasDe(numero),
  }));
  return [...monitorados, ...pendentes];
}

/** What a search finds a followed lawsuit by. */
export const textosDe = ({ numero, processo }: Monitorado): readonly unknown[] => [
  formatarCNJ(numero),
  processo?.tribunal,
  processo?.classe,
  processo?.resumoBusca,
  ...(processo?.partes ?? []),
  ...(processo?.clientes ?? []).map(({ nome }) => nome),
  processoDoNumero(numero)?.cliente,
];
