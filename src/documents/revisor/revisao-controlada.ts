import type { Controlado, ResultadoRevisao } from '../../shared/documents/ia.js';
import { comoRegistro } from '../../shared/texto.js';
import { type OpcoesDoAcervo, pesquisar } from '../assistentes/advocacia-aberta.js';
import type { ControleIA } from '../assistentes/controle-ia-nuvem.js';
import type { AjustesIA } from './configuracao-ia.js';
import { executar, textoPedido } from './ia-backend.js';

interface Opcoes extends OpcoesDoAcervo {
  ajustes: AjustesIA;
  /** Whether documents of clients may go to the cloud model at all. */
  permitirDadosNaNuvem: boolean;
  controle: ControleIA;
}

/**
 * One review that its user agreed to. The caps and the rules on clients' data are those of the cloud model: what the
 * model of this computer reads leaves for nowhere and costs nothing.
 */
export async function revisar(dados: unknown, opcoes: Opcoes): Promise<ResultadoRevisao & Partial<Controlado>> {
  const { tipo, texto, consentiu, provedor } = comoRegistro(dados) ?? {};
  if (consentiu !== true) throw new Error('Marque a autorização');
  const { ajustes, pedir, controle } = opcoes;
  if (provedor !== undefined && provedor !== ajustes.provedor) {
    throw new Error('A IA escolhida mudou. Confira a autorização e tente de novo.');
  }
  const pedido = textoPedido(tipo, texto);
  const executarPedido = () =>
    executar(pedido.tipo, pedido.texto, { ajustes, pedir, pesquisar: (consulta) => pesquisar(consulta, opcoes) });
  if (ajustes.provedor === 'ollama') return executarPedido();
  if (pedido.tipo === 'revisao' && !opcoes.permitirDadosNaNuvem) {
    throw new Error('Documentos não são enviados à OpenAI. Escolha a IA deste computador.');
  }
  return controle.executar(executarPedido);
}
