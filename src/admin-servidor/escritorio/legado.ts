/*
 * Copies the clients and lawsuits of a package into the manager's office as restricted records
 * that keep their local id in idOrigem. What the office already has by that id is skipped and
 * counted as ignored. Clients are copied first, for each lawsuit swaps its local client reference
 * for the id that the client got here. The shared state changes only in the two pushes near the
 * end, so an error before them leaves it untouched.
 */
import { randomUUID } from 'node:crypto';
import { type ItemDoLote, preparar } from '../../contracts/migracao-juridica.js';
import { erro } from '../../http/recusa.js';
import { agoraIso } from '../../shared/datas.js';
import type { ContaOperacional, EstadoAdministrativo, RegistroLocal } from '../estado.js';
import { exigirGerente } from './equipe.js';

/** Copies clients and lawsuits of a desktop for checking, each once; only managers see them until they let others in. */
export function importarLegado(
  estado: EstadoAdministrativo,
  conta: ContaOperacional,
  corpo: Readonly<Record<string, unknown>>,
) {
  const escritorioId = exigirGerente(estado, conta).escritorio.id;
  const lote = preparar(corpo);
  const { operacional } = estado;

  /** The copies that the office has of a kind, by their local ids. */
  const copiasDe = (tipo: 'clientes' | 'processos') =>
    new Map(
      operacional[tipo]
        .filter((registro) => registro.escritorioId === escritorioId && registro.origem)
        .map(({ idOrigem, id }) => [idOrigem, id]),
    );
  const clientes = copiasDe('clientes');
  const processos = copiasDe('processos');
  const clienteDe = (idLocal: string): string =>
    clientes.get(idLocal) ?? erro('O cliente deste processo ainda não foi copiado', 409);

  // An empty referencia passes through as it is, so a lawsuit without a client is copied too; one
  // that names an unknown client stops the whole import.
  function copiar(tipo: 'clientes' | 'processos', { idOrigem, titulo, referencia, conteudo }: ItemDoLote) {
    const copia = {
      id: randomUUID(),
      tipo,
      escritorioId,
      titulo,
      descricao: 'Cópia importada do cadastro local',
      criadoPor: conta.id,
      criadoEm: agoraIso(),
      visibilidade: 'restrito',
      acessos: [],
      origem: 'legado-local',
      idOrigem,
      conteudo,
      ...(tipo === 'processos' && { clienteCentralId: referencia && clienteDe(referencia) }),
    } satisfies RegistroLocal & { tipo: string };
    // Lets a lawsuit find a client that came in the same package, not only those of earlier
    // imports.
    if (tipo === 'clientes') clientes.set(idOrigem, copia.id);
    return copia;
  }
  const novosClientes = lote.clientes
    .filter(({ idOrigem }) => !clientes.has(idOrigem))
    .map((um) => copiar('clientes', um));
  const novosProcessos = lote.processos
    .filter(({ idOrigem }) => !processos.has(idOrigem))
    .map((um) => copiar('processos', um));
  // Nothing is added before every lawsuit has found its client.
  operacional.clientes.push(...novosClientes);
  operacional.processos.push(...novosProcessos);
  // With five clients in the package, two of them known, this reports three imported and two
  // ignored.
  return {
    importados: { clientes: novosClientes.length, processos: novosProcessos.length },
    ignorados: {
      clientes: lote.clientes.length - novosClientes.length,
      processos: lote.processos.length - novosProcessos.length,
    },
    restritos: true,
    originaisPreservados: true,
  };
}
