/*
 * Checks a time entry and appends it to the collection of hours. Every check comes before the
 * single write, so a refused entry leaves the collection as it was. The duration arrives in
 * seconds or in minutes and is stored as both.
 */
import { randomUUID } from 'node:crypto';
import { agoraIso } from '../../shared/datas.js';
import type { ApontamentoHoras } from '../../shared/store/escritorio.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { processoExiste } from '../processos/processos.js';

// Time entries are never changed or deleted once written.

export function salvar(pasta: string, entrada: unknown): ApontamentoHoras {
  const dados = comoRegistro(entrada) ?? {};
  const apontamentos = COLECOES.horas.ler(pasta);
  const duracao = lerDuracao(dados);
  const descricao = comoTexto(dados.descricao).trim();
  if (!descricao || descricao.length > 350) throw new Error('Diga o que foi feito, em até 350 caracteres');
  const processoId = comoTexto(dados.processoId);
  // An empty id skips the lookup: an entry may belong to no lawsuit, and likewise to no
  // collaborator.
  if (processoId && !processoExiste(pasta, processoId)) throw new Error('Processo não encontrado');
  const colaboradorId = comoTexto(dados.colaboradorId);
  if (colaboradorId && !COLECOES.colaboradores.ler(pasta).some(({ id }) => id === colaboradorId)) {
    throw new Error('Escolha um colaborador ativo');
  }
  const valorHora = Number(dados.valorHora || 0);
  // Written as a negated range because NaN fails both comparisons: "cem" is refused here, whereas
  // `valorHora < 0` would let it through.
  if (!(valorHora >= 0 && valorHora <= 1_000_000)) throw new Error('Confira o valor da hora');
  const apontamento: ApontamentoHoras = {
    id: randomUUID(),
    processoId,
    colaboradorId,
    ...duracao,
    descricao,
    categoria: (comoTexto(dados.categoria) || 'Atividade jurídica').slice(0, 90),
    valorHora,
    faturavel: dados.faturavel !== false,
    criadoEm: agoraIso(),
  };
  // The entry goes at the end of the list, after the earlier ones in their order.
  COLECOES.horas.gravar(pasta, [...apontamentos, apontamento]);
  return apontamento;
}

/** The stopwatch sends seconds, the form whole minutes. */
function lerDuracao(dados: Record<string, unknown>): Pick<ApontamentoHoras, 'minutos' | 'segundos'> {
  // Zero seconds still count as sent, so they are refused below rather than replaced by the
  // minutes.
  const emMinutos = dados.segundos === undefined || dados.segundos === null;
  const segundos = emMinutos ? Number(dados.minutos ?? 0) * 60 : Number(dados.segundos);
  // Seconds round up to a started minute: 61 give 2. Minutes are kept as sent, so 1.5 stays a
  // fraction and is refused below, although its 90 seconds are whole.
  const minutos = emMinutos ? segundos / 60 : Math.ceil(segundos / 60);
  if (!Number.isInteger(segundos) || !Number.isInteger(minutos) || segundos < 1 || segundos > 86_400) {
    throw new Error('O tempo vai de 1 segundo a 24 horas');
  }
  return { minutos, segundos };
}
