/*
 * Keeps the reminders to check lawsuits by hand, stored as the alvos of the central. Input arrives
 * untyped and is checked before anything is written; an invalid value throws and leaves the store
 * as it was. Changes build a new list and hand it to alterar together with the words for the
 * history. Checking a lawsuit or failing to do so only updates the dates and the reason on its
 * agenda.
 */
import { randomUUID } from 'node:crypto';
import {
  type AgendaConferencia,
  FREQUENCIAS_DE_CONFERENCIA,
  LIMITES_DA_CENTRAL,
} from '../../../shared/consultation/central-de-monitoramento.js';
import { agoraIso } from '../../../shared/datas.js';
import type { Colaborador } from '../../../shared/store/cadastros.js';
import type { Processo } from '../../../shared/store/processos.js';
import { comoRegistro, comoTexto, cortar } from '../../../shared/texto.js';
import { alterar, type Central, identificador, ler } from './conteudo.js';

interface Escritorio {
  processos: readonly Processo[];
  colaboradores: readonly Colaborador[];
}

/**
 * An id that isn't in the team counts as inactive, and any status other than Inativo counts as
 * active.
 */
export const ativo = (colaboradores: readonly Colaborador[], id: string): boolean =>
  colaboradores.some((pessoa) => pessoa.id === id && pessoa.status !== 'Inativo');

/** Each lawsuit has one agenda: saving it again changes that one. */
export function salvarAlvo(
  central: Central,
  entrada: unknown,
  { processos, colaboradores }: Escritorio,
): AgendaConferencia {
  const dados = comoRegistro(entrada) ?? {};
  const processoId = comoTexto(dados.processoId);
  // Text such as '7' is accepted; a missing value becomes NaN, which equals no allowed interval
  // and is refused below.
  const frequenciaDias = Number(dados.frequenciaDias);
  const responsavelId = cortar(dados.responsavelId, 100);
  if (!processos.some(({ id }) => id === processoId)) throw new Error('Processo não encontrado.');
  if (!FREQUENCIAS_DE_CONFERENCIA.some((dias) => dias === frequenciaDias)) {
    throw new Error('Intervalo de conferência manual inválido');
  }
  // An agenda may have nobody responsible, so an empty id skips this check.
  if (responsavelId && !ativo(colaboradores, responsavelId)) {
    throw new Error('O responsável não é mais da equipe. Escolha outro.');
  }

  const { alvos } = ler(central);
  const atualizadoEm = agoraIso();
  const antiga = alvos.find((agenda) => agenda.processoId === processoId);
  // Changing keeps the id, the creation date and the last check or failure, and isn't subject to
  // the limit below, so a full central can still be edited.
  if (antiga)
    return substituir(central, { ...antiga, frequenciaDias, responsavelId, atualizadoEm }, 'Lembrete alterado');
  if (alvos.length >= LIMITES_DA_CENTRAL.alvos) throw new Error('Já há lembretes demais. Remova um antes.');
  const nova: AgendaConferencia = {
    id: randomUUID(),
    processoId,
    frequenciaDias,
    responsavelId,
    ultimaConferenciaEm: '',
    ultimaFalha: '',
    ultimaFalhaEm: '',
    criadoEm: atualizadoEm,
    atualizadoEm,
  };
  alterar(central, { alvos: [...alvos, nova] }, 'Lembrete criado', processoId);
  return nova;
}

/** The news of the lawsuit stays. */
export function removerAlvo(central: Central, id: unknown): true {
  const agenda = encontrar(central, id);
  const alvos = ler(central).alvos.filter((item) => item !== agenda);
  alterar(central, { alvos }, 'Lembrete removido', agenda.id);
  return true;
}

/** Somebody says that he looked the lawsuit up at its source, or why he couldn't. */
export function registrarConferencia(central: Central, id: unknown, entrada: unknown): AgendaConferencia {
  const agenda = encontrar(central, id);
  const { resultado, observacao } = comoRegistro(entrada) ?? {};
  const agora = agoraIso();
  // A successful check wipes the earlier failure, so the agenda never shows both as current.
  if (resultado === 'conferido') {
    const conferida = {
      ...agenda,
      ultimaConferenciaEm: agora,
      ultimaFalha: '',
      ultimaFalhaEm: '',
      atualizadoEm: agora,
    };
    return substituir(central, conferida, 'Processo conferido');
  }
  if (resultado !== 'falha') throw new Error('Resultado de conferência inválido');
  const ultimaFalha = cortar(observacao, 300);
  if (!ultimaFalha) throw new Error('Diga o que impediu a conferência.');
  // The date of the last successful check stays; only the failure is added to it.
  const falha = { ...agenda, ultimaFalha, ultimaFalhaEm: agora, atualizadoEm: agora };
  return substituir(central, falha, 'Processo não conferido', ultimaFalha);
}

function encontrar(central: Central, entrada: unknown): AgendaConferencia {
  const id = identificador(entrada);
  const agenda = ler(central).alvos.find((item) => item.id === id);
  if (!agenda) throw new Error('Agenda não encontrada');
  return agenda;
}

/**
 * Replaces by id and keeps the position in the list. The history gets the lawsuit's id, followed
 * by the reason after ' · ' when there is one.
 */
function substituir(central: Central, agenda: AgendaConferencia, acao: string, motivo = ''): AgendaConferencia {
  const alvos = ler(central).alvos.map((item) => (item.id === agenda.id ? agenda : item));
  alterar(central, { alvos }, acao, [agenda.processoId, motivo].filter(Boolean).join(' · '));
  return agenda;
}
