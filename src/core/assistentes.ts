import { atendentesDeIA } from '../documents/assistentes/atendentes.js';
import type { EscritorioDoAssistente } from '../documents/assistentes/contexto-selecionado.js';
import { criar as criarControle } from '../documents/assistentes/controle-ia-nuvem.js';
import { pedir } from '../research/rede.js';
import { criarGuardaDaChave } from './acesso/chave-ia.js';
import type { Credenciais } from './acesso/credenciais-seguras.js';
import type { Ambiente } from './ambiente.js';

interface Contexto extends Ambiente {
  credenciais: Credenciais;
  escritorio: EscritorioDoAssistente;
  datajudHabilitado(): boolean;
  limitarAcervo(): void;
}

/** The language models: reviewer, assistants, their usage caps and their key. */
export const criarAssistentes = (contexto: Contexto) =>
  atendentesDeIA({
    ...contexto,
    controle: criarControle({ base: contexto.pasta }),
    guardarChave: criarGuardaDaChave(contexto.credenciais, contexto.configuracao),
    pedir,
    contarAQuemPediu: (pedido, parte) => contexto.responderAosPoucos(pedido, 'ouvirPartesAssistente', parte),
  });
