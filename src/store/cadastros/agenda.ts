/*
 * Defines how an agenda event is converted, checked and stored. `campos` turns what was sent into
 * fields, `conferir` refuses values that don't fit together or name unknown staff, and `gravar`
 * adds a history entry before writing. The history compares the fields listed in `campos`, so a
 * field added there also counts as a change.
 */
import { dentroDoAlcance, momentoLocal } from '../../shared/datas.js';
import { recusaDe } from '../../shared/recusa-de-campo.js';
import { ANTECEDENCIAS, SITUACOES_DE_EVENTO, TIPOS_DE_EVENTO } from '../../shared/store/agenda.js';
import type { EventoAgenda } from '../../shared/store/cadastros.js';
import { comoTexto } from '../../shared/texto.js';
import { COLECOES } from '../colecoes.js';
import { ids, texto } from './campos.js';
import { type Campos, comMudanca, type Especie, idsDe } from './especie.js';

/** An event of the agenda. */
export const agenda: Especie<'agenda'> = {
  campos: {
    titulo: texto,
    tipo: texto,
    inicio: texto,
    fim: texto,
    responsavelId: texto,
    participantesIds: ids(100, 'Escolha até 100 participantes cadastrados'),
    processoId: texto,
    local: texto,
    descricao: texto,
    situacao: texto,
    resultado: texto,
    // Null or missing becomes '15'. An empty text is not replaced and has to be among
    // `ANTECEDENCIAS` to pass.
    lembreteMinutos: (valor, campo) => texto(valor ?? '15', campo),
  },
  obrigatorios: ['titulo', 'tipo', 'inicio', 'fim'],
  conferir,
  // Returns the record with its history, so the caller gets exactly what was handed on for
  // writing.
  gravar(pasta, mudanca) {
    const registro = comHistorico(mudanca.registro, mudanca.antigo);
    COLECOES.agenda.gravar(pasta, comMudanca<'agenda'>({ ...mudanca, registro }));
    return registro;
  },
};

/**
 * Stops at the first broken rule and names the field it belongs to. The record itself comes back
 * unchanged.
 */
function conferir(pasta: string, registro: Campos<'agenda'>): Campos<'agenda'> {
  const { tipo, lembreteMinutos, situacao, inicio, fim, responsavelId, participantesIds, resultado } = registro;
  if (!TIPOS_DE_EVENTO.includes(tipo)) throw recusaDe('tipo', 'Escolha o tipo');
  if (!ANTECEDENCIAS.some(([minutos]) => minutos === lembreteMinutos))
    throw recusaDe('lembreteMinutos', 'Escolha quando lembrar');
  if (!SITUACOES_DE_EVENTO.includes(situacao)) throw recusaDe('situacao', 'Escolha a situação');
  // Both moments have the same fixed form, so comparing them as text orders them in time:
  // '2024-05-10T14:00' comes before '2024-05-10T15:00'. An end equal to the start is refused.
  if (!momentoReal(inicio) || !momentoReal(fim) || fim <= inicio) {
    throw recusaDe('fim', 'O término vem depois do início');
  }
  const equipe = idsDe(pasta, 'colaboradores');
  // Nobody has to be responsible, and an empty list of participants passes too; an id that is
  // given must exist.
  if (responsavelId && !equipe.has(responsavelId)) throw recusaDe('responsavelId', 'Escolha um colaborador cadastrado');
  if (!participantesIds.every((id) => equipe.has(id)))
    throw recusaDe('participantesIds', 'Escolha só colaboradores cadastrados');
  if (situacao === 'Realizado' && !resultado) throw recusaDe('resultado', 'Escreva o resultado do compromisso');
  return registro;
}

/** A local moment that the calendar has: no 30 February, no hour that a clock change skips. */
const momentoReal = (momento: string): boolean =>
  /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/.test(momento) &&
  momentoLocal(new Date(momento)) === momento &&
  dentroDoAlcance(momento);

/** A changed event remembers the change; the last 100 are kept. */
function comHistorico(registro: EventoAgenda, antigo: EventoAgenda | undefined): EventoAgenda {
  const campos = Object.keys(agenda.campos) as (keyof EventoAgenda)[];
  // Saving an event without changes adds no entry. For a new one `antigo` is undefined, so its
  // filled fields differ and it gets its first entry.
  if (campos.every((campo) => comoTexto(registro[campo]) === comoTexto(antigo?.[campo]))) return registro;
  const { atualizadoEm: em, situacao, inicio, fim } = registro;
  const entrada = { em, acao: antigo ? 'Compromisso atualizado' : 'Compromisso criado', situacao, inicio, fim };
  // The last 99 and the new one make 100: a full history loses its oldest entry. The stored list
  // is copied, not changed.
  return { ...registro, historico: [...(registro.historico ?? []).slice(-99), entrada] };
}
