import { agoraIso } from '../../shared/datas.js';
import { COPIA, ENTRE_PACOTES_MS } from '../../shared/server/itens-modulares.js';
import type { ContaOperacional, EstadoAdministrativo, EventoGuardado } from '../estado.js';
import { membroAtivo } from './membros.js';

/** What the members of an office did last. */

const EVENTOS = { maximo: 5_000, descartados: 1_000 };

/** The events of all offices, oldest first, with the counter that numbers them. */
export function eventosDe({ operacional }: EstadoAdministrativo): EventoGuardado[] {
  operacional.eventosModulares ??= [];
  const { eventosModulares: eventos, proximoEvento } = operacional;
  if (!Array.isArray(eventos)) throw new Error('Eventos dos módulos inválidos');
  if (!Number.isSafeInteger(proximoEvento) || proximoEvento! < 1) {
    operacional.proximoEvento = (eventos.at(-1)?.id ?? 0) + 1;
  }
  return eventos;
}

/** Adds a line to the feed of the account's office, if it works in one. */
export function registrarEvento(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  evento: Pick<EventoGuardado, 'modulo' | 'acao' | 'registroId' | 'titulo'>,
): void {
  const membro = membroAtivo(estado, conta);
  if (!membro) return;
  const eventos = eventosDe(estado);
  eventos.push({
    ...evento,
    id: estado.operacional.proximoEvento!++,
    escritorioId: membro.escritorio.id,
    titulo: evento.titulo.slice(0, 180),
    autorId: conta.id,
    autorEmail: conta.email,
    em: agoraIso(),
  });
  if (eventos.length > EVENTOS.maximo) eventos.splice(0, EVENTOS.descartados);
}

/** Tells of a whole copy from a desktop in one line: its latest package takes the place of the one before it. */
export function anunciarCopia(estado: EstadoAdministrativo, conta: ContaOperacional): void {
  const eventos = eventosDe(estado);
  const anterior = eventos.findLastIndex(({ modulo, autorId }) => modulo === COPIA.modulo && autorId === conta.id);
  if (anterior >= 0 && Date.now() - Date.parse(eventos[anterior]!.em) < ENTRE_PACOTES_MS) eventos.splice(anterior, 1);
  registrarEvento(estado, conta, COPIA);
}
