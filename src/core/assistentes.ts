/*
 * Builds the handlers of the language-model requests by passing the whole environment on, together
 * with a usage control based on the data folder and the network function that the research code
 * uses.
 */
import { atendentesDeIA } from '../documents/assistentes/atendentes.js';
import type { EscritorioDoAssistente } from '../documents/assistentes/contexto-selecionado.js';
import { criar as criarControle } from '../documents/assistentes/controle-ia-nuvem.js';
import { pedir } from '../research/rede.js';
import type { Ambiente } from './ambiente.js';

interface Contexto extends Ambiente {
  guardarChave(chave: unknown): { configurada: boolean };
  escritorio: EscritorioDoAssistente;
  datajudHabilitado(): boolean;
  limitarAcervo(): void;
}

/** The language models: reviewer, assistants, their usage caps and their key. */
export const criarAssistentes = (contexto: Contexto) =>
  atendentesDeIA({
    ...contexto,
    controle: criarControle({ base: contexto.pasta }),
    pedir,
    // Parts of an answer go to the window that asked; `empurrar` would send them to every open
    // window.
    contarAQuemPediu: (pedido, parte) => contexto.responderAosPoucos(pedido, 'ouvirPartesAssistente', parte),
  });
