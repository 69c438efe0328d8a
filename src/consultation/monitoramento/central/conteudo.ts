import { randomUUID } from 'node:crypto';
import {
  type AgendaConferencia,
  type ConteudoCentral,
  LIMITES_DA_CENTRAL as LIMITES,
  type PainelCentral,
  type SituacaoDaAgenda,
} from '../../../shared/consultation/central-de-monitoramento.js';
import { agoraIso } from '../../../shared/datas.js';
import { comoRegistro, comoTexto, ordemDeTexto } from '../../../shared/texto.js';
import type { Guardado } from '../arquivo.js';

// The office's desk for news that a person must confirm. Nothing runs here by itself.

export type Central = Guardado<ConteudoCentral>;

/** Events have no limit here: those that wait for a decision stay, however many they are. */
export function ler(central: Central): ConteudoCentral {
  const valor = central.ler();
  const { versao, alvos, eventos, historico } = comoRegistro(valor) ?? {};
  const cabe = (lista: unknown, limite = Number.POSITIVE_INFINITY) => Array.isArray(lista) && lista.length <= limite;
  if (versao !== 1 || !cabe(alvos, LIMITES.alvos) || !cabe(eventos) || !cabe(historico, LIMITES.historico)) {
    throw new Error('Os dados da Central de monitoramento estão danificados. Restaure um backup.');
  }
  return valor;
}

/** Stores what a change replaces, and puts a line about it at the head of the history. */
export function alterar(
  central: Central,
  mudanca: Partial<Pick<ConteudoCentral, 'alvos' | 'eventos'>>,
  acao: string,
  detalhe: string,
): void {
  const conteudo = ler(central);
  const entrada = { id: randomUUID(), em: agoraIso(), acao, detalhe: detalhe.slice(0, 250) };
  const historico = [entrada, ...conteudo.historico].slice(0, LIMITES.historico);
  central.gravar({ ...conteudo, ...mudanca, historico });
}

export function identificador(valor: unknown): string {
  const id = comoTexto(valor);
  if (!/^[\da-f-]{36}$/i.test(id)) throw new Error('Identificador inválido');
  return id;
}

const EM_DIA: SituacaoDaAgenda = 'Em dia';

function situacaoDe({ ultimaFalha, ultimaConferenciaEm, frequenciaDias }: AgendaConferencia): SituacaoDaAgenda {
  if (ultimaFalha) return 'Não conferido';
  if (!ultimaConferenciaEm) return 'Nunca conferido';
  const idade = Date.now() - Date.parse(ultimaConferenciaEm);
  // One in the future comes of a clock that was wrong.
  return idade >= 0 && idade < frequenciaDias * 86_400_000 ? EM_DIA : 'Atrasado';
}

export function painel(central: Central): PainelCentral {
  const { alvos, eventos, historico } = ler(central);
  const agendas = alvos.map((agenda) => ({ ...agenda, situacao: situacaoDe(agenda) }));
  return {
    modo: 'Conferência por alguém do escritório',
    alvos: agendas,
    eventos: eventos.toSorted((a, b) => ordemDeTexto(b.criadoEm, a.criadoEm)),
    historico,
    totalPendentes: eventos.filter(({ estado }) => estado === 'pendente').length,
    totalConferenciasPendentes: agendas.filter(({ situacao }) => situacao !== EM_DIA).length,
  };
}
