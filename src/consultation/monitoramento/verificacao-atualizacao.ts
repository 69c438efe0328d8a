import type { Verificacao } from '../../shared/research/banco-processos.js';
import type { Tribunal } from '../../shared/research/tribunais.js';
import type { Origem, RespostaDoTribunal } from './pendencia-no-tribunal.js';

interface Opcoes {
  /** The courts whose page opens by itself. */
  siglas?: readonly string[];
  doNumero(numero: string): Pick<Tribunal, 'sigla'> | null;
  consultar(numero: string, origem: Origem): Promise<RespostaDoTribunal>;
  naFila?<R>(tarefa: () => Promise<R>): Promise<R>;
  pausaMs?: number;
  agora?: () => number;
}

/**
 * Opens a court's page for the lawyer during an update, where the court asked for him. Whoever closes it, or is away,
 * is left alone for an hour.
 */
export function criarAbertura(opcoes: Opcoes) {
  const { siglas = ['TJRJ'], doNumero, consultar, naFila = (tarefa) => tarefa() } = opcoes;
  const { pausaMs = 3_600_000, agora = Date.now } = opcoes;
  let pausadaAte = 0;
  const pausada = () => agora() < pausadaAte;
  let aberta = false;

  return async (numero: string, _marca: Verificacao, origem: Origem): Promise<RespostaDoTribunal | null> => {
    const sigla = doNumero(numero)?.sigla.toUpperCase();
    if (!sigla || !siglas.includes(sigla) || pausada()) return null;
    // Nobody waits for an update that runs by itself: the next one may find the lawyer.
    if (aberta && origem.origem === 'atualizacao') return null;
    return naFila(async () => {
      // He may have closed another one while this one was waiting.
      if (pausada()) return null;
      aberta = true;
      const resposta = await consultar(numero, origem).finally(() => {
        aberta = false;
      });
      // What a list told of the lawsuit is kept, also where he closed the page behind it.
      const esperaPorEle = resposta.resultado?.falta?.tipo === 'verificacao';
      if (resposta.cancelado || resposta.expirou || esperaPorEle) pausadaAte = agora() + pausaMs;
      return resposta;
    });
  };
}
